import {decimal, findAll, wholeWord} from '../words';

/** The length of the ride in km, as a ride form states it. */
export function extractDistanceKm(text: string): number | null {
  if (!text.includes('km')) return null;
  let previousEnd = 0;
  for (const {0: distance, index} of findAll(DISTANCE, text)) {
    const clause =
      text
        .slice(Math.max(index - 40, previousEnd), index)
        .split(CLAUSE_END)
        .at(-1) ?? '';
    const km = decimal(distance);
    if (km > 0 && !AWAY_FROM.test(clause)) return km;
    previousEnd = index + distance.length;
  }
  return null;
}

const DISTANCE = /(?<![\d.,])\d{1,4}(?:[.,]\d)? *km\b/g;
const CLAUSE_END = /[,;()\n]|->/;

/** Such a number tells how far off a place is, not how long the ride. */
const AWAY_FROM = wholeWord('cach', 'ban kinh', 'trong vong', 'ngoai', 'cua ngo');
