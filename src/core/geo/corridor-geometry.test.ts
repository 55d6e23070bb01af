/*
 * Checks where points fall on a corridor with one bend, which kilometres count as motorway, and
 * how wide the corridor is near its ends. The expected kilometres are those of the road, after the
 * drawn line has been stretched.
 */
import {expect, test} from 'vitest';
import {buildRouteCorridor} from './build-route-corridor';
import {isVehicleOnMotorwaySegment, projectPointOntoCorridor, resolveEffectiveCorridorWidth} from './corridor-geometry';

/** East along the 21st parallel, then north. */
const [west, corner, north] = [
  {lat: 21, lng: 105},
  {lat: 21, lng: 106},
  {lat: 22, lng: 106},
];
/**
 * The legs measure about 103.8 and 111.2 km, so 250 km stretches them by 1.16. The blank name is
 * left out, and the segment that ends before it starts is dropped.
 */
const corridor = buildRouteCorridor({
  originName: 'A',
  destName: 'E',
  origin: west,
  dest: north,
  polyline: [west, corner, north],
  totalKmOverride: 250,
  motorwaySegments: [
    {startKm: 10, endKm: 20, name: ' CT01 '},
    {startKm: 40, endKm: 50, name: ' '},
    {startKm: 60, endKm: 55},
  ],
});

test.each([
  ['beside the first leg', {lat: 21.1, lng: 105.5}, 60.35, 11.13, 0, 90],
  ['beside the second leg', {lat: 21.5, lng: 105.9}, 185.35, 10.36, 1, 0],
  ['before the origin', {lat: 21, lng: 104.9}, 0, 10.39, 0, 90],
  ['behind the destination', {lat: 22.1, lng: 106}, 250, 11.13, 1, 0],
])('a point %s', (_, point, km, lateralKm, segmentIndex, bearing) => {
  // Only the way along the road is stretched; 0.1 degrees of latitude stays about 11.13 km to the
  // side. Points beyond an end are held to that end.
  const projection = projectPointOntoCorridor(point, corridor);
  expect(projection).toMatchObject({kmAlongRoute: km, lateralDistanceKm: lateralKm, segmentIndex});
  expect(projection.progressRatio).toBeCloseTo(km / 250, 4);
  expect(projection.segmentBearingDeg).toBeCloseTo(bearing, 0);
});

test.each([
  [9.7, {onMotorway: false}],
  [9.75, {onMotorway: true, segmentName: 'CT01'}],
  [20.25, {onMotorway: true, segmentName: 'CT01'}],
  [45, {onMotorway: true}],
  [57, {onMotorway: false}],
  [Number.NaN, {onMotorway: false}],
])('the motorway at km %d', (km, expected) => {
  // The tolerance of 0.25 km includes its edges, so 10 to 20 reaches from 9.75 to 20.25. NaN fails
  // every comparison and is off the motorway.
  expect(isVehicleOnMotorwaySegment(corridor, km)).toEqual(expected);
});

test.each([
  ['pickup', 6, 15, undefined, 10],
  ['pickup', 6, 15.1, undefined, 6],
  ['dropoff', 6, 85, undefined, 10],
  ['dropoff', 6, 84.9, undefined, 8],
  ['pickup', 8, 0, undefined, 10],
  ['pickup', 4, 0, undefined, 4],
  ['dropoff', 12, 100, undefined, 14],
  ['pickup', 4, 0, 3, 7],
  ['pickup', 6, 0, -3, 6],
] as const)('%s, width %d, km %d of 100, bonus %s: %d km', (side, width, km, bonus, expected) => {
  // The end zone is min(15, 100 / 4) = 15 km, edge included. There a width of 6 grows by min(4, 10
  // - 6) to 10, while one below 5 grows only by a given bonus. A negative bonus cannot narrow it:
  // 6 - 3 still gives 6.
  expect(resolveEffectiveCorridorWidth(width, km, 100, side, bonus)).toBe(expected);
});
