/*
 * Takes a broadcast session through its life on a fixed clock: it is created, rounds are recorded,
 * claims come in and it is stopped. The session functions return a new object, or the same one
 * where nothing changes, which toBe checks, so a test can take up an earlier state again. Time and
 * chance are passed in where an expected value depends on them. The last part compares two
 * sessions by isSameRide.
 */
import {describe, expect, test} from 'vitest';
import {
  type BroadcastSession,
  computeJitteredIntervalMs,
  createBroadcastSession,
  isExactBroadcastOkReply,
  isSameRide,
  recordBroadcastClaimer,
  recordBroadcastRound,
  stopBroadcastSession,
} from './broadcast-session';

const START = 1_000_000;
const MINUTE = 60_000;
const make = (input: Partial<Parameters<typeof createBroadcastSession>[0]> = {}) =>
  createBroadcastSession({text: 'Nội Bài 280k 0912345678', targetGroupIds: ['g1', 'g2'], nowMs: START, ...input});

const claim = {senderId: 'u1', senderName: 'Tuấn', groupId: 'g1', groupName: 'An Phú', text: 'Ok!', timestampMs: START};
const strict = {strictOkOnly: true, firstClaimerOnly: true, selfSenderId: 'me'};

test('a session holds the numbers back, those of the hand-off first', () => {
  const session = make({handoffContent: ' Anh Nam 0987654321 ', targetGroupIds: [' g1 ', 'g1', '', 'g2']});
  expect(session).toMatchObject({
    broadcastText: 'Nội Bài 280k (nhắn riêng lấy SĐT)',
    extractedPhones: ['0987654321', '0912345678'],
    targetGroupIds: ['g1', 'g2'],
    repeatIntervalSec: 60,
    maxRounds: 3,
    status: 'running',
  });
  expect(make({maskPhone: false}).broadcastText).toBe('Nội Bài 280k 0912345678');
  // With nothing left to post, or no group to post to, a session starts idle and counts no rounds.
  expect(make({text: '0912345678', phoneMaskPlaceholder: ''}).status).toBe('idle');
  expect(make({targetGroupIds: [' ']}).status).toBe('idle');
});

// NaN gets the default of 60, not the lower bound; fractions are rounded, 59.5 to 60 and 2.5 to 3.
test.each([
  [{repeatIntervalSec: 10, maxRounds: 0}, 45, 1],
  [{repeatIntervalSec: 59.5, maxRounds: 7}, 60, 5],
  [{repeatIntervalSec: Number.NaN, maxRounds: 2.5}, 60, 3],
])('%j is brought within its bounds', (input, repeatIntervalSec, maxRounds) => {
  expect(make(input)).toMatchObject({repeatIntervalSec, maxRounds});
});

// The factor is 0.85 + 0.3 × chance. A chance of 2 counts as 1 and gives 60 × 1.15 = 69 s, NaN
// counts as 0.5, and 45 × 0.85 = 38.25 s is raised to the least gap of 45 s.
test.each([
  [60, 0.5, 60_000],
  [60, 2, 69_000],
  [60, Number.NaN, 60_000],
  [45, 0, 45_000],
])('a gap of %i s with the chance %d takes %i ms', (seconds, chance, ms) => {
  expect(computeJitteredIntervalMs(seconds, () => chance)).toBe(ms);
});

test('the last round completes a session, which still takes a claim', () => {
  const first = recordBroadcastRound(make({maxRounds: 2}), START, () => 0.5);
  expect(first).toMatchObject({status: 'running', roundsSent: 1, nextSendAtMs: START + MINUTE});
  const last = recordBroadcastRound(first, START + MINUTE);
  expect(last).toMatchObject({status: 'completed', stopReason: 'max_rounds', nextSendAtMs: null});
  expect(recordBroadcastRound(last, START)).toBe(last);
  // The window of 20 minutes runs from the last round, at START plus one minute, and includes its
  // end: one millisecond more is too late.
  const late = {...claim, timestampMs: START + 21 * MINUTE};
  expect(recordBroadcastClaimer(last, late, strict)).toMatchObject({isNewClaimer: true, autoStopped: false});
  expect(recordBroadcastClaimer(last, {...late, timestampMs: late.timestampMs + 1}, strict).detected).toBe(false);
});

test.each([
  ['Ok!', true],
  ['(ok)', true],
  ['ok ib', false],
  ['oke', false],
  ['0k', false],
])('%j is a claim: %s', (text, isClaim) => {
  expect(isExactBroadcastOkReply(text)).toBe(isClaim);
});

// Each row breaks one condition of isClaim; ' me ' is trimmed before it is held against the
// driver's id.
test.each<[string, Partial<BroadcastSession>, Partial<typeof claim>]>([
  ['a stopped session', {status: 'stopped'}, {}],
  ['another group', {}, {groupId: 'g3'}],
  ['the driver himself', {}, {senderId: ' me '}],
  ['an answer from before', {}, {timestampMs: START - 1}],
  ['a second driver', {claimers: [{...claim, senderId: 'u2'}]}, {}],
])('no claim: %s', (_, state, change) => {
  const session = {...make(), ...state};
  expect(recordBroadcastClaimer(session, {...claim, ...change}, strict)).toMatchObject({session, detected: false});
});

test('a claim ends the rounds, and only the driver stops what has ended', () => {
  const {session} = recordBroadcastClaimer(make(), claim, strict);
  expect(session).toMatchObject({status: 'claimed', stopReason: 'claimed', claimers: [claim]});
  // The same sender in the same group only replaces his words. Strict options would refuse him
  // here, as there is a claimer already.
  const again = recordBroadcastClaimer(session, {...claim, text: 'ok em nhận'});
  expect(again).toMatchObject({isNewClaimer: false, session: {claimers: [{text: 'ok em nhận'}]}});
  expect(stopBroadcastSession(session, 'max_rounds')).toBe(session);
  expect(stopBroadcastSession(session)).toMatchObject({status: 'stopped', stopReason: 'manual'});
});

describe('one number on one way, some hours later', () => {
  const evening = new Date(2026, 6, 6, 20).getTime();
  test.each([
    ['7h mai Hà Đông - Nội Bài 250k', 1, '7h mai Hà Đông - Nội Bài 280k', true],
    ['22h Hà Đông - Nội Bài 250k', 0, '22h30 Hà Đông - Nội Bài 250k', true],
    ['22h Hà Đông - Nội Bài 250k', 0, '22h mai Hà Đông - Nội Bài 250k', false],
    ['22h Furama - Hội An 250k', 0, '23h Furama - Hội An 250k', false],
    ['22h Furama - Hội An 250k 4 khách', 0, '22h Furama - Hội An 250k 7 khách', false],
    ['7h Hà Đông - Nội Bài 250k', 24, '7h Hà Đông - Nội Bài 250k', false],
  ])('%s, and %i h later %s: one ride is %s', (one, hours, other, isSame) => {
    // The ids differ so that they don't settle it, and the shared hand-off number keeps the two
    // from being for different customers. In the last row even the texts are equal, so only
    // isUnderWay can tell the rides apart, a day later.
    const [first, second] = [one, other].map((text, index) =>
      make({id: `${index}`, text, handoffContent: 'Lễ tân 0912345678', nowMs: evening + index * hours * 60 * MINUTE}),
    );
    expect(first && second && isSameRide(first, second)).toBe(isSame);
  });
});
