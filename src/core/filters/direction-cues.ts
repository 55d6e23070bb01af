import {lastOnly, remember} from '../../base/remember';
import {textBefore} from '../text/words';
import {
  CUE_FROM,
  CUE_GO,
  CUE_NONE,
  CUE_TO,
  CUE_WORDS,
  type CueWord,
  FILLER_WORDS,
  HYPHENATED_WORDS,
} from './direction-words';

export {CUE_FROM, CUE_GO, CUE_NONE, CUE_TO};

/** A word or sign that tells the direction of a ride. */
export interface DirectionalCue {
  role: CueWord['role'];
  start: number;
  /** Just past the last character. */
  end: number;
}

/** The last cue of a clause; -1 where there is none. */
export interface ClauseRole {
  role: CueWord['role'] | typeof CUE_NONE;
  cueStart: number;
  cueEnd: number;
}

/** Takes a ride form. With offsets it sees only what stands between them. */
export function scanFreeTextDirectionalCues(
  text: string,
  countHyphens: boolean,
  from = 0,
  to = text.length,
): DirectionalCue[] {
  const stretch = readStretch(text, from, to);
  return stretch.tokens.flatMap((_, index) => readCue(stretch, index, countHyphens) ?? []);
}

/** What the last clause says of a place right behind it. With offsets it sees only what stands between them. */
export function classifyClauseRole(text: string, countHyphens: boolean, from = 0, to = text.length): ClauseRole {
  const {clauseStarts} = cutText(text);
  const clauseStart = clauseStarts[countBefore(clauseStarts, to + 1) - 1] ?? 0;
  const clause = readStretch(text, Math.max(from, clauseStart), to);
  for (let index = clause.tokens.length - 1; index >= 0; index--) {
    const cue = readCue(clause, index, countHyphens);
    if (cue) return {role: cue.role, cueStart: cue.start, cueEnd: cue.end};
  }
  return {role: CUE_NONE, cueStart: -1, cueEnd: -1};
}

/** What else the clause of a place says, given all that follows the place. */
export const firstClauseAfterSlice = (text: string): string => /^[ \t,;:]*([^,;.!?\n]*)/.exec(text)?.[1] ?? '';

/** Some word may be part of a place name. */
export function hasSubstantiveLocationText(text: string): boolean {
  const unnumbered = NUMBERS.reduce((rest, number) => rest.replace(number, ' '), text);
  return (unnumbered.match(/[a-z\d]{2,}/g) ?? []).some(word => !FILLER_WORDS.has(word));
}

const NUMBERS = [
  /\b(?:0|84)\d[\d. -]{7,11}\d\b/g, // phones
  /\b\d{1,2} *[hg:] *\d{0,2}\b/g, // clock times
  /\b\d+(?:[.,]\d+)*(?: *(?:k|tr|trieu|cu|lit|xi|nghin|ngan|d|vnd|dong|km))?\b/g,
];

/** Part of a text, as if nothing stood around it. */
interface Stretch {
  text: string;
  from: number;
  tokens: readonly Token[];
}

interface Token {
  word: string;
  start: number;
  end: number;
  rule: CueWord | undefined;
}

function readStretch(text: string, from: number, to: number): Stretch {
  const {tokens, tokenStarts} = cutText(text);
  return {text, from, tokens: tokens.slice(countBefore(tokenStarts, from), countBefore(tokenStarts, to))};
}

/** One offer is asked about many times: for each filter and each of its places. */
const cutText = remember(lastOnly<string, CutText>(), text => {
  const tokens = Array.from(text.matchAll(/->|[a-z\d]+|-/g), ({0: word, index}) => {
    return {word, start: index, end: index + word.length, rule: CUE_WORDS.get(word)};
  });
  return {
    tokens,
    tokenStarts: tokens.map(({start}) => start),
    clauseStarts: [0, ...Array.from(text.matchAll(/[,;.!?\n]/g), ({index}) => index + 1)],
  };
});

interface CutText {
  tokens: readonly Token[];
  tokenStarts: readonly number[];
  clauseStarts: readonly number[];
}

/** How many of the ascending offsets are smaller. */
function countBefore(offsets: readonly number[], offset: number): number {
  let low = 0;
  let high = offsets.length;
  while (low < high) {
    const middle = (low + high) >>> 1;
    if ((offsets[middle] ?? 0) < offset) low = middle + 1;
    else high = middle;
  }
  return low;
}

function readCue({text, from, tokens}: Stretch, index: number, countHyphens: boolean): DirectionalCue | undefined {
  const token = tokens[index];
  if (!token?.rule) return undefined;
  const {role, pairedWith, onlyPaired, notAfter, notBefore, notBehind} = token.rule;
  const {start, end} = token;
  const previous = tokens[index - 1];
  const next = tokens[index + 1];
  if (previous && previous.word === pairedWith) return {role, start: previous.start, end};
  const isCue =
    !onlyPaired &&
    !(previous && notAfter.has(previous.word)) &&
    !(next && notBefore?.test(`${next.word} ${tokens[index + 2]?.word}`)) &&
    !notBehind?.test(textBefore(text, start, Math.min(start - from, CLOCK_LENGTH))) &&
    (token.word !== '-' || (countHyphens && partsPlaces(previous, token, next)));
  return isCue ? {role, start, end} : undefined;
}

/** Enough for " 08 h 30 ". */
const CLOCK_LENGTH = 12;

/** "hn - hp" and "hanoi-haiphong", not "12-15", "a-b" or "wi-fi". */
function partsPlaces(previous: Token | undefined, hyphen: Token, next: Token | undefined): boolean {
  const joined = [previous?.end === hyphen.start && previous, next?.start === hyphen.end && next];
  const words = joined.flatMap(token => (token && token.word !== '-' && token.word !== '->' ? [token.word] : []));
  return words.every(word => /^[a-z]{2,}$/.test(word)) && !HYPHENATED_WORDS.has(words.join(' '));
}
