/*
 * Checks the short texts for sums, times, names and states of rides, and the report that is built
 * from them. The clock stands still for the whole run, and rides are made from partial objects by
 * one helper, so each case names only the fields it is about.
 */
import {expect, test, vi} from 'vitest';
import {sanitizePersistedRideHistory} from '../../store/ride-history';
import {computeFilteredRideStats} from '../../store/ride-income';
import {buildReconciliationReport} from './reconciliation-report';
import {formatRecordTimestamp, formatVndShortVi, nameRide, resolveRecordStatusBadge} from './ride-words';

// What counts as today is read from the clock, so it has to be fixed before any time is formatted.
// Months count from zero: 2 is March.
vi.useFakeTimers({now: new Date(2026, 2, 10, 9, 0)});
const today = (hour: number, minute = 0) => new Date(2026, 2, 10, hour, minute).getTime();

// The case of 999,500 pins an edge: it rounds to 1000 thousands but stays below a million, so it
// keeps the "k". NaN reads like zero.
test.each([
  [0, '0đ'],
  [Number.NaN, '0đ'],
  [950, '950đ'],
  [999_500, '1000k'],
  [1_500_000, '1,5tr'],
  [2_000_000, '2tr'],
  [-20_000, '-20k'],
  [-12_350_000, '-12,35tr'],
])('a sum of %d reads "%s"', (vnd, text) => expect(formatVndShortVi(vnd)).toBe(text));

test.each([
  [today(8, 5), '08:05'],
  [new Date(2025, 0, 3, 21, 40).getTime(), '03/01 21:40'],
  [0, '--:--'],
  [Number.NaN, '--:--'],
])('the time %d reads "%s"', (ms, text) => expect(formatRecordTimestamp(ms)).toBe(text));

/**
 * Goes through the same clean-up as stored rides, which fills in what a case leaves out. Each ride
 * is one minute older than the one before, 08:59, 08:58 and so on, and since the fields of the
 * case are spread last they win over these defaults.
 */
const make = (...rides: object[]) =>
  sanitizePersistedRideHistory(rides.map((ride, i) => ({id: `m${i}`, receivedAtMs: today(8, 59 - i), ...ride})));

// In the second case there is an origin but no destination, so the text names the ride. Trimmed,
// it has 59 characters; the cut at 48 leaves twelve words of four characters, each with its space,
// and then the ellipsis.
test.each([
  [{originName: 'Nội Bài', destName: 'Cầu Giấy', text: 'x'}, 'Nội Bài → Cầu Giấy'],
  [{originName: 'Nội Bài', text: ` ${'đón '.repeat(15)}`}, `${'đón '.repeat(12)}…`],
  [{text: ' ', groupName: 'Xe Ghép'}, 'Xe Ghép'],
  [{}, 'cuốc này'],
])('%j is called "%s"', (ride, name) => expect(make(ride).map(nameRide)).toEqual([name]));

test.each([
  [{}, false, 'Đang chờ'],
  [{}, true, 'Hết hạn'],
  [{status: 'ACCEPTED'}, true, 'Đã nhận'],
])('an offer with %j that is too old to be taken: %s, is marked "%s"', (ride, isOver, label) =>
  expect(make(ride).map(one => resolveRecordStatusBadge(one, isOver).label)).toEqual([label]),
);

test('the report tells of the rides that count, and of no others', () => {
  // Only the first two rides count. The recalled and the dismissed one would add 900,000 each, yet
  // the gross stays at 350,000, and less 30,000 it gives 320,000. The ride without a price counts
  // in the number but adds no money.
  const rides = make(
    {originName: 'Nội Bài', destName: 'Cầu Giấy', status: 'ACCEPTED', priceVnd: 350_000, commissionVnd: 30_000},
    {text: 'Mỹ Đình\nđi  Nội Bài', status: 'COMPLETED', note: 'tiền mặt'},
    {status: 'ACCEPTED', priceVnd: 900_000, recalled: true},
    {status: 'DISMISSED', priceVnd: 900_000},
  );
  expect(buildReconciliationReport('7d', 'ACCEPTED', ' noi bai ', rides, computeFilteredRideStats(rides))).toEqual({
    title: 'Đối soát Pelmor - 7 ngày gần nhất',
    message: [
      'ĐỐI SOÁT PELMOR (7 ngày gần nhất · Đã nhận · Lọc: "noi bai")',
      '• Số cuốc đã nhận: 2 (Hoàn thành: 1)',
      '• Tổng thu: 350.000đ',
      '• Tổng phế: 30.000đ',
      '• Thực nhận: 320.000đ',
      '',
      'Chi tiết cuốc:',
      '1. [08:59] Nội Bài → Cầu Giấy — 350k (phế 30k)',
      '2. [08:58] Mỹ Đình đi Nội Bài — Chưa rõ giá · tiền mặt',
    ].join('\n'),
  });
});

test('a long report gives the newest rides in full', () => {
  // Seven lines come before the rides, then 20 rides and the closing line: 28 in all, with 25 - 20
  // = 5 left for the last one.
  const rides = make(...Array.from({length: 25}, () => ({status: 'COMPLETED'})));
  const lines = buildReconciliationReport('all', 'ALL', '', rides, computeFilteredRideStats(rides)).message.split('\n');
  expect([lines[0], lines[6], lines.length, lines.at(-1)]).toEqual([
    'ĐỐI SOÁT PELMOR (Toàn bộ lịch sử)',
    'Chi tiết (20/25 cuốc gần nhất):',
    28,
    '... và 5 cuốc khác.',
  ]);
});
