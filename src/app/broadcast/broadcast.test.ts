/*
 * Follows rides that a driver passes on to groups through the whole app, and checks who gets the
 * customer's number, who is left to the driver and what the driver hears. passOn starts the app
 * with one ride in the composer; a test then sends it, lets messages in by says, replays or
 * recalls, moves time on with pass and reads the outcome from the chats, the phone and the
 * broadcast state. Order matters throughout: a message counts by what stood in its group before
 * it. What waits for the messenger's answer needs a pass before it can be asserted.
 */
import {describe, expect, test} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import {DAY_MS} from '../../core/pickup-time';
import {
  isWaiting,
  listTakers,
  MAX_BROADCAST_CLAIM_WINDOW_MS,
  type Taker,
} from '../../model/broadcast/broadcast-session';
import {storageKeys} from '../../store/key-value';
import type {ZaloRealtimeMessage} from '../../zalo';
import type {ZaloClient} from '../outside';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

/**
 * Both types are derived from the client's own method, so an answer made up here stops compiling
 * once it no longer fits what the app expects.
 */
type Forward = ZaloClient['forwardMessage'];
type Answer = Awaited<ReturnType<Forward>>;

/**
 * Tests make neighbouring rides out of this text by replacing one part: the hour 14h30, the price
 * 280k or the last digits of the number. Whoever changes it must keep these parts, or the
 * replacements silently do nothing.
 */
const RIDE = '14h30 Cầu Giấy – Nội Bài 280k, khách 0912345678';
/**
 * What a post shows in place of the customer's number, as the broadcasts here ask for maskPhone. A
 * test that plays a post back, or lets somebody copy it, has to write the text in this form to be
 * recognized.
 */
const HIDDEN = '(nhắn riêng lấy SĐT)';
/** As the driver hears it. */
const TAKES_RIDE = 'nhận cuốc từ Cầu Giấy đi Sân bay Nội Bài lúc 2 giờ 30 phút chiều';
/**
 * Sent with handleSendBroadcastToGroups, three groups take three requests, one after the other.
 * Tests use the gaps between them to let something happen while part of the groups has the ride.
 */
const once = {targetGroupIds: ['g1', 'g2', 'g3'], maskPhone: true};
/**
 * A round names its three groups in one request, so posted() grows by one entry a round, 'g1 g2
 * g3', where a single broadcast adds three.
 */
const rounds = {...once, repeatIntervalSec: 45, maxRounds: 3};

/**
 * Leaves the ride written but not sent. A test that needs another ride, a handoff text or
 * automatic giving switched off sets that before its first send.
 */
async function passOn(options?: Parameters<typeof startTestApp>[0]) {
  const t = startTestApp(options);
  await pass();
  const {broadcast} = t.app;
  broadcast.changeDraftText(RIDE);
  // Each message gets an id of its own, so that two with the same words are two messages. The
  // given fields are spread last: a test sets msgId where it wants to quote or recall the message
  // later, and another group or a private chat by threadId and threadType.
  const says = (message: Partial<ZaloRealtimeMessage>) =>
    t.zalo.receives({msgId: `in-${Math.random()}`, threadId: 'g1', text: 'Ok!', ...message});
  return {
    ...t,
    broadcast,
    says,
    // Functions rather than values, here and below: the store replaces its state with each change,
    // and what was read at the start would stay as it was then.
    session: () => broadcast.state.getState().activeSession,
    /** Who wants an answer from the driver himself. */
    callers: () => broadcast.state.getState().takers.filter(isWaiting),
    // Filtered by isWaiting at each call. An entry can stay in takers while its person doesn't
    // wait, as when somebody else has the ride, and he shows up here again once that one gives it
    // back.
    callerIds: () => idsOf(broadcast.state.getState().takers.filter(isWaiting)),
    /** Who has a ride from him. */
    ownerIds: () => idsOf(broadcast.state.getState().takers.filter(({given}) => given)),
    /** The groups of each request. */
    posted: () => t.zalo.asked.flatMap(({way, request}) => (way === 'forwardMessage' ? [requestOf(request)] : [])),
    /** What somebody reads in a chat. */
    read: (threadId: string) => t.zalo.sent.filter(sent => sent.threadId === threadId).map(({message}) => message),
  };
}
/**
 * Keeps the order of takers, so an assertion on ids also pins who came first.
 */
const idsOf = (takers: readonly Taker[]) => takers.map(({claimer}) => claimer.senderId);
/**
 * One request for several groups becomes one string, which keeps the number of requests visible in
 * posted(). The cast is needed because asked records requests of different ways.
 */
const requestOf = (request: unknown) => (request as Parameters<Forward>[0]).threadIds.join(' ');

/**
 * Quotes a message of the driver unless another owner is given: quote('g1-post') answers the post,
 * quote('other', '80') something that 80 wrote. msg holds the text of the usual ride whatever is
 * quoted, so in most tests the id alone has to tell the messages apart.
 */
const quote = (globalMsgId: string, ownerId = 'driver') =>
  ({globalMsgId, ownerId, cliMsgId: '', msg: RIDE}) as NonNullable<ZaloRealtimeMessage['quote']>;

/**
 * What the driver writes in private to 71: threadId names the partner, senderId the writer. Tests
 * spread it first and put the text, or another partner, behind it.
 */
const toTaker = {isSelf: true, senderId: 'driver', threadType: 'USER', threadId: '71'} as const;

/** Requests that are answered when the test wants it. */
function holdRequests(zalo: ReturnType<typeof startTestApp>['zalo']) {
  // Taken before the method is replaced. Read inside the new one, it would be that new one, and a
  // released request would be held again without end.
  const answerNow = zalo.answers.forwardMessage;
  const waiting: (() => void)[] = [];
  zalo.answers.forwardMessage = async request => {
    await new Promise<void>(resolve => waiting.push(resolve));
    return answerNow(request);
  };
  // Releases one request per call, the oldest first, and then lets the app go on. With nothing
  // held it only gives the app a turn, so a test may call it once more than there are requests, to
  // show that no further one was made.
  return async function answer() {
    waiting.shift()?.();
    await pass();
  };
}

/** All groups get the next post under this id. */
function postsAs({zalo}: ReturnType<typeof startTestApp>, msgId: string) {
  // Without a new id a quote could not tell the next ride's post from the last one's. From nobody,
  // ok stays false although all groups stand in success: the ride still counts as sent, since the
  // groups that confirmed decide.
  zalo.answers.forwardMessage = async ({threadIds}) => ({
    ...nobody('UNKNOWN', ''),
    success: threadIds.map(threadId => ({threadId, msgId, clientId: ''})),
    fail: [],
  });
}

/**
 * An answer in which no group confirms the message. Tests that need a partial success spread it
 * and put their own success and fail behind it, where the later fields win.
 */
const nobody = (errorKind: NonNullable<Answer['errorKind']>, userMessageVi: string, threadId = ''): Answer => ({
  ok: false,
  success: [],
  fail: [{threadId, error: errorKind}],
  errorKind,
  userMessageVi,
  usedFallback: false,
  latencyMs: 40,
});

test('the first to say ok is answered, and he alone gets the number', async () => {
  const t = await passOn();
  expect(await t.broadcast.handleSendBroadcastToGroups(once)).toMatchObject({ok: true});
  expect(t.posted()).toEqual(['g1', 'g2', 'g3']);
  expect(t.session()).toMatchObject({status: 'completed', roundsSent: 1, targetGroupIds: once.targetGroupIds});
  // Says “Ok!” without a quote. It can be served at once because the ride is the last thing that
  // was said in g1.
  t.says({senderId: '71', senderName: 'Tuấn'});
  t.says({senderId: '72', threadId: 'g2'});
  await pass();
  // Two messages in all: the public “ok ib” below the claim of 71, then the number in private. 72
  // was a moment later and in another group, and gets neither.
  expect(t.zalo.sent).toEqual([
    expect.objectContaining({threadId: 'g1', message: 'ok ib', quote: expect.objectContaining({uidFrom: '71'})}),
    expect.objectContaining({threadId: '71', threadType: 'USER', message: 'SĐT khách: 0912345678'}),
  ]);
  expect(t.session()).toMatchObject({autoAssigned: true, claimers: [{senderId: '71'}]});
  expect(t.ownerIds()).toEqual(['71']);
  expect(t.phone.chimes).toEqual([true]);
  expect(t.phone.spoken).toEqual(['Đã có người nhận cuốc Tuấn yêu cầu giao lịch', 'Bắn cuốc thành công']);
});

test('an ok that begins with the driver’s name counts, as this app writes it, and one to somebody else does not', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  // The text is the same for both, and len 9 covers the name with its @, so a bare ok is left.
  // Only the uid of the mention differs, and that has to decide whom the ok is for.
  const answer = (senderId: string, uid: string) =>
    t.says({senderId, text: '@Chị Thuỷ ok', mentions: [{uid, pos: 0, len: 9, type: 0}], quote: quote('g1-post')});
  answer('71', '80');
  // The uid of the login itself. An ok that mentions it is one to the driver, so 72 is served
  // where 71, who mentions 80, is not.
  answer('72', t.zalo.clients.at(-1)?.getLoginInfo()?.uid ?? '');
  await pass();
  expect([t.read('71'), t.read('72')]).toEqual([[], ['SĐT khách: 0912345678']]);
});

describe('an ok for somebody else', () => {
  const offer = {senderId: '80', text: 'Nội Bài về Hà Đông 300k'};
  // Each row gives what is said after the ride and then an answer that must not count. The rows
  // about blocked senders even quote the right post, to show that a quote does not outweigh the
  // block.
  test.each<[string, Partial<ZaloRealtimeMessage>[], Partial<ZaloRealtimeMessage>]>([
    ['quotes another offer', [], {quote: quote('other')}],
    ['stands below a newer offer', [offer], {}],
    ['is written where the ride was refused', [], {threadId: 'g3'}],
    ['comes from somebody whom the driver has blocked', [], {senderId: '666', quote: quote('g1-post')}],
    ['comes from one who was blocked by his name', [], {senderId: '667', senderName: 'Ba', quote: quote('g1-post')}],
    ['is more than an ok', [], {text: 'oke', quote: quote('g1-post')}],
  ])('%s', async (_, before, answer) => {
    // The second entry is found by the name: its id is made of nls_ and Ba, while the message
    // comes from the id 667. A check of ids alone would let that sender have the ride.
    const blockedSenders = [
      {blockedZaloId: '666', displayName: 'Bom', createdAtMs: 1},
      {blockedZaloId: 'nls_Ba', displayName: 'Ba', createdAtMs: 1},
    ];
    const t = await passOn({saved: {blockedSenders}});
    const reach = t.zalo.answers.forwardMessage;
    t.zalo.answers.forwardMessage = async request =>
      request.threadIds.includes('g3') ? nobody('UNKNOWN', 'Nhóm không nhận tin.', 'g3') : reach(request);
    await t.broadcast.handleStartRepeatBroadcast({...rounds, targetGroupIds: ['g1', 'g2']});
    await pass(5000);
    for (const message of before) t.says(message);
    await pass(1000);
    t.says(answer);
    await pass();
    expect(t.zalo.sent).toEqual([]);
    // Whoever is not served must not end the rounds either, or the ride would stand still without
    // a taker.
    expect(t.session()?.status).toBe('running');
    // The counterpart that proves the case: a plain ok that quotes the post is served right after,
    // so the silence before was due to the answer and not to the setup.
    t.says({senderId: '71', quote: quote('g1-post')});
    await pass();
    expect(t.read('71')).toEqual(['SĐT khách: 0912345678']);
  });
});

// The ride leaves at 19h30. Words of taking make the message worth showing even with the hour 14h,
// while “nội bài tắc lắm” only complains of traffic on a place that the ride names. Below a newer
// offer to the same place the same words are about that one.
test.each([
  ['em nhận cuốc nội bài', 'Mưa to quá', true],
  ['em nhận 19h30', 'Mưa to quá', true],
  ['em nhận 14h', 'Mưa to quá', true],
  ['nội bài tắc lắm', 'Mưa to quá', false],
  ['em nhận cuốc nội bài', 'Hà Đông đi Nội Bài 300k', false],
])('the driver reads who takes his ride by its name, whatever the group talks of: %s, below "%s"', async (...row) => {
  const [text, before, isShown] = row;
  const t = await passOn();
  t.broadcast.replaceRide('19h30 Cầu Giấy đi Nội Bài 250k, khách 0912345678');
  await t.broadcast.handleSendBroadcastToGroups(once);
  // First the group's talk, then the claim, each 20 seconds after what came before. The first of
  // them is what makes the second clear or doubtful.
  for (const said of [
    {senderId: '80', text: before},
    {senderId: '71', text},
  ]) {
    await pass(20_000);
    t.says(said);
  }
  await pass();
  // In no row does the app answer by itself: these words are neither a bare ok nor a quote, so the
  // most that happens is that the driver gets to read them.
  expect([t.app.rides.state.getState().recentDmAlert?.text, t.zalo.sent]).toEqual([isShown ? text : undefined, []]);
});

describe('without a quote', () => {
  // Speaks as 80 by default, a third person in the group. What 80 or the driver says around the
  // ride is what may have drawn the ok of 71.
  const say = (text: string, more: Partial<ZaloRealtimeMessage> = {}) => ({senderId: '80', text, ...more});
  const asksAll = say('Tối nhậu không ae?');
  const remark = say('gửi em số cứu hộ với');
  const offer = say('Nội Bài về Hà Đông 300k');
  // Somebody else posts the same ride with its number masked. A bare ok below that copy may be
  // meant for its sender and not for the driver.
  const copy = say(RIDE.replace('0912345678', HIDDEN));
  // 80 quotes a message of 71, so the two are in a talk. A following ok of 71 can be an answer to
  // 80.
  const speaksToHim = say('2k nhé', {quote: quote('else', '71')});
  // A question that the driver himself puts to the group. An ok below it may only say that the
  // road is free.
  const driverAsks = say('Các bác cho hỏi đường Võ Nguyên Giáp có tắc không', {isSelf: true, senderId: 'driver'});
  // The last column is the outcome for 71. served: the app sends the number; told: the driver
  // hears that 71 takes the ride; asked: the driver hears that it is unclear which ride is meant;
  // shown: the words can be read but are not spoken; null: nothing happens. “ok” directly below
  // the ride is served, yet with a remark of 80 behind the ride it is only shown.
  test.each<
    [
      string,
      Partial<ZaloRealtimeMessage>[],
      Partial<ZaloRealtimeMessage>[],
      'served' | 'told' | 'asked' | 'shown' | null,
    ]
  >([
    ['ok', [], [], 'served'],
    ['ok', [remark], [], 'asked'],
    ['ok', [driverAsks], [], 'asked'],
    ['ok', [], [driverAsks], 'asked'],
    ['em nhận', [], [driverAsks], 'told'],
    ['ok', [], [say('em nhận')], 'told'],
    ['ok', [], [remark], 'shown'],
    ['ok a', [], [remark], 'shown'],
    ['ok a', [], [speaksToHim], null],
    ['ok a', [], [], 'told'],
    ['dạ ok', [], [], 'told'],
    ['ok', [], [asksAll], null],
    ['ok', [], [offer], null],
    ['ok', [], [copy], null],
    ['ok', [], [speaksToHim], null],
    ['ok', [speaksToHim], [], null],
    ['em nhận', [remark], [remark], 'told'],
    ['em nhận', [], [speaksToHim], 'told'],
    ['em nhận', [], [offer], null],
    ['@Tư ok', [], [], null],
  ])('"%s" after %o, the ride and %o', async (text, before, after, then) => {
    const t = await passOn();
    const mentions = text.startsWith('@') ? [{uid: '80', pos: 0, len: 3, type: 0 as const}] : [];
    for (const message of before) t.says(message);
    await pass(60_000);
    // Ten minutes between rounds, so that no second post falls into the 30 seconds before the
    // answer. A new post would stand below the other messages and change what the ok refers to.
    await t.broadcast.handleStartRepeatBroadcast({...rounds, repeatIntervalSec: 600});
    for (const message of after) t.says(message);
    await pass(30_000);
    // Read before 71 speaks, so that a place among the callers afterwards can only come from the
    // message under test.
    const isBefore = t.callerIds().includes('71');
    // Emptied in place, since the news of the earlier messages does not matter here and would blur
    // the checks for silence below.
    t.phone.spoken.length = 0;
    t.says({senderId: '71', senderName: 'Tuấn', text, mentions});
    await pass();
    expect([isBefore, t.read('71').length, t.callerIds().includes('71')]).toEqual([
      false,
      then === 'served' ? 1 : 0,
      then === 'told' || then === 'asked',
    ]);
    expect(t.phone.spoken.includes(`Tuấn ${TAKES_RIDE}, bạn giao nhé`)).toBe(then === 'told');
    expect(t.phone.spoken.includes('Tuấn chưa rõ nhận cuốc nào, bạn hỏi lại nhé')).toBe(then === 'asked');
    const isShown = t.app.rides.state.getState().recentDmAlert?.threadId === '71';
    // Only the two quiet outcomes need this: in the others the driver has been called, and what
    // the alert shows then is pinned by other tests.
    if (then === 'shown' || then === null) expect([isShown, t.phone.spoken]).toEqual([then === 'shown', []]);
  });
});

test('who may have said ok to something else is asked first, and gets the number once he has answered in private', async () => {
  const t = await passOn();
  // An offer that was there before the ride is enough to make a bare ok doubtful, as 71 may be
  // late with an answer to 80.
  t.says({senderId: '80', text: 'Nội Bài về Hà Đông 300k'});
  await pass(1000);
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71'});
  await pass();
  const ready = async () => {
    t.broadcast.answerCall('71');
    await pass();
    return t.phone.copied.at(-1);
  };
  // The text for 71 repeats the ride with the number replaced by “…”. Whoever is only asked must
  // not learn the customer from the question.
  expect(await ready()).toBe(`Anh nhận cuốc nào ạ?\n${RIDE.replace('0912345678', '…')}`);
  // “Dạ cuốc này ạ”, this ride, said in private, settles the doubt. The same tap that prepared the
  // question now prepares the number.
  t.says({threadType: 'USER', threadId: '71', senderId: '71', text: 'dạ cuốc này ạ'});
  expect(await ready()).toContain('0912345678');
});

// The second entry of each talk is the driver's, the others are those of 71. A polite “ok” or
// “vâng” after “ok ib” leaves the claim as it was. “ok Hải Phòng” names a place that the ride does
// not have, and who only asked and was told “xong rồi” has taken nothing, so both are asked.
test.each<[string[], Partial<ZaloRealtimeMessage>, isReady: boolean]>([
  [['em nhận', 'ok ib', 'ok'], {}, true],
  [['em nhận', 'ok ib em', 'ok chị', 'dạ vâng'], {}, true],
  [['để em chạy', 'ok ib', 'ok'], {quote: quote('g1-post')}, true],
  [['em nhận', 'ok ib', 'ok Hải Phòng'], {}, false],
  [['còn không', 'xong rồi em', 'ok chị'], {quote: quote('g1-post')}, false],
  [['chị ơi', 'xong rồi em', 'ok chị'], {quote: quote('g1-post')}, false],
])('who has taken the ride stays known, whatever he adds to the driver’s answer: %o', async (talk, where, isReady) => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  for (const [index, text] of talk.entries()) {
    await pass(20_000);
    // The place or quote belongs to the first message alone. What follows comes without a quote,
    // as people go on in a chat, and has to be understood from the talk before it.
    t.says(index === 1 ? {isSelf: true, senderId: 'driver', text} : {senderId: '71', text, ...(index === 0 && where)});
  }
  t.broadcast.answerCall('71');
  await pass();
  const [ready = ''] = t.phone.copied;
  // The two checks are opposites, so exactly one text is right in each row. If nothing was copied,
  // ready is empty, both are false and the row fails.
  expect([ready.includes('0912345678'), ready.startsWith('Anh nhận cuốc nào')]).toEqual([isReady, !isReady]);
});

test.each([
  ['another price', '14h30 Cầu Giấy – Nội Bài 280k', '14h30 Cầu Giấy – Nội Bài 300k', false],
  ['another hour, which the first taker may not have read', RIDE, RIDE.replace('14h30', '17h30'), true],
  ['a number, which may be the next customer’s', '14h30 Cầu Giấy – Nội Bài 280k', RIDE, true],
  ['another number, which may be the next customer’s', RIDE, RIDE.replace('5678', '5679'), true],
])(
  'a minute after a ride the driver writes it with %s, and the app has to ask who says ok then: %s',
  async (_, first, next, isUnclear) => {
    const t = await passOn();
    // The two rides stand a minute apart, and the ok comes six minutes after the second one. A
    // reader may still have the first in mind, which is why it matters whether both texts are one
    // ride.
    for (const text of [first, next]) {
      t.broadcast.changeDraftText(text);
      await t.broadcast.handleSendBroadcastToGroups(once);
      await pass(60_000);
    }
    await pass(5 * 60_000);
    t.says({senderId: '71', text: 'ok'});
    await pass();
    // 71 waits for the driver in the first row as well, because that ride has no number that the
    // app could send. The difference is in isUnclear: at another price it is the same ride, while
    // another hour or customer makes two of them.
    expect(t.callers()).toMatchObject([{isUnclear}]);
  },
);

// A timeline: 71 gets the first customer at once, says ok again about 70 seconds later, which may
// be thanks, and once more after about four minutes, below a third ride. Only the last one calls
// the driver, and the app itself sends no second number.
test('who has just got a ride and takes the next one with a bare ok is told to the driver, unless it may be thanks', async () => {
  const t = await passOn();
  const passNext = (text: string) => {
    t.broadcast.replaceRide(text);
    return t.broadcast.handleSendBroadcastToGroups(once);
  };
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71'});
  await pass(60_000);
  await passNext('16h Hà Đông đi Nội Bài 250k, khách 0987654321');
  await pass(10_000);
  t.says({senderId: '71'});
  await pass(60_000);
  // No caller, although a new ride has gone out ten seconds before the ok. So close to the first
  // number the word is taken as thanks for it.
  expect(t.callers()).toEqual([]);
  await pass(60_000);
  await passNext('18h Hà Đông đi Nội Bài 250k, khách 0987654322');
  await pass(60_000);
  t.says({senderId: '71'});
  await pass();
  expect([t.callers().length, t.read('71')]).toEqual([1, ['SĐT khách: 0912345678']]);
});

test('whose ride the driver has taken means that one by an ok to him', async () => {
  const t = await passOn({filters: [noiBaiToCauGiay], watched: ['g1']});
  t.says({senderId: '80', msgId: 'offer', text: 'Nội Bài về Cầu Giấy 350k'});
  await pass();
  for (const card of t.app.rides.state.getState().cards) await t.app.rides.handleAcceptCard(card);
  // The driver takes the offer of 80 in the same group in which the own ride is posted a little
  // later. From here on the two have an agreement of their own.
  t.says({isSelf: true, senderId: 'driver', text: 'ok', quote: quote('offer', '80')});
  await pass(30_000);
  await t.broadcast.handleSendBroadcastToGroups(once);
  await pass(3 * 60_000);
  t.says({senderId: '80', text: 'ok', isMentioningSelf: true});
  await pass();
  // The ok of 80 mentions the driver and stands below the post, and yet it closes the earlier
  // deal. Counted as a claim, it would hand the driver's customer to somebody who is giving a ride
  // away.
  expect(listTakers(t.broadcast.state.getState()).length).toBe(0);
});

describe('an ok to whoever answers another ride', () => {
  const offer = {senderId: '80', text: 'Nội Bài về Hà Đông 300k'};
  const claim = {senderId: '72', text: 'em nhận'};
  // The last column is the one who says ok at the end. In each row that person has just been in a
  // talk with somebody else: as a poster, as a taker of another offer, or by a quote.
  test.each<[string, Partial<ZaloRealtimeMessage>[], Partial<ZaloRealtimeMessage>[], string]>([
    ['another driver', [offer], [claim], '80'],
    ['another driver, before the ride came', [offer, claim], [], '80'],
    ['its poster', [offer, claim], [{senderId: '80', text: 'em đi nhé'}], '72'],
    [
      'its poster, in words of their own',
      [offer],
      [
        {senderId: '72', text: 'để em chị'},
        {senderId: '80', text: 'gọi khách luôn nhé'},
      ],
      '72',
    ],
    ['somebody who asks the group', [], [{senderId: '80', text: 'Tối nhậu không ae?'}], '72'],
    [
      'somebody who has quoted him',
      [{...claim, msgId: 'q'}],
      [{senderId: '80', text: '2k nhé', quote: quote('q', '72')}],
      '72',
    ],
  ])('is none for the ride: %s', async (_, before, after, senderId) => {
    const t = await passOn();
    async function say(messages: Partial<ZaloRealtimeMessage>[]) {
      for (const message of messages) t.says(message);
      // 320 messages in another chat push the talk out of what the app keeps of the chats. Who was
      // speaking with whom has to be remembered apart from them.
      for (let number = 0; number < 320; number++) t.says({threadId: 'busy', text: `Tin ${number}`});
      await pass(10_000);
    }
    // What stands before the ride comes message by message, each with its own pause and flood.
    // What follows the ride is said in one go, so the ten seconds come only after the last of it.
    for (const message of before) await say([message]);
    await t.broadcast.handleSendBroadcastToGroups(once);
    await say(after);
    t.says({senderId});
    await pass();
    expect(t.zalo.sent).toEqual([]);
    // With a quote of the post the same person is served. The rule is about a bare ok, not about
    // the person.
    t.says({senderId, quote: quote('g1-post')});
    await pass();
    expect(t.read(senderId)).toEqual(['SĐT khách: 0912345678']);
  });
});

test('of a ride that is sent again the first post can still be answered', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.zalo.answers.forwardMessage = async ({threadIds}) => ({
    ...nobody('UNKNOWN', ''),
    success: threadIds.map(threadId => ({threadId, msgId: `${threadId}-again`, clientId: ''})),
    fail: [],
  });
  // Goes to g2 alone and with new ids. g1 has nothing but the first post, which must stay valid
  // when the session is replaced by that of the second broadcast.
  await t.broadcast.handleStartRepeatBroadcast({...rounds, targetGroupIds: ['g2']});
  t.says({senderId: '71', quote: quote('g1-post')});
  await pass();
  expect(t.read('71')).toEqual(['SĐT khách: 0912345678']);
});

test('a group has the ride where only the confirmation got lost, and the line has told of the post', async () => {
  const t = await passOn();
  t.zalo.answers.forwardMessage = async ({threadIds, message}) => {
    // The line's own report of the driver's post, with the text that was really sent. It comes
    // half a second after the request, while the answer to that request names no success.
    const echo = {msgId: 'g1-post', isSelf: true, senderId: 'driver', text: message};
    if (threadIds.includes('g1')) setTimeout(() => t.says(echo), 500);
    return {...nobody('UNKNOWN', ''), fail: threadIds.map(threadId => ({threadId, error: ''}))};
  };
  // Not awaited: the echo arrives by the clock of the test, which moves only with the pass that
  // follows.
  void t.broadcast.handleSendBroadcastToGroups(once);
  await pass(10_000);
  // g2 and g3 failed with the same empty error but had no echo, so they do not count as reached.
  // The session holds g1 alone, and an ok there is served.
  expect(t.session()).toMatchObject({targetGroupIds: ['g1']});
  t.says({senderId: '71', quote: quote('g1-post')});
  await pass();
  expect(t.read('71')).toEqual(['SĐT khách: 0912345678']);
});

// heard is first the callers, then the owners. Where no group had confirmed, 72 is a case for the
// driver; where g2 had, or the ride was sent again, there is a broadcast to which the late post
// belongs, and the app serves 72 itself.
test.each<[confirmed: string, isSentAgain: boolean, heard: string[][]]>([
  ['', false, [['72'], []]],
  ['g2', false, [[], ['72']]],
  ['', true, [[], ['72']]],
])(
  'who answers a post of which the group tells long after is heard, where only group "%s" has confirmed the ride; sent again: %s',
  async (confirmed, isSentAgain, heard) => {
    const t = await passOn();
    const post = {threadId: 'g1', isSelf: true, senderId: 'driver', text: RIDE.replace('0912345678', HIDDEN)};
    // The same words, but typed by the driver a minute before the broadcast. A quote of this
    // message must not pass for an answer to the app's post, although the text is equal.
    t.says({...post, msgId: 'typed'});
    await pass(60_000);
    t.zalo.answers.forwardMessage = async ({threadIds}) => ({
      ...nobody('UNKNOWN', ''),
      success: threadIds.filter(id => id === confirmed).map(threadId => ({threadId, msgId: 'other', clientId: ''})),
      fail: threadIds.filter(id => id !== confirmed).map(threadId => ({threadId, error: ''})),
    });
    // Stamped with the moment of sending, though it is replayed a minute later. The time in the
    // message, not that of its arrival, ties it to the broadcast.
    const late = {...post, msgId: 'late', timestampMs: Date.now()};
    void t.broadcast.handleSendBroadcastToGroups(once);
    await pass(60_000);
    if (isSentAgain) postsAs(t, 'again');
    if (isSentAgain) await t.broadcast.handleSendBroadcastToGroups(once);
    t.zalo.replays(late);
    t.says({senderId: '71', quote: quote('typed')});
    // 71 quoted the typed message and is in neither list; 72 quotes the late post and is heard.
    // The order shows as well that the wrong quote took nothing away from the right one.
    t.says({senderId: '72', quote: quote('late')});
    await pass();
    expect([t.callerIds(), t.ownerIds()]).toEqual(heard);
  },
);

test('while a ride is sent again, an answer to its first post counts, and no second one', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  // Set up only now, so the first broadcast went through and its posts stand, while each request
  // of the second one waits.
  const answer = holdRequests(t.zalo);
  void t.broadcast.handleSendBroadcastToGroups(once);
  // The quote is of the first broadcast's post in g3, at a time when the second one has reached no
  // group yet.
  t.says({senderId: '71', threadId: 'g3', quote: quote('g3-post')});
  await answer();
  t.says({senderId: '72', quote: quote('g1-post')});
  await pass();
  // 71 is served by the old post, and 72, who quotes after a request was let through, gets
  // nothing. A broadcast that takes over must know of a claim that came during its sending.
  expect([t.read('71'), t.read('72')]).toEqual([['SĐT khách: 0912345678'], []]);
});

test('whoever takes a ride gets its customer also when the next ride goes out at that moment', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71'});
  // No pass between the ok and the new text: the app is still busy with 71 when the draft changes.
  // The number must be taken from the ride that was claimed, not from the composer.
  t.broadcast.replaceRide('Hà Đông đi Nội Bài 250k, khách 0987654321');
  await t.broadcast.handleSendBroadcastToGroups(once);
  expect(t.read('71')).toEqual(['SĐT khách: 0912345678']);
  // The new session starts without the claim of 71, who belongs to the ride before. Carried over,
  // the claim would make the new ride look given.
  expect(t.session()).toMatchObject({autoAssigned: false, claimers: []});
});

test('a newer offer counts also when the busy evening has pushed it out of the chat', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  await pass(1000);
  t.says({senderId: '80', text: 'Nội Bài về Hà Đông 300k'});
  // The flood drops the newer offer from the chat. The ok of 71 five minutes later still stands
  // below that offer in the group, and the app must know it.
  for (let number = 0; number < 320; number++) t.says({threadId: 'busy', text: `Tin ${number}`});
  await pass(5 * 60_000);
  t.says({senderId: '71'});
  await pass();
  expect(t.zalo.sent).toEqual([]);
  // g2 had no other offer, so the same ride is served there. The doubt is one of the group and not
  // of the ride.
  t.says({senderId: '72', threadId: 'g2'});
  await pass();
  expect(t.read('72')).toHaveLength(1);
});

test('three rounds go out, 45 to 69 seconds apart', async () => {
  const t = await passOn();
  const times: number[] = [];
  const reach = t.zalo.answers.forwardMessage;
  t.zalo.answers.forwardMessage = async request => {
    times.push(Date.now());
    return reach(request);
  };
  // Sixty seconds are asked for, yet the check allows 45 to 69. Tests that wait for a round
  // therefore give it plenty of time and count requests instead of relying on an exact second.
  expect(await t.broadcast.handleStartRepeatBroadcast({...rounds, repeatIntervalSec: 60})).toMatchObject({ok: true});
  await pass(10 * 60_000);
  expect(times).toHaveLength(3);
  // After slice(1) the index 0 belongs to the second time, so times[index] is the one just before
  // it and the difference is the gap between two rounds.
  for (const [index, time] of times.slice(1).entries()) {
    expect(time - (times[index] ?? 0)).toBeGreaterThanOrEqual(45_000);
    expect(time - (times[index] ?? 0)).toBeLessThanOrEqual(69_000);
  }
  expect(t.phone.toastTexts().at(-1)).toBe('✓ Đã bắn đủ 3/3 lượt.');
  // One millisecond beyond the window that follows the last round. A bare ok that late no longer
  // counts for the ride by itself.
  t.says({senderId: '71', receivedAtMs: (times.at(-1) ?? 0) + MAX_BROADCAST_CLAIM_WINDOW_MS + 1});
  await pass();
  expect(t.zalo.sent).toEqual([]);
});

// The third column is the addition to the toast. It tells that the former ride's rounds have
// stopped, which is news only if that ride is another one.
test.each([
  ['another one', 'Hà Đông đi Nội Bài 250k, khách 0987654321', ' Cuốc trước đã dừng bắn lặp.'],
  ['the same one', RIDE, ''],
])('a ride on its rounds goes out no more once the driver sends %s, and he reads it', async (_, text, news) => {
  const t = await passOn();
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  t.broadcast.replaceRide(text);
  await t.broadcast.handleSendBroadcastToGroups(once);
  expect(t.phone.toastTexts().at(-1)).toBe(`⚡ Đã bắn cuốc sang 3 nhóm thành công!${news}`);
  // A second send finds nothing on its rounds any more, so the addition is gone. It belongs to the
  // broadcast that did the stopping.
  await t.broadcast.handleSendBroadcastToGroups(once);
  expect(t.phone.toastTexts().at(-1)).toBe('⚡ Đã bắn cuốc sang 3 nhóm thành công!');
});

describe('nothing more is posted once', () => {
  type Running = Awaited<ReturnType<typeof passOn>>;
  // One list for three situations: between two rounds, during a round and between two groups of
  // one broadcast. A new way to end a ride added here is checked in all three.
  const ends: [string, (t: Running) => void][] = [
    ['somebody has claimed the ride', t => t.says({senderId: '71', quote: quote('g1-post')})],
    ['the driver has stopped it', t => t.broadcast.stopRepeatBroadcast()],
    ['the driver is through with it', t => t.broadcast.onDismissSession()],
    [
      'the driver has taken a post back',
      t => t.zalo.recalls({isSelf: true, senderId: 'driver', threadId: 'g1', msgId: 'g1-post'}),
    ],
    ['the account is signed out', t => t.app.zalo.logoutZaloSession()],
    ['Zalo is switched off', t => t.app.saved.change(before => ({...before, zaloDirectEnabled: false}))],
    ['the app has ended', t => t.stop()],
  ];

  test.each(ends)('%s, while the next round waits', async (_, end) => {
    const t = await passOn();
    await t.broadcast.handleStartRepeatBroadcast(rounds);
    await pass(1000);
    end(t);
    await pass(10 * 60_000);
    // The first round alone, although ten minutes would have room for the other two. A timer that
    // survived the end would show up as a second entry.
    expect(t.posted()).toHaveLength(1);
  });

  test.each(ends)('%s, while a round is on its way', async (_, end) => {
    const t = await passOn();
    await t.broadcast.handleStartRepeatBroadcast(rounds);
    const answer = holdRequests(t.zalo);
    // Long enough for the second round to start; its request is then held, so the end falls
    // between the asking and the answer.
    await pass(60_000);
    end(t);
    await answer();
    await pass(10 * 60_000);
    // The first round and the one that was already under way. A request that is out cannot be
    // taken back, but its answer must not set up the third.
    expect(t.posted()).toHaveLength(2);
  });

  /** The button for that is only there while rounds run. */
  const endsAtAnyTime = ends.filter(([what]) => what !== 'the driver has stopped it');
  test.each(endsAtAnyTime)('%s, while the second of three groups gets it', async (_, end) => {
    const t = await passOn();
    const answer = holdRequests(t.zalo);
    void t.broadcast.handleSendBroadcastToGroups(once);
    await answer();
    end(t);
    // Answers g2, whose request was out when the end came. The next call would release one for g3,
    // and finds none.
    await answer();
    await answer();
    await pass(60_000);
    expect(t.posted()).toEqual(['g1', 'g2']);
  });
});

test('once the driver has opened the text for somebody, the ride goes to no further groups', async () => {
  const t = await passOn();
  const answer = holdRequests(t.zalo);
  void t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1', 'g2', 'g3', 'g4']});
  await answer();
  // “Em nhận” is told to the driver and does not stop the sending, as nobody has the ride yet: g2
  // is answered after it and g3 is asked for.
  t.says({senderId: '71', text: 'em nhận', quote: quote('g1-post')});
  await answer();
  // Opening the text for 71 is the point from which the ride counts as promised. The request for
  // g3 is out by now and completes; g4 gets none.
  t.broadcast.answerCall('71');
  await answer();
  expect(t.posted()).toEqual(['g1', 'g2', 'g3']);
});

test('who takes the ride below a post that was on its way when the rounds ended is told to the driver', async () => {
  const t = await passOn();
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  t.says({senderId: '71', text: 'em nhận', quote: quote('g1-post')});
  // Has to stand before holdRequests, which wraps whatever method it finds. The other way round
  // the held requests would be replaced by ones that answer at once.
  postsAs(t, 'second');
  const answer = holdRequests(t.zalo);
  await pass(60_000);
  t.broadcast.answerCall('71');
  await answer();
  t.says({senderId: '72', quote: quote('second')});
  await pass();
  // The second post came out after answerCall had ended the rounds. It can be read and answered
  // all the same, so 72, who quotes it, must not be lost.
  expect(t.callerIds()).toEqual(['71', '72']);
});

test('an ok while the first round is on its way waits for it, and counts', async () => {
  const t = await passOn();
  const answer = holdRequests(t.zalo);
  const start = t.broadcast.handleStartRepeatBroadcast(rounds);
  await pass(3000);
  t.says({senderId: '71'});
  await pass(3000);
  // Six seconds into the round the group has not confirmed, so the ride may not be there at all.
  // The ok is kept and not yet answered.
  expect(t.zalo.sent).toEqual([]);
  await answer();
  expect(await start).toMatchObject({ok: true});
  await pass(10 * 60_000);
  expect(t.read('71')).toEqual(['SĐT khách: 0912345678']);
  // The kept claim ended the rounds as soon as the first was confirmed: one request in ten
  // minutes, and roundsSent is 1.
  expect(t.posted()).toHaveLength(1);
  expect(t.session()).toMatchObject({status: 'claimed', roundsSent: 1});
});

test('a driver who answered while the line was down is found in the history, also by a phone with a wrong clock', async () => {
  const t = await passOn();
  // The messenger's clock runs seven minutes ahead of the phone's. The sample tells the client so,
  // as the exchange with the server would.
  const ahead = 7 * 60_000;
  t.zalo.clients
    .at(-1)
    ?.getClockOffset()
    .recordSample(Date.now() + ahead);
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  // The moment of the post as the messenger sees it; the stamps of the replayed messages are given
  // in the same time.
  const postedAtMs = Date.now() + ahead;
  t.app.zalo.probeZaloConnection();
  await pass(20_000);
  const timestampMs = postedAtMs + 10_000;
  // By the phone's own clock the ok of 70 would lie six minutes after the post. With the offset it
  // is one minute before it and answers something else; that of 71, ten seconds after the post, is
  // the one that counts. The oldest message comes from another group.
  t.zalo.replays(
    {msgId: 'oldest', threadId: 'g9', text: 'Chào cả nhà', timestampMs: postedAtMs - 10 * 60_000},
    {msgId: 'old', threadId: 'g1', senderId: '70', text: 'ok', timestampMs: postedAtMs - 60_000},
    {msgId: 'new', threadId: 'g1', senderId: '71', senderName: 'Tuấn', text: 'ok', timestampMs},
  );
  await pass();
  expect([t.callerIds(), t.zalo.sent]).toEqual([['71'], []]); // Who knows what else was said.
  expect(t.phone.spoken[0]).toContain('Tuấn');
});

test('who answered the post itself gets the customer also after a quarter of an hour without a line', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  // Written a minute after the post but read a quarter of an hour later. The quote leaves no doubt
  // which ride is meant, so 71 is served, where a bare ok out of the history only calls the
  // driver.
  const timestampMs = Date.now() + 60_000;
  await pass(15 * 60_000);
  t.zalo.replays({msgId: 'late', threadId: 'g1', senderId: '71', text: 'ok', quote: quote('g1-post'), timestampMs});
  await pass();
  expect(t.read('71')).toHaveLength(1);
});

// A refusal by one group concerns that group, and g3 still gets the ride. The other two errors are
// about the account, so a further request would fail as well and the sending stops after g2.
test.each<[string, Answer, string[], string]>([
  ['a group refuses', nobody('UNKNOWN', 'Nhóm không nhận tin.', 'g2'), ['g1', 'g3'], 'Nhóm không nhận tin.'],
  ['the account is too fast', nobody('RATE_LIMITED', 'Thao tác hơi nhanh'), ['g1'], 'Đã gửi 1/3 nhóm.'],
  ['the login ends', nobody('QR_EXPIRED', 'Phiên đã hết hạn'), ['g1'], 'Đã gửi 1/3 nhóm.'],
])('figures and texts are true when %s', async (_, refusal, reached, toast) => {
  const t = await passOn();
  const reach = t.zalo.answers.forwardMessage;
  t.zalo.answers.forwardMessage = async request => (request.threadIds.includes('g2') ? refusal : reach(request));
  const sending = t.broadcast.handleSendBroadcastToGroups(once);
  // The sending waits between its requests, so time has to move before the promise can be awaited.
  await pass(5000);
  expect(await sending).toMatchObject({ok: true});
  expect(t.posted()).toEqual(reached.length > 1 ? ['g1', 'g2', 'g3'] : ['g1', 'g2']);
  // targetGroupIds ends up with the groups that were reached, not with those that were chosen. An
  // ok in a group without the post would otherwise pass for a claim.
  expect(t.session()?.targetGroupIds).toEqual(reached);
  expect(t.phone.toastTexts()).toEqual([toast]);
});

test('a ride that reaches nobody leaves the one before alone', async () => {
  const t = await passOn();
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  const before = t.session();
  t.zalo.answers.forwardMessage = async () => nobody('UNKNOWN', 'Zalo chưa xác nhận tin đã gửi.');
  const sending = t.broadcast.handleSendBroadcastToGroups(once);
  await pass(5000);
  expect(await sending).toEqual({ok: false, error: 'Zalo chưa xác nhận tin đã gửi.'});
  // toBe and not toEqual: the very same session is kept. Replacing it before the first success
  // would lose the posts that takers still quote, as 71 does below.
  expect(t.session()).toBe(before);
  t.says({senderId: '71', quote: quote('g1-post')});
  await pass();
  expect(t.read('71')).toEqual(['SĐT khách: 0912345678']);
});

test('rides in whose texts the driver has his own number are told apart by their customers', async () => {
  const t = await passOn();
  // The number in this text is the driver's own and stands in the next ride as well. The customers
  // differ only in the handoff text, so that has to be looked at to tell the rides apart.
  t.broadcast.changeDraftText('17h Thanh Xuân đi Nội Bài 250k, gọi em 0900000001');
  t.broadcast.changeHandoffContent('Anh Nam 0912345678');
  t.broadcast.changeAutoAssign(false);
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71', quote: quote('g1-post')});
  t.broadcast.replaceRide('19h Hà Đông đi Nội Bài 250k, gọi em 0900000001');
  t.broadcast.changeHandoffContent('Chị Hoa 0987654321');
  await t.broadcast.handleSendBroadcastToGroups(once);
  // No question about an old customer or a ride that is sent again. Taken by the shared number,
  // the second ride would look like the first.
  expect(t.phone.questions).toEqual([]);
  // The claim of 71 keeps the handoff text of the ride that it was made for, although the composer
  // and the session have moved on to the next customer.
  expect(t.callers()).toMatchObject([{ride: {handoffContent: 'Anh Nam 0912345678'}}]);
});

test('a ride that reaches a group takes the place of the one before', async () => {
  const t = await passOn();
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  await t.broadcast.handleSendBroadcastToGroups(once);
  await pass(10 * 60_000);
  // One request of the first round, then three of the single broadcast. The rounds that were left
  // do not go on beside the new one.
  expect(t.posted()).toEqual(['g1 g2 g3', 'g1', 'g2', 'g3']);
});

// calls is how often the driver is called for 71 and 72, who both quote the first post. Another
// customer, way or hour leaves the first ride free, so both are told. A new price does not: it is
// the same ride, and 73 has it.
test.each([
  ['another customer', '14h Hà Đông đi Nội Bài 250k, khách 0987654321', 2],
  ['the same one, there', '21h Nội Bài – Cầu Giấy 300k, khách 0912345678', 2],
  ['the same one, an hour later', RIDE.replace('14h30', '15h30'), 2],
  ['the same one at another price, who has a driver by now', RIDE.replace('280k', '300k'), 0],
])('who takes a ride after the next post is told to the driver: that was for %s', async (_, next, calls) => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1']});
  t.broadcast.changeDraftText(next);
  await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g2']});
  // 73 takes the second ride before the others speak, which is what makes the last row different
  // from the first three.
  t.says({senderId: '73', threadId: 'g2', quote: quote('g2-post')});
  await pass();
  t.phone.spoken.length = 0;
  for (const senderId of ['71', '72']) t.says({senderId, senderName: 'Tuấn', quote: quote('g1-post')});
  await pass();
  // Neither of them gets a number from the app, even where the first ride is free: once another
  // ride has gone out, giving that one is up to the driver.
  expect([t.phone.spoken, t.read('71'), t.read('72')]).toEqual([
    Array(calls).fill(`Tuấn ${TAKES_RIDE}, bạn giao nhé`),
    [],
    [],
  ]);
});

test('who takes tomorrow’s ride below another one is told to the driver with its day', async () => {
  const t = await passOn();
  t.broadcast.replaceRide('5h sáng mai Cầu Giấy – Nội Bài 280k, khách 0912345678');
  await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1']});
  t.broadcast.replaceRide(RIDE);
  await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g2']});
  t.says({senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')});
  await pass();
  // The hour alone would not do here: the other ride goes out today, and the driver has to hear
  // that this one is for tomorrow.
  expect(t.phone.spoken.at(-1)).toContain('lúc 5 giờ sáng ngày mai, bạn giao nhé');
});

test('who takes a ride is told to the driver where a post of it still stands, and elsewhere means something else', async () => {
  const t = await passOn();
  const takesBack = (threadId: string, msgId: string) =>
    t.zalo.recalls({isSelf: true, senderId: 'driver', threadId, msgId});
  await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1', 'g2']});
  postsAs(t, 'again');
  // g2 now has two posts of the ride, the second under the id “again”. g1 has just the first one.
  await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g2']});
  // Both first posts are taken back. The ride is gone from g1, while in g2 the second post still
  // stands.
  for (const group of ['g1', 'g2']) takesBack(group, `${group}-post`);
  t.says({senderId: '70', threadId: 'g1'});
  t.says({senderId: '70', threadId: 'g1', quote: quote('g1-post')});
  t.says({senderId: '71', threadId: 'g2'});
  // 70 spoke in g1, once with a quote of the deleted post, and is not heard; 71 in g2 is. The
  // status stays completed, because one post can still be answered.
  expect([t.callerIds(), t.session()?.status]).toEqual([['71'], 'completed']);
  // With this the last post is gone. An ok in g2 no longer means the ride, and the session ends as
  // stopped.
  takesBack('g2', 'again');
  t.says({senderId: '72', threadId: 'g2'});
  // 71 had claimed while the post stood and is still known, so the withdrawal is understood and
  // the claim is dropped.
  t.says({senderId: '71', threadId: 'g2', text: 'thôi em không đi nữa'});
  expect([t.callerIds(), t.session()?.status, t.zalo.sent]).toEqual([[], 'stopped', []]);
});

/** The messenger tells who is in the groups. */
const listMembers = ({zalo}: ReturnType<typeof startTestApp>, ...uids: string[]) => {
  // Works on the clients that exist at the time of the call, so it has to follow passOn. The group
  // is ignored: whoever is named counts as a member of each one.
  for (const client of zalo.clients) client.isGroupMember = (_, uid) => ['driver', ...uids].includes(uid);
};

describe('who wants the ride and doesn’t say ok is told to the driver once, with the customer’s text one tap away', () => {
  const own = {
    isMentioningSelf: true,
    mentions: [{uid: 'driver', pos: 0, len: 9, type: 0}],
  } satisfies Partial<ZaloRealtimeMessage>;
  const privately = {threadType: 'USER', threadId: '71'} as const;
  const toPost = {quote: quote('g1-post')};
  const gives = `${TAKES_RIDE}, bạn giao nhé`;
  // The third column is what the driver hears after the name, and a row without it stays silent.
  // “Em nhận” and “để em” take the ride; a higher price or a private “chị ơi” wants an answer
  // first. 75 writes in private as well but is in none of the groups, so that one may be anybody,
  // a customer for example.
  test.each<[string, Partial<ZaloRealtimeMessage>, said?: string]>([
    ['em nhận', toPost, gives],
    ['nhận ạ', toPost, gives],
    ['để em', toPost, gives],
    ['ok a', toPost, gives],
    ['thêm 50 thì e đi', toPost, 'nhắn “thêm 50 thì e đi”, bạn trả lời nhé'],
    ['em nhận cuốc này', {}, gives],
    ['@Chị Thuỷ để e', own, gives],
    ['chị ơi', privately, 'nhắn “chị ơi”, bạn trả lời nhé'],
    ['đón ở https://goo.gl/x1 à', privately, 'nhắn “đón ở đường dẫn à”, bạn trả lời nhé'],
    ['', {...privately, hasVoiceNote: true}, 'nhắn “Tin nhắn thoại”, bạn trả lời nhé'],
    ['còn không chị', toPost],
    ['tắc đường quá', {}],
    ['chị ơi', {...privately, threadId: '75', senderId: '75'}],
  ])('“%s” %o', async (text, where, said) => {
    const t = await passOn();
    await t.broadcast.handleStartRepeatBroadcast(rounds);
    listMembers(t, '71');
    await pass(20_000);
    // The same wish twice, the second time with the polite “ạ” behind it, and it is spoken once.
    // An empty text stays empty, so the voice note does not turn into a written word.
    for (const again of ['', ' ạ']) t.says({senderId: '71', senderName: 'Tuấn', text: text && text + again, ...where});
    await pass();
    expect(t.phone.spoken).toEqual(said ? [`Tuấn ${said}`] : []);
    // Asking for the ride ends nothing: the rounds go on until the driver acts, and the app has
    // not answered anybody.
    expect([t.session()?.status, t.zalo.sent]).toEqual(['running', []]);
    if (!said) return;
    t.broadcast.answerCall('71');
    await pass();
    const {draftText = ''} = t.app.chat.view.getState();
    expect(draftText).toContain('0912345678');
    // The driver sends the prepared text as it is. This message, coming back over the line, is
    // what makes 71 the owner.
    t.says({...toTaker, text: draftText});
    await pass(10 * 60_000);
    // One post in more than ten minutes: the rounds stopped for good with the giving.
    expect([t.posted().length, t.ownerIds(), t.session()?.status]).toEqual([1, ['71'], 'stopped']);
    expect(t.broadcast.state.getState().draftText).toBe('');
  });

  test.each([
    ['watches', 'g1'],
    ['does not watch', 'g2'],
  ])('also by a voice note that nobody could put into words, in a group that he %s', async (_, watched) => {
    const t = await passOn({watched: [watched]});
    t.phone.understands = '';
    await t.broadcast.handleSendBroadcastToGroups(once);
    const note = {text: '', hasVoiceNote: true, voiceUrl: 'https://voice.example/1'};
    t.says({senderId: '71', senderName: 'Tuấn', ...note, ...toPost});
    // Time for the attempt to put the note into words, which yields nothing here. The driver still
    // hears that somebody has sent one, whether the group is watched or not.
    await pass(5000);
    expect(t.phone.spoken).toEqual(['Tuấn nhắn “Tin nhắn thoại”, bạn trả lời nhé']);
  });

  test('and the next one who says ok is served', async () => {
    const t = await passOn();
    await t.broadcast.handleStartRepeatBroadcast(rounds);
    t.says({senderId: '71', text: 'em nhận', ...toPost});
    t.says({senderId: '72', threadId: 'g2', quote: quote('g2-post')});
    await pass();
    // 71 was first but did not say ok, so the app leaves the choice to the driver; 72 says it and
    // is served. With that the ride has an owner, and 71 drops out of the callers.
    expect([t.read('71'), t.read('72'), t.callerIds()]).toEqual([[], ['SĐT khách: 0912345678'], []]);
  });
});

// Each entry of the last column is one run of the loop below. The row with two empty ones checks
// that the news comes again for a second broadcast and not just once per person.
test.each<[string, string, Partial<ZaloRealtimeMessage>[]]>([
  ['a colleague asks for it in private', 'cho em cuốc Cầu Giấy với ạ', [{threadType: 'USER', threadId: '71'}]],
  ['somebody says ok after small talk', 'ok', [{}, {}]],
  ['somebody says ok to what the driver has written to him', 'ok a', [{threadType: 'USER', threadId: '71'}]],
])('the driver reads who may want the ride, and hears nothing: %s', async (_, text, messages) => {
  const t = await passOn();
  listMembers(t, '71');
  t.says({threadType: 'USER', threadId: '71', senderId: '71', text: 'chào chị'});
  const alert = () => t.app.rides.state.getState().recentDmAlert?.text;
  for (const message of messages) {
    await pass(10 * 60_000);
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.app.nav.openTab('pass');
    t.says({senderId: '80', text: 'mưa to thế này'});
    // The driver has written to 71 about something else. An ok of 71 may be the answer to that,
    // which is why it is shown and does not call.
    t.says({...toTaker, text: 'mai cà phê nhé'});
    await pass(20_000);
    expect(alert()).toBeUndefined();
    t.says({senderId: '71', senderName: 'Tuấn', text, ...message});
    await pass();
    expect([alert(), t.phone.toastTexts().at(-1)]).toEqual([text, `Tuấn: ${text}`]);
  }
  // Readable but silent: nobody is among the callers, so nothing waits for a tap, and the app has
  // sent nothing.
  expect([t.phone.spoken, t.callers(), t.zalo.sent]).toEqual([[], [], []]);
});

test('once the driver has given the ride to one of two, the news of the other one is gone', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71', senderName: 'Đức', text: 'em nhận', quote: quote('g1-post')});
  t.broadcast.answerCall('71');
  await pass();
  t.says({senderId: '72', senderName: 'Hoa', quote: quote('g1-post')});
  expect(t.phone.toastTexts().at(-1)).toMatch(/^⚡ Hoa nhận cuốc/);
  // Up to here the ride is promised to 71 but not given, so 72 is still announced. Sending the
  // text settles it, and the last toast is about the one who has the ride instead of the one who
  // wants it.
  t.says({...toTaker, text: t.app.chat.view.getState().draftText});
  expect(t.phone.toastTexts().at(-1)).toBe('✓ Đã giao cuốc cho Đức.');
});

// The columns are the claim, the minutes since the first ride was taken and the number of its
// rounds. That ride stood in the same groups, so a late “em nhận” may be for it even an hour after
// its taker was found.
test.each([
  ['em nhận cuốc Bắc Ninh ạ', 60, 1],
  ['em nhận ạ', 10, 1],
  ['em nhận ạ', 10, 3],
])(
  'who may be late for another ride is asked which one, and gets no number till then: "%s" %i minutes after round %i',
  async (text, minutes, maxRounds) => {
    const t = await passOn();
    t.broadcast.replaceRide('22h Nội Bài về Bắc Ninh 300k, khách 0911000001');
    await t.broadcast.handleStartRepeatBroadcast({...rounds, repeatIntervalSec: 900, maxRounds});
    // Runs until the last round is out instead of waiting a fixed time, as the gaps between rounds
    // vary.
    while (t.posted().length < maxRounds) await pass(1000);
    t.says({senderId: '71', quote: quote('g1-post')});
    await pass(minutes * 60_000);
    t.broadcast.replaceRide('22h30 Nội Bài về Long Biên 200k, khách 0911000002');
    await t.broadcast.handleSendBroadcastToGroups(once);
    listMembers(t, '72');
    // Lets 72 write in private, taps on the answer and gives back what was copied: either the
    // question or the text with the number.
    const ready = async (text: string) => {
      t.says({threadType: 'USER', threadId: '72', senderId: '72', text});
      t.broadcast.answerCall('72');
      await pass();
      return t.phone.copied.at(-1) ?? '';
    };
    const ask = t.broadcast.state.getState().activeSession?.broadcastText;
    // First what the driver writes, then what 72 says. “Alo” names no ride, a “vâng” to “wait a
    // moment” agrees to the waiting, and the last one names the ride that is already gone. None of
    // them may bring out the number.
    for (const [answered, said] of [
      ['', text],
      ['', 'alo chị'],
      ['chờ chị tí', 'vâng ạ'],
      [`Anh nhận cuốc nào ạ?\n${ask}`, 'dạ cuốc Bắc Ninh ạ'],
    ] as const) {
      if (answered) t.says({...toTaker, threadId: '72', text: answered});
      await pass(5000);
      // The question lists just the Long Biên ride. The other one has a taker and is not offered
      // again, although 72 may have meant it.
      expect(await ready(said)).toMatch(/^Anh nhận cuốc nào ạ\?\n.*Long Biên 200k, khách …$/);
    }
    t.says({...toTaker, threadId: '72', text: t.phone.copied.at(-1) ?? ''});
    await pass(5000);
    // “This ride” is an answer to the question, which named one ride, so now the number comes.
    expect(await ready('dạ cuốc này ạ')).toContain('0911000002');
  },
);

test('who asks in private by two messages while the next round goes out is there to be read', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  listMembers(t, '71');
  const reach = t.zalo.answers.forwardMessage;
  // Each request takes five seconds, so both private messages arrive while the ride is being sent
  // again and the old session is about to be replaced.
  t.zalo.answers.forwardMessage = request => pass(5000).then(() => reach(request));
  const sending = t.broadcast.handleSendBroadcastToGroups(once);
  for (const text of ['chị ơi', 'cho em xin số khách']) {
    await pass(1);
    t.says({threadType: 'USER', threadId: '71', senderId: '71', text});
  }
  await sending;
  await pass();
  // One entry for one person, not one for each message, and it survives the change to the new
  // broadcast.
  expect(listTakers(t.broadcast.state.getState()).length).toBe(1);
});

test('who has asked in private while the line was down is there to be read', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  listMembers(t, '71');
  await pass(20_000);
  // Comes out of the history instead of live. Where the messenger names 71 as a member, a private
  // wish counts as one for the ride in this case, too.
  t.zalo.replays({msgId: 'asks', threadType: 'USER', threadId: '71', senderId: '71', text: 'cho em xin số khách'});
  await pass();
  expect(listTakers(t.broadcast.state.getState()).length).toBe(1);
});

test('who takes his ok back before the number has gone out gets none, and the next one does', async () => {
  const t = await passOn();
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  const answerSend = t.zalo.answerSend;
  // Both messages of the app, “ok ib” and the number, now take a second each. That opens a gap in
  // which the claim can be withdrawn.
  t.zalo.answerSend = async request => {
    await new Promise(resolve => setTimeout(resolve, 1000));
    return answerSend(request);
  };
  t.says({msgId: 'claim', senderId: '71', quote: quote('g1-post')});
  await pass(500);
  // Half a second in, “ok ib” is still on its way and the number has not been sent. The app must
  // look at the claim again before it goes on.
  t.zalo.recalls({senderId: '71', msgId: 'claim', threadId: 'g1'});
  await pass(5000);
  t.says({senderId: '72', quote: quote('g1-post')});
  await pass(5000);
  // The withdrawn claim leaves the ride free, so 72 is served by the app as if nobody had asked
  // before.
  expect([t.read('71'), t.read('72')]).toEqual([[], ['SĐT khách: 0912345678']]);
});

test('a taker who takes his ok back is told to the driver', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({msgId: 'claim', senderId: '71', senderName: 'Tuấn'});
  await pass();
  t.zalo.recalls({senderId: '71', msgId: 'claim', threadId: 'g1'});
  expect(t.phone.spoken.at(-1)).toBe('Tuấn đã thu hồi tin nhận cuốc của bạn, bạn hỏi lại nhé');
  // The number is out and cannot be called back. 71 therefore stays the owner until the driver has
  // cleared it up, and the alert leads to that chat.
  expect([t.app.rides.state.getState().recentDmAlert?.threadId, t.ownerIds()]).toEqual(['71', ['71']]);
});

test.each(['before', 'after'])(
  'who takes a ride %s the next one goes out gets its customer from the driver, with a tap',
  async when => {
    const t = await passOn({filters: [noiBaiToCauGiay]});
    t.says({threadId: '1234', senderId: '80', text: 'Nội Bài về Cầu Giấy 350k 10h30, 0912345678'});
    await pass();
    const [card] = t.app.rides.state.getState().cards;
    if (!card) throw new Error('No card');
    await t.app.rides.handleAcceptCard(card);
    t.broadcast.handleOpenCanhMeForward(card);
    t.broadcast.changeAutoAssign(false);
    // Quotes the post in g1. The later ride goes to g2 alone, so both calls mean the first ride,
    // before or after the composer has changed.
    const takeRide = () => t.says({senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')});
    await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1']});
    if (when === 'before') takeRide();
    t.broadcast.replaceRide('14h Hà Đông đi Nội Bài 250k, khách 0987654321');
    await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g2']});
    if (when === 'after') takeRide();
    await pass();
    for (const taker of t.callers()) await t.broadcast.handoffToClaimer(taker);
    const {draftText = ''} = t.app.chat.view.getState();
    expect(draftText).toMatch(/^SĐT khách: 0912345678 /);
    // Opening the prepared text is not giving: 71 waits until the driver has really sent it.
    expect(t.callers()).toHaveLength(1);
    t.says({...toTaker, text: draftText});
    expect(t.callers()).toEqual([]);
    // The card belongs to the first ride and gets its taker's name, although the session is that
    // of the second one, whose status is untouched.
    expect(t.app.rides.state.getState().cards).toMatchObject([{takenByName: 'Tuấn'}]);
    expect(t.session()?.status).toBe('completed');
  },
);

describe('after his own words the driver hears whoever speaks with him of the ride, and the app gives it to nobody', () => {
  const own = {isSelf: true, senderId: 'driver'};
  const toPost = {quote: quote('g1-post')};
  const asks = {senderId: '71', msgId: 'asks', text: 'mấy khách vậy chị?', ...toPost};
  const answer = {...own, text: '2 khách em', quote: quote('asks', '71')};
  const offer = {senderId: '80', msgId: 'offer', text: 'Nội Bài về Cầu Giấy 350k', threadId: 'g1'};
  // The last column lists who must be announced, in order. The driver's own words in the group
  // mean that somebody may have been promised the ride, so even a quoted ok is no longer served by
  // the app.
  test.each<[string, Partial<ZaloRealtimeMessage>[], string[]]>([
    [
      'two who take it, the one after the other',
      [asks, answer, {senderId: '72', ...toPost}, {senderId: '71', ...toPost}],
      ['72', '71'],
    ],
    ['one whom he has turned down', [asks, {...answer, text: 'chị giao rồi em'}, {senderId: '71', ...toPost}], ['71']],
    ['one who quotes nothing any more', [asks, {...own, text: '2 khách'}, {senderId: '71'}], ['71']],
    [
      'one who takes it in words of his own',
      [
        {...own, text: '2 khách'},
        {senderId: '71', text: 'để a chạy', ...toPost},
      ],
      ['71'],
    ],
    [
      'one whom he has asked',
      [{senderId: '71', msgId: 'asks', text: 'còn cuốc không chị'}, answer, {senderId: '71', text: 'ok em'}],
      ['71'],
    ],
    [
      'one who answers what he has told all',
      [
        {...own, msgId: 'more', text: '2 khách nhé'},
        {senderId: '71', text: 'để a chạy', quote: quote('more')},
      ],
      ['71'],
    ],
    [
      'nobody who answers something else that he has written',
      [
        {...own, msgId: 'home', text: 'Tối nay con có về ăn cơm không?'},
        {senderId: '71', text: 'ok', quote: quote('home')},
      ],
      [],
    ],
    ['nobody who talks to others', [answer, {senderId: '71', text: 'ok em', quote: quote('else', '72')}], []],
    [
      'no poster whose offer he takes',
      [
        offer,
        {...own, text: 'em nhận', quote: quote('offer', '80')},
        {...own, text: '2 khách'},
        {senderId: '80', text: 'ok em đi nhé'},
      ],
      [],
    ],
  ])('%s', async (_, talk, told) => {
    const t = await passOn({filters: [noiBaiToCauGiay], watched: ['g1']});
    await t.broadcast.handleSendBroadcastToGroups(once);
    for (const message of talk) {
      // Eleven seconds between the messages, so that each is read after the one before it and a
      // line of the driver can count as the answer to it.
      await pass(11_000);
      t.says(message);
    }
    await pass();
    // The three ways to call the driver for the ride: to give it, to answer or to ask again. Other
    // announcements are left out of the count.
    const calls = t.phone.spoken.filter(text => /, bạn (giao|trả lời|hỏi lại) nhé$/.test(text));
    expect([calls.length, t.zalo.sent]).toEqual([told.length, []]);
    // Callers may include others than those named here; the number of announcements, checked
    // above, keeps the app from calling too often.
    expect(t.callerIds()).toEqual(expect.arrayContaining(told));
    const {threadId, isTaker} = t.app.rides.state.getState().recentDmAlert ?? {};
    expect(isTaker ? threadId : undefined).toBe(told[0]); // Who has only asked is there to be read.
  });

  test('who had asked before stands ready, and once somebody has the ride nobody else calls', async () => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says(asks);
    await pass();
    const words = t.app.rides.state.getState().recentDmAlert?.text;
    expect([t.session()?.claimers, words]).toEqual([[], 'mấy khách vậy chị?']);
    t.says({...own, text: 'anh Tuấn chạy giúp em nhé'});
    for (const senderId of ['72', '73']) t.says({senderId, senderName: `Lái ${senderId}`, ...toPost});
    // 71 has an entry merely for having asked, and stands first. isAsking marks the difference,
    // which keeps 71 out of the callers.
    const [first, second, third] = t.broadcast.state.getState().takers;
    if (!first || !second || !third) throw new Error('Nobody waits');
    const call = () => t.app.rides.state.getState().recentDmAlert?.threadId;
    // The alert has moved from the question of 71 to 72, the first who takes the ride. 73 waits
    // behind and does not push that news away.
    expect([first.isAsking, t.callerIds(), call()]).toEqual([true, ['72', '73'], '72']);

    const {rides} = t.app;
    t.says({...toTaker, threadId: '75', text: 'em tới rồi ạ'});
    t.says({threadType: 'USER', threadId: '75', senderId: '75', text: 'chị xuống ngay'});
    expect(call()).toBe('75'); // A customer who writes meanwhile is seen first.
    rides.handleDismissDmAlert();
    rides.handleOpenDmAlert('72');
    expect([call(), t.session()?.status]).toEqual(['72', 'completed']); // The driver has sent nothing yet.
    t.says({...toTaker, threadId: '72', text: 'Khách 0912345678 nhé'});
    // Once 72 has the number the news is gone, the session is stopped and just one taker is
    // listed.
    expect([listTakers(t.broadcast.state.getState()).length, call(), t.session()?.status]).toEqual([
      1,
      undefined,
      'stopped',
    ]);
    // Uses an entry that was read before the ride was given. It must be checked against the
    // present state: nothing is copied for somebody who comes too late.
    await t.broadcast.handoffToClaimer(third);
    expect(t.phone.copied).toEqual([]);
  });

  test('elsewhere than beside the rides the news itself opens the chat of whoever takes it', async () => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.app.nav.openTab('map');
    t.says({...own, text: '2 khách'});
    t.says({senderId: '71', senderName: 'Tuấn', ...toPost});
    const news = t.phone.toasts.at(-1);
    expect(news).toMatchObject({text: `⚡ Tuấn ${TAKES_RIDE} — bạn giao nhé!`, tone: 'warning'});
    // On the map tab the ride list is out of sight, so the toast itself has to carry the way into
    // the chat, with the number already written there.
    news?.act?.();
    expect(t.app.chat.view.getState()).toMatchObject({
      thread: {threadId: '71'},
      draftText: expect.stringContaining('0912345678'),
    });
  });
});

test('who takes a ride gets its customer with a tap also once the driver is through with the next one', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1']});
  t.broadcast.changeDraftText('14h Hà Đông đi Nội Bài 250k, khách 0987654321');
  await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g2']});
  // Closes the second broadcast, which leaves no active session. The post of the first one still
  // stands in g1, and its ride must be found without a session.
  t.broadcast.onDismissSession();
  t.says({senderId: '71', quote: quote('g1-post')});
  expect(t.callers()).toHaveLength(1);
});

test('the customers of one driver are nothing to the next one on his phone', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1']});
  t.broadcast.changeDraftText('14h Hà Đông đi Nội Bài 250k, khách 0987654321');
  await t.broadcast.handleStartRepeatBroadcast({...rounds, targetGroupIds: ['g2']});
  // Called while the second ride is on its rounds and the first one can still be claimed, so it
  // has to clear both.
  t.broadcast.forgetDriver();
  for (const group of ['g1', 'g2']) t.says({senderId: '71', threadId: group, quote: quote(`${group}-post`)});
  await pass(60_000);
  expect(t.broadcast.state.getState()).toMatchObject({activeSession: null, takers: [], draftText: ''});
  // One request for each ride and no more in the minute after it: the timer of the rounds is gone
  // along with the state.
  expect([t.posted(), t.zalo.sent]).toEqual([['g1', 'g2'], []]);
});

test('who takes a ride long after it went out is told to the driver, unless somebody has it', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  await pass(MAX_BROADCAST_CLAIM_WINDOW_MS + 1000);
  t.says({senderId: '71', quote: quote('g1-post')});
  t.says({senderId: '72', quote: quote('g1-post')});
  await pass();
  // Beyond the window even a quoted ok is not served by the app. Both are kept for the driver, who
  // can judge whether the ride is still free.
  expect([t.callerIds(), t.zalo.sent]).toEqual([['71', '72'], []]);
  t.says({...toTaker, text: 'Khách 0912345678 nhé'});
  t.says({senderId: '72', quote: quote('g1-post')});
  await pass();
  // 72 quotes again, but 71 has the number by now. The late claim is dropped where before the
  // giving it would have called.
  expect(t.callerIds()).toEqual([]);
});

test('who has read a ride can take it also when it was to go out again and reached nobody', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.zalo.answers.forwardMessage = async () => nobody('UNKNOWN', 'Zalo chưa xác nhận tin đã gửi.');
  void t.broadcast.handleStartRepeatBroadcast(rounds);
  await pass(5000);
  t.says({senderId: '71', quote: quote('g1-post')});
  // The attempt that failed must not replace the posts of the first broadcast, or this quote would
  // point to nothing.
  expect(t.callerIds()).toEqual(['71']);
});

test('after a round that reached nobody, those who read an earlier one can still take the ride', async () => {
  const t = await passOn();
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  t.zalo.answers.forwardMessage = async () => nobody('UNKNOWN', 'Zalo chưa xác nhận tin đã gửi.');
  await pass(10 * 60_000);
  // The first round and the one that failed. After a round that reaches nobody the third is not
  // tried.
  expect(t.posted()).toHaveLength(2);
  // completed and not stopped, with one round counted: the ride stands in the groups from the
  // first round, so the bare ok of 71 is still served.
  expect(t.session()).toMatchObject({status: 'completed', roundsSent: 1});
  t.says({senderId: '71'});
  await pass();
  expect(t.read('71')).toHaveLength(1);
});

test('forty groups take ten requests, and a second press none', async () => {
  const t = await passOn();
  const targetGroupIds = Array.from({length: 40}, (_, index) => `g${index}`);
  const first = t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds});
  expect(t.broadcast.state.getState().sending).toEqual({sent: 0, total: 40});
  // The second press gets the promise of the running broadcast, not a new one, even with other
  // groups chosen. Two runs side by side would post the ride twice.
  expect(t.broadcast.handleSendBroadcastToGroups(once)).toBe(first);
  await first;
  expect(t.posted()).toHaveLength(10);
  // Ten requests of four groups each. Joined again they give the forty in their order: none is
  // missing and none comes twice.
  expect(t.posted().join(' ').split(' ')).toEqual(targetGroupIds);
  expect(t.phone.toastTexts()).toEqual(['⚡ Đã bắn cuốc sang 40 nhóm thành công!']);
  expect(t.broadcast.state.getState().sending).toBeNull();
});

test('the next customer', async () => {
  const t = await passOn();
  const {openBroadcastComposer, changeHandoffContent, replaceRide} = t.broadcast;
  const written = () => t.broadcast.state.getState();
  openBroadcastComposer('Nội Bài về Cầu Giấy 300k', {id: '1001', ts: 5});
  changeHandoffContent('Chị Hoa, đón sảnh A');
  // The same ride with a number added. The handoff text belongs to its customer and has to stay.
  replaceRide('Nội Bài về Cầu Giấy 300k, gọi 0987654321');
  expect(written().handoffContent).toBe('Chị Hoa, đón sảnh A');
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71'});
  await pass();
  expect(t.read('71')).toEqual(['Chị Hoa, đón sảnh A']);
  replaceRide('Hà Đông đi Nội Bài 250k');
  // Another ride, and the last one has its taker: its customer's words are spent and must not wait
  // for the next taker.
  expect(written().handoffContent).toBe('');

  changeHandoffContent('Anh Nam 0912345678');
  // Opening another ride clears the handoff text at once, even though it was never sent with a
  // broadcast.
  openBroadcastComposer('Hải Phòng về Hà Nội 900k', {id: '1002', ts: 6});
  expect(written()).toMatchObject({draftText: 'Hải Phòng về Hà Nội 900k', handoffContent: ''});
  expect(t.app.nav.state.getState().activeTab).toBe('pass');
  await t.broadcast.handleSendBroadcastToGroups(once);
  await t.broadcast.handleSendBroadcastToGroups(once);
  const references = t.zalo.asked.flatMap(({request}) => (request as Parameters<Forward>[0]).reference ?? []);
  expect(references).toEqual(Array(2).fill({id: '1002', ts: 6})); // The first group of each broadcast.
});

test('what was to tell of the last customer goes with his ride, however the driver comes to the next one', async () => {
  const t = await passOn();
  const {changeDraftText, changeHandoffContent, replaceRide} = t.broadcast;
  const handoff = () => t.broadcast.state.getState().handoffContent;
  changeHandoffContent('Anh Nam 0912345678');
  await t.broadcast.handleSendBroadcastToGroups(once);
  // Emptying the composer after the broadcast is one way to begin anew. The words for the taker go
  // with the old ride then, and not just when a new text replaces it.
  changeDraftText('');
  expect(handoff()).toBe('');

  changeDraftText(RIDE);
  changeHandoffContent('Anh Nam 0912345678');
  const answer = holdRequests(t.zalo);
  void t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1']});
  // The request is still held, so the ride does not count as sent yet. Once the answer is in, the
  // words must turn out to belong to it and leave the composer.
  replaceRide('Hà Đông đi Nội Bài 250k');
  await answer();
  expect(handoff()).toBe('');
});

// told is what the taker reads, empty where the driver calls the sending off; button is the answer
// to whether it is still the last customer. In the first row the text has a customer of its own,
// so the old words are dropped unasked. At another price it is the same ride, and they stay
// unasked.
test.each([
  ['with a number of its own', '18h Hà Đông đi Giáp Bát 90k, khách 0987654321', 'SĐT khách: 0987654321', 0],
  ['without a number, and the driver looks first', '18h Hà Đông đi Giáp Bát 90k', '', 0],
  ['as the same ride at another price', '17h Thanh Xuân đi Nội Bài 280k', 'Anh Nam 0912345678', 0],
  ['as another way for the same customer', '17h Thanh Xuân đi ga Hà Nội 90k', 'Anh Nam 0912345678', 1],
  ['for another hour on the same way', '19h Thanh Xuân đi Nội Bài 250k', '', 0],
])('a ride written over the last one does not take its customer along: %s', async (_, text, told, button) => {
  const t = await passOn();
  t.broadcast.changeDraftText('17h Thanh Xuân đi Nội Bài 250k');
  t.broadcast.changeHandoffContent('Anh Nam 0912345678');
  await t.broadcast.handleSendBroadcastToGroups(once);
  await pass(5000);
  // Button 1 sends and anything else calls off. Only the question about the customer gets the
  // answer from the table, while others are agreed to.
  t.phone.answerQuestion = ({title}) => (title.startsWith('Vẫn là khách') ? button : 1);
  t.broadcast.changeDraftText(text);
  expect(await t.broadcast.handleSendBroadcastToGroups(once)).toMatchObject({ok: told !== ''});
  if (!told) return;
  t.says({senderId: '71', quote: quote('g1-post')});
  await pass();
  expect(t.read('71')).toEqual([told]);
});

describe('the driver changes the words for a taker once the ride is out', () => {
  // The numbers link words and rides: the first customer's stands in the first ride of this block,
  // the second one's in the next ride. The third is the driver's own, which may stand beside
  // either and tells nothing about the customer.
  const [hoa, nam, own] = ['Chị Hoa 0912000111', 'Anh Nam 0987000222', 'có gì gọi em 0966777888'];
  // How the first ride is left behind before the next one is written: given to 71, given and
  // closed, or still open. What becomes of the changed words must not depend on it where the
  // numbers are clear.
  type Leave = (t: Awaited<ReturnType<typeof passOn>>) => Promise<void>;
  const isGiven: Leave = async t => {
    t.says({senderId: '71', quote: quote('g1-post')});
    await pass();
  };
  const isClosed: Leave = async t => {
    await isGiven(t);
    t.broadcast.onDismissSession();
  };
  const isLeft: Leave = async () => {};

  async function passOnNext(handoff: string, written: string, leave: Leave) {
    const t = await passOn();
    t.broadcast.changeDraftText('14h30 Cầu Giấy đi Nội Bài 250k, khách 0912000111');
    t.broadcast.changeHandoffContent(handoff);
    // Both rides go to the same groups, so each needs its own post id. Otherwise the quote of 72
    // could not be one of the second ride.
    postsAs(t, 'g1-post');
    await t.broadcast.handleSendBroadcastToGroups(once);
    // Changed after the sending: 71 may still be owed the words of the first version, while it is
    // open to which ride the new ones belong.
    t.broadcast.changeHandoffContent(written);
    await leave(t);
    return t;
  }
  async function readNext(t: Awaited<ReturnType<typeof passOn>>) {
    t.broadcast.changeDraftText('16h Hà Đông đi Nội Bài 280k khách 0987000222');
    postsAs(t, 'next');
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '72', quote: quote('next')});
    await pass();
    // Everything that 72 has got from the app. An empty list means that the next ride was not
    // sent, or that its taker got nothing.
    return t.read('72');
  }

  test.each([
    [hoa, `${hoa}, cổng B`, isGiven],
    [hoa, `Đón sớm. ${hoa}, số hai 0912000333`, isGiven],
    [`${hoa}, ${own}`, `${hoa}, cổng B`, isGiven],
    [hoa, `${hoa}, cổng B`, isClosed],
    [hoa, `${hoa}, cổng B`, isLeft],
  ])('"%s", then "%s": they go with their ride', async (handoff, written, leave) => {
    const t = await passOnNext(handoff, written, leave);
    // The words still name the first customer, even with a gate or a second number added, so they
    // are dropped for the next ride. Its taker reads the number out of the text, and no question
    // was needed.
    expect([await readNext(t), t.phone.questions]).toEqual([['SĐT khách: 0987000222'], []]);
  });

  test.each([isGiven, isClosed, isLeft])(
    'those of the next customer stay whole, also with his own number',
    async leave => {
      const t = await passOnNext(`${hoa}, ${own}`, `${nam}, ${own}`, leave);
      // The words now name the customer of the next ride, so they go out whole, including the
      // driver's own number, which also stood beside the first customer.
      expect(await readNext(t)).toEqual([`${nam}, ${own}`]);
      t.broadcast.changeHandoffContent(`${hoa}, ${own}`);
      t.broadcast.onDismissSession();
      // Closing the second ride leaves these words alone: they name another customer than the ride
      // that is closed.
      expect(t.broadcast.state.getState().handoffContent).toBe(`${hoa}, ${own}`);
    },
  );

  test.each([
    [hoa, `${hoa}, chuyến về`],
    [`Khách ở ga, ${own}`, `Đón cổng B, ${own}`],
  ])('"%s", then "%s" beside the next ride: that one keeps them, and he is asked', async (handoff, written) => {
    // handoff is passed twice, so the words are unchanged until the next text stands in the
    // composer. What is written beside that text is meant for it, even with the first customer's
    // number.
    const t = await passOnNext(handoff, handoff, isLeft);
    t.broadcast.changeDraftText('20h Nội Bài về Cầu Giấy 280k');
    t.broadcast.changeHandoffContent(written);
    await isGiven(t);
    // 71 gets the words as they were when the ride went out. The new ones wait for the next taker,
    // and the driver is asked once because they may still be about the first customer.
    expect([t.read('71'), await readNext(t), t.phone.questions.length]).toEqual([[handoff], [written], 1]);
  });

  test.each([
    ['Chị Hoa 0912000112', isGiven], // He has corrected her number.
    ['Chị Hoa 0912000112', isClosed],
    ['Chị Hoa, cổng B', isGiven],
  ])('he is asked whose they are where nothing tells: "%s"', async (written, leave) => {
    const t = await passOnNext(hoa, written, leave);
    t.phone.answerQuestion = () => 0;
    // Button 0 calls the sending off, so there is no post “next” that 72 could have answered.
    expect(await readNext(t)).toEqual([]);
    const message = `Người nhận sẽ đọc: “${written}”`;
    expect(t.phone.questions).toMatchObject([{title: 'Vẫn là khách của cuốc trước?', message}]);
    t.broadcast.changeHandoffContent(nam);
    // Words with the number of the next ride's customer settle it. The count of questions stays at
    // one, so the second attempt went through unasked.
    expect([await readNext(t), t.phone.questions.length]).toEqual([[nam], 1]);
  });
});

const [GIVEN, HIS_TURN] = [['Bắn cuốc thành công'], ['Bạn giao nhé']];
// Two hours, “2 xe” or “xe 1 … xe 2” seek several drivers, and one taker must not get all
// customers. A shared car, “xe ghép”, has several customers for one driver. “Thứ 2” is Monday and
// “1 chiều” one way, so a plain search for figures would be wrong.
test.each([
  ['14h và 16h Hà Đông - Nội Bài 250k/cuốc', '14h 0911000001, 16h 0911000002', HIS_TURN],
  ['14h và 16h Hà Đông - Nội Bài 250k', '14h 0911000001, 16h 0911000002', HIS_TURN],
  ['14h và 16h Hà Đông - Nội Bài 250k', 'Khách 1: chị Hoa 0911000001, khách 2: anh Nam 0911000002', HIS_TURN],
  ['14h, 16h Hà Đông - Nội Bài 250k, khách 0911000001, 0911000002', '', HIS_TURN],
  ['Cần 2 xe 14h Hà Đông - Nội Bài 250k', 'Khách 1 0911000001, khách 2 0911000002', HIS_TURN],
  ['14h Hà Đông - Nội Bài 250k', 'xe 1 khách 0911000001, xe 2 khách 0911000002', HIS_TURN],
  ['14h Hà Đông - Nội Bài 250k', 'Chị Hoa 0911000001, anh Nam 0911000002', GIVEN],
  ['Xe ghép 14h Hà Nội - Nam Định 2 khách 400k', 'Khách 1: Hoa 0911000001, khách 2: Nam 0911000002', GIVEN],
  ['Xe ghép 14h Hà Nội - Nam Định 2 khách 400k', '14h 0911000001 Mỹ Đình, 14h30 0911000002 Hà Đông', GIVEN],
  ['Thứ 2 xe ghép 14h-16h Hà Nội - Nam Định 1 chiều', 'Khách 1: Hoa 0911000001\nkhách 2: Nam 0911000002', GIVEN],
  ['Cần 2 xe 14h Hà Đông - Nội Bài 250k', 'Trưởng đoàn 0911000001', GIVEN],
])('whoever takes "%s" first gets all of its customers, unless several drivers are sought: %s', async (...row) => {
  const [text, handoff, said] = row;
  const t = await passOn();
  t.broadcast.replaceRide(text);
  t.broadcast.changeHandoffContent(handoff);
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')});
  await pass();
  // Where one driver is sought the handoff text goes out in full, with both customers if there are
  // two. In the other rows nothing is sent, and the driver is told to give the ride.
  expect(t.read('71')).toEqual(said === GIVEN ? [handoff] : []);
  expect(t.phone.spoken).toEqual(['Đã có người nhận cuốc Tuấn yêu cầu giao lịch', ...said]);
});

test('of a list of rides nobody gets all customers, and whoever takes one is left to the driver', async () => {
  const t = await passOn();
  const list = '14h Hà Đông đi Nội Bài 250k 0912345678\n15h Cầu Giấy đi Hải Phòng 900k 0987654321';
  t.broadcast.changeDraftText(list);
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  // Two claims on one list: 71 names the 15h ride, 72 gives a bare ok. Both quote the post, so the
  // list is clear and only the ride within it is open for 72.
  t.says({senderId: '71', text: 'ok 15h', quote: quote('g1-post')});
  t.says({senderId: '72', threadId: 'g2', quote: quote('g2-post')});
  await pass();
  expect(t.zalo.sent).toEqual([]);
  const claimers = t.callers();
  expect([t.session()?.status, claimers.map(({claimer}) => claimer.text)]).toEqual(['claimed', ['ok 15h', 'Ok!']]);
  for (const claimer of claimers) t.broadcast.handoffToClaimer(claimer);
  t.says({threadId: '72', threadType: 'USER', senderId: '72', text: 'em đi chuyến 14h ạ'});
  // Skips 71, whose text is ready. 72 has named the 14h ride in private since the first tap, so
  // the same entry now yields that line instead of the question.
  for (const claimer of claimers.slice(1)) t.broadcast.handoffToClaimer(claimer);
  expect(t.phone.copied).toEqual([
    '15h Cầu Giấy đi Hải Phòng 900k 0987654321',
    `Anh nhận cuốc nào ạ?\n${list.replace(/0\d{9}/g, '…')}`,
    '14h Hà Đông đi Nội Bài 250k 0912345678',
  ]);
  t.says({...toTaker, text: 'Khách em 0987654321'});
  await pass();
  // The number in the driver's message tells which line was given. That one leaves the draft, and
  // the 14h ride stays in it to be passed on.
  expect([t.ownerIds(), t.broadcast.state.getState().draftText]).toEqual([['71'], list.split('\n')[0]]);
});

test.each([quote('g1-post'), undefined])('a list goes out no more once somebody says ok below it', async quoted => {
  const t = await passOn();
  t.broadcast.changeDraftText('14h Hà Đông đi Nội Bài 250k\n15h Cầu Giấy đi Hải Phòng 900k');
  t.broadcast.changeAutoAssign(false);
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  t.says({senderId: '71', ...(quoted && {quote: quoted})});
  await pass(10 * 60_000);
  // Automatic giving is off and it is unclear which ride was meant, yet the rounds stop. Otherwise
  // the whole list would be offered again while somebody waits for an answer.
  expect([t.posted().length, t.callerIds()]).toEqual([1, ['71']]);
});

test.each([
  ['Cầu Giấy khách huỷ rồi nhé', 'one', noiBaiToCauGiay],
  ['Cầu Giấy có xe rồi', 'one', noiBaiToCauGiay],
  ['Cầu Giấy có xe rồi', 'both', buildVisualRouteFilter({id: 'any'})],
])(
  'of a list the others can still be taken after "%s", until its poster deletes it: its card is for %s',
  async (text, _, filter) => {
    const t = await passOn({filters: [filter]});
    const list = {threadId: '1234', senderId: '80', msgId: 'offer'};
    const others = '15h Hà Đông đi Hải Phòng 900k 0911000002';
    t.says({...list, text: `10h30 Nội Bài về Cầu Giấy 350k 0911000001\n${others}`});
    await pass();
    // Depending on the filter the post has one card or two, and each of them is opened for passing
    // on. What is left of the list must not depend on how many of its rides have a card.
    for (const card of t.app.rides.state.getState().cards) t.broadcast.handleOpenCanhMeForward(card);
    await t.broadcast.handleStartRepeatBroadcast(rounds);
    t.says({...list, msgId: 'off', text});
    await pass();
    // One ride of two is gone by its place name; the Hải Phòng one can still be taken, so the
    // rounds go on.
    expect(t.session()?.status).toBe('running');
    for (const [senderId, text] of [
      ['71', 'ok Hải Phòng'],
      ['72', 'ok Cầu Giấy'],
    ] as const)
      t.says({senderId, text, quote: quote('g1-post')});
    for (const taker of t.callers()) await t.broadcast.handoffToClaimer(taker);
    // 71 gets the line that is left. 72 asked for the one that is gone and reads the question, in
    // which only the remaining ride stands.
    expect(t.phone.copied).toEqual([others, `Anh nhận cuốc nào ạ?\n${others.replace('0911000002', '…')}`]);
    // Deleting the post takes back everything in it, other than a line that names one ride.
    t.zalo.recalls(list);
    expect(t.session()?.status).toBe('stopped');
  },
);

test.each([
  ['huỷ hết rồi nhé', '10h30 Nội Bài về Cầu Giấy 350k 0911000001\n15h Hà Đông đi Hải Phòng 900k 0911000002'],
  ['hết rồi em', '10h30 Nội Bài về Cầu Giấy 350k 0911000001\n15h Hà Đông đi Hải Phòng 900k 0911000002'],
  ['có xe rồi nhé', '10h30 Nội Bài về Cầu Giấy 350k 0911000001'],
])('by "%s" below its post all is gone, and nobody who waits gets a number: %s', async (text, offer) => {
  const t = await passOn({filters: [noiBaiToCauGiay]});
  const post = {threadId: '1234', senderId: '80', msgId: 'offer'};
  t.says({...post, text: offer});
  await pass();
  for (const card of t.app.rides.state.getState().cards) t.broadcast.handleOpenCanhMeForward(card);
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  t.says({senderId: '71', text: 'em nhận 15h', quote: quote('g1-post')});
  t.says({...post, msgId: 'gone', text, quote: quote('offer', '80')});
  await pass();
  for (const taker of t.callers()) await t.broadcast.handoffToClaimer(taker);
  // 71 is still among the callers, as somebody who should get an answer, but no text is copied:
  // neither a number nor a question about rides that no longer exist.
  expect([t.session()?.status, t.callerIds(), t.phone.copied]).toEqual(['stopped', ['71'], []]);
});

describe('a list goes on until its poster has no ride left', () => {
  const [first, second] = ['10h30 Nội Bài về Cầu Giấy 350k 0911000001', '15h Hà Đông đi Hải Phòng 900k 0911000002'];
  const poster = {threadId: '1234', senderId: '80', senderName: 'Lan'};

  /** Its card shows the first ride alone. */
  async function passOnList(...others: string[]) {
    const t = await passOn({filters: [noiBaiToCauGiay]});
    t.says({...poster, msgId: 'offer', text: [first, ...others].join('\n')});
    await pass();
    for (const card of t.app.rides.state.getState().cards) t.broadcast.handleOpenCanhMeForward(card);
    // Without further lines the second ride is added to the draft alone, so the poster knows
    // nothing of it. With them, draft and post hold the same rides.
    t.broadcast.changeDraftText([first, ...(others.length > 0 ? others : [second])].join('\n'));
    // Ten minutes between rounds, so that a status of running or stopped comes from the talk and
    // not from rounds that have run out.
    await t.broadcast.handleStartRepeatBroadcast({...rounds, repeatIntervalSec: 600});
    return t;
  }

  // The third entry tells what is quoted: the post itself or what the other driver wrote. The same
  // “hết rồi em” means everything below the post, and one ride below a claim for it.
  type Line = [who: 'Lan' | 'Hùng', text: string, quoted?: 'offer' | 'claim'];
  const claims: Line = ['Hùng', 'em nhận 10h30', 'offer'];
  // isLeft tells whether a ride is still to be had. An ok to somebody who named 10h30 gives away
  // that one; a later “15h có xe rồi” then empties the list. If the 10h30 ride is offered again in
  // between, something is left after all.
  test.each<[Line[], isLeft: boolean]>([
    [[claims, ['Lan', 'ok em']], true],
    [[claims, ['Lan', 'ok em', 'claim']], true],
    [[claims, ['Lan', 'ok em', 'offer']], true],
    [[claims, ['Lan', 'khách 0911000001 nhé', 'claim']], true],
    [[claims, ['Lan', 'hết rồi em', 'claim']], true],
    [
      [
        ['Hùng', 'em nhận', 'offer'],
        ['Lan', 'ok em', 'claim'],
      ],
      true,
    ],
    [
      [
        ['Hùng', 'còn không chị', 'offer'],
        ['Lan', 'ok em', 'claim'],
      ],
      true,
    ],
    [
      [
        ['Hùng', 'còn không chị', 'offer'],
        ['Lan', 'hết rồi em', 'claim'],
      ],
      false,
    ],
    [
      [
        ['Hùng', 'ok 10h30', 'offer'],
        ['Lan', 'hết rồi em', 'offer'],
      ],
      false,
    ],
    [[claims, ['Lan', 'ok em', 'claim'], ['Lan', 'xong ạ', 'offer']], false],
    [[claims, ['Lan', 'ok em', 'claim'], ['Lan', '15h có xe rồi']], false],
    [[claims, ['Lan', 'ok em', 'offer'], ['Lan', '15h có xe rồi']], false],
    [
      [
        ['Lan', `${first} xong\n${second}`],
        ['Lan', '15h có xe rồi'],
      ],
      false,
    ],
    [[['Lan', '@Hùng ok em', 'offer']], true],
    [
      [
        claims,
        ['Lan', 'ok em', 'claim'],
        ['Lan', '10h30 bác kia bận rồi, ai đi giúp em', 'offer'],
        ['Lan', '15h có xe rồi'],
      ],
      true,
    ],
    [[['Lan', 'ok', 'offer']], false],
  ])('%o', async (talk, isLeft) => {
    const t = await passOnList(second);
    for (const [who, text, quoted] of talk) {
      await pass(10_000);
      const isPoster = who === 'Lan';
      const message = isPoster ? {...poster, text} : {...poster, senderId: '90', senderName: who, msgId: 'claim', text};
      // The quoted claim carries the words of the first line of the talk. With the default text of
      // quote it would repeat the usual ride instead of what the other driver had asked for.
      const quotes = {offer: quote('offer', '80'), claim: {...quote('claim', '90'), msg: talk[0]?.[1] ?? ''}};
      const mentions = text.startsWith('@') ? [{uid: '90', pos: 0, len: 5, type: 0 as const}] : [];
      t.says({...message, mentions, ...(quoted && {quote: quotes[quoted]})});
    }
    await pass();
    expect(t.session()?.status).toBe(isLeft ? 'running' : 'stopped');
    // The driver must read of it when the list ends, and must not when a ride is left.
    expect(t.phone.toastTexts().some(text => text.endsWith('đã dừng chuyển.'))).toBe(!isLeft);
  });

  test('and the driver is told once whom he has given the one that is called off', async () => {
    const t = await passOnList(second);
    for (const [senderId, senderName, hour, phone] of [
      ['71', 'Tuấn', '10h30', '0911000001'],
      ['72', 'Đức', '15h', '0911000002'],
    ] as const) {
      // Each of the two takes one line of the list and gets the number of its customer, so both
      // rides have an owner before anything is called off.
      t.says({senderId, senderName, text: `em nhận ${hour}`, quote: quote('g1-post')});
      t.says({...toTaker, threadId: senderId, text: phone});
    }
    // Three times the same news in other words. The first names no ride, the others the 15h one,
    // and the one who has it must be announced just once.
    for (const text of ['khách huỷ rồi', '15h khách huỷ rồi ạ', 'khách 15h huỷ nhé'])
      t.says({...poster, text, quote: quote('offer', '80')});
    await pass(DAY_MS);
    // A day later the same list is posted anew. The cancellation then quotes the new post, so it
    // is none for yesterday's rides, and the taker of the 10h30 one is not mentioned.
    t.says({...poster, msgId: 'next day', text: [first, second].join('\n')});
    t.says({...poster, text: 'Cầu Giấy khách huỷ rồi ạ', quote: quote('next day', '80')});
    await pass();
    expect(t.phone.spoken.filter(text => text.includes('đã bị huỷ'))).toEqual([
      'Đức chưa biết cuốc từ Hà Đông đi Hải Phòng lúc 3 giờ chiều đã bị huỷ, bạn báo nhé',
    ]);
  });

  test('also where the driver has put it together himself', async () => {
    const t = await passOnList();
    t.says({...poster, text: 'hết rồi em', quote: quote('offer', '80')});
    await pass();
    // The post held one ride, and that is gone. The other was added by the driver, over whose
    // rides the poster has no say, so the rounds go on.
    expect(t.session()?.status).toBe('running');
  });

  test('but a ride that the driver has from her is his, also at another hour, when she tells others that it is gone', async () => {
    const t = await passOn({filters: [noiBaiToCauGiay]});
    t.says({...poster, msgId: 'offer', text: first});
    await pass();
    for (const card of t.app.rides.state.getState().cards) {
      await t.app.rides.handleAcceptCard(card);
      t.broadcast.handleOpenCanhMeForward(card);
    }
    await t.broadcast.handleStartRepeatBroadcast(rounds);
    // The customer lands at 11h instead of 10h30, and then the ride is gone for the others. The
    // driver accepted it before, so both messages leave it with the driver, also with the new
    // hour.
    for (const text of ['Khách 11h mới hạ nhé', 'hết rồi ae']) t.says({...poster, text, quote: quote('offer', '80')});
    expect(t.session()?.status).toBe('running');
  });

  test('and one that its card does not show ends as well, before the app gives its customer to a second driver', async () => {
    const t = await passOnList(second);
    // Only the second ride is in the draft now, while the card shows the first. The ride must
    // still be traced to the post that it came from.
    t.broadcast.changeDraftText(second);
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({...poster, text: '15h có xe rồi'});
    t.says({senderId: '71', quote: quote('g1-post')});
    await pass();
    // The ride ended before 71 spoke. Served all the same, its customer would have had two
    // drivers.
    expect([t.session()?.status, t.read('71')]).toEqual(['stopped', []]);
  });

  test.each<[string, (t: Awaited<ReturnType<typeof passOn>>) => unknown]>([
    ['at once', () => {}],
    [
      'once the driver passes on the next ride',
      ({broadcast}) => {
        broadcast.replaceRide(RIDE);
        return broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g2']});
      },
    ],
    [
      'once another ride of the list is free again',
      ({says}) => {
        says({...poster, text: '10h30 có xe rồi'});
        says({...poster, text: '10h30 bác kia bận rồi, ai đi giúp em', quote: quote('offer', '80')});
      },
    ],
  ])('and nobody gets the customer of a ride that is gone, be it on a card or not: %s', async (_, happens) => {
    const third = '20h Hà Đông đi Nam Định 500k 0911000003';
    const t = await passOnList(second, third);
    t.says({...poster, text: '15h có xe rồi'});
    await happens(t);
    t.says({senderId: '71', text: 'ok 15h', quote: quote('g1-post')});
    for (const taker of t.callers()) await t.broadcast.handoffToClaimer(taker);
    // 71 asks for the one that is gone, so no number is prepared. The question names the first and
    // the third ride, which also shows that the freed one is on offer again.
    expect(t.phone.copied).toEqual([`Anh nhận cuốc nào ạ?\n${[first, third].join('\n').replace(/09\d+/g, '…')}`]);
  });
});

describe('of several rides that stand in a group', () => {
  // Two lists with different hours, places and numbers. An hour or a place in an answer thus
  // points to one line of the four.
  const [morning, evening] = [
    '5h Times City - Nội Bài 250k 0911000001\n9h Nội Bài - Hà Đông 300k 0911000002',
    '16h Nội Bài về Linh Đàm 280k 0922000001\n21h Nội Bài - Cầu Giấy 270k 0922000002',
  ];
  const ASK = 'Anh nhận cuốc nào ạ?';

  async function passOnAll(...texts: string[]) {
    const t = await passOn();
    for (const [index, text] of texts.entries()) {
      postsAs(t, `post-${index}`);
      t.broadcast.replaceRide(text);
      // All go to g1, ten seconds apart and with ids of their own, so that several posts compete
      // for an answer in one group.
      await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1']});
      await pass(10_000);
    }
    /** What stands ready for the one who has spoken last. */
    async function prepare(senderId: string) {
      await pass();
      // findLast, as the same person can have an entry for more than one ride, and the latest
      // words are the ones under test. Without an entry the result is undefined.
      const taker = t.callers().findLast(({claimer}) => claimer.senderId === senderId);
      if (taker) await t.broadcast.handoffToClaimer(taker);
      return taker && t.phone.copied.at(-1);
    }
    return {...t, prepare};
  }

  test.each([
    ['ok 9h', undefined, '9h Nội Bài - Hà Đông 300k 0911000002'],
    ['nhận 21h', 'post-1', '21h Nội Bài - Cầu Giấy 270k 0922000002'],
    ['ok Linh Đàm', undefined, '16h Nội Bài về Linh Đàm 280k 0922000001'],
    ['chị ơi cho em 5h', 'post-0', '5h Times City - Nội Bài 250k 0911000001'],
    ['ok', 'post-1', `${ASK}\n${evening.replace(/0\d{9}/g, '…')}`],
    ['ok', undefined, `${ASK}\n${evening}\n${morning}`.replace(/0\d{9}/g, '…')],
    ['tắc đường quá', undefined, undefined],
  ])('"%s" below %s gets its customer alone, or the question which', async (text, post, told) => {
    const t = await passOnAll(morning, evening);
    // 70 wants the 16h ride but has not got it, so the question to 71 must still list it.
    t.says({senderId: '70', text: 'ok 16h'});
    t.says({senderId: '71', text, ...(post && {quote: quote(post)})});
    // The hour or place finds the line across both lists, also without a quote. A bare ok that
    // quotes is asked about that list alone, one without a quote about all four rides, the newest
    // list first.
    expect(await t.prepare('71')).toBe(told);
    expect(t.zalo.sent).toEqual([]);
  });

  test('a bare ok takes neither of two by itself, and one that quotes is left to the driver from then on', async () => {
    const t = await passOnAll('10h Hà Đông - Nội Bài 250k 0911000001', '11h Nội Bài - Cầu Giấy 270k 0911000002');
    t.says({senderId: '71'});
    expect(await t.prepare('71')).toContain(ASK);
    t.says({senderId: '72', quote: quote('post-1')});
    await pass();
    // The quote of 72 is clear, but 71 is waiting for one of the two rides. If the app served 72
    // now, it could give away the one that the driver is about to promise.
    expect(t.zalo.sent).toEqual([]);
    t.says({threadId: '71', threadType: 'USER', senderId: '71', text: 'em đi 10h ạ'});
    // Naming the hour in private settles the claim of 71 on the first ride, which is still free.
    expect(await t.prepare('71')).toContain('0911000001');
  });

  test.each([
    ['is asked which, of two that went out together', 1.5, false, []],
    ['gets the last one, which went out much later', 10, false, ['SĐT khách: 0911000002']],
    ['gets the last one where somebody has the other', 1.5, true, ['SĐT khách: 0911000002']],
  ])('who says a bare ok three minutes after the last one %s', async (_, minutesApart, isTaken, read) => {
    const t = await passOnAll('10h Hà Đông - Nội Bài 250k 0911000001');
    if (isTaken) t.says({senderId: '70', quote: quote('post-0')});
    // passOnAll has already waited ten seconds after its post, so they are taken off: for 1.5
    // minutes apart there are 80 seconds left.
    await pass(minutesApart * 60_000 - 10_000);
    postsAs(t, 'post-1');
    t.broadcast.replaceRide('11h Nội Bài - Cầu Giấy 270k 0911000002');
    await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1']});
    await pass(3 * 60_000);
    t.says({senderId: '71'});
    await pass();
    // Rides 1.5 minutes apart are both in the reader's mind, so 71 is asked, unless 70 has the
    // first. After ten minutes a bare ok is taken as one for the last post.
    expect([t.read('71'), t.callerIds()]).toEqual([read, read.length > 0 ? [] : ['71']]);
  });

  test('those with the number of the driver himself are two rides', async () => {
    const own = 'gọi em 0900000001';
    const t = await passOnAll(`12h Cầu Giấy - Nội Bài 250k, ${own}`, `13h Long Biên - Nội Bài 250k, ${own}`);
    t.says({senderId: '71', quote: quote('post-1')});
    t.says({senderId: '72', quote: quote('post-0')});
    await pass();
    // 71 has taken the 13h ride. If the driver's own number made the two one ride, 72 would be too
    // late and not wait here.
    expect(t.callerIds()).toEqual(['72']);
  });

  test('those of one way and hour are two where his number stands beside each customer’s', async () => {
    const t = await passOn();
    for (const [post, customer] of [
      ['post-0', 'Chị Hoa 0912000111'],
      ['post-1', 'Anh Nam 0987000222'],
    ] as const) {
      postsAs(t, post);
      t.broadcast.changeDraftText('14h Hà Đông - Nội Bài 250k');
      // Text, way and hour are equal in both broadcasts; the customer's number in the handoff text
      // is the sole difference. The driver's own number stands in both and must be left out of the
      // comparison.
      t.broadcast.changeHandoffContent(`${customer}, có gì gọi em 0900000001`);
      await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1']});
    }
    t.says({senderId: '71', quote: quote('post-0')});
    t.says({senderId: '72', quote: quote('post-1')});
    await pass();
    // 72 is served with the words of the second ride, and 71 still waits for the first. As one
    // ride, they could not both be right.
    expect([t.callerIds(), t.read('72')]).toEqual([['71'], ['Anh Nam 0987000222, có gì gọi em 0900000001']]);
  });

  test('one that has gone out at a better price is one ride for a bare ok', async () => {
    const t = await passOnAll('10h Hà Đông - Nội Bài 250k 0911000001', '10h Hà Đông - Nội Bài 280k 0911000001');
    t.says({senderId: '71'});
    await pass();
    // The two posts differ in the price alone and are one ride, so there is nothing to ask and the
    // customer goes out at once.
    expect(t.read('71')).toEqual(['SĐT khách: 0911000001']);
  });

  test('the customers of a list may stand in what its takers get to read', async () => {
    const t = await passOn();
    t.broadcast.changeDraftText('9h Đà Nẵng - Hội An 220k\n10h Hội An - Bà Nà 400k');
    t.broadcast.changeHandoffContent('9h anh Tâm 0911000001\n10h chị Lan 0911000002');
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', text: 'ok 10h', quote: quote('g1-post')});
    await pass();
    for (const claimer of t.callers()) await t.broadcast.handoffToClaimer(claimer);
    // The line of the ride and the line of the handoff text are joined by the hour 10h. The first
    // customer must not appear in it.
    expect(t.phone.copied).toEqual(['10h Hội An - Bà Nà 400k\n10h chị Lan 0911000002']);
  });

  test('whoever has taken one at its old price waits no more once somebody has it', async () => {
    const t = await passOnAll('10h Hà Đông - Nội Bài 250k 0911000001', '10h Hà Đông - Nội Bài 280k 0911000001');
    t.says({senderId: '72', quote: quote('post-0')});
    t.says({senderId: '71', quote: quote('post-1')});
    await pass();
    // 72 was first but quoted the old price, and the app left that to the driver. As soon as 71
    // has the ride there is nothing to wait for.
    expect([t.ownerIds(), t.callerIds()]).toEqual([['71'], []]);
  });

  describe('of one that has gone out again at a better price', () => {
    const [old, next] = ['10h Hà Đông - Nội Bài 250k 0911000001', '10h Hà Đông - Nội Bài 280k 0911000001'];

    test('whoever gets it at the old one has it alone, and it leaves the composer', async () => {
      const t = await passOnAll(old);
      t.broadcast.changeDraftText(next);
      await t.broadcast.handleStartRepeatBroadcast({...rounds, targetGroupIds: ['g2']});
      t.says({senderId: '71', quote: quote('post-0')});
      // Preparing the text for 71 already stops the rounds at the new price. That is why ten
      // minutes later there is no second request for g2.
      const text = (await t.prepare('71')) ?? '';
      await pass(10 * 60_000);
      // An ok at the new price while 71 is promised the ride at the old one. Both are one ride, so
      // the app must not serve it a second time.
      t.says({senderId: '72', threadId: 'g2'});
      await pass();
      expect([t.posted(), t.zalo.sent]).toEqual([['g1', 'g2'], []]);
      t.says({...toTaker, text});
      expect(idsOf(listTakers(t.broadcast.state.getState()))).toEqual(['71']);
      expect(t.broadcast.state.getState().draftText).toBe('');
    });

    test('the app gives it to nobody once the driver has spoken where it stands at the old one', async () => {
      const t = await passOnAll(old);
      t.broadcast.changeDraftText(next);
      await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g2']});
      // Spoken in g1, where the old post stands, while the new one is in g2. The driver's word
      // counts for the ride, wherever it is posted.
      t.says({isSelf: true, senderId: 'driver', text: 'anh Tuấn chạy giúp em nhé'});
      t.says({senderId: '72', threadId: 'g2'});
      await pass();
      expect([t.callerIds(), t.zalo.sent]).toEqual([['72'], []]);
    });

    test('who gets its number has it, also where he was to be asked', async () => {
      // Between the two prices stands a different ride, so a bare ok is unclear and 71 is to be
      // asked.
      const t = await passOnAll(old, 'Hà Đông - Long Biên 150k 0911000002', next);
      t.says({senderId: '71'});
      expect(await t.prepare('71')).toContain(ASK);
      t.says({...toTaker, text: 'khách 0911000001'});
      // The number in the driver's message answers what the question would have asked: 71 has that
      // ride and waits no more.
      expect([t.ownerIds(), t.callerIds()]).toEqual([['71'], []]);
    });

    test('the first post can be answered, also where somebody had it and has given it back', async () => {
      const t = await passOnAll(old);
      t.says({senderId: '71', quote: quote('post-0')});
      await pass();
      // Button 1 sends the ride again although 71 has it. That is the driver's word that it is
      // free once more.
      t.phone.answerQuestion = () => 1;
      t.broadcast.replaceRide(next);
      await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g2']});
      t.says({senderId: '72', quote: quote('post-0')});
      // The quote is of the very first post, at the old price. It counts for the new broadcast,
      // but as a call for the driver.
      expect(t.callerIds()).toEqual(['72']);
    });
  });

  test('who wants two of one customer has the one that the driver gives him, and the other one is still free', async () => {
    // The same customer with the same number, four hours apart. The number does not tell these
    // rides from each other, so the hour has to.
    const t = await passOnAll('10h Hà Đông - Nội Bài 250k 0911000001', '14h Hà Đông - Nội Bài 250k 0911000001');
    // The driver's own line keeps the app from serving anybody, so that each claim stays visible
    // among the callers.
    t.says({isSelf: true, senderId: 'driver', text: '2 khách'});
    for (const post of ['post-0', 'post-1']) t.says({senderId: '71', quote: quote(post)});
    await pass();
    const [first] = t.callers();
    if (first) await t.broadcast.handoffToClaimer(first);
    t.says({...toTaker, text: t.phone.copied.at(-1) ?? ''});
    t.says({senderId: '72', quote: quote('post-0')});
    t.says({senderId: '73', quote: quote('post-1')});
    await pass();
    // The prepared text gave 71 the first ride, so 72 is too late for it. 71 still waits for the
    // second, and 73 can ask for it as well.
    expect(t.callerIds()).toEqual(['71', '73']);
  });

  test('the text that the app has written for the taker of one leaves the next one to the app', async () => {
    const t = await passOnAll('10h Hà Đông - Nội Bài 250k 0911000001', '14h Nội Bài - Cầu Giấy 270k 0911000002');
    t.says({senderId: '71', quote: quote('post-0')});
    // The driver sends exactly what the app has prepared. It concerns the first ride alone, so it
    // is no sign that the second was promised in that chat.
    t.says({...toTaker, text: (await t.prepare('71')) ?? ''});
    t.says({threadType: 'USER', threadId: '71', senderId: '71', text: 'vâng chị'});
    t.says({senderId: '72', quote: quote('post-1')});
    await pass();
    // Both the sent text and the “vâng chị” of 71 leave the app in charge of the other ride, and
    // 72 is served without the driver.
    expect(t.read('72')).toEqual(['SĐT khách: 0911000002']);
  });

  test('who takes a second one gets that, and nobody a customer whom somebody else has', async () => {
    const t = await passOnAll(morning);
    const ask = (senderId: string, text: string) => t.says({senderId, text, quote: quote('post-0')});
    ask('71', 'ok 5h');
    t.says({...toTaker, text: (await t.prepare('71')) ?? ''});
    ask('71', 'ok 9h');
    // Already an owner, 71 can claim another line and gets that customer and not the first one
    // again.
    expect(await t.prepare('71')).toBe('9h Nội Bài - Hà Đông 300k 0911000002');
    ask('72', 'ok 5h');
    // The 5h ride is gone, so 72 is asked about what is left of the list, with the number hidden.
    expect(await t.prepare('72')).toBe(`${ASK}\n9h Nội Bài - Hà Đông 300k …`);
  });

  test('who has one of a list still waits for another one when the line tells again of the first number', async () => {
    const t = await passOnAll(morning);
    const given = {...toTaker, msgId: 'given', text: 'khách 0911000001', timestampMs: Date.now()};
    t.says({senderId: '71', text: 'ok 5h', quote: quote('post-0')});
    t.says(given);
    t.says({senderId: '71', text: 'ok 9h', quote: quote('post-0')});
    // The same message with the same id and time, told again by the line. Counted a second time,
    // it might pass for an answer to the newer claim on the 9h ride.
    t.zalo.replays(given);
    // In both lists at once: owner of the 5h ride and waiting for the 9h one.
    expect([t.ownerIds(), t.callerIds()]).toEqual([['71'], ['71']]);
  });

  test('who gets two of a list by one message has both, and none for which only the driver’s own number stands', async () => {
    const t = await passOnAll('16h Hà Đông đi Nội Bài 250k, gọi em 0900000001', morning);
    for (const text of ['ok 5h', 'ok 9h']) t.says({senderId: '71', text, quote: quote('post-1')});
    // Three numbers in one message. Two are customers of the list and give both rides to 71; the
    // third is the driver's own and stands in the text of the 16h ride, which must not count as
    // given by it.
    t.says({...toTaker, text: '5h khách 0911000001, 9h khách 0911000002, có gì gọi em 0900000001'});
    t.says({senderId: '72', text: 'ok 9h', quote: quote('post-1')});
    // No customer of the list is left for 72, neither in a text nor in a question.
    expect(await t.prepare('72')).not.toContain('0911');
    t.says({senderId: '73', quote: quote('post-0')});
    expect(t.callerIds()).toContain('73');
  });

  test('who has taken one of a list still waits when the others go out again', async () => {
    const t = await passOnAll(morning);
    t.says({senderId: '71', text: 'ok 9h', quote: quote('post-0')});
    // The 9h line is unchanged while the other one moves to 5h30. The claim hangs on its line, not
    // on the list as a whole, so it outlives the new broadcast.
    t.broadcast.replaceRide(morning.replace('5h Times City', '5h30 Times City'));
    await t.broadcast.handleSendBroadcastToGroups(once);
    expect(await t.prepare('71')).toBe('9h Nội Bài - Hà Đông 300k 0911000002');
  });

  test('each taker of a list in which the driver has his own number gets his customer', async () => {
    const t = await passOnAll('5h Times City - Nội Bài 250k lh 0900000001\n9h Nội Bài - Hà Đông 300k lh 0900000001');
    t.says({senderId: '71', text: 'ok 5h', quote: quote('post-0')});
    // 71 gets the 5h ride with a customer's number that stands nowhere in the list. The driver's
    // own number in the same message is on both lines and must not give the 9h one away, too.
    t.says({...toTaker, text: 'Khách 0911000001, có gì gọi em 0900000001'});
    t.says({senderId: '72', text: 'ok 9h', quote: quote('post-0')});
    expect(await t.prepare('72')).toBe('9h Nội Bài - Hà Đông 300k lh 0900000001');
  });

  test('those of a list without numbers have a taker each', async () => {
    const t = await passOnAll('5h Times City - Nội Bài 250k\n9h Nội Bài - Hà Đông 300k\nai chạy ib em');
    t.says({senderId: '71', quote: quote('post-0')});
    t.says({senderId: '72', text: 'ok 9h', quote: quote('post-0')});
    await pass();
    // The last line, “ai chạy ib em”, is no ride. Two claims for two rides both wait, and without
    // a number in the list the app has nothing to send.
    expect([t.callers().length, t.zalo.sent]).toEqual([2, []]);
  });
});

test('who quotes the driver means the ride of which he spoke, and one that he has typed himself is none of the app’s', async () => {
  const t = await passOn();
  const own = {isSelf: true, senderId: 'driver'};
  // A ride that the driver types without the app. Its post is known to the app as a message, but
  // no broadcast belongs to it.
  t.says({...own, msgId: 'typed', text: '12h Văn Phú - Phủ Lý 400k bao xe ai đi'});
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71', msgId: 'claim', quote: quote('g1-post')});
  await pass(1000);
  // An “ok ib” to the claim of 71 on the first ride. Whoever quotes this line later speaks of that
  // ride, although another has been sent since.
  t.says({...own, msgId: 'ok-ib', text: 'ok ib', quote: quote('claim', '71')});
  t.broadcast.replaceRide('16h Hà Đông đi Nội Bài 250k, khách 0987654321');
  t.zalo.answers.forwardMessage = async () => ({
    ...nobody('UNKNOWN', ''),
    success: [{threadId: 'g1', msgId: 'next', clientId: ''}],
    fail: [],
  });
  await t.broadcast.handleSendBroadcastToGroups(once);
  await pass(1000);
  t.says({senderId: '72', quote: quote('typed')});
  t.says({senderId: '71', quote: quote('ok-ib')});
  await pass();
  // Neither quote takes the new ride: the one of 72 leads to the typed offer, that of 71 to the
  // ride before. The quote of the new post right after does take it.
  expect(listTakers(t.broadcast.state.getState()).length).toBe(0);
  t.says({senderId: '72', quote: quote('next')});
  await pass();
  expect(t.read('72')).toEqual(['SĐT khách: 0987654321']);
});

test('a ride that somebody has leaves the composer, and goes out again only when the driver means it', async () => {
  const t = await passOn();
  const {changeDraftText, changeHandoffContent, handleSendBroadcastToGroups} = t.broadcast;
  const written = () => t.broadcast.state.getState();
  changeHandoffContent('Anh Nam 0912345678');
  await handleSendBroadcastToGroups(once);
  t.says({senderId: '71', senderName: 'Tuấn'});
  await pass();
  // Given by the app, the ride leaves the composer along with the words for its taker, so that
  // neither is sent again by mistake.
  expect(written()).toMatchObject({draftText: '', handoffContent: ''});

  changeDraftText(`${RIDE} `);
  t.phone.answerQuestion = () => 0;
  // Two buttons pressed before the question is answered. The second must join the first instead of
  // asking again, so both are called off by one answer.
  const [first, second] = [handleSendBroadcastToGroups(once), t.broadcast.handleStartRepeatBroadcast(rounds)];
  expect(await Promise.all([first, second])).toEqual([
    {ok: false, isCalledOff: true},
    {ok: false, isCalledOff: true},
  ]);
  expect(t.phone.questions.map(({title}) => title)).toEqual(['Cuốc này đã giao cho Tuấn. Vẫn bắn lại?']);
  expect(t.posted()).toHaveLength(3);
  // Calling off leaves the session as it was, with its taker.
  expect(t.session()?.claimers).toHaveLength(1);

  // A few characters more do not make it another ride, so the question comes once more. This time
  // the driver means it: two questions in all, and three more requests after the first three.
  changeDraftText(`${RIDE} +1đ`);
  t.phone.answerQuestion = () => 1;
  expect(await handleSendBroadcastToGroups(once)).toMatchObject({ok: true});
  expect([t.phone.questions.length, t.posted().length]).toEqual([2, 6]);
  changeDraftText('Hà Đông đi Nội Bài 250k');
  t.says({senderId: '72', threadId: 'g2'});
  await pass();
  expect(t.read('72')).toHaveLength(1);
  // 72 takes the ride that is out while the composer already holds the next one. Only a draft of
  // the ride that was given may be emptied.
  expect(written().draftText).toBe('Hà Đông đi Nội Bài 250k');
});

test('what tells of a customer is in no storage, and ends with the app', async () => {
  const t = await passOn();
  t.broadcast.changeHandoffContent('Anh Nam 0987654321');
  t.broadcast.changeAutoAssign(false);
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71'});
  await pass(5000);
  // Going to the background is the moment when an app saves what it wants to keep, so the storage
  // is read after it.
  t.phone.runState('background');
  // Each known key is read, not just that of the broadcast: the number could also slip into a chat
  // or the history of rides.
  const stored = Object.values(storageKeys).map(key => t.memory.storage.get(key));
  expect(stored.join()).not.toMatch(/0912345678|0987654321/);
  t.stop();
  // A second app on the same storage, as after a restart. It starts without a session, takers and
  // texts.
  const next = startTestApp({memory: t.memory});
  await pass();
  expect(next.app.broadcast.state.getState()).toMatchObject({
    activeSession: null,
    takers: [],
    draftText: '',
    handoffContent: '',
  });
});

test('dictated words that come once the driver has gone are not written to the next ride', async () => {
  const t = await passOn();
  t.app.nav.openTab('pass');
  t.phone.understands = 'Chị Hoa 0987654321';
  void t.broadcast.toggleDictation('handoff');
  await pass();
  // The second press ends the recording; the words are still being worked out when the driver
  // leaves the tab and opens another ride.
  void t.broadcast.toggleDictation('handoff');
  expect(t.broadcast.state.getState().dictation).toMatchObject({target: 'handoff', phase: 'transcribing'});
  t.app.nav.openTab('canh-me');
  t.broadcast.openBroadcastComposer('Hà Đông đi Nội Bài 250k');
  await pass(5000);
  // The dictation was for the customer of the ride before. Written now, the name and number would
  // go to the wrong taker.
  expect(t.broadcast.state.getState()).toMatchObject({dictation: null, handoffContent: ''});

  // The same dictation without leaving in between, to show that the words do arrive otherwise.
  // Only the first letter stays a capital, as a sentence would have it.
  void t.broadcast.toggleDictation('handoff');
  await pass();
  void t.broadcast.toggleDictation('handoff');
  await pass(5000);
  expect(t.broadcast.state.getState().handoffContent).toBe('Chị hoa 0987654321');
});

test('a ride that comes while the driver dictates is read aloud when he is through', async () => {
  const t = await passOn({filters: [noiBaiToCauGiay]});
  t.app.nav.openTab('pass');
  t.phone.understands = 'Giá ba trăm';
  void t.broadcast.toggleDictation('ride');
  await pass();
  t.says({threadId: '1234', text: 'Nội Bài về Cầu Giấy 350k đón 8h30'});
  await pass(5000);
  // The card is there at once, but nothing is spoken: the phone's voice would end up in the
  // recording.
  expect([t.app.rides.state.getState().cards.length, t.phone.spoken]).toEqual([1, []]);
  void t.broadcast.toggleDictation('ride');
  await pass(1000);
  expect(t.phone.spoken).toEqual([expect.stringContaining('350 nghìn')]);
});

test('the next ride is spoken in the place of one that has gone out, and a new price behind it', async () => {
  const t = await passOn();
  const draft = () => t.broadcast.state.getState().draftText;
  async function speak(words: string) {
    t.phone.understands = words;
    // Two presses are one dictation, the first to begin and the second to end it. The loop keeps
    // both in the same order with time in between.
    for (let press = 0; press < 2; press++) {
      void t.broadcast.toggleDictation('ride');
      await pass();
    }
  }
  t.app.nav.openTab('pass');
  await t.broadcast.handleSendBroadcastToGroups(once);
  await speak('GIÁ BA TRĂM');
  // Spoken words without a way are an addition, so the price goes behind the ride that is out, in
  // small letters.
  expect(draft()).toBe(`${RIDE} giá ba trăm`);
  await t.broadcast.handleSendBroadcastToGroups(once);
  await speak('TÁM GIỜ TỐI HÀ ĐÔNG ĐI HẢI PHÒNG CHÍN TRĂM');
  // A way and an hour make a whole ride. It replaces the text that has just been sent instead of
  // growing behind it.
  expect(draft()).toBe('Tám giờ tối hà đông đi hải phòng chín trăm');
});

test('a driver who closes the broadcast during "ok ib" gives nobody the number', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  const answerSend = t.zalo.answerSend;
  t.zalo.answerSend = async request => {
    await new Promise(resolve => setTimeout(resolve, 2000));
    return answerSend(request);
  };
  t.says({senderId: '71'});
  await pass(1000);
  // Falls into the two seconds of “ok ib”, before the number. Closing means that the driver is
  // through with the ride, and the rest of the answer must not follow.
  t.broadcast.onDismissSession();
  // The same ride goes out anew at once. The interrupted claim must not slip into the new session
  // just because the text is equal.
  await t.broadcast.handleSendBroadcastToGroups(once);
  await pass(10_000);
  expect(t.read('71')).toEqual([]);
  expect(t.broadcast.state.getState()).toMatchObject({takers: [], activeSession: {claimers: []}});
});

test.each([
  ['the line tells of the message', true, '✓ Bắn cuốc thành công — đã giao lịch cho Tuấn!'],
  ['it does not', false, 'Chưa rõ Tuấn đã nhận tin riêng chưa — hãy xem tin riêng trước khi giao lại.'],
])(
  'where only the confirmation of the number was lost, the driver hears what is known: %s',
  async (_, isHeard, news) => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    const answerSend = t.zalo.answerSend;
    t.zalo.answerSend = async request => {
      // The public “ok ib” goes through as usual; only the private message stays without a
      // confirmation.
      if (request.threadType === 'GROUP') return answerSend(request);
      // The line reports the message as sent by the driver, before the request itself ends in
      // doubt. That is proof enough to call the ride given.
      if (isHeard) t.says({...toTaker, text: request.message});
      // mayHaveArrived tells this from a plain refusal. Without the echo the app neither claims
      // success nor asks the driver to send again, but to look first.
      return {...NOT_CONFIRMED, mayHaveArrived: true};
    };
    t.says({senderId: '71', senderName: 'Tuấn'});
    await pass(2000);
    expect(t.phone.toastTexts().at(-1)).toBe(news);
  },
);

/**
 * Used by a test above it, which is fine: tests run once the whole module has been evaluated.
 */
const NOT_CONFIRMED = {ok: false, errorKind: 'UNKNOWN', error: '', userMessageVi: '', latencyMs: 40} as const;

test('where the messenger refuses the number, the driver hears that it is his turn', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  const answerSend = t.zalo.answerSend;
  // The same failure without mayHaveArrived, so the number surely did not go out. The claim turns
  // into a call for the driver instead of being lost.
  t.zalo.answerSend = async request => (request.threadType === 'GROUP' ? answerSend(request) : NOT_CONFIRMED);
  t.says({senderId: '71', senderName: 'Tuấn'});
  await pass();
  expect(t.phone.spoken.at(-1)).toMatch(/^Chưa gửi tin riêng tự động tới Tuấn/);
  expect([t.callerIds(), t.app.rides.state.getState().recentDmAlert?.threadId]).toEqual([['71'], '71']);
});

test.each([true, false])('who wants the ride while another one gets it is told only if that fails: %s', async fails => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  const answerSend = t.zalo.answerSend;
  t.zalo.answerSend = async request => {
    await new Promise(resolve => setTimeout(resolve, 1000));
    // In one case the private message fails, in the other it goes through. “ok ib” takes its
    // second in both, so 72 speaks while the outcome for 71 is open.
    return fails && request.threadType === 'USER' ? NOT_CONFIRMED : answerSend(request);
  };
  t.says({senderId: '71', quote: quote('g1-post')});
  await pass(500);
  t.says({senderId: '72', quote: quote('g1-post')});
  await pass(5000);
  t.says({senderId: '73', text: 'em nhận', threadId: 'g2', quote: quote('g2-post')});
  await pass();
  // After a failure all three wait, including 72, whose claim had to be kept silently until then.
  // After a success 71 has the ride and nobody waits.
  expect([t.callerIds(), t.ownerIds()]).toEqual(fails ? [['71', '72', '73'], []] : [[], ['71']]);
  expect(t.phone.spoken.filter(text => text.endsWith('bạn giao nhé'))).toHaveLength(fails ? 2 : 0);
});

test('whom the driver wants to give the ride while the app gives it to another one gets no number', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71', text: 'em nhận', quote: quote('g1-post')});
  const answerSend = t.zalo.answerSend;
  t.zalo.answerSend = request => pass(1000).then(() => answerSend(request));
  t.says({senderId: '72', quote: quote('g1-post')});
  // 71 still stands among the callers when the driver taps, but the app is already giving the ride
  // to 72. Two people with one customer would be the result of going on.
  t.broadcast.answerCall('71');
  await pass(5000);
  // Neither a draft nor the clipboard holds the number: the tap led to no text at all.
  expect([t.ownerIds(), t.app.chat.view.getState().draftText, t.phone.copied]).toEqual([['72'], '', []]);
});

test('who takes a ride of which the app has nothing to tell him waits for the driver, who is called', async () => {
  const t = await passOn();
  t.broadcast.replaceRide('14h30 Cầu Giấy – Nội Bài 280k');
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')});
  await pass();
  // The toast announces the claim and the “ok ib”, but there is no number in the ride to follow
  // it. The alert makes sure that the driver takes over from here.
  expect(t.phone.toastTexts().at(-1)).toMatch(/đang trả lời “ok ib”!$/);
  expect(t.app.rides.state.getState().recentDmAlert).toMatchObject({threadId: '71', text: TAKES_RIDE});
});

test('whom nobody can write to gets the ride by the clipboard', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  // The id zw_Ba is one to which no private message can go, so a copied text is the sole way to
  // hand over the ride.
  t.says({senderId: 'zw_Ba', text: 'em nhận', quote: quote('g1-post')});
  // The same tap twice. When copying fails nobody has the text, so the ride stays open; when it
  // works, the copying itself counts as giving, as no sent message can prove it.
  for (const canCopy of [false, true]) {
    t.phone.canCopy = canCopy;
    for (const taker of t.callers()) await t.broadcast.handoffToClaimer(taker);
    expect(t.ownerIds()).toEqual(canCopy ? ['zw_Ba'] : []);
  }
});

test('by hand the driver gives the ride in their own chat', async () => {
  const t = await passOn();
  t.broadcast.changeAutoAssign(false);
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  t.says({senderId: '71', senderName: 'Tuấn'});
  await pass();
  // With automatic giving off the claim is still answered in the group, but the number is left to
  // the driver.
  expect(t.zalo.sent.map(({message}) => message)).toEqual(['ok ib']);
  const [taker] = t.callers();
  if (!taker) throw new Error('Nobody has claimed the ride');
  const text = 'SĐT khách: 0912345678 — anh chạy giúp em cuốc này nhé!';

  // The text also goes into the composer of the chat, so the driver can give the ride even where
  // the clipboard does not work.
  t.phone.canCopy = false;
  await t.broadcast.handoffToClaimer(taker);
  expect(t.app.chat.view.getState().thread).toMatchObject({threadId: '71', threadType: 'USER'});
  expect(t.app.chat.composer.state.getState().composerText).toBe(text);
  expect(t.session()?.status).toBe('claimed');
  t.says({...toTaker, text: 'Chào anh'});
  // A greeting in the same chat gives nothing away. Only a message with the customer makes 71 the
  // owner, and that ends the rounds.
  expect(t.ownerIds()).toEqual([]);
  t.says({...toTaker, text});
  expect([t.ownerIds(), t.session()?.status]).toEqual([['71'], 'stopped']);
});

/** Its ride stands in the composer. */
async function openCard(text = 'Nội Bài về Cầu Giấy 350k, 0912345678') {
  const t = await passOn({filters: [noiBaiToCauGiay]});
  t.says({threadId: '1234', senderId: '80', msgId: 'offer', text});
  await pass();
  const [card] = t.app.rides.state.getState().cards;
  if (!card) throw new Error('No card');
  // Links the composer to the card. Later tests rely on that link when the card is cancelled,
  // deleted or given to somebody.
  t.broadcast.handleOpenCanhMeForward(card);
  return {...t, card};
}

test('the next rides that he writes over the one of a card are none of that card’s', async () => {
  const t = await openCard();
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.broadcast.onDismissSession();
  // The card's ride is off. If the next rides still carried its id, the driver would be warned
  // about them, too.
  t.app.rides.markRide(t.card.id, {cancelled: true});
  for (const text of ['Hà Đông đi Nội Bài 250k', 'Long Biên đi Nội Bài 230k']) {
    t.broadcast.changeDraftText(text);
    await t.broadcast.handleSendBroadcastToGroups(once);
  }
  // An empty cardId after a ride with another way: the link to the card is cut when the text no
  // longer is that ride.
  expect([t.phone.questions, t.session()?.cardId]).toEqual([[], '']);
});

test.each(['open', 'closed'])('at a better fare it stays the ride of its card, its broadcast being %s', async how => {
  const t = await openCard('Nội Bài về Cầu Giấy 350k');
  await t.broadcast.handleSendBroadcastToGroups(once);
  if (how === 'closed') t.broadcast.onDismissSession();
  t.broadcast.changeDraftText('Nội Bài về Cầu Giấy 380k');
  await t.broadcast.handleSendBroadcastToGroups(once);
  // Another fare is no other ride, so the link stays, even with the session closed. Later news
  // about the card, as that it is called off, thus still reaches the ride.
  expect(t.session()).toMatchObject({originalText: 'Nội Bài về Cầu Giấy 380k', cardId: t.card.id});
});

test('a ride that was called off meanwhile goes out only when the driver means it, and takes no other one along', async () => {
  const t = await openCard();
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.broadcast.changeDraftText('Hà Đông đi Nội Bài 250k');
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  t.app.rides.markRide(t.card.id, {cancelled: true});
  // The composer once held the card's ride, but the one on its rounds now is another. The
  // cancellation must not stop that one.
  expect(t.session()?.status).toBe('running');

  t.broadcast.handleOpenCanhMeForward(t.card);
  t.phone.answerQuestion = () => 0;
  // The first button calls the sending off. The result tells that apart from a failure, so no
  // error has to be shown.
  expect(await t.broadcast.handleSendBroadcastToGroups(once)).toEqual({ok: false, isCalledOff: true});
  expect(t.phone.questions.at(-1)?.title).toBe('Cuốc này đã bị huỷ. Vẫn bắn?');
});

/**
 * Follows the number in a prepared text; with words of the driver's own in front the text goes
 * without it.
 */
const REQUEST = ' — anh chạy giúp em cuốc này nhé!';
/**
 * The whole prepared text where the app knows no number for the customer. Tests use it to show
 * that a number was not taken for the customer's.
 */
const CHOSEN = 'Em chốt cuốc cho anh nhé, anh liên hệ khách giúp em ạ!';

/** He sends what stands in the composer. The words for its taker. */
async function readReady(t: Awaited<ReturnType<typeof passOn>>) {
  // Switched off before the sending, so that the number does not go out by itself and the text for
  // the taker can be read in the chat.
  t.broadcast.changeAutoAssign(false);
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71', quote: quote('g1-post')});
  await pass();
  for (const taker of t.callers()) await t.broadcast.handoffToClaimer(taker);
  return t.app.chat.composer.state.getState().composerText;
}

describe('a ride that he has taken in the evening', () => {
  const filters = [buildVisualRouteFilter({id: 'any', name: 'Mọi tuyến'})];
  const toHim = {senderId: '80', threadId: '80', threadType: 'USER'} as const;

  /** He passes it on so many hours later. */
  async function takeRide(text: string, said: string, hours: number) {
    const t = await passOn({filters});
    // Moves the clock into the evening, so that “mai” and the twelve hours later of the tables
    // fall on different days.
    await pass(12.5 * 3_600_000);
    t.says({threadId: '1234', senderId: '80', text});
    await pass();
    const {rides} = t.app;
    // Takes the first card alone; a post with several rides may have more.
    for (const card of rides.state.getState().cards.slice(0, 1)) await rides.handleAcceptCard(card);
    await pass(60_000);
    if (said) t.says({...toHim, text: said});
    await pass(hours * 3_600_000);
    // Opens what the driver still has, after the hours have passed. The text that lands in the
    // composer is already brought up to date by what the poster has said since.
    for (const card of rides.activeAcceptedRides()) t.broadcast.handleOpenCanhMeForward(card);
    return t;
  }

  const LIST = 'Mai:\n9h Nội Bài về Cầu Giấy 350k\n10h Hà Đông đi Nội Bài 250k';
  // The last two columns are the text that went out and the questions asked. Twelve hours later it
  // is the next morning, and “mai” would send the taker a day too late. A weekday or a bare hour
  // stays true. A new hour from the poster is written into the text, in a list just into the line
  // that is meant.
  test.each([
    ['Mai 9h Nội Bài về Cầu Giấy 350k', '', 12, '', ['Khách đi: 09:00 hôm nay\nTin ghi: 09:00 mai']],
    ['Mai Nội Bài về Cầu Giấy 350k', '', 12, '', ['Khách đi: hôm nay\nTin ghi: Ngày mai']],
    ['Mai 9h Nội Bài về Cầu Giấy 350k', '', 1, 'Mai 9h Nội Bài về Cầu Giấy 350k', []],
    ['9h sáng Nội Bài về Cầu Giấy 350k', '', 12, '9h sáng Nội Bài về Cầu Giấy 350k', []],
    ['Thứ 3 9h Nội Bài về Cầu Giấy 350k', '', 12, 'Thứ 3 9h Nội Bài về Cầu Giấy 350k', []],
    ['Mai 9h Nội Bài về Cầu Giấy 350k', 'khách dời sang 11h nhé em', 1, 'Mai 11h Nội Bài về Cầu Giấy 350k', []],
    [LIST, 'khách Cầu Giấy dời sang 11h nhé em', 1, 'Mai: 11h Nội Bài về Cầu Giấy 350k', []],
  ])('tells its day and hour: "%s", then "%s", passed on %i hours later', async (text, said, hours, posted, asked) => {
    const t = await takeRide(text, said, hours);
    t.broadcast.changeHandoffContent('Chị Hoa 0912345678');
    // Each question is answered with the first button, so a row with a question has posted
    // nothing.
    t.phone.answerQuestion = () => 0;
    await t.broadcast.handleSendBroadcastToGroups(once);
    expect([t.session()?.broadcastText ?? '', t.phone.questions.map(({message}) => message)]).toEqual([posted, asked]);
  });

  test.each([
    [12, '09:00 hôm nay'],
    [1, '09:00 mai'],
  ])('is not told as one of the evening: %i hours later it leaves at %s', async (hours, leaves) => {
    const t = await takeRide('9h sáng Nội Bài về Cầu Giấy 350k, khách 0912345678', '', hours);
    t.broadcast.changeDraftText('Tối nay 9h Nội Bài về Cầu Giấy 350k, khách 0912345678');
    await t.broadcast.handleSendBroadcastToGroups(once);
    // “Tối nay 9h” means 21:00 today, while the accepted ride leaves at nine in the morning. The
    // message sets both side by side, and the day in it depends on when the ride is passed on.
    expect(t.phone.questions).toMatchObject([{message: `Khách đi: ${leaves}\nTin ghi: 21:00 hôm nay`}]);
  });

  test.each([
    [false, ['Tin ghi sai giờ đón?']],
    [true, ['Cuốc này đã giao cho Tuấn. Vẫn bắn lại?', 'Tin ghi sai giờ đón?']],
  ])('and goes out again in the morning still leaves at its own hour; given meanwhile: %s', async (isGiven, asked) => {
    const t = await passOn();
    await pass(12 * 3_600_000);
    const send = async (fare = '350k') => {
      t.broadcast.changeDraftText(`Mai 9h Nội Bài về Cầu Giấy ${fare}, khách 0912345678`);
      await t.broadcast.handleSendBroadcastToGroups(once);
    };
    await send();
    await pass(60_000);
    // Sent twice in the evening at the same price, which is in order: “mai” is still right, so no
    // question comes.
    await send();
    if (isGiven) t.says({senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')});
    await pass(11 * 3_600_000);
    expect(t.phone.questions).toEqual([]);
    // In the morning, with a new fare. The ride must be recognized by the evening's reading of
    // “mai”; by today's reading it would be a ride of the next day and slip through unasked.
    await send('400k');
    // Where 71 has the ride, the question about sending it again comes before the one about the
    // hour.
    expect(t.phone.questions.map(({title}) => title)).toEqual(asked);
    expect(t.phone.questions.at(-1)?.message).toBe('Khách đi: 09:00 hôm nay\nTin ghi: 09:00 mai');
  });

  test('is given back by its hour, and the other one that its taker has stays his', async () => {
    const t = await passOn();
    for (const [index, text] of [
      '14h Hà Đông đi Nội Bài 250k 0911000001',
      '18h Cầu Giấy đi Nội Bài 230k 0911000002',
    ].entries()) {
      postsAs(t, `post-${index}`);
      t.broadcast.replaceRide(text);
      await t.broadcast.handleSendBroadcastToGroups({...once, targetGroupIds: ['g1']});
      t.says({senderId: '71', quote: quote(`post-${index}`)});
      await pass(5 * 60_000);
    }
    // Names the 18h ride in a private chat in which both were given. The hour decides, and the 14h
    // ride stays with 71.
    t.says({senderId: '71', threadId: '71', threadType: 'USER', text: 'cuốc 18h em không đi được, a giao ng khác nhé'});
    const {takers} = t.broadcast.state.getState();
    expect(takers.map(({ride}) => ride.originalText.slice(0, 3))).toEqual(['14h']);
  });

  test('is to be told to its taker when its customer leaves later', async () => {
    const t = await takeRide('Mai 9h Nội Bài về Cầu Giấy 350k, khách 0912345678', '', 0);
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')});
    await pass();
    t.says({...toHim, text: 'khách dời sang 11h nhé em'});
    // The new hour came to the driver after the ride had been given, so 71 cannot know it. The
    // sentence holds both hours, for the driver to pass on.
    expect(t.phone.spoken.at(-1)).toMatch(
      /^Tuấn chưa biết cuốc .* lúc 9 giờ sáng ngày mai dời sang lúc 11 giờ trưa ngày mai, bạn báo nhé$/,
    );
  });

  const RIDE_OUT = 'Nội Bài về Cầu Giấy 350k';
  // The number that came in private is put in where it fits: alone, or behind words without a
  // number. It stays out beside another customer's number, for a ride on another way and for a
  // list, where it would be open whose it is.
  test.each([
    ['alone', RIDE_OUT, '', `SĐT khách: 0911000001${REQUEST}`],
    ['behind what he has written', RIDE_OUT, 'Chị Hoa, sảnh A', 'Chị Hoa, sảnh A\nSĐT khách: 0911000001'],
    ['but not beside another one', RIDE_OUT, 'Chị Hoa 0912345678', 'Chị Hoa 0912345678'],
    ['but not for another ride', '10h Hà Đông đi Nội Bài 250k', 'Anh Nam', 'Anh Nam'],
    ['but not for one of several', `${RIDE_OUT}\n10h Hà Đông đi Nội Bài 250k`, '', 'Anh nhận cuốc nào ạ?'],
  ])('has the number that came in private in the text for its taker, %s', async (_, text, handoff, ready) => {
    // The number in the post is that of its poster, “gọi em”. The one that follows in private is
    // the customer's and has to win.
    const t = await takeRide(`${RIDE_OUT}, gọi em 0988000000`, 'khách 0911000001 nhé em', 0);
    t.broadcast.changeDraftText(text);
    t.broadcast.changeHandoffContent(handoff);
    t.broadcast.changeAutoAssign(false);
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', quote: quote('g1-post')});
    await pass();
    // Even with a number at hand the app does not send it by itself here, and the driver sees it
    // in the prepared text first.
    expect(t.read('71')).toEqual([]);
    for (const taker of t.callers()) await t.broadcast.handoffToClaimer(taker);
    // Cuts off whatever follows a question, so that the row for a list can compare the question
    // alone. Texts without a question mark followed by a line break stay whole.
    expect(t.app.chat.composer.state.getState().composerText.replace(/(\?)\n.*/s, '$1')).toBe(ready);
  });

  // “LH” marks whom to contact. As long as nothing better is known that number is given as the
  // customer's; once another one came in private, the driver gets the text to look at, unless
  // words with a number of their own are there.
  test.each([
    ['ok em, chị hoa 0912000111', '', `SĐT khách: 0912000111${REQUEST}`, []],
    ['ok em, chị hoa 0912000111', 'Chị Hoa, sảnh A', 'Chị Hoa, sảnh A\nSĐT khách: 0912000111', []],
    ['ok em, chị hoa 0912000111', 'Anh Nam 0987000222', '', ['Anh Nam 0987000222']],
    ['ok em', '', '', ['SĐT khách: 0909000999']],
  ])('has its poster’s own number: "%s", and he writes "%s" for its taker', async (said, handoff, ready, read) => {
    const t = await takeRide('Nội Bài về Cầu Giấy 350k 22h30 LH 0909000999', said, 0);
    t.broadcast.changeHandoffContent(handoff);
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')});
    await pass();
    // A prepared text and an automatic message exclude each other: where ready is filled nothing
    // was sent and the driver is called, otherwise the app has done it.
    expect([t.read('71'), t.phone.spoken.at(-1)]).toEqual([read, ready ? 'Bạn giao nhé' : 'Bắn cuốc thành công']);
    for (const taker of t.callers()) await t.broadcast.handoffToClaimer(taker);
    expect(t.app.chat.composer.state.getState().composerText).toBe(ready);
  });

  // Numbers of a mechanic, of an offer for tomorrow, of yesterday's customer and for 23h instead
  // of 22h are all rejected. In these rows the taker gets the text without a number.
  test.each([
    ['khách 0911000001 nhé em', 0, `SĐT khách: 0911000001${REQUEST}`],
    ['khách 0911000001 nhé em', 24, CHOSEN], // The next day it is another customer.
    ['xe thủng lốp thì gọi thợ 0911000001 nhé', 0, CHOSEN],
    ['mai 6h có khách Mỹ Đình 0911000001 em chạy không', 0, CHOSEN],
    ['khách hôm qua 0911000001 quên ví trên xe em', 0, CHOSEN],
    ['khách 23h 0911000001 nhé', 0, CHOSEN],
  ])('has only the number of its own customer there: "%s", %i hours before', async (said, hours, ready) => {
    const t = await takeRide('22h Nội Bài về Cầu Giấy 350k', said, hours);
    // Replaced by its own first text, so the ride has to be recognized by its words alone and the
    // private number still has to be found for it.
    t.broadcast.replaceRide('22h Nội Bài về Cầu Giấy 350k');
    expect(await readReady(t)).toBe(ready);
  });

  test('goes out with a number that its poster has corrected since: the app gives it to nobody, and the new one stands ready', async () => {
    const t = await takeRide(
      '22h Nội Bài về Cầu Giấy 350k, khách 0912345678',
      'nhầm số em ơi, số khách là 0911000001',
      0,
    );
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', quote: quote('g1-post')});
    await pass();
    // The ride went out with the old number in it. After the correction the app must not give that
    // one away, although the quoted ok would otherwise be served.
    expect(t.read('71')).toEqual([]);
    for (const taker of t.callers()) await t.broadcast.handoffToClaimer(taker);
    expect(t.app.chat.composer.state.getState().composerText).toBe(`SĐT khách: 0911000001${REQUEST}`);
  });
});

// The columns are the hour passed on, the number in the first post, how many rides the driver had
// when the private message came, and the message. If the 14h ride has its own number, a new one is
// for the 18h ride; with two rides open and no hour, it is given to neither.
test.each([
  ['14h', ', khách 0911000001', 2, 'khách 0911000002 nhé em', `SĐT khách: 0911000001${REQUEST}`],
  ['18h', ', khách 0911000001', 2, 'khách 0911000002 nhé em', `SĐT khách: 0911000002${REQUEST}`],
  ['14h', '', 1, 'khách 0911000001 nhé em', `SĐT khách: 0911000001${REQUEST}`],
  ['14h', '', 2, 'khách 0911000002 nhé em', CHOSEN], // It may be for either.
  ['14h', '', 2, 'khách tối 0911000002 nhé em', CHOSEN],
  ['14h', '', 2, '14h 0911000001\n18h 0911000002', `SĐT khách: 0911000001${REQUEST}`],
])(
  'he passes one of two rides from a poster on, that of %s ("%s"), who wrote to him when he had %i: "%s"',
  async (...row) => {
    const [hour, phone, count, text, ready] = row;
    const t = await passOn({filters: [buildVisualRouteFilter({id: 'any'})]});
    const {rides} = t.app;
    const posts = [`14h Nội Bài về Hà Đông 350k${phone}`, '18h Nội Bài về Cầu Giấy 300k'];
    for (const [index, post] of posts.entries()) {
      t.says({threadId: '1234', senderId: '80', msgId: post, text: post});
      await pass();
      for (const card of rides.state.getState().cards.slice(0, 1)) await rides.handleAcceptCard(card);
      await pass(60_000);
      // Sent after the first or the second ride was taken. With one ride the number can only be
      // for that one, even though another follows later.
      if (index + 1 === count) t.says({senderId: '80', threadId: '80', threadType: 'USER', text});
    }
    const card = rides.state.getState().cards.find(({message}) => message.text.startsWith(hour));
    if (card) t.broadcast.handleOpenCanhMeForward(card);
    expect(await readReady(t)).toBe(ready);
  },
);

test('its poster calls a ride off by its hour alone, minutes later: the driver is to tell whoever has it from him', async () => {
  const t = await passOn({filters: [noiBaiToCauGiay]});
  t.says({threadId: '1234', senderId: '80', text: '10h30 Nội Bài về Cầu Giấy 350k, khách 0912345678'});
  await pass();
  for (const card of t.app.rides.state.getState().cards) t.broadcast.handleOpenCanhMeForward(card);
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')});
  await pass(5 * 60_000);
  // Neither a quote nor a place, just the hour, and five minutes after the ride was given. The
  // poster and the group narrow it down to the one card.
  t.says({threadId: '1234', senderId: '80', text: '10h30 khách huỷ rồi'});
  await pass();
  expect(t.phone.spoken.at(-1)).toMatch(/^Tuấn chưa biết cuốc .* đã bị huỷ, bạn báo nhé$/);
});

test('the driver is told what the taker says to the ride in the group, as one who gives it back', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  const taker = {senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')};
  t.says(taker);
  await pass(1000);
  // 72 only asks whether the ride is still there, which has no weight once 71 has it. The next
  // line is by 71 but quotes a message of 80, so it is talk with somebody else.
  t.says({...taker, senderId: '72', text: 'còn không anh'});
  t.says({...taker, quote: quote('other', '80'), text: 'đẹp trai thế'});
  await pass();
  const alert = () => t.app.rides.state.getState().recentDmAlert;
  expect(alert()).toBeNull();
  t.says({...taker, text: 'em bận không đi được, huỷ giúp em nhé'});
  await pass();
  expect(alert()).toMatchObject({threadId: '71', senderName: 'Tuấn', text: 'em bận không đi được, huỷ giúp em nhé'});
});

// Refusals in many spellings, down to “e k đi đc”, are heard. “Em không nhận được” is about the
// number that did not arrive and no refusal, and a refusal that quotes 80 is for 80.
test.each<[string, Partial<ZaloRealtimeMessage>, isHeard: boolean]>([
  ['em không chạy được chị ạ', {isMentioningSelf: true}, true],
  ['xin lỗi a em không chạy được', {isMentioningSelf: true}, true],
  ['Xin lỗi anh em không chạy được ạ', {isMentioningSelf: true}, true],
  ['thôi xin lỗi chị nhé em không chạy được', {isMentioningSelf: true}, true],
  ['chị Thuỷ ơi e k đi đc', {isMentioningSelf: true}, true],
  ['số khách em không nhận được', {threadType: 'USER', threadId: '71'}, false],
  ['em bấm nhầm ạ', {}, true],
  ['em không đi được, chị giao người khác giúp em', {threadType: 'USER', threadId: '71'}, true],
  ['em không chạy được chị ạ', {quote: quote('else', '80')}, false],
  ['em tới rồi ạ', {isMentioningSelf: true}, false],
  ['ok', {threadType: 'USER', threadId: '71'}, false],
  ['vâng em đi luôn', {threadType: 'USER', threadId: '71'}, false],
  ['em vừa trả khách xong ạ', {threadType: 'USER', threadId: '71'}, false],
])(
  'who has a ride from the driver is heard aloud only where he gives it back: "%s" %o',
  async (text, where, isHeard) => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', senderName: 'Tuấn'});
    await pass(1000);
    t.broadcast.replaceRide('16h Hà Đông đi Nội Bài 250k, khách 0987654321');
    // Another ride goes out before 71 speaks, and fifteen minutes pass. The words have to be
    // linked to the ride that 71 has, not to the newest one.
    await t.broadcast.handleSendBroadcastToGroups(once);
    listMembers(t, '71');
    await pass(15 * 60_000);
    t.phone.spoken.length = 0;
    t.says({senderId: '71', senderName: 'Tuấn', text, ...where});
    await pass();
    // Nobody is among the callers in any row: a taker's message about the old ride must not be
    // read as a claim on the new one.
    expect([t.phone.spoken, t.callers()]).toEqual([isHeard ? [`Tuấn nhắn “${text}”, bạn trả lời nhé`] : [], []]);
    const alert = () => t.app.rides.state.getState().recentDmAlert?.text;
    if (isHeard) expect(alert()).toBe(text);
    t.says({...toTaker, text: 'ok em'});
    // Once the driver has answered in that chat the news is settled, however it was announced.
    expect(alert()).toBeUndefined();
  },
);

describe('what the taker writes in the group is shown to the driver, and not spoken', () => {
  const toHim = quote('ok-ib');
  const toAll = quote('jam');
  // Shown where the words can be about the ride: below its post, below the driver's answer, with a
  // mention or in the same group without a quote. A mere “ok” tells nothing, and the answer about
  // the traffic, another group or an offer of 71 is something else.
  test.each<[string, Partial<ZaloRealtimeMessage>, isShown: boolean]>([
    ['chưa thấy số bác ơi', {quote: quote('g1-post')}, true],
    ['khách ko nghe máy', {quote: toHim}, true],
    ['khách ko nghe máy', {isMentioningSelf: true, mentions: [{uid: 'driver', pos: 0, len: 0, type: 0}]}, true],
    ['khách ko nghe máy', {}, true],
    ['ok chị, mà khách ko nghe máy', {}, true],
    ['ok', {quote: quote('g1-post')}, false],
    ['dạ vâng chị', {quote: toHim}, false],
    ['ok chị', {}, false],
    ['tắc lắm', {quote: toAll}, false],
    ['đường tắc quá', {quote: quote('other', '80')}, false],
    ['đường tắc quá', {threadId: 'g2'}, false],
    ['mai cà phê nhé', {threadId: 'g9', quote: quote('old')}, false],
    ['Nội Bài về Hà Đông 300k', {}, false],
  ])('"%s" %o', async (text, where, isShown) => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    // The driver's question about the road stands before the claim and has its own id. A quote of
    // it belongs to that question and not to the ride.
    t.says({isSelf: true, senderId: 'driver', msgId: 'jam', text: 'Võ Nguyên Giáp có tắc không các bác'});
    t.says({senderId: '71', senderName: 'Tuấn', msgId: 'claim', quote: quote('g1-post')});
    await pass(5000);
    t.says({...toTaker, text: 'khách 0912345678'});
    t.says({isSelf: true, senderId: 'driver', msgId: 'ok-ib', text: 'ok ib', quote: quote('claim', '71')});
    await pass(5 * 60_000);
    t.phone.spoken.length = 0;
    t.says({senderId: '71', senderName: 'Tuấn', text, ...where});
    await pass();
    const {recentDmAlert} = t.app.rides.state.getState();
    expect([recentDmAlert?.text, t.phone.spoken, t.ownerIds()]).toEqual([isShown ? text : undefined, [], ['71']]);
  });

  test('also below a list, of which others can still take a ride', async () => {
    const t = await passOn();
    t.broadcast.changeDraftText('10h30 Nội Bài về Cầu Giấy 350k 0911000001\n15h Hà Đông đi Hải Phòng 900k 0911000002');
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', text: 'ok 10h30', quote: quote('g1-post')});
    t.says({...toTaker, text: 'khách 0911000001'});
    t.phone.spoken.length = 0;
    const shown = () => [t.app.rides.state.getState().recentDmAlert?.text, t.phone.spoken.length, t.callerIds()];
    t.says({senderId: '71', text: 'khách ko nghe máy', quote: quote('g1-post')});
    expect(shown()).toEqual(['khách ko nghe máy', 0, []]);
    t.says({senderId: '71', text: 'em nhận 15h luôn', quote: quote('g1-post')});
    // The first complaint of 71 is only shown, as that ride is given. Wanting the 15h ride as well
    // is a new claim, so this time the driver is called.
    expect(shown()).toEqual(['em nhận 15h luôn', 1, ['71']]);
  });

  test('also while he waits for the number, which stands ready', async () => {
    const t = await passOn();
    t.broadcast.changeAutoAssign(false);
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', senderName: 'Tuấn', msgId: 'claim', quote: quote('g1-post')});
    await pass(5000);
    t.says({isSelf: true, senderId: 'driver', msgId: 'ok-ib', text: 'ok ib', quote: quote('claim', '71')});
    t.phone.spoken.length = 0;
    t.says({senderId: '71', senderName: 'Tuấn', text: 'chưa thấy số bác ơi', quote: toHim});
    expect([t.app.rides.state.getState().recentDmAlert?.text, t.phone.spoken]).toEqual(['chưa thấy số bác ơi', []]);
    t.broadcast.answerCall('71');
    // What 71 wrote in between changes nothing about the claim: the number still stands ready with
    // one tap.
    await pass();
    expect(t.phone.copied.at(-1)).toContain('0912345678');
  });
});

test.each([quote('g1-post'), undefined])(
  'the driver hears also of one who gives the ride back before he has its customer',
  async quoted => {
    const t = await passOn();
    t.broadcast.changeAutoAssign(false);
    await t.broadcast.handleStartRepeatBroadcast(rounds);
    t.says({senderId: '71', senderName: 'Tuấn'});
    await pass(20_000);
    expect(t.session()?.status).toBe('claimed');
    t.says({senderId: '71', senderName: 'Tuấn', text: 'em bấm nhầm ạ', ...(quoted && {quote: quoted})});
    expect(t.phone.spoken.at(-1)).toBe('Tuấn nhắn “em bấm nhầm ạ”, bạn trả lời nhé');
    // With the only claim gone the ride is free again, so the status falls back from claimed. The
    // driver hears it, with a quote or without.
    expect([t.callers(), t.session()?.status]).toEqual([[], 'completed']);
  },
);

describe('who gives the ride back has it no more, and the next one who wants it is told to the driver', () => {
  const privately = {threadType: 'USER', threadId: '71'} as const;
  const toPost = {quote: quote('g1-post')};
  test.each<[string, claim: string, given: string, words: Partial<ZaloRealtimeMessage>]>([
    ['he has it from the app', 'ok', '', {text: 'em trả lại cuốc nhé', ...privately}],
    ['he has it from the driver', 'em nhận', 'khách 0912345678 nhé', {text: 'em không đi được ạ', ...toPost}],
    ['he has only asked for it', 'em nhận', '', {text: 'thôi em không đi nữa', ...toPost}],
  ])('%s', async (_, claim, given, words) => {
    const t = await openCard();
    await t.app.rides.handleAcceptCard(t.card);
    await t.broadcast.handleStartRepeatBroadcast(rounds);
    const tuan = {senderId: '71', senderName: 'Tuấn'};
    t.says({...tuan, text: claim, ...toPost});
    await pass(20_000);
    if (given) t.says({...toTaker, text: given});
    const isGiven = t.ownerIds().length > 0;
    // A given ride is no longer among those that the driver has to drive. If 71 has merely asked,
    // it still is.
    expect(t.app.rides.activeAcceptedRides()).toHaveLength(isGiven ? 0 : 1);
    t.says({...tuan, ...words});
    expect(t.phone.spoken.at(-1)).toBe(`Tuấn nhắn “${words.text}”, bạn trả lời nhé`);
    // After the withdrawal the taker's entry is gone, and the accepted ride is back with the
    // driver in each row, as somebody must drive it.
    expect([t.broadcast.state.getState().takers, t.app.rides.activeAcceptedRides().length]).toEqual([[], 1]);
    t.broadcast.answerCall('71');
    await pass();
    // The chat opens without a prepared text. The number must not stand there for somebody who has
    // just given the ride up.
    expect(t.app.chat.view.getState()).toMatchObject({thread: {threadName: 'Tuấn'}, draftText: ''});

    t.says({...toTaker, text: 'ok em'});
    t.says({senderId: '72', senderName: 'Hoa', threadId: 'g2', quote: quote('g2-post')});
    await pass(10 * 60_000);
    // 72 quotes a post and would normally be served. After a ride has come back the driver
    // decides, so 72 waits and gets nothing from the app.
    expect([t.callerIds(), t.read('72')]).toEqual([['72'], []]);
    expect(t.phone.spoken.at(-1)).toMatch(/^Hoa nhận cuốc .*, bạn giao nhé$/);
    if (isGiven) expect([t.posted().length, t.session()?.status]).toEqual([1, 'completed']);
  });

  test('and whoever wanted it as well waits for it again, unless he has deleted that', async () => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    for (const senderId of ['71', '72', '73']) t.says({senderId, msgId: senderId, text: 'em nhận', ...toPost});
    t.says({...toTaker, text: 'khách 0912345678 nhé'});
    // With the ride in the hands of 71 the others drop out of the callers, but their claims are
    // kept.
    expect([t.ownerIds(), t.callerIds()]).toEqual([['71'], []]);
    t.zalo.recalls({senderId: '73', msgId: '73', threadId: 'g1'});
    t.says({senderId: '71', text: 'em không đi được ạ', ...toPost});
    // 72 comes back without having to write again. 73 had deleted the claim while the ride was
    // taken, and that must be remembered until now.
    expect([t.ownerIds(), t.callerIds()]).toEqual([[], ['72']]);
  });

  // Nearly the same words with two meanings: in the first the customer is not going, which is news
  // about the ride; in the second 71 has a customer and is the one who drops out. Only the second
  // frees the ride for 72.
  test.each([
    ['khách không đi nữa chị ơi', '71', []],
    ['em có khách không đi nữa ạ', undefined, ['72']],
  ])('but keeps it where he tells that the customer is not going: "%s"', async (text, owner, callers) => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', senderName: 'Tuấn', ...toPost});
    await pass(60_000);
    t.says({senderId: '71', senderName: 'Tuấn', text, ...toPost});
    expect(t.phone.spoken.at(-1)).toBe(`Tuấn nhắn “${text}”, bạn trả lời nhé`);
    t.says({senderId: '72', ...toPost});
    expect([t.ownerIds()[0], t.callerIds()]).toEqual([owner, callers]);
  });

  test('also while the number is on its way to him', async () => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    const answerSend = t.zalo.answerSend;
    t.zalo.answerSend = async request => {
      const sent = await answerSend(request);
      // The message is out before the three seconds begin, and only its confirmation is late.
      // After four seconds “ok ib” is through and the number is on its way.
      await new Promise(resolve => setTimeout(resolve, 3000));
      return sent;
    };
    t.says({senderId: '71', senderName: 'Tuấn', ...toPost});
    await pass(4000);
    t.says({senderId: '71', senderName: 'Tuấn', text: 'em bấm nhầm ạ', ...toPost});
    await pass(5000);
    // The confirmation arrives after the withdrawal. It must not make 71 the owner again.
    expect([t.ownerIds(), t.phone.spoken.at(-1)]).toEqual([[], 'Tuấn nhắn “em bấm nhầm ạ”, bạn trả lời nhé']);
    t.says({senderId: '72', ...toPost});
    expect(t.callerIds()).toEqual(['72']);
  });

  test.each<Partial<ZaloRealtimeMessage>>([privately, {}])(
    'and takes none by an ok to the driver’s answer %o',
    async where => {
      const t = await openCard();
      await t.app.rides.handleAcceptCard(t.card);
      await t.broadcast.handleSendBroadcastToGroups(once);
      listMembers(t, '71');
      // The name is another one than in the later messages. 71 has to be recognized by the id, as
      // names can be changed.
      t.says({senderId: '71', senderName: 'Tuấn Xe Ghép', ...toPost});
      await pass(60_000);
      t.says({senderId: '71', senderName: 'Tuấn', text: 'em không đi được ạ', ...(where.threadId ? where : toPost)});
      expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
      t.says({isSelf: true, senderId: 'driver', text: 'ok em', ...where});
      await pass(20_000);
      t.phone.spoken.length = 0;
      t.says({senderId: '71', senderName: 'Tuấn', text: 'ok chị', ...where});
      // “Ok chị” answers the driver's “ok em” and closes the talk. Read as a claim it would give
      // the ride back to the one who has just dropped it.
      expect([t.phone.spoken, t.callers()]).toEqual([[], []]);
    },
  );

  // post is the message that 71 quotes when giving up; without one the words come in private. A
  // quote names the ride. In the last row 71 has two of them and does not say which, so both stay
  // until the driver has asked.
  test.each([
    ['the one whose post he quotes', 'ok', 'first', ['second']],
    ['the one that he has only asked for', 'em nhận', 'second', ['first']],
    ['none, where only the driver can tell which', 'ok', undefined, ['first', 'second']],
  ])('of two rides %s', async (_, claim, post, kept) => {
    const t = await passOn();
    const texts = {first: RIDE, second: '16h Hà Đông đi Hải Phòng 850k, khách 0987654321'};
    for (const [id, text] of Object.entries(texts)) {
      postsAs(t, id);
      t.broadcast.replaceRide(text);
      await t.broadcast.handleSendBroadcastToGroups(once);
      // The first ride is taken by an ok and served; the second by the words of the row, so that
      // 71 either has both or has only asked for the second.
      t.says({senderId: '71', text: id === 'first' ? 'ok' : claim, quote: quote(id)});
      await pass(60_000);
    }
    t.says({
      senderId: '71',
      senderName: 'Tuấn',
      text: 'em không đi được ạ',
      ...(post ? {quote: quote(post)} : privately),
    });
    expect(t.phone.spoken.at(-1)).toBe('Tuấn nhắn “em không đi được ạ”, bạn trả lời nhé');
    const {takers} = t.broadcast.state.getState();
    expect(takers.map(({ride}) => (ride.originalText === RIDE ? 'first' : 'second'))).toEqual(kept);
  });

  // calls tells whether the driver hears of it. In g1 the words may be about the ride or about the
  // offer of 80, so the driver is called but 71 keeps the ride. In g9 the ride was never posted,
  // and offering a ride of one's own gives nothing back.
  test.each([
    ['em bấm nhầm ạ', 'g1', 1],
    ['em bấm nhầm ạ', 'g9', 0],
    ['em pass cuốc Nội Bài về Hà Đông 300k 18h', 'g1', 0],
  ])('but keeps it where he may speak of another offer: "%s" in %s', async (text, threadId, calls) => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', ...toPost});
    await pass(10 * 60_000);
    t.phone.spoken.length = 0;
    t.says({senderId: '80', threadId, text: 'Nội Bài về Hà Đông 300k'});
    for (const said of ['em nhận', text]) t.says({senderId: '71', threadId, text: said});
    expect([t.ownerIds(), t.phone.spoken.length]).toEqual([['71'], calls]);
    t.says({senderId: '72', threadId: 'g2', quote: quote('g2-post')});
    // Two messages in all, those to 71 from the beginning: 72 is announced where the doubt exists,
    // but the app sends no number.
    expect([t.callerIds().length, t.zalo.sent.length]).toEqual([calls, 2]);
    t.says({...toTaker, threadId: '72', text: 'khách 0912345678'});
    // Where 72 was waiting, the number makes 72 the owner in place of 71. In the other rows there
    // was no doubt, and 71 stays.
    expect(t.ownerIds()).toEqual([calls > 0 ? '72' : '71']);
  });

  test('but keeps the one of a list that he has when he deletes his ok to another one', async () => {
    const t = await passOn();
    t.broadcast.replaceRide('15h Times City - Nội Bài 250k 0911000001\n19h Nội Bài - Hà Đông 300k 0911000002');
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', text: 'ok 15h', ...toPost});
    t.says({...toTaker, text: 'khách 0911000001'});
    t.says({senderId: '71', text: 'ok 19h', msgId: 'other', ...toPost});
    // Deletes the claim on the 19h ride alone. The 15h one was given by a message of the driver
    // and does not hang on this one.
    t.zalo.recalls({senderId: '71', msgId: 'other', threadId: 'g1'});
    expect([t.ownerIds(), t.callerIds()]).toEqual([['71'], []]);
  });

  test('and the next one gets its customer, also where the card was never his and its post is deleted', async () => {
    const t = await openCard();
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', senderName: 'Tuấn', ...toPost});
    await pass();
    t.zalo.recalls({senderId: '80', msgId: 'offer'});
    t.says({senderId: '71', senderName: 'Tuấn', text: 'em không đi được ạ', ...toPost});
    // The last but one announcement is still that of the giving. Deleting the offer after the ride
    // was passed on is no cancellation, and nothing was said about it.
    expect(t.phone.spoken.at(-2)).toBe('Bắn cuốc thành công');
    t.says({senderId: '72', ...toPost});
    t.broadcast.answerCall('72');
    await pass();
    // The customer is still known although the card was never accepted and its post is gone. The
    // driver can go on passing the ride to 72.
    expect(t.app.chat.view.getState().draftText).toContain('0912345678');
  });

  test('unless it was called off', async () => {
    const t = await openCard();
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '73', text: 'em nhận', ...toPost});
    t.says({senderId: '71', ...toPost});
    await pass();
    t.app.rides.markRide(t.card.id, {cancelled: true});
    t.says({senderId: '71', text: 'vâng em không đi nữa', ...privately});
    t.says({senderId: '72', ...toPost});
    await pass();
    // A ride that is called off has nobody waiting: 73 does not come back when 71 steps out, and
    // the new claim of 72 is not taken either.
    expect(t.broadcast.state.getState().takers).toEqual([]);
  });
});

test('a ride that somebody copies into another group does not come back to the driver by an automatic answer', async () => {
  const t = await passOn({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  t.broadcast.changeDraftText('Nội Bài về Cầu Giấy 350k đón 8h30, khách 0912345678');
  await t.broadcast.handleSendBroadcastToGroups(once);
  // The driver's own post, copied by somebody into a group in which offers are answered
  // automatically. The hidden number is what marks it as that post.
  t.says({threadId: '1234', text: `Nội Bài về Cầu Giấy 350k đón 8h30, khách ${HIDDEN}`});
  await pass(5000);
  expect(t.app.rides.state.getState().cards).toHaveLength(1);
  expect(t.zalo.sent).toEqual([]);
  t.says({threadId: '1234', text: 'Nội Bài về Cầu Giấy 350k đón 8h30'});
  await pass(5000);
  // The same way, price and hour without the mark is an offer of its own and is answered. This
  // shows that the automatic answer works in that group.
  expect(t.zalo.sent).toMatchObject([{threadId: '1234'}]);
});

test.each([
  ['out of its card', '', undefined],
  ['in his own words', '', 'Xe tui hư, ai rước giùm 10h30 NB dìa Cầu Giấy 350k, 0988888888'],
  ['in his own words, for tomorrow', 'Mai ', 'Mai ai chạy giúp em Nội Bài - Cầu Giấy 10h30 350k, 0988888888'],
])('who passes his own ride on %s is free at its hour once somebody has it', async (_, day, words) => {
  const t = await passOn({filters: [noiBaiToCauGiay]});
  const offer = {threadId: '1234', senderId: '80', text: `${day}Nội Bài về Cầu Giấy 350k 10h30, 0912345678`};
  t.says(offer);
  await pass();
  const {rides} = t.app;
  const [card] = rides.state.getState().cards;
  if (!card) throw new Error('No card');
  await rides.handleAcceptCard(card);
  t.zalo.recalls({senderId: '80', msgId: card.zaloQuoteRef?.msgId ?? ''}); // As dispatchers do: its customer waits.
  if (words) t.broadcast.changeDraftText(words);
  else t.broadcast.handleOpenCanhMeForward(card);
  await t.broadcast.handleSendBroadcastToGroups(once);
  expect(t.phone.questions).toEqual([]);
  // Passing on does not free the driver yet. Until somebody has the ride it remains an accepted
  // one, also after its post was deleted.
  expect(rides.cardStatuses().get(card.id)).toBe('ACCEPTED');
  t.says({senderId: '71', senderName: 'Tuấn'});
  await pass();
  expect(t.session()?.autoAssigned).toBe(true);
  expect(t.phone.toastTexts().at(-1)).toMatch(/^✓ Cuốc của bạn từ Sân bay Nội Bài đi Cầu Giấy .*đã giao cho Tuấn/);
  // A new offer of the same poster at almost the same hour. It gets a card of its own, without a
  // taker, and does not melt into the ride that was given.
  t.says({...offer, text: `${day}Nội Bài về Cầu Giấy 300k 10h45`});
  await pass();
  expect(rides.state.getState().cards.map(({takenByName}) => takenByName)).toEqual([undefined, 'Tuấn']);

  t.says({...offer, senderName: 'Lâm', text: 'khách huỷ rồi em', isMentioningSelf: true});
  await pass();
  expect(t.phone.spoken.at(-2)).toMatch(/^Lâm báo huỷ cuốc từ Sân bay Nội Bài đi Cầu Giấy/);
  // Two people are concerned by the cancellation: the driver, who had accepted the ride, and the
  // taker, who knows nothing of it yet. Both are announced, in this order.
  expect(t.phone.spoken.at(-1)).toMatch(/^Tuấn chưa biết cuốc từ Sân bay Nội Bài .* đã bị huỷ, bạn báo nhé$/);
});

test('of a ride without a number any one that he writes to its taker gives it away', async () => {
  const t = await passOn({filters: [noiBaiToCauGiay]});
  t.says({threadId: '1234', senderId: '80', text: 'Nội Bài về Cầu Giấy 350k 10h30'});
  await pass();
  const {rides} = t.app;
  const [card] = rides.state.getState().cards;
  if (!card) throw new Error('No card');
  await rides.handleAcceptCard(card);
  t.broadcast.handleOpenCanhMeForward(card);
  await t.broadcast.handleStartRepeatBroadcast(rounds);
  t.says({senderId: '71', senderName: 'Tuấn', text: 'em nhận', quote: quote('g1-post')});
  t.says({...toTaker, text: 'ok em'});
  // “Ok em” holds no number and gives nothing away, so the driver still has the ride.
  expect(rides.activeAcceptedRides()).toHaveLength(1);
  // The number is written with spaces and was unknown to the app. As the ride had none, the first
  // one that goes to 71 is taken as its customer's.
  t.says({...toTaker, text: 'khách 0988 888 888 nhé'});
  await pass(10 * 60_000);
  expect([rides.activeAcceptedRides(), t.posted().length]).toEqual([[], 1]);
  expect(rides.state.getState().cards).toMatchObject([{takenByName: 'Tuấn'}]);
});

test('of a list in which his own ride stands he keeps that one until somebody has it', async () => {
  const t = await passOn({filters: [noiBaiToCauGiay]});
  t.says({threadId: '1234', senderId: '80', text: 'Nội Bài về Cầu Giấy 350k 10h30, 0911000001'});
  await pass();
  const {rides} = t.app;
  for (const card of rides.state.getState().cards) {
    await rides.handleAcceptCard(card);
    t.broadcast.handleOpenCanhMeForward(card);
  }
  t.broadcast.changeDraftText(text => `${text}\n15h Hà Đông đi Nội Bài 360k 0911000002`);
  await t.broadcast.handleSendBroadcastToGroups(once);
  // The map runs in order. First the added 15h ride is given, and the driver's own one stays; then
  // that one is given, too, and none is left.
  const isHis = [['ok 15h', '0911000002'] as const, ['ok 10h30', '0911000001'] as const].map(([text, number]) => {
    t.says({senderId: '71', text, quote: quote('g1-post')});
    t.says({...toTaker, text: `khách ${number}`});
    return rides.activeAcceptedRides().length;
  });
  expect(isHis).toEqual([1, 0]);
});

test.each(['gives it back', 'must hear that it is off'])('whoever has his own ride out of a list %s', async what => {
  const t = await passOn({filters: [noiBaiToCauGiay]});
  t.says({threadId: '1234', senderId: '80', msgId: 'offer', text: 'Nội Bài về Cầu Giấy 350k 10h30, 0911000001'});
  await pass();
  const {rides} = t.app;
  for (const card of rides.state.getState().cards) await rides.handleAcceptCard(card);
  // The ride of the card stands second in the list and is written in another order than in its
  // post. It has to be found by way, hour and number.
  t.broadcast.replaceRide('15h Hà Đông đi Nội Bài 360k 0911000002\n10h30 Nội Bài về Cầu Giấy 350k 0911000001');
  await t.broadcast.handleSendBroadcastToGroups(once);
  for (const [senderId, text, number] of [
    ['71', 'ok 10h30', '0911000001'],
    ['72', 'ok 15h', '0911000002'],
  ] as const) {
    t.says({senderId, senderName: `Lái ${senderId}`, text, quote: quote('g1-post')});
    t.says({...toTaker, threadId: senderId, text: `khách ${number}`});
  }
  expect(rides.activeAcceptedRides()).toEqual([]);
  t.phone.spoken.length = 0;
  if (what === 'gives it back') {
    t.says({senderId: '71', text: 'em không đi được ạ', quote: quote('g1-post')});
    // Only the ride of 71 returns to the driver. 72 has the other line of the list and keeps it.
    expect([t.ownerIds(), rides.activeAcceptedRides().length]).toEqual([['72'], 1]);
  } else {
    t.says({threadId: '1234', senderId: '80', text: 'khách huỷ rồi nhé', quote: quote('offer', '80')});
    await pass();
    // Exactly one person is to be told. 72 has a ride out of the same broadcast, which the
    // poster's cancellation does not touch.
    const [news, ...others] = t.phone.spoken.filter(text => text.endsWith('bạn báo nhé'));
    expect([news, others]).toEqual([
      expect.stringMatching(/^Lái 71 chưa biết cuốc từ Sân bay Nội Bài đi Cầu Giấy/),
      [],
    ]);
  }
});

const LH = 'LH 0909000999';
// “goes” means that the text is the accepted ride, which leaves the driver once it is given;
// “stays” that it is another at the same hour. A different customer makes it another one. A
// poster's contact number is no customer, and a lower price alone does not part the two.
test.each([
  ['', '', '10h30 Nội Bài về Cầu Giấy 300k, khách 0988888888', '', 'stays'],
  ['', '', '10h30 Nội Bài về Cầu Giấy 350k, khách 0988888888', '', 'goes'],
  [LH, '', `Nội Bài về Cầu Giấy 350k 10h30 ${LH}`, '', 'goes'],
  [LH, '', `Nội Bài về Cầu Giấy 320k 10h30 ${LH}`, '', 'goes'],
  [LH, 'ok em, chị Hoa 0912000111', `Nội Bài về Cầu Giấy 320k 10h30 ${LH}`, '', 'goes'],
  [LH, 'ok em, chị Hoa 0912000111', 'Nội Bài về Cầu Giấy 350k 10h30', 'Chị Hoa 0912000111, gọi em 0966777888', 'goes'],
  [LH, 'ok em, chị Hoa 0912000111', 'Nội Bài về Cầu Giấy 350k 10h30', 'Anh Nam 0987000222', 'stays'],
  [LH, 'ok em, chị Hoa 0912000111', `Nội Bài về Cầu Giấy 350k 10h30 ${LH}`, 'Anh Nam 0987000222', 'stays'],
  ['khách 0912000111', '', '10h30 Nội Bài về Cầu Giấy 350k, khách 0987000222', '', 'stays'],
  ['khách 0912000111', '', '10h30 Nội Bài về Cầu Giấy 320k, khách 0912000111', '', 'goes'],
])('he has a ride at that hour (%s; "%s") and passes on "%s" with "%s": his own %s', async (...row) => {
  const [contact, said, text, handoff, what] = row;
  const t = await passOn({filters: [noiBaiToCauGiay]});
  t.says({threadId: '1234', senderId: '80', text: `10h30 Nội Bài về Cầu Giấy 350k ${contact}`});
  await pass();
  const {rides} = t.app;
  for (const card of rides.state.getState().cards) await rides.handleAcceptCard(card);
  await pass(1000);
  if (said) t.says({senderId: '80', threadId: '80', threadType: 'USER', text: said});
  t.broadcast.changeDraftText(text);
  t.broadcast.changeHandoffContent(handoff);
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')});
  await pass();
  // Where the app has served 71 nobody waits and the loop does nothing. Otherwise the prepared
  // text is sent by hand, so both ways end with an owner.
  for (const taker of t.callers()) {
    await t.broadcast.handoffToClaimer(taker);
    t.says({...toTaker, text: t.app.chat.composer.state.getState().composerText});
  }
  expect([t.ownerIds(), rides.activeAcceptedRides().length]).toEqual([['71'], what === 'stays' ? 1 : 0]);
});

test.each(['the app', 'the driver'])(
  'whoever has a ride from %s that is called off must hear of it, and there is no more text for him',
  async giver => {
    const t = await openCard();
    t.broadcast.changeAutoAssign(giver === 'the app');
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '71', senderName: 'Tuấn', quote: quote('g1-post')});
    await pass();
    if (giver === 'the driver') t.says({...toTaker, text: 'khách 0912345678'});
    expect(t.ownerIds()).toEqual(['71']);
    t.broadcast.replaceRide('Hà Đông đi Nội Bài 250k');
    // Another ride is on the screen when the cancellation comes. Who has the first one must still
    // be found by its card.
    await t.broadcast.handleSendBroadcastToGroups(once);
    await pass(60_000);
    t.says({threadId: '1234', senderId: '80', text: 'khách huỷ rồi nhé', quote: quote('offer', '80')});
    await pass();
    expect(t.phone.spoken.at(-1)).toBe('Tuấn chưa biết cuốc từ Sân bay Nội Bài đi Cầu Giấy đã bị huỷ, bạn báo nhé');
    expect(t.session()?.status).toBe('completed'); // That is the next one.
    // The entry is kept and marked isOff, since the driver has to be led to 71. The tap that
    // follows opens the chat without a text: there is no customer to give any more.
    expect(t.broadcast.state.getState().takers).toMatchObject([{isOff: true}]);
    for (const taker of t.broadcast.state.getState().takers) await t.broadcast.handoffToClaimer(taker);
    await pass();
    expect(t.app.chat.view.getState()).toMatchObject({thread: {threadId: '71', threadName: 'Tuấn'}, draftText: ''});
  },
);

describe('the ride is gone, for the next ok and the next round, once', () => {
  type Running = Awaited<ReturnType<typeof openCard>>;
  // Gives back a function that is run later with the test's own app, as the id of the card exists
  // only then.
  const closeCard = (marks: Parameters<Running['app']['rides']['markRide']>[1]) => (t: Running) =>
    t.app.rides.markRide(t.card.id, marks);
  test.each<[string, (t: Running) => void | Promise<void>, string?]>([
    ['the driver has taken the card after all', t => void t.app.rides.handleAcceptCard(t.card)],
    ['its poster has called it off', closeCard({cancelled: true}), 'Cuốc này đã bị huỷ — đã dừng chuyển.'],
    ['its poster has deleted it', closeCard({recalled: true}), 'Cuốc này đã bị huỷ — đã dừng chuyển.'],
    ['somebody else has it', closeCard({takenByOther: true}), 'Cuốc này đã có tài xế khác nhận — đã dừng chuyển.'],
  ])('%s', async (_, act, news) => {
    const t = await openCard();
    await t.broadcast.handleStartRepeatBroadcast(rounds);
    await pass(5000);
    await act(t);
    await pass(5000);
    if (news) expect(t.phone.toastTexts()).toContain(news);
    // Accepting a card can send a message by itself, so the count at this point is the measure and
    // not an empty list.
    const answered = t.zalo.sent.length;
    t.says({senderId: '72', quote: quote('g1-post')});
    t.says({senderId: '73', threadId: 'g2'});
    await pass(10 * 60_000);
    expect(t.zalo.sent).toHaveLength(answered);
    // The first round alone: the change on the card has ended the rounds, also where the driver
    // sees no toast about it.
    expect(t.posted()).toHaveLength(1);
  });
});

describe('once the driver has spoken to somebody who may want the ride, he hears who takes it and the app gives it to nobody', () => {
  const own = {isSelf: true, senderId: 'driver'};
  const asks = {senderId: '71', msgId: 'asks', text: 'em gần đó, để em đón'};
  const privately = {threadType: 'USER', threadId: '71', senderId: '71', text: 'chị ơi'} as const;
  const offer = {threadId: '1234', senderId: '80', text: 'Nội Bài về Cầu Giấy 350k, 0987654321', msgId: 'offer'};
  // then is the state after the talk. served: the app still gives the ride by itself; told: it
  // leaves that to the driver, while the rounds go on; ended: the number is out, so the rounds
  // stop as well. What counts is whether somebody who has read the post may have been promised the
  // ride.
  test.each<[string, Partial<ZaloRealtimeMessage>[], then: 'served' | 'told' | 'ended']>([
    [
      'he answers somebody in a group that has it',
      [asks, {...own, text: 'rồi em', quote: quote('asks', '71')}],
      'told',
    ],
    ['he answers him as the app does', [asks, {...own, text: 'ok ib', quote: quote('asks', '71')}], 'told'],
    ['he writes there to all', [{...own, text: 'tạch mất rồi ạ'}], 'told'],
    ['he says it in a voice note', [{...own, text: '', hasVoiceNote: true}], 'told'],
    ['he writes to another group', [{...own, threadId: 'g9', text: 'tạch mất rồi ạ'}], 'served'],
    ['he tells its number there', [{...own, threadId: 'g9', text: 'đón giúp em 0912 345 678'}], 'ended'],
    ['he answers somebody in private', [privately, {...toTaker, text: 'tí chị gửi số'}], 'told'],
    ['he sends a picture to one who has read it', [{...toTaker, mediaKind: 'photo'}], 'told'],
    ['he writes to his customer', [{...toTaker, threadId: '75', text: 'dạ cảm ơn chị'}], 'served'],
    ['he sends somebody its number', [{...toTaker, text: 'Khách 0912 345 678 nhé'}], 'ended'],
    [
      'he takes an offer that has a card',
      [offer, {...own, threadId: '1234', text: 'em nhận', quote: quote('offer', '80')}],
      'served',
    ],
    ['his post comes back without its id', [{...own, msgId: '', text: RIDE.replace('0912345678', HIDDEN)}], 'served'],
  ])('%s', async (_, talk, then) => {
    const isServed = then === 'served';
    const t = await passOn({filters: [noiBaiToCauGiay]});
    // The group 1234 is a target as well, so in the row about an offer the driver speaks where the
    // ride stands. Quoting an offer is about that offer and leaves the app in charge.
    await t.broadcast.handleStartRepeatBroadcast({...rounds, targetGroupIds: ['g1', 'g2', '1234']});
    listMembers(t, '71');
    t.phone.toasts.length = 0;
    for (const message of talk) {
      await pass(5000);
      t.says(message);
    }
    await pass(5000);
    // No toast in any row: the app draws its conclusion silently from what the driver has written.
    expect([t.session()?.status, t.phone.toasts]).toEqual([then === 'ended' ? 'completed' : 'running', []]);
    t.zalo.sent.length = 0;
    t.phone.spoken.length = 0;
    t.says({senderId: '72', senderName: 'Quyết', threadId: 'g2', quote: quote('g2-post')});
    await pass();
    expect(t.zalo.sent.map(({message}) => message)).toEqual(isServed ? ['ok ib', 'SĐT khách: 0912345678'] : []);
    const news = isServed ? 'Đã có người nhận cuốc Quyết yêu cầu giao lịch' : `Quyết ${TAKES_RIDE}, bạn giao nhé`;
    expect(t.phone.spoken).toContain(news);
    expect(t.app.rides.state.getState().recentDmAlert?.senderName).toBe(isServed ? undefined : 'Quyết');
    t.phone.answerQuestion = () => 1; // The driver is asked where somebody else has got the number.
    t.broadcast.answerCall('72');
    await pass();
    const {draftText = ''} = t.app.chat.view.getState();
    // A prepared number is there only where the app has not sent it. In the served rows there is
    // nothing left to give.
    expect(draftText.match(/0\d{9}/)?.[0]).toBe(isServed ? undefined : '0912345678');
    // Just private messages with the number count here. The one told in a group ends the rounds,
    // too, but names nobody who has the ride, so no question comes.
    const hasTold = talk.some(({threadType, text}) => threadType === 'USER' && text?.includes('0912'));
    expect(t.phone.questions).toHaveLength(hasTold ? 1 : 0);
  });

  test('by a word to anybody, where the messenger does not know all members', async () => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    // 75 is outside the talk about the ride. Without a list of members the app cannot rule out
    // that 75 has read the post, and so it leaves the next claim to the driver.
    t.says({...toTaker, threadId: '75', text: 'dạ cảm ơn chị'});
    t.says({senderId: '72', quote: quote('g1-post')});
    await pass();
    expect([t.callerIds(), t.zalo.sent]).toEqual([['72'], []]);
  });

  test('by a number that only the taker was to read', async () => {
    const t = await passOn();
    t.broadcast.replaceRide('17h Thanh Xuân đi Nội Bài 250k, gọi em 0900000001');
    t.broadcast.changeHandoffContent('Anh Nam 0912345678');
    await t.broadcast.handleStartRepeatBroadcast(rounds);
    listMembers(t, '71');
    // The number that went out stands in the handoff text and not in the post. It has to be
    // recognized all the same, and 71's group membership plays no part in it.
    t.says({...toTaker, threadId: '75', text: 'Khách 0912345678 nhé'});
    await pass(10 * 60_000);
    t.says({senderId: '72', quote: quote('g1-post')});
    await pass();
    expect([t.posted().length, t.callerIds(), t.zalo.sent]).toEqual([1, ['72'], []]);
  });

  test('and he writes to nobody who takes his ok back while the app asks', async () => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({...toTaker, threadId: '75', text: 'Khách 0912345678 nhé'});
    t.says({senderId: '72', msgId: 'claim', quote: quote('g1-post')});
    t.phone.answerQuestion = () => {
      // The claim is recalled while the question is open, and then the driver agrees. The app must
      // look again after the answer: nothing is copied for 72.
      t.zalo.recalls({senderId: '72', msgId: 'claim', threadId: 'g1'});
      return 1;
    };
    t.broadcast.answerCall('72');
    await pass();
    expect([t.phone.questions.length, t.phone.copied, t.callerIds()]).toEqual([1, [], []]);
  });

  test('by a thumb below what somebody has asked, and no more once the ride is sent again', async () => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says(asks);
    const reaction = {cmd: 612, threadType: 'GROUP', raw: {}, receivedAtMs: Date.now(), isRemoved: false} as const;
    // A thumb below the question of 71 is an answer of the driver, just as written words would be.
    t.zalo.tells('reaction', {...reaction, threadId: 'g1', targetMsgId: 'asks', senderId: 'driver', emoji: '👍'});
    t.says({senderId: '72', threadId: 'g2', quote: quote('g2-post')});
    await pass();
    expect(t.zalo.sent).toEqual([]);
    // Sending anew is a fresh offer. What the driver had said before is no longer held against it,
    // so 73 is served by the app.
    await t.broadcast.handleSendBroadcastToGroups(once);
    t.says({senderId: '73', threadId: 'g2', quote: quote('g2-post')});
    await pass();
    expect(t.read('73')).toEqual(['SĐT khách: 0912345678']);
  });

  test('from his other phone, while this one had no line: what he has written in private is read first', async () => {
    const t = await passOn();
    await t.broadcast.handleSendBroadcastToGroups(once);
    const client = t.zalo.clients.at(-1);
    // The client says that it has asked for the recent history, so the app has a reason to wait
    // before it acts on what comes in.
    if (client) client.requestRecentHistory = () => true;
    t.zalo.tells('cipherKey', 'next');
    t.zalo.replays({msgId: 'ok', threadId: 'g1', senderId: '72', text: 'ok', quote: quote('g1-post')});
    await pass();
    // The ok out of the group's history is not acted on yet. What the driver wrote in private in
    // the meantime may still be on its way.
    expect(t.session()?.claimers).toEqual([]);
    t.zalo.replays({...toTaker, msgId: 'given', text: 'Khách 0912345678 nhé'});
    await pass();
    // The private message shows that 71 got the number from the driver's other phone. 72 becomes a
    // caller, and the app sends nothing.
    expect([t.callers().length, t.zalo.sent]).toEqual([1, []]);
  });
});

test('who has given a ride back and asks for it again does not have it when the line tells again of the number', async () => {
  const t = await passOn();
  await t.broadcast.handleSendBroadcastToGroups(once);
  const given = {...toTaker, msgId: 'given', text: 'khách 0912345678', timestampMs: Date.now()};
  t.says({senderId: '71', text: 'em nhận', quote: quote('g1-post')});
  t.says(given);
  expect(t.ownerIds()).toEqual(['71']);
  t.says({senderId: '71', text: 'em hỏng xe không đi được ạ', threadType: 'USER', threadId: '71'});
  t.says({senderId: '71', text: 'em nhận lại ạ', quote: quote('g1-post')});
  // The line repeats the old message with the number after 71 has given the ride back and asked
  // for it anew. It is older than the new claim and must not fulfil it.
  t.zalo.replays(given);
  expect([t.ownerIds(), t.callerIds()]).toEqual([[], ['71']]);
});

test('the app does not ask again for a ride that the driver has given to somebody, where its poster goes on', async () => {
  const t = await passOn({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  const post = {threadId: '1234', senderId: '80', text: 'Nội Bài về Cầu Giấy 350k đón 14h, khách 0911000001'};
  t.says(post);
  await pass(1000);
  const [card] = t.app.rides.activeAcceptedRides();
  if (card) t.broadcast.handleOpenCanhMeForward(card);
  await t.broadcast.handleSendBroadcastToGroups(once);
  t.says({senderId: '71', quote: quote('g1-post')});
  // The poster repeats the offer after five minutes and again forty minutes later. By then the
  // ride belongs to 71, and automatic accepting would bring it back to the driver.
  for (const minutes of [5, 40]) {
    await pass(minutes * 60_000);
    t.says(post);
    await pass(1000);
  }
  // One message in the poster's group, the first acceptance. Neither repetition was answered, and
  // the driver has no ride of that kind again.
  expect([t.ownerIds(), t.read('1234').length, t.app.rides.activeAcceptedRides()]).toEqual([['71'], 1, []]);
});
