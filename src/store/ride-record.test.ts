/*
 * Checks the loading of one stored ride: a good record is unchanged, missing fields get defaults,
 * and bad ones are dropped or repaired. Without a usable id and time of receipt there is no record
 * at all.
 */
import {expect, test} from 'vitest';
import {sanitizePersistedRideRecord} from './ride-record';

const bare = {
  id: 'm1',
  receivedAtMs: 5,
  sourceKind: 'zalo-web',
  groupId: '',
  groupName: '',
  senderName: '',
  text: '',
  filterId: '',
  filterName: '',
  score: 0,
  priceVnd: null,
  departureMinute: null,
  isMention: false,
  replyText: '',
  spokenText: null,
  status: 'PENDING',
  replyOutcome: null,
};

/**
 * Holds values that a careless check for truth would lose: a commission of 0, a false, a null
 * distance and blanks around the text.
 */
const full = {
  ...bare,
  completedAtMs: null,
  text: ' HN - NB 300k ',
  priceVnd: 300_000,
  distanceKm: null,
  distanceEstimated: false,
  commissionVnd: 0,
  status: 'COMPLETED',
  phoneNumbers: ['0912345678'],
  recalled: true,
  lifecycleStatus: 'accepted_by_me',
  alsoInGroups: ['Nhóm B'],
  sentAcceptThreadType: 'GROUP',
};

test('a good record comes back as it was, a bare one with its defaults', () => {
  expect(sanitizePersistedRideRecord(full)).toEqual(full);
  expect(sanitizePersistedRideRecord({id: ' m1 ', receivedAtMs: 5.4})).toEqual(bare);
});

// The right column lists what differs from the bare record; null means that the whole record is
// refused. A count of -0.4 is dropped although it would round to zero. The empty text and the
// number 9 do not use up any of the 8 places for phone numbers.
test.each([
  [{id: ' '}, null],
  [{receivedAtMs: '5'}, null],
  [{status: 'done', lifecycleStatus: 'lost', sentAcceptThreadType: 'group', dailyExpenses: 1}, {}],
  [{completedAtMs: 0, commissionVnd: -1, bumpCount: -0.4, lastBumpedAtMs: 0}, {}],
  [{recalled: false, isVoiceNote: 1, cancelled: false}, {cancelled: false}],
  [
    {distanceKm: 'far', seatCount: 4},
    {distanceKm: null, seatCount: 4},
  ],
  [{phoneNumbers: ['', 9, ...'0123456789']}, {phoneNumbers: [...'01234567']}],
  [{alsoInGroups: ['A', ' A', 'B'], phoneNumbers: [' ']}, {alsoInGroups: ['A', 'B']}],
])('a record stored with %j loads with %j', (stored, read) => {
  expect(sanitizePersistedRideRecord({...bare, ...stored})).toEqual(read && {...bare, ...read});
});
