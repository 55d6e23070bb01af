import {expect, test} from 'vitest';
import moreNames from '../../data/vn-more-names.json';
import {getDefaultLocationDictionary} from './location-dictionary';
import {getNamedSpots} from './more-names';

test('each spot lies in one place of the dictionary, which has such a name itself only where accents tell them apart', () => {
  const {byId, aliasIndex} = getDefaultLocationDictionary();
  const aliases = new Set(aliasIndex.map(({alias}) => alias));
  const spots = getNamedSpots();
  expect(Object.keys(moreNames).filter(id => !byId.has(id))).toEqual([]);
  expect([...spots.keys()].filter(name => aliases.has(name)).sort()).toEqual(['dong hoi', 'gia vien']);
  expect(spots.size).toBeGreaterThanOrEqual(Object.values(moreNames).flat().length);
});
