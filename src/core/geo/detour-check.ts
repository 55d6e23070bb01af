import {finite, oneOf, positive} from '../../base/guards';
import {isVehicleOnMotorwaySegment, type RouteCorridor} from './corridor-geometry';
import type {CorridorTripEvaluation, CorridorTripInput} from './corridor-trip';
import {round1} from './geo-math';

/** When the server is asked how long a detour really is; "auto": while the car is on a motorway. */
export type DetourCheckMode = 'off' | 'auto' | 'always';

/** Older settings hold only a yes or no. */
export function resolveDetourCheckMode(config: {
  detourCheckMode?: unknown;
  verifyDetourViaServer?: unknown;
}): DetourCheckMode {
  return readMode(config.detourCheckMode) ?? MODE_BY_VERIFY.get(config.verifyDetourViaServer) ?? 'auto';
}

const readMode = oneOf('off', 'auto', 'always');

const MODE_BY_VERIFY = new Map<unknown, DetourCheckMode>([
  [false, 'off'],
  [true, 'always'],
]);

/** A pickup that looks near the road may be far by car: behind a motorway that has no exit there. */
export function shouldRunStage2RoadDetourCheck({
  corridor,
  config,
  evaluation,
  skipPassedModes,
}: {
  corridor: RouteCorridor;
  config: NonNullable<CorridorTripInput['config']>;
  evaluation: CorridorTripEvaluation;
  /** The kinds of road on which the driver does not turn back. */
  skipPassedModes?: readonly ('highway' | 'national')[] | undefined;
}): boolean {
  const mode = resolveDetourCheckMode(config);
  const {status, pickupPlace, pickupLateralKm = 0, vehicleKmAlongRoute, isInCity} = evaluation;
  return (
    mode !== 'off' &&
    status === 'MATCHED' &&
    pickupPlace !== undefined &&
    !isInCity && // Nobody knows yet how far he would have to go.
    positive(config.maxDetourKm) !== undefined &&
    (skipPassedModes?.includes('highway') ?? (config.maxBacktrackKm ?? 0.5) <= 1) &&
    pickupLateralKm > 2 &&
    (mode === 'always' || isVehicleOnMotorwaySegment(corridor, vehicleKmAlongRoute).onMotorway)
  );
}

/** What the server measured for a ride, by road. */
export interface RoadDetourFigures {
  /** From the car to the end of its road. */
  baseRemainingKm: number;
  /** From the car to the end of its road by way of the pickup and the drop-off. */
  viaTripTotalKm: number;
  etaToPickupMinutes: number | null;
}

export function applyRoadDetourVerification(
  evaluation: CorridorTripEvaluation,
  {baseRemainingKm, viaTripTotalKm, etaToPickupMinutes}: RoadDetourFigures,
  maxDetourKm: number,
): CorridorTripEvaluation {
  const roadDetourKm = Math.max(0, round1(viaTripTotalKm - baseRemainingKm));
  const minutes = finite(etaToPickupMinutes);
  const roadEtaMinutes = minutes === undefined ? evaluation.etaToPickupMinutes : Math.max(1, Math.round(minutes));
  const measured = {...evaluation, roadDetourKm, ...(roadEtaMinutes !== undefined && {roadEtaMinutes})};
  if (roadDetourKm <= maxDetourKm) {
    return {...measured, ...(roadEtaMinutes !== undefined && {etaToPickupMinutes: roadEtaMinutes})};
  }
  return {
    ...measured,
    status: 'REJECTED_DETOUR_EXCEEDED',
    matched: false,
    suppressAutoAccept: true,
    reasonVi: `Đường thực tế phải vòng thêm ${roadDetourKm} km (vượt giới hạn ${maxDetourKm} km — có thể vướng cao tốc/lối ra)`,
  };
}
