import type {Page} from 'playwright-core';
import {changeScene, PHONE, WINDOWS} from './phone';

/**
 * What a driver could not read at arm's length or hit with a thumb, and what a screen reader could not name, in each of
 * the windows. The page's own comes last, and it goes on in that. A sample page with `theme=light` in its address is
 * looked at in the dark theme, too.
 */
export async function findFaults(page: Page): Promise<string[]> {
  const own = page.viewportSize() ?? PHONE;
  const others = WINDOWS.filter(({width, height}) => width !== own.width || height !== own.height);
  const faults: string[] = [];
  const look = async (where: string) => {
    await page.evaluate(() => new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn))));
    for (const fault of await page.evaluate(findInPage)) faults.push(`${fault}, ${where}`);
  };
  for (const viewport of [...others, own]) {
    await page.setViewportSize(viewport);
    await look(`at ${viewport.width} × ${viewport.height}`);
  }
  if (new URL(page.url()).searchParams.get('theme') === 'light') {
    await changeScene(page, 'theme', 'dark'); // Which moves nothing: one window will do.
    await look('in the dark theme');
    await changeScene(page, 'theme', 'light');
  }
  return faults;
}

/** For a walk through a screen: each fault with where it was. */
export function faultsOnTheWay(page: Page) {
  const faults: string[] = [];
  const look = async (where: string) => {
    for (const fault of await findFaults(page)) faults.push(`${where}: ${fault}`);
  };
  return {faults, look};
}

function findInPage(): string[] {
  const faults: string[] = [];
  const wide = document.documentElement.scrollWidth;
  if (wide > innerWidth) faults.push(`the page is ${wide} wide`);

  for (const element of document.querySelectorAll<HTMLElement>('body *')) {
    const style = getComputedStyle(element);
    const box = element.getBoundingClientRect();
    const ownText = [...element.childNodes].some(node => node.nodeType === Node.TEXT_NODE && node.textContent?.trim());
    const input = element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
    const name = element.getAttribute('aria-label') ?? element.textContent?.trim();
    const fault = (what: string) => faults.push(`"${name || element.outerHTML.slice(0, 200)}" ${what}`);

    const outside = box.width > 0 && (box.left < -0.5 || box.right > innerWidth + 0.5);
    if (outside && !scrollsSideways(element.parentElement)) fault('reaches out of the window');
    if (ownText && element.scrollWidth > element.clientWidth + 1 && style.textOverflow !== 'ellipsis') fault('is cut');
    if (ownText && element.scrollHeight > element.clientHeight + 1 && style.webkitLineClamp === 'none')
      fault('is cut below');
    if ((element.tabIndex >= 0 && element.role !== 'presentation') || input) {
      if (!name || !(input || element.role)) fault('has no role or no name');
      if (box.height < 43.5) fault(`is ${box.height} high`);
    }
    if (ownText || input) {
      const contrast = contrastOf(element, style.color);
      if (contrast < 4.5) fault(`has a contrast of ${contrast.toFixed(2)}`);
    }
    if (input && element.placeholder) {
      const contrast = contrastOf(element, getComputedStyle(element, '::placeholder').color);
      if (contrast < 4.5) fault(`has a placeholder with a contrast of ${contrast.toFixed(2)}`);
    }
  }
  return faults;

  /** What such a row clips comes into view under a thumb; the row itself must be in view. */
  function scrollsSideways(at: Element | null): boolean {
    return at !== null && (/auto|scroll/.test(getComputedStyle(at).overflowX) || scrollsSideways(at.parentElement));
  }

  function contrastOf(element: Element, color: string): number {
    const layers: string[] = [];
    for (let at: Element | null = element; at; at = at.parentElement) layers.push(getComputedStyle(at).backgroundColor);
    const ground = layers.reduceRight<number[]>(paint, [255, 255, 255]);
    const [dark = 0, light = 0] = [luminance(ground), luminance(paint(ground, color))].sort((a, b) => a - b);
    return (light + 0.05) / (dark + 0.05);
  }

  function paint(ground: number[], color: string): number[] {
    const [red = 0, green = 0, blue = 0, alpha = 1] = color.match(/[\d.]+/g)?.map(Number) ?? [];
    return [red, green, blue].map((channel, index) => channel * alpha + (ground[index] ?? 0) * (1 - alpha));
  }

  function luminance(color: number[]): number {
    const [red = 0, green = 0, blue = 0] = color.map(channel =>
      channel <= 10.31 ? channel / 3294.6 : ((channel / 255 + 0.055) / 1.055) ** 2.4,
    );
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  }
}
