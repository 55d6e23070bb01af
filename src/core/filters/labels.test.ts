/*
 * Checks the labels that stand for known, unknown and absent places.
 */
import {expect, test} from 'vitest';
import {getDefaultLocationDictionary} from '../places/location-dictionary';
import {formatLocationLabel, formatLocationList} from './labels';

const dictionary = getDefaultLocationDictionary();

// 'xa__la' has an empty part between its underscores, which must not leave a second space in "Xa
// La".
test('places are told by name, unknown ones by their id', () => {
  expect(formatLocationList(['ha_noi', 'xa__la'], dictionary)).toBe('Hà Nội / Xa La');
  expect(formatLocationList([], dictionary)).toBe('mọi nơi');
  expect(formatLocationLabel(null, dictionary)).toBe('chưa rõ');
});
