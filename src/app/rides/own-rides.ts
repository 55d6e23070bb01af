import {pruneMap, setNewest} from '../../base/newest-last';
import {endOfRide, type Stop} from '../../core/next-customer';
import {DAY_MS, MINUTE_MS, pickupAtMs} from '../../core/pickup-time';
import type {RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import {isRepost, mayBeSameRide} from '../../ride/card-reconciliation';
import {canDriveBoth, canReach, leavesAtMs} from '../../ride/one-car';
import type {RideCard} from '../../ride/ride-card';
import {isAccepted, isCancelled, isClosed, isPassedOn, lastSeenAtMs} from '../../ride/ride-state';
import {ACCEPTED_MS, isRecentRide} from '../../store/ride-history';
import {type RideRecord, SAMPLE_GROUP_ID} from '../../store/ride-record';
import {hydrateCardFromRecord} from './card';
import type {RideTools} from './ride-tools';

/** The rides that the driver has, has had or does not want: the app answers no offer of one by itself. */
export function createOwnRides({saved, list, acceptOnce, corridor, traffic}: RideTools) {
  function listRecentRides(): RideCard[] {
    const shown = list.cards();
    const ids = new Set(shown.map(({id}) => id));
    const {rideHistory, struckOutRides} = saved.getState();
    const mayComeAgain = (ride: RideRecord) => !ids.has(ride.id) && (isRecentRide(ride) || isClearedAway(ride));
    const gone = [...rideHistory, ...struckOutRides].filter(mayComeAgain);
    return [
      ...shown.filter(card => Date.now() - lastSeenAtMs(card) <= ACCEPTED_MS || isStillLetGo(card)),
      ...gone.map(hydrateCardFromRecord),
    ];
  }

  const {isAnswered, isPassedOver} = list;
  /** Whether the driver has the ride, or has had it. Of an offer that was called off, the next post is a new ride. */
  const hasHad = (card: RideCard) =>
    !isSample(card) &&
    !card.recalled &&
    !isCancelled(card) &&
    !card.acceptUndone &&
    (isAccepted(card, list.statusOf(card.id)) || isAnswered(card) || isLeftToHim(card));
  const isStruckOut = (id: string) => saved.getState().struckOutRides.some(ride => ride.id === id);
  /** Whether the driver does not want the ride. Where he only cleared away what was gone, he is free for another like it. */
  const isUnwanted = (card: RideCard) =>
    isLetGo(card) || ((isStruckOut(card.id) || list.statusOf(card.id) === 'DISMISSED') && !isClosed(card));

  /** Whether the driver still has to drive it, as far as the app knows: it may have answered, and not been told so yet. */
  const mayDrive = (card: RideCard) =>
    !isSample(card) && (list.isToDrive(card) || (list.isOpen(card) && isAnswered(card) && !card.acceptUndone));

  /** Where the driver has been today: at the end of each ride, and of his road. From there a few minutes don't matter. */
  function listStops(): Stop[] {
    const {drivenRoad} = corridor.state.getState();
    const stops = saved.getState().rideHistory.flatMap(ride => {
      const {status, completedAtMs: doneMs, groupId} = ride;
      if (status !== 'COMPLETED' || !doneMs || Date.now() - doneMs > DAY_MS || groupId === SAMPLE_GROUP_ID) return [];
      const card = hydrateCardFromRecord(ride);
      const {at, ms} = endOfRide(card.match.segment, leavesAtMs(card) ?? doneMs);
      return {at, ms: Math.min(ms, doneMs)}; // Some drivers note it in the evening.
    });
    if (drivenRoad) {
      stops.push({at: traffic.carPosition() ?? drivenRoad.corridor.dest, ms: drivenRoad.movedAtMs ?? 0});
    }
    return stops.map(({at, ms}) => ({at, ms: ms - FEW_MS}));
  }

  /** What the driver passes on himself, and since when. Others copy it into more groups. */
  const passedOn = new Map<string, number>();

  const hooks = {
    isAlreadyAcceptedRide(segment, text, groupId, {groupName, senderName} = NOBODY) {
      const message = {groupId, groupName, senderId: '', senderName, text, receivedAtMs: Date.now()};
      const probe = {id: '', message, match: {segment}};
      const shown = list.cardsOf(message).find(card => !card.recalled && isRepost(card, probe));
      return (
        Date.now() - (passedOn.get(text.trim()) ?? 0) <= ACCEPTED_MS ||
        acceptOnce.running().some(card => mayBeSameRide(card, probe)) ||
        listRecentRides().some(card =>
          hasHad(card) && !isPassedOver(card)
            ? mayBeSameRide(card, probe)
            : ((hasHad(card) || isUnwanted(card)) && isRepost(card, probe)) ||
              list.isCorrection(probe, card, shown?.message.receivedAtMs),
        )
      );
    },
    canBeThere(ride) {
      if (!saved.getState().uiSettings.autoLockBookedSlot) return true;
      const rides = [...acceptOnce.running(), ...list.cards().filter(card => mayDrive(card) && !isPassedOver(card))];
      return rides.every(card => canDriveBoth(card, ride)) && listStops().every(stop => canReach(stop, ride));
    },
  } satisfies Partial<RidePipelineHooks>;
  return {
    hooks,
    /** The driver offers the ride to others: the app does not take it for him. */
    notePassedOn(text: string) {
      setNewest(passedOn, text.trim(), Date.now());
      pruneMap(passedOn, MAX_PASSED_ON);
    },
  };
}

/** The driver's own answer did not get through for sure: he has it in his hand, to paste it into the group. */
export const isLeftToHim = ({replyResult}: RideCard) => replyResult?.outcome === 'FALLBACK_OPENED_CHAT_AND_COPIED';

const NOBODY = {groupName: '', senderName: ''};

const MAX_PASSED_ON = 50;
const FEW_MS = 10 * MINUTE_MS;

/** The driver has had the ride, and has given it back, or to somebody else. */
const isLetGo = (ride: RideCard) =>
  ride.acceptUndone === true || ride.cancelledByName === DRIVER_NAME || isPassedOn(ride);
/** Until it leaves, its poster looks for another driver. */
const isStillLetGo = (card: RideCard) => isLetGo(card) && (leavesAtMs(card) ?? 0) > Date.now();

/** The app has asked for it in vain, and the driver has cleared it away: its poster goes on until it leaves. */
const isClearedAway = ({status, isAutoAnswer, isPosterHeard, ...ride}: RideRecord) =>
  status === 'DISMISSED' && isAutoAnswer && !isPosterHeard && (pickupAtMs(ride, ride.receivedAtMs) ?? 0) > Date.now();

const isSample = ({message}: RideCard) => message.groupId === SAMPLE_GROUP_ID;

/** The driver's name with the rides that he has asked to be let off. */
export const DRIVER_NAME = 'Bạn';
