/*
 * Runs the alias search over one crowded text and checks order, positions and word borders.
 */
import {expect, test} from 'vitest';
import {findAliases} from './alias-trie';
import {getDefaultLocationDictionary} from './location-dictionary';

test('finds whole words, the longest first, and also what they overlap', () => {
  // "hn1" gives nothing, being too short for a stuck digit, while "ă" counts as no letter, so a
  // word starts behind it.
  const text = 'hn_hp, hn1 san bay noi bai  ăhn dhp tp hn';
  const found = findAliases(getDefaultLocationDictionary(), text);
  expect(found.map(({alias, startIndex}) => `${alias} ${startIndex}`)).toEqual([
    'san bay noi bai 11',
    'noi bai 19',
    'hn 0',
    'hn 29',
    'hn 39',
    'hp 3',
    'tp 36',
  ]);
  for (const {alias, startIndex, endIndex} of found) expect(text.slice(startIndex, endIndex)).toBe(alias);
});
