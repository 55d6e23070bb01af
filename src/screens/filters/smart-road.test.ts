/*
 * Checks which tags describeRules writes for a stored road, and in which order, after
 * readLiveCorridor has filled in what the rules leave out.
 */
import {expect, test} from 'vitest';
import {roadToHaiPhong} from '../../pipeline/fixture';
import {readLiveCorridor} from '../../store/live-corridor';
import {describeRules} from './smart-road';

const HIGHWAY = 'Cao tốc (bỏ ngay)';
const NATIONAL = 'Quốc lộ (quay đầu < 3km)';

test.each([
  [{maxBacktrackKm: 0.5}, ['Bán kính ≤ 5 km', HIGHWAY]],
  [{maxBacktrackKm: 3, minPriceVnd: 1_500_000}, ['Bán kính ≤ 5 km', NATIONAL, 'Giá ≥ 1,5tr']],
  [{maxBacktrackKm: 3, skipPassedModes: ['highway', 'national']}, ['Bán kính ≤ 5 km', HIGHWAY, NATIONAL]],
])('the rules of a road with %j', (rules, expected) => {
  // No width is given, so the 5 km come from the reader; empty places keep their tag out.
  const live = readLiveCorridor({corridor: {...roadToHaiPhong.corridor, places: []}, ...rules}, 0);
  expect(live && describeRules(live)).toEqual(expected);
});
