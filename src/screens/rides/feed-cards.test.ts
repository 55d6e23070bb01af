/*
 * Feeds one fixed list of cards, covering the different ages and statuses, through the filter and
 * checks what each tab shows and counts. The clock is a constant, so ages are exact and no timer
 * is needed.
 */
import {expect, test} from 'vitest';
import type {RideCard} from '../../ride/ride-card';
import {filterFeedCards} from './feed-cards';
import type {RideStatus} from './props';

const NOW = Date.UTC(2026, 2, 2, 8);
const MINUTE = 60_000;

/**
 * The cast is needed because a card here has just an id, a time and what its case adds.
 */
const card = (id: string, minutesAgo: number, more: Partial<RideCard> = {}) =>
  ({id, message: {receivedAtMs: NOW - minutesAgo * MINUTE}, ...more}) as RideCard;

/**
 * 'in time' lies right on the limit of 15 minutes, 'too old' one millisecond past it.
 */
const CARDS = [
  card('new', 0),
  card('recalled', 1, {recalled: true}),
  card('accepted', 2),
  card('in time', 15),
  card('too old', 15 + 1 / MINUTE),
  card('posted again', 40, {lastBumpedAtMs: NOW - 3 * MINUTE}),
  card('pinned', 50),
  card('recalled and too old', 60, {recalled: true}),
  card('driven', 70),
  card('dismissed', 80),
];
const cardStatuses = new Map<string, RideStatus>([
  ['accepted', 'ACCEPTED'],
  ['driven', 'COMPLETED'],
  ['dismissed', 'DISMISSED'],
]);
const input = {cards: CARDS, cardStatuses, pinnedCardIds: ['pinned'], cardExpireMinutes: 15, nowMs: NOW};
const show = (more: Partial<Parameters<typeof filterFeedCards>[0]>) => {
  const {visibleCards, ...counts} = filterFeedCards({...input, feedTab: 'PENDING', ...more});
  return {ids: visibleCards.map(({id}) => id), ...counts};
};

test('old offers are hidden and counted, unless they are pinned or were posted again', () => {
  // The four pending are 'new', 'in time', 'posted again' and 'pinned'. 'recalled' is listed
  // without being counted, and the two hidden ones are those too old.
  expect(show({})).toEqual({
    ids: ['pinned', 'new', 'recalled', 'in time', 'posted again'],
    expiredHiddenCount: 2,
    pendingCount: 4,
    acceptedCount: 2,
  });
  // A limit of 0 hides nothing, so 'too old' becomes the fifth.
  expect(show({cardExpireMinutes: 0})).toMatchObject({expiredHiddenCount: 0, pendingCount: 5});
});

test('what the driver has accepted stays with the rides that he has driven', () => {
  // Hidden offers are counted for the open tab alone, while pendingCount is the same on both.
  expect(show({feedTab: 'ACCEPTED'})).toMatchObject({
    ids: ['accepted', 'driven'],
    expiredHiddenCount: 0,
    pendingCount: 4,
  });
});
