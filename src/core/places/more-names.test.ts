import {expect, test} from 'vitest';
import moreNames from '../../data/vn-more-names.json';
import {getDefaultLocationDictionary} from './location-dictionary';
import {getNamedSpots, isAlsoInSaigon} from './more-names';

test('each spot lies in one place of the dictionary, which has such a name elsewhere only where accents tell them apart', () => {
  const {byId, aliasIndex} = getDefaultLocationDictionary();
  const spots = getNamedSpots();
  expect(Object.keys(moreNames).filter(id => !byId.has(id))).toEqual([]);
  const elsewhere = aliasIndex.filter(
    ({alias, locationId}) =>
      !isAlsoInSaigon(alias, locationId) && (spots.get(alias)?.locationId ?? locationId) !== locationId,
  );
  expect(elsewhere.map(({alias}) => alias).sort()).toEqual(['dong hoi', 'gia vien']);
});
