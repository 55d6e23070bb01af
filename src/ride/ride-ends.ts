import type {FilterMatch} from '../core/filters/judge-offer';
import {namePlace, UNKNOWN_PLACE_LABEL} from '../core/filters/labels';
import type {GeoPlace} from '../core/geo/address-atlas';
import type {CorridorTripEvaluation} from '../core/geo/corridor-trip';
import {readRides} from '../core/text/read-offers';
import type {TripSegment} from '../core/text/trip-segment';
import {LIVE_CORRIDOR_ID} from '../store/live-corridor';
import type {RideRecord} from '../store/ride-record';
import type {RideCard} from './ride-card';
import {resolveSpokenRideEndpoints} from './spoken-places';
import {formatSpokenDepartureVi} from './spoken-times';

type NamedMatch = Pick<FilterMatch, 'segment' | 'filterId' | 'filterName'> &
  Partial<Pick<FilterMatch, 'matchedFreeTextOrigin' | 'matchedFreeTextDest'>>;

/**
 * What the ends of a ride are called: as the poster named them where the dictionary only knows what lies around, else by
 * the dictionary, else as a filter of the driver or his road found them. The verdict of the road tells such a place in
 * full, since many villages have the same name.
 */
export function nameRideEnds(
  {segment, matchedFreeTextOrigin, matchedFreeTextDest}: NamedMatch,
  road?: CorridorTripEvaluation,
): {origin: string | undefined; dest: string | undefined} {
  const {originId, destId, originSpot, destSpot} = segment;
  return {
    origin: nameEnd(originSpot, originId, road?.pickupPlace, matchedFreeTextOrigin),
    dest: nameEnd(destSpot, destId, road?.dropoffPlace, matchedFreeTextDest),
  };
}

function nameEnd(spot = '', placeId: string | null, found: GeoPlace | undefined, freeText: string | null = '') {
  const known = found?.name === spot ? found.fullName : spot || namePlace(placeId);
  return known || found?.fullName || freeText?.trim() || undefined;
}

/**
 * For a maps app: the road knows best where the customer waits, and then the poster. The dictionary may only know a town that
 * is an hour away.
 */
export function findRideInMaps({match, corridorMatch: road, message}: MappedRide) {
  const {originId, destId, originSpot, locationHits} = match.segment;
  const {origin, dest} = nameRideEnds(match, road);
  const offer = locationHits.length > 0 ? match.segment : findOffer({...match.segment, ...message}); // After a restart.
  const said = offer && sayEnds(offer, origin, dest);
  const onRoad = originSpot === origin ? undefined : road?.pickupPlace?.fullName;
  return {
    pickup: inVietnam(onRoad) ?? inVietnam((originId && said?.originName) || origin, originId),
    dropoff: inVietnam((destId && said?.destName) || dest, destId),
  };
}

type MappedRide = Pick<RideCard, 'corridorMatch' | 'message'> & {match: NamedMatch};

/** Many towns have a street of one name: there the place around it is told, too. */
const inVietnam = (place: string | undefined, aroundId: string | null = null) =>
  place && [...new Set([place, ...(namePlace(aroundId)?.split(' / ').slice(0, 1) ?? []), 'Việt Nam'])].join(', ');

/** From where to where; without both ends, the filter that found the ride. */
export function resolveMatchHeadline(match: NamedMatch) {
  const {origin, dest} = nameRideEnds(match);
  const isOfRoad = match.filterId === LIVE_CORRIDOR_ID;
  return {
    title: origin && (dest || isOfRoad) ? `${origin} → ${dest ?? UNKNOWN_PLACE_LABEL}` : match.filterName,
    mapsQuery: (dest && inVietnam(origin)) ?? match.filterName,
  };
}

/** For a sentence about a ride: " từ Linh Đàm đi Cầu Giấy". Other customers may wait in the same district. */
export function sayPlace(ride: StoredRide): string {
  const {originName, destName} = ride;
  if (!originName) return '';
  const offer = findOffer(ride);
  const ends = offer ? sayEnds(offer, originName, destName) : ride;
  return destName ? ` từ ${ends.originName} đi ${ends.destName}` : ` tại ${ends.originName}`;
}

/** For a sentence about one of several rides: its hour, too. */
export const sayRide = (ride: StoredRide): string => `${sayPlace(ride)} ${formatSpokenDepartureVi(ride)}`.trimEnd();

/** In the poster's own words, or else by the given names. */
const sayEnds = (offer: TripSegment, canonicalOriginName?: string, canonicalDestName?: string) =>
  resolveSpokenRideEndpoints({...offer, rawText: offer.rawSegment, canonicalOriginName, canonicalDestName});

type StoredRide = Pick<
  RideRecord,
  'text' | 'receivedAtMs' | 'priceVnd' | 'departureMinute' | 'departureDayMs' | 'originName' | 'destName'
>;

/** What the poster wrote of a ride, if that can still be told from the others of her list. */
export function findOffer({text, receivedAtMs, priceVnd, departureMinute}: StoredRide): TripSegment | undefined {
  const rides = readRides(text, receivedAtMs);
  const isMeant = (ride: TripSegment) => ride.priceVnd === priceVnd && ride.departureMinute === departureMinute;
  const [offer, ...others] = rides.length > 1 ? rides.filter(isMeant) : rides;
  return others.length > 0 ? undefined : offer;
}
