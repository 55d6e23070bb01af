import {describe, expect, test} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import {describeDeparture} from '../../model/rides/departure';
import type {RideCard} from '../../ride/ride-card';
import {isClosed} from '../../ride/ride-state';
import {pass, startTestApp} from '../testing/start-test-app';
import {matchesOf} from './other-rides';

const list = `Chiều nay:
- Nội Bài về Cầu Giấy 13h 270k
- Nội Bài về Hà Đông 13h30 350k
- Nội Bài về Long Biên 16h 290k`;
const seats = `Hà Nội đi Tuyên Quang chiều nay:
15h Hà Đông 1 khách 250k
15h15 Mỹ Đình 2 khách 500k
16h Cầu Giấy 1 khách 250k`;

const filters = [
  buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'}),
  buildVisualRouteFilter({id: 'home', originId: 'ha_noi', destId: 'tuyen_quang'}),
];

const weekend = `Thứ 7
6h Hà Đông - Tuyên Quang 1 khách 250k
8h Mỹ Đình - Tuyên Quang 2 khách 500k
Chủ nhật
6h Hà Đông - Tuyên Quang 1 khách 250k`;

type TestApp = ReturnType<typeof startTestApp>;
const cardsOf = ({app}: TestApp) => app.rides.state.getState().cards;
/** Where the offered rides lead, or begin, card by card. */
const offered = (t: TestApp) =>
  cardsOf(t)
    .filter(card => t.app.rides.statusOf(card.id) === 'PENDING' && !isClosed(card))
    .map(card => matchesOf(card).map(({segment: {originId, destId}}) => (originId === 'noi_bai' ? destId : originId)));

/** The driver takes the first ride of the list. */
async function takeFirst(text: string) {
  const t = startTestApp({filters});
  await pass();
  t.zalo.receives({msgId: '7', text});
  await pass();
  for (const card of cardsOf(t)) await t.app.rides.handleAcceptCard(card);
  return t;
}
const quoting = (globalMsgId: string, msg: string, ownerId = '777') => ({
  quote: {globalMsgId, msg, cliMsgId: '', cliMsgType: 1, ts: Date.now(), ownerId},
});

const [NOON, AFTERNOON, EVENING] = [
  'Nội Bài về Cầu Giấy 13h 270k',
  'Nội Bài về Hà Đông 16h 350k',
  'Nội Bài về Long Biên 19h 290k',
];

test.each([
  ['a list', [NOON, AFTERNOON], [NOON, AFTERNOON, EVENING], ['cau_giay', 'ha_dong', 'long_bien']],
  ['a list without its first ride', [NOON, AFTERNOON], [AFTERNOON, EVENING], ['ha_dong', 'long_bien']],
  ['a single ride', [NOON], [EVENING, NOON], ['long_bien', 'cau_giay']],
])(
  'the driver hears what a poster adds to %s, and sees the latest until its last post is gone',
  async (_, before, now, seen) => {
    const t = startTestApp({filters});
    await pass();
    for (const [msgId, rides] of Object.entries({7: before, 8: now, 9: [...now, 'Ai đi ib em ạ']})) {
      t.zalo.receives({msgId, text: rides.join('\n')});
      await pass(5 * 60_000);
    }
    for (const msgId of ['7', '8']) t.zalo.recalls({msgId});
    expect(offered(t)).toEqual([seen]);
    expect(t.phone.spoken).toHaveLength(2);
    expect(t.phone.spoken[1]).toContain('Long Biên');
    for (const card of cardsOf(t)) await t.app.rides.handleAcceptCard(card);
    expect(t.zalo.sent).toMatchObject([{quote: {msgId: '9'}}]);
  },
);

test('a ride that a poster adds to the one that the driver has from him is heard of, and answered', async () => {
  const t = startTestApp({
    filters: [{...buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'}), autoAccept: true}],
  });
  await pass();
  const own = '19h Nội Bài - Hải Phòng 350k';
  t.zalo.receives({msgId: '7', text: own});
  await pass(60_000);
  t.zalo.receives({msgId: '8', text: `${own}\n15h Nội Bài - Cầu Giấy 320k`});
  await pass(5000);
  expect(t.phone.spoken).toHaveLength(2);
  expect(t.zalo.sent.map(({message}) => message)).toEqual(['@Anh Tuấn ok', '@Anh Tuấn ok 15h']);
});

test('a ride of a list comes when it pays enough at last', async () => {
  const t = startTestApp({filters: filters.map(filter => ({...filter, minPriceVnd: 280_000}))});
  await pass();
  for (const text of [NOON, NOON.replace('270', '300')].map(first => [first, AFTERNOON, EVENING].join('\n'))) {
    t.zalo.receives({msgId: text, text});
    await pass(60_000);
  }
  expect(offered(t)).toEqual([['cau_giay', 'ha_dong', 'long_bien']]);
  expect(t.phone.spoken[1]).toContain('Cầu Giấy');
});

test('each ride of a list shows the fare of the latest post, which its answer quotes', async () => {
  const t = startTestApp({filters});
  await pass();
  for (const [msgId, text] of Object.entries({7: AFTERNOON, 8: AFTERNOON.replace('350', '250')})) {
    t.zalo.receives({msgId, text: `${NOON}\n${text}`});
    await pass(60_000);
  }
  const [card] = cardsOf(t);
  expect(card?.zaloQuoteRef?.msgId).toBe('8');
  expect(card && matchesOf(card).map(({segment}) => segment.priceVnd)).toEqual([270_000, 250_000]);
});

test.each([350, 400, 100])(
  'the other rides of a list are answered below it, though one stands alone for %ik',
  async fare => {
    const t = startTestApp({filters: filters.map(filter => ({...filter, minPriceVnd: 200_000}))});
    await pass();
    for (const [msgId, text] of Object.entries({
      7: [AFTERNOON, EVENING].join('\n'),
      8: AFTERNOON.replace('350', `${fare}`),
    })) {
      t.zalo.receives({msgId, text});
      await pass(60_000);
    }
    const card = cardsOf(t).find(({alternateMatches}) => alternateMatches);
    const [match] = card?.alternateMatches ?? [];
    if (card && match) await t.app.rides.handleAcceptCard({...card, match});
    expect(t.zalo.sent).toMatchObject([{message: '@Anh Tuấn ok 19h', quote: {msgId: '7'}}]);
  },
);

describe('the driver has one ride of a list, and sees the others', () => {
  test('for which he has time, also when his poster agrees, and after a restart', async () => {
    const t = await takeFirst(list);
    expect(offered(t)).toEqual([['long_bien']]);
    t.zalo.receives({msgId: '8', text: 'ok em'});
    expect(offered(t)).toEqual([['long_bien']]);
    t.stop();

    const next = startTestApp({memory: t.memory});
    await pass();
    expect(offered(next)).toEqual([['long_bien']]);
    next.zalo.replays({msgId: '901', text: 'ok 13h', isSelf: true, ...quoting('7', list)}); // The driver's own answer once more.
    await pass();
    expect(next.app.rides.activeAcceptedRides()).toHaveLength(1);
    const card = cardsOf(next).find(({id}) => next.app.rides.statusOf(id) === 'PENDING');
    if (card) await next.app.rides.handleAcceptCard(card);
    expect(next.zalo.sent).toMatchObject([{message: '@Anh Tuấn ok 16h', quote: {msgId: '7'}}]);
  });

  test('but none that was taken while he had no time for it, when he has time again after a restart', async () => {
    const before = startTestApp({filters});
    await pass();
    before.zalo.receives({msgId: '7', text: list});
    before.zalo.receives({msgId: '8', text: 'Nội Bài về Gia Lâm 16h 300k', senderId: '9', senderName: 'Toàn'});
    await pass();
    const isHis = ({message}: RideCard) => message.text.includes('Gia Lâm');
    for (const card of cardsOf(before).filter(isHis)) await before.app.rides.handleAcceptCard(card);
    before.stop();

    const busy = startTestApp({memory: before.memory});
    await pass();
    expect(offered(busy)).toEqual([['cau_giay', 'ha_dong']]);
    busy.zalo.receives({msgId: '9', text: 'Long Biên có xe rồi ạ', ...quoting('7', list)});
    for (const card of cardsOf(busy).filter(isHis)) busy.app.rides.handleDismissCard(card.id);
    await pass();
    busy.stop();
    const free = startTestApp({memory: before.memory});
    await pass();
    expect(offered(free)).toEqual([['cau_giay', 'ha_dong']]);
  });

  test('also when his poster has posted the list again with another ride on top', async () => {
    const t = startTestApp({filters});
    await pass();
    const rides = '13h Nội Bài - Hà Đông 250k\n16h Nội Bài - Long Biên 250k';
    for (const [msgId, text] of Object.entries({7: rides, 8: `9h Hải Phòng - Vinh 2tr\n${rides}`})) {
      t.zalo.receives({msgId, text});
      await pass(5000);
    }
    const [card] = cardsOf(t);
    const [match] = card?.alternateMatches ?? [];
    if (card && match) await t.app.rides.handleAcceptCard({...card, match});
    expect(offered(t)).toEqual([['ha_dong']]);
  });

  test('and is not offered his own on an older card of the list', async () => {
    const t = startTestApp({filters});
    await pass();
    for (const msgId of ['7', '8']) {
      t.zalo.receives({msgId, text: list});
      await pass(11 * 60_000);
    }
    const [latest] = cardsOf(t);
    const last = latest?.alternateMatches?.at(-1);
    if (latest && last) await t.app.rides.handleAcceptCard({...latest, match: last});
    expect(offered(t)).toEqual([
      ['cau_giay', 'ha_dong'],
      ['cau_giay', 'ha_dong'],
    ]);
  });

  test('alone, when the list is posted again hours later', async () => {
    const t = await takeFirst(seats);
    await pass(2 * 60 * 60_000);
    t.zalo.receives({msgId: '8', text: seats});
    await pass();
    expect(offered(t)).toEqual([
      ['my_dinh', 'cau_giay'],
      ['my_dinh', 'cau_giay'],
    ]);
    await pass(24 * 60 * 60_000);
    t.zalo.receives({msgId: '9', text: seats}); // Of the next day.
    await pass();
    expect(offered(t)[0]).toEqual(['ha_dong', 'my_dinh', 'cau_giay']);
  });

  test('shared customers beside his own, until the last post is deleted', async () => {
    const t = await takeFirst(seats);
    for (const [msgId, seconds] of Object.entries({8: 20, 9: 61})) {
      await pass(seconds * 1000);
      t.zalo.receives({msgId, text: seats});
      await pass();
    }
    expect(cardsOf(t)).toHaveLength(2);
    const left = ['7', '8', '9'].map(msgId => {
      t.zalo.recalls({msgId});
      return offered(t);
    });
    expect(left).toEqual([[['my_dinh', 'cau_giay']], [['my_dinh', 'cau_giay']], []]);
  });
});

describe('of a list for two days the day tells which ride is meant', () => {
  const own = {isSelf: true, senderId: 'driver', senderName: 'Tôi'};
  const toPoster = {threadType: 'USER', threadId: '777'} as const;
  const whenOf = ({match: {segment}, message}: RideCard) => describeDeparture(segment, message.receivedAtMs);

  async function start() {
    const t = startTestApp({filters});
    await pass();
    t.zalo.receives({msgId: '7', text: weekend});
    await pass();
    return t;
  }
  const listOpen = (t: TestApp) =>
    cardsOf(t)
      .filter(card => t.app.rides.statusOf(card.id) === 'PENDING' && !isClosed(card))
      .flatMap(card => matchesOf(card).map(match => whenOf({...card, match})));

  test.each([
    ['em nhận 6h cn', 'ok e', ['06:00 thứ 7', '08:00 thứ 7']],
    ['ok 6h t7', 'ok e', ['08:00 thứ 7', '06:00 chủ nhật']],
    ['mấy khách ạ', '6h t7 có xe rồi nhé', ['08:00 thứ 7', '06:00 chủ nhật']],
    ['còn không ạ', 'thứ 7 hết rồi, còn chủ nhật thôi ạ', ['06:00 chủ nhật']],
  ])('another driver: "%s", its poster: "%s", and after a restart', async (asked, answered, left) => {
    const t = await start();
    t.zalo.receives({msgId: '8', text: asked, senderId: '9', senderName: 'Toàn', ...quoting('7', weekend)});
    t.zalo.receives({
      msgId: '9',
      text: answered,
      ...(answered === 'ok e' ? quoting('8', asked) : quoting('7', weekend)),
    });
    await pass();
    expect(listOpen(t)).toEqual(left);
    t.stop();
    const next = startTestApp({memory: t.memory});
    expect(listOpen(next)).toEqual(left);
    next.zalo.receives({msgId: '7', text: weekend}); // The line tells of it once more.
    await pass();
    expect(listOpen(next)).toEqual(left);
  });

  test.each([
    ['ok khách 6h chủ nhật', '06:00 chủ nhật'],
    ['em lấy khách Mỹ Đình nhé', '08:00 thứ 7'],
    ['nhận 8h được không chị', undefined],
    ['em lấy thêm 50k khách 8h nhé', undefined],
  ])('the driver in the messenger itself: "%s"', async (text, taken) => {
    const t = await start();
    t.zalo.receives({msgId: '8', text, ...own, ...quoting('7', weekend)});
    await pass();
    expect(t.app.rides.activeAcceptedRides().map(whenOf)).toEqual(taken ? [taken] : []);
  });

  test('"em nhận 17h" is no ride at five', async () => {
    const t = startTestApp({filters});
    await pass();
    const text = 'Mai có:\n5h Hà Đông - Tuyên Quang 1 khách 250k\n17h Mỹ Đình - Tuyên Quang 1 khách 250k';
    t.zalo.receives({msgId: '7', text});
    t.zalo.receives({msgId: '8', text: 'em nhận 17h', ...own, ...quoting('7', text)});
    await pass();
    expect(t.app.rides.activeAcceptedRides().map(whenOf)).toEqual(['17:00 mai']);
  });

  async function takeBoth(t: TestApp) {
    for (const when of ['06:00 thứ 7', '06:00 chủ nhật']) {
      const cards = cardsOf(t).flatMap(card => matchesOf(card).map(match => ({...card, match})));
      const card = cards.find(one => whenOf(one) === when);
      if (card) await t.app.rides.handleAcceptCard(card);
    }
  }

  test.each([
    ['khách 6h chủ nhật không đi nữa em nhé', '06:00 thứ 7', 'lúc 6 giờ sáng chủ nhật'],
    ['khách thứ 7 huỷ rồi em', '06:00 chủ nhật', 'lúc 6 giờ sáng thứ bảy'],
  ])('he has both, and she writes to him: "%s"', async (text, left, told) => {
    const t = await start();
    await takeBoth(t);
    expect(t.zalo.sent.map(({message}) => message)).toEqual(['@Anh Tuấn ok Hà Đông thứ bảy', '@Anh Tuấn ok chủ nhật']);
    const [first] = t.app.rides.activeAcceptedRides();
    if (first) t.app.broadcast.handleOpenCanhMeForward(first); // To other drivers.
    expect(t.app.broadcast.state.getState().draftText).toBe('Thứ 7 6h Hà Đông - Tuyên Quang 1 khách 250k');
    t.zalo.receives({msgId: '8', text, ...toPoster});
    await pass();
    expect(t.app.rides.activeAcceptedRides().map(whenOf)).toEqual([left]);
    expect(t.phone.toastTexts().at(-1)).toBe(`Anh Tuấn báo huỷ cuốc từ Hà Đông đi Tuyên Quang ${told}.`);
  });

  test.each([
    ['ok em chủ nhật, khách thứ 7 có xe rồi nhé', ['06:00 thứ 7', '06:00 chủ nhật']],
    ['khách thứ 7 huỷ rồi em', ['06:00 chủ nhật']],
    ['khách 8h có xe rồi nhé', ['06:00 thứ 7', '06:00 chủ nhật']],
  ])('he has both, and below his second answer she writes: "%s"', async (text, left) => {
    const t = await start();
    await takeBoth(t);
    t.zalo.receives({msgId: '8', text, ...quoting('902', 'ok chủ nhật', 'driver')});
    await pass();
    expect(t.app.rides.activeAcceptedRides().map(whenOf)).toEqual(left);
  });
});
