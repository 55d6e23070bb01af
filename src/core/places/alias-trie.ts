import {remember} from '../../base/remember';
import type {LocationAliasEntry, LocationDictionary} from './location-dictionary';
import {dropSeams} from './name-seams';
import {type WrittenName, writeNames} from './written-names';

/** A dictionary, or any other list of names to look for. */
export type NameList = Pick<LocationDictionary, 'aliasIndex'> & Partial<Pick<LocationDictionary, 'entries'>>;

/** An alias that stands in a text as whole words. */
export interface AliasOccurrence extends LocationAliasEntry, Pick<WrittenName, 'spot'> {
  startIndex: number;
  /** Just past the last character. */
  endIndex: number;
}

/** All occurrences, also one inside another: in the order of the alias index, those of one alias from left to right. */
export function findAliases(names: NameList, text: string): AliasOccurrence[] {
  const {columns, width, next, ends} = getTrie(names);
  const found: (AliasOccurrence & Pick<WrittenName, 'rank'>)[] = [];
  const {length} = text; // Engines take long to ask a text for it at each letter.
  let isInWord = false;
  for (let startIndex = 0; startIndex < length; startIndex++) {
    const isWordStart = !isInWord;
    let code = text.charCodeAt(startIndex);
    isInWord = isWordCharacter(code);
    if (!isWordStart) continue;
    let node = ROOT;
    for (let endIndex = startIndex + 1; ; endIndex++) {
      node = next[node * width + (columns[code] ?? 0)] ?? ROOT;
      if (node === ROOT) break;
      code = endIndex < length ? text.charCodeAt(endIndex) : 0; // Nothing leads on from the end.
      const aliases = ends[node];
      if (!aliases) continue;
      const isWhole =
        !isWordCharacter(code) ||
        (endIndex - startIndex >= LONG_NAME && WORD_BEHIND.test(text.slice(endIndex - 1, endIndex + 3)));
      if (!isWhole) continue;
      for (const {alias, locationId, spot, rank} of aliases) {
        found.push({alias, locationId, spot, rank, startIndex, endIndex});
      }
    }
  }
  return dropSeams(text, found).sort((a, b) => a.rank - b.rank);
}

/** A long name may have a number, or a last letter that got stuck: "oceanpark1", "hải dươngg". */
const WORD_BEHIND = /^([a-z])(?:\d|\1{1,2})(?![a-z\d])/;
const LONG_NAME = 6;

/** Letters and digits without accents. */
export const isWordCharacter = (code: number) =>
  (code >= 97 && code <= 122) || (code >= 48 && code <= 57) || (code >= 65 && code <= 90);

/** The aliases as a tree of characters, packed into one table, so that a step is a single look-up. */
interface Trie {
  /** By character code: its column. Column 0 is for all that no alias has. */
  columns: Uint16Array;
  width: number;
  /** A row for each node: where each character leads. None leads back to the root: that one says "nowhere". */
  next: Int32Array | Uint16Array;
  /** By node: the aliases that end there. */
  ends: (Omit<WrittenName, 'written'>[] | undefined)[];
}

const ROOT = 0;

const getTrie = remember(new WeakMap<NameList, Trie>(), list => {
  const names = writeNames(list);
  const characters = names.map(({written}) => written).join('');
  const codes = [...new Set(characters)].map(character => character.charCodeAt(0));
  const columns = new Uint16Array(Math.max(0, ...codes) + 1);
  for (const [i, code] of codes.entries()) columns[code] = i + 1;
  const width = codes.length + 1;

  const mostNodes = characters.length + 1; // If no two aliases begin alike.
  const next = mostNodes < 2 ** 16 ? new Uint16Array(mostNodes * width) : new Int32Array(mostNodes * width);
  const ends: Trie['ends'] = [undefined];
  for (const {written, ...name} of names) {
    let node = ROOT;
    for (let i = 0; i < written.length; i++) {
      const step = node * width + (columns[written.charCodeAt(i)] ?? 0);
      node = next[step] || ends.push(undefined) - 1;
      next[step] = node;
    }
    ends[node] = [...(ends[node] ?? []), name];
  }
  return {columns, width, next: next.slice(0, ends.length * width), ends};
});
