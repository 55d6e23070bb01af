/*
 * Plays short conversations in the group and in private, and checks which rides the driver ends up
 * with. In nearly all of them his own words or the poster's reply take the ride, without a tap on
 * a card. The first table counts booked hours, the second follows a customer's number to the right
 * ride, and the single tests cover reposts, two rides at one hour, his own offers and an answer
 * that the app failed to send.
 */
import {expect, test} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import type {ZaloRealtimeMessage} from '../../zalo';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

const OFFER = 'Nội Bài về Cầu Giấy 350k đón 10h30';
const NEXT = 'Nội Bài về Hà Đông 300k đón 14h';
/**
 * Lies outside the route of `noiBaiToCauGiay`, yet two rows expect it to be booked: a ride can
 * become his without fitting a filter.
 */
const UNSHOWN = 'Hải Phòng đi Hà Nội 700k đón 18h';
const own = {isSelf: true, senderId: 'driver', senderName: 'Tôi'};
const tuan = {senderId: '777', senderName: 'Anh Tuấn'};
const quoting = (globalMsgId: string, msg: string, ownerId: string) => ({
  quote: {globalMsgId, msg, ownerId, cliMsgId: '', cliMsgType: 1, ts: Date.now()},
});
/**
 * Works only while the tests receive OFFER under the id m1. Its `ts` is read once, when the module
 * loads, and not when a message is sent.
 */
const below = quoting('m1', OFFER, '777');
const inPrivate = {threadType: 'USER', threadId: '777'} as const;
const calling = {isMentioningSelf: true, mentions: [{uid: 'driver', pos: 0, len: 4, type: 0 as const}]};

// A claim that quotes the offer books the ride at once; a question or a haggle like "lên 400k thì
// ok" does not. A bare "ok" without a quote books nothing until the poster agrees: 0 hours alone,
// 1 after "ok em, check ib". Her yes can't turn a refusal into a claim, so "em đi không kịp" stays
// at 0 even when she quotes it. A yes from sender 9 gives nothing either, as the offer isn't his.
test.each<[hours: number, ...said: Partial<ZaloRealtimeMessage>[]]>([
  [1, {...own, text: 'em nhận ạ', ...below}],
  [0, {...own, text: 'khách mấy người ạ', ...below}],
  [1, {...own, text: 'em nhận ạ, xe em không hút thuốc', ...below}],
  [0, {...own, text: 'lên 400k thì ok', ...below}],
  [0, {...own, text: '400 em chạy nhé', ...below}],
  [0, {...own, text: 'ok'}],
  [1, {...own, text: 'ok'}, {text: 'ok em, check ib'}],
  [1, {text: UNSHOWN}, {...own, text: 'ok'}, {text: 'ok em'}],
  [1, {...own, text: 'dạ em nhận ạ'}, {text: 'ok em'}],
  [1, {...own, text: '350 em chạy nhé'}, {text: 'vâng em'}],
  [1, {...own, text: 'dạ em nhận ạ'}, {text: 'em nhận đi'}],
  [1, {...own, text: 'dạ em nhận ạ'}, {senderId: '9', text: 'tắc quá ae ơi'}, {text: 'ok em'}],
  [1, {...own, text: 'dạ em nhận ạ'}, {text: '@Tôi ok em', ...calling, ...below}],
  [0, {...own, text: 'em đi được ạ'}, {text: 'nhận ib em nhé'}],
  [0, {...own, text: 'em nhận'}, {text: 'Chốt thổi cồn đầu cầu Chương Dương', ...inPrivate}],
  [1, {...own, text: 'ok'}, {text: 'ok em, khách 0912345678', ...inPrivate}],
  [1, {...own, text: 'dạ em nhận ạ', ...inPrivate}, {text: 'ok em', ...inPrivate}],
  // With the customer's number she gives him her ride, and by a yes below her quoted post, whatever he has said.
  [1, {...own, text: 'em ở ngay cột 9'}, {text: 'khách 0912345678', ...inPrivate}],
  [1, {text: UNSHOWN}, {...own, text: 'em ở ngay đây'}, {text: 'khách 0912345678', ...inPrivate}],
  [1, {...own, text: 'còn không chị?', ...below}, {text: 'ok em'}],
  [0, {...own, text: 'còn không chị?', ...below}, {text: 'xong rồi em'}],
  [0, {...own, text: 'em đi không kịp', ...below}, {text: 'ok em'}],
  [0, {...own, text: 'Em bận rồi chị ơi', ...below}, {text: 'ok em'}],
  [1, {...own, text: 'cho em nhé'}, {text: 'ok em', ...quoting('s0', 'cho em nhé', 'driver')}],
  [0, {...own, text: 'em đi không kịp'}, {text: 'ok em', ...quoting('s0', 'em đi không kịp', 'driver')}],
  [0, {...own, text: 'cho em nhé'}, {text: 'xong rồi em', ...quoting('s0', 'cho em nhé', 'driver')}],
  [0, {...own, text: 'em nhận'}, {...own, text: 'em bấm nhầm ạ', ...below}, {text: 'ok em'}],
  [0, {...own, text: 'tắc quá'}, {text: 'ok em', ...inPrivate}],
  [0, {...own, text: 'ok'}, {text: 'xe em mấy chỗ'}],
  [0, {...own, text: 'đường tắc lắm em'}, {text: 'ok em'}],
  [0, {senderId: '9', text: 'tối đá bóng không'}, {...own, text: 'ok anh'}, {senderId: '9', text: 'ok em'}],
  [0, {senderId: '9', text: 'em nhận', ...below}, {...own, text: 'ok em', ...quoting('s0', 'em nhận', '9')}],
  [0, {text: 'hết rồi ạ', ...below}, {...own, text: 'ok chị', ...quoting('s0', 'hết rồi ạ', '777')}],
  [1, {text: 'còn khách nhé', ...below}, {...own, text: 'ok chị', ...quoting('s0', 'còn khách nhé', '777')}],
  // The driver gives a ride back by its button, and not in words.
  [1, {...own, text: 'ok', ...below}, {...own, text: 'em đang trả khách, 20p nữa ra được'}],
])('the driver has %i booked hours after %j', async (hours, ...said) => {
  const t = startTestApp({filters: [noiBaiToCauGiay]});
  await pass();
  t.zalo.receives({...tuan, msgId: 'm1', text: OFFER});
  for (const [index, message] of said.entries()) {
    await pass(5000);
    // Messages are Tuấn's unless the row says otherwise. A row that sets only `senderId` keeps his
    // name, so the id alone tells the senders apart. Numbering starts at s0, which is thus the
    // row's first message and not the offer; the rows that quote s0 depend on this.
    t.zalo.receives({...tuan, msgId: `s${index}`, ...message});
  }
  await pass();
  expect(t.app.saved.getState().bookedSlots).toHaveLength(hours);
});

const CLAIMS = {...own, text: 'em nhận'};
// The claim may leave open which ride is meant. "Số 2" picks the second of the list, so the number
// goes to Hà Đông; after a plain "em nhận" the place in the poster's message decides. In the last
// two rows NEXT is posted after the claim, and a number without a place must still go to the ride
// he holds, without booking NEXT as a second one.
test.each<[told: string, his: string[], ...said: Partial<ZaloRealtimeMessage>[]]>([
  ['khách 0912345678', ['ha_dong 0912345678'], {text: `1. ${OFFER}\n2. ${NEXT}`}, {...own, text: 'em nhận số 2'}],
  ['khách Hà Đông 0912345678', ['ha_dong 0912345678'], {text: `1. ${OFFER}\n2. ${NEXT}`}, CLAIMS],
  ['khách Cầu Giấy 0912345678', ['cau_giay 0912345678'], {text: OFFER}, {text: NEXT}, CLAIMS],
  // Whatever the driver has written since.
  [
    '0912345678',
    ['cau_giay 0912345678'],
    {text: OFFER},
    CLAIMS,
    {text: NEXT},
    {...own, text: 'em tới rồi', ...inPrivate},
  ],
  // The poster tells the driver the number of his ride once more.
  [
    '0912345678 em nhé',
    ['cau_giay 0912345678'],
    ...[{text: OFFER}, CLAIMS, {text: '0912345678', ...inPrivate}, {text: NEXT}, {...own, text: 'mấy khách ạ'}],
  ],
])('the poster tells the driver "%s" in private, and he has %j', async (told, his, ...said) => {
  // Only the origin is set, so that OFFER and NEXT both fit and the filter can't settle which ride
  // is meant.
  const t = startTestApp({filters: [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})]});
  await pass();
  for (const [index, message] of [...said, {text: told, ...inPrivate}].entries()) {
    t.zalo.receives({...tuan, msgId: `s${index}`, ...message});
    await pass(5000);
  }
  const rides = t.app.rides.activeAcceptedRides();
  // Comparing the whole list also catches a ride too many, or the right ride without its number.
  expect(rides.map(({match, customerPhone}) => `${match.segment.destId} ${customerPhone}`)).toEqual(his);
});

test('a ride that the driver takes below an old post is his on the card that a newer one has', async () => {
  const t = startTestApp({filters: [noiBaiToCauGiay]});
  await pass();
  const text = `${OFFER} 0912345678`;
  t.zalo.replays({msgId: 'm1', text, senderId: '888', senderName: 'Lan', timestampMs: Date.now() - 8 * 60_000});
  await pass();
  t.zalo.receives({...tuan, msgId: 'm2', text});
  await pass(1000);
  // He quotes Lan's post of eight minutes ago, while the card expected below carries the id of
  // Tuấn's repost, m2. The quoted id alone therefore can't find it.
  t.zalo.receives({...own, msgId: 'own', text: 'ok', ...quoting('m1', text, '888')});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toMatchObject([{id: 'zws_1234_m2'}]);
});

test('a ride that the driver takes in the messenger is his, too, where he has another one at its hour', async () => {
  const t = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  await pass();
  t.zalo.receives({...tuan, msgId: 'm1', text: OFFER});
  await pass(60_000);
  const text = 'Nội Bài về Hà Đông 300k đón 10h30';
  t.zalo.receives({msgId: 'm2', text, senderId: '888', senderName: 'Lan'});
  // `autoAccept` has taken Tuấn's ride for 10h30 by now. A clash of hours must not undo what the
  // driver has promised in his own words, so both rides stay.
  t.zalo.receives({...own, msgId: 'own', text: 'dạ em nhận ạ', ...quoting('m2', text, '888')});
  await pass();
  expect(t.app.rides.activeAcceptedRides().map(({message}) => message.senderName)).toEqual(['Lan', 'Anh Tuấn']);
});

test('a ride that the driver offers by hand is not taken for him where others copy it', async () => {
  const t = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  await pass();
  // The trailing space makes the two texts differ, so a plain comparison of strings would miss the
  // copy.
  t.zalo.receives({...own, msgId: 'm1', text: `${OFFER} `, threadId: '5678'});
  await pass(60_000);
  t.zalo.receives({...tuan, msgId: 'm2', text: OFFER});
  await pass(5000);
  expect(t.zalo.sent).toEqual([]);
});

test.each([
  ['on the messenger’s page', true],
  ['by the driver, who has been given the words to paste', false],
])(
  'an "ok" without a quote, written %s, takes the ride that he tapped, and its poster may answer below it',
  async (...row) => {
    const t = startTestApp({filters: [noiBaiToCauGiay]});
    const [, canPageReply] = row;
    t.phone.canPageReply = canPageReply;
    // The app's own send fails, which leaves the two ways of the table: a reply through the page,
    // or words copied for the driver to paste.
    t.zalo.answerSend = async () => ({ok: false, errorKind: 'NETWORK', error: '', userMessageVi: '', latencyMs: 5});
    await pass();
    t.zalo.receives({...tuan, msgId: 'm1', text: OFFER});
    t.zalo.receives({msgId: 'm2', text: 'Nội Bài về Cầu Giấy 400k đón 15h', senderId: '888', senderName: 'Lan'});
    await pass(1000);
    const card = t.app.rides.state.getState().cards.find(({message}) => message.text === OFFER);
    if (card) await t.app.rides.handleAcceptCard(card);
    expect([t.phone.pageReplies.length, t.phone.copied.length]).toEqual(canPageReply ? [1, 0] : [0, 1]);
    await pass(20_000);
    t.zalo.receives({...own, msgId: 'own', text: 'ok'});
    expect(t.app.rides.activeAcceptedRides()).toMatchObject([{message: {text: OFFER}}]);
    // Quoting the "ok" must lead back to the tapped ride. Nothing is awaited before the check, so
    // the ride has to be gone as soon as the message is received.
    t.zalo.receives({...tuan, msgId: 'a1', text: 'khách huỷ rồi em', ...quoting('own', 'ok', 'driver')});
    expect(t.app.rides.activeAcceptedRides()).toEqual([]);
  },
);
