/*
 * Checks which second message counts as a repeat of a first, and what is forgotten when. The table
 * sends two messages to a fresh deduplicator and varies only the fields it names; the later tests
 * send longer series to one instance.
 */
import {expect, test} from 'vitest';
import type {RideSourceMessage} from '../ride-source';
import {MessageDeduplicator} from './message-deduplicator';

/**
 * Gives each message its own key, so that cases without a dedupeKey are decided by text, group and
 * time alone.
 */
let count = 0;
const message = (fields: Partial<RideSourceMessage> = {}): RideSourceMessage => ({
  id: 'm',
  dedupeKey: `key${++count}`,
  sourceKind: 'zalo-web',
  groupId: 'g1',
  groupName: 'Nhóm A',
  senderId: 'u1',
  senderName: 'Anh Ba',
  text: 'Nội Bài về HN 250k', // 18 characters
  receivedAtMs: 0,
  sentAtMs: 0,
  ...fields,
});

/**
 * One character below the default minimum of 18 for comparing texts across sources.
 */
const SHORT = 'Nội Bài về HN 50k';
/**
 * Differs from the default in both source and group id, so that neither the key nor the group's
 * content can match.
 */
const fromPhone = {sourceKind: 'clean-android-nls', groupId: 'g2'} as const;

// Each row has the changes to the first message, those to the second, and whether the second is a
// repeat. The pairs 60,000 and 60,001 and 15,000 and 15,001 pin both windows as inclusive.
test.each<[string, Partial<RideSourceMessage>, Partial<RideSourceMessage>, boolean]>([
  ['the same delivery, an hour later', {dedupeKey: 'k'}, {dedupeKey: 'k', text: 'x', receivedAtMs: 3_600_000}, true],
  ['the same text in the group', {}, {groupName: '', text: 'NOI BAI  ve hn 250k', receivedAtMs: 60_000}, true],
  ['the same text, too late', {}, {receivedAtMs: 60_001}, false],
  ['the same text, clocks apart', {receivedAtMs: 60_000}, {}, true],
  ['the same text under the same group name', {}, {groupId: 'g2', groupName: 'nhom a!', receivedAtMs: 60_000}, true],
  ['the same text in another group', {}, {groupId: 'g2', groupName: 'Nhóm B'}, false],
  ['groups named by numbers', {groupName: '12'}, {groupId: 'g2', groupName: '12'}, false],
  ['another source that knows no name', {}, {...fromPhone, groupName: '12', receivedAtMs: 15_000}, true],
  ['another source, too late', {}, {...fromPhone, groupName: '', receivedAtMs: 15_001}, false],
  ['another source and another group', {}, {...fromPhone, groupName: 'Nhóm B'}, false],
  ['another source, a short text', {text: SHORT}, {...fromPhone, groupName: '', text: SHORT}, false],
  [
    'the same, where neither knows a name',
    {text: SHORT, groupName: ''},
    {...fromPhone, groupName: '', text: SHORT},
    false,
  ],
])('%s', (_, first, second, repeat) => {
  const deduplicator = new MessageDeduplicator();
  expect(deduplicator.isDuplicate(message(first))).toBe(false);
  expect(deduplicator.isDuplicate(message(second))).toBe(repeat);
});

test('a text that keeps coming is new again once the window after its first sighting is over', () => {
  const deduplicator = new MessageDeduplicator();
  // A repeat doesn't extend the window: 100,000 is measured from 0, not from 50,000, and is new;
  // 150,000 is then only 50,000 after it.
  const repeats = [0, 50_000, 100_000, 150_000].map(receivedAtMs => deduplicator.isDuplicate(message({receivedAtMs})));
  expect(repeats).toEqual([false, true, false, true]);
});

test('only the newest messages are remembered; one that was new again counts as newest', () => {
  const deduplicator = new MessageDeduplicator({maxKeys: 2, contentWindowMs: 10});
  const seen = (text: string, receivedAtMs: number) => deduplicator.isDuplicate(message({text, receivedAtMs}));
  // At 11 the text 'a' is past its window of 10 and moves to the newest place, so 'c' pushes out
  // 'b'.
  expect([seen('a', 0), seen('b', 0), seen('a', 11), seen('c', 11)]).toEqual([false, false, false, false]);
  expect(deduplicator.size).toBe(2);
  // 'b' at 1 would be within 10 of its first sighting, so false shows that it was forgotten.
  expect([seen('a', 11), seen('b', 1)]).toEqual([true, false]);
});
