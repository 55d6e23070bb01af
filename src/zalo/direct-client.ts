import {setBoundedLru} from './bounded-cache';
import {ClientContext, type ClientEvents, type ClientListener} from './client-context';
import type {ZaloDirectClientOptions, ZaloSessionCredentials, ZaloUserProfile} from './client-records';
import type {ZaloClockOffset} from './clock-offset';
import type {ZaloConnectionGuard, ZaloConnectionTelemetry} from './connection-guard';
import {isUnknownNumericGroupName} from './group-name';
import {normalizeAllowedZaloHttpsUrl} from './link-safety';
import type {ZaloLoginInfo} from './login';
import type {ZaloSocketLivenessMonitor} from './socket-liveness';
import type {ZaloAudioDownloadResult, ZaloDirectTransport} from './transport';

/**
 * The messenger, as the driver's own session sees it. Made for one login: after `disconnect` a new one is needed.
 * Of its operations only `authenticate`, `connectRealtime` and the look-ups of groups and people can fail.
 */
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

  // Each gives the listener's remover.
  onMessage = (listener: ClientListener<'message'>) => this.listen('message', listener);
  onOldMessages = (listener: ClientListener<'oldMessages'>) => this.listen('oldMessages', listener);
  onUndo = (listener: ClientListener<'undo'>) => this.listen('undo', listener);
  onControl = (listener: ClientListener<'control'>) => this.listen('control', listener);
  onReaction = (listener: ClientListener<'reaction'>) => this.listen('reaction', listener);
  onCipherKey = (listener: ClientListener<'cipherKey'>) => this.listen('cipherKey', listener);
  onUserResolved = (listener: ClientListener<'userResolved'>) => this.listen('userResolved', listener);
  onGroupMetaResolved = (listener: ClientListener<'groupMetaResolved'>) => this.listen('groupMetaResolved', listener);
  onError = (listener: ClientListener<'error'>) => this.listen('error', listener);

  private listen<Kind extends keyof ClientEvents>(kind: Kind, listener: ClientListener<Kind>): () => void {
    const listeners = this.context.listeners[kind];
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }

  onStateChange(listener: (telemetry: ZaloConnectionTelemetry) => void): () => void {
    return this.context.connectionGuard.onStateChange(() => listener(this.getTelemetry()));
  }

  isWsConnected = (): boolean => this.context.socket.isWsConnected();
  getTelemetry(): ZaloConnectionTelemetry {
    const {connectionGuard, livenessMonitor, clockOffset} = this.context;
    return connectionGuard.getTelemetry(livenessMonitor.getStats(), clockOffset.getOffsetMs());
  }
  getLoginInfo = (): ZaloLoginInfo | null => this.context.loginInfo;
  getClockOffsetMs = (): number => this.context.clockOffset.getOffsetMs();
  getClockOffset = (): ZaloClockOffset => this.context.clockOffset;
  getConnectionGuard = (): ZaloConnectionGuard => this.context.connectionGuard;
  getLivenessMonitor = (): ZaloSocketLivenessMonitor => this.context.livenessMonitor;
}
