import {remember} from '../../base/remember';
import type {GeoPoint} from './geo-math';

/** Where a line comes closest to a point. */
export interface NearestSpot {
  leg: Leg;
  /** How far along the leg, from 0 to 1. */
  along: number;
  squaredKm: number;
}

/** From one point of a line to the next, on a map that is flat around it. */
export interface Leg {
  index: number;
  start: GeoPoint;
  end: GeoPoint;
  kmPerLng: number;
  eastKm: number;
  northKm: number;
  squaredLength: number;
}

/** On the first of equally close legs; a line without legs has none. */
export function findNearestSpot({lat, lng}: GeoPoint, line: readonly GeoPoint[]): NearestSpot | undefined {
  let nearest: Leg | undefined;
  let nearestAlong = 0;
  let least = Infinity;
  for (const leg of getLegs(line)) {
    const {start, kmPerLng, eastKm, northKm, squaredLength} = leg;
    const east = (lng - start.lng) * kmPerLng;
    const north = (lat - start.lat) * KM_PER_LAT;
    const reach = squaredLength > 1e-12 ? (east * eastKm + north * northKm) / squaredLength : 0;
    const along = Math.min(1, Math.max(0, reach));
    const eastGap = east - eastKm * along;
    const northGap = north - northKm * along;
    const squaredKm = eastGap * eastGap + northGap * northGap;
    if (squaredKm < least) {
      nearest = leg;
      nearestAlong = along;
      least = squaredKm;
    }
  }
  return nearest && {leg: nearest, along: nearestAlong, squaredKm: least};
}

const KM_PER_LAT = 111.32;

/** Measured once for each line: every offer is laid on the same road. */
const getLegs = remember(new WeakMap<readonly GeoPoint[], Leg[]>(), line =>
  line.slice(1).map((end, index) => {
    const start = line[index] ?? end;
    const kmPerLng = KM_PER_LAT * Math.cos((((start.lat + end.lat) / 2) * Math.PI) / 180);
    const [eastKm, northKm] = [(end.lng - start.lng) * kmPerLng, (end.lat - start.lat) * KM_PER_LAT];
    return {index, start, end, kmPerLng, eastKm, northKm, squaredLength: eastKm * eastKm + northKm * northKm};
  }),
);
