/*
 * Shows the messenger's page in an iframe and, apart from it, follows the chat's news over a kept
 * line. The first news fills `groups`, `driver` and `newestId`; later news is measured against
 * them, and new messages from others go to `tell`. The app names groups by name and the messenger
 * by id, so `findGroup` stands between them for opening and replying.
 */
import {useSyncExternalStore} from 'react';
import {View, type ViewProps} from 'react-native';
import type {ZaloWebViewMessage} from '../src/zalo/phone/native-bridge';
import {ZALO_WEB_ENDPOINTS} from '../src/zalo/wire/endpoints';
import {parseRecord} from '../src/zalo/wire/raw-values';
import {PATH} from '../src/zalo/wire/wire-names';
import {isOnline} from './network';
import {askMessengerNow, keepLine} from './peer';
import {readWebSession} from './web-session';

interface Group {
  id: string;
  name: string;
  size: number;
}

interface Message {
  msgId: string;
  threadId: string;
  senderId: string;
  senderName: string;
  text: string;
  timestampMs: number;
  voiceUrl?: string;
}

/** All chats at first and when they begin anew; then each message that comes or changes. */
type News =
  | {driver: string; groups: Group[]; people: Record<string, string>; messages: Message[]}
  | {groups?: undefined; messages: Message[]};

/** The messenger's web page. It reads the groups and writes in them whether it is shown or not. */
export function createWebChat(tell: (message: ZaloWebViewMessage) => void) {
  let groups: Group[] = [];
  let driver = {id: '', name: ''};
  /** Ids rise from post to post: an older one is a message that has changed. */
  let newestId = '';

  keepLine('/peer/zalo/chat', json => {
    const news: News = JSON.parse(json);
    if (news.groups) {
      groups = news.groups;
      driver = {id: news.driver, name: news.people[news.driver] ?? ''};
      // Messages that come with the groups are history and are not told. The last one sets the
      // mark, which relies on the list running from old to new.
      newestId = news.messages.at(-1)?.msgId ?? '';
      return;
    }
    for (const message of news.messages) {
      // Ids are compared as strings, character by character, so their order holds among ids of
      // equal length.
      if (message.msgId <= newestId) continue;
      newestId = message.msgId;
      read(message);
    }
  });

  function read({threadId, senderId, senderName, text, timestampMs, voiceUrl}: Message) {
    const groupName = groups.find(({id}) => id === threadId)?.name;
    // Left out are threads that are not among the groups, the driver's own messages, and
    // everything while signed out. The mark has already moved on, so these are not told after a
    // later sign-in either.
    if (groupName === undefined || senderId === driver.id || !readWebSession()) return;
    const isMention = [driver.name, 'All'].some(name => text.includes(`@${name}`));
    const hasVoiceNote = voiceUrl !== undefined;
    tell({groupId: threadId, groupName, senderName, text, timestampMs, hasVoiceNote, isMention});
  }

  /** Nothing when two are called so. */
  function findGroup(groupName: string): Group | undefined {
    // Only the name asked for is trimmed, not the names in the list.
    const [group, another] = groups.filter(({name}) => name === groupName.trim());
    return another || !readWebSession() ? undefined : group;
  }

  let shown = {group: '', loads: 0};
  const views = new Set<() => void>();
  const showAnew = (group: string) => {
    // A new object each time, because `useSyncExternalStore` compares by identity. The raised
    // count is the iframe's key, so even opening the same group again mounts a new iframe and
    // loads the page afresh.
    shown = {group, loads: shown.loads + 1};
    for (const redraw of views) redraw();
    return true;
  };
  const watch = (redraw: () => void) => {
    views.add(redraw);
    return () => void views.delete(redraw);
  };

  return {
    View({style}: ViewProps) {
      const {group, loads} = useSyncExternalStore(watch, () => shown);
      return (
        <View style={style}>
          <iframe key={loads} title="Zalo" src={`/peer/zalo/chat?group=${group}`} style={{flex: 1, border: 0}} />
        </View>
      );
    },
    reload: () => showAnew(''),
    openGroup(groupName: string): boolean {
      const group = findGroup(groupName);
      return group !== undefined && showAnew(group.id);
    },
    /** Waits for the messenger's answer, as it must be given in the same step. */
    reply(groupName: string, message: string): boolean {
      const [group, session] = [findGroup(groupName), readWebSession()];
      if (!group || !session || !isOnline()) return false;
      const answer = askMessengerNow({
        url: ZALO_WEB_ENDPOINTS.wpaBase + PATH.webReply,
        method: 'POST',
        headers: {Cookie: session.cookies},
        bodyText: JSON.stringify({grid: group.id, message}),
      });
      // A refusal can also arrive with status 200, so the body's own error code must be 0 too.
      return answer?.status === 200 && parseRecord(answer.bodyText)?.error_code === 0;
    },
    listGroups: () => groups.map(({id, name, size}) => ({groupId: id, groupName: name, memberCount: size})),
  };
}
