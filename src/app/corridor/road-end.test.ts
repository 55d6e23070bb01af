/*
 * Feeds made-up drives along a road of 100 km to the detector from createRoadEnd, one kilometre
 * mark every five seconds. A drive counts as over as soon as one of its marks is answered with
 * true.
 */
import {expect, test} from 'vitest';
import {buildRouteCorridor} from '../../core/geo/build-route-corridor';
import {createRoadEnd} from './road-end';

const [origin, dest] = [
  {lat: 21, lng: 105},
  {lat: 21, lng: 106},
];
const road = buildRouteCorridor({originName: 'A', destName: 'E', origin, dest, totalKmOverride: 100});

/** At 72 km/h, told every five seconds. */
function drive(from: number, to: number): number[] {
  // The sign lets a car drive back: from 60 to 54.9 it makes 52 marks, each 0.1 km lower.
  const step = 0.1 * Math.sign(to - from);
  return Array.from({length: 1 + Math.round(Math.abs(to - from) * 10)}, (_, n) => from + n * step);
}
const stays = (km: number, seconds: number) => Array<number>(seconds / 5).fill(km);

test.each<[what: string, kms: number[], isOver: boolean]>([
  ['two kilometres before its end', drive(90, 98.1), true],
  ['a little earlier', drive(90, 97.8), false],
  ['back from the farthest point', [...drive(50, 60), ...drive(60, 54.9)], true],
  ['back for a customer', [...drive(50, 60), ...drive(60, 55.5)], false],
  ['where GPS jumps ahead and back', [...drive(50, 60), ...stays(99, 30), ...drive(60.5, 62)], false],
  ['in a jam, where GPS jumps and then is silent', [...drive(50, 60), ...stays(99, 600), ...stays(60, 600)], false],
])('the road is over or not: %s', (_, kms, isOver) => {
  const isDriven = createRoadEnd();
  expect(kms.map((km, n) => isDriven(road, km, 5000 * n)).includes(true)).toBe(isOver);
});

test('who sets out on the same road again begins anew', () => {
  const isDriven = createRoadEnd();
  isDriven(road, 90, 0);
  // The copy is equal but another object, and the detector knows a road by identity, so kilometre
  // 0 becomes its new start.
  expect(isDriven({...road}, 0, 5000)).toBe(false);
});
