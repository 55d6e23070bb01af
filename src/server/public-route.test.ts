import {expect, test} from 'vitest';
import {extractMotorwaySegmentsFromOsrmLegs, readPublicRoutes, summarizeOsrmPublicRouteVia} from './public-route';

const motorway = (distance: number, name?: string) => ({
  distance,
  name,
  intersections: [{}, {classes: ['toll', 'Motorway']}],
});

test.each([
  ['a short break', [motorway(5300), {distance: 300}, motorway(1000, 'CT.04')], [[0, 6.6, 'CT.04']]],
  [
    'a long one',
    [motorway(1000), {distance: 400}, motorway(1000)],
    [
      [0, 1],
      [1.4, 2.4],
    ],
  ],
  ['250 m of expressway', [{distance: 1000}, motorway(250)], []],
  ['300 m of it', [{distance: 5300}, motorway(300)], [[5.3, 5.6]]],
  ['known by its ref', [{distance: 900, ref: ' CT.04 '}], [[0, 0.9, 'CT.04']]],
  ['known by its name', [{distance: 900, name: 'Đường cao tốc Bắc - Nam'}], [[0, 0.9, 'Đường cao tốc Bắc - Nam']]],
  ['other roads', [{distance: 900, name: 'Phố Cát Cụt 12', ref: 'QL.5'}, {distance: -5}, null], []],
])('expressways: %s', (_, steps, expected) => {
  const stretches = extractMotorwaySegmentsFromOsrmLegs([{steps}]);
  expect(stretches.map(({startKm, endKm, name}) => (name ? [startKm, endKm, name] : [startKm, endKm]))).toEqual(
    expected,
  );
});

test('expressways lie along the length that the service tells', () => {
  const legs = [{steps: [{distance: 10_000}]}, {steps: [motorway(10_000)]}];
  expect(extractMotorwaySegmentsFromOsrmLegs(legs, 30)).toEqual([{startKm: 15, endKm: 30}]);
});

test.each([
  [
    [
      ['QL1A', 30_000],
      ['CT.01;AH1', 25_000],
      ['CT.01', 15_000],
      ['Vành đai 3', 90_000],
    ],
    'Theo CT.01',
  ],
  [
    [
      ['QL5', 6000],
      ['QL1', 6000],
    ],
    'Theo QL5',
  ],
  [[['QL5', 5000]], undefined],
])('the main road of %j is "%s"', (roads, via) => {
  const steps = roads.map(([ref, distance]) => ({ref, distance}));
  expect(summarizeOsrmPublicRouteVia([{steps}])).toBe(via);
});

test('reads the good routes of an answer, longitude first', () => {
  const coordinates = [
    [105.85, 21.03],
    ['x', 21],
    [105.8, 21.2],
  ];
  const good = {geometry: {coordinates}, distance: 27_000, duration: 2700, legs: null};
  const routes = readPublicRoutes({
    code: 'Ok',
    routes: [{geometry: {coordinates: [[105, 21]]}}, good, null, good, good],
  });
  expect(routes.map(route => route.index)).toEqual([1, 3]);
  expect(routes[0]).toMatchObject({
    polyline: [
      {lat: 21.03, lng: 105.85},
      {lat: 21.2, lng: 105.8},
    ],
    totalKmOverride: 27,
    estimatedDurationMin: 45,
  });
  expect(readPublicRoutes({code: 'NoRoute', routes: [good]})).toEqual([]);
});
