/*
 * Checks the dictionary of places from both ends: the built-in data for distances and for what
 * lies inside what, and small made-up data for parents, aliases and errors. The made-up data start
 * out valid, so each failure comes from the change that a case makes.
 */
import {expect, test} from 'vitest';
import {
  createLocationDictionary,
  estimateRoadDistanceKm,
  expandLocationIdSet,
  getDefaultLocationDictionary,
} from './location-dictionary';

/** Twenty places, the fewest allowed, the first of them changed as told. */
const withPlaces = (...changes: object[]) => ({
  version: '1',
  locations: Array.from({length: 20}, (_, index) => {
    const place = {id: `p${index}`, name: 'P', kind: 'city', region: 'north', aliases: [`alias ${index}`]};
    return {...place, ...changes[index]};
  }),
});

test('the built-in places are built once', () => {
  const dictionary = getDefaultLocationDictionary();
  expect(getDefaultLocationDictionary()).toBe(dictionary);
  // This holds only while the check hands back the very array it was given, not a copy.
  expect(createLocationDictionary().entries).toBe(dictionary.entries); // Their data pass the check.
});

// No estimate is below 3 km, and only those under 20 km keep a decimal. An id without an entry
// gives null, even one that plain objects know as a property.
test.each([
  ['noi_bai', 'ha_noi', 27],
  ['cau_giay', 'ha_noi', 8.3],
  ['my_dinh', 'cau_giay', 3],
  ['ha_noi', 'tp_hcm', 1429],
  ['ha_noi', 'ha_noi', null],
  ['ha_noi', 'constructor', null],
])('from %s to %s it is %j km', (from, to, km) => expect(estimateRoadDistanceKm(from, to)).toBe(km));

test('a place takes in all that lies inside it', () => {
  const {matchesTarget} = getDefaultLocationDictionary();
  expect(matchesTarget('cau_giay', ['hai_phong', 'ha_noi'])).toBe(true);
  expect(matchesTarget('ha_noi', ['cau_giay'])).toBe(false);
  expect(matchesTarget('noi_bai', ['ha_noi'])).toBe(false);
  expect(matchesTarget('anywhere', [])).toBe(true);
  // Each place is followed by what lies inside it, so "mong_cai" comes second though it was asked
  // for last. An unknown id stays in the set.
  expect([...expandLocationIdSet(['quang_ninh', ' tp_hcm ', '', 'unknown', 'mong_cai'])]).toEqual([
    'quang_ninh',
    'mong_cai',
    'van_don',
    'tp_hcm',
    'tan_son_nhat',
    'bx_mien_dong_moi',
    'bx_mien_tay',
    'unknown',
  ]);
});

test('parents may come later in the data, and a circle of them ends', () => {
  // The circle is p0, p1, p2 and back to p0. Upwards the order follows the parents; downwards p1
  // comes first and the rest in data order.
  const dictionary = createLocationDictionary(withPlaces({parentId: 'p1'}, {parentId: 'p2'}, {parentId: 'p0'}));
  expect([...dictionary.getAncestorsAndSelf('p1')]).toEqual(['p1', 'p2', 'p0']);
  expect([...expandLocationIdSet(['p1'], dictionary)]).toEqual(['p1', 'p0', 'p2']);
  expect(dictionary.getAncestorsAndSelf('')).toEqual(new Set());
});

test('aliases are tidied, the longest first', () => {
  const {aliasIndex} = createLocationDictionary(
    withPlaces({aliases: ['bb', '  ', ' San \t Bay Xa ']}, {aliases: ['aa']}),
  );
  expect(aliasIndex[0]).toEqual({alias: 'san bay xa', locationId: 'p0'});
  expect(aliasIndex.slice(-2).map(({alias}) => alias)).toEqual(['bb', 'aa']);
  // The first place keeps two aliases, as the blank one is dropped, and the other 19 have one
  // each.
  expect(aliasIndex).toHaveLength(21);
});

// The first two pass the check of their form and fail only when the ids are indexed. The third has
// 19 places, one too few.
test.each([
  [withPlaces({id: 'p1'}), /^Duplicate location id: p1$/],
  [withPlaces({parentId: 'p99'}), /^Unknown parentId "p99" on location "p0"$/],
  [{version: '1', locations: withPlaces().locations.slice(1)}, /^Invalid vn-locations dictionary: \/locations [^;]+$/],
  [null, /^Invalid vn-locations dictionary: \/ [^;]+$/],
])('broken data are refused (%#)', (data, message) => expect(() => createLocationDictionary(data)).toThrow(message));

test('the error names every violation, and nothing else', () => {
  const {locations} = withPlaces(
    {id: 'Ha-Noi'},
    {lat: 10},
    {lat: 7.9, lng: 110.6},
    {kind: 'village', region: 'west'},
    {aliases: []},
    {aliases: ['hn', '']},
    {nickname: 'x'},
  );
  // A latitude without its longitude and an unknown key are reported on the object that holds
  // them, not on a field. The pattern is anchored at both ends, so a further violation or another
  // order fails.
  const paths = [
    '/version',
    '/locations/0/id',
    '/locations/1',
    '/locations/2/lat',
    '/locations/2/lng',
    '/locations/3/kind',
    '/locations/3/region',
    '/locations/4/aliases',
    '/locations/5/aliases/1',
    '/locations/6',
    '/',
  ];
  expect(() => createLocationDictionary({version: '', locations, extra: 1})).toThrow(
    new RegExp(`^Invalid vn-locations dictionary: ${paths.map(path => `${path} [^;]+`).join('; ')}$`),
  );
});
