/*
 * Checks two steps for one side of a trip: which provinces and districts its words and the parsed
 * id tie it to, and which places it may then mean. Both use the full atlas, the second also an
 * index with one pinned place.
 */
import {expect, test} from 'vitest';
import {getVnOldAddressAtlas} from './address-atlas';
import {buildCompiledCorridorPlaceIndex} from './corridor-place-index';
import {extractExplicitSideScope, resolvePlaceCandidatesForSide} from './side-places';

const atlas = getVnOldAddressAtlas();

// "constructor" is a name that every plain object inherits, so a lookup by word in such an object
// would find something where nothing is meant.
test.each([
  ['pho noi hd 2', 'hai_duong', ['hai duong'], []], // The parser knows which of the two "hd" is.
  ['pho noi hd 2', '', ['ha noi', 'hai duong'], ['ha dong']],
  ['minh khai hbt', '', ['ha noi'], ['hai ba trung']],
  ['tan lap hung yen', '', ['hung yen'], ['yen my']], // There lies the only Tân Lập of the province.
  ['tan minh thuong tin', 'thai_binh', ['ha noi'], ['thuong tin']],
  ['ben xe', 'quang_ninh', ['quang ninh'], []],
  ['hh linh dam', 'hoang_mai', ['ha noi'], []],
  ['constructor', '', [], []],
])('%s, parsed as "%s", lies in %j, rather in %j', (text, parsedId, provinces, districts) => {
  const scope = extractExplicitSideScope(text, parsedId, atlas);
  // Spread into arrays, the sets are compared in their order of insertion too.
  expect([[...scope.requiredProvinces], [...scope.preferredDistricts]]).toEqual([provinces, districts]);
});

const pinned = buildCompiledCorridorPlaceIndex([
  {id: 'gate', name: 'Cổng làng Tân Lập', contextName: 'Yên Mỹ, Hưng Yên', kind: 'custom', lat: 20.9, lng: 106},
]);

// The two rows of "cho tu tap" differ only in the id: with it the phrase falls back on Mỹ Đình,
// without it there is no place.
test.each([
  ['cong lang tan lap', '', ['Cổng làng Tân Lập (Yên Mỹ, Hưng Yên)']],
  ['cong lang tan lap thai binh', 'thai_binh', ['Tân Lập, Vũ Thư, Thái Bình']], // Not the one on the road.
  ['cam pha', 'quang_ninh', ['Cẩm Phả, Quảng Ninh']],
  ['nb t1', 'noi_bai', ['Sân bay Nội Bài']],
  ['noi bai ha noi', 'noi_bai', ['Sân bay Nội Bài']],
  ['van phu', 'ha_dong', ['Hà Đông, Hà Nội']], // The village of that name lies in Thường Tín.
  ['cho tu tap', 'my_dinh', ['Mỹ Đình, Hà Nội']],
  ['cho tu tap', '', []],
])('%s, parsed as "%s", may be %j', (phrase, parsedId, names) => {
  const places = resolvePlaceCandidatesForSide(null, parsedId, phrase, atlas, pinned);
  expect(places.map(place => place.fullName)).toEqual(names);
});
