import {mayMeanHour, mayMeanRide} from '../core/named-ride';
import {readWords} from '../core/text/read-offers';
import type {TripSegment} from '../core/text/trip-segment';

export {findDescribedRides, findNamedRides, mayMeanHour, mayMeanRide} from '../core/named-ride';

type Ends = Pick<TripSegment, 'originId' | 'destId'>;
type Leaving = Pick<TripSegment, 'departureMinute'>;

/** The first offer that an answer may mean: "chốt NB Hà Đông" and "ok 14h" are about that ride, "ok" about any. */
export function findNamedOffer<Offer>(
  answer: string,
  offers: readonly Offer[],
  ridesOf: (offer: Offer) => readonly (Ends & Leaving)[],
): Offer | undefined {
  const {originId, destId, departureMinute: minute} = readWords(answer);
  const named = offers.filter(offer => ridesOf(offer).some(ride => mayMeanRide(answer, ride)));
  const meant = named.length > 0 || (originId && destId) ? named : offers; // "Em nhận, đang ở Mỹ Đình"
  const findLeaving = (slackMinutes: number) =>
    meant.find(offer => ridesOf(offer).some(ride => mayMeanHour(minute ?? 0, ride, slackMinutes)));
  return minute === null ? meant[0] : (findLeaving(0) ?? findLeaving(60)); // "Ok, 9h45 em có mặt" takes the ride at ten.
}
