import {lastOnly, remember} from '../../base/remember';
import {textBefore} from '../text/words';
import {
  CUE_FROM,
  CUE_GO,
  CUE_NONE,
  CUE_RULES,
  CUE_TO,
  type CueRule,
  FILLER_WORDS,
  HYPHENATED_WORDS,
} from './direction-words';

export {CUE_FROM, CUE_GO, CUE_NONE, CUE_TO};

/** A word or sign that tells the direction of a ride. */
export interface DirectionalCue {
  role: CueRule['role'];
  start: number;
  /** Just past the last character. */
  end: number;
}

/** The last cue of a clause; -1 where there is none. */
export interface ClauseRole {
  role: CueRule['role'] | typeof CUE_NONE;
  cueStart: number;
  cueEnd: number;
}

/** Takes a ride form. With offsets it sees only what stands between them. */
export const scanFreeTextDirectionalCues = (
  text: string,
  countHyphens: boolean,
  from = 0,
  to = text.length,
): DirectionalCue[] => [...readCuesBackwards(text, countHyphens, from, to)].reverse();

/** What the last clause says of a place right behind it. With offsets it sees only what stands between them. */
export function classifyClauseRole(text: string, countHyphens: boolean, from = 0, to = text.length): ClauseRole {
  const {clauseStarts} = cutText(text);
  const clauseStart = clauseStarts[countBefore(clauseStarts, to + 1) - 1] ?? 0;
  const [last] = readCuesBackwards(text, countHyphens, Math.max(from, clauseStart), to);
  return last ? {role: last.role, cueStart: last.start, cueEnd: last.end} : {role: CUE_NONE, cueStart: -1, cueEnd: -1};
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

/** A caller that wants only the last cue stops there. */
function* readCuesBackwards(text: string, countHyphens: boolean, from: number, to: number) {
  const {tokens, cueWords, cueWordStarts} = cutText(text);
  for (let i = countBefore(cueWordStarts, to) - 1; i >= 0; i--) {
    const cueWord = cueWords[i];
    if (!cueWord || cueWord.start < from) return;
    const isWhole = from <= cueWord.contextStart && cueWord.contextEnd <= to;
    const cue = isWhole ? cueWord.cue : readCue(text, tokens, cueWord.index, from, to);
    if (cue && (countHyphens || cueWord.word !== '-')) yield cue;
  }
}

/** One post is asked about many times: for each filter and each place that it names. */
const cutText = remember(lastOnly<string, CutText>(), text => {
  const tokens = Array.from(text.matchAll(/->|[a-z\d]+|-/g), ({0: word, index}) => {
    return {word, start: index, end: index + word.length};
  });
  const cueWords = tokens.flatMap(({word, start}, index) => {
    if (!CUE_RULES.has(word)) return [];
    const contextStart = Math.max(0, Math.min(start - CLOCK_LENGTH, tokens[index - 1]?.start ?? 0));
    const contextEnd = tokens[index + 2]?.end ?? text.length;
    return [{word, start, index, contextStart, contextEnd, cue: readCue(text, tokens, index, 0, text.length)}];
  });
  return {
    tokens,
    cueWords,
    cueWordStarts: cueWords.map(({start}) => start),
    clauseStarts: [0, ...Array.from(text.matchAll(/[,;.!?\n]/g), ({index}) => index + 1)],
  };
});

interface CutText {
  tokens: readonly Token[];
  cueWords: readonly CueWord[];
  cueWordStarts: readonly number[];
  clauseStarts: readonly number[];
}

interface Token {
  word: string;
  start: number;
  end: number;
}

/** A word that can be a cue. */
interface CueWord {
  word: string;
  start: number;
  /** Its place among the tokens. */
  index: number;
  /** What it is when all that decides it is seen. */
  cue: DirectionalCue | undefined;
  contextStart: number;
  contextEnd: number;
}

function readCue(
  text: string,
  tokens: readonly Token[],
  index: number,
  from: number,
  to: number,
): DirectionalCue | undefined {
  const [previous, token, next, afterNext] = [-1, 0, 1, 2].map(step => {
    const near = tokens[index + step];
    return near && near.start >= from && near.start < to ? near : undefined;
  });
  const rule = token && CUE_RULES.get(token.word);
  if (!rule) return undefined;
  const {start, end} = token;
  if (previous && previous.word === rule.pairedWith) return {role: rule.role, start: previous.start, end};
  const isCue =
    !rule.onlyPaired &&
    !(previous && rule.notAfter.has(previous.word)) &&
    !(next && rule.notBefore?.test(`${next.word} ${afterNext?.word ?? ''}`)) &&
    !rule.notBehind?.test(textBefore(text, start, Math.min(start - from, CLOCK_LENGTH))) &&
    (token.word !== '-' || partsPlaces(previous, token, next));
  return isCue ? {role: rule.role, start, end} : undefined;
}

/** Enough for " 08 h 30 ". */
const CLOCK_LENGTH = 12;

/** "hn - hp" and "hanoi-haiphong", not "12-15", "a-b" or "wi-fi". */
function partsPlaces(previous: Token | undefined, hyphen: Token, next: Token | undefined): boolean {
  const joined = [previous?.end === hyphen.start && previous, next?.start === hyphen.end && next];
  const words = joined.flatMap(token => (token && /\w/.test(token.word) ? [token.word] : []));
  return words.every(word => /^[a-z]{2,}$/.test(word)) && !HYPHENATED_WORDS.has(words.join(' '));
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
