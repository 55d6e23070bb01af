import type {OpenThread} from '../../model/chat/conversation';
import {isWatched} from '../../pipeline/group-lookups';
import type {OwnRoom} from '../../store/chat-merge';
import {isInThread} from './chat-tools';
import {countUnreadIn} from './threads';

/** Of the open conversation, older messages included. */
export const OPEN_ROOM = 1200;
/** Of each watched group, beside what is unread in it. */
const NEWEST = 20;
/** More than this is "99+" to the driver. */
const UNREAD = 100;
/** Of all watched groups: whoever watches hundreds keeps less of each. */
const WATCHED_ROOM = 3600;

interface Followed {
  /** Ids and names of the groups. */
  watched: readonly string[];
  unreadByThread?: ReadonlyMap<string, number>;
  openThread?: OpenThread | null;
}

/** What a driver still wants to read stays, however busy other conversations are. */
export function measureOwnRoom({watched, unreadByThread = NONE, openThread = null}: Followed): OwnRoom {
  const share = Math.ceil(WATCHED_ROOM / watched.length);
  return message => {
    if (openThread && isInThread(message, openThread)) return OPEN_ROOM;
    const {threadId, threadType, groupName} = message;
    if (threadType === 'USER' || !isWatched(watched, [threadId, groupName])) return 0;
    return Math.min(share, NEWEST + Math.min(UNREAD, countUnreadIn(unreadByThread, threadId, groupName)));
  };
}

const NONE: ReadonlyMap<string, number> = new Map();
