// Finds the Chromium that the browser tests drive, and installs one when there is none.
import {execSync} from 'node:child_process';
import {accessSync, constants, existsSync} from 'node:fs';
import {delimiter, join} from 'node:path';
import {pathToFileURL} from 'node:url';
import {chromium} from 'playwright-core';

/** The first has no window to draw around each page, which halves the time of the tests. */
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

function onPath(name) {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    const file = join(folder, name);
    try {
      accessSync(file, constants.X_OK);
      return file;
    } catch {
      // Not in this folder.
    }
  }
  return undefined;
}

/** The path of an installed Chromium, or undefined. */
export function findChromium() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const own = chromium.executablePath();
  return names.map(onPath).find(Boolean) ?? (existsSync(own) ? own : undefined);
}

function install() {
  if (process.getuid?.() === 0 && onPath('apt-get')) {
    const env = {...process.env, DEBIAN_FRONTEND: 'noninteractive'};
    const apt = command => execSync(`apt-get ${command}`, {stdio: 'inherit', env});
    const add = browser =>
      apt(`install -y -qq --no-install-recommends ${browser} fonts-liberation fonts-noto-color-emoji`);
    apt('update -qq');
    try {
      add('chromium-headless-shell');
    } catch {
      add('chromium'); // Not every system has the other by itself.
    }
  } else {
    execSync('npx playwright-core install chromium', {stdio: 'inherit'});
  }
}

if (import.meta.url === pathToFileURL(process.argv[1]).href && !findChromium()) install();
