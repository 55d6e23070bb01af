import {remember} from '../../base/remember';
import type {LocationAliasEntry, LocationDictionary} from './location-dictionary';

/** A dictionary, or any other list of names to look for. */
export type NameList = Pick<LocationDictionary, 'aliasIndex'>;

/** An alias that stands in a text as whole words. */
export interface AliasOccurrence extends LocationAliasEntry {
  /** Its place in the alias index. */
  rank: number;
  startIndex: number;
  /** Just past the last character. */
  endIndex: number;
}

/** All occurrences, overlapping ones too: in the order of the alias index, those of one alias from left to right. */
export function findAliases(names: NameList, text: string): AliasOccurrence[] {
  const trie = getTrie(names);
  const found: AliasOccurrence[] = [];
  let isInWord = false;
  for (let startIndex = 0; startIndex < text.length; startIndex++) {
    let node = isInWord ? undefined : trie;
    isInWord = isWordCharacter(text.charCodeAt(startIndex));
    for (let endIndex = startIndex; node && endIndex < text.length; ) {
      node = node.next.get(text.charCodeAt(endIndex++));
      if (!node || node.aliases.length === 0) continue;
      if (endIndex < text.length && isWordCharacter(text.charCodeAt(endIndex))) continue;
      for (const {alias, locationId, rank} of node.aliases) found.push({alias, locationId, rank, startIndex, endIndex});
    }
  }
  return found.sort((a, b) => a.rank - b.rank);
}

/** Letters and digits without accents. */
export const isWordCharacter = (code: number) =>
  (code >= 97 && code <= 122) || (code >= 48 && code <= 57) || (code >= 65 && code <= 90);

interface TrieNode {
  /** By character code. */
  next: Map<number, TrieNode>;
  /** Those that end here. */
  aliases: (LocationAliasEntry & {rank: number})[];
}

const getTrie = remember(new WeakMap<NameList, TrieNode>(), ({aliasIndex}) => {
  const root = newNode();
  for (const [rank, {alias, locationId}] of aliasIndex.entries()) {
    let node = root;
    for (let i = 0; i < alias.length; i++) {
      const code = alias.charCodeAt(i);
      const next: TrieNode = node.next.get(code) ?? newNode();
      node.next.set(code, next);
      node = next;
    }
    node.aliases.push({alias, locationId, rank});
  }
  return root;
});

const newNode = (): TrieNode => ({next: new Map(), aliases: []});
