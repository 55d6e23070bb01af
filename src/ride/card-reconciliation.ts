import {clamp, finite, within} from '../base/guards';
import {wrapMinute} from '../base/minute-of-day';
import {nameKey} from '../base/name-key';
import {remember} from '../base/remember';
import {normalizeOfferPhone} from '../core/filters/offer-fingerprint';
import {sellsSeats} from '../core/filters/shared-car';
import {MINUTE_MS, pickupAtMs, startOfDay} from '../core/pickup-time';
import {isSameGroup} from '../core/same-group';
import {nameOtherSpots} from '../core/text/places/other-spots';
import {writtenMinute} from '../core/text/read-offers';
import {foldWords} from '../core/text/ride-text';
import type {TripSegment} from '../core/text/trip-segment';
import {isWeakDisplayName} from '../store/chat-message';
import {groupsOf, type ReconcilableCard, type ZaloQuoteRef} from './ride-card';
import {isClosed} from './ride-state';

/** How long a ride may rest until a new post of it counts as a new ride. */
export const DEFAULT_REPOST_DEDUP_MS = 600_000;

interface CardReconcileResult<C> {
  cards: C[];
  /** Bumped: a repost brought its card to the top. One that comes at once leaves it in its place. */
  action: 'inserted' | 'bumped' | 'merged_group';
  isDuplicate: boolean;
  /** The ride is new, or pays better. */
  shouldSpeakTts: boolean;
  /** The card that stands for the ride now. */
  targetCardId: string;
}

/** Puts a card into the list, the newest first. A repost refreshes the card of its ride instead. */
export function reconcileIncomingCard<C extends ReconcilableCard>(
  cards: readonly C[],
  incoming: C,
  nowMs = Date.now(),
  maxCards = 60,
  windowMs = DEFAULT_REPOST_DEDUP_MS,
  protectedIds: Iterable<string> = [],
): CardReconcileResult<C> {
  const pinnedIds = new Set(protectedIds);
  const trim = (list: C[], target: C) =>
    trimCardsPreservingImportant(list, Math.max(1, Math.trunc(maxCards)), target, pinnedIds);
  // A ride of a list that is offered alone, too, has a card of its own: each answer quotes the post that it means.
  const mayStandFor = (card: C) => !card.alternateMatches || Boolean(incoming.alternateMatches);
  const maxAgeMs = within(0)(windowMs) ?? DEFAULT_REPOST_DEDUP_MS;
  const known = findKnown(cards.filter(mayStandFor), incoming, nowMs, maxAgeMs);
  if (!known) {
    const result = {action: 'inserted', isDuplicate: false, shouldSpeakTts: true, targetCardId: incoming.id} as const;
    return {cards: trim([incoming, ...cards], incoming), ...result};
  }

  const isBetter = paysBetter(incoming, known);
  const isBump = nowMs - termsOf(known).shownAtMs >= BUMP_INTERVAL_MS;
  const isPostedAnew = known.zaloQuoteRef?.threadId === incoming.zaloQuoteRef?.threadId; // The old post may be deleted now.
  const card = {
    ...known,
    ...listOtherGroups(known, incoming),
    ...(isBetter && {match: mergeMatches(known.match, incoming.match)}),
    ...((isBetter || isBump || isPostedAnew) && pickFresherQuoteRef(known, incoming)),
    ...(isBump && {bumpCount: (known.bumpCount ?? 0) + 1, lastBumpedAtMs: nowMs}),
  };
  const list = isBump
    ? [card, ...cards.filter(other => other !== known)]
    : cards.map(other => (other === known ? card : other));
  return {
    cards: trim(list, card),
    action: isBump ? 'bumped' : 'merged_group',
    isDuplicate: true,
    shouldSpeakTts: isBetter,
    targetCardId: known.id,
  };
}

const BUMP_INTERVAL_MS = 20_000;

/** Whether the driver sees the ride on none of the cards, or it pays better now. */
export function isNews(cards: readonly ReconcilableCard[], offer: ReconcilableCard): boolean {
  const known = findKnown(cards, offer, offer.message.receivedAtMs, DEFAULT_REPOST_DEDUP_MS);
  return !known || paysBetter(offer, known);
}

/** The card of the ride that is offered again. Most cards are too old for it, which is seen at once. */
function findKnown<C extends ReconcilableCard>(cards: readonly C[], offer: C, nowMs: number, maxAgeMs: number) {
  const a = termsOf(offer); // Once, not for each card.
  return cards.find(card => {
    const b = termsOf(card);
    return nowMs - b.shownAtMs <= maxAgeMs && !b.isOver && areRepost(a, b);
  });
}

/** What tells a ride: its phone number, else route and price, else the words. */
export const buildRideSignature = (card: ReconcilableCard): string => termsOf(card).signature;

/**
 * Whether two offers are one ride, for answers: in doubt they are, and it gets no second answer. A signature alone tells
 * too little: dispatchers put one phone number on all their offers.
 */
export const mayBeSameRide = (one: ReconcilableCard, other: ReconcilableCard): boolean =>
  mayBeSame(termsOf(one), termsOf(other));

function mayBeSame(a: RideTerms, b: RideTerms): boolean {
  const isAlike = a.route === null || b.route === null ? a.signature === b.signature : a.route === b.route;
  return (
    isAlike &&
    !isContradicted(a.phone, b.phone) &&
    !leaveApart(a, b) &&
    !needsOtherCar(a.segment, b.segment) &&
    !nameOtherSpots(a.segment, b.segment)
  );
}

/**
 * Whether two offers are one ride, for cards: in doubt there are two, and the driver answers the one that he sees. Posters
 * change the fare when nobody takes a ride, and the words from group to group. Other posters copy both.
 */
export const isRepost = (one: ReconcilableCard, other: ReconcilableCard): boolean =>
  areRepost(termsOf(one), termsOf(other));

function areRepost(a: RideTerms, b: RideTerms): boolean {
  if (!mayBeSame(a, b)) return false;
  const isKnown = a.route !== null && b.route !== null;
  const isForAsMuch = a.priceVnd === b.priceVnd;
  const isInGroup = () => a.groups.some(group => b.groups.some(other => isSameGroup(group, other)));
  if (isKnown && a.phone !== null && a.phone === b.phone) return true;
  if (isKnown && !isContradicted(a.poster, b.poster)) return isForAsMuch || isInGroup();
  return (isForAsMuch || !isKnown) && haveSameWords(a.segment.rawSegment, b.segment.rawSegment);
}

/**
 * Whether two offers for one road and hour need different cars: then they are two customers of one dispatcher. What only
 * one of the posts tells is no difference.
 */
function needsOtherCar(a: TripSegment, b: TripSegment): boolean {
  return (
    a.isParcelOrDelivery !== b.isParcelOrDelivery ||
    isOnlyOneForSeats(a, b) ||
    isContradicted(a.passengerCount ?? null, b.passengerCount ?? null) ||
    isContradicted(sizeOf(a), sizeOf(b))
  );
}

/** The whole car costs much more than seats in it. Where neither post tells what it sells, its poster only pays more now. */
function isOnlyOneForSeats(a: TripSegment, b: TripSegment): boolean {
  const isTold = [a, b].some(({isSharedSeat, isCharter}) => isSharedSeat || isCharter);
  const [less = 0, more = 0] = [a.priceVnd ?? 0, b.priceVnd ?? 0].sort((one, other) => one - other);
  return isTold && less > 0 && more > 1.5 * less && sellsSeats(a) !== sellsSeats(b);
}

/** "4 chỗ" and "5 chỗ" are the same cars, with or without the driver's seat. */
const sizeOf = ({seatCount}: TripSegment) => (seatCount === 5 ? 4 : (seatCount ?? null));

type RideTerms = ReturnType<typeof readTerms>;

function readTerms(card: ReconcilableCard) {
  const {message, match, status, lastBumpedAtMs, createdAtMs} = card;
  const {senderId, senderName = ''} = message;
  // Some tell neither their poster nor the words: these then differ from none.
  const segment = match.segment.rawSegment === undefined ? {...match.segment, rawSegment: ''} : match.segment;
  const {originId, destId, priceVnd, isImmediate, departureDayMs, departurePart, phoneNumbers} = segment;
  const phone = normalizePhone(phoneNumbers[0] ?? '');
  const [origin, dest] = [originId?.trim(), destId?.trim()];
  const route = origin && dest ? `${origin}->${dest}` : null;
  const words = () => foldWords(message.text).slice(0, 48).trim();
  const isOver = isClosed(card) || card.lifecycleStatus === 'recalled_by_me'; // Given back, a ride comes as a new one.
  return {
    signature: (phone && `phone:${phone}`) ?? (route && `route:${route}|${priceVnd ?? 'na'}`) ?? `txt:${words()}`,
    /** Both ends; null unless both are known. */
    route,
    phone,
    priceVnd,
    /** When it leaves; undefined: the offer does not tell. */
    pickupMs: pickupAtMs(segment, message.receivedAtMs),
    /** Its day, where one is named. */
    dayMs: departureDayMs ?? (departurePart && startOfDay(departurePart.fromMs)),
    segment,
    /** When it was posted, of a ride that leaves at once. */
    atOnceMs: isImmediate ? message.receivedAtMs : undefined,
    groups: groupsOf(card),
    /** By name, as notifications make up ids; null where there is none. */
    poster: isWeakDisplayName(senderName, senderId) ? null : nameKey(senderName) || null,
    /** When its card came, or was last bumped. */
    shownAtMs: lastBumpedAtMs ?? createdAtMs ?? message.receivedAtMs,
    isOver,
    /** Neither on offer nor taken. */
    isFinished: isOver || status === 'DISMISSED' || status === 'EXPIRED',
  };
}

/** Every new card is compared with all others. */
const termsOf = remember(new WeakMap<ReconcilableCard, RideTerms>(), readTerms);

/** "+84 (0)912..." too. */
const normalizePhone = (phone: string) => normalizeOfferPhone(phone)?.replace(/^840(?=\d{9}$)/, '0') ?? null;

const isContradicted = <Term>(one: Term | null, other: Term | null) => one !== null && other !== null && one !== other;

/**
 * Whether two rides leave at different times. Two that leave at once never do: the second is the first, still waiting. "9h"
 * may be the morning's in one post and the evening's in the next.
 */
function leaveApart(a: RideTerms, b: RideTerms): boolean {
  const isOtherDay = (a.dayMs ?? b.dayMs) !== undefined && Math.abs(dayOf(a) - dayOf(b)) > 0;
  const isTold = (a.pickupMs ?? b.pickupMs) !== undefined;
  const leavesAtMs = ({pickupMs, atOnceMs}: RideTerms) => pickupMs ?? atOnceMs ?? Number.NaN;
  const minutes = Math.round((leavesAtMs(a) - leavesAtMs(b)) / MINUTE_MS);
  const isOfOtherPart = leavesOutside(a, b) || leavesOutside(b, a);
  return isOtherDay || isOfOtherPart || (isTold && isFar(minutes) && !areWrittenAlike(a.segment, b.segment));
}

/** "9h" is no "tối nay", and neither is "chiều nay". */
function leavesOutside({pickupMs = Number.NaN, segment}: RideTerms, {segment: {departurePart}}: RideTerms): boolean {
  if (!departurePart) return false;
  const hour = {fromMs: pickupMs - 60 * MINUTE_MS, toMs: pickupMs + 60 * MINUTE_MS};
  const {fromMs, toMs} = segment.departurePart ?? hour;
  return toMs <= departurePart.fromMs || fromMs >= departurePart.toMs;
}

const isFar = (minutes: number) => wrapMinute(minutes + 30) > 60;

function areWrittenAlike(a: TripSegment, b: TripSegment): boolean {
  const [one, other] = [writtenMinute(a), writtenMinute(b)];
  return one !== null && other !== null && !isFar(one - other);
}

const dayOf = ({dayMs, pickupMs, atOnceMs}: RideTerms) => dayMs ?? startOfDay(pickupMs ?? atOnceMs ?? Number.NaN);

/**
 * Whether the words are the same but for prices, hours and numbers, and in that order: the way back is another ride. A post
 * repeated in short says nothing else.
 */
function haveSameWords(one: string, other: string): boolean {
  const [shorter = [], longer = []] = [one, other].map(listWords).sort((a, b) => a.length - b.length);
  let found = 0;
  for (const word of longer) if (word === shorter[found]) found++;
  return found === shorter.length;
}

const listWords = (text: string) =>
  foldWords(text)
    .split(' ')
    .filter(word => !/\d/.test(word));

function paysBetter({match: {segment}}: ReconcilableCard, {match: {segment: old}}: ReconcilableCard): boolean {
  const isDearer = segment.priceVnd !== null && segment.priceVnd > (old.priceVnd ?? -1);
  return isDearer || (segment.isFreeCommission && !old.isFreeCommission);
}

/** What the repost leaves out still holds. The card keeps its message, and so the place of its ride there. */
export function mergeMatches<Match extends ReconcilableCard['match']>(known: Match, incoming: Partial<Match>): Match {
  const segment = layOver(known.segment, incoming.segment ?? {});
  if (segment.departureMinute !== null) delete segment.departurePart; // "Chiều nay" was "15h".
  return {...layOver(known, {...incoming, segmentIndex: undefined}), segment};
}

const layOver = <T extends object>(known: T, incoming: object): T => ({
  ...known,
  ...Object.fromEntries(Object.entries(incoming).filter(([, value]) => value !== undefined && value !== null)),
});

/** The groups of a ride, with that of the new post. False: that group is known. */
export function listOtherGroups(known: ReconcilableCard, {message}: ReconcilableCard) {
  const groupName = message.groupName.trim();
  const isOther = groupName !== '' && !groupsOf(known).some(group => isSameGroup(group, {groupName}));
  return isOther && {alsoInGroups: [...(known.alsoInGroups ?? []), groupName]};
}

type Quotable = {zaloQuoteRef?: ZaloQuoteRef | undefined};

/** The quote of the newer post; of equal times the incoming one's. */
export function pickFresherQuoteRef({zaloQuoteRef: known}: Quotable, {zaloQuoteRef: incoming}: Quotable) {
  const isOlder = known && incoming && (known.timestampMs ?? Number.NaN) > (incoming.timestampMs ?? Number.NaN);
  return incoming && !isOlder && {zaloQuoteRef: incoming};
}

/** Lets go of finished rides first and of those that matter to the driver last, of each kind the oldest first. */
export function trimCardsPreservingImportant<C extends ReconcilableCard>(
  cards: C[],
  maxCards: number,
  target: C,
  pinnedIds: ReadonlySet<string>,
): C[] {
  const matters = ({id, status, lifecycleStatus, pinned}: C) =>
    status === 'ACCEPTED' || lifecycleStatus === 'accepted_by_me' || pinned || pinnedIds.has(id);
  const isUseless = (card: C) => termsOf(card).isFinished && !matters(card);
  const kept = [...cards];
  for (const mayGo of [isUseless, (card: C) => !matters(card), () => true]) {
    for (let i = kept.length - 1; i >= 0 && kept.length > maxCards; i--) {
      const card = kept[i];
      if (card && card !== target && mayGo(card)) kept.splice(i, 1);
    }
  }
  return kept;
}

/** How long the app waits before it answers by itself: no person takes the same time twice. */
export function computeJitteredDelayMs(delayMs: number, random: () => number = Math.random): number {
  if (delayMs <= 0) return 0;
  const share = clamp(0, 1)(finite(random()) ?? 0.5);
  return Math.max(100, Math.round(delayMs * (0.8 + 0.4 * share)));
}
