import {withoutUndefined} from '../../base/without-undefined';
import {projectPointOntoCorridor, type RouteCorridor} from './corridor-geometry';
import {
  type CorridorTripEvaluation,
  type CorridorVehicle,
  type LiveCorridorConfig,
  measureWayToPickup,
} from './corridor-trip';

interface Drive {
  corridor: RouteCorridor;
  vehicle: CorridorVehicle | null;
  config: Pick<LiveCorridorConfig, 'maxBacktrackKm'>;
}

/** A pickup that lies so much farther off the road than before was found on another road. */
const OTHER_ROAD_KM = 1;

/** The verdict on an offer as the car drives on. Without a drive nobody knows how far ahead the pickup is. */
export function followPickup(trip: CorridorTripEvaluation, drive: Drive | null): CorridorTripEvaluation {
  const {pickupPlace, pickupLateralKm = 0} = trip;
  const pickup = pickupPlace && drive && projectPointOntoCorridor(pickupPlace, drive.corridor);
  if (!pickup || !drive.vehicle || pickup.lateralDistanceKm > pickupLateralKm + OTHER_ROAD_KM) {
    return withoutUndefined({...trip, distanceAheadKm: undefined, etaToPickupMinutes: undefined});
  }
  const {vehicle, corridor, config} = drive;
  const spot = {km: pickup.kmAlongRoute, lateralKm: pickupLateralKm};
  const carKm = projectPointOntoCorridor(vehicle, corridor).kmAlongRoute;
  const {aheadKm, etaMinutes, isPassed} = measureWayToPickup(spot, carKm, vehicle, config);
  return {
    ...trip,
    status: isPassed ? 'REJECTED_PASSED' : 'MATCHED',
    distanceAheadKm: aheadKm,
    etaToPickupMinutes: etaMinutes,
  };
}
