import type {Base} from '../base';
import type {Chat} from '../chat';
import type {Clock} from '../clock';
import type {Groups} from '../groups';
import type {Rides} from '../rides';
import type {Speech} from '../speech';
import type {Zalo} from '../zalo';

/** Decides what each incoming message means. */
export interface Inbox {
  start(): void;
}

export interface InboxDeps extends Base {
  clock: Clock;
  groups: Groups;
  speech: Speech;
  zalo: Zalo;
  chat: Chat;
  rides: Rides;
}

export const createInbox = (_: InboxDeps): Inbox => ({start() {}});
