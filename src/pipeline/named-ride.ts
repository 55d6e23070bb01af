import {getDefaultLocationDictionary} from '../core/places/location-dictionary';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import type {TripSegment} from '../core/text/trip-segment';

type Ends = Pick<TripSegment, 'originId' | 'destId'>;

/** The first offer that an answer may mean: "chốt NB Hà Đông" is about that ride, "ok" about any. */
export function findNamedOffer<Offer>(
  answer: string,
  offers: readonly Offer[],
  ridesOf: (offer: Offer) => readonly Ends[],
): Offer | undefined {
  const places = getDefaultLocationDictionary();
  const {originId, destId} = parseTripSegment(answer, places);
  const isIn = (placeId: string | null, named: string | null) =>
    placeId !== null && named !== null && places.matchesTarget(placeId, [named]);
  const isNamed = (ride: Ends) =>
    destId === null
      ? isIn(ride.originId, originId) || isIn(ride.destId, originId) // "chốt Hà Đông" may mean either end
      : isIn(ride.destId, destId) && (originId === null || isIn(ride.originId, originId));
  const named = (originId ?? destId) && offers.find(offer => ridesOf(offer).some(isNamed));
  return named || (originId && destId ? undefined : offers.find(offer => ridesOf(offer).length > 0));
}
