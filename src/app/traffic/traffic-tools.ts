import type {StoreApi} from 'zustand/vanilla';
import type {TrafficHudStatus} from '../../screens/traffic/traffic-hud-module';
import type {Base} from '../base';
import type {Nav} from '../nav';
import type {Speech} from '../speech';

export interface TrafficState {
  /** Of GPS and the floating display, with the newest fix. */
  status: TrafficHudStatus;
  /** Of the road that the car is on. */
  roadName: string | null;
}

export interface TrafficDeps extends Base {
  nav: Nav;
  speech: Speech;
}

/** What the parts of this feature work with. */
export interface TrafficTools extends TrafficDeps {
  state: StoreApi<TrafficState>;
}
