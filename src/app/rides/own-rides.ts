import {computeOfferFingerprint} from '../../core/filters/offer-fingerprint';
import type {TripSegment} from '../../core/text/trip-segment';
import {isRepost, isSameRide} from '../../pipeline/card-reconciliation';
import type {RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import type {RideCard} from '../../pipeline/ride-card';
import {isAccepted, isCancelled, isClosed, lastSeenAtMs} from '../../pipeline/ride-state';
import {hydrateCardFromRecord} from './card';
import type {RideTools} from './ride-tools';

/** How long an accepted ride is not accepted again. */
export const ACCEPTED_MS = 30 * 60_000;

/** The rides that the driver has, has had or does not want: the app answers no offer of one by itself. */
export function createOwnRides({saved, filters, list, acceptOnce}: RideTools) {
  const isRecent = (seenAtMs: number) => Date.now() - seenAtMs <= ACCEPTED_MS;
  const {struckOut} = list;

  function listRecentRides(): RideCard[] {
    const shown = list.cards();
    const ids = new Set(shown.map(({id}) => id));
    const gone = [...saved.getState().rideHistory, ...struckOut.values()]
      .filter(ride => !ids.has(ride.id) && isRecent(ride.lastBumpedAtMs ?? ride.receivedAtMs))
      .map(hydrateCardFromRecord);
    return [...shown.filter(card => isRecent(lastSeenAtMs(card))), ...gone];
  }

  /** Of an offer that was called off, the next post is a new ride. */
  const isHis = (card: RideCard) =>
    !card.recalled && !isCancelled(card) && !card.acceptUndone && isAccepted(card, list.statusOf(card.id));
  /** Not where he has only cleared away what was gone. For another ride like it he is free. */
  const isUnwanted = (card: RideCard) =>
    card.acceptUndone ||
    card.cancelledByName === DRIVER_NAME ||
    ((struckOut.has(card.id) || list.statusOf(card.id) === 'DISMISSED') && !isClosed(card));

  return {
    isAlreadyAcceptedRide(segment, text, groupId) {
      const message = {groupId, groupName: '', senderId: '', senderName: '', text, receivedAtMs: Date.now()};
      const probe = {id: '', message, match: {segment}};
      const route = tellRoute(segment);
      const isMeant = (card: RideCard) =>
        isSameRide(card, probe) || (route !== null && route === tellRoute(card.match.segment));
      return (
        acceptOnce.running().some(card => isMeant(card) || filters.takesHourOf(card, segment)) ||
        listRecentRides().some(card => (isHis(card) && isMeant(card)) || (isUnwanted(card) && isRepost(card, probe)))
      );
    },
  } satisfies Partial<RidePipelineHooks>;
}

/** Stands with the rides that he has asked to be let off. */
export const DRIVER_NAME = 'Bạn';

/** The same ride may pay more in another group. With a phone number it is told by that. */
const tellRoute = ({originId, destId, departureMinute, phoneNumbers}: TripSegment) =>
  phoneNumbers.length > 0 ? null : computeOfferFingerprint({originId, destId, departureMinute});
