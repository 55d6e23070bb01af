import {withoutUndefined} from '../../base/without-undefined';
import type {RideSourceMessage} from '../../core/ride-source';
import {readWords} from '../../core/text/read-offers';
import type {MediaKind} from '../../store/chat-medium';
import type {ZaloRealtimeMessage} from '../../zalo';
import {idOf} from '../base/handled';
import {resolveSafeDisplayName, shortenName} from '../base/names';
import type {ChatCopy} from '../chat';
import {rideIdOf} from '../rides';
import type {InboxDeps} from '.';

/** A message of the messenger, with the best names that are known. */
export interface NamedMessage extends ZaloRealtimeMessage {
  /** In a direct chat the other person's name. */
  groupName: string;
}

/** The page that a message stands in may know the name of its thread. */
export const createNaming =
  ({groups, chat}: InboxDeps) =>
  (message: ZaloRealtimeMessage, nameInPage?: string): NamedMessage => {
    const {threadId, senderId, isSelf} = message;
    const senderName = shortenName(message.senderName);
    const group = groups.state.getState().discoveredGroups.find(({groupId}) => groupId === threadId);
    const names = [message.groupName, group?.groupName, nameInPage, chat.findExistingThreadName(threadId)];
    return {
      ...message,
      groupName:
        message.threadType === 'GROUP'
          ? resolveSafeDisplayName(names, threadId, 'Nhóm Zalo')
          : resolveSafeDisplayName([isSelf ? '' : senderName, ...names], threadId, 'Khách Zalo'),
      senderName: isSelf ? 'Bạn' : resolveSafeDisplayName([senderName], senderId, 'Thành viên'),
    };
  };

export const toChatMessage = (message: NamedMessage, sttStatus: ChatCopy['sttStatus']): ChatCopy => ({
  isSelfSent: message.isSelf,
  outgoing: message.isSelf,
  isVoiceNote: message.hasVoiceNote,
  sttStatus,
  isMention: message.isMentioningSelf,
  quotePreview: message.quote?.msg,
  quoteMsgId: message.quote?.globalMsgId,
  quoteCliMsgId: message.quote?.cliMsgId,
  ...message, // Last: what follows a spread is far slower to write.
});

/** Undefined: a kind of message whose text offers no ride. */
export function toRideMessage(message: NamedMessage, text = message.text): RideSourceMessage | undefined {
  if (WITHOUT_OFFER.has(message.mediaKind)) return undefined;
  const {threadId, receivedAtMs, voiceUrl: voiceAudioUrl, voiceDurationMs, photoUrl, photoThumbUrl} = message;
  const id = idOf(message);
  return {
    id: rideIdOf(threadId, id),
    dedupeKey: `zws_${threadId}|${id}|zalo-web`,
    sourceKind: 'zalo-web',
    groupId: threadId,
    groupName: message.groupName,
    senderId: message.senderId,
    senderName: message.senderName,
    text: text === message.text ? withFirstNames(message) : text,
    receivedAtMs,
    sentAtMs: sentAtMs(message),
    isMention: message.isMentioningSelf,
    hasVoiceAudio: message.hasVoiceNote,
    canDirectReply: true,
    quoteMsgId: message.msgId,
    ...withoutUndefined({voiceAudioUrl, voiceDurationMs, photoUrl, photoThumbUrl}),
  };
}

/** Drivers are called "Tuấn Nội Bài" and "Vinh", and an offer that calls one begins elsewhere. */
const withFirstNames = (message: NamedMessage) =>
  replaceNames(message, (name, isEverybody) => {
    const [first = ''] = name.split(' ');
    if (isEverybody) return name;
    return readWords(first).locationHits.length > 0 ? '@' : first;
  });

/** The text with other words for all who are called in it. The last one first, as the places of the others stay then. */
export const replaceNames = (
  {text, mentions}: Pick<NamedMessage, 'text' | 'mentions'>,
  write: (name: string, isEverybody: boolean) => string,
): string =>
  [...mentions]
    .sort((a, b) => b.pos - a.pos)
    .reduce((words, {pos, len, type}) => {
      const end = pos + len;
      return words.slice(0, pos) + write(words.slice(pos, end), type === 1) + words.slice(end);
    }, text);

/** Photos have captions. The text of a pin, a contact card or a file only names a place, a person or the file. */
const WITHOUT_OFFER: ReadonlySet<MediaKind | undefined> = new Set(['location', 'contact', 'file', 'sticker']);

/** Whoever takes a ride from the driver may say so in a voice note that nobody can put into words. */
export const sayClaim = ({hasVoiceNote, quote, threadType}: NamedMessage, text: string) =>
  text.trim() || (hasVoiceNote && (quote || threadType === 'USER') ? 'Tin nhắn thoại' : '');

/** By the phone's clock. */
export const findPostTime = ({timestampMs, receivedAtMs}: ZaloRealtimeMessage, zalo: InboxDeps['zalo']): number =>
  timestampMs ? zalo.phoneTimeOf(timestampMs) : receivedAtMs;

export const sentAtMs = ({timestampMs, receivedAtMs = 0}: {timestampMs: number; receivedAtMs?: number}) =>
  timestampMs || receivedAtMs;
