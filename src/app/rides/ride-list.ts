import {createStore} from 'zustand/vanilla';
import {withoutUndefined} from '../../base/without-undefined';
import {CrossGroupOfferTracker} from '../../core/filters/cross-group-offers';
import {type FilterMatch, isHourBooked} from '../../core/filters/judge-offer';
import type {BookedSlot} from '../../core/filters/route-filter';
import {endOfRide} from '../../core/next-customer';
import {DAY_MS, MINUTE_MS, pickupAtMs} from '../../core/pickup-time';
import {nameSameHour} from '../../core/text/read-offers';
import type {DmAlert} from '../../model/rides/dm-alert';
import type {AuditEntry} from '../../pipeline/pipeline-hooks';
import {trimCardsPreservingImportant} from '../../ride/card-reconciliation';
import {leavesAtMs} from '../../ride/one-car';
import type {ReconcilableCard, RideCard, SharedMarks} from '../../ride/ride-card';
import {isPoster, type Poster} from '../../ride/ride-posts';
import {isCancelled, isClosed, isExpired, lastSeenAtMs} from '../../ride/ride-state';
import {followRides} from '../../store/booked-slots';
import {addRideHistoryItem, deleteRideHistoryItem, MAX_RIDE_HISTORY} from '../../store/ride-history';
import {isUnanswered, type RideRecord, SAMPLE_GROUP_ID} from '../../store/ride-record';
import {remembered} from '../base/remembered';
import {createRideRecord, hydrateCardFromRecord} from './card';
import {recomputeCrossGroupBadgesAfterRemoval} from './group-comparison';
import type {RidesDeps} from './ride-tools';

export interface RidesState {
  /** Newest first. */
  cards: RideCard[];
  /** Why each message did or did not become a card, of the last 50. */
  recentAuditEntries: AuditEntry[];
  /** What a poster has just written to the driver alone. */
  recentDmAlert: DmAlert | null;
}

interface RideChange {
  card?: (card: RideCard) => RideCard;
  record?: (ride: RideRecord) => RideRecord;
}

export type RideList = ReturnType<typeof createRideList>;

/** The rides on the screen and their lines in the history. The same id means the same ride. */
export function createRideList({saved, zalo}: Pick<RidesDeps, 'saved' | 'zalo'>) {
  const state = createStore<RidesState>(() => ({
    cards: saved.getState().rideHistory.filter(hasCard).map(hydrateCardFromRecord),
    recentAuditEntries: [],
    recentDmAlert: null,
  }));
  const offerTracker = new CrossGroupOfferTracker();

  const cards = () => state.getState().cards;
  const setCards = (next: RideCard[]) => {
    if (next !== cards()) state.setState({cards: next});
  };
  const changeHistory = (change: (rides: RideRecord[]) => RideRecord[]) =>
    saved.change(before => {
      const rideHistory = change(before.rideHistory);
      if (rideHistory === before.rideHistory) return before;
      return {...before, rideHistory, bookedSlots: followRides(before, rideHistory)};
    });

  const findCard = (id: string) => cards().find(card => card.id === id);
  const recordsById = remembered((rides: readonly RideRecord[]) => new Map(rides.map(ride => [ride.id, ride])));
  const findRecord = (id: string) => recordsById(saved.getState().rideHistory).get(id);

  /** Changes the card and its line, whichever of the two there is. */
  function changeRide(id: string, {card, record}: RideChange) {
    if (card) setCards(changeOne(cards(), id, card));
    if (record) changeHistory(rides => changeOne(rides, id, record));
  }

  /** Undefined takes a mark away. */
  function markRide(id: string, marks: {[Name in keyof SharedMarks]: SharedMarks[Name] | undefined}) {
    const mark = <Ride extends RideCard | RideRecord>(ride: Ride) => withoutUndefined({...ride, ...marks});
    changeRide(id, {card: mark, record: mark});
  }

  const unpin = (id: string) =>
    saved.change(before =>
      before.pinnedCardIds.includes(id)
        ? {...before, pinnedCardIds: before.pinnedCardIds.filter(pinned => pinned !== id)}
        : before,
    );

  /** Takes the ride off the screen; its line tells why. */
  function dropRide(id: string, end?: Pick<RideRecord, 'status' | 'completedAtMs'>) {
    offerTracker.removeOffer(id);
    setCards(recomputeCrossGroupBadgesAfterRemoval(cards(), new Set([id]), offerTracker, Date.now(), true));
    unpin(id);
    if (end) changeRide(id, {record: ride => ({...ride, ...end})});
  }

  /** Shows a ride again. On a full screen another one makes room. */
  function putBack(card: RideCard) {
    const pinned = new Set(saved.getState().pinnedCardIds);
    setCards(trimCardsPreservingImportant(sortByAge([card, ...cards()]), MAX_RIDE_HISTORY, card, pinned));
  }

  const statuses = remembered((rides: readonly RideRecord[]) => new Map(rides.map(ride => [ride.id, ride.status])));
  const cardsOfPoster = remembered((all: readonly RideCard[], senderId: string, senderName: string) =>
    all.filter(card => isPoster({senderId, senderName}, card)),
  );

  /** Whether the app has answered the ride, also where it was never told that the answer has arrived. */
  const isAnswered = ({id}: RideCard) => findRecord(id)?.isAutoAnswer === true;

  /** Its poster has not answered the app, and others wait for an answer no longer. */
  function isAskedInVain(card: RideCard, nowMs = Date.now()): boolean {
    const ride = findRecord(card.id);
    const isSoon = (leavesAtMs(card) ?? Infinity) - (card.sentAcceptAtMs ?? 0) <= 60 * MINUTE_MS;
    return ride !== undefined && isUnanswered(ride, isSoon ? 5 : 30, nowMs);
  }
  /** A new line has yet to bring what was said. */
  const isPassedOver = (card: RideCard) => (zalo.client()?.getTelemetry().uptimeSec ?? 0) > 60 && isAskedInVain(card);
  /**
   * Whether he is to see the next offers of its hour. Without a login nobody can answer him, and a poster who can't change her post
   * deletes it: the app itself then answers none for a while.
   */
  const isInDoubt = (card: RideCard) =>
    isPassedOver(card) ||
    (card.recalled && !card.isPosterHeard && isAnswered(card)) ||
    (!zalo.status.getState().hasLinkedSession && isAskedInVain(card));
  /** Who can't change her post deletes it, and at once writes another: the app has promised him to her customer before. */
  function isCorrection(
    {message, match: {segment: now}}: ReconcilableCard,
    card: RideCard,
    postedAtMs = message.receivedAtMs,
  ): boolean {
    const {recalledAtMs, isPosterHeard, match} = card;
    if (!recalledAtMs || isPosterHeard || !isAnswered(card) || !isPoster(message, card)) return false;
    const {segment: before} = match;
    const alike = [before.originId === now.originId, before.destId === now.destId, nameSameHour(before, now)];
    return Math.abs(postedAtMs - recalledAtMs) <= CORRECTION_MS && alike.filter(Boolean).length >= 2;
  }
  const hoursOf = remembered(listHours);
  /** The driver's hours, with the rides that he has then. Where none of them was given to him, he is free. */
  const bookedSlots = () =>
    hoursOf(saved.getState().bookedSlots, cards(), cardStatuses()).flatMap(({slot, rides}) =>
      rides.length > 0 && rides.every(isInDoubt) ? [] : slot,
    );
  const cardStatuses = () => statuses(saved.getState().rideHistory);
  /** A card whose line is gone is as good as new. */
  const statusOf = (id: string) => cardStatuses().get(id) ?? 'PENDING';
  /** Whether the driver can still take the ride. */
  const isOpen = (card: RideCard) => statusOf(card.id) === 'PENDING' && !isClosed(card);

  return {
    state,
    offerTracker,
    cards,
    setCards,
    changeHistory,
    findCard,
    /** All that somebody has posted. Each message asks for them many times. */
    cardsOf: ({senderId, senderName}: Poster) => cardsOfPoster(cards(), senderId, senderName),
    findRecord,
    cardStatuses,
    statusOf,
    isOpen,
    /** Whether the driver has it, and its customer still wants to go. */
    isToDrive: (card: RideCard) => statusOf(card.id) === 'ACCEPTED' && !isCancelled(card),
    /** Whether the driver can still take it, and it is not too old to be offered, by his setting. */
    isOffered(card: RideCard): boolean {
      const {pinnedCardIds, uiSettings} = saved.getState();
      const isOld = isExpired(lastSeenAtMs(card), Date.now(), uiSettings.cardExpireMinutes);
      return isOpen(card) && (pinnedCardIds.includes(card.id) || !isOld);
    },

    isAnswered,
    isAskedInVain,
    isPassedOver,
    isCorrection,
    bookedSlots,
    /** The hour of the driver's at which another ride would leave. */
    findBooked: ({segment}: Pick<FilterMatch, 'segment'>) =>
      bookedSlots().find(slot => isHourBooked(segment, [slot], Date.now())),

    changeRide,
    markRide,
    unpin,
    dropRide,
    strikeOut(id: string) {
      const ride = findRecord(id);
      if (ride) saved.change(before => ({...before, struckOutRides: [ride, ...before.struckOutRides]}));
      dropRide(id);
      changeHistory(rides => deleteRideHistoryItem(rides, id));
    },

    /** Takes rides off the screen that are long over. Those never marked as driven stay in the driver's book. */
    clearOldRides() {
      const gone = new Set(saved.getState().rideHistory.flatMap(ride => (hasCard(ride) ? [] : ride.id)));
      if (cards().some(({id}) => gone.has(id))) setCards(cards().filter(({id}) => !gone.has(id)));
    },

    /** Shows another ride of the same message right below it. */
    addBelow(id: string, card: RideCard) {
      setCards(cards().flatMap(one => (one.id === id ? [one, card] : one)));
      changeHistory(rides => addRideHistoryItem(rides, createRideRecord(card)));
    },
    putBack,
    /** Shows a ride out of the history again, as at a start. */
    bringBack(ride: RideRecord) {
      if (hasCard(ride)) putBack(hydrateCardFromRecord(ride));
    },
    /** The history has got other rides. */
    rebuildCards: () => setCards(sortByAge(saved.getState().rideHistory.filter(hasCard).map(hydrateCardFromRecord))),
  };
}

/** The driver's hours, each with all that he has then: of several rides only the first is noted with it. */
function listHours(slots: readonly BookedSlot[], cards: readonly RideCard[], statuses: ReadonlyMap<string, string>) {
  const own = cards.filter(({id}) => statuses.get(id) === 'ACCEPTED');
  return slots.flatMap((slot): {slot: BookedSlot; rides: RideCard[]}[] => {
    const card = cards.find(({id}) => id === slot.cardId);
    if (!card) return [{slot: {...slot, isOfOneDay: true}, rides: []}];
    if (card.message.groupId === SAMPLE_GROUP_ID) return []; // What the driver has only tried keeps no real ride away.
    const ride = card.match.segment;
    const end = endOfRide(ride, leavesAtMs(card) ?? Infinity, Infinity);
    const rides = own.filter(({match}) => match.segment.departureMinute === ride.departureMinute);
    return [{slot: {...slot, isOfOneDay: true, ride, end}, rides}];
  });
}

/** Whether a ride is shown: what the driver has driven or dismissed stands in his book alone. */
const hasCard = (ride: RideRecord) =>
  ride.sourceKind !== 'manual' && (ride.status === 'PENDING' || (ride.status === 'ACCEPTED' && !isLongOver(ride)));

/**
 * A day after its pickup nobody drives a ride any more, marked as driven or not, unless it takes some days. One that is called
 * off goes sooner.
 */
function isLongOver(ride: RideRecord): boolean {
  const {receivedAtMs, departureDayMs = 0, nights = 0} = ride;
  const atMs = pickupAtMs(ride, receivedAtMs) ?? Math.max(receivedAtMs, departureDayMs + DAY_MS);
  return Date.now() - atMs > (isCancelled(ride) ? CALLED_OFF_MS : DAY_MS * (1 + nights));
}

const CALLED_OFF_MS = DAY_MS / 4;

/** Later she offers her next customer. */
const CORRECTION_MS = 3 * MINUTE_MS;

const sortByAge = (shown: RideCard[]) => shown.sort((a, b) => lastSeenAtMs(b) - lastSeenAtMs(a));

/** Gives the same list when nothing changes, so that nothing is saved or drawn. */
export function changeSome<Ride>(rides: Ride[], change: (ride: Ride) => Ride): Ride[] {
  const changed = rides.map(change);
  return changed.some((ride, index) => ride !== rides[index]) ? changed : rides;
}

export const changeOne = <Ride extends {id: string}>(rides: Ride[], id: string, change: (ride: Ride) => Ride) =>
  changeSome(rides, ride => (ride.id === id ? change(ride) : ride));
