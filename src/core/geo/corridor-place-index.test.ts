/*
 * Checks how place names become a searchable index, how a text is matched against it, and when an
 * index is reused. Places made in memory are indexed and searched with short offer texts, and the
 * spans that come back are compared by name, id or word position. Names and texts are folded
 * alike, so capitals and Vietnamese marks make no difference. The last test goes through the
 * cached entry point, and its steps depend on their order, since it shortens the pinned list
 * halfway.
 */
import {expect, test} from 'vitest';
import {buildRouteCorridor} from './build-route-corridor';
import {
  buildCompiledCorridorPlaceIndex,
  findCorridorIndexedPlacesInSpan,
  getCompiledCorridorPlaceIndex,
  toGeoPlaceFromCorridorPlace,
} from './corridor-place-index';

const place = (name: string, kind = 'poi', id = name) => ({id, name, kind, lat: 21, lng: 106});

/** A place, a text, whether the text names it, and whether bare names of roads count. */
test.each([
  ['Cầu Giẽ', 'poi', 'đón cau gie nhé', true],
  ['Cầu Giẽ', 'poi', 'gie', false],
  ['Chợ Phố Nối', 'poi', 'pho noi', true],
  ['Đường 2/9', 'road', 'duong 2 9', true],
  ['Đường 2/9', 'road', '2 9', false],
  ['Hùng Vương', 'road', 'đường Hùng Vương', true],
  ['Hùng Vương', 'road', 'hung vuong', false],
  ['Hùng Vương', 'road', 'hung vuong', true, true],
  ['Hùng Vương', 'poi', 'hung vuong', true],
  ['Trạm xăng', 'poi', 'tram xang', false],
  ['Trạm xăng', 'custom', 'tram xang', true],
  ['Ngõ 12', 'poi', 'ngo 12', false],
  ['Đường số 5', 'road', 'duong so 5', false],
  ['Office', 'poi', 'office', false],
  ['Cẩm Giàng', 'poi', 'cam giang', false], // A district.
  ['Chợ Cẩm Giàng', 'poi', 'cho cam giang', true],
  ['Mỹ Đình', 'poi', 'my dinh', false],
  ['constructor', 'poi', 'toString', false],
])('%s (%s) for "%s": %s', (name, kind, text, isFound, allowGenericRoads = false) => {
  const index = buildCompiledCorridorPlaceIndex([place(name, kind)]);
  const spans = findCorridorIndexedPlacesInSpan(text, index, allowGenericRoads);
  // One span with one candidate, or none. "gie" finds nothing because three letters are too short
  // to stand without "cau"; "duong 2 9" is indexed, but its bare "2 9" is only numbers.
  expect(spans.map(span => span.candidates.map(found => found.name))).toEqual(isFound ? [[name]] : []);
});

test('a curated landmark keeps the name of its district, unless it is a road', () => {
  const landmarks = [place('Cẩm Giàng', 'folk', 'fl_1'), place('Cẩm Giàng', 'road', 'fl_2')];
  const [span] = findCorridorIndexedPlacesInSpan('cam giang', buildCompiledCorridorPlaceIndex(landmarks), true);
  // Both ids begin with "fl_", so the kind tells them apart. The road is left out of the index
  // itself, which is why allowing bare road names does not bring it back.
  expect(span?.candidates.map(({id}) => id)).toEqual(['cpl_fl_1']);
});

test('of overlapping names the first and longest counts, with all places that bear it', () => {
  const places = [
    place('Bãi Cháy Đông'),
    {...place('Bến phà'), aliases: ['bãi cháy đông hồ']},
    {...place('Cột 5'), aliases: ['Bãi Cháy Đông Hồ']},
    place('Đông Hồ Tây'),
    place('Hồ Tây Sơn'),
  ];
  const index = buildCompiledCorridorPlaceIndex(places);
  const spans = findCorridorIndexedPlacesInSpan('từ bãi cháy đông hồ tây sơn, bai chay dong ho', index, false);
  // The scan takes words 1 to 4 and goes on at 5, so "dong ho tay" and "ho tay son", which begin
  // inside the match, are not tried. `endIdx` is exclusive.
  expect(spans).toMatchObject([
    {matchedText: 'bai chay dong ho', startIdx: 1, endIdx: 5, candidates: [{name: 'Bến phà'}, {name: 'Cột 5'}]},
    {startIdx: 7, endIdx: 11},
  ]);
});

test('a place tells the areas that it lies in', () => {
  const found = toGeoPlaceFromCorridorPlace({...place('Cầu Bo'), contextName: 'Vũ Thư , Thái Bình'});
  expect(found).toMatchObject({
    id: 'cpl_Cầu Bo',
    fullName: 'Cầu Bo (Vũ Thư , Thái Bình)',
    districtName: 'Vũ Thư',
    provinceName: 'Thái Bình',
  });
  // The key must be absent, not merely undefined.
  expect(toGeoPlaceFromCorridorPlace(place('Cầu Bo'))).not.toHaveProperty('provinceName');
});

test('the index of a corridor is kept until the driver pins something else', () => {
  const ends = {origin: {lat: 21, lng: 105.9}, dest: {lat: 21, lng: 106.1}};
  const corridor = buildRouteCorridor({originName: 'A', destName: 'E', ...ends, places: [place('Ao Sen Hồng')]});
  const pinned = [place('Quán Bà Tư', 'custom'), place('Gốc Đa', 'custom')];
  const index = getCompiledCorridorPlaceIndex(corridor, pinned);
  const names = (text: string) =>
    findCorridorIndexedPlacesInSpan(text, getCompiledCorridorPlaceIndex(corridor, pinned), false).length;
  expect(names('ao sen hong ve goc da')).toBe(2);
  expect(getCompiledCorridorPlaceIndex(corridor, [...pinned])).toBe(index);

  // Shortens the very array handed in before. The cache compares it with a copy of its own, so it
  // sees one pin instead of two and builds anew; had it kept the array itself, old and new would
  // look equal.
  pinned.pop();
  expect(names('ao sen hong ve goc da')).toBe(1);
  // The cache is keyed by the corridor object, so a copy of the corridor starts without an entry.
  expect(getCompiledCorridorPlaceIndex({...corridor, places: []}, pinned)).not.toBe(index);
});
