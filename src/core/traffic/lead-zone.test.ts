/*
 * Checks the choices that come before a warning: which zones stay in the list, which one leads,
 * what limit applies and when a speed counts as too fast. Each case hands plain values to
 * functions without state, so the cases may run in any order.
 */
import {expect, test} from 'vitest';
import {findLeadZone, findSpeedLimit, isTooFast, listShownZones} from './lead-zone';
import {DEFAULT_MAP_CATEGORY_FILTER} from './zone-kinds';

/**
 * Without a direction the key isAhead is left out altogether, as for a zone of which nobody knows
 * whether it lies ahead.
 */
const zone = (kind: string, isAhead?: boolean) => ({
  kind,
  ...(isAhead !== undefined && {isAhead}),
  distanceM: 300,
  speedLimitKmh: 60,
});

test('the driver is told of what lies ahead, else of what may, else of what there is', () => {
  // The zone ahead stands last, so a search that simply took the first entry would fail here.
  const [behind, unknown, ahead] = [zone('a', false), zone('b'), zone('c', true)];
  expect(findLeadZone([behind, unknown, ahead])).toBe(ahead);
  expect(findLeadZone([behind, unknown])).toBe(unknown);
  expect(findLeadZone([behind])).toBe(behind);
  expect(findLeadZone([])).toBeUndefined();
});

const NONE = {cameras: false, speedLimits: false, tolls: false, community: false};
test.each([
  [{...NONE, tolls: true}, true, ['toll_station']],
  [{...NONE, community: true}, true, ['accident', 'tunnel', 'school_zone']],
  [{...NONE, community: true}, false, ['accident', 'tunnel']],
  [{...DEFAULT_MAP_CATEGORY_FILTER, speedLimits: false}, false, ['toll_station', 'accident', 'tunnel']],
])('with %j and school zones %s there are %j', (filter, hasSchoolZones, kinds) => {
  const zones = ['toll_station', 'accident', 'tunnel', 'school_zone', 'residential_zone'].map(kind => zone(kind));
  expect(listShownZones(zones, filter, hasSchoolZones).map(({kind}) => kind)).toEqual(kinds);
});

test.each([
  [80, 300, 80],
  [0, 300, 0],
  [null, 300, 60],
  [null, 12_000, null],
])('with %s on the road and a zone of 60 in %s m the limit is %s', (road, distanceM, limit) => {
  // A road limit of 0 is kept, since only a missing one gives way to the zone. At 12,000 m the
  // zone is beyond the 600 m of warning, so its 60 does not count yet.
  expect(findSpeedLimit(road, {...zone('speed_camera', true), distanceM}, 600)).toBe(limit);
});

test('nobody is too fast where no limit is known, or his display shows the limit itself', () => {
  // 55 is exactly 50 plus the tolerance of 5 and still passes; 55.4 is above it.
  expect([55, 55.4].map(speed => isTooFast(speed, 50, 5))).toEqual([false, true]);
  // 60.3 rounds to 60, the limit itself, while 60.5 rounds to 61.
  expect([60.3, 60.5].map(speed => isTooFast(speed, 60, 0))).toEqual([false, true]);
  expect([0, null].map(limit => isTooFast(90, limit, 5))).toEqual([false, false]);
});
