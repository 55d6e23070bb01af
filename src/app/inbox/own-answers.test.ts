/*
 * Drives the whole test app through chat messages and checks whether a ride goes to the driver,
 * stays with him or leaves him. `say` books the ride of OFFER, plays a conversation that ends with
 * the driver's own message, and reports whether the ride was given away. The tests that don't use
 * it start unbooked. Quotes reach earlier messages by the ids under which those were received, so
 * the ids have to agree across the steps.
 */
import {expect, test} from 'vitest';
import {isCancelled, isTakenByOther} from '../../pipeline/ride-state';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

const OFFER = 'Nội Bài về Cầu Giấy 350k đón 10h30';
const own = {isSelf: true, senderId: 'driver', senderName: 'Tôi'};
const quoting = (globalMsgId: string, msg: string, ownerId: string) => ({
  quote: {globalMsgId, msg, ownerId, cliMsgId: '', cliMsgType: 1, ts: Date.now()},
});
/**
 * The thread id of a private chat is the other person's id: 777 is the poster, and a row that then
 * sets 9 writes to somebody else.
 */
const inPrivate = {threadType: 'USER', threadId: '777'} as const;

type Said = Parameters<ReturnType<typeof startTestApp>['zalo']['receives']>[0];

/** The driver has taken the offer, then these are written, the last by himself. */
async function say(...said: Said[]) {
  const t = startTestApp({filters: [noiBaiToCauGiay]});
  await pass();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  const [card] = t.app.rides.state.getState().cards;
  if (card) await t.app.rides.handleAcceptCard(card);
  expect(t.app.saved.getState().bookedSlots).toHaveLength(1);
  for (const [index, message] of said.entries()) {
    await pass(5000);
    // The order of the spreads matters: the last message becomes the driver's by itself, and
    // whatever a row sets wins over that and over the default id. An earlier message of his must
    // spread `own` in the row.
    t.zalo.receives({msgId: `s${index}`, ...(index === said.length - 1 && own), ...message});
  }
  await pass();
  const isGiven = t.app.rides.state.getState().cards.some(card => isCancelled(card) || isTakenByOther(card));
  // The state of the card and the booked hours have to agree, whichever result the row expects.
  expect(t.app.saved.getState().bookedSlots).toHaveLength(isGiven ? 0 : 1);
  return isGiven;
}

const chatter = {text: 'Tối nay mưa to nhỉ', senderId: '9', senderName: 'Ba'};
const otherOffer = {text: 'Hà Đông đi Nam Định 600k 18h'};

// In doubt the ride stays with the driver. OFFER leaves at 10h30, so "huỷ cuốc 10h30" gives it
// back, while 11h fits no ride of his. The id x1 was never received, so there only the quoted text
// can tell that another trip is meant.
test.each<[string, boolean, Said[]]>([
  ['right after his "ok"', true, [{text: 'em bấm nhầm ạ'}]],
  ['quoting his "ok"', true, [chatter, {text: 'nhầm ạ', ...quoting('901', 'ok', 'driver')}]],
  ['quoting the offer', true, [chatter, {text: 'em không chạy được ạ', ...quoting('m1', OFFER, '777')}]],
  ['after its poster has spoken', true, [{text: 'ok em'}, {text: 'lộn, tui hông lấy cuốc này nha'}]],
  ['to its poster alone', true, [chatter, {text: 'huỷ giúp em ạ', ...inPrivate}]],
  ['by its hour', true, [{text: 'huỷ cuốc 10h30 giúp em ạ'}]],
  ['by another hour', false, [{text: 'huỷ cuốc 11h giúp em ạ'}]],
  ['after another offer', false, [otherOffer, {text: 'cho người khác giúp em ạ'}]],
  ['about another ride', false, [chatter, {text: 'huỷ giúp em ạ', ...quoting('x1', otherOffer.text, '777')}]],
  [
    'to its poster, who asks for more',
    false,
    [
      {text: 'Em chạy thêm cuốc 18h nữa nhé', ...inPrivate},
      {text: 'dạ cho người khác giúp em', ...inPrivate},
    ],
  ],
  ['to somebody else', false, [{text: 'huỷ giúp em ạ', ...inPrivate, threadId: '9'}]],
])('the driver gives his ride back %s: %s', async (_, isGiven, said) => {
  expect(await say(...said)).toBe(isGiven);
});

test.each([
  ['ok ib', true],
  ['em đi nhé', true],
  ['ok em đợi chị hỏi khách đã', false],
])(
  'the driver offers his ride to others by hand, and answers one who asks for it "%s": given %s',
  async (text, isGiven) => {
    // The booked ride, offered in another group and in shorter words, has to be recognised as the
    // same one. `say` adds the driver's identity to the third message only, hence `own` in the
    // first.
    const offered = {msgId: 'p1', text: 'Bận quá, ai chạy giúp NB - Cầu Giấy 10h30 350k', threadId: '5678'};
    const asked = {msgId: 'p2', text: 'em nhận', threadId: '5678', senderId: '9', senderName: 'Đức'};
    const said: Said[] = [
      {...own, ...offered},
      {...asked, ...quoting('p1', offered.text, 'driver')},
      {text, threadId: '5678', ...quoting('p2', asked.text, '9')},
    ];
    expect(await say(...said)).toBe(isGiven);
  },
);

const tuan = {senderId: '777', senderName: 'Anh Tuấn'};
const calling = (uid: string, text: string, isMentioningSelf: boolean): Said => ({
  text,
  isMentioningSelf,
  mentions: [{uid, pos: 0, len: text.indexOf(' ok'), type: 0}],
});

// The third entry is what the driver writes to the offer. The same "vâng ạ" books the ride after
// "a ở gần, a đi nhé" but not after a remark about traffic: his words must ask for the ride, and
// the yes must be the poster's and meant for him.
test.each<[string, boolean, string, Said[]]>([
  ['quoting it', true, 'em gần đó ạ', [chatter, {...tuan, text: 'ok em', ...quoting('own', '', 'driver')}]],
  ['right below it', true, '5p em có mặt', [{...tuan, text: 'ok ib'}]],
  ['by his name', true, 'em qua luôn nhé', [chatter, {...tuan, ...calling('driver', '@Tôi ok em', true)}]],
  ['in other words', true, 'a ở gần, a đi nhé', [{...tuan, text: 'vâng ạ', ...quoting('own', '', 'driver')}]],
  ['to a remark', false, 'đường tắc lắm em', [{...tuan, text: 'vâng ạ', ...quoting('own', '', 'driver')}]],
  ['of somebody else', false, 'em gần đó ạ', [{...chatter, text: 'ok em'}]],
  ['to another driver', false, 'em gần đó ạ', [{...tuan, ...calling('9', '@Ba ok em', false)}]],
  ['to his apology', false, 'em bấm nhầm ạ', [{...tuan, text: 'ok em', ...quoting('own', '', 'driver')}]],
  ['to a refusal', false, 'xa quá em không đi được', [{...tuan, text: 'ok em', ...quoting('own', '', 'driver')}]],
])('a yes %s to what the driver has written to an offer gives him the ride: %s', async (_, isHis, text, said) => {
  const t = startTestApp({filters: [noiBaiToCauGiay]});
  await pass();
  t.zalo.receives({...tuan, msgId: 'm1', text: OFFER});
  await pass(5000);
  t.zalo.receives({...own, msgId: 'own', text, ...quoting('m1', OFFER, '777')});
  for (const [index, message] of said.entries()) {
    await pass(5000);
    t.zalo.receives({msgId: `s${index}`, ...message});
  }
  await pass();
  expect(t.app.saved.getState().bookedSlots).toHaveLength(isHis ? 1 : 0);
});

test('a ride that the driver offers by hand is not taken for him where others copy it', async () => {
  const t = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  await pass();
  t.zalo.receives({...own, msgId: 'm1', text: OFFER, threadId: '5678'});
  await pass(60_000);
  t.zalo.receives({...tuan, msgId: 'm2', text: OFFER});
  await pass(5000);
  // With `autoAccept` on, any answer here would claim for the driver the ride that he himself
  // posted a minute earlier.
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
    t.zalo.answerSend = async () => ({ok: false, errorKind: 'NETWORK', error: '', userMessageVi: '', latencyMs: 5});
    await pass();
    t.zalo.receives({...tuan, msgId: 'm1', text: OFFER});
    t.zalo.receives({msgId: 'm2', text: 'Nội Bài về Cầu Giấy 400k đón 15h', senderId: '888', senderName: 'Lan'});
    await pass(1000);
    const card = t.app.rides.state.getState().cards.find(({message}) => message.text === OFFER);
    if (card) await t.app.rides.handleAcceptCard(card);
    expect([t.phone.pageReplies.length, t.phone.copied.length]).toEqual(canPageReply ? [1, 0] : [0, 1]);
    await pass(20_000);
    // Lan's offer is the newer one, so matching this "ok" with the nearest offer above would book
    // the wrong ride. It has to find the card that was tapped.
    t.zalo.receives({...own, msgId: 'own', text: 'ok'});
    expect(t.app.rides.activeAcceptedRides()).toMatchObject([{message: {text: OFFER}}]);
    t.zalo.receives({...tuan, msgId: 'a1', text: 'khách huỷ rồi em', ...quoting('own', 'ok', 'driver')});
    expect(t.app.rides.activeAcceptedRides()).toEqual([]);
  },
);
