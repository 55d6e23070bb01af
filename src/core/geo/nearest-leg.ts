import {remember} from '../../base/remember';
import type {GeoPoint} from './geo-math';

/** Where a line comes closest to a point. */
interface NearestSpot {
  /** Which leg: that of its first point. */
  index: number;
  /** How far along the leg, from 0 to 1. */
  along: number;
  squaredKm: number;
}

/** On the first of equally close legs; a line without legs has none. The map is taken as flat around each leg. */
export function findNearestSpot({lat, lng}: GeoPoint, line: readonly GeoPoint[]): NearestSpot | undefined {
  const legs = getLegs(line);
  let nearest = -1;
  let nearestAlong = 0;
  let least = Infinity;
  for (let at = 0; at < legs.length; at += LEG_SIZE) {
    const eastKm = legs[at + 3] ?? 0;
    const northKm = legs[at + 4] ?? 0;
    const east = (lng - (legs[at + 1] ?? 0)) * (legs[at + 2] ?? 0);
    const north = (lat - (legs[at] ?? 0)) * KM_PER_LAT;
    const squaredLength = eastKm * eastKm + northKm * northKm;
    const reach = squaredLength > 1e-12 ? (east * eastKm + north * northKm) / squaredLength : 0;
    const along = Math.min(1, Math.max(0, reach));
    const squaredKm = (east - eastKm * along) ** 2 + (north - northKm * along) ** 2;
    if (squaredKm < least) {
      nearest = at;
      nearestAlong = along;
      least = squaredKm;
    }
  }
  return nearest < 0 ? undefined : {index: nearest / LEG_SIZE, along: nearestAlong, squaredKm: least};
}

const KM_PER_LAT = 111.32;
const LEG_SIZE = 5;

/** Each leg's latitude, longitude, km per degree of longitude, and way east and north: flat, since all are read often. */
const getLegs = remember(new WeakMap<readonly GeoPoint[], Float64Array>(), line =>
  Float64Array.from(
    line.slice(1).flatMap((end, index) => {
      const {lat, lng} = line[index] ?? end;
      const kmPerLng = KM_PER_LAT * Math.cos((((lat + end.lat) / 2) * Math.PI) / 180);
      return [lat, lng, kmPerLng, (end.lng - lng) * kmPerLng, (end.lat - lat) * KM_PER_LAT];
    }),
  ),
);
