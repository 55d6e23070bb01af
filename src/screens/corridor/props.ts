import type {CustomCorridorPlace, RouteCorridor} from '../../core/geo/corridor-geometry';
import type {GeoPoint} from '../../core/geo/geo-math';
import type {CorridorWay, CustomCorridorPlaceDraft, LiveCorridorActivation} from '../../model/corridor/activation';
import type {PersistedLiveCorridor} from '../../store/live-corridor';

export interface LiveCorridorSheetProps {
  visible: boolean;
  /** The running one. */
  liveCorridor: PersistedLiveCorridor | null;
  /** The one that has just come to its end. */
  drivenRoad: PersistedLiveCorridor | null;
  /** Someone knows where the car is. */
  isLocated: boolean;
  /** Newest first. */
  customCorridorPlaces: readonly CustomCorridorPlace[];
  /** The road is being found. */
  busy: boolean;
  /** The same object from one drawing to the next. */
  handlers: LiveCorridorSheetHandlers;
}

export interface LiveCorridorSheetHandlers {
  onClose(): void;
  /** Where the car is now; null without a real fix. */
  carPosition(): GeoPoint | null;
  onFetchRouteAlternatives(way: CorridorWay): Promise<readonly RouteCorridor[]>;
  /** False: the driver has been told why not. */
  onActivate(activation: LiveCorridorActivation): Promise<boolean>;
  onDeactivate(): void;
  onAddCustomCorridorPlace(place: CustomCorridorPlaceDraft): void;
  onDeleteCustomCorridorPlace(placeId: string): void;
}
