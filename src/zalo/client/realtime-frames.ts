import {isRecord} from '../../base/guards';
import {monotonicNowMs, msSince} from '../../base/monotonic-time';
import {msPassed} from '../../base/ms-passed';
import {isUnknownNumericGroupName} from '../messages/group-name';
import {isRealtimeMessage, parseRawRealtimeMessage, type ZaloRealtimeMessage} from '../messages/incoming-message';
import {parseRawReactionEvents} from '../messages/reactions';
import {setBoundedLru, touchBoundedLru} from '../wire/bounded-cache';
import {firstSafeHttpUrl, normalizeAllowedZaloHttpsUrl} from '../wire/link-safety';
import {decodeWsBinaryFrame, type ZaloWsFrame} from '../wire/protocol-codec';
import {asList, asRecord, asString, asWritten} from '../wire/raw-values';
import {FIELD, MESSAGE_TYPE, type ThreadType} from '../wire/wire-names';
import type {ClientContext} from './client-context';

/** A notice that is no message. */
export interface ZaloControlEvent {
  cmd: number;
  subCmd: number;
  actType: string | undefined;
  act: string | undefined;
  data: unknown;
  receivedAtMs: number;
}

/** The messages before this one; groups and people may each have their own. */
export type ZaloHistoryCursor = string | null | {groupLastMsgId?: string | null; userLastMsgId?: string | null};

type ZaloHistoryResult = {ok: true} | {ok: false; reason: string; skippedCooldown?: true};

/** When a frame came, and how long it took to open. */
type Arrival = Pick<ZaloRealtimeMessage, 'receivedAtMs' | 'decodeLatencyMs'>;

/** Hands on what the messenger pushes, and asks for what was written before. */
export class RealtimeFrames {
  private readonly context: ClientContext;
  private wsReqSeq = 1;
  private lastOlderHistoryReqMs = -Infinity;
  private lastClockCheckMs = -Infinity;

  constructor(context: ClientContext) {
    this.context = context;
  }

  /** Whatever is wrong with a frame, the socket lives on. */
  handleBinaryFrame(bytes: Uint8Array): void {
    const {socket} = this.context;
    const startMs = monotonicNowMs();
    const receivedAtMs = this.context.nowFn();
    try {
      const frame = decodeWsBinaryFrame(bytes, socket.getCipherKey(), this.context.requireLoginInfo().zpwEnk);
      if (!frame) return;
      const kind = kindOf(frame);
      socket.recordFrame(kind === '1/2/1');
      if (frame.cipherKey) socket.setCipherKey(frame.cipherKey);
      else if (kind === '1/3000/0') socket.transitionToDuplicateConnection();
      else this.dispatch(frame, {receivedAtMs, decodeLatencyMs: msSince(startMs, 3)});
    } catch (error) {
      this.context.emitError(error);
    }
  }

  private dispatch(frame: ZaloWsFrame, arrival: Arrival): void {
    const payload = asRecord(frame.decodedData);
    const body = asRecord(payload?.[FIELD.innerData]) ?? payload;
    if (!body) return;
    const kind = kindOf(frame);
    const threadType = THREADS_BY_FRAME.get(kind);
    if (threadType) {
      const records = body[threadType === 'USER' ? FIELD.directMessages : FIELD.groupMessages];
      if (frame.subCmd === 1) this.dispatchOldMessages(records, threadType, arrival);
      else this.dispatchRawMessages(records, threadType, arrival);
    } else if (kind === '1/601/0') {
      for (const item of asList(body[FIELD.controls])) this.dispatchControl(item, frame, arrival.receivedAtMs);
    } else if (REACTION_COMMANDS.has(frame.cmd)) {
      this.dispatchReactions(body, frame.cmd, arrival.receivedAtMs);
    }
  }

  private dispatchRawMessages(records: unknown, threadType: ThreadType, arrival: Arrival): void {
    const {options} = this.context;
    this.readMessages(records, threadType, arrival, options.selfListen ?? false, message => {
      this.compareClocks(message);
      this.context.emit('message', message);
    });
  }

  /** What is written now tells another time: it comes late, or the phone's clock was set. The messenger knows. */
  private compareClocks({timestampMs}: ZaloRealtimeMessage): void {
    const {clockOffset, login, nowFn} = this.context;
    const isApart = timestampMs > 0 && Math.abs(clockOffset.serverNowMs() - timestampMs) > CLOCKS_APART_MS;
    const now = nowFn();
    if (!isApart || msPassed(this.lastClockCheckMs, now) < CLOCKS_APART_MS) return;
    this.lastClockCheckMs = now;
    void login.fetchServerInfoSafe();
  }

  private dispatchOldMessages(records: unknown, threadType: ThreadType, arrival: Arrival): void {
    const messages: ZaloRealtimeMessage[] = [];
    this.readMessages(records, threadType, arrival, true, message => messages.push(message));
    messages.sort((a, b) => a.timestampMs - b.timestampMs);
    this.context.emit('oldMessages', messages, threadType);
  }

  /** Takes recalls to their listeners, and looks up the people and groups that nobody has named yet. */
  private readMessages(
    records: unknown,
    threadType: ThreadType,
    arrival: Arrival,
    withOwn: boolean,
    take: (message: ZaloRealtimeMessage) => void,
  ): void {
    const {context} = this;
    const {ownUid} = context;
    const unnamedSenders = new Set<string>();
    const unnamedGroups = new Set<string>();
    for (const raw of asList(records).filter(isRecord)) {
      const sender = asString(raw[FIELD.sender]);
      const event = parseRawRealtimeMessage(raw, {
        threadType,
        ownUid,
        groupName: touchBoundedLru(context.groupNameCache, asString(raw[FIELD.recipient])),
        cachedSenderName: context.peekCachedUserName(sender === '0' ? ownUid : sender),
        ...arrival,
      });
      if (event.isSelf && !withOwn) continue;
      if (!isRealtimeMessage(event)) {
        context.emit('undo', event);
        continue;
      }
      const {threadId, senderId} = event;
      if (!event.isSelf && event.senderName === senderId) unnamedSenders.add(senderId);
      if (threadType === 'GROUP' && isUnknownNumericGroupName(threadId, event.groupName)) unnamedGroups.add(threadId);
      take(event);
    }
    if (unnamedSenders.size > 0) void this.warmSenderProfiles([...unnamedSenders]);
    if (unnamedGroups.size > 0) void this.warmGroupMetadata([...unnamedGroups]);
  }

  private async warmSenderProfiles(uids: string[]): Promise<void> {
    const {directory, userLookupCooldownMs} = this.context;
    const due = this.takeDue(uids, userLookupCooldownMs);
    if (due.length > 0) await directory.getUsersInfo(due).catch(ignore);
  }

  private async warmGroupMetadata(groupIds: string[]): Promise<void> {
    const {directory, groupLookupCooldownMs, inFlightGroupLookups} = this.context;
    const unasked = groupIds.filter(id => !inFlightGroupLookups.has(id));
    const due = this.takeDue(unasked, groupLookupCooldownMs);
    if (due.length === 0) return;
    for (const id of due) inFlightGroupLookups.add(id);
    await directory.getGroupInfo(due).catch(ignore);
    for (const id of due) inFlightGroupLookups.delete(id);
  }

  /** Not everybody has a name to give: who was looked up rests for a while. */
  private takeDue(ids: readonly string[], lookedUpAtMs: Map<string, number>): string[] {
    const {groupCacheMaxEntries, nowFn} = this.context;
    const now = nowFn();
    const due = ids.filter(id => id.trim() && msPassed(lookedUpAtMs.get(id) ?? -Infinity, now) >= LOOKUP_COOLDOWN_MS);
    for (const id of due) setBoundedLru(lookedUpAtMs, id, now, groupCacheMaxEntries);
    return due;
  }

  private dispatchControl(item: unknown, {cmd, subCmd}: ZaloWsFrame, receivedAtMs: number): void {
    const content = asRecord(asRecord(item)?.[FIELD.content]) ?? {};
    const actType = asWritten(content[FIELD.actionType]);
    if (actType === MESSAGE_TYPE.uploadCompleted) this.takeUploadedFile(content);
    const data = content[FIELD.innerData] ?? item;
    this.context.emit('control', {cmd, subCmd, actType, act: asWritten(content.act), data, receivedAtMs});
  }

  private takeUploadedFile(content: Record<string, unknown>): void {
    const fileId = asString(content[FIELD.fileId]).trim();
    const file = asRecord(content[FIELD.innerData]);
    const link = firstSafeHttpUrl(
      file?.url,
      file?.[FIELD.fourthAudio],
      file?.[FIELD.firstAudio],
      file?.[FIELD.secondAudio],
      content.url,
      content[FIELD.fourthAudio],
    );
    if (fileId && link) this.context.uploads.completeFileUpload(fileId, normalizeAllowedZaloHttpsUrl(link) ?? link);
  }

  private dispatchReactions(body: Record<string, unknown>, cmd: number, receivedAtMs: number): void {
    const {ownUid} = this.context;
    const dispatch = (records: unknown, threadType: ThreadType) => {
      for (const raw of asList(records).filter(isRecord)) {
        const events = parseRawReactionEvents(raw, {cmd, threadType, ownUid, receivedAtMs});
        for (const event of events) this.context.emit('reaction', event);
      }
    };
    const {[FIELD.directReactions]: direct, [FIELD.groupReactions]: group} = body;
    if (Array.isArray(direct) || Array.isArray(group)) {
      dispatch(direct, 'USER');
      dispatch(group, 'GROUP');
    } else if (REACTION_FIELDS.some(name => name in body)) {
      dispatch([body], cmd !== 611 || body[FIELD.groupId] ? 'GROUP' : 'USER');
    }
  }

  /** False: the request did not go out. The page comes as a frame. */
  private requestOldMessages(threadType: ThreadType, lastId: string | null = null): boolean {
    const {socket} = this.context;
    if (!socket.isReady()) return false;
    const request = {first: lastId === null, lastId, preIds: [], req_id: `req_${this.wsReqSeq++}`};
    return socket.trySend(threadType === 'USER' ? 510 : 511, request);
  }

  /** What was written last, in groups and by people. */
  requestRecentHistory(): boolean {
    const isGroupAsked = this.requestOldMessages('GROUP');
    return this.requestOldMessages('USER') || isGroupAsked;
  }

  async requestOlderHistory(
    scope: 'ALL' | ThreadType = 'ALL',
    cursor: ZaloHistoryCursor = null,
  ): Promise<ZaloHistoryResult> {
    const now = this.context.nowFn();
    if (!this.context.socket.isReady()) return {ok: false, reason: 'Kết nối Zalo chưa sẵn sàng để tải thêm tin cũ.'};
    if (msPassed(this.lastOlderHistoryReqMs, now) < OLDER_HISTORY_COOLDOWN_MS) {
      return {ok: false, skippedCooldown: true, reason: 'Vui lòng đợi vài giây trước khi tải tiếp.'};
    }
    const {groupLastMsgId = null, userLastMsgId = null} = isRecord(cursor)
      ? cursor
      : {groupLastMsgId: cursor, userLastMsgId: cursor};
    const isGroupAsked = scope !== 'USER' && this.requestOldMessages('GROUP', groupLastMsgId);
    const isUserAsked = scope !== 'GROUP' && this.requestOldMessages('USER', userLastMsgId);
    if (!isGroupAsked && !isUserAsked) return {ok: false, reason: 'Chưa gửi được yêu cầu tải thêm tin cũ.'};
    this.lastOlderHistoryReqMs = now;
    return {ok: true};
  }
}

/** At least between two look-ups of one group or person. */
const LOOKUP_COOLDOWN_MS = 60_000;
const OLDER_HISTORY_COOLDOWN_MS = 4000;
const CLOCKS_APART_MS = 60_000;

/** Frames that bring messages, by version, command and sub-command: live ones end with 0, pages of the history with 1. */
const THREADS_BY_FRAME = new Map<string, ThreadType>([
  ['1/501/0', 'USER'],
  ['1/551/0', 'USER'],
  ['1/521/0', 'GROUP'],
  ['1/510/1', 'USER'],
  ['1/511/1', 'GROUP'],
]);
const REACTION_COMMANDS = new Set([611, 612, 613]);
/** Where there is no list, these show that the body itself is a reaction. */
const REACTION_FIELDS = [FIELD.reactionIcon, FIELD.reactionType, FIELD.targetList, FIELD.content];

const kindOf = ({version, cmd, subCmd}: ZaloWsFrame) => `${version}/${cmd}/${subCmd}`;
const ignore = () => {};
