/*
 * Checks how search, "all", watched groups and saved schedules narrow a choice, using three small
 * groups with the ids g0 to g2.
 */
import {expect, test} from 'vitest';
import {findGroups, listedIds, pickRideGroups, readSchedule, toggleShown} from './group-choice';

const groups = ['Sân bay Nội Bài', 'An Phú', 'Nội Bài 24/7'].map((groupName, index) => ({
  groupId: `g${index}`,
  groupName,
  isVip: false,
}));

test('with a search, "all" adds and removes only what it finds', () => {
  // Blanks around the words and capitals do not matter, but accents do: this finds g0 and g2, the
  // next line nothing.
  const found = findGroups(groups, ' nội bài ');
  expect(findGroups(groups, 'noi bai')).toEqual([]);
  const chosen = toggleShown(['g1', 'g2'], found);
  expect(chosen).toEqual(['g1', 'g2', 'g0']);
  expect(toggleShown(chosen, found)).toEqual(['g1']);
});

test('"all" leaves out the groups in which the driver looks for no rides', () => {
  const rideGroups = pickRideGroups(groups, [{groupId: 'g0'}, {groupId: 'g2'}]);
  const chosen = toggleShown([], groups, rideGroups);
  expect(chosen).toEqual(['g0', 'g2']);
  expect(toggleShown([...chosen, 'g1'], groups, rideGroups)).toEqual([]);
  // No watched id is listed here, so the choice falls back to all groups instead of none.
  expect(pickRideGroups(groups, [{groupId: 'left'}])).toEqual(groups);
});

test('groups that are no longer listed do not count, and a set from a backup keeps to what the screen offers', () => {
  expect(listedIds(['g2', 'left', 'g0', 'g2'], groups)).toEqual(['g2', 'g0']);
  expect(readSchedule({repeatIntervalSec: 75, maxRounds: 1})).toEqual({repeatIntervalSec: 75, maxRounds: 2});
});
