import type {StoreApi} from 'zustand/vanilla';
import type {GeoPoint} from '../../core/geo/geo-math';
import type {LiveCorridorProgress} from '../../model/corridor/progress';
import type {PersistedLiveCorridor} from '../../store/live-corridor';
import type {Base} from '../base';
import type {Nav} from '../nav';
import type {Traffic} from '../traffic';

export interface CorridorDeps extends Base {
  nav: Nav;
  traffic: Traffic;
}

export interface CorridorState {
  liveCorridorBusy: boolean;
  /** Taken every few seconds; null without a real fix. */
  currentGpsPosition: GeoPoint | null;
  /** Null without a running road. */
  liveCorridorProgress: LiveCorridorProgress | null;
  /** The road that has just come to its end, until the driver puts it away or sets out anew. */
  drivenRoad: PersistedLiveCorridor | null;
}

export interface CorridorTools extends CorridorDeps {
  state: StoreApi<CorridorState>;
}
