/*
 * Checks how the ride history loads, what a full one lets go of, how two are joined, and how
 * single rides are corrected or deleted. The rides come from the loader itself, so they carry the
 * defaults of a real record. The clock is faked, because both the time of completion and the
 * question whether a ride still counts as taken depend on it.
 */
import {beforeEach, expect, test, vi} from 'vitest';
import {
  addRideHistoryItem,
  deleteRideHistoryItem,
  joinRideHistories,
  MAX_RIDE_HISTORY,
  type RideHistoryPatch,
  sanitizePersistedRideHistory,
  updateRideHistoryItem,
} from './ride-history';
import type {RideRecord} from './ride-record';

vi.useFakeTimers();
// One test moves the clock on by two days. Without this reset the corrections below would not find
// 1000 as the time of completion.
beforeEach(() => void vi.setSystemTime(1000));

test('a damaged history loads as the first good rides, each once', () => {
  const stored = Array.from({length: 600}, (_, i) => ({id: `m${i}`, receivedAtMs: 1}));
  // The null, the 'x' and the second m0 take no room: the 500 places still reach m499.
  const ids = sanitizePersistedRideHistory([{id: 'm0', receivedAtMs: 2}, null, 'x', ...stored]).map(ride => ride.id);
  expect(ids).toEqual(stored.slice(0, MAX_RIDE_HISTORY).map(ride => ride.id));
  expect(sanitizePersistedRideHistory({length: 1})).toEqual([]);
});

test('an evening of many offers does not push out a ride that the driver has accepted', () => {
  const offers = Array.from({length: MAX_RIDE_HISTORY}, (_, i) => ({id: `m${i}`, receivedAtMs: 1}));
  const [first, ...others] = sanitizePersistedRideHistory(offers);
  if (!first) throw new Error('No ride');
  // The accepted ride stands last, where a plain cut at 500 would drop it first.
  const accepted = {...first, id: 'mine', status: 'ACCEPTED' as const};
  const rides = addRideHistoryItem([...others, accepted], {...first, id: 'new'});
  expect(rides.map(({id}) => id)).toEqual(['new', ...others.slice(0, -1).map(({id}) => id), 'mine']);
  // Now 'mine' is 32 days older than the newest ride, beyond the 31 days for which taken rides are
  // favoured, so as the last in the list it goes.
  const later = {...first, id: 'later', receivedAtMs: 32 * 86_400_000};
  expect(addRideHistoryItem(rides, later)).toEqual([later, ...rides.slice(0, -1)]);
});

test('a full history has room for new offers, however many rides the driver has taken', () => {
  const taken = Array.from({length: MAX_RIDE_HISTORY}, (_, i) => ({id: `m${i}`, receivedAtMs: 1, status: 'ACCEPTED'}));
  let rides = sanitizePersistedRideHistory(taken);
  // Each offer copies the received time of the first ride, so the taken ones never grow too old.
  // Only the places reserved for the latest offers can push them out.
  for (let i = 0; i < 150; i++) {
    rides = addRideHistoryItem(rides, {...(rides[0] as RideRecord), id: `offer${i}`, status: 'PENDING'});
  }
  expect(rides).toHaveLength(MAX_RIDE_HISTORY);
  // 50 places belong to the latest rides, which are all offers by now, and 500 - 50 = 450 are left
  // for taken ones.
  expect(rides.filter(({status}) => status === 'ACCEPTED')).toHaveLength(450);
  expect(rides[0]?.id).toBe('offer149');
});

const asked = {receivedAtMs: 2, status: 'ACCEPTED', sentAcceptAtMs: 2} as const;
test.each<[string, Partial<RideRecord>]>([
  ['what the app has asked for in vain', {isAutoAnswer: true}],
  ['what he has asked for himself in vain', {}],
  ['one whose customer nobody has told him', {isPosterHeard: true}],
])('a full history lets go of %s before any ride that the driver has driven', (_, how) => {
  // Two days on, the 30 minutes for an answer are long over and no stored ride is of the last day,
  // so what counts is how sure it is that the driver had the ride.
  vi.setSystemTime(2 * 86_400_000);
  const driven = {...asked, receivedAtMs: 1, isPosterHeard: true, customerPhone: '0912345678'} as const;
  // The 60 doubtful rides stand first and are a millisecond newer, so by order alone the driven
  // ones would go before them.
  const stored = Array.from({length: MAX_RIDE_HISTORY}, (_, i) => ({
    id: `m${i}`,
    ...(i < 60 ? {...asked, ...how} : driven),
  }));
  const offer = {...ride('offer'), receivedAtMs: 2 * 86_400_000};
  let rides = sanitizePersistedRideHistory(stored);
  for (let i = 0; i < 60; i++) rides = addRideHistoryItem(rides, {...offer, id: `offer${i}`});
  // 50 latest offers and 440 driven rides leave only 10 places for everything else.
  expect(rides.filter(({customerPhone}) => customerPhone)).toHaveLength(440);
});

/**
 * Going through the loader fills in the defaults, so whole records can be compared. The test above
 * may use this constant because its body runs only after the module has loaded.
 */
const ride = (id: string, fields: Partial<RideRecord> = {}): RideRecord => {
  const [read] = sanitizePersistedRideHistory([{id, receivedAtMs: 100, ...fields}]);
  if (!read) throw new Error('No ride');
  return read;
};

/**
 * With the ride received at 100, its last act is at 200 here and at 900 once driven. Giving it
 * back or calling it off adds one, 201, which beats the same acceptance in the backup but not a
 * completed ride.
 */
const taken = {status: 'ACCEPTED', sentAcceptAtMs: 200} as const;
const driven = {...taken, status: 'COMPLETED', completedAtMs: 900} as const;

// The columns are the phone's ride, the backup's and the outcome. On a tie, 900 against 900, the
// backup wins, as it may hold the corrected fare. A ride without any act, such as an offer or one
// let pass, never replaces the phone's.
test.each<[string, Partial<RideRecord>, Partial<RideRecord>, Partial<RideRecord>]>([
  ['taken here, driven there', taken, driven, driven],
  ['driven here, taken there', driven, taken, driven],
  ['driven on both, its fare corrected there', driven, {...driven, priceVnd: 5}, {...driven, priceVnd: 5}],
  ['taken here, an offer there', taken, {}, taken],
  ['given back here, taken there', {...taken, acceptUndone: true}, taken, {...taken, acceptUndone: true}],
  ['called off here, taken there', {...taken, cancelled: true}, taken, {...taken, cancelled: true}],
  ['called off here, driven there', {...taken, cancelled: true}, driven, driven],
  ['let pass here, an offer there', {status: 'DISMISSED'}, {}, {status: 'DISMISSED'}],
])('of a ride that was %s the last act counts, and its text is whole', (_, own, backedUp, joined) => {
  // The backup's text is shorter, so even where its ride wins, the text must come from the phone.
  const histories = [ride('a', {...own, text: 'đón 7h Cầu Giấy'}), ride('a', {...backedUp, text: 'đón'})] as const;
  expect(joinRideHistories([histories[0]], [histories[1]])).toEqual([ride('a', {...joined, text: 'đón 7h Cầu Giấy'})]);
});

test('two full histories become one, the newest first, without a loss of a taken ride', () => {
  const many = (name: string, fields = {}) =>
    Array.from({length: 300}, (_, i) => ride(`${name}${i}`, {receivedAtMs: 1000 - i, ...fields}));
  // The latest 50 are 25 of each kind. The other 275 taken rides come next, which leaves 175
  // places for offers: 200 of the 300 offers stay.
  const rides = joinRideHistories(many('own', taken), many('offer'));
  expect(rides).toHaveLength(MAX_RIDE_HISTORY);
  expect(rides.filter(({status}) => status === 'ACCEPTED')).toHaveLength(300);
  expect(rides.map(({receivedAtMs}) => receivedAtMs)).toEqual(
    rides.map(({receivedAtMs}) => receivedAtMs).sort((a, b) => b - a),
  );
});

/**
 * Expected are only the fields that change; undefined stands for a field that is gone. Null clears
 * an amount or a note, but NaN is no amount and no null either, so the old value stays. A blank
 * note clears, while a null status changes nothing.
 */
const corrections: [RideHistoryPatch, object][] = [
  [
    {priceVnd: -5, commissionVnd: 1.6},
    {priceVnd: 0, commissionVnd: 2},
  ],
  [
    {priceVnd: null, commissionVnd: null, note: null},
    {priceVnd: null, commissionVnd: undefined, note: undefined},
  ],
  [{priceVnd: Number.NaN, commissionVnd: Number.NaN}, {}],
  [{note: ' '}, {note: undefined}],
  [{note: ' khách quen '}, {note: 'khách quen'}],
  [{status: 'COMPLETED'}, {status: 'COMPLETED', completedAtMs: 1000}],
  [{status: null}, {}],
];

test.each(corrections)('the correction %j gives %j', (patch, corrected) => {
  const rides = sanitizePersistedRideHistory([
    {id: 'a', receivedAtMs: 1, priceVnd: 9, commissionVnd: 8, note: 'ghi chú', completedAtMs: null},
    {id: 'b', receivedAtMs: 1},
  ]);
  const [a, b] = updateRideHistoryItem(rides, ' a ', patch);
  expect(a).toEqual({...rides[0], ...corrected});
  // The same object, not just an equal one: rides that are not corrected are passed on as they
  // are.
  expect(b).toBe(rides[1]);
});

test('the time of completion stays when the status goes back and forth', () => {
  const rides = sanitizePersistedRideHistory([{id: 'a', receivedAtMs: 1, status: 'COMPLETED', completedAtMs: 5}]);
  const reopened = updateRideHistoryItem(rides, 'a', {status: 'ACCEPTED'});
  expect(reopened).toMatchObject([{status: 'ACCEPTED', completedAtMs: 5}]);
  // The first time, 5, must survive. The clock says 1000, which is used only where no time of
  // completion is stored.
  expect(updateRideHistoryItem(reopened, 'a', {status: 'COMPLETED'})).toEqual(rides);
});

test('deleting takes one ride out', () => {
  const rides = sanitizePersistedRideHistory([
    {id: 'a', receivedAtMs: 1},
    {id: 'b', receivedAtMs: 1},
  ]);
  expect(deleteRideHistoryItem(rides, ' a ')).toEqual([rides[1]]);
  expect(deleteRideHistoryItem(rides, '')).toEqual(rides);
});
