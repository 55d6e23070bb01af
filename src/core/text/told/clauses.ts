import {lastFew, remember} from '../../../base/remember';
import {readWords} from '../read-offers';
import {stripVietnameseDiacritics} from '../ride-text';
import {speakNorthern} from '../spelling/southern-words';
import {TYPED_ACCENT} from '../spelling/typed-accents';
import {matchAt} from '../words';
import {GIVEN_NAMES, SHORT_FORMS, TOLD_WORDS} from './words';

/** What a word tells: as the table has it, or a figure, a place or a name. "else": nothing that the app knows. */
type Listed = keyof typeof TOLD_WORDS;
export type Kind = Listed | 'phone' | 'hour' | 'span' | 'money' | 'figure' | 'place' | 'name' | 'else';

/** A part of what somebody says. */
export interface Clause {
  typed: string;
  /** Word for word, or phrase for phrase. */
  words: readonly ToldWord[];
  /** The kinds of these, for patterns: "customer off polite". */
  kinds: string;
}

interface ToldWord {
  kind: Kind;
  typed: string;
  start: number;
  end: number;
}

/** What people say about a ride, clause by clause. */
export const readClauses = remember(lastFew<string, Clause[]>(), (text): Clause[] => {
  const typed = speakNorthern(text.slice(0, MAX_TALK)).replace(STRETCHED, '$1').replaceAll('?', '?,');
  const hasAccents = typed.split(' ').filter(word => TYPED_ACCENT.test(word)).length > 1;
  return typed
    .replace(WORDS, word => SHORT_FORMS.get(word.toLowerCase()) ?? word)
    .split(CLAUSES)
    .flatMap(clause => cut(clause, listWords(clause, hasAccents)));
});

/** Some posters send all their rules along. */
const MAX_TALK = 3000;
export const CLAUSES = /[,.;!\n]+/;
/** "Huỷ rồiii" */
const STRETCHED = /(\p{L})\1{2,}/gu;

/** Some words end a clause, too, or begin one: "khách huỷ rồi nhé em tìm cuốc khác đi", "khách huỷ vì mưa". */
function cut(typed: string, words: readonly ToldWord[]): Clause[] {
  const starts = words.flatMap(({kind}, at) => (at === 0 || kind === 'why' || words[at - 1]?.kind === 'end' ? at : []));
  return starts.map((from, index) => {
    const own = words.slice(from, starts[index + 1]);
    const [start, end] = [own[0]?.start, own.at(-1)?.end];
    return {typed: typed.slice(start, end), words: own, kinds: own.map(({kind}) => kind).join(' ')};
  });
}

function listWords(typed: string, hasAccents: boolean): ToldWord[] {
  const plain = stripVietnameseDiacritics(typed);
  const places = readWords(typed).locationHits.map(({matchedAlias}) => matchedAlias);
  const hasOther = places.some(name => !plain.includes(name)); // "Q7" is known as "quan 7".
  const hasSmall = /(?:^|[^\p{L}])\p{Ll}/u.test(typed); // Else a capital letter makes no name.
  const words: ToldWord[] = [];
  for (let start = 0; start < typed.length; ) {
    const [word] = matchAt(WORD, typed, start) ?? [];
    const found = word ? read(word, start) : undefined;
    const end = start + (found?.length ?? 1);
    if (found) words.push({kind: found.kind, typed: typed.slice(start, end), start, end});
    start = end;
  }
  return words;

  function read(word: string, at: number): Found {
    const figure = find(FIGURES, typed, at);
    if (figure) return figure;
    const isPlace = (name: string) => plain.startsWith(name, at) && !/[a-z\d]/.test(plain.charAt(at + name.length));
    const place = places.find(isPlace);
    if (place) return {kind: 'place', length: place.length};
    // Before the listed words: "anh Tài" is no driver, and "khách tên huy" calls nothing off.
    const last = words.at(-1)?.kind;
    const isCapital = hasSmall && /^\p{Lu}\p{Ll}/u.test(word);
    const isGiven = GIVEN_NAMES.has(word.toLowerCase());
    const isCalled = last === 'self' || last === 'title';
    if (isCapital ? isCalled || isGiven : last === 'title' && isGiven) return {kind: 'name', length: word.length};
    const listed = find(hasAccents || (isCapital && last) ? ACCENTED : LISTED, typed, at);
    if (listed) return listed;
    const isName = isCapital || (isGiven && (isCalled || last === 'customer' || last === 'name'));
    const isOther = hasOther && readWords(word).locationHits.length > 0;
    return {kind: isOther ? 'place' : isName ? 'name' : 'else', length: word.length};
  }
}

interface Found {
  kind: Kind;
  length: number;
}
type Forms = readonly (readonly [Kind, RegExp])[];

/** The longest one that stands there. */
const find = (forms: Forms, text: string, at: number): Found | undefined =>
  forms.reduce<Found | undefined>((longest, [kind, form]) => {
    const length = matchAt(form, text, at)?.[0].length ?? 0;
    return length > (longest?.length ?? 0) ? {kind, length} : longest;
  }, undefined);

const WORD = /[\p{L}\d+]+/uy;
/** "50k" and "2 k" are no "không". */
const WORDS = /\d ?k(?!\p{L})|\p{L}+/giu;

const form = (...phrases: readonly string[]) => new RegExp(`(?:${phrases.join('|')})(?![\\p{L}\\d])`, 'iuy');
const PART = '(?:sáng|trưa|chiều|tối|đêm|(?:sang|toi)(?! \\d)|trua|chieu|dem)'; // "22h sang 23h"
const HALF = '(?:rưỡi|ruoi)';
const FIGURES: Forms = [
  ['phone', form('\\+?\\d{9,}')],
  [
    'hour',
    form(
      `(?:${PART} )?\\d{1,2}(?: ?(?:h|g|giờ|gio|:)(?: ?[0-5]\\d)?(?: ${HALF})?| ${HALF})(?: (?:kém|kem) \\d{1,2})?(?: ${PART})?`,
    ),
  ],
  ['span', form(`(?:\\d{1,3}|nửa|nua) ?(?:phút|phut|ph|p|tiếng|tieng)(?: ${HALF})?`)],
  ['flight', form('[a-z]{2} ?\\d{3,4}')],
  ['money', form('\\d{1,4} ?(?:k|tr|triệu|trieu|củ)\\d*')],
  ['figure', form('\\d+')],
];

/** Of "ấ" people type also "â" and "a". */
const loosen = (word: string) =>
  word.replace(/[^ -~]/gu, letter => {
    const [base = '', ...marks] = letter.normalize('NFD');
    const [first = '', second = ''] = marks;
    const typed = letter === 'đ' ? ['d'] : [base, base + first, base + second];
    return `[${[letter, ...typed].join('').normalize('NFC')}]`;
  });

/** The words that tell which ride is meant: "khách Hà Đông", "cuốc 2", "15h khách …"; not where somebody is picked up. */
export function nameRide({words}: Clause): string {
  let last: Kind | undefined;
  const isNamed = ({kind}: ToldWord, at: number) => {
    const isTrait = TRAITS.has(kind) || (kind === 'figure' && last === 'ride');
    const isOf = kind === 'of' || kind === 'self';
    last = NAMED.has(kind) || (last && (isTrait || isOf)) ? kind : undefined;
    return last !== undefined || (isTrait && NAMED.has(words[at + 1]?.kind));
  };
  const named = words.filter(isNamed);
  const isTold = named.some(({kind}) => TRAITS.has(kind) || kind === 'figure');
  return isTold ? named.map(({typed}) => typed).join(' ') : '';
}
const NAMED: ReadonlySet<Kind | undefined> = new Set<Kind>(['customer', 'ride', 'next']);
const TRAITS: ReadonlySet<Kind> = new Set<Kind>(['place', 'hour', 'day', 'part']);

/** Who, where, when and why: for patterns, what may stand beside the words that tell something, and doesn't change it. */
export const BESIDE =
  'customer|self|title|name|place|(?:ride|number) figure|ride|of|when|part|day|reason|end|done|polite|hour';

/** "huỷ (xe)" is "huỷ xe" and "huỷ". */
function spellOut(phrase: string): string[] {
  const [optional = '', words] = /\(([^)]+)\) ?/.exec(phrase) ?? [];
  return words ? [`${words} `, ''].flatMap(one => spellOut(phrase.replace(optional, one))) : [phrase.trim()];
}

/** What the table lists. Of several phrases the longest comes first. Whoever types accents leaves out no whole word's. */
const compile = (hasAccents: boolean): Forms =>
  Object.entries<readonly string[]>(TOLD_WORDS).map(([kind, rows]) => {
    const phrases = rows.flatMap(row => row.split(', ').flatMap(spellOut)).map(phrase => phrase.split(' '));
    const write = (word: string, star: string) => {
      const plain = stripVietnameseDiacritics(word);
      const isOther = hasAccents && plain !== word ? `(?!${plain}(?![\\p{L}\\d]))` : '';
      return star ? word : isOther + loosen(word);
    };
    const writeAny = (words: string) => `(?:${words.replace(/(\p{L}+)(\*?)/gu, (_, word, star) => write(word, star))})`;
    const forms = phrases.sort((a, b) => b.length - a.length).map(words => words.map(writeAny).join(' +'));
    return [kind as Listed, form(...forms)];
  });
const LISTED = compile(false);
const ACCENTED = compile(true);
