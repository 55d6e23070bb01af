/*
 * Finds ways between two places over a handful of hand-drawn roads, and tells what holds at a
 * given km of a road. At load each drawing becomes a Road: a line plus stretches that follow each
 * other in km. A search projects both places onto a road's line, cuts out the part between them
 * and adds streets at the ends; if no road is near both places, two such ways are joined at the
 * point where the roads begin. Speed limits are read from the same stretches, and towns are
 * circles around a centre.
 */
import {buildRouteCorridor} from '../../src/core/geo/build-route-corridor';
import {
  type CorridorProjection,
  projectPointOntoCorridor,
  type RouteCorridor,
} from '../../src/core/geo/corridor-geometry';
import {computeBearingDeg, type GeoPoint, haversineApproxKm} from '../../src/core/geo/geo-math';

export interface Road {
  id: string;
  /** What drivers call the way by this road. */
  via: string;
  minutes: number;
  /** Where it runs, with the way along it as long as on the real road. */
  line: RouteCorridor;
  /** From its beginning to its end. */
  stretches: Stretch[];
}

interface Stretch {
  fromKm: number;
  toKm: number;
  name: string;
  ref: string;
  /** The speed limit of an expressway. */
  expresswayKmh?: number;
}

/** A way from one place to another. */
export interface Route {
  points: GeoPoint[];
  km: number;
  minutes: number;
  via: string;
  steps: Step[];
}

export interface Step {
  km: number;
  name: string;
  ref: string;
  isExpressway: boolean;
}

/** At most two, the shorter one first. */
export function findRoutes(from: GeoPoint, to: GeoPoint): Route[] {
  // A road is direct if both places lie near it. Otherwise each first leg is paired with each
  // second one: from Hải Phòng to the airport two roads lead to the crossroads and two lead on, so
  // four joined ways are sorted and two are kept. If one of the legs finds no road, the result is
  // empty.
  const direct = followRoads(from, to);
  const routes =
    direct.length > 0
      ? direct
      : followRoads(from, CROSSROADS).flatMap(first => followRoads(CROSSROADS, to).map(second => join(first, second)));
  return routes.sort((a, b) => a.km - b.km).slice(0, 2);
}

/** A place, and where the road leads there. */
export interface Spot extends GeoPoint {
  bearingDeg: number;
}

export function spotAt({line: {points, cumulativeKm}}: Road, km: number): Spot {
  // The last point begins no leg, so at the very end of the road the index is held at the last but
  // one; otherwise end would be undefined.
  const index = Math.min(
    cumulativeKm.findLastIndex(startKm => startKm <= km),
    points.length - 2,
  );
  const [start, end] = points.slice(index) as [GeoPoint, GeoPoint];
  const [startKm = 0, endKm = 0] = cumulativeKm.slice(index);
  // The share of the leg already covered: on a leg from km 10 to km 14, km 11 gives 0.25.
  const along = (km - startKm) / (endKm - startKm);
  return {
    lat: start.lat + (end.lat - start.lat) * along,
    lng: start.lng + (end.lng - start.lng) * along,
    bearingDeg: computeBearingDeg(start, end),
  };
}

export const KM_BETWEEN_SIGNS = 4;

/** By the nearest sign, as the app reads it. */
export function getSpeedLimitKmh(road: Road, km: number): number {
  // Signs stand at multiples of 4 km, and the last must still be on the road. With 27 km that is
  // sign 6 at km 24: km 26 would round to sign 7 at km 28 and is held at 24. km 9 rounds to sign
  // 2, so km 8 counts.
  const lastSign = Math.floor(road.line.totalKm / KM_BETWEEN_SIGNS);
  const signKm = Math.min(lastSign, Math.round(km / KM_BETWEEN_SIGNS)) * KM_BETWEEN_SIGNS;
  // The limit of an expressway goes before the towns, so it holds inside a town's circle too. Both
  // are looked up at the sign, not at km itself.
  return stretchAt(road, signKm).expresswayKmh ?? (isInTown(spotAt(road, signKm)) ? 50 : 80);
}

export const isInTown = (spot: GeoPoint) =>
  TOWNS.some(([lat, lng, radiusKm]) => haversineApproxKm(spot, {lat, lng}) < radiusKm);

/**
 * Looks only at where stretches begin, so they must be in ascending order from 0; on a border the
 * later one holds.
 */
export const stretchAt = ({stretches}: Road, km: number): Stretch =>
  stretches.findLast(({fromKm}) => fromKm <= km) as Stretch;

const MAX_KM_OFF_ROAD = 8;
/** How much longer the streets to a road are than the straight line. */
const STREET_BENDS = 1.3;

const followRoads = (from: GeoPoint, to: GeoPoint) => ROADS.flatMap(road => followRoad(road, from, to) ?? []);

/** To the road by the nearest way, along it in either direction, and from there to the goal. */
function followRoad({line, stretches, via, minutes}: Road, from: GeoPoint, to: GeoPoint): Route | undefined {
  const start = projectPointOntoCorridor(from, line);
  const end = projectPointOntoCorridor(to, line);
  if (Math.max(start.lateralDistanceKm, end.lateralDistanceKm) > MAX_KM_OFF_ROAD) return undefined;

  // first and last follow the km of the road, so the cuts below work in either direction, while
  // start and end keep the order of travel.
  const isBackward = start.kmAlongRoute > end.kmAlongRoute;
  const [first, last] = isBackward ? [end, start] : [start, end];
  // The drawn points between the two ends: from segment 1 to segment 4 these are points 2, 3 and
  // 4. Two ends on the same segment have none.
  const between = line.points.slice(first.segmentIndex + 1, last.segmentIndex + 1);
  // How much of each stretch is travelled. From km 20 to km 60 of a road cut at 10 and 90, the
  // three give -10, 40 and -30; the filter on route drops those not above zero.
  const steps = stretches.map(({fromKm, toKm, name, ref, expresswayKmh}) => ({
    km: Math.min(toKm, last.kmAlongRoute) - Math.max(fromKm, first.kmAlongRoute),
    name,
    ref,
    isExpressway: expresswayKmh !== undefined,
  }));
  // Both lists were built in the road's own direction, so they are turned for a drive the other
  // way.
  if (isBackward) {
    between.reverse();
    steps.reverse();
  }
  const route = [streetTo(start), ...steps, streetTo(end)].filter(({km}) => km > 0);
  const km = route.reduce((sum, step) => sum + step.km, 0);
  // The minutes of the whole road are shared out by length, streets included: 13.5 km of a road
  // with 27 km and 45 minutes take 22.5.
  return {
    points: [from, start.projectedPoint, ...between, end.projectedPoint, to].filter(isNewPoint),
    km,
    minutes: (minutes * km) / line.totalKm,
    via,
    steps: route,
  };
}

const streetTo = ({lateralDistanceKm}: CorridorProjection): Step => ({
  km: lateralDistanceKm * STREET_BENDS,
  name: '',
  ref: '',
  isExpressway: false,
});

/** A leg without length would lead nowhere. */
const isNewPoint = (point: GeoPoint, index: number, points: GeoPoint[]) => {
  // Within filter this is the unfiltered list, so a point is compared with its neighbour even if
  // that one was dropped. The first point has no neighbour and stays; the others must be more than
  // 10 m away.
  const previous = points[index - 1];
  return !previous || haversineApproxKm(previous, point) > 0.01;
};

/**
 * The second way begins at the crossroads, where the first one ends, so its first point is left
 * out. The longer way gives the name, or the second if they are equal.
 */
const join = (first: Route, second: Route): Route => ({
  points: [...first.points, ...second.points.slice(1)],
  km: first.km + second.km,
  minutes: first.minutes + second.minutes,
  via: (first.km > second.km ? first : second).via,
  steps: [...first.steps, ...second.steps],
});

interface Drawing {
  id: string;
  name: string;
  ref: string;
  km: number;
  minutes: number;
  expressway?: Expressway;
  points: string;
}

/** From one point of the road to another. */
interface Expressway {
  /**
   * Positions in the drawing's points, counted from 0, not km.
   */
  first: number;
  last: number;
  limitKmh: number;
}

function createRoad({id, name, ref, km, minutes, expressway, points: drawn}: Drawing): Road {
  const points = drawn.split(' ').map(point => {
    const [lat = 0, lng = 0] = point.split(',').map(Number);
    return {lat, lng};
  });
  const ends = {origin: points[0] as GeoPoint, dest: points.at(-1) as GeoPoint};
  const line = buildRouteCorridor({id, originName: '', destName: '', ...ends, polyline: points, totalKmOverride: km});
  const whole = {fromKm: 0, toKm: km, name, ref};
  return {id, via: `Theo ${ref}`, minutes, line, stretches: expressway ? cutOut(whole, expressway, line) : [whole]};
}

/** The streets that lead to an expressway, and itself between them. */
function cutOut(whole: Stretch, {first, last, limitKmh}: Expressway, {cumulativeKm}: RouteCorridor): Stretch[] {
  // The positions become km on the line. Each stretch begins where the one before ends, which both
  // stretchAt and the cutting in followRoad rely on.
  const [firstKm = 0, lastKm = 0] = [cumulativeKm[first], cumulativeKm[last]];
  const streets = {...whole, name: 'Đường dẫn', ref: ''};
  return [
    {...streets, toKm: firstKm},
    {...whole, fromKm: firstKm, toKm: lastKm, expresswayKmh: limitKmh},
    {...streets, fromKm: lastKm},
  ];
}

/** Drawn by hand: good enough to find what lies near a road, not to drive by. All begin at Hồ Gươm. */
const DRAWINGS: Drawing[] = [
  {
    id: 'noi-bai',
    name: 'Võ Nguyên Giáp',
    ref: 'cầu Nhật Tân',
    km: 27,
    minutes: 45,
    points:
      '21.029,105.854 21.044,105.847 21.056,105.837 21.070,105.827 21.080,105.822 21.094,105.821 21.113,105.819 21.148,105.820 21.180,105.814 21.205,105.806 21.215,105.803',
  },
  {
    id: 'thang-long',
    name: 'Bắc Thăng Long - Nội Bài',
    ref: 'cầu Thăng Long',
    km: 31,
    minutes: 55,
    points:
      '21.029,105.854 21.032,105.833 21.037,105.800 21.037,105.782 21.056,105.782 21.080,105.785 21.099,105.785 21.133,105.779 21.165,105.774 21.196,105.775 21.210,105.790 21.215,105.803',
  },
  {
    id: 'hai-phong',
    name: 'Cao tốc Hà Nội - Hải Phòng',
    ref: 'CT.04',
    km: 120,
    minutes: 110,
    expressway: {first: 2, last: 24, limitKmh: 120},
    points:
      '21.029,105.854 21.006,105.880 21.010,105.905 20.979,105.942 20.952,105.970 20.925,105.995 20.898,106.018 20.872,106.042 20.854,106.075 20.845,106.110 20.842,106.150 20.839,106.190 20.837,106.230 20.840,106.275 20.837,106.310 20.833,106.350 20.833,106.390 20.829,106.430 20.827,106.470 20.820,106.510 20.811,106.540 20.801,106.575 20.788,106.610 20.780,106.650 20.784,106.690 20.805,106.700 20.826,106.700 20.845,106.688',
  },
  {
    id: 'quoc-lo-5',
    name: 'Quốc lộ 5',
    ref: 'QL.5',
    km: 104,
    minutes: 150,
    points:
      '21.029,105.854 21.043,105.874 21.028,105.918 21.012,105.937 21.004,105.962 20.988,105.980 20.962,106.000 20.945,106.045 20.920,106.077 20.922,106.134 20.921,106.192 20.935,106.257 20.940,106.286 20.948,106.320 20.965,106.370 20.977,106.414 20.969,106.478 20.962,106.513 20.927,106.548 20.890,106.605 20.872,106.635 20.868,106.655 20.845,106.688',
  },
  {
    id: 'thai-binh',
    name: 'Cao tốc Pháp Vân - Ninh Bình',
    ref: 'CT.01',
    km: 110,
    minutes: 120,
    expressway: {first: 2, last: 8, limitKmh: 100},
    points:
      '21.029,105.854 20.990,105.841 20.958,105.844 20.870,105.880 20.800,105.900 20.740,105.915 20.700,105.925 20.642,105.951 20.555,105.955 20.500,106.030 20.450,106.120 20.440,106.165 20.447,106.219 20.446,106.337',
  },
];

export const ROADS: readonly Road[] = DRAWINGS.map(createRoad);

/**
 * Any road would do here, since the drawings share their first point.
 */
const CROSSROADS: GeoPoint = ROADS[0]?.line.origin as GeoPoint;

/** Hà Nội, Hải Dương, Hải Phòng, Nam Định and Thái Bình. */
const TOWNS = [
  [21.029, 105.854, 8],
  [20.94, 106.315, 5],
  [20.856, 106.682, 6],
  [20.43, 106.17, 4],
  [20.447, 106.337, 4],
] as const;
