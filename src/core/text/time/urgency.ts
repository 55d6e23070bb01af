/*
 * Reads from normalized text how urgent a ride is and how long its passengers will wait. The two
 * functions work apart: the label comes from a list of word families, the wait from one pattern
 * that needs a short code such as "csct" right before the duration.
 */
import {decimal, MINUTE_UNIT, wholeWord} from '../words';

/** The four families of "as soon as possible" that dispatchers write. */
export type UrgencyLabel = 'csct' | 'cnct' | 'nnct' | 'snct';

export function extractUrgencyLabel(text: string): UrgencyLabel | null {
  return FAMILIES.find(([, words]) => words.test(text))?.[0] ?? null;
}

/** How long the passengers wait for a car at most: "csct +-30p". */
export function extractUrgencyMaxWaitMinutes(text: string): number | null {
  const match = MAX_WAIT.exec(text);
  if (!match) return null;
  const [, hours, extra = '0', first, second = '0'] = match;
  if (hours !== undefined) {
    const base = Math.round(decimal(hours) * 60);
    // The limit of 720 minutes holds for the hours alone: "15 tieng" is 900 and gives null, while
    // "12t 30p" still gives 750.
    if (base === 0 || base > 12 * 60) return null;
    return Number(extra) < 60 && Number(extra) !== base ? base + Number(extra) : base; // "1t 60p" says it twice
  }
  const [from, to] = [Number(first), Number(second)];
  // A missing second number is 0 and so loses to the first. "30p-45p" gives 45, "45p-30p" also 45,
  // and a second number above 360 is ignored.
  const minutes = to >= from && to <= 360 ? to : from;
  return minutes > 0 && minutes <= 360 ? minutes : null;
}

/**
 * The order matters: the first family found in the text gives the label.
 */
const FAMILIES: readonly (readonly [UrgencyLabel, RegExp])[] = [
  ['csct', wholeWord('csct', 'cact', 'ctct', 'cang som cang tot')],
  ['cnct', wholeWord('cnct', 'cang nhanh cang tot')],
  ['nnct', wholeWord('nnct', 'nhanh nhat co the', 'nhanh nhanh cang tot')],
  ['snct', wholeWord('snct', 'som nhat co the')],
];

const MINUTES = `(\\d{1,3}) *(?:'|${MINUTE_UNIT}\\b)`;
/**
 * A sign or a space must follow the code, and each number needs its own unit, so neither "csct30p"
 * nor "csct 30-45p" matches.
 */
const MAX_WAIT = new RegExp(
  '\\b(?:csct|cnct|nnct|snct|cact|ctct)(?: *(?:\\+-|-\\+|[-+±]) *| +)' +
    `(?:(\\d{1,2}(?:[.,]\\d)?) *(?:t|tieng)\\b(?: *${MINUTES})?|${MINUTES}(?:(?: *[-/] *| +)${MINUTES})?)`,
);
