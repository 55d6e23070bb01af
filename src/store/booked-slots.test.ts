/*
 * Checks how booked hours are read back from storage, and how they follow the driver's rides.
 * followRides gets the history before and after a change and derives slots from the difference.
 * Both rides leave at the same time, so they have one expiry, and by that expiry the code knows
 * that the hour is taken.
 */
import {expect, onTestFinished, test, vi} from 'vitest';
import {readAppState} from './app-state';
import {followRides, sanitizePersistedBookedSlots} from './booked-slots';
import type {RideRecord} from './ride-record';

test('booked slots stay within a day; one without both ends is dropped', () => {
  const full = {startMinute: 1380, endMinute: 30, label: 'Đã nhận 23:00', expiresAtMs: 5, cardId: 'c1'};
  const stored = [
    full,
    {startMinute: 1500, endMinute: -3, label: ' ', expiresAtMs: null, cardId: 7},
    {startMinute: '60', endMinute: 90},
    {startMinute: 60},
  ];
  // Minutes outside the day are pulled to its ends: 1500 becomes 1439 and -3 becomes 0. Unusable
  // optional fields are left out without costing the slot.
  expect(sanitizePersistedBookedSlots(stored)).toEqual([full, {startMinute: 1439, endMinute: 0}]);
  expect(sanitizePersistedBookedSlots(full)).toEqual([]);
});

test('rides at one hour book it once, until an hour and a half after the pickup of the last of them', () => {
  const offeredAt = new Date(2026, 2, 2, 20, 0);
  vi.useFakeTimers({now: offeredAt});
  onTestFinished(() => void vi.useRealTimers());
  const {rideHistory, ...state} = readAppState({
    rideHistory: ['first', 'second'].map(id => ({
      id,
      receivedAtMs: offeredAt.getTime(),
      departureMinute: 23 * 60 + 50,
      filterName: 'Sân bay',
      status: 'ACCEPTED',
    })),
  });
  const follow = (bookedSlots: typeof state.bookedSlots, before: RideRecord[], after: RideRecord[]) =>
    followRides({...state, bookedSlots, rideHistory: before}, after);

  const booked = follow([], [], rideHistory);
  const hour = {
    startMinute: 23 * 60 + 20,
    endMinute: 50,
    label: 'Đã nhận 23:50 • Sân bay',
    expiresAtMs: new Date(2026, 2, 3, 1, 20).getTime(),
  };
  // A pickup at 23:50 books 23:20 to 00:50, so endMinute is 50, and expires at 01:20.
  expect(booked).toEqual([{...hour, cardId: 'first'}]);
  // The second ride is unchanged itself, but takes over the hour freed by the first.
  expect(follow(booked, rideHistory, rideHistory.slice(1))).toEqual([{...hour, cardId: 'second'}]);
  expect(follow(booked, rideHistory, [])).toEqual([]);
  vi.setSystemTime(hour.expiresAtMs);
  expect(follow([], [], rideHistory)).toEqual([]); // Taken back as driven much later.
});
