/*
 * Checks what becomes of an offer, from the typed text to the verdict on a ride along a drawn
 * road. The offer first goes through the parser with the default dictionary, and the ids and spots
 * found there are handed to the evaluator with a road and a car position. The evaluator places the
 * pickup, then the drop-off, and the first rejection that fits decides the status. Since the
 * places are reported with rejections as well, several tables compare only those and leave the
 * status open.
 */
import {expect, test} from 'vitest';
import {getDefaultLocationDictionary} from '../places/location-dictionary';
import {parseTripSegment} from '../text/parse-trip-segment';
import {buildRouteCorridor} from './build-route-corridor';
import {type CorridorTripInput, type CorridorTripStatus, evaluateCorridorTrip} from './corridor-trip';
import type {GeoPoint} from './geo-math';

const spots = {
  'Hà Nội': {lat: 21.0285, lng: 105.8542},
  'Như Quỳnh': {lat: 20.998, lng: 105.97},
  'just past Như Quỳnh': {lat: 20.996, lng: 105.982},
  'Hải Dương': {lat: 20.94, lng: 106.33},
  'Hải Phòng': {lat: 20.8449, lng: 106.6881},
};

/**
 * The ends of the road are the first and last points of the line; the tuple type demands at least
 * one point.
 */
const drawRoad = (...polyline: [GeoPoint, ...GeoPoint[]]) =>
  buildRouteCorridor({
    originName: '',
    destName: '',
    origin: polyline[0],
    dest: polyline.at(-1) ?? polyline[0],
    polyline,
  });

const toHaiPhong = drawRoad(spots['Hà Nội'], spots['Như Quỳnh'], spots['Hải Dương'], spots['Hải Phòng']);

/**
 * `more` is spread last, so a case can swap the road, add settings or pins, or override what the
 * parser found, as with `destSpot`.
 */
function judge(rawText: string, vehicle: GeoPoint, more: Partial<CorridorTripInput> = {}) {
  const {originId, destId, originSpot, destSpot} = parseTripSegment(rawText, getDefaultLocationDictionary());
  return evaluateCorridorTrip({
    rawText,
    parsedOriginId: originId,
    parsedDestId: destId,
    originSpot,
    destSpot,
    corridor: toHaiPhong,
    vehicle,
    ...more,
  });
}

const toThuyNguyen = 'Như Quỳnh về Thủy Nguyên 300k';

// Without a speed the car counts as doing 55 km/h. 13.3 km alone would round to 15 minutes; the
// estimate is 16 because the pickup's distance from the road is added. A pickup 0.5 km behind the
// car is within the 1 km allowed by default, one 37.2 km behind is not.
test.each([
  ['Hà Nội', 'HN - HP 20h30 2 khách 600k', 'MATCHED', 'Phía trước 0 km (~1p) · Đón Hà Nội → Hải Phòng'],
  ['Hà Nội', toThuyNguyen, 'MATCHED', 'Phía trước 13.3 km (~16p) · Đón Như Quỳnh, Văn Lâm, Hưng Yên → Thuỷ Nguyên'],
  ['just past Như Quỳnh', toThuyNguyen, 'MATCHED', 'Gần xe 0.5 km · Đón Như Quỳnh, Văn Lâm, Hưng Yên → Thuỷ Nguyên'],
  ['Hải Dương', toThuyNguyen, 'REJECTED_PASSED', 'Đã đi qua điểm đón Như Quỳnh (37.2 km phía sau xe)'],
  ['Hải Dương', 'cát bi về hn', 'REJECTED_REVERSE', 'Ngược chiều tuyến đang chạy (Sân bay Cát Bi → Hà Nội)'],
  [
    'Hà Nội',
    'NB T1 - HP 900k',
    'REJECTED_OFF_CORRIDOR',
    'Điểm đón Sân bay Nội Bài lệch khỏi tuyến 22 km (giới hạn 10 km)',
  ],
  ['Hà Nội', 'Hà Nội → vt', 'REJECTED_OFF_CORRIDOR', 'Điểm trả Vũ Thư lệch khỏi tuyến 55.5 km'],
  ['Hà Nội', 'constructor -> __proto__', 'UNKNOWN_LOCATION', 'Chưa xác định rõ tọa độ điểm đón trên tuyến'],
] as const)('with the car at %s: %s', (car, text, status, reasonVi) => {
  // An unknown pickup counts as matched too, because the default settings let such rides through.
  expect(judge(text, spots[car])).toMatchObject({status, reasonVi, matched: !status.startsWith('REJECTED')});
});

const ecopark = {lat: 20.955, lng: 105.935};
const home = drawRoad(spots['Hải Phòng'], spots['Hải Dương'], ecopark);

// An end known only as a large city passes up to 18 km from the road, if it lies near the matching
// end of the road and the width is at least 5 km. A district, a province without such a city, a
// width of 4 or a named spot each take this exception away.
test.each<[string, CorridorTripStatus, Partial<CorridorTripInput>]>([
  ['Hải Phòng về Hà Nội 600k', 'MATCHED', {}],
  ['Hải Dương - HN 300k', 'MATCHED', {}],
  ['Hải Phòng về Cầu Giấy 600k', 'REJECTED_OFF_CORRIDOR', {}],
  ['Hải Phòng về Bắc Ninh 600k', 'REJECTED_OFF_CORRIDOR', {}], // A province, and no city.
  ['Hải Phòng về Hà Nội 600k', 'REJECTED_OFF_CORRIDOR', {config: {maxCorridorWidthKm: 4}}],
  ['Hải Phòng về Hà Nội 600k', 'REJECTED_OFF_CORRIDOR', {destSpot: 'Chợ Hôm'}],
])('who lives at the edge of a city chooses himself whom to bring there: %s', (text, status, more) => {
  const found = judge(text, spots['Hải Phòng'], {corridor: home, ...more});
  // A rejected ride is not accepted by itself either, and a match through the city exception
  // counts as unsure.
  expect(found).toMatchObject({status, suppressAutoAccept: true});
});

test.each([
  ['Phú Mỹ Hưng đi Vũng Tàu', 'Quận 7, Hồ Chí Minh'], // Not the village in Củ Chi.
  ['PMH đi Vũng Tàu', 'Quận 7, Hồ Chí Minh'],
  ['Thảo Điền đi Vũng Tàu', 'Thảo Điền, Thủ Đức, Hồ Chí Minh'],
  ['Củ Chi đi Vũng Tàu', 'Củ Chi, Hồ Chí Minh'],
  ['Lũy Bán Bích đi Vũng Tàu', 'Tân Phú, Hồ Chí Minh'], // Nor the ward in Thủ Đức.
])('a spot of a city lies in its district: %s', (text, fullName) => {
  // These pickups lie far from the road in use, yet the evaluation names the place even when it
  // rejects the ride.
  expect(judge(text, spots['Hà Nội'])).toMatchObject({pickupPlace: {fullName}});
});

test('a place is not taken for the middle of its province', () => {
  const haLong = {lat: 20.9599, lng: 107.0425};
  // The road begins about 24 km before the car, so a pickup near its start is well beyond the 1 km
  // allowed behind.
  const corridor = drawRoad({lat: 21.0096, lng: 107.2731}, haLong, spots['Hà Nội']);
  expect(judge('Cẩm Phả → Hà Nội 300k', haLong, {corridor})).toMatchObject({
    status: 'REJECTED_PASSED',
    pickupPlace: {fullName: 'Cẩm Phả, Quảng Ninh'},
  });
});

test('only a sure match is free to be accepted by itself', () => {
  const car = spots['Hà Nội'];
  const sure = judge(toThuyNguyen, car);
  expect(sure).toMatchObject({matchConfidence: 'high', suppressAutoAccept: false});
  const unsure = {status: 'MATCHED', matchConfidence: 'low', suppressAutoAccept: true};
  // No drop-off is named, which by itself makes a match unsure.
  expect(judge('đón khách Long Biên 300k', car)).toMatchObject(unsure);
  // The car is about 20 km from the road, more than the width of 6 km plus 3.
  expect(judge(toThuyNguyen, {lat: 21.2, lng: 105.8})).toMatchObject(unsure);
  expect(judge('Tân Việt về Hải Phòng 300k', spots['Hải Dương'])).toMatchObject(unsure); // The car has passed another one.
  // Without any place the status is UNKNOWN_LOCATION, and `allowUnknownLocation` decides whether
  // the ride passes.
  expect(judge('ai đi không', car)).toMatchObject({matched: true, suppressAutoAccept: true});
  expect(judge('ai đi không', car, {config: {allowUnknownLocation: false}})).toMatchObject({matched: false});
});

test('the driver narrows what he takes; what he left open keeps its default', () => {
  const car = spots['Hà Nội'];
  const status = (config: CorridorTripInput['config'], more: Partial<CorridorTripInput> = {}) =>
    judge(toThuyNguyen, car, {config, ...more}).status;
  // Such entries are dropped before the settings are laid over the defaults; otherwise they would
  // overwrite the 6 km and the 1.5 km.
  expect(status({maxCorridorWidthKm: undefined, minForwardKm: null})).toBe('MATCHED');
  expect(status({maxCorridorWidthKm: 0.5})).toBe('REJECTED_OFF_CORRIDOR');
  // The pickup is 13.3 km ahead, just over this limit.
  expect(status({maxAheadKm: 13})).toBe('REJECTED_TOO_FAR_AHEAD');

  const justBeforeMidnight = new Date(2026, 0, 1, 23, 55).getTime(); // The way takes 16 minutes.
  const leaving = (departureMinute: number) => ({departureMinute, nowMs: justBeforeMidnight});
  // From 23:55 to 00:05 is 10 minutes across midnight, so arriving after 16 is 6 too late: more
  // than 5, but not more than 6.
  expect(status({maxEtaLateMinutes: 5}, leaving(5))).toBe('REJECTED_ETA_TOO_LATE');
  expect(status({maxEtaLateMinutes: 6}, leaving(5))).toBe('MATCHED');
  // 23:00 was 55 minutes ago. A departure more than 15 minutes past is not judged by the arrival
  // time at all.
  expect(status({maxEtaLateMinutes: 5}, leaving(23 * 60))).toBe('MATCHED'); // Most likely tomorrow's.
});

test('a place that the driver pinned counts before what the parser takes its name for', () => {
  const pin = {kind: 'custom', createdAtMs: 0};
  // All three lie within half a kilometre of the drawn road; pins more than 15 km away would not
  // enter the index.
  const customPlaces = [
    {...pin, id: 'c1', name: 'Cổng làng Đoài', lat: 20.97, lng: 106.15},
    {...pin, id: 'c2', name: 'Quán Bà Sáu', contextName: 'Nhà ngoại', lat: 20.96, lng: 106.23},
    {...pin, id: 'c3', name: 'Ngã 3 Ông Tượng', lat: 20.97, lng: 106.15},
  ];
  const find = (text: string, car: GeoPoint) => judge(text, car, {customPlaces});
  // The kind is looked up in the index by the id of the found place. A pin without a context has
  // its plain name as full name, which is what the display shows.
  expect(find('cong lang doai ve hp', spots['Hà Nội'])).toMatchObject({
    status: 'MATCHED',
    pickupPlaceKind: 'custom',
    matchedPickupDisplay: 'Cổng làng Đoài',
  });
  // The text also names Hải Dương, where the car stands; the pin lies some 10 km behind it, so
  // being passed shows that the pin was chosen.
  expect(find('Quán Bà Sáu Hải Dương về Hải Phòng', spots['Hải Dương']).status).toBe('REJECTED_PASSED');
  expect(find('Ngã 3 Ông Tượng về Hải Phòng', spots['Hà Nội'])).toMatchObject({pickupPlace: {name: 'Ngã 3 Ông Tượng'}});
  expect(find('Đón Quán Bà Sáu, trả Hải Phòng', spots['Hà Nội'])).toMatchObject({
    status: 'MATCHED',
    pickupPlace: {name: 'Quán Bà Sáu'},
  });
});

// The atlas holds the older provinces, so a newer province name in the offer has to lead back to
// the old one. A dash before "đi" ties a spot to its area and does not part origin from
// destination.
test.each([
  ['Tân Minh, Thường Tín đi Hà Nội', 'Tân Minh, Thường Tín, Hà Nội'],
  ['Đón Trần Hưng Đạo - Hải Dương đi Hải Phòng', 'Trần Hưng Đạo, Hải Dương'],
  ['Đón Phạm Ngũ Lão - Hải Dương đi Hải Phòng', 'Hải Dương'],
  ['Lê Lợi - Phủ Lý đi Hà Nội', 'Phủ Lý, Hà Nam'], // Not the street of that name on the road.
  ['Kim Thành, Hải Phòng đi Hải Phòng', 'Kim Thành, Hải Dương'], // The province has had this name since July 2025.
  ['TX Kinh Môn, TP Hải Phòng đi HP', 'Kinh Môn, Hải Dương'],
  ['Phủ Lý, Ninh Bình đi Hà Nội', 'Phủ Lý, Hà Nam'],
  ['Lương Sơn, Phú Thọ đi Hà Nội', 'Lương Sơn, Hoà Bình'], // A ward there has the same name.
  ['Mỹ Tho, Đồng Tháp đi Hà Nội', 'Mỹ Tho, Tiền Giang'],
])('%s: the pickup is %s', (text, fullName) => {
  expect(judge(text, spots['Hà Nội'])).toMatchObject({pickupPlace: {fullName}});
});

// A comma binds Phủ Lý to the province around it, while dashes list stops, of which the last is
// the drop-off.
test.each([
  ['Hà Nội về Phủ Lý, Ninh Bình 300k', 'Phủ Lý, Hà Nam'],
  ['Hà Nội - Phủ Lý - Ninh Bình 300k', 'Ninh Bình'],
])('%s: the drop-off is %s', (text, fullName) => {
  expect(judge(text, spots['Hà Nội'])).toMatchObject({dropoffPlace: {fullName}});
});
