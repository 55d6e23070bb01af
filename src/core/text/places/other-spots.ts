import {remember} from '../../../base/remember';
import {getDefaultLocationDictionary} from '../../places/location-dictionary';
import {normalizeRideText, stripVietnameseDiacritics} from '../ride-text';
import type {TripSegment} from '../trip-segment';
import {extractLocationHits, type LocationHit} from './location-hits';
import {namesAirportAlone} from './town-airports';

type Offer = Pick<TripSegment, 'rawSegment' | 'originId' | 'destId'>;

/**
 * Whether two offers between the same places begin or end in other streets or towns there: "Láng Hạ - SB" and "Thái Hà - SB"
 * are two customers, both out of Đống Đa. Who names the district alone may mean either.
 */
export const nameOtherSpots = (one: Offer, other: Offer): boolean =>
  [one.originId, one.destId].some(id => {
    const [spots, others] = [one, other].map(offer => listSpots(offer, id));
    return spots?.length && others?.length ? !spots.some(spot => others.some(name => isWithin(spot, name))) : false;
  });

/** Whether both lead from the same place to the same one. */
export const isSameWay = (one: Offer, other: Offer): boolean =>
  ((one.originId === other.originId && one.destId === other.destId) || isAnyAirport(one, other)) &&
  !nameOtherSpots(one, other);

/** "SB về Hyatt": which airport that is only the group tells, and the words alone are read as another one. */
const isAnyAirport = (one: Offer, other: Offer) =>
  (['originId', 'destId'] as const).some(end => one[end] === null && other[end] === null) &&
  [one, other].every(offer => namesAirportAlone(readHits(offer)));

/** "Times" is "Times City". */
const isWithin = (one: string, other: string) => one.includes(other) || other.includes(one);

function listSpots(offer: Offer, id: string | null): string[] {
  if (id === null || getDefaultLocationDictionary().byId.get(id)?.kind === 'airport') return [];
  return readHits(offer).flatMap(hit => (hit.locationId === id && isSpot(hit) ? hit.matchedAlias : []));
}

/** Not the district itself, nor short for it, as "HĐ". */
const isSpot = ({matchedAlias, canonicalName}: LocationHit) =>
  matchedAlias.length > 3 && !stripVietnameseDiacritics(canonicalName).includes(matchedAlias);

const readHits = remember(new WeakMap<Offer, LocationHit[]>(), ({rawSegment}) =>
  extractLocationHits(normalizeRideText(rawSegment), undefined, rawSegment),
);
