import {concatBytes} from '@noble/hashes/utils.js';
import {withoutUndefined} from '../../base/without-undefined';
import {utf8ToBytes} from '../wire/bytes';
import {ZaloDirectError} from '../wire/errors';
import {getClientMessageType} from '../wire/protocol-codec';
import {asRecord, distinctIds, firstNonEmptyString, parseRecord} from '../wire/raw-values';
import {FIELD, MESSAGE_TYPE, OPERATION, PATH, SERVICE, type ThreadType} from '../wire/wire-names';
import type {WireMention, ZaloQuoteTarget} from './incoming-message';
import {chooseReaction} from './reactions';

// What the app asks the messenger to do, as the messenger wants it written. A request that it could not
// understand throws here, before anything is sent.

export interface ZaloSendRequest {
  threadId: string;
  threadType: ThreadType;
  message: string;
  /** In groups only. */
  mentions?: readonly WireMention[] | undefined;
  quote?: ZaloQuoteTarget | undefined;
  ttl?: number | undefined;
  /** Sent by the app itself, which must not look like a machine. */
  isAutoAccept?: boolean | undefined;
}

export interface ZaloForwardRequest {
  threadIds: readonly string[];
  threadType: ThreadType;
  message: string;
  ttl?: number | undefined;
  /** The message that is passed on. */
  reference?: {id: string; ts: number; fwLvl?: number | undefined} | undefined;
}

/** A message by the ids that the messenger gave it. */
export interface ZaloUndoRequest {
  threadId: string;
  isGroup: boolean;
  msgId: string;
  cliMsgId: string;
}

export interface ZaloReactionRequest extends ZaloUndoRequest {
  emoji?: string | undefined;
  rIcon?: string | undefined;
  rType?: number | undefined;
  /** As `getClientMessageType` gives it. */
  msgType?: number | undefined;
  remove?: boolean | undefined;
}

export interface ZaloDeleteRequest extends ZaloUndoRequest {
  /** Who wrote the message; the account itself where it is not known. */
  ownerId?: string | undefined;
  cliMsgType?: number | undefined;
  onlyMe?: boolean | undefined;
}

interface ZaloPayloadContext {
  imei: string;
  /** The id of this very operation. */
  clientId: number;
}

type Payload = Record<string, unknown>;

export interface ZaloServiceCallPayload {
  path: string;
  serviceKey: string;
  /** For a login that names no such service. */
  fallbackServiceKey?: string;
  payload: Payload;
}

const invalidInput = (message: string) => new ZaloDirectError('INVALID_INPUT', message);

export function buildSendMessagePayload(request: ZaloSendRequest, {imei, clientId}: ZaloPayloadContext) {
  const {threadId, threadType, message, quote, ttl = 0} = request;
  if (!threadId) throw invalidInput(NO_THREAD);
  if (!message) throw invalidInput('Nothing to send');
  const mentions = normalizeMentionsForSend(threadType, message, request.mentions);
  const textSuffix = mentions.length > 0 ? OPERATION.sendMention : OPERATION.sendToGroup;
  const payload: Payload = {
    message,
    clientId,
    ttl,
    ...(threadType === 'GROUP'
      ? {[FIELD.groupId]: threadId, [FIELD.groupFlag]: 0}
      : {[FIELD.recipient]: threadId, [FIELD.deviceId]: imei}),
    ...(mentions.length > 0 && {[FIELD.mentionList]: JSON.stringify(mentions)}),
    ...(quote && quoteFields(quote)),
  };
  return {
    pathSuffix: quote ? OPERATION.sendQuote : threadType === 'GROUP' ? textSuffix : OPERATION.sendToUser,
    payload,
    clientId,
  };
}

const NO_THREAD = 'No thread to send to';

export function normalizeMentionsForSend(
  threadType: ThreadType,
  message: string,
  mentions?: readonly WireMention[],
): WireMention[] {
  if (threadType !== 'GROUP' || !Array.isArray(mentions)) return [];
  const kept = mentions
    .filter(({uid, pos, len}) => uid && pos >= 0 && len > 0)
    .map(({uid, pos, len, type}): WireMention => ({uid, pos, len, type: uid === '-1' || type === 1 ? 1 : 0}));
  const length = kept.reduce((sum, {len}) => sum + len, 0);
  if (length > message.length) throw invalidInput('The mentions are longer than the message');
  return kept;
}

function quoteFields(quote: ZaloQuoteTarget): Payload {
  const attachment = quoteAttachment(quote);
  return withoutUndefined({
    [FIELD.quotedSender]: quote.uidFrom,
    [FIELD.quotedMessageId]: quote.msgId,
    [FIELD.quotedClientId]: quote.cliMsgId,
    [FIELD.quotedType]: getClientMessageType(quote.msgType),
    [FIELD.quotedTime]: quote.ts,
    [FIELD.quotedText]: prepareQuoteMessageText(quote),
    [FIELD.quotedTtl]: quote.ttl,
    [FIELD.quoteAttachment]: attachment && JSON.stringify(attachment),
  });
}

/** What the quote shows of the message. */
export function prepareQuoteMessageText({content, msgType}: ZaloQuoteTarget): string {
  if (typeof content === 'string') return content;
  const parameters = msgType === MESSAGE_TYPE.itemParameter && content[FIELD.nestedParameters];
  const item = typeof parameters === 'string' ? asRecord(parseRecord(parameters)?.item) : null;
  return [item?.content, content[FIELD.title]].find(text => typeof text === 'string') ?? '';
}

function quoteAttachment({content, msgType, propertyExt}: ZaloQuoteTarget): Payload | undefined {
  if (typeof content === 'string') return propertyExt;
  if (msgType === MESSAGE_TYPE.itemParameter) {
    return {properties: {color: 0, size: 0, type: 0, subType: 0, ext: '{}'}};
  }
  const {[FIELD.thumbnail]: thumbUrl, [FIELD.link]: link} = content;
  return {...content, ...withoutUndefined({thumbUrl, oriUrl: link, normalUrl: link})};
}

/** One text for many threads; the answer names each by the client id of its entry. */
export function buildForwardMessagePayload(
  {threadIds, threadType, message, ttl = 0, reference}: ZaloForwardRequest,
  {imei, timestamp}: {imei: string; timestamp: number},
) {
  const isGroup = threadType === 'GROUP';
  const targetClientIds = new Map(distinctIds(threadIds).map((id, index) => [String(timestamp + index), id]));
  if (!firstNonEmptyString(message) || targetClientIds.size === 0)
    throw invalidInput('A forward needs a text and a thread');
  const entries = Array.from(targetClientIds, ([clientId, id]) => ({clientId, [isGroup ? 'grid' : 'toId']: id, ttl}));
  const {id = '', ts = timestamp, fwLvl = 0} = reference ?? {};
  const source = reference && {[FIELD.reference]: JSON.stringify({type: 3, data: JSON.stringify({id, ts, fwLvl})})};
  const payload: Payload = {
    ...(isGroup ? {grids: entries} : {toIds: entries, imei}),
    ttl,
    msgType: '1',
    totalIds: entries.length,
    msgInfo: JSON.stringify({message, ...source}),
    decorLog: JSON.stringify({fw: {pmsg: {st: 1, ts, id}, rmsg: {st: 1, ts: timestamp, id: ''}, fwLvl}}),
  };
  return {path: PATH.forward[threadType], payload, targetClientIds};
}

export function buildUndoMessagePayload(request: ZaloUndoRequest, {imei, clientId}: ZaloPayloadContext) {
  const {threadType, thread, msgId, cliMsgId} = readMessageIds(request);
  const shown = threadType === 'GROUP' && {visibility: 0};
  return {
    path: PATH.recall[threadType],
    serviceKey: SERVICE.messages[threadType],
    payload: {...thread, msgId, clientId, cliMsgIdUndo: cliMsgId, ...shown, imei},
    clientId,
  };
}

export function buildReactionPayload(request: ZaloReactionRequest, {imei, clientId}: ZaloPayloadContext) {
  const {threadType, thread, msgId, cliMsgId} = readMessageIds(request);
  const {rIcon, rType, emoji} = chooseReaction(request);
  const rMsg = [{gMsgID: msgId, cMsgID: cliMsgId, msgType: request.msgType ?? 1}];
  return {
    path: PATH.reaction[threadType],
    serviceKey: SERVICE.reaction,
    fallbackServiceKey: SERVICE.messages[threadType],
    payload: {
      react_list: [{message: JSON.stringify({rMsg, rIcon, rType, source: 6}), clientId}],
      ...thread,
      imei,
    },
    clientId,
    rIcon,
    rType,
    emoji,
  };
}

export function buildDeleteMessagePayload(
  request: ZaloDeleteRequest,
  {imei, clientId, ownUid}: ZaloPayloadContext & {ownUid: string},
) {
  const {threadType, threadId, thread, msgId, cliMsgId} = readMessageIds(request);
  const own = firstNonEmptyString(ownUid);
  const ownerId = firstNonEmptyString(request.ownerId) ?? own;
  if (!ownerId) throw invalidInput('Nobody is known to have written the message');
  const isFromPeer = threadType === 'USER' && own && ownerId !== own;
  const message = {
    cliMsgId,
    globalMsgId: msgId,
    ownerId,
    destId: isFromPeer ? own : threadId,
    cliMsgType: request.cliMsgType ?? 1,
  };
  return {
    path: PATH.delete[threadType],
    serviceKey: SERVICE.messages[threadType],
    payload: {...thread, cliMsgId: clientId, msgs: [message], onlyMe: request.onlyMe ? 1 : 0, imei},
    cliMsgId: clientId,
  };
}

function readMessageIds(request: ZaloUndoRequest) {
  const threadId = firstNonEmptyString(request.threadId);
  const msgId = firstNonEmptyString(request.msgId);
  const cliMsgId = firstNonEmptyString(request.cliMsgId);
  if (!threadId) throw invalidInput(NO_THREAD);
  if (!msgId || !cliMsgId) throw invalidInput('The message has no ids of the messenger');
  const threadType: ThreadType = request.isGroup ? 'GROUP' : 'USER';
  return {threadType, threadId, thread: threadField({threadId, threadType}), msgId, cliMsgId};
}

export const threadField = ({threadId, threadType}: {threadId: string; threadType: ThreadType}) =>
  threadType === 'GROUP' ? {grid: threadId} : {toid: threadId};

interface ZaloMultipartPart {
  boundary: string;
  fieldName: string;
  fileName: string;
  mimeType: string;
  bytes: Uint8Array;
}

/** The whole body of an upload: one file. */
export function buildMultipartChunkBody({boundary, fieldName, fileName, mimeType, bytes}: ZaloMultipartPart) {
  const mark = boundary.replace(LINE_BREAKS, '');
  const head = [
    `--${mark}`,
    `Content-Disposition: form-data; name="${quotable(fieldName)}"; filename="${quotable(fileName)}"`,
    `Content-Type: ${mimeType.replace(LINE_BREAKS, '').trim() || 'application/octet-stream'}`,
    '\r\n',
  ];
  return concatBytes(utf8ToBytes(head.join('\r\n')), bytes, utf8ToBytes(`\r\n--${mark}--\r\n`));
}

const LINE_BREAKS = /[\r\n]/g;
const quotable = (name: string) => name.replace(/[\\"\r\n]/g, '_');

/** Fields without a value are left out; the version and type of the API come where the address has none. */
export function buildQueryUrl(
  baseUrl: string,
  params: Record<string, string | number | undefined>,
  api?: {ver: number; type: number},
): string {
  const url = new URL(baseUrl);
  const {searchParams} = url;
  for (const [name, value] of Object.entries(params)) if (value !== undefined) searchParams.set(name, String(value));
  if (api && !searchParams.has(FIELD.apiVersion)) searchParams.set(FIELD.apiVersion, String(api.ver));
  if (api && !searchParams.has(FIELD.apiType)) searchParams.set(FIELD.apiType, String(api.type));
  return url.href;
}
