import {stripVietnameseDiacritics} from './ride-text';
import {speakNorthern} from './spelling/southern-words';
import {typedWord} from './words';

/**
 * What people say about rides, in one writing: "Hết rùi nha mn ơi", "het r" and "hết rồi ạ" are all "het roi". Whoever looks
 * for such words needs each only once, and may end a pattern with "$". Nothing but words and numbers is left.
 */
export const foldTalk = (typed: string): string =>
  unifyTalk(stripVietnameseDiacritics(speakNorthern(typed).replace(HONG, 'hoong')))
    .replace(/[^a-z\d]+/g, ' ')
    .trim();

/** Talk as `foldTalk` spells it, of folded text that keeps its signs: each clause loses its polite ending. */
export const unifyTalk = (folded: string): string =>
  SPELLINGS.reduce((text, [from, to]) => text.replace(from, to), folded).replace(CLAUSES, dropEnding);

/** Hồng is a name, and no "hông". */
const HONG = typedWord('hồng', 'giu');

const SPELLINGS: readonly (readonly [RegExp, string])[] = [
  // "2 k" are two customers.
  [/\b(?:k(?<!\d k)|ko|kg|khg|hong|hok|hem)\b/g, 'khong'],
  [/\bhoong\b/g, 'hong'],
  [/\b(?:r|rui)\b/g, 'roi'],
  [/\bdc\b/g, 'duoc'],
  [/\b(?:oke|okie?|okay|okey|0k)\b/g, 'ok'],
  [/\be\b/g, 'em'],
  [/\b(?:anh em|ca nha|moi nguoi|mn|ba con|cac (?:anh|bac|ban|chu))\b/g, 'ae'],
];

/** Down to a single word. */
const CLAUSES = /[a-z\d][a-z\d ]*/g;

function dropEnding(clause: string): string {
  const words = clause.trimEnd().split(' ');
  const all = words.length;
  while (words.length > 1 && isPolite(words.at(-1), words.at(-2))) words.pop();
  return words.length === all ? clause : words.join(' ') + (clause.endsWith(' ') ? ' ' : '');
}

const isPolite = (last = '', before = '') =>
  PARTICLES.has(last) || (ADDRESSES.has(last) && !BEFORE_OBJECT.has(before) && !/\d/.test(before));

const setOf = (words: string): ReadonlySet<string> => new Set(words.split(' '));

const PARTICLES = setOf('a ah ak ne nhe nha nhen nghen nhi oi');
const ADDRESSES = setOf('em anh chi c bac ae');
/** "Để em", "xe em", "ưu tiên anh": there it says who. */
const BEFORE_OBJECT = setOf('de cho giao chot chon nhuong chuyen tien voi cua la xe khach ben so goi ib hu alo');
