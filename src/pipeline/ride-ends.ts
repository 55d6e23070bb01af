import type {FilterMatch} from '../core/filters/judge-offer';
import {namePlace, UNKNOWN_PLACE_LABEL} from '../core/filters/labels';
import type {CorridorTripEvaluation} from '../core/geo/corridor-trip';
import type {RideRecord} from '../store/ride-record';
import {LIVE_CORRIDOR_ID} from './corridor-check';

type NamedMatch = Pick<FilterMatch, 'segment' | 'filterId' | 'filterName'> &
  Partial<Pick<FilterMatch, 'matchedFreeTextOrigin' | 'matchedFreeTextDest'>>;

/**
 * What the ends of a ride are called: by the dictionary, else as a filter of the driver or his road found them. The
 * verdict of the road tells such a place in full, since many villages have the same name.
 */
export function nameRideEnds(
  {segment, matchedFreeTextOrigin, matchedFreeTextDest}: NamedMatch,
  road?: CorridorTripEvaluation,
): {origin: string | undefined; dest: string | undefined} {
  return {
    origin: namePlace(segment.originId) || road?.pickupPlace?.fullName || matchedFreeTextOrigin?.trim() || undefined,
    dest: namePlace(segment.destId) || road?.dropoffPlace?.fullName || matchedFreeTextDest?.trim() || undefined,
  };
}

/** For a maps app: the road knows best where the customer waits. */
export function findRideInMaps(match: NamedMatch, road?: CorridorTripEvaluation) {
  const {origin, dest} = nameRideEnds(match, road);
  return {pickup: inVietnam(road?.pickupPlace?.fullName ?? origin), dropoff: inVietnam(dest)};
}

const inVietnam = (place: string | undefined) => place && `${place}, Việt Nam`;

/** From where to where; without both ends, the filter that found the ride. */
export function resolveMatchHeadline(match: NamedMatch, road?: CorridorTripEvaluation) {
  const {origin, dest} = nameRideEnds(match);
  const isOfRoad = match.filterId === LIVE_CORRIDOR_ID;
  return {
    title: origin && (dest || isOfRoad) ? `${origin} → ${dest ?? UNKNOWN_PLACE_LABEL}` : match.filterName,
    mapsQuery: findRideInMaps(match, road).pickup ?? match.filterName,
  };
}

/** For a sentence about a ride: " từ Nội Bài đi Cầu Giấy". */
export function sayPlace({originName, destName}: Pick<RideRecord, 'originName' | 'destName'>): string {
  if (!originName) return '';
  return destName ? ` từ ${originName} đi ${destName}` : ` tại ${originName}`;
}
