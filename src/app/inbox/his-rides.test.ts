/*
 * Plays conversations through the whole test app in which the driver already has a ride or may get
 * one, and checks what the words of its poster do to it. Most cases go through `hear`: it posts
 * one offer, lets the app take it, delivers the given messages one by one, and reports the ride's
 * hour, the alert on the screen and what the voice said. The others start their own app for lists,
 * several rides, deleted posts and restarts. Message ids tie everything together, since a quote
 * reaches its message by id alone, so the order of messages matters.
 */
import {expect, test} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import type {ZaloRealtimeMessage} from '../../zalo';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

/**
 * Fixes the origin only, so rides to Hà Đông or Mỹ Đình match as well as those to Cầu Giấy.
 */
const fromAirport = buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'});
/**
 * The 9 expected in the tables below is this hour, and variants are made by replacing its fare or
 * hour.
 */
const OFFER = 'Nội Bài về Cầu Giấy 350k đón 9h';
const lan = {senderId: '777', senderName: 'Lan'};
const tuan = {senderId: '9', senderName: 'Tuấn'};
/**
 * The id has to be one that the test hands out: `post`, an `s` with its index, or one that the
 * message sets itself.
 */
const quoting = (globalMsgId: string, ownerId = '') => ({
  quote: {globalMsgId, ownerId, cliMsgId: '', cliMsgType: 1, ts: Date.now(), msg: ''},
});

/** The driver has the ride; then these are written. */
async function hear(...said: Partial<ZaloRealtimeMessage>[]) {
  // With `autoAccept` the app answers the offer by itself, so the ride is the driver's before the
  // first message of the case arrives.
  const t = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  await pass();
  t.zalo.receives({...lan, msgId: 'post', text: OFFER});
  await pass(1000);
  for (const [index, message] of said.entries()) {
    // Lan in the group is the default, and the message is spread last so that it can replace her,
    // the thread or the id. One that brings its own id still uses up its index.
    t.zalo.receives({...lan, msgId: `s${index}`, ...message});
    await pass(1000);
  }
  const [ride] = t.app.rides.activeAcceptedRides();
  const alert = t.app.rides.state.getState().recentDmAlert;
  // A lost ride gives an undefined hour, while one that is kept without an hour would give 0. The
  // first thing spoken precedes the messages of the case and is dropped.
  return {
    hour: ride && (ride.match.segment.departureMinute ?? 0) / 60,
    shown: alert?.text,
    told: t.phone.spoken.slice(1),
  };
}

/**
 * 901 is the id of the first answer that the app sends for the driver, so a quote of it speaks of
 * his first ride.
 */
const OWN = quoting('901', 'driver');
/**
 * The thread of a private chat has the id of the other person, here Lan's.
 */
const PRIVATE = {threadType: 'USER', threadId: '777'} as const;
const OWN_WORDS = {isSelf: true, senderId: 'driver'};
/**
 * A call to all sets `isMentioningSelf` too, so that flag alone must not make her words a message
 * to him.
 */
const ALL = {isMentioningSelf: true, mentions: [{uid: '-1', pos: 0, len: 4, type: 1 as const}]};
/**
 * The mention covers no characters, so the same text can be used as for a quote or a private
 * message.
 */
const CALLED = {isMentioningSelf: true, mentions: [{uid: 'driver', pos: 0, len: 0, type: 0 as const}]};

// Close neighbours with opposite results: "khách huỷ rồi em" ends the ride, but the same with Hà
// Đông, "mai" or "tối" speaks of some other customer and leaves it at 9. Undefined means lost, and
// 10 means that the ride was moved.
test.each([
  ['khách huỷ rồi em', undefined],
  ['không đi nữa em ơi', undefined],
  ['hết rồi em', undefined],
  ['có xe rồi a ơi', undefined],
  ['có người nhận rồi em', undefined],
  ['có bác nhận rồi', undefined],
  ['em rep muộn, cuốc này có xe rồi anh', undefined],
  ['có xe rồi anh, khách đang đợi', 9],
  ['đã có xe em ạ', undefined],
  ['có xe', undefined],
  ['em gửi số người nhận rồi', 9],
  ['giờ này không có xe', 9],
  ['vali có bạn lấy rồi', 9],
  ['khách delay 10h mới hạ', 10],
  ['Done a nhé, ib em', 9],
  ['đã chốt a', 9],
  ['xong a', 9],
  ['em giao anh rồi, anh gọi khách nhé', 9],
  ['em cho anh số rồi', 9],
  ['khách đòi huỷ thì báo em nhé', 9],
  ['khách Hà Đông huỷ rồi', 9],
  ['cuốc mai khách huỷ rồi', 9],
  ['khách tối huỷ rồi', 9],
  ['phí huỷ 50k nhé', 9],
  ['chuyến bay bị hoãn em nhé', 9],
  ['không cần nữa em, khách có ghế trẻ em rồi', 9],
  ['chị Hoa không đi nữa nhé, 2 người thôi', 9],
  ['ok em, có xe rồi nhé cả nhà', 9],
  ['xe em mấy chỗ', 9],
])('the poster tells the driver "%s": his ride leaves at %s, and he hears of it', async (text, hour) => {
  // A quote of his answer, a private message and a call by name must all have the same effect,
  // each in an app of its own.
  for (const toHim of [OWN, PRIVATE, CALLED]) {
    const {told, ...heard} = await hear({text, ...toHim});
    expect(heard.hour).toBe(hour);
    expect(told).toHaveLength(hour === undefined ? 2 : 1); // Her words, and what has become of the ride.
  }
});

// Tuấn's "tắc quá" comes between where her next words must not stand right below the driver's
// "ok". Without it they would count as said to him. A quote of the post is weaker than one of his
// answer: "hết rồi nhé" there is for the others, while news of the customer still ends or moves
// his ride.
test.each<[string, hour: number | undefined, isHeard: boolean, ...said: Partial<ZaloRealtimeMessage>[]]>([
  ['right below his "ok"', 9, true, {text: 'hết rồi em'}],
  ['right below his "ok", of another fare', 9, true, {text: '300k nhé em'}],
  ['right below his "ok", of another customer', 9, false, {text: 'khách Hà Đông huỷ rồi'}],
  ['to nobody', 9, false, {...tuan, text: 'tắc quá'}, {text: 'khách tối nay huỷ rồi nhé'}],
  ['to nobody, of the customer who awaits him', 9, true, {...tuan, text: 'tắc quá'}, {text: 'khách huỷ rồi ạ'}],
  ['to all', 9, false, {...tuan, text: 'tắc quá'}, {text: '@All hết rồi nhé', ...ALL}],
  [
    'to him, who has asked for more,',
    9,
    true,
    {...OWN_WORDS, text: 'còn cuốc nào về không chị'},
    {text: 'hết rồi em', ...PRIVATE},
  ],
  ['to nobody, of another hour', 9, false, {...tuan, text: 'tắc quá'}, {text: 'xe bác Bình trễ 30p'}],
  ['below the post, for the others', 9, true, {text: 'hết rồi nhé', ...quoting('post')}],
  ['below the post, of its customer', undefined, true, {text: 'khách huỷ nhé', ...quoting('post')}],
  ['below the post, of its hour', 10, true, {text: 'khách 10h mới hạ', ...quoting('post')}],
])('what its poster writes %s leaves his ride at %s, and he hears it: %s', async (_, hour, isHeard, ...said) => {
  const heard = await hear(...said);
  expect([heard.hour, heard.told.length > 0]).toEqual([hour, isHeard]);
});

// The first message of a row is the one that she quotes later, and the rest are sent before it.
// Whom she spoke to then decides for whom the addition is: in the last row her first answer went
// to Tuấn, so "hết rồi" is his.
test.each<[string, boolean, ...said: Partial<ZaloRealtimeMessage>[]]>([
  ['khách huỷ rồi em', true, {text: 'ok em', ...OWN}],
  ['khách huỷ rồi em', true, {text: 'ok em'}],
  ['Hà Đông đi Nội Bài 300k 14h', false, {text: 'ok em', ...OWN}],
  ['hết rồi ae nhé', false, {text: 'ok em', ...OWN}],
  [
    'hết rồi',
    false,
    {text: 'chờ chị tí', ...quoting('asks', '9')},
    {...tuan, msgId: 'asks', text: 'còn cuốc nào không'},
  ],
])(
  'she quotes what she has answered, and adds "%s": he keeps his ride, and hears it: %s',
  async (text, isHeard, ...said) => {
    const [answer, ...before] = said;
    // The id is set after the spread, so that the quote in the next message finds her answer
    // whatever the row holds.
    const {hour, told} = await hear(...before, {...answer, msgId: 'answer'}, {text, ...quoting('answer', '777')});
    expect([hour, told.includes(`Lan nhắn: ${text}`)]).toEqual([9, isHeard]);
  },
);

/**
 * Tuấn asks for the offer that the driver already has. Other tests replace the quote to let him
 * ask for another post.
 */
const ask = {...tuan, msgId: 'ask', text: 'em nhận', ...quoting('post')};

test.each([
  ['ok Tuấn, gửi chị biển số xe', {}],
  ['Tuấn chạy nhé', {}],
  ['ok em, cuốc sau nhé', quoting('ask')],
])('two have said "ok", and the driver hears that the poster answers the other one: %s', async (text, toWhom) => {
  const {hour, shown, told} = await hear(ask, {text, ...toWhom});
  // The ride stays because none of these is a plain yes to Tuấn. The screen and the voice name him
  // in different forms, and nothing else may be spoken.
  expect([hour, shown, told]).toEqual([9, `(trả lời Tuấn) ${text}`, [`Lan trả lời Tuấn: ${text}`]]);
});

// A yes below her own post would leave the driver his ride. `closeCard` takes it from him only
// where the yes is meant for another driver who has asked.
test.each([
  ['ok em', quoting('ask')],
  ['@Tuấn ok nhé', {mentions: [{uid: '9', pos: 0, len: 5, type: 0 as const}]}],
])("it is the other one's when she says yes to him alone: %s", async (text, toWhom) => {
  const {hour, told} = await hear(ask, {text, ...toWhom});
  expect([hour, told]).toEqual([undefined, [expect.stringContaining('Lan đã giao cho tài xế khác cuốc')]]);
});

test.each([
  ['777', 1],
  ['888', 0],
])(
  'two dispatchers offer the same ride, and %s gives it to another driver: he has %i, by his "ok" to 888',
  async (senderId, count) => {
    // No `autoAccept` here: the ride becomes his by the "ok" that he writes himself below Hoa's
    // post.
    const t = startTestApp({filters: [noiBaiToCauGiay]});
    await pass();
    t.zalo.receives({...lan, msgId: 'post777', text: OFFER});
    await pass(120_000);
    t.zalo.receives({senderId: '888', senderName: 'Hoa', msgId: 'post888', text: OFFER});
    await pass(1000);
    t.zalo.receives({...OWN_WORDS, msgId: 'own', text: 'ok', ...quoting('post888', '888')});
    expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
    // The later spread wins, so Tuấn asks below the post of whichever dispatcher is to answer him.
    t.zalo.receives({...ask, ...quoting(`post${senderId}`, senderId)});
    t.zalo.receives({senderId, senderName: senderId, msgId: 'yes', text: 'ok em', ...quoting('ask', '9')});
    // His ride is tied to 888, whose post he has answered. When 777 gives hers away, that says
    // nothing of his, though both posts have the same words.
    expect(t.app.rides.activeAcceptedRides()).toHaveLength(count);
  },
);

// Half an hour later at the same fare is another ride, and so is one without an hour. Ten minutes
// later for 20k more is the same ride with new terms, so giving it away takes his.
test.each([
  ['Nội Bài về Cầu Giấy 350k đón 9h30', 9],
  ['Nội Bài về Cầu Giấy 350k', 9],
  ['Nội Bài về Cầu Giấy 370k đón 9h10', undefined], // She has corrected it.
])('she posts "%s" and gives it to another driver: his ride leaves at %s', async (text, hour) => {
  // Ids follow the order in `hear`: her new post is s0, this claim is s1, and her yes quotes s1.
  const claim = {...tuan, text: 'em nhận', ...quoting('s0')};
  expect(await hear({text}, claim, {text: 'ok em', ...quoting('s1')})).toMatchObject({hour});
});

test('what she gives to another driver, once she has sent ours to his customer, is her next ride on that way', async () => {
  const claim = {...tuan, text: 'em nhận', ...quoting('s1')};
  const next = {text: 'Nội Bài về Cầu Giấy 350k đón 9h10'};
  // The customer's number takes s0, which moves the new post to s1 and the claim to s2. The number
  // must come first: it settles his ride, so the later post is a new one.
  const said = [{text: 'khách 0912345678', ...PRIVATE}, next, claim, {text: 'ok', ...quoting('s2')}];
  expect(await hear(...said)).toMatchObject({hour: 9});
});

// The expected numbers stand newest ride first, so 15h comes before 11h. A number may stand before
// or after its hour and may have dots. In the fourth row 10h fits neither ride, so its number goes
// to none.
test.each([
  ['khách 0912345678', ['0912345678', undefined]],
  ['11h khách 0912345671\n15h khách 0912.345.675', ['0912345675', '0912345671']],
  ['11h em gửi số sau, 0912345675 là khách 15h', ['0912345675', undefined]],
  ['10h khách 0912345670, 15h khách 0912345675', ['0912345675', undefined]],
  ['khách 0912345671, 11h có gì gọi Hoa 0912345676', [undefined, '0912345671']],
])(
  'of several rides that he may have from her, "%s" is for the one that he has just asked for, or for those that it names',
  async (text, expected) => {
    const t = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
    await pass();
    for (const hour of [11, 15]) {
      t.zalo.receives({...lan, msgId: `${hour}`, text: `Nội Bài về Cầu Giấy 350k đón ${hour}h`});
      await pass(10 * 60_000);
    }
    t.zalo.receives({...lan, ...PRIVATE, msgId: 'number', text});
    const phones = t.app.rides.activeAcceptedRides().map(({customerPhone}) => customerPhone);
    expect(phones).toEqual(expected);
  },
);

/**
 * The form of a ride in the table below: its hour, a "?" while the poster hasn't answered him for
 * it, then the customer's number.
 */
const KEPT = '14h 0912345678';
// The 14h ride was posted last and comes first. A message that names no hour goes to a ride by
// what is still lacking or already settled: "khách lùi 30p" moves the answered one from 14h to
// 14.5h.
test.each<[rides: string[], ...said: Partial<ZaloRealtimeMessage>[]]>([
  [[KEPT, '20h?'], {text: 'kh 0912345678 cột 9', ...PRIVATE}],
  [[KEPT, '20h?'], {text: 'khách 0912345678', ...PRIVATE}, {text: 'hết khách rồi em', ...PRIVATE}],
  [['20h?'], {text: 'hết khách rồi em', ...PRIVATE}],
  [['14.5h', '20h?'], {text: 'khách lùi 30p', ...PRIVATE}],
  [['20h?'], {text: 'khách hủy r e', ...PRIVATE}],
  [['14h', '20h'], {text: 'khách 20h huỷ nhé, à không, vẫn đi', ...PRIVATE}],
  [['14h', '20h 0912345678'], {text: 'khách 20h 0912345678', ...PRIVATE}],
  [['14h', '20h 0912345678'], {text: '0912345678 khách em nhé', ...quoting('901', 'driver')}],
  // The second number is a later customer's: of the ride that has none, and else he reads it.
  [
    [KEPT, '20h 0987654321'],
    {text: 'khách 0912345678', ...PRIVATE},
    {text: 'khách 0987654321', ...PRIVATE},
    {text: 'khách 0909090909', ...PRIVATE},
  ],
  // Her own number, for all.
  [
    [KEPT, '20h?'],
    {text: 'tắc quá', isSelf: true, senderId: 'driver'},
    {text: 'LH 0909090909'},
    {text: '0912345678', ...PRIVATE},
  ],
  // Of the ride that he has lost she says nothing more of the other one.
  [
    ['20h?'],
    {text: 'khách huỷ rồi em', ...quoting('902', 'driver')},
    {text: 'hết rồi em nhé', ...quoting('902', 'driver')},
    {text: 'khách huỷ r nhé', ...quoting('902', 'driver')},
  ],
])(
  'a poster has answered the driver for a ride at 14h, and not for one at 20h: he has %j after %j',
  async (expected, ...said) => {
    const t = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
    await pass();
    // The order gives the ids: 20h is answered with 901 and 14h with 902, which the quotes in the
    // table rely on.
    for (const hour of [20, 14]) {
      t.zalo.receives({...lan, msgId: `${hour}`, text: `Nội Bài về Cầu Giấy 350k đón ${hour}h`});
      await pass(60 * 60_000);
    }
    // Her "ok e" to 902 comes before the messages of each case, so only the 14h ride starts as
    // heard.
    for (const [index, message] of [{text: 'ok e', ...quoting('902', 'driver')}, ...said].entries()) {
      t.zalo.receives({...lan, msgId: `s${index}`, ...message});
      await pass(60_000);
    }
    const rides = t.app.rides.activeAcceptedRides().map(({match, customerPhone = '', isPosterHeard}) => {
      const hour = `${(match.segment.departureMinute ?? 0) / 60}h${isPosterHeard ? '' : '?'}`;
      return `${hour} ${customerPhone}`.trim();
    });
    expect(rides).toEqual(expected);
  },
);

// The number counts the lines of her list, not his rides: he has only one, and it is number 2. An
// hour of 10 shows that the delay outlived the restart as well.
test.each([
  ['cuốc 1 huỷ rồi em', [10]],
  ['cuốc 2 huỷ rồi em', []],
  ['Cuốc 1 khách huỷ', [10]],
  ['cuốc 3 khách k đi nữa', [10]],
  ['1 khách huỷ rồi em', [10]], // There may be another one.
])(
  'he has the second ride of a list, whose hour was moved, and after a restart its poster writes "%s": he has %j',
  async (text, hours) => {
    const before = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
    await pass();
    // Only the second line goes to Cầu Giấy, so it is the one ride that the filter takes.
    const list = '1. 15h Nội Bài - Hà Đông 350k\n2. 9h Nội Bài - Cầu Giấy 300k\n3. 17h Nội Bài - Vinh 2tr';
    before.zalo.receives({...lan, msgId: 'post', text: list});
    await pass(60_000);
    before.zalo.receives({...lan, ...PRIVATE, msgId: 'moved', text: 'khách delay 10h mới hạ'});
    before.stop();
    // The new app gets the memory and no filters, so the ride and its place in the list can come
    // from nowhere else.
    const t = startTestApp({memory: before.memory});
    await pass();
    t.zalo.receives({...lan, ...PRIVATE, msgId: 'off', text});
    const rides = t.app.rides.activeAcceptedRides();
    expect(rides.map(({match}) => (match.segment.departureMinute ?? 0) / 60)).toEqual(hours);
  },
);

test('she has called his ride off, and writes that she meant another customer: he hears it, and decides himself', async () => {
  const {hour, told} = await hear(
    {text: 'Khách huỷ rồi em', ...PRIVATE},
    {text: 'à nhầm khách khác em ơi, em vẫn chạy nhé', ...PRIVATE},
  );
  // The ride doesn't come back by itself, but her last words must still be spoken to him.
  expect([hour, told.at(-1)]).toEqual([undefined, 'Lan nhắn: à nhầm khách khác em ơi, em vẫn chạy nhé']);
});

const CORRECTED = OFFER.replace('350k', '370k');
// The columns after the new post are the fares of the rides he still has, and how many offers stay
// open. An open count of 1 means that the new post is still his to take, and 0 that her words have
// closed it.
test.each([
  // It may be another ride of his of which she speaks: he takes the new one himself.
  ['below the new post', CORRECTED, ['350k'], 1, {text: 'ok em'}],
  ['to his "ok"', CORRECTED, ['350k'], 1, {text: 'ok em', ...OWN}],
  ['to his "ok"', CORRECTED, ['350k'], 1, {text: '370k em đi không', ...OWN}],
  ['in private', CORRECTED, ['350k'], 1, {text: 'khách 0912345678', ...PRIVATE}],
  // Perhaps she has deleted the first post as he has that ride.
  ['to all below the new post', CORRECTED, ['350k'], 0, {text: 'ok em', ...quoting('new', '777')}],
  ['to another driver', CORRECTED, ['350k'], 0, {text: 'ok em', ...quoting('ask')}],
  ['to his "ok"', CORRECTED, [], 1, {text: 'hết rồi em', ...OWN}],
  ['to his "ok"', OFFER.replace('9h', '10h'), ['350k'], 1, {text: 'ok em', ...OWN}],
  ['below her next post', 'Nội Bài về Mỹ Đình 350k', ['350k'], 0, {text: 'khách huỷ nhé', ...quoting('new', '777')}],
])(
  'she has deleted the post that the app has answered, and speaks %s after "%s": he has the ride for %j, and %i are open',
  async (_, text, fares, open, said) => {
    const t = startTestApp({filters: [{...fromAirport, autoAccept: true}]});
    await pass();
    t.zalo.receives({...lan, msgId: 'post', text: OFFER});
    await pass(60_000);
    t.zalo.recalls({msgId: 'post'});
    t.zalo.receives({...lan, msgId: 'new', text});
    await pass(10_000);
    // Only the row that quotes "ask" needs Tuấn's question, and it has to arrive before her answer
    // to it.
    if ('quote' in said && said.quote.globalMsgId === 'ask') t.zalo.receives({...ask, ...quoting('new', '777')});
    // Emptied in place, so that the count at the end covers her last message alone.
    t.phone.spoken.length = 0;
    t.zalo.receives({...lan, msgId: 'said', ...said});
    const {activeAcceptedRides, isOpen, state} = t.app.rides;
    expect(activeAcceptedRides().map(({match}) => `${(match.segment.priceVnd ?? 0) / 1000}k`)).toEqual(fares);
    expect(state.getState().cards.filter(isOpen)).toHaveLength(open);
    const isLost = fares.length === 0;
    // A loss is spoken twice, as her words and as what has become of the ride. The cancellation
    // below her next post concerns no ride of his, so it isn't spoken.
    expect(t.phone.spoken).toHaveLength(isLost ? 2 : said.text === 'khách huỷ nhé' ? 0 : 1);
  },
);

test('what names another place right below his "ok" may be about another customer: he reads it, and does not hear it', async () => {
  const text = 'đón thêm 1 người ở Phú Đô';
  expect(await hear({text})).toEqual({hour: 9, shown: text, told: []});
});

test('a page of rules that a poster sends along keeps no ride waiting for the voice', async () => {
  // Some 1400 characters: the screen shows them whole, and the voice must stop before 220.
  const {shown, told} = await hear({...PRIVATE, text: 'Vào cuốc đúng giờ, không bỏ khách. '.repeat(40)});
  expect(shown?.length).toBeGreaterThan(1000);
  expect(told[0]?.length).toBeLessThan(220);
});

test('the driver reads the address of a place, and does not have it spelled to him', async () => {
  const text = 'Khách ở đây em https://maps.example/5xWq';
  expect(await hear({...PRIVATE, text})).toMatchObject({shown: text, told: ['Lan nhắn: Khách ở đây em đường dẫn']});
});

// Her answer quotes nothing, so the call by name leads to Tuấn's message, and the quote in that
// one leads to the post.
test.each([
  ['em nhận', '@Tuấn vâng anh'],
  ['còn không chị', '@Tuấn ok nhé'],
])(
  'the poster calls another driver, who has written "%s", by his name: "%s", and the ride is his',
  async (asked, text) => {
    const t = startTestApp({filters: [noiBaiToCauGiay]});
    await pass();
    t.zalo.receives({...lan, msgId: 'post', text: OFFER});
    t.zalo.receives({...ask, text: asked});
    t.zalo.receives({...lan, msgId: 'yes', text, mentions: [{uid: '9', pos: 0, len: 5, type: 0}]});
    expect(t.app.rides.state.getState().cards.filter(t.app.rides.isOpen)).toEqual([]);
  },
);

test('after a restart the driver is not told what he has read and answered in the messenger itself', async () => {
  const filters = [{...noiBaiToCauGiay, autoAccept: true}];
  const before = startTestApp({filters});
  await pass();
  before.zalo.receives({...lan, msgId: 'post', text: OFFER});
  await pass(1000);
  before.stop();
  const t = startTestApp({memory: before.memory});
  await pass(60_000);
  const own = {...PRIVATE, isSelf: true, senderId: 'driver', text: 'vâng chị'};
  const timestampMs = Date.now();
  const said = {...lan, ...PRIVATE, text: 'khách ở cột 9'};
  // Her message is 20 seconds older than his own reply, which shows that he had read it.
  t.zalo.replays({...said, msgId: 'p1', timestampMs: timestampMs - 20_000}, {...own, msgId: 'p2', timestampMs});
  await pass();
  expect(t.phone.spoken).toEqual([]);
  // The same words under a new id are spoken, so it was his reply that kept the first ones silent,
  // not the text.
  t.zalo.receives({...said, msgId: 'p3'});
  expect(t.phone.spoken).toEqual(['Lan nhắn: khách ở cột 9']);
});

test('her yes to the driver who has a ride of her list leaves him the others on offer', async () => {
  const t = startTestApp({filters: [fromAirport]});
  await pass();
  t.zalo.receives({...lan, msgId: 'post', text: '9h Nội Bài - Cầu Giấy 300k\n15h Nội Bài - Hà Đông 350k'});
  await pass(1000);
  // Reads the state anew at each call, before and after he takes the first ride.
  const listOpen = () => t.app.rides.state.getState().cards.filter(t.app.rides.isOpen);
  const [card] = listOpen();
  if (card) await t.app.rides.handleAcceptCard(card);
  t.zalo.receives({...lan, msgId: 'yes', text: 'ok em', ...OWN});
  // The comparison covers the length of the list too: a second open card, or none, would fail.
  expect(listOpen()).toMatchObject([{match: {segment: {destId: 'ha_dong'}}}]);
});

test('she answers another driver in the group while the chat with her is open: he hears of it', async () => {
  const t = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  await pass();
  t.zalo.receives({...lan, msgId: 'post', text: OFFER});
  await pass(1000);
  // The open chat is the private one, but her answer to Tuấn comes in the group, so it must still
  // be spoken.
  t.app.chat.openDirectChat('777', 'Lan');
  t.zalo.receives(ask);
  t.zalo.receives({...lan, msgId: 'yes', text: 'Tuấn chạy nhé'});
  expect(t.phone.spoken.at(-1)).toBe('Lan trả lời Tuấn: Tuấn chạy nhé');
});

test('a ride that the driver has lost is open again, too, when its poster refuses the next one who asks', async () => {
  const t = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  await pass();
  t.zalo.receives({...lan, msgId: 'post', text: OFFER});
  await pass(1000);
  t.zalo.receives({...lan, ...PRIVATE, msgId: 'gone', text: 'hết rồi em'});
  // She quotes her first post instead of writing a new offer, so the ride that was gone has to
  // open again from the old card.
  t.zalo.receives({...lan, msgId: 'again', text: 'bác kia hỏng xe, ai đi giúp em', ...quoting('post', '777')});
  t.zalo.receives(ask);
  t.zalo.receives({...lan, msgId: 'no', text: 'xe em mấy chỗ', ...quoting('ask')});
  // Tuấn's claim alone must not keep the ride closed once she has answered him with a question
  // instead of a yes.
  expect(t.app.rides.state.getState().cards.filter(t.app.rides.isOpen)).toHaveLength(1);
  await pass();
  expect(t.phone.spoken.at(-1)).toBe('Lan nhắn: bác kia hỏng xe, ai đi giúp em');
});
