/*
 * Runs made-up zones around a car at 21, 105 through two evaluations: the plain nearby list, and
 * the stricter one for the road the car is on. Many cases go through both, to show where they
 * agree and where only the second one leaves out crossing or parallel roads. The zones differ from
 * a common default in just the fields a case is about.
 */
import {expect, test} from 'vitest';
import {computeHaversineMeters, computeOfflineNearbyZones, type RoadgraphZone} from './nearby-zones';
import {evaluateOwnRoad} from './own-road';

const NORTH = 0;
/** Degrees of latitude. */
const M = 1 / 111_194.9;

/** So many metres north of the car, which stands at 21, 105. */
const zoneAt = (meters: number, fields: Partial<RoadgraphZone> = {}): RoadgraphZone => ({
  id: String(meters),
  kind: 'speed_camera',
  name: '',
  roadName: ' Quốc lộ 5 ',
  lat: 21 + meters * M,
  lng: 105,
  speedLimitKmh: null,
  radiusM: 400,
  verified: true,
  bearingDeg: null,
  ...fields,
});

/**
 * The last argument is the present time in milliseconds, against which expiresAtMs is held;
 * without a heading, nothing can be sorted by ahead or behind.
 */
const look = (zones: RoadgraphZone[], heading?: number, speedKmh?: number) =>
  computeOfflineNearbyZones(zones, 21, 105, heading, speedKmh, undefined, 1000);
const lookAlongRoad = (zones: RoadgraphZone[]) => evaluateOwnRoad(zones, 21, 105, NORTH, 0, undefined, 1000);

test('what lies ahead comes first, with the time until the car is there', () => {
  const zones = [zoneAt(-100), zoneAt(900), zoneAt(500), zoneAt(16_000)];
  // 36 km/h is 10 m/s, so 500 m take 50 seconds. The zone 16 km off is missing from count but not
  // from totalDatabaseCount.
  const {count, totalDatabaseCount, zones: seen} = look(zones, NORTH, 36);

  expect([count, totalDatabaseCount]).toEqual([3, 4]);
  expect(seen.map(zone => [zone.distanceM, zone.isAhead, zone.etaSeconds, zone.headingDeltaDeg])).toEqual([
    [500, true, 50, 0],
    [900, true, 90, 0],
    [100, false, null, 180],
  ]);
  expect(look(zones).zones.map(zone => zone.distanceM)).toEqual([100, 500, 900]);
  // The first zone is the one 500 m ahead, so its missing time is due to the low speed, not to its
  // place.
  expect(look(zones, NORTH, 4.9).zones[0]?.etaSeconds).toBeNull();
});

test('a zone for the oncoming traffic is not ahead, wherever it lies', () => {
  const oneWay = {bearingDeg: 120, bidirectional: false};
  const {zones} = look([zoneAt(300, oneWay), zoneAt(0, oneWay), zoneAt(400, {bearingDeg: 120}), zoneAt(0.5)], 0);
  // A one-way bearing of 120 is 120 off a heading of 0. Where both directions count, the opposite
  // one, 300, is nearer and gives 60. The zone at the car's own place shows that distance does not
  // outweigh direction.
  expect(zones.map(zone => [zone.distanceM, zone.isAhead, zone.roadBearingDeltaDeg])).toEqual([
    [1, true, null],
    [400, true, 60],
    [0, false, 120],
    [300, false, 120],
  ]);
});

test('a camera of a road that crosses is not ahead on the own one, in whichever direction it looks', () => {
  const zones = [90, 270].map(bearingDeg => zoneAt(300, {bearingDeg}));
  expect(lookAlongRoad(zones).zones.map(({isAhead}) => isAhead)).toEqual([false, false]);
  // The plain list does not rule out crossing roads, so both cameras stay ahead in it.
  expect(look(zones, NORTH).zones.map(({isAhead}) => isAhead)).toEqual([true, true]);
});

const sign = {kind: 'speed_limit', speedLimitKmh: 80};
const crossing = {...sign, speedLimitKmh: 40, bearingDeg: 90};
/** So many metres east of the car's road. */
const beside = (meters: number) => ({...sign, speedLimitKmh: 40, bearingDeg: 0, lng: 105 + meters * M});

test.each<[string, RoadgraphZone[], number | null]>([
  ['the nearest sign, also just behind the car', [zoneAt(300, {...sign, speedLimitKmh: 60}), zoneAt(-50, sign)], 80],
  ['the first of two at one place', [zoneAt(50, sign), zoneAt(50, {...sign, speedLimitKmh: 60})], 80],
  ['no sign that is far away', [zoneAt(2600, sign)], null],
  ['no sign for the oncoming traffic', [zoneAt(50, {...sign, bearingDeg: 180, bidirectional: false})], null],
  ['no sign that one driver reported', [zoneAt(50, {...sign, verified: false, confirmedCount: 1})], null],
  ['a sign that two drivers reported', [zoneAt(50, {...sign, verified: false, confirmedCount: 2})], 80],
  ['no camera', [zoneAt(50, {speedLimitKmh: 50})], null],
])('the limit of the road comes from %s', (_, zones, limit) => {
  // A null limit makes the name null too. The name is expected without the blanks that zoneAt puts
  // around it.
  const road = {currentRoadSpeedLimit: limit, currentRoadName: limit && 'Quốc lộ 5'};
  expect(look(zones, NORTH)).toMatchObject(road);
  expect(lookAlongRoad(zones)).toMatchObject(road);
});

// All these signs carry the same road name, so only position and bearing can tell the roads apart.
// Wrong candidates say 40 and right ones 80, so the limit shows which sign was taken.
test.each<[string, RoadgraphZone[], number | null]>([
  ['no sign of a road that crosses', [zoneAt(20, crossing), zoneAt(900, sign)], 80],
  ['no sign of a road beside', [zoneAt(200, beside(100)), zoneAt(900, {...sign, bearingDeg: 0})], 80],
  [
    'no sign of a road beside, where it bends with the own one',
    [zoneAt(200, beside(100)), zoneAt(700, {...beside(150), bearingDeg: 20})],
    null,
  ],
  ['a sign behind a bend', [zoneAt(700, {...sign, bearingDeg: 20, lng: 105 + 150 * M})], 80],
  [
    'a sign straight ahead, though a road beside has the same name',
    [zoneAt(200, beside(100)), zoneAt(900, {...sign, bearingDeg: 180})],
    80,
  ],
])('the limit of the own road comes from %s', (_, zones, limit) => {
  expect(lookAlongRoad(zones).currentRoadSpeedLimit).toBe(limit);
  // The plain evaluation finds a limit in every row, even where the own road has none: the null
  // above comes from the stricter choice, not from a lack of signs.
  expect(look(zones, NORTH).currentRoadSpeedLimit).not.toBeNull();
});

test('zones that have ended are gone, and without a place of the car there is none', () => {
  // At time 1000 a zone that ends at 1000 is already gone, one that ends at 1001 remains, and null
  // means no end.
  const zones = [zoneAt(1, {expiresAtMs: 1000}), zoneAt(2, {expiresAtMs: 1001}), zoneAt(3, {expiresAtMs: null})];
  expect(look(zones).zones.map(zone => zone.id)).toEqual(['2', '3']);
  // Even with no usable latitude, the total still counts the two zones that have not ended.
  expect(computeOfflineNearbyZones(zones, Number.NaN, 105, -1, 0, 500, 1000)).toEqual({
    count: 0,
    totalDatabaseCount: 2,
    currentRoadSpeedLimit: null,
    currentRoadName: null,
    zones: [],
  });
});

test('the distance is measured in metres', () => {
  expect(computeHaversineMeters(21, 105, 22, 105)).toBeCloseTo((12_742_000 * Math.PI) / 360);
});
