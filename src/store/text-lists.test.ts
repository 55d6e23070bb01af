/*
 * Checks how lists of ids are trimmed, stripped of blanks and non-texts, and freed of duplicates.
 */
import {expect, test} from 'vitest';
import {normalizePinnedCardIds, normalizeSelectedZaloGroupIds} from './text-lists';

test('watched groups are the same in any case, pinned cards are not', () => {
  const stored = [' G1 ', 'g1', '', 5, 'G2', 'G1'];
  expect(normalizeSelectedZaloGroupIds(stored)).toEqual(['G1', 'G2']);
  expect(normalizePinnedCardIds(stored)).toEqual(['G1', 'g1', 'G2']);
  // Twenty-five distinct ids exceed the limit of 20.
  expect(normalizePinnedCardIds(Array.from({length: 25}, (_, i) => `${i}`))).toHaveLength(20);
});
