import {remember} from '../../../base/remember';
import type {GeoPoint} from '../../geo/geo-math';
import {
  estimateRoadKm,
  getDefaultLocationDictionary,
  type LocationDictionary,
  positionOf,
} from '../../places/location-dictionary';
import {findDistrict} from '../../places/towns';
import {stripVietnameseDiacritics} from '../ride-text';
import type {TripSegment} from '../trip-segment';
import type {LocationHit} from './location-hits';
import {ADDRESS_GAP} from './spots';

/**
 * The dictionary has most cities for a single place, and Tân Sơn Nhất is 5 km from one district and 35 km from another. So a
 * ride within a city is as long as the way between its districts, and where one is unknown, as behind a mere street, nobody
 * knows how long. A length that the poster tells stays.
 */
export function measureInCity(ride: TripSegment, dictionary = getDefaultLocationDictionary()): TripSegment {
  const {originId, destId, originSpot, destSpot, priceVnd, isRoundTrip, endsOnMap} = ride;
  if (!originId || !destId || endsOnMap || (ride.distanceKm !== null && !ride.distanceEstimated)) return ride;
  const cityId = findCity(originId, dictionary);
  if (cityId !== findCity(destId, dictionary) || dictionary.byId.get(cityId)?.kind !== 'city') return ride;

  const {origin, dest} = locateEnds(ride, dictionary);
  if (!origin || !dest || (origin.isWide && !originSpot) || (dest.isWide && !destSpot)) return ride; // "Nội Bài về Hà Nội"
  const isOneDistrict = origin.at.lat === dest.at.lat && origin.at.lng === dest.at.lng;
  const isKnown = !origin.isWide && !dest.isWide && !isOneDistrict;
  const distanceKm = isKnown ? estimateRoadKm(origin.at, dest.at) * (isRoundTrip ? 2 : 1) : null;
  const pricePerKmVnd = priceVnd !== null && distanceKm ? Math.round(priceVnd / distanceKm) : null;
  return {...ride, distanceKm, distanceEstimated: distanceKm !== null, pricePerKmVnd};
}

/** Nội Bài lies in Hà Nội, though the dictionary has it for itself. */
export const findCity = (id: string, {byId}: LocationDictionary) =>
  id === 'noi_bai' ? 'ha_noi' : (byId.get(id)?.parentId ?? id);

/** Whether the way leads through the traffic of one city. That to Nội Bài is a fast road. */
export function isInOneCity(oneId: string | null, otherId: string | null): boolean {
  const {byId} = getDefaultLocationDictionary();
  const findTown = (id: string | null) => byId.get(byId.get(id ?? '')?.parentId ?? id ?? '');
  const town = findTown(oneId);
  return town?.kind === 'city' && town === findTown(otherId);
}

interface RideEnd {
  at: GeoPoint;
  /** Only the city or the province is known: its centre may lie far from the customer. */
  isWide: boolean;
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
  const findEnd = (id: string | null, spot = '', names: readonly LocationHit[]): RideEnd | undefined => {
    const entry = dictionary.byId.get(id ?? '');
    const centre = positionOf(entry);
    if (!entry || !centre) return undefined;
    if (entry.kind !== 'city') return {at: centre, isWide: entry.kind === 'province'};
    const aliases = [...names.map(({matchedAlias}) => matchedAlias), stripVietnameseDiacritics(spot)];
    let district: GeoPoint | undefined;
    for (const alias of aliases) district ??= findDistrict(alias, entry.id, dictionary);
    return {at: district ?? centre, isWide: !district};
  };
  const [ofOrigin, ofDest] = nameEnds(ride);
  return {origin: findEnd(originId, originSpot, ofOrigin), dest: findEnd(destId, destSpot, ofDest)};
}

/** All names of each end. Within one place the way parts them: "Lê Văn Việt Q9 về Q1". */
function nameEnds({originId, destId, locationHits, normalizedText}: NamedWay): [LocationHit[], LocationHit[]] {
  const [ofOrigin, ofDest] = [originId, destId].map(id => locationHits.filter(({locationId}) => locationId === id));
  if (!ofOrigin || !ofDest) return [[], []];
  if (originId !== destId) return [ofOrigin, ofDest];
  const isParted = ({startIndex}: LocationHit, i: number) =>
    i > 0 && !ADDRESS_GAP.test(normalizedText.slice(ofOrigin[i - 1]?.endIndex, startIndex));
  const partings = ofOrigin.flatMap((hit, i) => (isParted(hit, i) ? i : []));
  return [ofOrigin.slice(0, partings[0] ?? 1), ofOrigin.slice(partings.at(-1) ?? 1)];
}
