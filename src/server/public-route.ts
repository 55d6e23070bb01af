import {finite, isRecord, listOf, only, or, positive, rawText, record, text} from '../base/guards';
import type {RouteCorridorInput} from '../core/geo/build-route-corridor';
import type {MotorwaySegment} from '../core/geo/corridor-geometry';
import {type GeoPoint, round1} from '../core/geo/geo-math';
import {normalizeVnGeoText} from '../core/geo/geo-text';

/** A road as a server found it. */
export interface FoundRoad
  extends Pick<
    RouteCorridorInput,
    'polyline' | 'totalKmOverride' | 'estimatedDurationMin' | 'viaSummary' | 'motorwaySegments' | 'places'
  > {
  /** In the server's list. */
  index: number;
}

/** At most two roads out of the answer of an OSRM service. */
export const readPublicRoutes = (answer: unknown): FoundRoad[] =>
  isRecord(answer) && answer.code === 'Ok' ? readRoutes(answer.routes) : [];

const readRoutes = listOf(
  (stored, position): FoundRoad | undefined => {
    const route = readRoute(stored);
    if (!route) return undefined;
    const {geometry, distance, duration, legs} = route;
    const totalKm = distance && distance / 1000;
    return {
      index: position - 1,
      polyline: geometry.coordinates,
      totalKmOverride: totalKm,
      estimatedDurationMin: duration && duration / 60,
      viaSummary: summarizeOsrmPublicRouteVia(legs),
      motorwaySegments: extractMotorwaySegmentsFromOsrmLegs(legs, totalKm),
    };
  },
  {max: 2},
);

const readPoint = (pair: unknown): GeoPoint | undefined => {
  const [lng, lat] = Array.isArray(pair) ? pair.map(finite) : [];
  return lat === undefined || lng === undefined ? undefined : {lat, lng};
};

const readRoute = record(
  {
    geometry: record({coordinates: only(listOf(readPoint), line => line.length > 1)}, 'coordinates'),
    distance: positive,
    duration: positive,
    legs: (legs: unknown) => legs,
  },
  'geometry',
);

/** The expressways of a route. Short breaks, as at a bridge, do not part them. */
export function extractMotorwaySegmentsFromOsrmLegs(legs: unknown, totalKm = 0): MotorwaySegment[] {
  const steps = readSteps(legs);
  const drawnM = steps.reduce((sum, step) => sum + step.distance, 0);
  const scale = totalKm > 0 && drawnM > 50 ? (totalKm * 1000) / drawnM : 1;
  const stretches: {startM: number; endM: number; name: string}[] = [];
  let startM = 0;
  for (const step of steps) {
    const endM = startM + step.distance * scale;
    if (endM - startM > 20 && isVietnamExpresswayStep(step)) {
      const name = step.name || step.ref;
      const last = stretches.at(-1);
      if (last && startM - last.endM <= 350) {
        last.endM = endM;
        last.name ||= name;
      } else stretches.push({startM, endM, name});
    }
    startM = endM;
  }
  return stretches
    .filter(stretch => stretch.endM - stretch.startM >= 300)
    .map(({startM, endM, name}) => ({startKm: round1(startM / 1000), endKm: round1(endM / 1000), ...(name && {name})}));
}

type Step = ReturnType<typeof readSteps>[number];

/** In metres. */
const readSteps = (legs: unknown) => readLegs(legs).flatMap(leg => leg.steps);
const readLegs = listOf(
  record({
    steps: listOf(
      record({
        distance: or(positive, 0),
        name: or(text(), ''),
        ref: or(text(), ''),
        intersections: listOf(record({classes: listOf(rawText())})),
      }),
    ),
  }),
);

const isVietnamExpresswayStep = ({name, ref, intersections}: Step) =>
  intersections.some(({classes}) => classes.some(one => one.toLowerCase() === 'motorway')) ||
  /cao toc|expressway|\bct ?\d{1,2}\b/.test(normalizeVnGeoText(`${name} ${ref}`));

/** "Theo CT.04": the main road of a route, if it has one. */
export function summarizeOsrmPublicRouteVia(legs: unknown): string | undefined {
  const metres = new Map<string, number>();
  for (const {ref, distance} of readSteps(legs)) {
    const [road = ''] = ref.split(/[;,]/);
    const name = road.trim();
    if (name.length <= 14 && /^(?:CT|QL|AH)/i.test(name)) metres.set(name, (metres.get(name) ?? 0) + distance);
  }
  const [longest] = [...metres].sort(([, a], [, b]) => b - a);
  return longest && longest[1] > 5000 ? `Theo ${longest[0]}` : undefined;
}
