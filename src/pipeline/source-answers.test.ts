/*
 * Checks whether, when and by which filter a ride is answered automatically, and what becomes of
 * the place reserved in a quota. Each test starts a pipeline with a few hooks replaced, hands it
 * messages, and looks at the replies and cards it has gathered. Where there is a delay the order
 * matters: handle is called without awaiting it, the fake clock is moved, and only then is the
 * promise awaited. Awaited first, it would never settle, because no timer runs by itself here.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {RideSourceMessage} from '../core/ride-source';
import {normalizeDriverProfile} from '../store/driver-settings';
import type {GroupRule} from '../store/group-rules';
import {AIRPORT_RIDE, airportFilter, roadToHaiPhong, startPipeline} from './fixture';
import type {HandleMessageOptions, RidePipelineHooks} from './pipeline-hooks';

// The fifth of January, as months count from 0, at 8:00 local time. That is minute 480, where the
// booked slot in the table below begins.
beforeEach(() => vi.useFakeTimers({now: new Date(2026, 0, 5, 8)}));
afterEach(() => vi.useRealTimers());

const DELAY_MS = 10_000;

/** A quota as the app keeps it. */
function makeQuota(max: number) {
  // A place is free while reserved and counted together are below the maximum. Each reservation
  // ends in one of two ways: released, or moved to counted.
  const quota = {reserved: 0, counted: 0};
  const hooks = {
    // The right side runs only if a place is free, and is then true. With a maximum of 1 the first
    // call makes reserved 1; the second finds 1 < 1 false and changes nothing.
    tryReserveAutoAcceptSlot: () => quota.reserved + quota.counted < max && ++quota.reserved > 0,
    releaseAutoAcceptSlot: () => void quota.reserved--,
    // The place moves from reserved to counted, so the sum stays and nobody else can slip in
    // between.
    onAutoAcceptSuccess: () => {
      quota.reserved--;
      quota.counted++;
    },
  };
  return {quota, hooks};
}

// Each change is made in the middle of the delay, mostly by replacing a hook on the object that
// the pipeline already holds. So the pipeline has to ask its hooks again before it sends; an
// answer from the start of the delay is out of date.
test.each<[string, (app: ReturnType<typeof startPipeline>) => unknown]>([
  ['stops the pipeline', ({pipeline}) => pipeline.stop()],
  [
    'stops and starts it',
    async ({pipeline}) => {
      // Running again is not enough: what was waiting before the stop must stay unsent.
      await pipeline.stop();
      await pipeline.start();
    },
  ],
  ['starts it again', ({pipeline}) => pipeline.start()],
  ['switches the filter off', ({hooks}) => (hooks.getFilters = () => [])],
  ['wants more money', ({hooks}) => (hooks.getFilters = () => [{...airportFilter, minPriceVnd: 300_000}])],
  ['wants more money in this group', ({hooks}) => (hooks.getGroupMinPriceVnd = () => 300_000)],
  ['wants to be asked', ({hooks}) => (hooks.getFilters = () => [{...airportFilter, autoAccept: false}])],
  ['mutes the group', ({hooks}) => (hooks.getGroupRules = () => [{groupName: 'Xe Nội Bài', mode: 'MUTED'}])],
  ['blocks the group', ({hooks}) => (hooks.getBlockedGroupNames = () => ['Nội Bài'])],
  ['wants to be asked in this group', ({hooks}) => (hooks.getGroupAutoAccept = () => false)],
  ['blocks the poster', ({hooks}) => (hooks.isSenderBlocked = () => true)],
  ['blocks his id', ({hooks}) => (hooks.getBlockedSenderIds = () => ['5120037640091200101'])],
  ['pauses', ({hooks}) => (hooks.shouldSuppressAutoActions = () => true)],
  ['takes the ride himself', ({hooks}) => (hooks.isAlreadyAcceptedRide = () => true)],
  ['takes another at its hour', ({hooks}) => (hooks.getBookedSlots = () => [{startMinute: 480, endMinute: 570}])],
  ['no longer watches the group', ({hooks}) => (hooks.getWatchedGroupIds = () => ['Nhóm khác'])],
])('nothing is sent when the driver %s during the delay', async (_, change) => {
  const {quota, hooks} = makeQuota(1);
  const app = startPipeline({...hooks, getAutoAcceptDelayMs: () => DELAY_MS});
  await app.pipeline.start();
  const handled = app.handle(AIRPORT_RIDE);
  // After 5 of 10 seconds the answer still waits, but its place is already taken.
  await vi.advanceTimersByTimeAsync(DELAY_MS / 2);
  expect(quota.reserved).toBe(1);
  await change(app);
  // Now 15 seconds have passed, so an answer that was still due would have gone out.
  await vi.advanceTimersByTimeAsync(DELAY_MS);
  expect(await handled).toMatchObject({replyResult: null});
  // The driver still gets his card, and the reserved place is given back without being counted.
  expect([app.replies, app.cards.length, quota]).toEqual([[], 1, {reserved: 0, counted: 0}]);
});

// Only one of the two ids is made of digits, so isSameGroup lets the equal names decide.
test('a group is answered that the driver watches by the id of its notifications, though the messenger has another', async () => {
  const {handle, replies} = startPipeline({
    getWatchedGroupIds: () => ['nls_1'],
    getGroupRules: () => [{groupId: '123456', groupName: 'Xe Nội Bài', mode: 'NORMAL'}],
  });
  await handle(AIRPORT_RIDE, {groupId: 'nls_1', groupName: 'Xe Nội Bài'});
  expect(replies).toHaveLength(1);
});

// The connection comes up after handle was called. Had it been up before, the answer would have
// been left to the app, as a row further down shows.
test('an offer whose delay ends after the messenger was connected is answered: nobody else will do it', async () => {
  const app = startPipeline({getAutoAcceptDelayMs: () => DELAY_MS});
  const handled = app.handle(AIRPORT_RIDE);
  app.hooks.isZaloDirectConnected = () => true;
  await vi.runAllTimersAsync();
  expect(await handled).toMatchObject({replyResult: {outcome: 'DIRECT_REPLY_SENT'}});
  expect(app.replies).toHaveLength(1);
});

// The driver's own delay is spread by a quarter either way: 8000 gives 6000 to 10_000. A delayed
// group waits exactly 60 seconds if its rule names no time, and 3 seconds are raised to 10. In the
// last row the driver's own 20 seconds outweigh the 10 of the rule.
test.each<[ownMs: number, rule: Partial<GroupRule>, leastMs: number, mostMs: number]>([
  [0, {}, 0, 0],
  [8000, {}, 6000, 10_000],
  [0, {replyMethod: 'delayed'}, 60_000, 60_000],
  [0, {replyMethod: 'delayed', replyDelaySec: 3}, 10_000, 10_000],
  [20_000, {replyMethod: 'delayed', replyDelaySec: 10}, 15_000, 25_000],
])('with a delay of %d ms in a group with %j', async (ownMs, rule, leastMs, mostMs) => {
  // Shares of 0 and 1 pin the two ends of the spread, which chance would hardly ever hit.
  const random = vi.spyOn(Math, 'random');
  for (const [share, ms] of [
    [0, leastMs],
    [1, mostMs],
  ] as const) {
    random.mockReturnValue(share);
    const {handle, replies} = startPipeline({
      getAutoAcceptDelayMs: () => ownMs,
      getGroupRules: () => [{groupName: 'Xe Nội Bài', mode: 'NORMAL', ...rule}],
    });
    const handled = handle(AIRPORT_RIDE);
    // One millisecond before its time nothing may be out yet. Without a delay there is no such
    // moment, and the reply is there already.
    await vi.advanceTimersByTimeAsync(Math.max(0, ms - 1));
    expect(replies).toHaveLength(ms === 0 ? 1 : 0);
    await vi.advanceTimersByTimeAsync(1);
    expect(replies).toHaveLength(1);
    await handled;
  }
  random.mockRestore();
});

test('two messages of one ride get one answer, and both their cards', async () => {
  const {handle, replies, cards} = startPipeline({getAutoAcceptDelayMs: () => DELAY_MS});
  // Both wait at the same time, in different groups and with different words, so only the ride
  // itself can tell that they are one.
  const handled = [handle(AIRPORT_RIDE), handle(`Cần xe: ${AIRPORT_RIDE}`, {groupId: '2', groupName: 'Nhóm khác'})];
  await vi.runAllTimersAsync();
  await Promise.all(handled);
  expect([replies.length, cards.length]).toEqual([1, 2]);

  const later = handle(`${AIRPORT_RIDE} gấp`); // The ride is free again: only the app knows that it was accepted.
  await vi.runAllTimersAsync();
  await later;
  expect(replies).toHaveLength(2);
});

// The hooks are made anew for each row, so that no count is carried over.
test.each<[string, () => Partial<RidePipelineHooks>]>([
  ['the app sets places aside', () => makeQuota(1).hooks],
  [
    'the app counts',
    () => {
      // This count rises only once an answer has gone out. While both rides wait it is still 0, so
      // the pipeline itself has to reckon with the one under way.
      let accepted = 0;
      return {canAutoAcceptFilter: () => accepted < 1, onAutoAcceptSuccess: () => void accepted++};
    },
  ],
  ['only the filter tells', () => ({getFilters: () => [{...airportFilter, autoAcceptMaxCount: 1}]})],
])('two rides for a quota of one get one answer where %s', async (_, makeHooks) => {
  const {handle, replies, cards} = startPipeline({...makeHooks(), getAutoAcceptDelayMs: () => DELAY_MS});
  // Another destination makes it another ride, so it is the quota that holds one back.
  const handled = [handle(AIRPORT_RIDE), handle('Nội Bài về Hoàng Mai 300k')];
  await vi.runAllTimersAsync();
  await Promise.all(handled);
  expect([replies.length, cards.length]).toEqual([1, 2]);
});

test('a filter without a quota answers two rides side by side; once the pipeline is stopped, none that would wait', async () => {
  const {pipeline, handle, replies} = startPipeline({getAutoAcceptDelayMs: () => DELAY_MS});
  const handled = [handle(AIRPORT_RIDE), handle('Nội Bài về Hoàng Mai 300k')];
  await vi.runAllTimersAsync();
  await Promise.all(handled);
  expect(replies).toHaveLength(2);
  await pipeline.stop();
  // The clock is not moved here: handle has to return its card without waiting out the delay.
  expect(await handle('Nội Bài về Long Biên 250k')).toMatchObject({replyResult: null});
});

test('a ride that two filters want is answered by the one that has a place left', async () => {
  const used = new Set<string>();
  const {handle, replies} = startPipeline({
    getFilters: () => ['first', 'second'].map(id => ({...airportFilter, id})),
    canAutoAcceptFilter: id => !used.has(id),
    // Adding returns the set, which is then never empty, so a free id gives true. The set keeps
    // the order in which the filters were used.
    tryReserveAutoAcceptSlot: id => !used.has(id) && used.add(id).size > 0,
  });
  await handle(AIRPORT_RIDE);
  await handle('Nội Bài về Hoàng Mai 300k');
  expect([replies.length, [...used]]).toEqual([2, ['first', 'second']]);
});

/**
 * 19:00 is minute 1140, outside the window from 360 to 720 of the filter that answers. A ride
 * without an hour is judged by this time; 9h tomorrow is minute 540 and fits, 20h is 1200 and does
 * not.
 */
const evening = new Date(2026, 0, 5, 19).getTime();
test.each([
  ['Nội Bài về Cầu Giấy 9h sáng mai 260k', 'answers'],
  ['1. Nội Bài về Cầu Giấy 260k\n2. Nội Bài về Hải Phòng 900k mp', 'tells'], // The better ride comes first.
  ['Nội Bài về Cầu Giấy 260k đi 20h', 'tells'],
  ['Nội Bài về Cầu Giấy 260k', 'tells'], // In the evening the other one is off.
])('of two filters that want "%s" the one that %s has it', async (text, filterId) => {
  const day = {
    ...airportFilter,
    id: 'answers',
    minPriceVnd: 250_000,
    timeWindows: [{startMinute: 360, endMinute: 720}],
  };
  // It takes any destination, has a lower floor and never answers, so it wins only where the other
  // filter does not fit or a better ride is its alone.
  const always = {...airportFilter, id: 'tells', destIds: [], minPriceVnd: 200_000, autoAccept: false};
  const {handle, replies} = startPipeline({getFilters: () => [day, always]});
  expect(await handle(text, {receivedAtMs: evening})).toMatchObject({match: {filterId}});
  expect(replies).toHaveLength(filterId === 'answers' ? 1 : 0);
});

test('a failure of the messenger costs neither the card nor a place', async () => {
  const {quota, hooks} = makeQuota(1);
  const app = startPipeline(hooks);
  const {sendReply} = app.source;
  // Thrown inside an async function, the error arrives as a rejected promise, as a failed sending
  // would.
  app.source.sendReply = async () => fail();
  await expect(app.handle(AIRPORT_RIDE)).rejects.toThrow('broken');
  expect(app.cards).toMatchObject([{replyResult: null}]);
  expect(quota).toEqual({reserved: 0, counted: 0});

  app.source.sendReply = sendReply;
  // The added word makes it another text, while the ride stays the same.
  await app.handle(`${AIRPORT_RIDE} gấp`);
  expect(app.replies).toHaveLength(1); // The ride was free again.
});

function fail(): never {
  throw new Error('broken');
}

test('an answer that did not go out gives its place back', async () => {
  const {quota, hooks} = makeQuota(1);
  const app = startPipeline(hooks);
  // The chat was opened and the text copied, but nothing was sent, so this does not count as an
  // answer.
  app.source.sendReply = async () => ({outcome: 'FALLBACK_OPENED_CHAT_AND_COPIED', latencyMs: 5});
  expect(await app.handle(AIRPORT_RIDE)).toMatchObject({replyMethod: 'FALLBACK_COPY', replyLatencyMs: 5});
  expect(quota).toEqual({reserved: 0, counted: 0});
});

test("a ride of the app's own server is taken at once, without a word", async () => {
  const recordB1b = vi.fn();
  const {quota, hooks} = makeQuota(1);
  const {handle, cards, replies} = startPipeline({
    ...hooks,
    getAutoAcceptDelayMs: () => DELAY_MS,
    metrics: {recordB1b, recordB2Evaluation: () => {}},
  });
  // The clock stands still although a delay is set, so this settles only because such a ride does
  // not wait. It uses up a place of the quota without any reply.
  await handle(AIRPORT_RIDE, {sourceKind: 'internal-dispatch', sentAtMs: 5});
  expect(cards).toMatchObject([
    {
      replyResult: {outcome: 'DIRECT_REPLY_SENT', latencyMs: 1, detail: 'INTERNAL_DISPATCH_ACK'},
      replyMethod: 'INTERNAL_DISPATCH',
    },
  ]);
  expect([replies, quota]).toEqual([[], {reserved: 0, counted: 1}]);
  expect(recordB1b).toHaveBeenCalledWith(cards[0]?.id, 'internal-dispatch', 5, Date.now());
});

const inGroup = (rule: Partial<GroupRule>): Partial<RidePipelineHooks> => ({
  getGroupRules: () => [{groupName: 'Xe Nội Bài', mode: 'NORMAL', ...rule}],
});
const askedFilter = {...airportFilter, autoAccept: false};
/**
 * Rule and filter both want the ride answered, so a refusal can only come from doubt about the
 * ride.
 */
const answeredGroup = (originId: string, destId: string): Partial<RidePipelineHooks> => ({
  ...inGroup({autoAccept: true}),
  getFilters: () => [{...airportFilter, originIds: [originId], destIds: [destId]}],
});

interface Offer {
  text?: string;
  hooks?: Partial<RidePipelineHooks>;
  message?: Partial<RideSourceMessage>;
  options?: HandleMessageOptions;
}

/**
 * The number of replies, and whether the card is marked for an automatic answer. A ride left to
 * the app keeps the mark though the pipeline sends nothing; one that is not answered must still
 * have a card.
 */
const ENDS = {answered: [1, true], 'left to the app': [0, true], 'not answered': [0, false]};

// The rule of a group outweighs the filter, and the group's own switch outweighs the rule. The
// last rows leave the place or the hour uncertain: then the driver gets a card, but nothing is
// promised in his name.
test.each<[end: keyof typeof ENDS, why: string, offer: Offer]>([
  ['left to the app', 'it came over its own connection', {message: {sourceKind: 'zalo-web'}}],
  ['left to the app', 'that is up', {hooks: {isZaloDirectConnected: () => true}}],
  ['left to the app', 'it said so', {options: {skipDefaultAutoReply: true}}],
  ['not answered', 'the rule of the group', {hooks: inGroup({autoAccept: false})}],
  ['answered', 'the rule of the group', {hooks: {...inGroup({autoAccept: true}), getFilters: () => [askedFilter]}}],
  ['not answered', 'the group itself', {hooks: {...inGroup({autoAccept: true}), getGroupAutoAccept: () => false}}],
  ['not answered', 'not everybody was called', {hooks: inGroup({replyMethod: 'after_all'})}],
  [
    'answered',
    'everybody was called',
    {hooks: inGroup({replyMethod: 'after_all'}), text: `@Mọi người ${AIRPORT_RIDE}`},
  ],
  ['not answered', 'the poster is blocked', {hooks: inGroup({autoAccept: true}), options: {senderBlocked: true}}],
  ['answered', 'it lies on the road', {hooks: {getLiveCorridor: () => roadToHaiPhong}, text: 'HN - HP 600k'}],
  [
    'not answered',
    'it may leave the road',
    {hooks: {...inGroup({autoAccept: true}), getLiveCorridor: () => roadToHaiPhong}, text: 'đón khách Long Biên 300k'},
  ],
  [
    'not answered',
    'it may lead to another village of that name',
    {hooks: answeredGroup('ha_noi', 'lang_son'), text: 'Hà Nội đi Tân Thanh 2 khách 500k'},
  ],
  [
    'not answered',
    'it may leave before the driver arrives',
    {
      hooks: {...answeredGroup('hai_phong', 'ha_noi'), getLiveCorridor: () => roadToHaiPhong},
      text: 'Sáng nay Hải Phòng về Hà Nội 2 khách 500k',
    },
  ],
])('a ride is %s: %s', async (end, _, {text = AIRPORT_RIDE, hooks, message, options}) => {
  const {handle, replies} = startPipeline(hooks);
  const card = await handle(text, message, options);
  expect([replies.length, card?.match.autoAccept]).toEqual(ENDS[end]);
});

// Not knowing counts as a no: the card is shown, but the answer is left to him.
test.each([
  ['nobody knows what he drives', {}, 0],
  ['nobody knows what his own runs on', {carModel: 'other'}, 0],
  ['his own runs on petrol', {fuelType: 'gas'}, 1],
])(
  'a customer who wants no electric car is answered only if the driver surely has none: %s',
  async (_, car, answers) => {
    const {handle, replies} = startPipeline({getDriverProfile: () => normalizeDriverProfile(car)});
    expect(await handle(`${AIRPORT_RIDE} không lấy xe điện`)).not.toBeNull();
    expect(replies).toHaveLength(answers);
  },
);

test('by hand any ride is answered', async () => {
  // Both hooks would get in the way of an automatic answer, and the first throws as soon as it is
  // asked. By hand neither plays a part.
  const {pipeline, replies} = startPipeline({getBlockedSenderIds: () => fail(), isZaloDirectConnected: () => true});
  // The card comes from another pipeline, so the one that accepts it has never seen the message.
  const card = await startPipeline().handle(AIRPORT_RIDE, {sourceKind: 'zalo-web', quoteMsgId: 'q'});
  if (!card) throw new Error('no card');
  expect(await pipeline.manualAccept(card)).toEqual({outcome: 'DIRECT_REPLY_SENT', latencyMs: 12});
  expect(replies).toMatchObject([{messageId: card.id, replyText: 'Nhận ạ', quoteMsgId: 'q'}]);
  const dispatched = {...card, message: {...card.message, sourceKind: 'internal-dispatch'} as const};
  expect(await pipeline.manualAccept(dispatched)).toMatchObject({latencyMs: 1, detail: 'INTERNAL_DISPATCH_ACK'});
  // Still the one reply from before: a dispatched ride is acknowledged without writing to anybody.
  expect(replies).toHaveLength(1);
});
