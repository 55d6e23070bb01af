import {positive} from '../../base/guards';
import {minuteOfDay, wrapMinute} from '../../base/minute-of-day';
import {type GeoPlace, getVnOldAddressAtlas, type VnOldAddressAtlas} from './address-atlas';
import {liesInLargeCity} from './admin-keys';
import {type CorridorCandidateChoice, disambiguateCandidateOnCorridor, mayBePassed} from './choose-corridor-place';
import {
  type CorridorPlace,
  type CorridorSide,
  isNearEnd,
  isVehicleOnMotorwaySegment,
  projectPointOntoCorridor,
  type RouteCorridor,
  resolveEffectiveCorridorWidth,
} from './corridor-geometry';
import {type CompiledCorridorPlaceIndex, getCompiledCorridorPlaceIndex} from './corridor-place-index';
import type {DetourCheckMode} from './detour-check';
import {type GeoPoint, round1} from './geo-math';
import {nameOldProvince} from './merged-provinces';
import {findOuterPlaces} from './outer-places';
import {resolvePlaceCandidatesForSide, settleInDistrict} from './side-places';
import {splitOriginDestPhrases} from './trip-phrases';

/** Whether a ride lies on the road that the driver is driving, and how far ahead. */
export function evaluateCorridorTrip(input: CorridorTripInput): CorridorTripEvaluation {
  const {corridor, vehicle, departureMinute, nowMs} = input;
  const config = withDefaults(input.config);
  const index = getCompiledCorridorPlaceIndex(corridor, input.customPlaces);
  const car = projectPointOntoCorridor(vehicle, corridor);
  const carFields = {
    vehicleKmAlongRoute: round1(car.kmAlongRoute),
    vehicleRemainingKm: Math.max(0, round1(corridor.totalKm - car.kmAlongRoute)),
    vehicleProgressRatio: car.progressRatio,
    vehicleOffRouteKm: round1(car.lateralDistanceKm),
  };

  const [origin, dest] = findSides(input, index);
  const pickup = locate('pickup', origin, car.kmAlongRoute, corridor, config);
  if (!pickup) {
    return {
      status: 'UNKNOWN_LOCATION',
      matched: config.allowUnknownLocation,
      suppressAutoAccept: true,
      reasonVi: 'Chưa xác định rõ tọa độ điểm đón trên tuyến',
      ...carFields,
    };
  }
  const dropoff = locate('dropoff', dest, pickup.km, corridor, config);
  const way = measureWayToPickup(pickup, car.kmAlongRoute, vehicle, config);
  const trip: Trip = {config, carKm: car.kmAlongRoute, pickup, dropoff, ...way, departureMinute, nowMs};
  const fields = {...carFields, ...describeEnds(trip)};

  for (const reject of REJECTIONS) {
    const rejection = reject(trip);
    if (!rejection) continue;
    const eta = rejection.status !== 'REJECTED_PASSED' && {etaToPickupMinutes: way.etaMinutes};
    return {...fields, ...rejection, ...eta, matched: false, suppressAutoAccept: true};
  }
  const isCarOffRoad = car.lateralDistanceKm > config.maxCorridorWidthKm + 3;
  const isAmbiguous = pickup.ambiguous || dropoff?.ambiguous === true;
  const isInCity = pickup.isInCity || dropoff?.isInCity === true;
  const isUnsure = isAmbiguous || isCarOffRoad || !dropoff || isInCity;
  const {onMotorway, segmentName} = isVehicleOnMotorwaySegment(corridor, car.kmAlongRoute);
  return {
    ...fields,
    status: 'MATCHED',
    matched: true,
    suppressAutoAccept: isUnsure,
    reasonVi: describeMatch(trip),
    etaToPickupMinutes: way.etaMinutes,
    disambiguationAmbiguous: isAmbiguous,
    multiProvinceDuplicate: pickup.multiProvinceDuplicate || dropoff?.multiProvinceDuplicate === true,
    matchConfidence: isUnsure ? 'low' : 'high',
    onMotorwaySegment: onMotorway,
    ...(segmentName && {motorwaySegmentName: segmentName}),
    matchedPickupDisplay: pickup.place.fullName,
    pickupPlaceKind: index.kindById.get(pickup.place.id) ?? pickup.place.precision,
    ...(isInCity && {isInCity}),
  };
}

export interface CorridorTripInput {
  /** The offer as typed. */
  rawText: string;
  /** Places of the dictionary, as the parser understood the offer. */
  parsedOriginId?: string | null | undefined;
  parsedDestId?: string | null | undefined;
  /** What the offer names within them. */
  originSpot?: string | undefined;
  destSpot?: string | undefined;
  /** What a filter of the driver found in the text. */
  explicitOriginText?: string | null | undefined;
  explicitDestText?: string | null | undefined;
  /** Minute of the day. */
  departureMinute?: number | null | undefined;
  nowMs?: number | undefined;
  corridor: RouteCorridor;
  vehicle: CorridorVehicle;
  config?: {[K in keyof LiveCorridorConfig]?: LiveCorridorConfig[K] | null | undefined} | undefined;
  /** Pinned by the driver or learnt from the server. */
  customPlaces?: readonly CorridorPlace[] | undefined;
  atlas?: VnOldAddressAtlas | undefined;
}

export interface CorridorVehicle extends GeoPoint {
  speedKmh?: number | null | undefined;
  bearingDeg?: number | null | undefined;
}

/** Which rides along the road the driver wants. */
export interface LiveCorridorConfig {
  /** How far from the road a pickup may lie; a drop-off 2 km more, and both more near the ends of the road. */
  maxCorridorWidthKm: number;
  /** How far behind the car a pickup may lie. */
  maxBacktrackKm: number;
  maxAheadKm: number | null;
  /** By road, as the server measures it. */
  maxDetourKm: number;
  detourCheckMode: DetourCheckMode;
  /** The mode as a stored road may have it: only whether the detour is checked at all. */
  verifyDetourViaServer: boolean;
  /** How far behind the pickup the drop-off must lie. */
  minForwardKm: number;
  /** Whether a ride passes whose pickup cannot be placed. */
  allowUnknownLocation: boolean;
  /** How long after the departure the car may come. */
  maxEtaLateMinutes: number | null;
  /** How much wider the road counts near its ends; by default it follows from the width. */
  terminalBufferBonusKm?: number;
}

export const DEFAULT_LIVE_CORRIDOR_CONFIG: LiveCorridorConfig = {
  maxCorridorWidthKm: 6,
  maxBacktrackKm: 1,
  maxAheadKm: null,
  maxDetourKm: 10,
  detourCheckMode: 'auto',
  verifyDetourViaServer: true,
  minForwardKm: 1.5,
  allowUnknownLocation: true,
  maxEtaLateMinutes: null,
};

export type CorridorTripStatus =
  | 'UNKNOWN_LOCATION'
  | 'REJECTED_OFF_CORRIDOR'
  | 'REJECTED_PASSED'
  | 'REJECTED_TOO_FAR_AHEAD'
  | 'REJECTED_REVERSE'
  | 'REJECTED_ETA_TOO_LATE'
  | 'REJECTED_DETOUR_EXCEEDED'
  | 'MATCHED';

/** Distances are rounded to 0.1 km. */
export interface CorridorTripEvaluation {
  status: CorridorTripStatus;
  matched: boolean;
  /** Not sure enough to answer without asking the driver. */
  suppressAutoAccept: boolean;
  reasonVi: string;
  vehicleKmAlongRoute: number;
  vehicleRemainingKm: number;
  vehicleProgressRatio: number;
  vehicleOffRouteKm: number;
  pickupPlace?: GeoPlace;
  dropoffPlace?: GeoPlace;
  pickupKmAlongRoute?: number;
  dropoffKmAlongRoute?: number;
  /** Negative when the car has passed the pickup. */
  distanceAheadKm?: number;
  pickupLateralKm?: number;
  dropoffLateralKm?: number;
  etaToPickupMinutes?: number;
  /** From here on only for a match. */
  disambiguationAmbiguous?: boolean;
  multiProvinceDuplicate?: boolean;
  matchConfidence?: 'high' | 'low';
  onMotorwaySegment?: boolean;
  motorwaySegmentName?: string;
  matchedPickupDisplay?: string;
  pickupPlaceKind?: string;
  /** Of one end only the city is known, and its middle lies far off the road. */
  isInCity?: true;
  /** Measured by the server, by road. */
  roadDetourKm?: number;
  roadEtaMinutes?: number;
}

/** A setting that is null or undefined is none. */
function withDefaults(config: CorridorTripInput['config'] = {}): LiveCorridorConfig {
  const set = Object.entries(config).filter(([, value]) => value !== null && value !== undefined);
  return {...DEFAULT_LIVE_CORRIDOR_CONFIG, ...Object.fromEntries(set)};
}

/** One side of an offer: what it may mean, and the words that say so. */
interface Side {
  places: GeoPlace[];
  text: string | null;
  /** What lies within the place; mostly empty. */
  spot: string;
}

function findSides(input: CorridorTripInput, index: CompiledCorridorPlaceIndex): [origin: Side, dest: Side] {
  const {rawText, explicitOriginText, explicitDestText, atlas = getVnOldAddressAtlas()} = input;
  const {originText, destText} = splitOriginDestPhrases(rawText);
  const rename = (phrase: string | null) => phrase && nameOldProvince(phrase, rawText, atlas);
  const find = (explicitText: string | null = null, phrase: string | null, parsedId: string, spot = ''): Side => {
    const places = resolvePlaceCandidatesForSide(explicitText, parsedId, phrase, atlas, index);
    const text = explicitText?.trim() || phrase;
    return {places: settleInDistrict(places, spot, parsedId, atlas, index), text, spot};
  };
  const origin = find(explicitOriginText, rename(originText), input.parsedOriginId ?? '', input.originSpot);
  const dest = find(explicitDestText, rename(destText), input.parsedDestId ?? '', input.destSpot);
  const sides: [Side, Side] = [origin, dest];
  if (sides.every(({places}) => places.length === 0)) {
    [origin.places, dest.places] = findOuterPlaces(rawText, atlas, index);
  } else if (input.customPlaces?.length && sides.every(({text}) => text === null)) {
    // Only the parser told the sides apart, and it does not know what the driver pinned.
    for (const [i, places] of findOuterPlaces(rawText, atlas, index).entries()) {
      const pinned = places.filter(({id}) => index.kindById.get(id) === 'custom');
      const side = sides[i];
      if (side && side.places.length > 0 && pinned.length > 0) side.places = pinned;
    }
  }
  return sides;
}

/** The place that one side means, and where it lies along the road. */
interface End extends CorridorCandidateChoice {
  km: number;
  lateralKm: number;
  /** How far from the road it may lie. */
  maxLateralKm: number;
  /** Somewhere in a city, whose middle lies farther off than that. */
  isInCity: boolean;
}

function locate(
  side: CorridorSide,
  {places, text, spot}: Side,
  referenceKm: number,
  corridor: RouteCorridor,
  {maxCorridorWidthKm: widthKm, terminalBufferBonusKm}: LiveCorridorConfig,
): End | undefined {
  const choice = disambiguateCandidateOnCorridor(places, corridor, referenceKm, widthKm, true, side, text);
  if (!choice) return undefined;
  const {kmAlongRoute: km, lateralDistanceKm: lateralKm} = choice.projection;
  const maxLateralKm = resolveEffectiveCorridorWidth(widthKm, km, corridor.totalKm, side, terminalBufferBonusKm);
  const isInCity =
    !spot &&
    lateralKm > maxLateralKm &&
    lateralKm <= CITY_KM &&
    widthKm >= USUAL_WIDTH_KM &&
    isNearEnd(km, corridor.totalKm, side) &&
    choice.place.level === 1 &&
    liesInLargeCity(choice.place);
  const ambiguous =
    choice.ambiguous || (side === 'pickup' && mayBePassed(choice, places, corridor, referenceKm, widthKm, text));
  return {...choice, ambiguous, km, lateralKm, maxLateralKm, isInCity};
}

/** From the middle of a large city to its edge, where a driver may live, and customers who only name the city. */
const CITY_KM = 18;
/** Who has made his road narrower wants no way round. */
const USUAL_WIDTH_KM = 5;

/** From the car to a pickup, both by their kilometre of the road. */
export function measureWayToPickup(
  {km, lateralKm}: Pick<End, 'km' | 'lateralKm'>,
  carKm: number,
  {speedKmh}: CorridorVehicle,
  {maxBacktrackKm}: Pick<LiveCorridorConfig, 'maxBacktrackKm'>,
) {
  const aheadKm = round1(km - carKm);
  const etaMinutes = estimateMinutesToReach(Math.max(0, aheadKm) + lateralKm, speedKmh);
  return {aheadKm, etaMinutes, isPassed: km < carKm - maxBacktrackKm};
}

function estimateMinutesToReach(km: number, speedKmh?: number | null): number {
  const speed = speedKmh && speedKmh >= 20 && speedKmh < Infinity ? Math.min(95, Math.max(30, speedKmh)) : 55;
  return Math.max(1, Math.round((Math.max(0, km) / speed) * 60));
}

interface Trip {
  config: LiveCorridorConfig;
  carKm: number;
  pickup: End;
  dropoff: End | undefined;
  aheadKm: number;
  etaMinutes: number;
  isPassed: boolean;
  departureMinute: number | null | undefined;
  nowMs: number | undefined;
}

const describeEnds = ({pickup, dropoff, aheadKm}: Trip) => ({
  pickupPlace: pickup.place,
  pickupKmAlongRoute: round1(pickup.km),
  distanceAheadKm: aheadKm,
  pickupLateralKm: round1(pickup.lateralKm),
  ...(dropoff && {
    dropoffPlace: dropoff.place,
    dropoffKmAlongRoute: round1(dropoff.km),
    dropoffLateralKm: round1(dropoff.lateralKm),
  }),
});

type Rejection = Pick<CorridorTripEvaluation, 'status' | 'reasonVi'>;

/** The first that gives a reason decides. */
const REJECTIONS: readonly ((trip: Trip) => Rejection | false | undefined)[] = [
  ({pickup: {place, lateralKm, maxLateralKm, isInCity}}) =>
    lateralKm > maxLateralKm &&
    !isInCity && {
      status: 'REJECTED_OFF_CORRIDOR',
      reasonVi: `Điểm đón ${place.name} lệch khỏi tuyến ${round1(lateralKm)} km (giới hạn ${round1(maxLateralKm)} km)`,
    },
  ({pickup: {place, km}, carKm, isPassed}) =>
    isPassed && {
      status: 'REJECTED_PASSED',
      reasonVi: `Đã đi qua điểm đón ${place.name} (${round1(carKm - km)} km phía sau xe)`,
    },
  ({pickup, aheadKm, config: {maxAheadKm}}) =>
    aheadKm > (positive(maxAheadKm) ?? Infinity) && {
      status: 'REJECTED_TOO_FAR_AHEAD',
      reasonVi: `Điểm đón ${pickup.place.name} còn quá xa (${aheadKm} km > ${maxAheadKm} km)`,
    },
  ({dropoff}) =>
    dropoff &&
    dropoff.lateralKm > dropoff.maxLateralKm &&
    !dropoff.isInCity && {
      status: 'REJECTED_OFF_CORRIDOR',
      reasonVi: `Điểm trả ${dropoff.place.name} lệch khỏi tuyến ${round1(dropoff.lateralKm)} km`,
    },
  ({pickup, dropoff, config}) =>
    dropoff &&
    dropoff.km - pickup.km < Math.max(-0.5, config.minForwardKm) && {
      status: 'REJECTED_REVERSE',
      reasonVi: `Ngược chiều tuyến đang chạy (${pickup.place.name} → ${dropoff.place.name})`,
    },
  trip =>
    comesTooLate(trip) && {
      status: 'REJECTED_ETA_TOO_LATE',
      reasonVi: `Xe tới ${trip.pickup.place.name} mất ~${trip.etaMinutes}p, không kịp giờ đón khách`,
    },
];

function comesTooLate({config, etaMinutes, departureMinute, nowMs = Date.now()}: Trip): boolean {
  const [departure, maxLate] = [departureMinute ?? -1, config.maxEtaLateMinutes ?? -1];
  if (departure < 0 || maxLate < 0) return false;
  const minutesLeft = wrapMinute(departure - minuteOfDay(nowMs) + 720) - 720;
  return minutesLeft >= -15 && minutesLeft <= 240 && etaMinutes - minutesLeft > maxLate;
}

function describeMatch({pickup, dropoff, aheadKm, etaMinutes}: Trip): string {
  const distance = aheadKm >= 0 ? `Phía trước ${aheadKm} km (~${etaMinutes}p)` : `Gần xe ${-aheadKm} km`;
  return `${distance} · Đón ${pickup.place.fullName}${dropoff ? ` → ${dropoff.place.name}` : ''}`;
}
