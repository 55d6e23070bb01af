import {
  countsOf,
  finite,
  from0Rounded,
  type Guard,
  map,
  oneOf,
  only,
  or,
  positive,
  record,
  rounded,
  roundedAbove0,
  roundedFrom0,
  text,
} from '../base/guards';

export {getClientMessageType as mapZaloMsgTypeToCliType} from '../base/client-message-type';

/** Only stored and shown: whoever opens it checks the host. */
export const sanitizeOptionalUrl = map(
  only(text(), address => /^https?:\/\/\S+$/i.test(address)),
  address => address.slice(0, 2000),
);

export const sanitizeChatLocation = record(
  {lat: finite, lng: finite, title: text(200), address: text(300)},
  'lat',
  'lng',
);
export const sanitizeChatContactCard = record({name: text(160), phone: text(40), uid: text(80)}, 'name');
export const sanitizeChatVideo = record(
  {
    url: sanitizeOptionalUrl,
    thumbUrl: sanitizeOptionalUrl,
    durationMs: roundedFrom0,
    fileSize: roundedFrom0,
    width: roundedAbove0,
    height: roundedAbove0,
  },
  'url',
);
export const sanitizeChatFileAttachment = record(
  {url: sanitizeOptionalUrl, fileName: text(260), fileSize: roundedFrom0, extension: text(24)},
  'url',
  'fileName',
);
export const sanitizeChatSticker = record(
  {id: roundedFrom0, catId: roundedFrom0, type: rounded, url: sanitizeOptionalUrl},
  'id',
  'catId',
);
export type ChatLocation = NonNullable<ReturnType<typeof sanitizeChatLocation>>;
export type ChatContactCard = NonNullable<ReturnType<typeof sanitizeChatContactCard>>;
export type ChatVideo = NonNullable<ReturnType<typeof sanitizeChatVideo>>;
export type ChatFileAttachment = NonNullable<ReturnType<typeof sanitizeChatFileAttachment>>;
export type ChatSticker = NonNullable<ReturnType<typeof sanitizeChatSticker>>;

/** How often each emoji was given. */
export const sanitizeChatReactions = only(countsOf(32, 32), counts => Object.keys(counts).length > 0);

/** Null: the driver has none; absent: not known. */
export const sanitizeSelfReaction: Guard<string | null | undefined> = value =>
  value === null || typeof value === 'string' ? (emoji(value) ?? null) : undefined;
const emoji = text(32);

/** What the messenger sent, kept for answering it: whole, or not at all. */
export const sanitizeRawContentForStorage: Guard<unknown> = value => {
  if (value === undefined || value === null) return undefined;
  if (typeof value === 'string') return value.slice(0, MAX_RAW_CONTENT);
  try {
    return JSON.stringify(value).length <= MAX_RAW_CONTENT ? value : undefined;
  } catch {
    return undefined; // JSON cannot write it.
  }
};
const MAX_RAW_CONTENT = 2000;

/** Some channels give ids as numbers. An object is no text: a driver should not read "[object Object]". */
const written = (value: unknown) => (value && typeof value !== 'object' ? String(value) : '');
const id = (value: unknown) => written(value).trim();
const writtenText =
  (max?: number): Guard<string | undefined> =>
  value =>
    written(value).slice(0, max) || undefined;
const mark: Guard<boolean | undefined> = value => Boolean(value) || undefined;

export const sanitizeLiveChatMessage = map(
  record({
    /** Empty, or made up by the app, until the messenger has given one. */
    msgId: id,
    /** Given by the phone or computer that sent the message. */
    cliMsgId: id,
    /** The group, or in a direct chat the other person. */
    threadId: id,
    threadType: or(oneOf('USER'), 'GROUP'),
    /** Of the conversation, direct chats included. */
    groupName: written,
    senderId: id,
    senderName: written,
    text: (value: unknown) => written(value).slice(0, 4000),
    mediaKind: oneOf('photo', 'voice', 'location', 'contact', 'video', 'file', 'sticker'),
    location: sanitizeChatLocation,
    contactCard: sanitizeChatContactCard,
    video: sanitizeChatVideo,
    fileAttachment: sanitizeChatFileAttachment,
    sticker: sanitizeChatSticker,
    isSelfSent: mark,
    isVoiceNote: mark,
    voiceTranscript: writtenText(4000),
    photoUrl: sanitizeOptionalUrl,
    photoThumbUrl: sanitizeOptionalUrl,
    /** Photos of one album share it. */
    photoGroupId: text(120),
    photoWidth: roundedAbove0,
    photoHeight: roundedAbove0,
    voiceUrl: sanitizeOptionalUrl,
    voiceDurationMs: from0Rounded,
    sttStatus: oneOf('idle', 'pending', 'done', 'failed'),
    isMention: mark,
    quotePreview: writtenText(400),
    quoteMsgId: text(80),
    quoteCliMsgId: text(80),
    reactions: sanitizeChatReactions,
    selfReaction: sanitizeSelfReaction,
    timestampMs: (value: unknown) => positive(value) ?? Date.now(),
    outgoing: mark,
    /** The messenger's name of the type, such as "chat.photo". */
    msgType: writtenText(),
    rawContent: sanitizeRawContentForStorage,
    propertyExt: sanitizeRawContentForStorage,
    ttl: finite,
    recalled: mark,
  }),
  message => ({
    ...message,
    groupName: (message.groupName || message.threadId || 'Zalo').trim(),
    senderName: (message.senderName || message.senderId || 'Thành viên').trim(),
  }),
);

/** A chat message as it is stored and shown. */
export type LiveChatMessage = NonNullable<ReturnType<typeof sanitizeLiveChatMessage>>;

/** Copies of one message share it, whichever channel brought them. */
export function chatMessageDedupeKey(message: LiveChatMessage): string {
  const {threadId, timestampMs, senderId} = message;
  const [msgId, cliMsgId] = [message.msgId.trim(), message.cliMsgId.trim()];
  if (msgId) return `id:${msgId}`;
  if (cliMsgId) return `cli:${threadId}|${cliMsgId}`;
  return `ts:${threadId}|${timestampMs}|${senderId}|${message.text.slice(0, 48)}`;
}

/** A name that stands in for one that is not known. */
export function isWeakDisplayName(name: string, id?: string): boolean {
  const shown = name.trim();
  return ['', 'Thành viên', 'Unknown', id?.trim()].includes(shown);
}

/** An id of a message or a person that the messenger has given, and not the app. */
export const isMessengerId = (id: string): boolean => /^(?!zw_|out_|fwd_)./.test(id.trim());

/** Only what the messenger knows by both its ids can be taken back. */
export const canRecallZaloMessage = ({isSelfSent, msgId, cliMsgId, recalled}: LiveChatMessage): boolean =>
  Boolean(isSelfSent && !recalled && cliMsgId.trim() && isMessengerId(msgId));
