/*
 * Checks the atlas against real names: records by id, phrases resolved to their likeliest place,
 * areas that rule out others, and the order of namesakes. All tests share one atlas, built once
 * when the module loads; they only read from it, so they may run in any order. Full names and
 * provinces are compared, not scores, so the ranking may change inside as long as the order holds.
 */
import {expect, test} from 'vitest';
import {getVnOldAddressAtlas} from './address-atlas';

const atlas = getVnOldAddressAtlas();

test('each place says what it lies in and how exact its position is', () => {
  // A precision of 0 digits lets the position be off by less than half a degree.
  expect(atlas.getById('d_695')).toEqual({
    id: 'd_695',
    name: 'Ngọc Hiển',
    fullName: 'Ngọc Hiển, Cà Mau',
    districtName: 'Ngọc Hiển',
    provinceName: 'Cà Mau',
    level: 2,
    precision: 'district',
    lat: expect.closeTo(8.7, 0),
    lng: expect.closeTo(105, 0),
  });
  expect(atlas.getById('p_01')).toMatchObject({fullName: 'Hà Nội', lat: 21.0285, lng: 105.8542});
  expect(atlas.getById('w_0')).toMatchObject({fullName: 'Phúc Xá, Ba Đình, Hà Nội', precision: 'ward'});
  // A dictionary entry takes its province from the name of its parent entry and gets no
  // districtName.
  expect(atlas.getById('cur_ba_dinh')).toMatchObject({fullName: 'Ba Đình, Hà Nội', provinceName: 'Hà Nội'});
  // Precision follows the row's own code, not its level: a code below 2 gives 'province', even to
  // a smaller area.
  const islands = atlas.allPlaces.find(place => place.name === 'Côn Đảo');
  expect(islands).toMatchObject({fullName: 'Côn Đảo, Bà Rịa - Vũng Tàu', precision: 'province'});
  // Ids are looked up in a Map, so a word that plain objects inherit finds nothing.
  expect(atlas.getById('constructor')).toBeUndefined();
});

/** How drivers write it, and what comes first. */
test.each([
  ['cau giay ha noi', 'Cầu Giấy, Hà Nội'],
  ['Dịch Vọng, Cầu Giấy', 'Dịch Vọng, Cầu Giấy, Hà Nội'],
  ['cau dich vong giay', 'Dịch Vọng, Cầu Giấy, Hà Nội'], // What stands around a name is read as one.
  ['minh khai hbt', 'Minh Khai, Hai Bà Trưng, Hà Nội'],
  ['q1 hcm', 'Quận 1, Hồ Chí Minh'],
  ['hn', 'Hà Nội'],
  ['ha long', 'Hạ Long, Quảng Ninh'], // Not the province, which the dictionary also calls so.
  ['bao loc', 'Bảo Lộc, Lâm Đồng'], // Nor Đà Lạt, two hours away.
  ['bx mỹ đình', 'Mỹ Đình, Hà Nội'],
  ['constructor', undefined],
  ['h', undefined],
])('%s means %s', (text, fullName) => {
  // An empty result becomes undefined here, as the last two rows expect.
  expect(atlas.resolveCandidates(text)[0]?.fullName).toBe(fullName);
});

test('all districts that Hồ Chí Minh City numbers are on the map', () => {
  const numbers = Array.from({length: 12}, (_, i) => i + 1);
  const found = numbers.map(number => atlas.resolveCandidates(`q${number}`)[0]?.fullName);
  expect(found).toEqual(numbers.map(number => `Quận ${number}, Hồ Chí Minh`));
});

test('a named district or province rules out all places elsewhere, itself too', () => {
  // The whole list is compared, so p_01, the province named in the text, may not follow the
  // district.
  expect(atlas.resolveCandidates('cau giay ha noi').map(place => place.id)).toEqual(['d_4']);
  const inHanoi = atlas.resolveCandidates('tan lap hn');
  expect(inHanoi.map(place => place.provinceName)).toEqual(['Hà Nội']);
});

test('of namesakes the nearer one comes first, and two records of one place come once', () => {
  const binhDinh = {lat: 14.5, lng: 109};
  expect(atlas.resolveCandidates('an lao')[0]?.provinceName).toBe('Hải Phòng');
  // A limit of 0 still yields the best place, not an empty list.
  expect(atlas.resolveCandidates('an lao', {nearPoint: binhDinh, limit: 0}).map(place => place.provinceName)).toEqual([
    'Bình Định',
  ]);
  // Both records stay in allPlaces; they are merged in the answer, not when the atlas is built.
  expect(atlas.allPlaces.filter(place => place.name === 'Kỳ Anh' && place.level === 2)).toHaveLength(2);
  expect(atlas.resolveCandidates('ky anh')).toHaveLength(1);
});
