import {clamp, finite, within} from '../base/guards';
import {wrapMinute} from '../base/minute-of-day';
import {nameKey} from '../base/name-key';
import {remember} from '../base/remember';
import {normalizeOfferPhone} from '../core/filters/offer-fingerprint';
import {MINUTE_MS, pickupAtMs, startOfDay} from '../core/pickup-time';
import {type GroupKey, isSameGroup} from '../core/same-group';
import {nameOtherSpots} from '../core/text/places/other-spots';
import {writtenMinute} from '../core/text/read-offers';
import {foldWords} from '../core/text/ride-text';
import {NOON} from '../core/text/time/afternoon-hours';
import {isWeakDisplayName} from '../store/chat-message';
import {type ComparedSegment, groupsOf, type ReconcilableCard, type ZaloQuoteRef} from './ride-card';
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
  const maxAgeMs = within(0)(windowMs) ?? DEFAULT_REPOST_DEDUP_MS;
  const ageOf = (card: C) => nowMs - (card.lastBumpedAtMs ?? card.createdAtMs ?? card.message.receivedAtMs);

  const isAgain = repostFinder(incoming);
  const known = cards.find(card => isAgain(card) && !isOver(card) && ageOf(card) <= maxAgeMs);
  if (!known) {
    const result = {action: 'inserted', isDuplicate: false, shouldSpeakTts: true, targetCardId: incoming.id} as const;
    return {cards: trim([incoming, ...cards], incoming), ...result};
  }

  const isBetter = paysBetter(incoming, known);
  const isBump = ageOf(known) >= BUMP_INTERVAL_MS;
  const isPostedAnew = known.zaloQuoteRef?.threadId === incoming.zaloQuoteRef?.threadId; // The old post may go now.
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

/** What tells a ride: its phone number, else route and price, else the words. */
export const buildRideSignature = (card: ReconcilableCard): string => termsOf(card).signature;

/**
 * Whether two offers are one ride, for answers: in doubt they are, and it gets no second answer.
 * Equal signatures are not enough: dispatchers put one phone number on all their offers.
 */
export const isSameRide = (one: ReconcilableCard, other: ReconcilableCard): boolean =>
  (haveSameSignature(termsOf(one), termsOf(other)) || isReworded(one, other)) &&
  !nameOtherSpots(offerOf(one), offerOf(other));

/** Whether two offers are one ride, for cards: in doubt there are two, and the driver answers the one that he sees. */
export const isRepost = (one: ReconcilableCard, other: ReconcilableCard): boolean => repostFinder(one)(other);

function repostFinder(one: ReconcilableCard) {
  const isAlike = alikeFinder(one);
  return (other: ReconcilableCard): boolean =>
    isAlike(other) && !needsOtherCar(offerOf(one), offerOf(other)) && !nameOtherSpots(offerOf(one), offerOf(other));
}

/**
 * Whether two offers for one road and hour need different cars: then they are two customers of one dispatcher. What only
 * one of the posts tells is no difference.
 */
function needsOtherCar(a: ComparedSegment, b: ComparedSegment): boolean {
  const isOther = (one: number | null | undefined, other: number | null | undefined) =>
    typeof one === 'number' && typeof other === 'number' && one !== other;
  return (
    a.isParcelOrDelivery !== b.isParcelOrDelivery ||
    isOther(a.passengerCount, b.passengerCount) ||
    isOther(sizeOf(a), sizeOf(b))
  );
}

/** "4 chỗ" and "5 chỗ" are the same cars, with or without the driver's seat. */
const sizeOf = ({seatCount}: ComparedSegment) => (seatCount === 5 ? 4 : seatCount);

/** Whether towns, hour and car are the same, whatever the group and the fare. One poster seldom has two such rides. */
export const isSameJourney = (one: ReconcilableCard, other: ReconcilableCard): boolean =>
  leadAlike(termsOf(one), termsOf(other)) &&
  !needsOtherCar(offerOf(one), offerOf(other)) &&
  !nameOtherSpots(offerOf(one), offerOf(other));

/** Whether it might be that offer again, by its road, hour and poster. */
export const isAlike = (one: ReconcilableCard, other: ReconcilableCard): boolean => alikeFinder(one)(other);

function alikeFinder(one: ReconcilableCard) {
  const a = termsOf(one);
  return (other: ReconcilableCard): boolean => {
    const b = termsOf(other);
    if (isReworded(one, other, a, b)) return true;
    if (!haveSameSignature(a, b) && !isNewOffer(a, b)) return false;
    const isKnown = a.route !== null && b.route !== null && (isSameName(a.poster, b.poster) || sharePhone(a, b));
    return isKnown || haveSameWords(offerOf(one).rawSegment, offerOf(other).rawSegment);
  };
}

/** Whether they may leave at the same time, also where the price or the words differ. */
export const leaveTogether = (one: ReconcilableCard, other: ReconcilableCard): boolean =>
  !leaveApart(termsOf(one), termsOf(other));

const haveSameSignature = (a: RideTerms, b: RideTerms) =>
  a.signature === b.signature && !isContradicted(a.route, b.route) && !leaveApart(a, b);

interface RideTerms {
  signature: string;
  /** Both ends; null unless both are known. */
  route: string | null;
  /** The end that is known, where the other is a place that nobody knows. */
  end: string | null;
  phone: string | null;
  priceVnd: number | null;
  /** When it leaves; undefined: the offer does not tell. */
  pickupMs: number | undefined;
  /** Its day, where one is named. */
  dayMs: number | undefined;
  segment: ComparedSegment;
  /** When it was posted, of a ride that leaves at once. */
  atOnceMs: number | undefined;
  groups: GroupKey[];
  /** By name, as notifications make up ids; '' where there is none. */
  poster: string;
  /** Neither on offer nor taken. */
  isFinished: boolean;
}

const offerOf = (card: ReconcilableCard) => termsOf(card).segment;

/** Every new card is compared with all others. Some tell neither their poster nor the words: these then differ from none. */
const termsOf = remember(new WeakMap<ReconcilableCard, RideTerms>(), (card): RideTerms => {
  const {message, match, status} = card;
  const {senderId, senderName = ''} = message;
  const segment = match.segment.rawSegment === undefined ? {...match.segment, rawSegment: ''} : match.segment;
  const {originId, destId, priceVnd, isImmediate, departureDayMs, phoneNumbers} = segment;
  const phone = normalizePhone(phoneNumbers[0] ?? '');
  const [origin, dest] = [originId?.trim(), destId?.trim()];
  const route = origin && dest ? `${origin}->${dest}` : null;
  const words = () => foldWords(message.text).slice(0, 48).trim();
  const signature = (phone && `phone:${phone}`) ?? (route && `route:${route}|${priceVnd ?? 'na'}`) ?? `txt:${words()}`;
  return {
    signature,
    route,
    end: route || !(origin || dest) ? null : `${origin ?? ''}->${dest ?? ''}`,
    phone,
    priceVnd,
    pickupMs: pickupAtMs(segment, message.receivedAtMs),
    dayMs: departureDayMs,
    segment,
    atOnceMs: isImmediate ? message.receivedAtMs : undefined,
    groups: groupsOf(card),
    poster: isWeakDisplayName(senderName, senderId) ? '' : nameKey(senderName),
    isFinished: isOver(card) || status === 'DISMISSED' || status === 'EXPIRED',
  };
});

/** "+84 (0)912..." too. */
const normalizePhone = (phone: string) => normalizeOfferPhone(phone)?.replace(/^840(?=\d{9}$)/, '0') ?? null;

const isContradicted = (one: string | null, other: string | null) => one !== null && other !== null && one !== other;

/** Whether they leave at different times. Two that leave at once never do: the second is the first, still waiting. */
function leaveApart(a: RideTerms, b: RideTerms): boolean {
  const isTold = a.pickupMs !== undefined || b.pickupMs !== undefined;
  const leavesAtMs = ({pickupMs, atOnceMs}: RideTerms) => pickupMs ?? atOnceMs ?? Number.NaN;
  const minutes = Math.round((leavesAtMs(a) - leavesAtMs(b)) / MINUTE_MS);
  const daysMs = Number.isNaN(minutes) ? dayOf(a) - dayOf(b) : 0; // Of one of them the hour is not told.
  const isOtherDay = (a.dayMs ?? b.dayMs) !== undefined && (Math.abs(minutes) > 720 || Math.abs(daysMs) > 0);
  const isFarOnClock = isFar(minutes) && (isFar(minutes + NOON) || !areWrittenAlike(a, b));
  return isOtherDay || (isTold && isFarOnClock);
}

const isFar = (minutes: number) => wrapMinute(minutes + 30) > 60;

function areWrittenAlike(a: RideTerms, b: RideTerms): boolean {
  const [one, other] = [writtenMinute(a.segment), writtenMinute(b.segment)];
  return one !== null && other !== null && a.dayMs === b.dayMs && !isFar(one - other);
}

const dayOf = ({dayMs, pickupMs, atOnceMs}: RideTerms) => dayMs ?? startOfDay(pickupMs ?? atOnceMs ?? Number.NaN);

/**
 * Whether a poster offers his ride on other terms, a new price or a phone number, when nobody takes it, or in another
 * group at the same price.
 */
const isNewOffer = (a: RideTerms, b: RideTerms) =>
  leadAlike(a, b) &&
  ((a.priceVnd !== null && a.priceVnd === b.priceVnd && isSameName(a.poster, b.poster)) ||
    (a.groups.some(group => b.groups.some(other => isSameGroup(group, other))) &&
      !isContradicted(a.poster || null, b.poster || null)));

/** Whether both are on one road, at one hour. */
const leadAlike = (a: RideTerms, b: RideTerms) =>
  a.route !== null && a.route === b.route && !isContradicted(a.phone, b.phone) && !leaveApart(a, b);

/** A place that nobody knows is told by its words alone, in whatever order they stand among the others. */
function isReworded(one: ReconcilableCard, other: ReconcilableCard, a = termsOf(one), b = termsOf(other)): boolean {
  return (
    a.end !== null &&
    a.end === b.end &&
    !isContradicted(a.poster || null, b.poster || null) &&
    !isContradicted(a.phone, b.phone) &&
    !leaveApart(a, b) &&
    holdAllWords(offerOf(one).rawSegment, offerOf(other).rawSegment)
  );
}

function holdAllWords(one: string, other: string): boolean {
  const [shorter = [], longer] = [listWords(one), listWords(other)].sort((a, b) => a.length - b.length);
  const words = new Set(longer);
  return shorter.length > 3 && shorter.every(word => words.has(word)); // "Nội Bài 250k" may be any ride.
}

const isSameName = (a: string, b: string) => a !== '' && a === b;

const sharePhone = (a: RideTerms, b: RideTerms) => a.phone !== null && a.phone === b.phone;

/** Whether the words are the same but for prices, hours and numbers. A post repeated in short says nothing else. */
function haveSameWords(one: string, other: string): boolean {
  const [a, b] = [listWords(one), listWords(other)];
  return isWithin(a, b) || isWithin(b, a);
}

/** Whether the text has all these words in that order: the way back is another ride. */
function isWithin(words: readonly string[], text: readonly string[]): boolean {
  let found = 0;
  for (const word of text) if (word === words[found]) found++;
  return found === words.length;
}

const listWords = (text: string) =>
  foldWords(text)
    .split(' ')
    .filter(word => !/\d/.test(word));

/** A ride that the driver gave back comes as a new one. */
const isOver = (card: ReconcilableCard) => isClosed(card) || card.lifecycleStatus === 'recalled_by_me';

function paysBetter({match: {segment}}: ReconcilableCard, {match: {segment: old}}: ReconcilableCard): boolean {
  const isDearer = segment.priceVnd !== null && segment.priceVnd > (old.priceVnd ?? -1);
  return isDearer || (segment.isFreeCommission && !old.isFreeCommission);
}

/** What the repost leaves out still holds. The card keeps its message, and so the place of its ride there. */
export const mergeMatches = <Match extends ReconcilableCard['match']>(
  known: Match,
  incoming: Partial<Match>,
): Match => ({
  ...layOver(known, {...incoming, segmentIndex: undefined}),
  segment: layOver(known.segment, incoming.segment ?? {}),
});

const layOver = <T extends object>(known: T, incoming: object): T => ({
  ...known,
  ...Object.fromEntries(Object.entries(incoming).filter(([, value]) => value !== undefined && value !== null)),
});

/** The groups of a ride, with that of the new post. False: it is known. */
export function listOtherGroups(known: ReconcilableCard, {message}: ReconcilableCard) {
  const groupName = message.groupName.trim();
  const isOther = groupName !== '' && !groupsOf(known).some(group => isSameGroup(group, {groupName}));
  return isOther && {alsoInGroups: [...(known.alsoInGroups ?? []), groupName]};
}

type Quotable = {zaloQuoteRef?: ZaloQuoteRef | undefined};

/** Of equal times the newcomer's. */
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
