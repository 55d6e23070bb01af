import {driverMatcher} from '../core/filters/evaluate-message';
import type {FilterMatch} from '../core/filters/judge-offer';
import {NO_VETO} from '../core/filters/judge-route';
import {projectPointOntoCorridor} from '../core/geo/corridor-geometry';
import {type CorridorTripEvaluation, evaluateCorridorTrip} from '../core/geo/corridor-trip';
import {
  applyRoadDetourVerification,
  type RoadDetourFigures,
  shouldRunStage2RoadDetourCheck,
} from '../core/geo/detour-check';
import {round1} from '../core/geo/geo-math';
import {followPickup} from '../core/geo/pickup-ahead';
import {reachesMs} from '../core/next-customer';
import {MINUTE_MS} from '../core/pickup-time';
import type {RideSourceMessage} from '../core/ride-source';
import {tellsOfRide} from '../core/text/is-it-a-ride/tells-of-ride';
import type {LocationHit} from '../core/text/places/location-hits';
import type {TripSegment} from '../core/text/trip-segment';
import {joinAccents} from '../core/text/words';
import {leavesAtMs, leavesByMs} from '../ride/one-car';
import {DEFAULT_BASE_REPLY_TEXT} from '../ride/smart-reply';
import {LIVE_CORRIDOR_ID} from '../store/live-corridor';
import type {ActiveCorridor, RidePipelineHooks} from './pipeline-hooks';
import {type EvaluatedRun, paysAtLeast, type Wishes} from './ride-evaluation';

/**
 * On a road, it is the best match that lies along it; without one any other ride along it will do, or a match for
 * afterwards. Stops only where the server is asked for a detour, and goes on with the answer.
 */
export function* judgeOnCorridor(run: EvaluatedRun): Judging<CorridorJudgement> {
  const road = findActiveCorridor(run.hooks);
  if (!road) return {match: run.keptMatches[0]};
  const refusals: Refusals = new Map();
  let unsure: CorridorJudgement | undefined;
  for (const match of run.keptMatches) {
    if (refusals.has(match.segmentIndex)) continue;
    const verdict = yield* runCorridorEval(match.segment, run, road, match);
    if (!verdict.matched) refusals.set(match.segmentIndex, verdict.reasonVi);
    else if (match.isUnsure) unsure ??= {match, verdict};
    else return {match, verdict};
  }
  const found = yield* findRideOnRoad(run, road, refusals); // Small towns, too, which are no doubt where they lie along it.
  return found.match ? found : (unsure ?? findRideAfterRoad(run, road) ?? found);
}

/** Why the road refused a ride of the message, by its index. */
type Refusals = Map<number, string>;

/** The ride of a message that the driver is offered, and what the road that he is driving says to it. */
interface CorridorJudgement {
  match?: FilterMatch | undefined;
  verdict?: CorridorTripEvaluation;
  /** Why the road refused the best of the rides, if it refused all. */
  reasonVi?: string | undefined;
}

type Figures = RoadDetourFigures | null | undefined;
type Judging<T> = Generator<Promise<Figures>, T, Figures>;

export function findActiveCorridor(hooks: RidePipelineHooks): ActiveCorridor | undefined {
  const live = hooks.getLiveCorridor?.();
  return live?.corridor ? live : undefined;
}

/** Not sure enough to answer without asking the driver. */
export const shouldHardBlockAutoAccept = (verdict: CorridorTripEvaluation | undefined): boolean =>
  verdict !== undefined &&
  (verdict.suppressAutoAccept ||
    verdict.disambiguationAmbiguous === true ||
    verdict.multiProvinceDuplicate === true ||
    verdict.matchConfidence === 'low');

function* findRideOnRoad(run: EvaluatedRun, road: ActiveCorridor, refusals: Refusals): Judging<CorridorJudgement> {
  const isTaken = roadMatcher(run.message, run, road);
  for (const [segmentIndex, segment] of run.segments.entries()) {
    if (refusals.has(segmentIndex) || !isTaken(segment)) continue;
    const verdict = yield* runCorridorEval(segment, run, road);
    if (verdict.status !== 'MATCHED') {
      if (verdict.status !== 'UNKNOWN_LOCATION') refusals.set(segmentIndex, verdict.reasonVi);
      continue;
    }
    // "Phà Cát Lái" is one place, though the road may only know the district around it.
    const ends = [segment.originSpot ?? verdict.pickupPlace?.name, segment.destSpot ?? verdict.dropoffPlace?.name];
    if (tellsOfRide(segment, ends)) return {match: matchWithRoad(segment, segmentIndex, verdict, road), verdict};
  }
  const [reasonVi] = refusals.values();
  return {reasonVi};
}

/**
 * A ride that leaves after the driver's arrival, or may do so ("chiều nay"), is a matter of his filters alone. It is answered
 * without him only if he can surely be there in time from the end of his road.
 */
function findRideAfterRoad({keptMatches, message, nowMs}: EvaluatedRun, {corridor, vehicle}: ActiveCorridor) {
  const {progressRatio} = projectPointOntoCorridor(vehicle ?? corridor.origin, corridor);
  const arrivesMs = nowMs + (corridor.estimatedDurationMin ?? Infinity) * (1 - progressRatio) * MINUTE_MS;
  const match = keptMatches.find(one => leavesByMs({match: one, message}) > arrivesMs);
  if (!match) return undefined;
  const reachedMs = reachesMs({at: corridor.dest, ms: arrivesMs}, match.segment, Infinity);
  const hasTime = reachedMs <= (leavesAtMs({match, message}) ?? Infinity);
  return {match: {...match, isUnsure: match.isUnsure || !hasTime}};
}

/** Tells of an offer of the message whether the driver takes it on this road, if it lies along it. */
export function roadMatcher(
  message: RideSourceMessage,
  {context, profile, floorVnd}: Wishes,
  {minPriceVnd = 0}: ActiveCorridor,
) {
  const suitsDriver = driverMatcher(message, context);
  return (offer: TripSegment): boolean => {
    const isForTruck = offer.isTruckOrPickup && !profile; // Of whom nothing is known, he drives a car.
    return !isForTruck && paysAtLeast(Math.max(floorVnd, minPriceVnd), offer) && suitsDriver(offer);
  };
}

const matchWithRoad = (
  segment: TripSegment,
  segmentIndex: number,
  verdict: CorridorTripEvaluation,
  {corridor, autoAccept}: ActiveCorridor,
): FilterMatch => ({
  matched: true,
  filterId: LIVE_CORRIDOR_ID,
  filterName: `Tuyến đang chạy: ${corridor.originName} → ${corridor.destName}`,
  score: 95,
  segmentIndex,
  segment: measure(segment, verdict),
  veto: NO_VETO,
  rejectReason: 'NONE',
  autoAccept: autoAccept === true && !shouldHardBlockAutoAccept(verdict),
  replyText: DEFAULT_BASE_REPLY_TEXT,
  reasons: [verdict.reasonVi],
  matchedFreeTextOrigin: verdict.pickupPlace?.name ?? null,
  matchedFreeTextDest: verdict.dropoffPlace?.name ?? NAMED_END.exec(joinAccents(segment.rawSegment))?.[1] ?? null,
});

/** An end that nobody knows, as its poster writes it: "đi chợ Bông Lau", but not "đi ngay Em cần 2 ghế". */
const NAMED_END =
  /(?<!\p{L})(?:đi|về|lên|xuống|ra|vào|->?|→) +(?!(?:ngay|luôn|liền|gấp) )((?:\p{Ll}+ +){0,2}\p{Lu}\p{Ll}+(?:(?: +\p{Ll}+)? +\p{Lu}\p{Ll}+)*)(?!\p{L})/u;

/** The road knows how long a ride is from one small town to another; the table, from one province to the next. */
function measure(offer: TripSegment, {pickupKmAlongRoute = 0, dropoffKmAlongRoute = 0}: CorridorTripEvaluation) {
  const distanceKm = round1(dropoffKmAlongRoute - pickupKmAlongRoute) * (offer.isRoundTrip ? 2 : 1);
  if (distanceKm <= 0 || (offer.distanceKm !== null && !offer.distanceEstimated)) return offer;
  const pricePerKmVnd = offer.priceVnd && Math.round(offer.priceVnd / distanceKm);
  return {...offer, distanceKm, distanceEstimated: true, pricePerKmVnd};
}

function* runCorridorEval(
  offer: TripSegment,
  {hooks, message, nowMs}: EvaluatedRun,
  road: ActiveCorridor,
  match?: FilterMatch,
): Judging<CorridorTripEvaluation> {
  const {rawSegment, originId, destId, originSpot, destSpot, departureMinute} = offer;
  const {corridor, config, customPlaces, skipPassedModes} = road;
  const vehicle = road.vehicle ?? {...corridor.origin, speedKmh: 55};
  const found = evaluateCorridorTrip({
    rawText: rawSegment || message.text,
    parsedOriginId: originId,
    parsedDestId: destId,
    originSpot,
    destSpot,
    explicitOriginText: findLaterPickup(offer) ?? match?.matchedFreeTextOrigin,
    explicitDestText: match?.matchedFreeTextDest,
    departureMinute,
    nowMs,
    corridor,
    vehicle,
    config,
    customPlaces,
  });
  const verdict = road.isCarLost ? {...followPickup(found, null), suppressAutoAccept: true} : found;

  if (verdict.status === 'UNKNOWN_LOCATION') {
    const query = (match?.matchedFreeTextOrigin || rawSegment).trim().slice(0, 80);
    if (query.length > 1) void answerOf(() => road.onUnknownPlaceQuery?.(query, vehicle));
  }

  const {pickupPlace: pickup, dropoffPlace: dropoff} = verdict;
  const isAsked = shouldRunStage2RoadDetourCheck({corridor, config, evaluation: verdict, skipPassedModes});
  if (!isAsked || !pickup || !config.maxDetourKm || !hooks.verifyCorridorDetour) return verdict;
  const figures = yield answerOf(() => hooks.verifyCorridorDetour?.({vehicle, pickup, dropoff, dest: corridor.dest}));
  return figures ? applyRoadDetourVerification(verdict, figures, config.maxDetourKm) : verdict;
}

/** "HP - HN 8h đón Quán Toan": behind the names of the towns the offer tells where the customer waits. */
function findLaterPickup({originId, locationHits}: TripSegment): string | undefined {
  const isPickup = ({locationId}: LocationHit) => locationId === originId;
  return locationHits.find((hit, i) => isPickup(hit) && !locationHits.slice(0, i).every(isPickup))?.matchedAlias;
}

/** Nothing where the question failed. */
async function answerOf<T>(ask: () => T | Promise<T>): Promise<T | undefined> {
  try {
    return await ask();
  } catch {
    return undefined;
  }
}
