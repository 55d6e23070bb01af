import type {StoreApi} from 'zustand/vanilla';
import type {Base} from '../base';
import type {Broadcast} from '../broadcast';
import type {Filters} from '../filters';
import type {Groups} from '../groups';
import type {Nav} from '../nav';
import type {Rides} from '../rides';
import type {Zalo} from '../zalo';
import type {Announcement} from './notices';

export interface AccountDeps extends Base {
  nav: Nav;
  groups: Groups;
  zalo: Zalo;
  filters: Filters;
  rides: Rides;
  broadcast: Broadcast;
}

export interface AccountState {
  maintenanceNotice: string | null;
  /** What the server has to say to all drivers, until this one closes it. */
  announcement: Announcement | null;
}

/** What the parts of this feature work with. */
export interface AccountTools extends AccountDeps {
  state: StoreApi<AccountState>;
  /** The driver's login, and where: another one, and whatever was waited for is dropped. Empty while he is signed out. */
  login(): string;
}

export const HAS_SIGNED_OUT = 'Đã đăng xuất tài khoản Pelmor.';
export const SIGNED_OUT = 'Vui lòng đăng nhập tài khoản trước';
