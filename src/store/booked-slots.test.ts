import {expect, test} from 'vitest';
import {sanitizePersistedBookedSlots} from './booked-slots';

test('booked slots stay within a day; one without both ends is dropped', () => {
  const full = {startMinute: 1380, endMinute: 30, label: 'Đã nhận 23:00', expiresAtMs: 5, cardId: 'c1'};
  const stored = [
    full,
    {startMinute: 1500, endMinute: -3, label: ' ', expiresAtMs: null, cardId: 7},
    {startMinute: '60', endMinute: 90},
    {startMinute: 60},
  ];
  expect(sanitizePersistedBookedSlots(stored)).toEqual([full, {startMinute: 1439, endMinute: 0}]);
  expect(sanitizePersistedBookedSlots(full)).toEqual([]);
});
