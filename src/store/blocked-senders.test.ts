/*
 * Checks how the list of blocked senders is loaded, changed and searched. Ids are compared without
 * regard to case or outer spaces, and a name counts only where no real id can decide.
 */
import {expect, test} from 'vitest';
import {
  isBlockedByAnyName,
  isSenderBlocked,
  readBlockedSenders,
  removeBlockedSender,
  upsertBlockedSender,
} from './blocked-senders';

const block = (blockedZaloId: string, displayName: string) => ({blockedZaloId, displayName, createdAtMs: 1});

test('stored senders load with what they lack, each id once', () => {
  // The first of two equal ids wins, a blank name becomes the id, and entries without an id or of
  // the wrong type are dropped.
  const stored = [
    {blockedZaloId: ' U1 ', displayName: ' '},
    block('u1', 'x'),
    {blockedZaloId: ' '},
    'u2',
    block('u3', 'Ba'),
  ];
  expect(readBlockedSenders(stored, 7)).toEqual([
    {blockedZaloId: 'U1', displayName: 'U1', createdAtMs: 7},
    block('u3', 'Ba'),
  ]);
  expect(readBlockedSenders({})).toEqual([]);
});

test('blocking again changes the entry in its place, unblocking ignores case', () => {
  const senders = [block('u0', 'An'), block('u1', 'Ba')];
  expect(upsertBlockedSender(senders, {...block('U1 ', ' '), reason: ' hủy kèo '})).toEqual([
    senders[0],
    {...block('U1', 'U1'), reason: 'hủy kèo'},
  ]);
  expect(upsertBlockedSender(senders, block('u2', 'Tư'))).toEqual([block('u2', 'Tư'), ...senders]);
  // A blank id gives back the very same list, not a copy.
  expect(upsertBlockedSender(senders, block(' ', 'Tư'))).toBe(senders);
  expect(removeBlockedSender(senders, ' U1 ')).toEqual([senders[0]]);
});

/**
 * One entry has a real id, one has a name as its id, and one has a name behind 'nls_'.
 */
const senders = [block('u1', 'Anh Ba'), block('chị tư', 'x'), block('nls_anh năm', 'Anh Năm')];

// 'u2' is not blocked for sharing the name 'Anh Ba' with 'u1', but is as 'Chị Tư', since that name
// itself stands as an id.
test.each([
  ['U1', undefined, true],
  ['u2', 'Anh Ba', false],
  ['nls_anh ba', 'Anh Ba', true],
  ['', 'anh ba', true],
  ['u3', 'Anh Năm', false],
  ['u2', 'Chị Tư', true],
  ['', '', false],
])('the sender %j named %j is blocked: %s', (id, name, blocked) => {
  expect(isSenderBlocked(senders, id, name)).toBe(blocked);
});

test('whoever was blocked for an offer out of a notification is known by his name until the messenger tells his id', () => {
  // 'Anh Ba' is not matched, because his entry already has the id 'u1' and 'u3' is someone else.
  expect(['Anh Năm', 'Anh Ba'].map(name => isBlockedByAnyName(senders, 'u3', name))).toEqual([true, false]);
});
