import type {OpenThread} from '../../model/chat/conversation';
import type {OwnRoom} from '../../store/chat-merge';
import type {Groups} from '../groups';
import {isInThread} from './chat-tools';
import {countUnreadIn} from './threads';

/** So many messages of the open conversation are kept, those included that the driver has read back to. */
export const OPEN_ROOM = 1200;
/** So many messages are kept of each watched group, beside what is unread in it. */
const NEWEST = 20;
/** More than this is "99+" to the driver. */
const UNREAD = 100;
/** All watched groups share so many: whoever watches hundreds keeps less of each. */
const WATCHED_ROOM = 3600;

interface Followed {
  groups: Pick<Groups, 'isFromWatchedGroup'>;
  /** How many groups the driver watches. */
  watchedCount: number;
  unreadByThread?: ReadonlyMap<string, number>;
  openThread?: OpenThread | null;
}

/** What a driver still wants to read stays, however busy other conversations are. */
export function measureOwnRoom({groups, watchedCount, unreadByThread = NONE, openThread = null}: Followed): OwnRoom {
  const share = Math.ceil(WATCHED_ROOM / watchedCount);
  return message => {
    if (openThread && isInThread(message, openThread)) return OPEN_ROOM;
    if (!groups.isFromWatchedGroup(message)) return 0;
    const unread = countUnreadIn(unreadByThread, message.threadId, message.groupName);
    return Math.min(share, NEWEST + Math.min(UNREAD, unread));
  };
}

const NONE: ReadonlyMap<string, number> = new Map();
