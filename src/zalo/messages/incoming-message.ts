import {attempt} from '../../base/attempt';
import {finite} from '../../base/guards';
import {withoutUndefined} from '../../base/without-undefined';
import {MAX_READ} from '../../core/text/ride-text';
import {parseJsonPreservingLargeIds} from '../wire/large-id-json';
import {
  asList,
  asNumber,
  asRecord,
  asString,
  asWritten,
  firstNonEmptyString,
  parseOptionalNumber,
  parsePropertyExt,
  parseRecord,
} from '../wire/raw-values';
import {FIELD, MESSAGE_TYPE, type ThreadType} from '../wire/wire-names';
import {
  extractFileMetadata,
  extractPhotoMetadata,
  extractStickerMetadata,
  extractVideoMetadata,
  extractVoiceMetadata,
  resolveMediaKind,
  type ZaloFileAttachment,
  type ZaloMediaKind,
  type ZaloPhotoMetadata,
  type ZaloStickerInfo,
  type ZaloVideoInfo,
  type ZaloVoiceMetadata,
} from './media-metadata';
import {
  extractContactCardMetadata,
  extractLocationMetadata,
  formatContactCardFallbackText,
  formatLocationFallbackText,
  type ZaloContactCard,
  type ZaloLocationInfo,
} from './places-and-contacts';

interface MessageOrigin {
  /** Empty where the messenger gave none. */
  msgId: string;
  /** Given by the phone or computer that sent the message. */
  cliMsgId: string;
  /** The group, or in a direct chat the other person. */
  threadId: string;
  threadType: ThreadType;
  senderId: string;
  isSelf: boolean;
  timestampMs: number;
}

export interface ZaloRealtimeMessage extends MessageOrigin, ZaloVoiceMetadata, ZaloPhotoMetadata {
  groupName?: string;
  senderName: string;
  text: string;
  msgType: string;
  mediaKind?: ZaloMediaKind;
  video?: ZaloVideoInfo;
  fileAttachment?: ZaloFileAttachment;
  sticker?: ZaloStickerInfo;
  location?: ZaloLocationInfo;
  contactCard?: ZaloContactCard;
  mentions: WireMention[];
  isMentioningSelf: boolean;
  quote?: ZaloIncomingQuote;
  propertyExt?: Record<string, unknown>;
  /** As it came, or the record that its text held. */
  rawContent?: unknown;
  ttl?: number;
  receivedAtMs: number;
  decodeLatencyMs: number;
}

/** The ids are those of the message that was taken back. */
export interface ZaloUndoEvent extends MessageOrigin {
  msgType?: never;
}

/** Somebody who is named in a message, be it received or sent. */
export interface WireMention {
  /** "-1": everybody. */
  uid: string;
  pos: number;
  len: number;
  /** 1: everybody. */
  type: 0 | 1;
}

interface ZaloIncomingQuote {
  ownerId: string;
  cliMsgId: string;
  globalMsgId: string;
  cliMsgType: number;
  ts: number;
  msg: string;
  attach?: string;
  /** The name of the quoted sender. */
  fromD?: string;
  ttl?: number;
}

/** What a reply needs of the message that it quotes. */
export interface ZaloQuoteTarget {
  msgId: string;
  cliMsgId: string;
  uidFrom: string;
  ts: number;
  content: string | Record<string, unknown>;
  msgType: string;
  propertyExt?: Record<string, unknown>;
  ttl?: number;
}

export interface ZaloMessageParseContext {
  threadType: ThreadType;
  /** Empty before the login has told it. */
  ownUid: string;
  groupName?: string | undefined;
  cachedSenderName?: string | undefined;
  receivedAtMs: number;
  decodeLatencyMs: number;
}

export function parseRawRealtimeMessage(
  raw: Record<string, unknown>,
  {threadType, ownUid, groupName, cachedSenderName, receivedAtMs, decodeLatencyMs}: ZaloMessageParseContext,
): ZaloRealtimeMessage | ZaloUndoEvent {
  const uidFrom = asString(raw[FIELD.sender]);
  const isMarkedOwn = uidFrom === '0';
  const isSelf = isMarkedOwn || (uidFrom !== '' && uidFrom === ownUid);
  const senderId = isMarkedOwn ? ownUid : uidFrom;
  const threadId = threadType === 'GROUP' || isSelf ? asString(raw[FIELD.recipient]) : senderId;
  const msgId = asString(raw[FIELD.messageId]);
  const cliMsgId = asString(raw[FIELD.clientMessageId]);
  const timestampMs = asNumber(raw.ts, receivedAtMs);

  const msgType = asString(raw[FIELD.messageType], MESSAGE_TYPE.plainText);
  const content = raw[FIELD.content];
  const record = parseRecord(content);
  // Anyone can write JSON into a chat: it must not take back what others posted.
  const isWritten = msgType === MESSAGE_TYPE.plainText && typeof content === 'string';
  const holdsUndone = record !== null && !isWritten && FIELD.undoneMessage in record;
  if (msgType === MESSAGE_TYPE.undo || raw[FIELD.undoMarker] || holdsUndone) {
    const undone = undoneIds(raw, record);
    return {
      msgId: undone.msgId ?? msgId,
      cliMsgId: undone.cliMsgId ?? cliMsgId,
      threadId,
      threadType,
      senderId,
      isSelf,
      timestampMs,
    };
  }

  const rawContent = record ?? content;
  const location = extractLocationMetadata(msgType, rawContent);
  const contactCard = extractContactCardMetadata(msgType, rawContent);
  const text = location
    ? formatLocationFallbackText(location)
    : contactCard
      ? formatContactCardFallbackText(contactCard)
      : extractMessageText(msgType, rawContent);
  const mentions = parseMentionsFromRaw(raw[FIELD.mentions]);
  const givenName = asString(raw[FIELD.senderDisplayName]).trim();
  return withoutUndefined({
    msgId,
    cliMsgId,
    threadId,
    threadType,
    groupName: threadType === 'GROUP' ? groupName : undefined,
    senderId,
    senderName: (givenName !== senderId && givenName) || cachedSenderName || givenName || senderId || 'Thành viên',
    isSelf,
    text: (text || (isWritten ? content : '')).slice(0, MAX_READ),
    msgType,
    mediaKind: resolveMediaKind(msgType, contactCard),
    video: extractVideoMetadata(msgType, rawContent),
    fileAttachment: extractFileMetadata(msgType, rawContent),
    sticker: extractStickerMetadata(msgType, rawContent),
    location,
    contactCard,
    mentions,
    isMentioningSelf: mentions.some(({uid, type}) => type === 1 || uid === ownUid),
    quote: parseQuoteFromRaw(raw[FIELD.quote]),
    propertyExt: parsePropertyExt(raw[FIELD.propertyExtension]),
    rawContent,
    ttl: parseOptionalNumber(raw.ttl),
    timestampMs,
    receivedAtMs,
    decodeLatencyMs,
    // Last: what follows a spread is far slower to write.
    ...extractVoiceMetadata(msgType, rawContent),
    ...extractPhotoMetadata(msgType, rawContent),
  });
}

function undoneIds(raw: Record<string, unknown>, content: Record<string, unknown> | null) {
  const reference = asRecord(content?.[FIELD.undoneMessage]) ?? asRecord(raw[FIELD.undoMarker]);
  return {
    msgId: firstId(
      reference?.[FIELD.messageId],
      reference?.[FIELD.globalMessageId],
      content?.[FIELD.globalMessageId],
      content?.[FIELD.messageId],
    ),
    cliMsgId: firstId(reference?.[FIELD.clientMessageId], content?.[FIELD.clientMessageId]),
  };
}

const firstId = (...values: unknown[]) => values.map(value => asString(value).trim()).find(Boolean);

export const isRealtimeMessage = (event: ZaloRealtimeMessage | ZaloUndoEvent): event is ZaloRealtimeMessage =>
  'msgType' in event;

/** What the chat shows of a message that is neither a place nor a contact card. */
export function extractMessageText(msgType: string, content: unknown): string {
  if (typeof content === 'string') return content.trim() ? content : getMediaPlaceholder(msgType);
  const record = asRecord(content);
  const title = firstNonEmptyString(record?.[FIELD.title]);
  const description = firstNonEmptyString(record?.[FIELD.description]);
  return [...new Set([title, description])].filter(Boolean).join(' ') || getMediaPlaceholder(msgType);
}

/** The chat screen knows these texts, and does not take them for captions. */
export const getMediaPlaceholder = (msgType: string): string => PLACEHOLDERS.get(msgType) ?? '';

const PLACEHOLDERS = new Map<string, string>([
  [MESSAGE_TYPE.photo, '[Ảnh]'],
  [MESSAGE_TYPE.sticker, '[Nhãn dán]'],
  [MESSAGE_TYPE.location, '[Vị trí]'],
  [MESSAGE_TYPE.file, '[Tệp đính kèm]'],
  [MESSAGE_TYPE.video, '[Video]'],
  [MESSAGE_TYPE.animation, '[Ảnh động]'],
]);

/** A list, or its JSON text. */
export function parseMentionsFromRaw(value: unknown): WireMention[] {
  const listed = typeof value === 'string' ? attempt(() => parseJsonPreservingLargeIds(value), []) : value;
  return asList(listed).flatMap(entry => {
    const mention = asRecord(entry);
    const uid = asString(mention?.uid);
    if (!mention || !uid) return [];
    const isEverybody = uid === '-1' || asNumber(mention[FIELD.type]) === 1;
    return {uid, pos: asNumber(mention.pos), len: asNumber(mention.len), type: isEverybody ? 1 : 0};
  });
}

export function parseQuoteFromRaw(value: unknown): ZaloIncomingQuote | undefined {
  const quote = asRecord(value);
  if (!quote) return undefined;
  return withoutUndefined({
    ownerId: asString(quote[FIELD.ownerId]),
    cliMsgId: asString(quote[FIELD.clientMessageId]),
    globalMsgId: asString(quote[FIELD.globalMessageId]),
    cliMsgType: asNumber(quote[FIELD.clientMessageType], 1),
    ts: asNumber(quote.ts),
    msg: asString(quote.msg).slice(0, MAX_READ),
    attach: asWritten(quote[FIELD.attachment]),
    fromD: asWritten(quote[FIELD.displayName]),
    ttl: finite(quote.ttl),
  });
}

type QuotedMessage = Pick<ZaloRealtimeMessage, 'msgId' | 'cliMsgId' | 'senderId' | 'timestampMs' | 'msgType' | 'text'> &
  Pick<ZaloRealtimeMessage, 'rawContent' | 'propertyExt' | 'ttl'>;

export const buildQuoteTargetFromMessage = (message: QuotedMessage): ZaloQuoteTarget =>
  withoutUndefined({
    msgId: message.msgId,
    cliMsgId: message.cliMsgId,
    uidFrom: message.senderId,
    ts: message.timestampMs,
    content:
      typeof message.rawContent === 'string' ? message.rawContent : (asRecord(message.rawContent) ?? message.text),
    msgType: message.msgType,
    propertyExt: message.propertyExt,
    ttl: message.ttl,
  });
