import {type Claims, claim, isClaimed, noClaims} from '../claims';
import {joinAccents, textBefore, typedWord} from '../words';

/** An offer whose places are being found. */
export interface SearchedOffer {
  /** Its ride form, phone numbers blanked. */
  text: string;
  /** As typed; empty when not known. */
  rawText: string;
  /** The characters of the text that belong to a place. */
  claimed: Claims;
}

export const searchOffer = (text: string, rawText = ''): SearchedOffer => ({
  text,
  rawText,
  claimed: noClaims(text),
});

/** Some characters of an offer's text. */
export interface Span {
  startIndex: number;
  /** Just past the last character. */
  endIndex: number;
}

/** Takes the characters for a place, unless another has one of them. */
export const claimPlace = ({claimed}: SearchedOffer, {startIndex, endIndex}: Span) =>
  claim(claimed, startIndex, endIndex);

/** Asks what stands around a name. */
export type ContextTest = (offer: SearchedOffer, name: Span) => boolean;

/** Another place follows directly. */
export const isBeforePlace: ContextTest = ({text, claimed}, {endIndex}) => {
  let next = endIndex;
  while (text[next] === ' ') next++;
  return isClaimed(claimed, next);
};

// The words below are pattern sources. An underscore parts two of them, as in "hn_hp"; a phrase has single spaces.

const WORD_START = '(?<![a-z\\d])';
/** Behind a sign a new word may begin at once, as in "->hn". */
const WORD_END = '(?!(?<=[a-z\\d])[a-z\\d])';
const oneOf = (words: string[]) => `(?:${words.join('|')})`;

/** The last characters before the name, as many as size, end with one of the words. */
export const before = (size: number, ...words: string[]) => endOf(size, new RegExp(`(?:^| )${oneOf(words)} *$`));

/** Like `before`, but the word may follow a sign. */
export const beforeOrSigned = (size: number, ...words: string[]) =>
  endOf(size, new RegExp(`${WORD_START}${oneOf(words)} *$`));

const endOf =
  (size: number, pattern: RegExp): ContextTest =>
  ({text}, {startIndex}) =>
    pattern.test(textBefore(text, startIndex, size));

/** The next characters behind the name, as many as size, begin with one of the words. */
export function after(size: number, ...words: string[]): ContextTest {
  const pattern = new RegExp(`^ *${oneOf(words)}${WORD_END}`);
  return ({text}, {endIndex}) => pattern.test(text.slice(endIndex, endIndex + size));
}

/** There a number counts, and ends no name: "Bạch Mai 2 khách". */
export const isCount = after(12, 'k|kh|khach|nguoi|ghe|ba|co|bac|vo|be|vali|chuyen|cuoc|tr');

/** The offer holds one of the words. */
export function anywhere(...words: string[]) {
  const pattern = new RegExp(WORD_START + oneOf(words) + WORD_END);
  return askOnce(({text}) => pattern.test(text));
}

/** Beside no known place a mere "T2" may be anything. */
export const leadsToAirport = anywhere('sb|san bay', '(?:don|di|ra|len|vao|den|toi|->|-) t[12]', 't[12] (?:ve|->|-)');

/** The offer was typed with the phrase, accents and all. */
export function typed(phrase: string) {
  const pattern = typedWord(`(?:${phrase})`);
  return askOnce(({rawText}) => pattern.test(joinAccents(rawText)));
}

/** However many names of an offer ask, its text is searched once. */
function askOnce(ask: (offer: SearchedOffer) => boolean) {
  let asked: SearchedOffer | undefined;
  let answer = false;
  return (offer: SearchedOffer): boolean => {
    if (offer !== asked) answer = ask(offer);
    asked = offer;
    return answer;
  };
}
