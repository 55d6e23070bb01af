/*
 * Makes the state and chats of a long-time driver, for the other benchmarks. Each maker turns an
 * index into one record, and remainders of the index tie the records together: rides, rules and
 * messages meet in the same group ids, rides and filters in the same filter ids. Nothing is
 * random, so two runs get the same data.
 */
import type {RouteFilter} from '../src/core/filters/route-filter';
import {type AppState, createDefaultAppState} from '../src/store/app-state';
import {mergeChatMessages} from '../src/store/chat-merge';
import type {LiveChatMessage} from '../src/store/chat-message';
import type {GroupRule} from '../src/store/group-rules';
import type {RideRecord} from '../src/store/ride-record';

const times = <T>(count: number, make: (i: number) => T) => Array.from({length: count}, (_, i) => make(i));

/**
 * Ride 0 is the newest and each further one a minute older. Ride 25, for example, has group 5,
 * sender 25 and filter 25, costs 275,000, leaves at minute 60 (25 % 12 is 1) and is expired; those
 * with a number divisible by 3 are completed.
 */
const ride = (i: number): RideRecord => ({
  id: `7200${i}`,
  receivedAtMs: 1_741_000_000_000 - i * 60_000,
  sourceKind: 'zalo-direct',
  groupId: `48211${i % 20}`,
  groupName: `Xe ghép Hà Nội - Nội Bài ${i % 20}`,
  senderId: `5530${i % 90}`,
  senderName: `Anh Ba ${i % 90}`,
  text: `${i % 12}h đón Cầu Giấy đi Nội Bài, xe 7 chỗ ${250 + i}k, alo 09000000${i % 90}`,
  filterId: `route_ft_${i % 50}`,
  filterName: `Tuyến ${i % 50}`,
  originName: 'Cầu Giấy',
  destName: 'Nội Bài',
  score: 80,
  priceVnd: 250_000 + i * 1000,
  distanceKm: 28.4,
  pricePerKmVnd: 8800,
  departureMinute: (i % 12) * 60,
  isMention: false,
  replyText: 'ok',
  spokenText: `Cầu Giấy đi Nội Bài, ${250 + i} nghìn`,
  status: i % 3 ? 'EXPIRED' : 'COMPLETED',
  replyOutcome: null,
  phoneNumbers: [`09000000${i % 90}`],
  seatCount: 7,
});

/**
 * The even ones accept by themselves. The time window runs from 5:00 to 22:00, in minutes of the
 * day.
 */
const filter = (i: number): RouteFilter => ({
  id: `route_ft_${i}`,
  name: `Tuyến ${i}`,
  mode: 'visual',
  originIds: ['cau-giay', 'tay-ho'],
  destIds: ['noi-bai'],
  originTerms: ['Mỹ Đình', `ngõ ${i}`],
  rejectKeywords: ['hàng', 'gửi đồ'],
  minPriceVnd: 200_000,
  timeWindows: [{startMinute: 300, endMinute: 1320}],
  autoAccept: i % 2 === 0,
  autoAcceptMaxCount: 3,
  replyTemplate: 'ok',
});

const rule = (i: number): GroupRule => ({
  groupId: `48211${i}`,
  groupName: `Xe ghép Hà Nội - Nội Bài ${i}`,
  mode: i % 4 ? 'NORMAL' : 'VIP',
  autoAccept: true,
  replyMethod: 'delayed',
  replyDelaySec: 30,
  minPriceVnd: 200_000,
  updatedAtMs: 1_741_000_000_000,
});

/**
 * Unlike rides, messages get later as the index grows, by a second each. The prefix keeps the two
 * kinds apart: number 5 is 71005 from a user and 72005 in a group.
 */
export const message = (i: number, threadType: LiveChatMessage['threadType']): LiveChatMessage => ({
  msgId: `${threadType === 'USER' ? 71 : 72}00${i}`,
  cliMsgId: `17410${i}`,
  threadId: `48211${i % 20}`,
  threadType,
  groupName: `Xe ghép Hà Nội - Nội Bài ${i % 20}`,
  senderId: `5530${i % 90}`,
  senderName: `Anh Ba ${i % 90}`,
  text: `${i % 12}h đón Cầu Giấy đi Nội Bài, xe 7 chỗ ${250 + i}k, alo 09123456${i % 90}`,
  timestampMs: 1_741_000_000_000 + i * 1000,
  msgType: 'webchat',
  reactions: {'👍': 1},
});

/** What a driver has after months. */
export const fullState: AppState = {
  ...createDefaultAppState(),
  filters: times(50, filter),
  groupRules: times(100, rule),
  rideHistory: times(500, ride),
};

/**
 * Doubling the index spreads the 150 private messages over the same five minutes as the 300 of the
 * groups, so the two kinds mix when sorted by time.
 */
export const fullChat = mergeChatMessages(
  [],
  [...times(300, i => message(i, 'GROUP')), ...times(150, i => message(i * 2, 'USER'))],
);
