import {expect, test} from 'vitest';
import {buildRouteCorridor} from '../../core/geo/build-route-corridor';
import {evaluateCorridorTrip} from '../../core/geo/corridor-trip';
import {getDefaultLocationDictionary} from '../../core/places/location-dictionary';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
import {readLiveCorridor} from '../../store/live-corridor';
import {
  type CorridorForm,
  checkForm,
  checkPin,
  EMPTY,
  EMPTY_PIN,
  enterHere,
  keepRoad,
  openForm,
  type PlaceEntry,
  suggestPlaces,
  toggleMode,
} from './corridor-form';
import {describeDuration} from './road-choice';

const [hanoi, haiDuong, haiPhong] = [
  {lat: 21.029, lng: 105.854},
  {lat: 20.94, lng: 106.315},
  {lat: 20.845, lng: 106.688},
];
const choose = (name: string, point: typeof hanoi): PlaceEntry => ({text: name, place: {name, ...point}});
const type = (text: string): PlaceEntry => ({text, place: null});

/** From Hà Nội to Hải Phòng by way of a point. */
const road = (middle: typeof hanoi, ends = {origin: hanoi, dest: haiPhong}) =>
  buildRouteCorridor({
    originName: 'Hà Nội',
    destName: 'Hải Phòng',
    ...ends,
    polyline: [ends.origin, middle, ends.dest],
  });
const [highway, national] = [road({lat: 20.83, lng: 106.31}), road(haiDuong)];
const straight = buildRouteCorridor({originName: '', destName: '', origin: hanoi, dest: haiPhong});
const live = (more: object) => readLiveCorridor({corridor: national, ...more}, 0);

const ends = {from: choose('Hà Nội', hanoi), to: choose('Hải Phòng', haiPhong)};
const form: CorridorForm = openForm(ends, null, null);
const check = (change: Partial<CorridorForm>, more: Partial<Parameters<typeof checkForm>[1]> = {}) =>
  checkForm({...form, ...change}, {live: null, road: null, car: null, ...more});

test.each<[what: string, before: PlaceEntry, car: typeof hanoi | null, shown: PlaceEntry]>([
  ['the car, where nothing was typed', EMPTY, haiDuong, enterHere(haiDuong)],
  ['the car where it is now, not where it was', enterHere(hanoi), haiDuong, enterHere(haiDuong)],
  ['the same after a road that began at the car', choose('Vị trí hiện tại', hanoi), haiDuong, enterHere(haiDuong)],
  ['nothing, where it was the car and nobody knows it now', enterHere(hanoi), null, EMPTY],
  ['a typed place', type('cau giay'), haiDuong, type('cau giay')],
  ['a chosen place', ends.from, haiDuong, ends.from],
])('without a running road the start is %s', (_, from, car, shown) => {
  expect(openForm({from, to: ends.to}, null, car)).toMatchObject({from: shown, to: ends.to, maxCorridorWidthKm: 5});
});

test('after a road the way back is offered, by the same rules', () => {
  const openAfter = (originName: string) => {
    const driven = readLiveCorridor({corridor: {...national, originName}, maxCorridorWidthKm: 10}, 0);
    return openForm({from: EMPTY, to: EMPTY}, null, haiDuong, driven);
  };
  expect(openAfter('Hà Nội')).toMatchObject({from: ends.to, to: ends.from, maxCorridorWidthKm: 10});
  expect(openAfter('Vị trí hiện tại')).toMatchObject({from: ends.to, to: EMPTY});
});

test('an unchanged road is sent back as it was stored', () => {
  const rules = {maxCorridorWidthKm: 6, maxBacktrackKm: 3, maxDetourKm: 7, minPriceVnd: 12_500_000, autoAccept: true};
  const stored = live(rules);
  const shown = openForm({from: EMPTY, to: EMPTY}, stored, haiDuong);
  expect(shown).toMatchObject({from: {text: 'Hà Nội'}, priceText: '12500000', skipPassedModes: ['national']});
  const {value} = checkForm(shown, {live: stored, road: national, car: haiDuong});
  expect(value).toMatchObject({...rules, origin: hanoi, dest: haiPhong, prebuiltCorridor: national});
});

test('one way of skipping always stays', () => {
  expect(toggleMode(['highway'], 'highway')).toEqual(['highway']);
  expect(toggleMode(['highway'], 'national')).toEqual(['highway', 'national']);
  expect(toggleMode(['highway', 'national'], 'highway')).toEqual(['national']);
});

test('the driver stays on the road that he chose while its ends stay', () => {
  expect(keepRoad([highway, national], null)).toBe(highway);
  expect(keepRoad([highway, national], structuredClone(national))).toBe(national);
  expect(keepRoad([highway, national], straight)).toBe(highway);
  expect(keepRoad([straight], national)).toBe(national); // In a dead zone.
  expect(keepRoad([highway, national], road(haiDuong, {origin: haiDuong, dest: haiPhong}))).toBe(highway);
});

test.each<[what: string, change: Partial<CorridorForm>, error: RegExp]>([
  ['no start', {from: type(' ')}, /điểm xuất phát \(A\)/],
  ['a start that nobody knows', {from: type('qwrtzp')}, /điểm xuất phát \(A\)/],
  ['no end', {to: EMPTY}, /điểm đến \(E\)/],
  ['no way between them', {to: choose('Hồ Gươm', {lat: 21.025, lng: 105.858})}, /đang trùng nhau/],
])('the road does not start with %s', (_, change, error) => expect(check(change).error).toMatch(error));

const [thanhHoa, saiGon, daNang, bienHoa] = [
  {lat: 19.807, lng: 105.785},
  {lat: 10.777, lng: 106.701},
  {lat: 16.054, lng: 108.202},
  {lat: 10.95, lng: 106.82},
];
test.each([
  ['hai phong', null, 'Hải Phòng'],
  ['Hà Đông', thanhHoa, 'Hà Đông, Hà Nội'], // And no village there.
  ['xã Hà Đông', thanhHoa, 'Hà Đông, Hà Trung, Thanh Hóa'],
  ['An Phú', saiGon, 'An Phú, Thủ Đức, Hồ Chí Minh'], // And not the district at the border.
  ['An Phú', bienHoa, 'An Phú, Thuận An, Bình Dương'],
  ['Phú Mỹ Hưng', saiGon, 'Quận 7, Hồ Chí Minh'], // And not the village in Củ Chi.
  ['Phú Mỹ', daNang, 'Phú Mỹ, Phú Vang, Huế'], // Phù Mỹ is another one.
])('what was typed and not chosen means the likeliest place: %s', (typed, car, destName) => {
  expect(check({to: type(typed)}, {car}).value).toMatchObject({destName});
});

test.each([
  ['Nha Trang', 'Sân bay Cam Ranh'],
  ['Đà Lạt', 'sân bay liên khương'],
  ['Huế', 'SB Phú Bài'],
  ['Quy Nhơn', 'san bay phu cat'],
])('who types "%s" and "%s" gets the rides to the airport, and none back', (town, airport) => {
  const {value} = check({from: type(town), to: type(airport)});
  if (!value) throw new Error('No road');
  const judge = (rawText: string) => {
    const {originId, destId} = parseTripSegment(rawText, getDefaultLocationDictionary());
    const ids = {parsedOriginId: originId, parsedDestId: destId};
    return evaluateCorridorTrip({rawText, ...ids, corridor: buildRouteCorridor(value), vehicle: value.origin}).status;
  };
  expect(judge(`${town} đi ${airport} 300k`)).toBe('MATCHED');
  expect(judge(`${airport} về ${town} 300k`)).toBe('REJECTED_REVERSE');
});

test('only a road between the two ends is ready-made, and a straight line never', () => {
  const sent = (change: Partial<CorridorForm>, chosen = national) =>
    check(change, {road: chosen}).value?.prebuiltCorridor;
  expect(sent({})).toBe(national);
  expect(sent({from: choose('Cầu Giấy', {lat: 21.032, lng: 105.854})})).toBeUndefined();
  expect(sent({}, straight)).toBeUndefined();
});

test.each<[what: string, spot: PlaceEntry, car: typeof hanoi | null, outcome: object]>([
  ['where the car is', EMPTY, haiDuong, {value: {contextName: 'Ghim theo GPS', ...haiDuong}}],
  ['near a chosen place', ends.to, haiDuong, {value: {contextName: 'Hải Phòng', ...haiPhong}}],
  ['near a typed place', type('hai phong'), haiDuong, {value: {contextName: 'Hải Phòng'}}],
  ['nowhere, where nobody knows the typed place', type('qwrtzp'), haiDuong, {error: expect.any(String)}],
  ['nowhere, without GPS', EMPTY, null, {error: expect.any(String)}],
])('a place is pinned %s', (_, spot, car, outcome) => {
  expect(checkPin({...EMPTY_PIN, name: 'Ngã 3 Ông Tượng', spot}, car)).toMatchObject(outcome);
});

test('a pinned place has a name, and its short names without the blanks', () => {
  expect(checkPin({...EMPTY_PIN, name: ' X '}, hanoi).error).toMatch(/ít nhất 2 ký tự/);
  const pin = (aliases: string) => checkPin({...EMPTY_PIN, name: ' Ông Tượng ', aliases}, hanoi).value;
  expect(pin('ong tuong, nga 3;;x\nbig c')).toMatchObject({
    name: 'Ông Tượng',
    aliases: ['ong tuong', 'nga 3', 'big c'],
  });
  expect(pin(' ; ')).not.toHaveProperty('aliases');
});

test.each([
  [45, '~45p'],
  [59.6, '~1h'],
  [125, '~2h05p'],
  [0, ''],
  [null, ''],
])('%s minutes are shown as "%s"', (estimatedDurationMin, text) => {
  expect(describeDuration({estimatedDurationMin})).toBe(text);
});

test.each(['Tuyên Quang', 'hưng yên', 'Lào Cai', 'Yên Bái', 'Thanh Hóa', 'Điện Biên'])(
  '%s is suggested once',
  typed => {
    const names = suggestPlaces(typed, 6, null).map(({fullName}) => fullName.toLowerCase());
    expect(names.filter(name => name === typed.toLowerCase())).toHaveLength(1);
  },
);
