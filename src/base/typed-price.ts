import {above0Rounded, positive} from './guards';

/** Money as drivers type it: "250" and "250k" mean 250.000đ, and from 10000 on each đồng is meant. */
export function parseMinPriceVnd(text: string): number | undefined {
  const typed = positive(Number(text.replace(/\D/g, '')));
  return typed && typed < 10_000 ? typed * 1000 : typed;
}

/** What stands in the field for a price, so that it is read as the same price again. */
export function formatPriceEditText(price: number | null | undefined): string {
  const vnd = above0Rounded(price);
  if (!vnd) return '';
  // What is below 10.000đ can only be typed in thousands.
  const isInThousands = vnd < 10_000 || (vnd % 1000 === 0 && vnd < 10_000_000);
  return String(isInThousands ? Math.round(vnd / 1000) : vnd);
}
