import {remember} from '../../../base/remember';
import type {GeoPoint} from '../../geo/geo-math';
import {
  estimateRoadKm,
  getDefaultLocationDictionary,
  type LocationDictionary,
  positionOf,
} from '../../places/location-dictionary';
import {findDistrict, findTowns} from '../../places/towns';
import {stripVietnameseDiacritics} from '../ride-text';
import type {TripSegment} from '../trip-segment';
import type {LocationHit} from './location-hits';
import {classifyRoleBefore} from './route-structure';
import {ADDRESS_GAP} from './spots';
import {findCity, NOI_BAI} from './town-airports';

/**
 * The dictionary has most cities and provinces for a single place, and Tân Sơn Nhất is 5 km from one district and 35 km from
 * another. So a ride within one is as long as the way between its districts. Behind a mere street, or with a customer in each
 * of two districts, nobody knows how long. A length that the poster tells stays.
 */
export function measureInCity(ride: TripSegment, dictionary = getDefaultLocationDictionary()): TripSegment {
  const {originId, destId, priceVnd, isRoundTrip, endsOnMap} = ride;
  if (!originId || !destId || endsOnMap || (ride.distanceKm !== null && !ride.distanceEstimated)) return ride;
  const cityId = findCity(originId, dictionary);
  if (cityId !== findCity(destId, dictionary)) return ride;

  const {origin, dest} = locateEnds(ride, dictionary);
  if (!origin || !dest || origin.isWholeCity || dest.isWholeCity) return ride; // "Nội Bài về Hà Nội"
  const isKnown = !origin.isWide && !dest.isWide && !isSamePoint(origin.at, dest.at);
  if (!isKnown && dictionary.byId.get(cityId)?.kind !== 'city') return ride;
  const distanceKm = isKnown ? estimateRoadKm(origin.at, dest.at) * (isRoundTrip ? 2 : 1) : null;
  const pricePerKmVnd = priceVnd !== null && distanceKm ? Math.round(priceVnd / distanceKm) : null;
  return {...ride, distanceKm, distanceEstimated: distanceKm !== null, pricePerKmVnd};
}

export const lieInOneCity = (oneId: string, otherId: string, dictionary: LocationDictionary) => {
  const cityId = findCity(oneId, dictionary);
  return cityId === findCity(otherId, dictionary) && dictionary.byId.get(cityId)?.kind === 'city';
};

/** Whether the way leads through the streets of one city. To Nội Bài people ride as they do to another town. */
export const staysInCity = (fromId: string | null, toId: string | null): boolean =>
  fromId !== NOI_BAI && toId !== NOI_BAI && lieInOneCity(fromId ?? '', toId ?? '', getDefaultLocationDictionary());

interface RideEnd {
  at: GeoPoint;
  /** It may be anywhere in the city or the province, whose centre may lie far from the customer. */
  isWide: boolean;
  /** The poster names nothing within the city. */
  isWholeCity: boolean;
}

export type NamedWay = Pick<
  TripSegment,
  'originId' | 'destId' | 'originSpot' | 'destSpot' | 'locationHits' | 'normalizedText'
>;

/** Where a ride begins and ends: in a city, in the district that it names. Asked for each hour that the driver has booked. */
export const findEnds = remember(new WeakMap<NamedWay, ReturnType<typeof locateEnds>>(), ride =>
  locateEnds(ride, getDefaultLocationDictionary()),
);

function locateEnds(ride: NamedWay, dictionary: LocationDictionary) {
  const {originId, destId, originSpot, destSpot} = ride;
  const [ofOrigin, ofDest] = listNames(ride);
  return {
    origin: locateEnd(originId, originSpot, ofOrigin, dictionary),
    dest: locateEnd(destId, destSpot, ofDest, dictionary),
  };
}

function locateEnd(
  id: string | null,
  spot: string | undefined,
  names: readonly LocationHit[],
  dictionary: LocationDictionary,
): RideEnd | undefined {
  const entry = dictionary.byId.get(id ?? '');
  const centre = positionOf(entry);
  if (!entry || !centre) return spot && id === null ? locateOnMap(spot, dictionary) : undefined;
  if (entry.kind !== 'city' && entry.kind !== 'province') return {at: centre, isWide: false, isWholeCity: false};
  const [province = ''] = entry.kind === 'province' ? stripVietnameseDiacritics(entry.name).split(' / ') : [];
  const written = names.length > 0 ? names.map(name => name.spot ?? name.matchedAlias) : [spot ?? '']; // After a restart.
  const [district, ...others] = written
    .map(stripVietnameseDiacritics)
    .filter(name => name !== province) // "Thái Bình" is also its town.
    .flatMap(name => findDistrict(name, entry.id, dictionary) ?? []);
  const isOne = district !== undefined && others.every(other => isSamePoint(other, district));
  return {at: isOne ? district : centre, isWide: !isOne, isWholeCity: !district && !spot};
}

/** "Trà Vinh", which the dictionary lacks. None where several towns may be meant. */
function locateOnMap(spot: string, dictionary: LocationDictionary): RideEnd | undefined {
  const [town, next] = findTowns(stripVietnameseDiacritics(spot), dictionary);
  if (!town || next?.level === town.level) return undefined;
  const isProvince = town.level === 'province';
  return {at: {lat: town.lat, lng: town.lng}, isWide: isProvince, isWholeCity: isProvince};
}

const isSamePoint = (one: GeoPoint, other: GeoPoint) => one.lat === other.lat && one.lng === other.lng;

/** What each end is called. Within one place the way parts them: "Lê Văn Việt Q9 về Q1", "về Q1 đón Q7". */
export function listNames({
  originId,
  destId,
  locationHits,
  normalizedText: text,
}: NamedWay): [LocationHit[], LocationHit[]] {
  const listOf = (id: string | null) => locationHits.filter(({locationId}) => locationId === id);
  const named = listOf(originId);
  if (destId !== null && originId !== destId) return [named, listOf(destId)];
  const names = named.length > 2 && HEADING.test(text.slice(named[0]?.endIndex)) ? named.slice(1) : named;
  const isParted = ({startIndex}: LocationHit, i: number) =>
    i > 0 && !ADDRESS_GAP.test(text.slice(names[i - 1]?.endIndex, startIndex));
  const parting = Math.max(1, names.findIndex(isParted)); // "Q1 Q7 100k"
  const [first, others] = [names.slice(0, parting), names.slice(parting)];
  const roles = [first, others].map(([name]) => classifyRoleBefore(text.slice(0, name?.startIndex)));
  if (others.length > 0 && roles.join() === 'destination,origin') return [others, first];
  return destId === null ? [named, []] : [first, others];
}

/** "SG: Q1 - Cần Giờ" */
const HEADING = /^ *:/;
