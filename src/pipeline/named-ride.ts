import {getDefaultLocationDictionary} from '../core/places/location-dictionary';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import type {RideCard} from './ride-card';

/** The first ride that an answer may mean: "chốt NB Hà Đông" is about that one, "ok" about any. */
export function findNamedRide(answer: string, rides: readonly RideCard[]): RideCard | undefined {
  const places = getDefaultLocationDictionary();
  const {originId, destId} = parseTripSegment(answer, places);
  const isIn = (placeId: string | null, named: string | null) =>
    placeId !== null && named !== null && places.matchesTarget(placeId, [named]);
  const named = rides.find(({match: {segment}}) =>
    destId === null
      ? isIn(segment.originId, originId) || isIn(segment.destId, originId) // "chốt Hà Đông" may mean either end
      : isIn(segment.destId, destId) && (originId === null || isIn(segment.originId, originId)),
  );
  return named ?? (originId && destId ? undefined : rides[0]);
}
