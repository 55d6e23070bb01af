import type {StoreApi} from 'zustand/vanilla';
import type {BroadcastSession, Takers} from '../../model/broadcast/broadcast-session';
import type {DictationView} from '../../model/broadcast/draft-text';
import type {Base} from '../base';
import type {Chat} from '../chat';
import type {Groups} from '../groups';
import type {Nav} from '../nav';
import type {Rides} from '../rides';
import type {Speech} from '../speech';
import type {Zalo} from '../zalo';
import type {PassedRides} from './passed-rides';
import type {Posting} from './posting';

export interface BroadcastDeps extends Base {
  nav: Nav;
  groups: Groups;
  speech: Speech;
  zalo: Zalo;
  chat: Chat;
  rides: Rides;
}

/** What the parts of this feature work with. */
export interface BroadcastTools extends BroadcastDeps {
  state: StoreApi<BroadcastState>;
  posting: Posting;
  passed: PassedRides;
  keepSession(session: BroadcastSession): void;
}

/** In memory only: it holds customers' numbers. */
export interface BroadcastState extends Takers {
  /** How many groups are done; kept for a driver who leaves the tab. A total of 0: not counted. */
  sending: {sent: number; total: number} | null;
  draftText: string;
  /** For whoever takes the ride. */
  handoffContent: string;
  autoAssign: boolean;
  dictation: DictationView | null;
  /** A group that is not listed at the moment stays chosen. */
  selectedGroupIds: readonly string[];
}
