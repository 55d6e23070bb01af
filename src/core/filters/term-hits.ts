import {remember} from '../../base/remember';
import {isWordCharacter} from '../places/alias-trie';
import {foldTerm} from '../places/unique-terms';
import {claim, noClaims} from '../text/claims';
import {findAll} from '../text/words';

/** A term, found in a text. */
export interface FreeTextTermHit {
  /** As the driver wrote it. */
  rawTerm: string;
  start: number;
  /** Just past the last character. */
  end: number;
}

/** In text order; where they overlap, the longest. Takes a ride form. */
export function findFreeTextTermHits(text: string, terms: readonly string[]): FreeTextTermHit[] {
  const rawTerms = getRawTerms(terms);
  const hits: FreeTextTermHit[] = [];
  for (const {name, start} of findNames(text)) {
    const rawTerm = rawTerms.get(name);
    if (rawTerm !== undefined) hits.push({rawTerm, start, end: start + name.length});
  }
  return hits.length > 1 ? keepLongest(hits, text) : hits;
}

/** By each name that offers may have for them; of terms with one name, the first. */
export const getRawTerms = remember(new WeakMap<readonly string[], ReadonlyMap<string, string>>(), terms => {
  const rawTerms = new Map<string, string>();
  for (const term of terms) {
    const names = expandFreeTextTermVariants(term);
    for (const name of [...names, ...names.flatMap(glue)]) if (!rawTerms.has(name)) rawTerms.set(name, term.trim());
  }
  addNames(rawTerms.keys());
  return rawTerms;
});

/** "Eco Park" is also "ecopark"; a short name would look like some other word. */
const glue = (name: string) => (name.length > 6 ? name.replaceAll(' ', '') : []);

/**
 * All names that any list holds, by their first word. A post is searched for all of them at once: its filters share
 * most of their names, and of the hundreds that a place may have, a post holds only a few.
 */
const allNames = new Map<string, Set<string>>();

function addNames(names: Iterable<string>): void {
  for (const name of names) {
    const [firstWord = ''] = name.match(WORD) ?? [];
    const alike = allNames.get(firstWord) ?? new Set();
    if (alike.has(name)) continue;
    allNames.set(firstWord, alike.add(name));
    lastSearch = undefined; // It did not know this name.
  }
}

/** A sign is a word of its own. */
const WORD = /[a-z\d]+|[^a-z\d ]/g;

interface FoundName {
  name: string;
  start: number;
}

let lastSearch: {text: string; found: readonly FoundName[]} | undefined;

function findNames(text: string): readonly FoundName[] {
  if (lastSearch?.text === text) return lastSearch.found;
  const found: FoundName[] = [];
  for (const {0: word, index: start} of findAll(WORD, text)) {
    for (const name of allNames.get(word) ?? []) {
      const end = start + name.length;
      const isInsideWord = isWordCharacter(text.charCodeAt(end - 1)) && isWordCharacter(text.charCodeAt(end));
      if (!isInsideWord && text.startsWith(name, start)) found.push({name, start});
    }
  }
  lastSearch = {text, found};
  return found;
}

function keepLongest(hits: FreeTextTermHit[], text: string): FreeTextTermHit[] {
  const taken = noClaims(text);
  return hits
    .sort((a, b) => b.end - b.start - (a.end - a.start) || a.start - b.start)
    .filter(({start, end}) => claim(taken, start, end))
    .sort((a, b) => a.start - b.start);
}

/**
 * The ride form, the name without the kind of place, and the kind in its other form: "san bay noi bai" is also "noi
 * bai", "ben xe giap bat" also "bx giap bat".
 */
export function expandFreeTextTermVariants(term: string): string[] {
  const {ride} = foldTerm(term);
  const name = PLACE_KIND.exec(ride)?.[1] ?? '';
  const otherForm = ride.replace(KIND_WITH_FORMS, kind => OTHER_FORMS.get(kind) ?? kind);
  return [...new Set([ride, name, otherForm])].filter(variant => variant !== '');
}

const SHORT_KINDS = {
  vinhomes: 'vin',
  'ben xe': 'bx',
  'benh vien': 'bv',
  'khu cong nghiep': 'kcn',
  'nga tu': 'nga 4',
  duong: 'd.',
};
const OTHER_FORMS = new Map(
  Object.entries(SHORT_KINDS).flatMap(([long, short]) => [[long, short] as const, [short, long] as const]),
);
const KIND_WITH_FORMS = new RegExp(`^(?:${[...OTHER_FORMS.keys()].join('|').replace('.', '\\.')})(?= )`);

/** What is left must tell the place: not "quan 1", nor "xa dong", nor the road "xa lo ha noi". */
const PLACE_KIND = new RegExp(
  '^(?:xa +(?!lo\\b)(?=.* )|(?:phuong|p\\.|thi tran|tt\\.|quan|q\\.|huyen|h\\.|thi xa|tx\\.|thanh pho|tp\\.?|' +
    'khu do thi|kdt|san bay|sb) +)(?!\\d)(.{4,})$',
);
