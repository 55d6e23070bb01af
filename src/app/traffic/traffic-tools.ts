import type {StoreApi} from 'zustand/vanilla';
import type {NearbyRoadgraphZone} from '../../core/geo/nearby-zones';
import type {TrafficHudStatus} from '../../device/traffic-hud-module';
import type {ZoneVote} from '../../server/cloud-records';
import type {Base} from '../base';
import type {Clock} from '../clock';
import type {Nav} from '../nav';
import type {Speech} from '../speech';

export interface TrafficState {
  /** What the phone says of GPS and the floating display, with the newest fix. */
  status: TrafficHudStatus;
  /** Around the car's last fix; what lies ahead stands first. */
  nearbyZones: readonly NearbyRoadgraphZone[];
  /** The limit of the road that the car is on. */
  roadLimitKmh: number | null;
  roadName: string | null;
  /** What the driver said of a zone: whether it is still there. The newest last. */
  votes: ReadonlyMap<string, ZoneVote>;
  headingUp: boolean;
  is3D: boolean;
}

export interface TrafficDeps extends Base {
  nav: Nav;
  clock: Clock;
  speech: Speech;
}

/** What the parts of this feature work with. */
export interface TrafficTools extends TrafficDeps {
  state: StoreApi<TrafficState>;
}
