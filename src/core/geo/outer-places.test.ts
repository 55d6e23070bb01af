/*
 * Checks which names findOuterPlaces takes from the two ends of a text, with the full atlas and an
 * index that holds a single custom place.
 */
import {expect, test} from 'vitest';
import {getVnOldAddressAtlas} from './address-atlas';
import {buildCompiledCorridorPlaceIndex} from './corridor-place-index';
import {findOuterPlaces} from './outer-places';

const index = buildCompiledCorridorPlaceIndex([
  {id: 'gate', name: 'Lạc Đạo Gate', kind: 'custom', lat: 20.99, lng: 106},
]);

test.each([
  ['xe 4 chỗ lạc đạo, cẩm giàng, mai dịch 300k', ['Lạc Đạo', 'Mai Dịch']],
  ['lạc đạo gate 300k', ['Lạc Đạo Gate', undefined]], // One place, known to both.
  ['hùng vương lạc đạo', ['Lạc Đạo', undefined]], // A street of any town …
  ['phường hùng vương lạc đạo', ['Hùng Vương', 'Lạc Đạo']], // … or a ward.
  ['alo 0912345678', [undefined, undefined]],
])('%s', (text, names) => {
  const sides = findOuterPlaces(text, getVnOldAddressAtlas(), index);
  // Only the first candidate of each side is compared. A text with one name fills the first side
  // and leaves the last one empty, hence undefined.
  expect(sides.map(([place]) => place?.name)).toEqual(names);
});
