/*
 * Times three steps between an incoming message and the chat screens: merging it into the stored
 * chats, listing the conversations and making the rows of a room. The yardstick is JSON.stringify
 * over chat messages, which grows with the data as the steps do.
 */
import {measureOwnRoom} from '../src/app/chat/own-room';
import {buildChatThreads} from '../src/app/chat/threads';
import {buildChatListItems} from '../src/model/chat/chat-rows';
import {mergeChatMessages} from '../src/store/chat-merge';
import {fullChat, fullState, message} from './full-state';
import type {Comparison} from './harness';

/** An evening in 20 groups of which the driver has read none. */
const evening = Array.from({length: 2400}, (_, i) => message(i, 'GROUP')).reverse();
/**
 * Number 3000 lies past the last of the evening, 2399, so it is new and later than all of them;
 * the evening itself runs from newest to oldest.
 */
const next = message(3000, 'GROUP');
const room = fullChat.filter(({threadType}) => threadType === 'GROUP').reverse();
const groupIds = [...new Set(room.map(({threadId}) => threadId))];
/**
 * Built once and passed unchanged to each run. The first group has 0 unread messages, the next 1
 * and so on, so read and unread conversations both occur.
 */
const threadSources = {
  chatMessages: evening,
  discoveredGroups: groupIds.map((groupId, i) => ({groupId, groupName: `Xe ghép ${i}`, preview: '', unread: false})),
  groupRules: fullState.groupRules,
  selectedGroupIds: groupIds,
  unreadByThread: new Map(groupIds.map((id, i) => [id, i])),
  pendingThread: null,
};
const ownRoom = measureOwnRoom({
  groups: {isFromWatchedGroup: ({threadId}) => groupIds.includes(threadId)},
  watchedCount: groupIds.length,
  unreadByThread: new Map(groupIds.map(id => [id, 1000])),
});

export default [
  {
    what: 'merge one message into the chats of an evening',
    run: () => mergeChatMessages(evening, [next], 300, 150, ownRoom),
    against: 'JSON.stringify of them',
    other: () => JSON.stringify(evening),
    atMost: 0.5,
  },
  {
    what: 'list the conversations (20 groups, 100 rules)',
    run: () => buildChatThreads(threadSources),
    against: 'JSON.stringify of their messages',
    other: () => JSON.stringify(evening),
    atMost: 0.2,
  },
  {
    what: 'make the rows of a room with 300 messages',
    run: () => buildChatListItems(room, {unreadCount: 5, threadId: '1'}),
    against: 'JSON.stringify of the list',
    other: () => JSON.stringify(fullChat),
    atMost: 0.5,
  },
] satisfies Comparison[];
