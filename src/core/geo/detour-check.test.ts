/*
 * Checks when a matched ride gets its detour measured by road, and what the figures then do to the
 * match. The table varies one ride that qualifies as it stands. The last test hands figures to the
 * verdict directly, so no server takes part.
 */
import {expect, test} from 'vitest';
import {buildRouteCorridor} from './build-route-corridor';
import type {CorridorTripEvaluation} from './corridor-trip';
import {applyRoadDetourVerification, resolveDetourCheckMode, shouldRunStage2RoadDetourCheck} from './detour-check';

const corridor = buildRouteCorridor({
  originName: 'A',
  destName: 'E',
  origin: {lat: 21, lng: 105},
  dest: {lat: 21, lng: 107},
  motorwaySegments: [{startKm: 10, endKm: 20}],
});

/**
 * Kilometre 12 lies on the motorway from 10 to 20, and 2.1 km aside is just over the 2 km that a
 * check needs, so the unchanged ride passes in auto mode.
 */
const match: CorridorTripEvaluation = {
  status: 'MATCHED',
  matched: true,
  suppressAutoAccept: false,
  reasonVi: 'Phía trước 8 km',
  vehicleKmAlongRoute: 12,
  vehicleRemainingKm: 200,
  vehicleProgressRatio: 0.1,
  vehicleOffRouteKm: 0,
  pickupPlace: {id: 'w', name: 'W', fullName: 'W', level: 3, precision: 'ward', lat: 21, lng: 105.2},
  pickupLateralKm: 2.1,
  etaToPickupMinutes: 9,
};

test.each([
  [true, {}, {}],
  [false, {detourCheckMode: 'off'}, {}],
  [false, {maxDetourKm: null}, {}],
  [false, {maxBacktrackKm: 2}, {}],
  [false, {}, {pickupLateralKm: 2}],
  [false, {}, {isInCity: true}],
  [false, {}, {status: 'REJECTED_PASSED'}],
  [false, {}, {vehicleKmAlongRoute: 20.3}],
  [true, {detourCheckMode: 'always'}, {vehicleKmAlongRoute: 20.3}],
] as const)('asks the server: %s, with %o and %o', (expected, config, evaluation) => {
  const trip = {corridor, config: {maxDetourKm: 10, ...config}, evaluation: {...match, ...evaluation}};
  expect(shouldRunStage2RoadDetourCheck(trip)).toBe(expected);
  // An empty list is still an answer: it bars the fallback to maxBacktrackKm, so even rows that
  // expect true give false here.
  expect(shouldRunStage2RoadDetourCheck({...trip, skipPassedModes: []})).toBe(false);
});

test('a driver who does not turn back on highways has detours checked whatever else he set', () => {
  const config = {maxDetourKm: 10, maxBacktrackKm: 5};
  expect(shouldRunStage2RoadDetourCheck({corridor, config, evaluation: match, skipPassedModes: ['highway']})).toBe(
    true,
  );
});

test('older settings know no mode', () => {
  const modes = [{detourCheckMode: 'off', verifyDetourViaServer: true}, {verifyDetourViaServer: false}, {}];
  expect(modes.map(resolveDetourCheckMode)).toEqual(['off', 'off', 'auto']);
});

test('the real road decides', () => {
  const measure = (viaTripTotalKm: number, etaToPickupMinutes: number | null) =>
    applyRoadDetourVerification(match, {baseRemainingKm: 40, viaTripTotalKm, etaToPickupMinutes}, 10);
  // 52.36 - 40 is 12.36, rounded to 12.4 and over 10. The rejected ride keeps its 9 minutes; the
  // measured 20 go into roadEtaMinutes alone.
  expect(measure(52.36, 20)).toMatchObject({
    status: 'REJECTED_DETOUR_EXCEEDED',
    matched: false,
    suppressAutoAccept: true,
    reasonVi: 'Đường thực tế phải vòng thêm 12.4 km (vượt giới hạn 10 km — có thể vướng cao tốc/lối ra)',
    etaToPickupMinutes: 9,
    roadEtaMinutes: 20,
  });
  // Exactly 10 still passes; 0.4 minutes round to 0 and are raised to 1.
  expect(measure(50, 0.4)).toEqual({...match, roadDetourKm: 10, roadEtaMinutes: 1, etaToPickupMinutes: 1});
  // The -1 km is held at 0, and the match's own 9 minutes stand in for the missing time.
  expect(measure(39, null)).toEqual({...match, roadDetourKm: 0, roadEtaMinutes: 9});
});
