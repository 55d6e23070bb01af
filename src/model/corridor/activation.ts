import type {CorridorPlace, RouteCorridor} from '../../core/geo/corridor-geometry';
import type {PersistedLiveCorridor} from '../../store/live-corridor';

/** A way that the driver wants to know the roads of. */
export interface CorridorWay extends Pick<RouteCorridor, 'originName' | 'destName' | 'origin' | 'dest'> {
  maxCorridorWidthKm: number;
}

type Rules = Pick<PersistedLiveCorridor, 'maxBacktrackKm' | 'maxDetourKm' | 'detourCheckMode' | 'autoAccept'>;

/** The road that the driver is to be offered rides along, and which of them. */
export interface LiveCorridorActivation extends CorridorWay, Rules {
  skipPassedModes: NonNullable<PersistedLiveCorridor['skipPassedModes']>;
  minPriceVnd?: number | undefined;
  /** The road that he chose; without one it is found for him. */
  prebuiltCorridor?: RouteCorridor | undefined;
}

/** A place that the driver pins. */
export type CustomCorridorPlaceDraft = Omit<CorridorPlace, 'id' | 'kmAlongRoute'>;
