import {isUnknownNumericGroupName} from '../messages/group-name';
import type {
  ZaloDeleteRequest,
  ZaloForwardRequest,
  ZaloReactionRequest,
  ZaloSendRequest,
  ZaloUndoRequest,
} from '../messages/outgoing-payloads';
import {setBoundedLru} from '../wire/bounded-cache';
import {getZaloErrorMessageVi} from '../wire/errors';
import {normalizeAllowedZaloHttpsUrl} from '../wire/link-safety';
import type {ThreadType} from '../wire/wire-names';
import {ClientContext, type ClientEvents, type ClientListener} from './client-context';
import type {ZaloDirectClientOptions, ZaloSessionCredentials, ZaloUserProfile} from './client-records';
import type {ZaloHistoryCursor} from './realtime-frames';
import type {ZaloLocationRequest} from './sending';
import type {ZaloAudioDownloadResult, ZaloDirectTransport} from './transport';
import type {ZaloPhotoRequest, ZaloVoiceRequest} from './uploads';

/** The messenger as one login of the driver sees it. After `disconnect` it takes a new client. */
export class ZaloDirectClient {
  private readonly context: ClientContext;

  constructor(
    credentials: ZaloSessionCredentials,
    transport: ZaloDirectTransport,
    options: ZaloDirectClientOptions = {},
  ) {
    this.context = new ClientContext(credentials, transport, options);
    if (options.onGroupMetaResolved) this.onGroupMetaResolved(options.onGroupMetaResolved);
  }

  // Each of these gives the listener's remover.
  onMessage = (listener: ClientListener<'message'>) => this.listen('message', listener);
  onOldMessages = (listener: ClientListener<'oldMessages'>) => this.listen('oldMessages', listener);
  onUndo = (listener: ClientListener<'undo'>) => this.listen('undo', listener);
  onControl = (listener: ClientListener<'control'>) => this.listen('control', listener);
  onReaction = (listener: ClientListener<'reaction'>) => this.listen('reaction', listener);
  onCipherKey = (listener: ClientListener<'cipherKey'>) => this.listen('cipherKey', listener);
  onUserResolved = (listener: ClientListener<'userResolved'>) => this.listen('userResolved', listener);
  onGroupMetaResolved = (listener: ClientListener<'groupMetaResolved'>) => this.listen('groupMetaResolved', listener);
  onError = (listener: ClientListener<'error'>) => this.listen('error', listener);
  onStateChange = (listener: ClientListener<'stateChange'>) => this.listen('stateChange', listener);

  private listen<Kind extends keyof ClientEvents>(kind: Kind, listener: ClientListener<Kind>): () => void {
    const listeners = this.context.listeners[kind];
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }

  authenticate = () => this.context.login.authenticate();
  connectRealtime = () => this.context.socket.connectRealtime();
  probeOrReconnect = () => this.context.socket.probeOrReconnect();

  /** For good. Listeners may stay: they hear of the state once more, then nothing. */
  disconnect(): void {
    this.context.disposed = true;
    this.context.forgetSession();
    this.context.socket.stop();
  }

  isWsConnected = () => this.context.socket.isWsConnected();
  getTelemetry = () => this.context.getTelemetry();
  getLoginInfo = () => this.context.loginInfo;
  getClockOffset = () => this.context.clockOffset;
  getClockOffsetMs = () => this.context.clockOffset.getOffsetMs();
  getConnectionGuard = () => this.context.connectionGuard;
  getLivenessMonitor = () => this.context.livenessMonitor;

  requestRecentHistory = () => this.context.frames.requestRecentHistory();
  /** The messages arrive at the listeners of old messages. */
  requestOlderHistory = (scope?: 'ALL' | ThreadType, cursor?: ZaloHistoryCursor) =>
    this.context.frames.requestOlderHistory(scope, cursor);

  sendMessage = (request: ZaloSendRequest) => this.context.sending.sendMessage(request);
  sendMessageQuote = (request: ZaloSendRequest) => this.context.sending.sendMessage(request);
  forwardMessage = (request: ZaloForwardRequest) => this.context.sending.forwardMessage(request);
  sendLocationMessage = (request: ZaloLocationRequest) => this.context.sending.sendLocationMessage(request);
  undoMessage = (request: ZaloUndoRequest) => this.context.sending.undoMessage(request);
  sendReaction = (request: ZaloReactionRequest) => this.context.sending.sendReaction(request);
  deleteMessage = (request: ZaloDeleteRequest) => this.context.sending.deleteMessage(request);
  sendPhotoMessage = (request: ZaloPhotoRequest) => this.context.uploads.sendPhotoMessage(request);
  sendVoiceMessage = (request: ZaloVoiceRequest) => this.context.uploads.sendVoiceMessage(request);
  /** The wait before answers that the app sends by itself. */
  setAutoAcceptJitterRange = (rangeMs: readonly [number, number]) =>
    this.context.autoRateLimitGuard.setJitterRangeMs(rangeMs);

  getAllGroups = () => this.context.directory.getAllGroups();
  getGroupInfo = (groupIds: readonly string[]) => this.context.directory.getGroupInfo(groupIds);
  getGroupMembers = (groupId: string) => this.context.directory.getGroupMembers(groupId);
  isGroupMember = (groupId: string, uid: string) => this.context.directory.isGroupMember(groupId, uid);
  getUsersInfo = (uids: readonly string[]) => this.context.directory.getUsersInfo(uids);
  getStickerDetail = (stickerId: number) => this.context.directory.getStickerDetail(stickerId);

  async getUserInfo(uid: string): Promise<ZaloUserProfile | null> {
    const [profile] = await this.getUsersInfo([uid]);
    return profile ?? null;
  }

  /** Names that the app knows already need no look-up. */
  seedGroupNameCache(groups: readonly {groupId: string; name: string}[]): void {
    const {disposed, groupCacheMaxEntries, groupNameCache} = this.context;
    if (disposed) return;
    for (const group of groups) {
      const [groupId, name] = [group.groupId.trim(), group.name.trim()];
      if (!groupId || isUnknownNumericGroupName(groupId, name)) continue;
      setBoundedLru(groupNameCache, groupId, name, groupCacheMaxEntries);
    }
  }

  /** Only the messenger itself is shown the session. */
  async fetchVoiceNoteBase64(voiceUrl: string): Promise<ZaloAudioDownloadResult> {
    const {credentials, disposed, loginInfo, transport} = this.context;
    const url = normalizeAllowedZaloHttpsUrl(voiceUrl);
    if (!url) return {ok: false, error: 'Not an address of the messenger'};
    if (disposed || !loginInfo) return {ok: false, error: getZaloErrorMessageVi('DISPOSED')};
    return transport.downloadAudioBase64(url, credentials.cookies);
  }
}
