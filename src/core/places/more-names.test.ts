/*
 * Checks the list of extra names against the dictionary and the country's districts, then looks up
 * the districts of a few spots.
 */
import {expect, test} from 'vitest';
import moreNames from '../../data/vn-more-names.json';
import {stripVietnameseDiacritics} from '../text/ride-text';
import {getDefaultLocationDictionary} from './location-dictionary';
import {findDistrictOf, getNamedSpots, isAlsoInSaigon} from './more-names';
import {findDistrict} from './towns';

test('each spot lies in one place of the dictionary, which has such a name elsewhere only where accents tell them apart', () => {
  const dictionary = getDefaultLocationDictionary();
  const {byId, aliasIndex} = dictionary;
  const spots = getNamedSpots();
  // An area such as "tp_hcm/" splits into an id and an empty district, so only its id has to be
  // known.
  const isKnown = ([id = '', district]: string[]) =>
    byId.has(id) && (!district || findDistrict(stripVietnameseDiacritics(district), id, dictionary));
  expect(Object.keys(moreNames).filter(area => !isKnown(area.split('/')))).toEqual([]);
  // An alias that is no spot falls back to its own place, compares equal and drops out.
  const elsewhere = aliasIndex.filter(
    ({alias, locationId}) =>
      !isAlsoInSaigon(alias, locationId) && (spots.get(alias)?.locationId ?? locationId) !== locationId,
  );
  expect(elsewhere.map(({alias}) => alias).sort()).toEqual(['dong hoi', 'gia vien']);
});

// The lookup joins city and folded name, so a namesake in another city doesn't borrow the
// district.
test.each([
  ['phu my hung', 'tp_hcm', 'quan 7'],
  ['pmh', 'tp_hcm', 'quan 7'],
  ['thanh thai', 'tp_hcm', 'quan 10'],
  ['thanh thai', 'cau_giay', undefined], // A street of Hà Nội, too.
  ['quan 9', 'tp_hcm', 'thu duc'],
  ['lien chieu', 'da_nang', undefined],
])('%s of %s lies in %s', (name, cityId, district) => {
  expect(findDistrictOf(name, cityId)).toBe(district);
});
