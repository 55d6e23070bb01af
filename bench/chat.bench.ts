import {buildChatThreads} from '../src/app/chat/threads';
import {buildChatListItems} from '../src/model/chat/chat-rows';
import {mergeChatMessages} from '../src/store/chat-merge';
import {fullChat, fullState, message} from './full-state';
import type {Comparison} from './harness';

const next = message(1000, 'GROUP');
const room = fullChat.filter(({threadType}) => threadType === 'GROUP').reverse();
const groupIds = [...new Set(room.map(({threadId}) => threadId))];
const threadSources = {
  chatMessages: fullChat,
  discoveredGroups: groupIds.map((groupId, i) => ({groupId, groupName: `Xe ghép ${i}`, preview: '', unread: false})),
  groupRules: fullState.groupRules,
  selectedGroupIds: groupIds,
  unreadByThread: new Map(groupIds.map((id, i) => [id, i])),
  pendingThread: null,
};

export default [
  {
    what: 'merge one message into a full chat list (300 and 150)',
    run: () => mergeChatMessages(fullChat, [next]),
    against: 'JSON.stringify of the list',
    other: () => JSON.stringify(fullChat),
    atMost: 0.5,
  },
  {
    what: 'list the conversations (20 groups, 100 rules)',
    run: () => buildChatThreads(threadSources),
    against: 'JSON.stringify of the list',
    other: () => JSON.stringify(fullChat),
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
