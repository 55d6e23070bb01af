import {expect, test} from 'vitest';
import {getDefaultLocationDictionary} from '../places/location-dictionary';
import {formatLocationLabel, formatLocationList, formatMinuteHHMM} from './labels';

const dictionary = getDefaultLocationDictionary();

test('places are told by name, unknown ones by their id', () => {
  expect(formatLocationList(['ha_noi', 'xa__la'], dictionary)).toBe('Hà Nội / Xa La');
  expect(formatLocationList([], dictionary)).toBe('mọi nơi');
  expect(formatLocationLabel(null, dictionary)).toBe('chưa rõ');
});

test.each([
  [450, '07:30'],
  [1500, '01:00'],
  [-30, '23:30'],
])('minute %d is %s', (minute, time) => expect(formatMinuteHHMM(minute)).toBe(time));
