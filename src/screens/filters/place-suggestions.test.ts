/*
 * Checks the place suggestions against the real dictionary and atlas rather than made-up ones, so
 * a change in that data can break these tests as well. Beyond the texts that are offered, the
 * tests follow a suggestion onward: to the dictionary place it stands for, and through a filter
 * built from its chip to the judgement of a parsed offer.
 */
import {expect, test} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import {judgeRoute} from '../../core/filters/judge-route';
import {getVnOldAddressAtlas} from '../../core/geo/address-atlas';
import {getDefaultLocationDictionary} from '../../core/places/location-dictionary';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
import {listPlaces} from '../../model/filters/typed-places';
import {findPickedPlace, getLocationSuggestions, LANDMARK_SUGGESTIONS} from './place-suggestions';

const dictionary = getDefaultLocationDictionary();
const suggest = (text: string, taken: string[] = [], atlas = getVnOldAddressAtlas()) =>
  getLocationSuggestions(text, taken, dictionary, atlas);

test.each([
  ['noi b', 'Sân bay Nội Bài', 'noi_bai'],
  ['ha no', 'Hà Nội', 'ha_noi'],
  ['cau gi', 'Cầu Giấy, Hà Nội', 'cau_giay'],
  ['hcm', 'Hồ Chí Minh', 'tp_hcm'],
  ['binh dinh', 'Bình Định', 'quy_nhon'],
  ['vung tau', 'Bà Rịa - Vũng Tàu', 'vung_tau'],
  ['viet tri', 'Việt Trì, Phú Thọ', undefined], // Not all of "Phú Thọ / Việt Trì".
  ['lương nội', 'Lương Nội, Bá Thước, Thanh Hóa', undefined], // A ward.
])('"%s" offers %s, which is the place %s', (text, displayName, id) => {
  // Searches by the full display name, since several places can share the short one.
  const picked = suggest(text).find(place => place.displayName === displayName);
  expect(picked).toBeDefined();
  expect(picked && findPickedPlace(picked, dictionary, getVnOldAddressAtlas())).toBe(id);
});

test('a district far from its namesake is no place of the dictionary', () => {
  // findPickedPlace takes a dictionary entry of the same name only within 60 km, which is what
  // keeps namesakes in distant provinces apart.
  const far = getVnOldAddressAtlas().allPlaces.find(({fullName}) => fullName === 'Sơn Tây, Quảng Ngãi');
  expect(far && findPickedPlace(far, dictionary, getVnOldAddressAtlas())).toBeUndefined();
});

test.each([
  ['Hoàng Mai, Nghệ An', 'Hoàng Mai Nghệ An', 'Hoàng Mai Nghệ An đi Nội Bài 1tr2', true],
  ['Hoàng Mai, Nghệ An', 'Hoàng Mai Nghệ An', 'Hoàng Mai đi Nội Bài 250k', false],
  ['Tân Phú, Đồng Nai', 'Tân Phú Đồng Nai', 'Tân Phú Đồng Nai đi TSN 900k', true],
  ['Tân Phú, Hồ Chí Minh', 'Tân Phú', 'Tân Phú đi TSN 100k', true],
  ['Phù Yên, Sơn La', 'Phù Yên', 'Phù Yên về Hà Nội 900k', true],
])('%s becomes the chip "%s", and "%s" fits it: %s', (displayName, chip, offer, expected) => {
  const [name = ''] = displayName.split(',');
  // With "Hoàng Mai" taken, a suggestion whose chip would read the same is left out, while "Hoàng
  // Mai Nghệ An" has a key of its own and must still be offered.
  const taken = chip === name ? [] : [name]; // The namesake is a chip already.
  expect(suggest(name, taken).find(place => place.displayName === displayName)?.term).toBe(chip);
  const filter = buildVisualRouteFilter({id: 'f', originTerms: listPlaces({terms: [chip], typed: ''})});
  // A judgement with a rejectReason is a refusal, hence the negated expectation.
  expect('rejectReason' in judgeRoute(parseTripSegment(offer, dictionary), filter, {dict: dictionary})).toBe(!expected);
});

test('until the atlas is there, landmarks and the dictionary answer, and nothing is offered twice', () => {
  // Goes past suggest on purpose: an undefined atlas there would bring its default back.
  const names = (text: string, taken?: string[]) =>
    getLocationSuggestions(text, taken ?? [], dictionary).map(({term}) => term);
  expect(names('sbnb')).toEqual(['Nội Bài', 'Sân bay Nội Bài']);
  // What is taken is compared folded and as a whole, so "noi bai" removes "Nội Bài" but not the
  // longer name.
  expect(names('sbnb', ['noi bai'])).toEqual(['Sân bay Nội Bài']);
  // A single letter is below the minimum of two.
  expect(names('n')).toEqual([]);
  expect(names('ha noi')).toHaveLength(new Set(names('ha noi')).size);
  expect(names('ha')).toHaveLength(6);
});

test('each suggested landmark finds the rides that name it as drivers do', () => {
  // A landmark fails only if the filter refuses the offers of all its keywords; one accepted offer
  // is enough.
  const findsNone = LANDMARK_SUGGESTIONS.filter(({label, keywords}) => {
    const filter = buildVisualRouteFilter({id: 'f', originTerms: [label]});
    const offers = keywords.map(name => parseTripSegment(`${name} đi Hải Phòng 500k`, dictionary));
    return offers.every(offer => 'rejectReason' in judgeRoute(offer, filter, {dict: dictionary}));
  });
  expect(findsNone.map(({label}) => label)).toEqual([]);
});
