import type {createWaits} from '../../base/waits';
import type {RideCard} from '../../ride/ride-card';
import type {Base} from '../base';
import type {Chat} from '../chat';
import type {Clock} from '../clock';
import type {Corridor} from '../corridor';
import type {Filters} from '../filters';
import type {Groups} from '../groups';
import type {Nav} from '../nav';
import type {Speech} from '../speech';
import type {Traffic} from '../traffic';
import type {Zalo} from '../zalo';
import type {createOncePerCard} from './once-per-card';
import type {RideList} from './ride-list';

export interface RidesDeps extends Base {
  nav: Nav;
  clock: Clock;
  groups: Groups;
  speech: Speech;
  traffic: Traffic;
  zalo: Zalo;
  chat: Chat;
  filters: Filters;
  corridor: Corridor;
}

/** What the steps of a ride's life work with. */
export interface RideTools extends RidesDeps {
  list: RideList;
  /** The automatic answers that still wait. */
  waiting: ReturnType<typeof createWaits>;
  /** Nobody else answers while the driver or the app does. */
  acceptOnce: ReturnType<typeof createOncePerCard<RideCard>>;
}
