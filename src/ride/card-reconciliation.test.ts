import {expect, test} from 'vitest';
import {getDefaultLocationDictionary} from '../core/places/location-dictionary';
import {splitTripMessage} from '../core/text/cutting/split-trip-message';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import {readOffers} from '../core/text/read-offers';
import {
  buildRideSignature,
  computeJitteredDelayMs,
  mayBeSameRide,
  mergeMatches,
  reconcileIncomingCard,
} from './card-reconciliation';
import type {ReconcilableCard, ZaloQuoteRef} from './ride-card';

const MINUTE_MS = 60_000;

const cardOf = (
  text: string,
  groupName = 'Nhóm A',
  more: Partial<ReconcilableCard> = {},
  senderName = 'Lan Điều Xe',
): ReconcilableCard => ({
  id: text,
  message: {groupId: groupName, groupName, senderId: '1', senderName, text, receivedAtMs: 0},
  match: {segment: parseTripSegment(text, getDefaultLocationDictionary())},
  ...more,
});

const RIDE = 'Nội Bài về Cầu Giấy 280k';
const PHONED = `${RIDE} 0912345678`;

test.each([
  ['Hẹn +84 912 345 678', 'phone:0912345678'],
  [PHONED, 'phone:0912345678'],
  [RIDE, 'route:noi_bai->cau_giay|280000'],
  ['Nội Bài về Cầu Giấy', 'route:noi_bai->cau_giay|na'],
  ['  Cần xe đi gấp, ai rảnh thì ib em ngay nhé cả nhà ơi!', 'txt:can xe di gap ai ranh thi ib em ngay nhe ca nha'],
])('"%s" is known by %s', (text, signature) => {
  expect(buildRideSignature(cardOf(text))).toBe(signature);
});

test.each<[first: string, then: string, group: string, afterMs: number, action: string, isSpoken: boolean]>([
  // One ride
  [PHONED, 'Về Cầu Giấy 0912345678', 'Nhóm B', 19_999, 'merged_group', false],
  [PHONED, PHONED, 'Nhóm B', 3 * MINUTE_MS, 'bumped', false],
  [PHONED, 'Nội Bài về Cầu Giấy 300k 0912345678', 'Nhóm A', MINUTE_MS, 'bumped', true],
  [PHONED, `${PHONED} free`, 'Nhóm A', 1000, 'merged_group', true],
  [`${RIDE} 8h`, 'Nội Bài về Cầu Giấy 250k 8h30', 'nhóm  A 🚗', MINUTE_MS, 'bumped', false],
  [`${RIDE} 23h50`, 'Nội Bài về Cầu Giấy 250k 0h10', 'Nhóm A', MINUTE_MS, 'bumped', false],
  [`${RIDE} đi luôn`, 'Nội Bài về Cầu Giấy 250k đi luôn', 'Nhóm A', MINUTE_MS, 'bumped', false],
  ['Láng Hạ - Nội Bài 5h 200k', 'Đống Đa - Nội Bài 5h 200k', 'Nhóm A', MINUTE_MS, 'bumped', false],
  // Two
  ['Láng Hạ - Nội Bài 5h 200k', 'Thái Hà - Nội Bài 5h15 200k', 'Nhóm A', MINUTE_MS, 'inserted', true],
  [`${RIDE} đi luôn`, 'Nội Bài về Cầu Giấy 250k 22h10', 'Nhóm A', MINUTE_MS, 'inserted', true],
  [PHONED, 'Hà Nội đi Hải Phòng 900k 0912345678', 'Nhóm A', 3 * MINUTE_MS, 'inserted', true],
  [`${PHONED} 8h`, `${PHONED} 9h`, 'Nhóm A', 3 * MINUTE_MS, 'inserted', true],
  [`${RIDE} 8h`, 'Nội Bài về Cầu Giấy 250k 8h31', 'Nhóm A', MINUTE_MS, 'inserted', true],
  [RIDE, 'Nội Bài về Cầu Giấy 250k', 'Nhóm B', MINUTE_MS, 'inserted', true],
  [PHONED, `${RIDE} 0987654321`, 'Nhóm A', MINUTE_MS, 'inserted', true],
  [PHONED, PHONED, 'Nhóm A', 10 * MINUTE_MS + 1, 'inserted', true],
])('"%s", then "%s" in %s after %d ms: %s', (first, then, group, afterMs, action, shouldSpeakTts) => {
  const result = reconcileIncomingCard([cardOf(first)], cardOf(then, group, {id: 'new'}), afterMs);
  const isDuplicate = action !== 'inserted';
  expect(result).toMatchObject({action, isDuplicate, shouldSpeakTts, targetCardId: isDuplicate ? first : 'new'});
  expect(result.cards).toHaveLength(isDuplicate ? 1 : 2);
});

test.each([
  ['Nội Bài về Cầu Giấy 9h 280k', 'Nội Bài về Cầu Giấy 9h 280k', 1],
  ['Nội Bài về Cầu Giấy 9h 280k', 'Em cần xe về Cầu Giấy từ Nội Bài 8h45 280k', 1],
  ['Nội Bài về Cầu Giấy 9h 280k', 'Nội Bài về Cầu Giấy 21h 280k', 2],
  ['Chiều nay Nội Bài về Cầu Giấy 280k', 'Tối nay Nội Bài về Cầu Giấy 280k', 2],
  ['Chiều nay Nội Bài về Cầu Giấy 280k', 'Nội Bài về Cầu Giấy 17h30 280k', 1],
])('"%s" at 16:55, then "%s" at five: %d cards', (first, then, cards) => {
  const post = (text: string, hour: number, minute: number) => {
    const receivedAtMs = new Date(2026, 2, 2, hour, minute).getTime();
    const [segment = parseTripSegment(text)] = readOffers(text, receivedAtMs);
    const card = cardOf(text, 'Nhóm A', {id: `${hour}`, match: {segment}});
    return {...card, message: {...card.message, receivedAtMs}};
  };
  const [known, incoming] = [post(first, 16, 55), post(then, 17, 0)];
  expect(reconcileIncomingCard([known], incoming, incoming.message.receivedAtMs).cards).toHaveLength(cards);
});

const TO_LAI_XA = 'Nội Bài về Lai Xá 200k'; // A place that the parser does not know.

test.each<[first: string, then: string, poster: string, cards: number]>([
  ['Nội Bài về Mỹ Đình 300k 0912345678', `${TO_LAI_XA} 0912345678`, 'Lan Điều Xe', 2],
  [`${TO_LAI_XA} 0912345678`, 'Nội Bài về Cát Quế 200k 0912345678', 'Lan Điều Xe', 2],
  [`${TO_LAI_XA} 0912345678`, 'Lai Xá về Nội Bài 200k 0912345678', 'Lan Điều Xe', 2],
  [`${TO_LAI_XA} 0912345678`, 'Lai Xá 250k 0912345678', 'Lan Điều Xe', 1],
  [`${RIDE} khách đợi cổng 12`, `${RIDE} mang hai vali`, 'Tuấn Nội Bài', 2],
  [`${RIDE} khách đợi cổng 12`, `${RIDE} mang hai vali`, 'Lan Điều Xe', 1],
  [`${RIDE} khách đợi cổng 12`, RIDE, 'Tuấn Nội Bài', 1],
  [`${PHONED} khách đợi cổng 12`, `${PHONED} mang hai vali`, 'Tuấn Nội Bài', 1],
])('"%s", then "%s" by %s: %d cards', (first, then, poster, count) => {
  const [known, incoming] = [cardOf(first), cardOf(then, 'Nhóm A', {id: 'new'}, poster)];
  expect(reconcileIncomingCard([known], incoming, MINUTE_MS).cards).toHaveLength(count);
  expect(mayBeSameRide(known, incoming)).toBe(true); // No second answer goes out in doubt.
});

test.each([
  ['Hà Nội đi Hải Phòng 21h xe 4 chỗ 700k', 'Hà Nội đi Hải Phòng 21h xe 7 chỗ 900k', 2],
  ['Hà Nội đi Hải Phòng 1 khách 250k', 'Hà Nội đi Hải Phòng 2 khách 500k', 2],
  ['Hà Nội đi Hải Phòng bao xe 700k', 'Hà Nội đi Hải Phòng gửi hàng 100k', 2],
  ['Sài Gòn đi Vũng Tàu 15h bao xe 7c 1tr2', 'Sài Gòn đi Vũng Tàu 15h 2 khách ghép 400k', 2],
  ['Hải Phòng về Hà Nội 17h 1 ghế 280k', 'Hải Phòng về Hà Nội 17h cả xe 850k', 2],
  ['Hải Phòng về Hà Nội 17h 1 khách 280k', 'Hải Phòng về Hà Nội 17h bao xe 850k', 2],
  ['Hà Nội đi Sapa 6h 1tr5', 'Hà Nội đi Sapa 6h bao xe 1tr6', 1],
  ['Hà Nội đi Hải Phòng 15h 500k', 'Hà Nội đi Hải Phòng 15h 800k', 1],
  ['Thái Bình đi Hà Nội 6h 2 khách 400k', 'Thái Bình đi Hà Nội 6h 2 khách mỗi người 200k', 1],
  ['Hà Nội đi Hải Phòng 21h xe 4 chỗ 700k', 'Hà Nội đi Hải Phòng 21h xe 5c 750k', 1],
  ['Hà Nội đi Hải Phòng 21h xe 7 chỗ 900k', 'Hà Nội đi Hải Phòng 21h 900k', 1],
])('of one dispatcher "%s", then "%s": customers for %d drivers', (first, then, count) => {
  const [known, incoming] = [cardOf(first), cardOf(then, 'Nhóm A', {id: 'new'})];
  expect(reconcileIncomingCard([known], incoming, 3000).cards).toHaveLength(count);
});

test('a ride to a place that nobody knows is none of a list that happens to hold its words', () => {
  const list = `1. ${TO_LAI_XA} khách Hoa đi cùng mẹ\n2. Nội Bài về Cát Quế 200k khách Lan`;
  const [first] = splitTripMessage(list).map(ride => parseTripSegment(ride));
  if (!first) throw new Error('No ride');
  const known = cardOf(list, 'Nhóm A', {match: {segment: first}});
  const incoming = cardOf('Nội Bài về Cát Quế khách Lan 200k', 'Nhóm A', {id: 'new'});
  expect(reconcileIncomingCard([known], incoming, MINUTE_MS).cards).toHaveLength(2);
});

test.each([
  ['Lan Điều Xe', 1],
  ['', 1],
  ['Tuấn Nội Bài', 2],
])('in the same few words, %s offers another fare and hour: %d cards', (poster, count) => {
  const incoming = cardOf('Nội Bài về Cầu Giấy 400k 21h', 'Nhóm A', {id: 'new'}, poster);
  expect(reconcileIncomingCard([cardOf(`${RIDE} 20h30`)], incoming, MINUTE_MS).cards).toHaveLength(count);
});

/** Neither its words nor its poster are known. */
const termsOnly = (groupId: string, segment: object) => {
  const terms = {phoneNumbers: [], originId: 'noi_bai', destId: 'cau_giay', priceVnd: 280_000, departureMinute: 500};
  const card = {id: groupId, message: {groupId, groupName: groupId, text: groupId, receivedAtMs: 0}};
  return {...card, match: {segment: {...terms, ...segment}}} as unknown as ReconcilableCard;
};

test.each([
  ['B', {}, 'bumped'],
  ['A', {priceVnd: 300_000, departureMinute: 530}, 'bumped'],
  ['A', {priceVnd: 300_000, departureMinute: 500 + 12 * 60}, 'inserted'],
  ['B', {priceVnd: 300_000}, 'inserted'],
])('where a card tells the terms of its offer alone, these decide: in group %s %j is %s', (group, changes, action) => {
  expect(reconcileIncomingCard([termsOnly('A', {})], termsOnly(group, changes), MINUTE_MS).action).toBe(action);
});

test('a phone number alone does not make two rides one', () => {
  expect(mayBeSameRide(cardOf(PHONED), cardOf('Cầu Giấy nhé 0912345678'))).toBe(true);
  expect(mayBeSameRide(cardOf(PHONED), cardOf('Hà Nội đi Hải Phòng 900k 0912345678'))).toBe(false);
});

const quoteAt = (timestampMs: number, threadId = 'Nhóm A'): ZaloQuoteRef => ({
  msgId: `${timestampMs}`,
  cliMsgId: '',
  senderId: '',
  threadId,
  threadType: 'GROUP',
  timestampMs,
  rawContent: '',
  msgType: '',
});

test('the hour that a repost tells is the only one', () => {
  const part = {fromMs: 6 * 60 * MINUTE_MS, toMs: 11 * 60 * MINUTE_MS};
  const {match} = cardOf(RIDE);
  const known: ReconcilableCard['match'] = {segment: {...match.segment, departurePart: part}};
  expect(mergeMatches(known, cardOf(`${RIDE} 8h`).match).segment).not.toHaveProperty('departurePart');
  expect(mergeMatches(known, match).segment).toHaveProperty('departurePart', part);
});

test('a repost refreshes the card of its ride, and changes nothing in place', () => {
  const known = cardOf(`${PHONED} 8h`, 'Nhóm A', {zaloQuoteRef: quoteAt(5)});
  const others = [cardOf('Bắc Ninh đi Thái Nguyên 400k')];
  const copy = structuredClone([...others, known]);
  const cards = [...others, known];

  const dearer = cardOf('Nội Bài 350k 0912345678', 'Nhóm B', {zaloQuoteRef: quoteAt(9)});
  const merged = reconcileIncomingCard(cards, dearer, 1000);
  expect(merged.cards).toMatchObject([
    {id: others[0]?.id},
    {
      id: known.id,
      message: known.message,
      match: {segment: {priceVnd: 350_000, originId: 'noi_bai', destId: 'cau_giay', departureMinute: 480}},
      alsoInGroups: ['Nhóm B'],
      zaloQuoteRef: {timestampMs: 9},
    },
  ]);
  expect(merged.cards[1]).not.toHaveProperty('bumpCount');

  const older = cardOf(PHONED, 'Nhóm B', {zaloQuoteRef: quoteAt(7)});
  const bumped = reconcileIncomingCard(merged.cards, older, MINUTE_MS);
  const [top] = bumped.cards;
  expect(top).toMatchObject({id: known.id, bumpCount: 1, lastBumpedAtMs: MINUTE_MS, alsoInGroups: ['Nhóm B']});
  expect([top?.match.segment.priceVnd, top?.zaloQuoteRef?.timestampMs]).toEqual([350_000, 9]);
  expect(cards).toEqual(copy);
});

test.each([
  ['Nhóm A', 9, 9],
  ['Nhóm A', 3, 5],
  ['Nhóm B', 9, 5],
])('a post in %s, right after the last, is quoted when it is the later one of its group', (group, atMs, quotedMs) => {
  const known = cardOf(PHONED, 'Nhóm A', {zaloQuoteRef: quoteAt(5)});
  const incoming = cardOf(PHONED, group, {zaloQuoteRef: quoteAt(atMs, group)});
  expect(reconcileIncomingCard([known], incoming, 1000).cards).toMatchObject([{zaloQuoteRef: {timestampMs: quotedMs}}]);
});

test('a ride that is over comes back as a new one, a dismissed one does not', () => {
  const actionAfter = (more: Partial<ReconcilableCard>) =>
    reconcileIncomingCard([cardOf(PHONED, 'Nhóm A', more)], cardOf(PHONED), 1000).action;
  expect(actionAfter({cancelled: true})).toBe('inserted');
  expect(actionAfter({lifecycleStatus: 'taken_by_other'})).toBe('inserted');
  expect(actionAfter({status: 'DISMISSED'})).toBe('merged_group');
});

test('a full list lets go of what matters least', () => {
  const [pinned, accepted, dismissed, plain]: Partial<ReconcilableCard>[] = [
    {id: 'pinned'},
    {id: 'accepted', status: 'ACCEPTED'},
    {id: 'dismissed', status: 'DISMISSED'},
    {id: 'plain'},
  ];
  const idsAfter = (maxCards: number, ...cards: (Partial<ReconcilableCard> | undefined)[]) => {
    const list = cards.map((more, i) => cardOf(`Bắc Ninh đi Thái Nguyên ${400 + i}k`, `Nhóm ${i}`, more));
    const result = reconcileIncomingCard(list, cardOf(RIDE, '', {id: 'new'}), 0, maxCards, undefined, ['pinned']);
    return result.cards.map(({id}) => id);
  };
  expect(idsAfter(3, pinned, accepted, dismissed, plain)).toEqual(['new', 'pinned', 'accepted']);
  expect(idsAfter(4, plain, pinned, accepted, dismissed)).toEqual(['new', 'plain', 'pinned', 'accepted']);
  expect(idsAfter(2, pinned, accepted, {id: 'pinned too', pinned: true})).toEqual(['new', 'pinned']);
});

test.each([
  [0, 0.5, 0],
  [1000, 0, 800],
  [1000, 7, 1200],
  [1000, Number.NaN, 1000],
  [50, 1, 100],
])('a delay of %d ms with a chance of %d takes %d ms', (delayMs, chance, expected) => {
  expect(computeJitteredDelayMs(delayMs, () => chance)).toBe(expected);
});
