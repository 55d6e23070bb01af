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
export function findNearestSpot(point: GeoPoint, line: readonly GeoPoint[]): NearestSpot | undefined {
  const stretches = getStretches(line);
  const gaps = stretches.map(stretch => getSquaredGapKm(point, stretch));
  // What the closest stretch gives rules out most of the others.
  const found = searchLegs(point, stretches[gaps.indexOf(Math.min(...gaps))]?.legs ?? []);
  const limit = (found?.squaredKm ?? 0) + ROUNDING;
  const near = stretches.filter((_, index) => (gaps[index] ?? 0) <= limit).flatMap(({legs}) => legs);
  return searchLegs(point, near);
}

/** The way to a box and to a leg on its edge may differ by this much. */
const ROUNDING = 1e-6;
const KM_PER_LAT = 111.32;

function searchLegs({lat, lng}: GeoPoint, legs: readonly Leg[]): NearestSpot | undefined {
  let nearest: Leg | undefined;
  let nearestAlong = 0;
  let least = Infinity;
  for (const leg of legs) {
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

/** Some legs in a row and the box around them. */
interface Stretch {
  legs: Leg[];
  minLat: number;
  maxLat: number;
  minLng: number;
  maxLng: number;
  /** The least of its legs. */
  kmPerLng: number;
}

const LEGS_PER_STRETCH = 32;

const getStretches = remember(new WeakMap<readonly GeoPoint[], Stretch[]>(), line => {
  const legs = line.slice(1).map((end, index) => createLeg(index, line[index] ?? end, end));
  return Array.from({length: Math.ceil(legs.length / LEGS_PER_STRETCH)}, (_, index) =>
    createStretch(legs.slice(index * LEGS_PER_STRETCH, (index + 1) * LEGS_PER_STRETCH)),
  );
});

function createLeg(index: number, start: GeoPoint, end: GeoPoint): Leg {
  const kmPerLng = KM_PER_LAT * Math.cos((((start.lat + end.lat) / 2) * Math.PI) / 180);
  const [eastKm, northKm] = [(end.lng - start.lng) * kmPerLng, (end.lat - start.lat) * KM_PER_LAT];
  return {index, start, end, kmPerLng, eastKm, northKm, squaredLength: eastKm * eastKm + northKm * northKm};
}

function createStretch(legs: Leg[]): Stretch {
  const lats = legs.flatMap(({start, end}) => [start.lat, end.lat]);
  const lngs = legs.flatMap(({start, end}) => [start.lng, end.lng]);
  return {
    legs,
    minLat: Math.min(...lats),
    maxLat: Math.max(...lats),
    minLng: Math.min(...lngs),
    maxLng: Math.max(...lngs),
    kmPerLng: Math.min(...legs.map(leg => leg.kmPerLng)),
  };
}

/** No leg of the stretch is closer. */
function getSquaredGapKm({lat, lng}: GeoPoint, {minLat, maxLat, minLng, maxLng, kmPerLng}: Stretch): number {
  const east = Math.max(minLng - lng, 0, lng - maxLng) * kmPerLng;
  const north = Math.max(minLat - lat, 0, lat - maxLat) * KM_PER_LAT;
  return east * east + north * north;
}
