/*
 * Pins how minutes of the day and waits are told on a clock of twelve hours, including wrapped,
 * missing and zero values.
 */
import {expect, test} from 'vitest';
import {
  formatSpokenBeforeHourVi,
  formatSpokenMaxWaitVi,
  formatSpokenTimeRangeVi,
  formatSpokenTimeVi,
} from './spoken-times';

// -60 wraps round to 23:00. 750 has no period after "lúc", but gets "trưa" after "trước" and in a
// range. A range tells a shared period once, at its end: 1320 to 1410 is all "đêm", while 1380 to
// 60 needs both.
test.each([
  [formatSpokenTimeVi(0), 'lúc 12 giờ đêm'],
  [formatSpokenTimeVi(510), 'lúc 8 giờ 30 phút sáng'],
  [formatSpokenTimeVi(660), 'lúc 11 giờ trưa'],
  [formatSpokenTimeVi(720), 'lúc 12 giờ trưa'],
  [formatSpokenTimeVi(750), 'lúc 12 giờ 30 phút'],
  [formatSpokenTimeVi(1020), 'lúc 5 giờ chiều'],
  [formatSpokenTimeVi(-60), 'lúc 11 giờ đêm'],
  [formatSpokenTimeVi(Number.NaN), ''],
  [formatSpokenBeforeHourVi(750), 'trước 12 giờ 30 phút trưa'],
  [formatSpokenBeforeHourVi(1080), 'trước 6 giờ tối'],
  [formatSpokenTimeRangeVi(1320, 1410), 'từ lúc 10 giờ đến 11 giờ 30 phút đêm'],
  [formatSpokenTimeRangeVi(1380, 60), 'từ lúc 11 giờ đêm đến 1 giờ sáng'],
  [formatSpokenTimeRangeVi(720, 750), 'từ lúc 12 giờ đến 12 giờ 30 phút trưa'],
  [formatSpokenTimeRangeVi(600, null), 'lúc 10 giờ sáng'],
  [formatSpokenTimeRangeVi(null, 600), ''],
  [formatSpokenMaxWaitVi(45), 'đợi được tối đa 45 phút'],
  [formatSpokenMaxWaitVi(75), 'đợi được tối đa 75 phút'],
  [formatSpokenMaxWaitVi(90), 'đợi được tối đa 1 tiếng 30 phút'],
  [formatSpokenMaxWaitVi(120), 'đợi được tối đa 2 tiếng'],
  [formatSpokenMaxWaitVi(0), ''],
])('%j', (spoken, expected) => expect(spoken).toBe(expected));
