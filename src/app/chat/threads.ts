import {shallow} from 'zustand/vanilla/shallow';
import {remember} from '../../base/remember';
import {isNumericGroupId, isSameGroup} from '../../core/same-group';
import type {ChatThread, OpenThread} from '../../model/chat/conversation';
import {summarizeMessagePreview} from '../../model/chat/message-texts';
import {type LiveChatMessage, sanitizeOptionalUrl} from '../../store/chat-message';
import {isGroupListed} from '../../store/group-lists';
import {findRuleOf, type GroupRule} from '../../store/group-rules';
import {isWeakThreadName} from '../base/names';
import type {DiscoveredGroup} from '../groups';

export interface ThreadSources {
  /** Newest first. */
  chatMessages: readonly LiveChatMessage[];
  discoveredGroups: readonly DiscoveredGroup[];
  groupRules: readonly GroupRule[];
  selectedGroupIds: readonly string[];
  unreadByThread: ReadonlyMap<string, number>;
  /** The open conversation, while none of its messages is known. */
  pendingThread: OpenThread | null;
}

/** Pinned, VIP, unread, newest first. Direct chats are not listed. */
export function buildChatThreads(sources: ThreadSources): ChatThread[] {
  const {chatMessages, discoveredGroups, groupRules, selectedGroupIds, unreadByThread, pendingThread} = sources;
  const threads = new Map<string, ChatThread>();

  function add(groupId: string, groupName: string, thread: Partial<ChatThread>) {
    const rule = findRuleOf(groupRules, {groupId, groupName});
    threads.set(groupId, {
      threadId: groupId,
      groupName,
      threadType: 'GROUP',
      lastTs: 0,
      lastPreview: 'Nhóm Zalo đã chọn',
      isPinned: rule?.pinned === true,
      isVip: rule?.mode === 'VIP',
      unreadCount: countUnreadIn(unreadByThread, groupId, groupName),
      ...thread,
    });
  }

  /** The web page may have told a message's group by its name only: of several it is one that the driver watches. */
  const findId = remember(new Map<string, string>(), threadId => {
    const named = isNumericGroupId(threadId)
      ? []
      : discoveredGroups.filter(group => isSameGroup(group, {groupName: threadId}));
    const group = named.find(({groupId = ''}) => isGroupListed(selectedGroupIds, [groupId])) ?? named[0];
    return group?.groupId || group?.groupName || threadId;
  });
  /** By conversation: the name under which the driver does not watch it. */
  const unwatched = new Map<string, string>();
  for (const message of chatMessages) {
    const {threadType, groupName} = message;
    if (threadType === 'USER') continue;
    const id = findId(message.threadId);
    const thread = threads.get(id);
    if (thread) {
      if (thread.groupName !== groupName) improveName(thread, groupName);
    } else if (unwatched.get(id) === groupName) {
      // Most messages: whether a group is watched takes longer than all the rest.
    } else if (isGroupListed(selectedGroupIds, [id, groupName])) {
      add(id, groupName, {lastTs: message.timestampMs, lastPreview: summarizeMessagePreview(message)});
    } else {
      unwatched.set(id, groupName);
    }
  }

  for (const {groupId = '', groupName, preview = '', unread, avatarUrl} of discoveredGroups) {
    if (!isGroupListed(selectedGroupIds, [groupId, groupName])) continue;
    const id = groupId || groupName;
    const thread = threads.get(id);
    const url = sanitizeOptionalUrl(avatarUrl);
    const picture = url && {avatarUrl: url};
    if (thread) {
      Object.assign(thread, picture);
      improveName(thread, groupName);
    } else {
      const unreadCount = countUnreadIn(unreadByThread, id, groupName) || Number(unread);
      add(id, groupName, {...(preview.trim() && {lastPreview: preview.trim()}), ...picture, unreadCount});
    }
  }

  for (const {groupId = '', groupName, pinned} of groupRules) {
    const isMissing = pinned && groupId && !threads.has(groupId);
    if (isMissing && isGroupListed(selectedGroupIds, [groupId, groupName])) add(groupId, groupName, {});
  }

  if (pendingThread && !threads.has(pendingThread.threadId)) {
    const {threadId, threadName, threadType} = pendingThread;
    const lastPreview = threadType === 'GROUP' ? 'Bắt đầu nhắn vào nhóm' : 'Nhắn riêng giao cuốc';
    const lastTs = Number.MAX_SAFE_INTEGER;
    add(threadId, threadName, {threadType, lastTs, lastPreview, isPinned: false, isVip: false});
  }
  return [...threads.values()].sort(compareThreads);
}

/** While there is no line, messages count under their group's name. */
export const countUnreadIn = (unreadByThread: ThreadSources['unreadByThread'], id: string, name: string): number =>
  (unreadByThread.get(id) ?? 0) + (name === id ? 0 : (unreadByThread.get(name) ?? 0));

function improveName(thread: ChatThread, name: string) {
  const {threadId, groupName} = thread;
  if (isWeakThreadName(groupName, threadId) && !isWeakThreadName(name, threadId)) thread.groupName = name.trim();
}

function compareThreads(a: ChatThread, b: ChatThread): number {
  return (
    Number(b.isPinned) - Number(a.isPinned) ||
    Number(b.isVip) - Number(a.isVip) ||
    b.unreadCount - a.unreadCount || // Those without any come last by themselves.
    b.lastTs - a.lastTs
  );
}

/** Each conversation that has not changed stays the same object, so that its row is not drawn anew. */
export function keepUnchanged(threads: readonly ChatThread[], before: readonly ChatThread[]): readonly ChatThread[] {
  const known = new Map(before.map(thread => [thread.threadId, thread]));
  const kept = threads.map(thread => {
    const last = known.get(thread.threadId);
    return last && shallow(last, thread) ? last : thread;
  });
  return shallow(kept, before) ? before : kept;
}
