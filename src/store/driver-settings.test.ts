/*
 * Feeds missing, mistyped and out-of-range stored values to the readers of the driver's settings
 * and compares what comes back. Most rows list just the fields that differ, which are spread over
 * the full set of defaults below; a changed default therefore breaks many rows at once. Fixed
 * local times then check when quiet hours hold.
 */
import {expect, test} from 'vitest';
import {
  DEFAULT_TRAFFIC_SETTINGS,
  type DriverProfile,
  isQuietHoursActive,
  normalizeDriverProfile,
  normalizeQuickAutoAcceptSnapshot,
  normalizeQuietHours,
  normalizeTrafficSettings,
} from './driver-settings';

const profile: DriverProfile = {vehicleSeats: 0, excludeParcels: false, onboardingCompleted: false};
const categories = {camera: true, speed: true, toll: true, community: true};
const traffic = {
  warningDistanceM: 600,
  overspeedToleranceKmh: 0,
  mapCategories: categories,
  voiceCategories: categories,
};

test.each([
  [undefined, {}],
  [{vehicleSeats: '7', carModel: 'VF5', fuelType: null}, {}],
  [
    {vehicleSeats: 7, excludeParcels: 1, carModel: 'vf5', fuelType: 'ev'},
    {vehicleSeats: 7, excludeParcels: true, carModel: 'vf5', fuelType: 'ev'},
  ],
])('the profile %j loads with %j', (stored, read) => {
  expect(normalizeDriverProfile(stored)).toEqual({...profile, ...read});
});

// A distance off the list, such as 500, falls back to 600 instead of moving to the nearest choice.
// A cadence stored as null reads as 'standard', while a missing one stays missing.
test.each([
  [null, {}],
  [{warningDistanceM: 500, overspeedToleranceKmh: 7, autoHudOnNavigate: 1}, {}],
  [
    {warningDistanceM: 200, overspeedToleranceKmh: 5, mapCategories: {camera: false, speed: 'no', school: false}},
    {warningDistanceM: 200, overspeedToleranceKmh: 5, mapCategories: {...categories, camera: false}},
  ],
  [{voiceCadence: null}, {voiceCadence: 'standard'}],
  [DEFAULT_TRAFFIC_SETTINGS, {autoHudOnNavigate: false, voiceCadence: 'standard', schoolZoneEnabled: true}],
])('the traffic settings %j load with %j', (stored, read) => {
  expect(normalizeTrafficSettings(stored)).toEqual({...traffic, ...read});
});

// Numbers are clamped into the day, 1500 to 1439 and -10 to 0, but the text '60' is no number and
// gives the default start.
test.each([
  [{startMinute: 1500, endMinute: -10, enabled: 'yes'}, true, 1439, 0],
  [{startMinute: '60'}, false, 1380, 300],
])('the quiet hours %j load enabled %s, from %d to %d', (stored, enabled, startMinute, endMinute) => {
  expect(normalizeQuietHours(stored)).toEqual({enabled, startMinute, endMinute});
});

test('what the quick switch turned off is remembered by exact ids', () => {
  expect(normalizeQuickAutoAcceptSnapshot({filterIds: ['a', ' a', 'A', '', 1]})).toEqual({
    filterIds: ['a', 'A'],
    groupIds: [],
  });
  // A list is no record, so the answer is null and not a snapshot with two empty lists.
  expect(normalizeQuickAutoAcceptSnapshot([])).toBeNull();
});

const at = (hour: number, minute = 0) => new Date(2026, 2, 5, hour, minute);

// Both distances are taken from the start and wrapped round midnight. From 1380 to 300 is 360
// minutes: 4:59 lies 359 after the start and is quiet, 5:00 lies 360 after it and is not.
test.each([
  [1380, 300, at(23, 30), true],
  [1380, 300, at(4, 59), true],
  [1380, 300, at(5), false],
  [1380, 300, at(22, 59), false],
  [780, 840, at(13), true],
  [780, 840, at(14), false],
  [1440, 0, at(0), false],
])('quiet hours from minute %d to %d at %s: %s', (startMinute, endMinute, date, quiet) => {
  expect(isQuietHoursActive({enabled: true, startMinute, endMinute}, date)).toBe(quiet);
  expect(isQuietHoursActive({enabled: false, startMinute, endMinute}, date)).toBe(false);
});
