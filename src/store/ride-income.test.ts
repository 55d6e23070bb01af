/*
 * Checks which rides count towards the income of a period, and that the daily figures agree with
 * it. All cases share one list of rides around a fixed moment, so each longer period adds its
 * rides to those of the shorter one.
 */
import {expect, test} from 'vitest';
import {sanitizePersistedRideHistory} from './ride-history';
import {computeDailyRideStats, computePeriodRideStats} from './ride-income';

/**
 * Half past midnight, local time: a ride received 31 minutes earlier belongs to yesterday, though
 * it is well within the 7 days.
 */
const now = new Date(2025, 2, 10, 0, 30).getTime();
const DAY = 86_400_000;

/**
 * The amounts that count differ in their digits, so a wrong sum tells which ride slipped in or
 * fell out: 301,235 lacks only the 4 of the oldest. Those that must not count have 900,000.
 */
const rides = sanitizePersistedRideHistory(
  [
    {receivedAtMs: now, status: 'COMPLETED', priceVnd: 300_000, commissionVnd: 50_000},
    {receivedAtMs: now, status: 'ACCEPTED', priceVnd: -1},
    {receivedAtMs: now, status: 'DISMISSED', priceVnd: 900_000},
    {receivedAtMs: now, status: 'ACCEPTED', priceVnd: 900_000, recalled: true},
    {receivedAtMs: now, status: 'ACCEPTED', priceVnd: 900_000, cancelled: true},
    {receivedAtMs: now, status: 'COMPLETED', priceVnd: 900_000, groupId: 'sim-group'},
    {receivedAtMs: new Date(2025, 2, 9, 23, 59).getTime(), status: 'ACCEPTED', priceVnd: 1000},
    {receivedAtMs: now - 7 * DAY, status: 'ACCEPTED', priceVnd: 200},
    {receivedAtMs: now - 7 * DAY - 1, status: 'ACCEPTED', priceVnd: 30},
    {receivedAtMs: now - 31 * DAY, status: 'ACCEPTED', priceVnd: 4},
    // Nobody has answered the app, or its poster has only said that it is gone.
    ...[{isAutoAnswer: true}, {isSettled: true}].map(how => ({
      ...{receivedAtMs: now - 30 * DAY, status: 'ACCEPTED', priceVnd: 900_000, sentAcceptAtMs: now - DAY},
      ...how,
    })),
    // He has asked for it himself, and may have phoned.
    {receivedAtMs: now - 30 * DAY, status: 'ACCEPTED', priceVnd: 5, sentAcceptAtMs: now - DAY},
  ].map((ride, i) => ({...ride, id: `m${i}`})),
);

// A ride exactly 7 days old is still in, one a millisecond older is not. Let pass or unanswered
// rides raise the total only: 9 received in 30 days, 6 counted.
test.each([
  ['today', 3, 2, 300_000],
  ['7d', 5, 4, 301_200],
  ['30d', 9, 6, 301_235],
  ['', 10, 7, 301_239],
])('the income of %j', (period, totalCount, acceptedCount, grossVnd) => {
  expect(computePeriodRideStats(rides, period, now)).toEqual({
    totalCount,
    acceptedCount,
    completedCount: 1,
    grossVnd,
    commissionVnd: 50_000,
    netVnd: grossVnd - 50_000,
  });
});

// The estimate is the gross sum, before the commission of 50,000.
test('the day so far', () => {
  expect(computeDailyRideStats(rides, now)).toEqual({matchedToday: 3, acceptedToday: 2, estimatedAcceptedVnd: 300_000});
});
