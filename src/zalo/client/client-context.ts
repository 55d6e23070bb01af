import {ZaloClockOffset} from '../line/clock-offset';
import {ZaloConnectionGuard, type ZaloConnectionTelemetry} from '../line/connection-guard';
import {ReplyRateLimitGuard} from '../line/send-rate-limit';
import {ZaloSocketLivenessMonitor} from '../line/socket-liveness';
import type {ZaloRealtimeMessage, ZaloUndoEvent} from '../messages/incoming-message';
import type {ZaloReactionEvent} from '../messages/reactions';
import {setBoundedLru, touchBoundedLru} from '../wire/bounded-cache';
import {ZALO_DEFAULT_API_TYPE, ZALO_DEFAULT_API_VERSION} from '../wire/endpoints';
import {ZaloDirectError} from '../wire/errors';
import type {ThreadType} from '../wire/wire-names';
import {ApiCalls} from './api-calls';
import type {
  ZaloDirectClientOptions,
  ZaloGroupMember,
  ZaloGroupSummary,
  ZaloSessionCredentials,
  ZaloUserProfile,
} from './client-records';
import {Directory} from './directory';
import {Login, type ZaloLoginInfo} from './login';
import {RealtimeFrames, type ZaloControlEvent} from './realtime-frames';
import {RealtimeSocket} from './realtime-socket';
import {Sending} from './sending';
import type {ZaloDirectTransport} from './transport';
import {Uploads} from './uploads';

/** What listeners of each kind are called with. */
export interface ClientEvents {
  message: [message: ZaloRealtimeMessage];
  /** A page of the history, in the order in which it was written. */
  oldMessages: [messages: ZaloRealtimeMessage[], threadType: ThreadType];
  undo: [event: ZaloUndoEvent];
  control: [event: ZaloControlEvent];
  reaction: [event: ZaloReactionEvent];
  /** Each new socket gives one: from then on it answers requests. */
  cipherKey: [key: string];
  userResolved: [profile: ZaloUserProfile];
  groupMetaResolved: [group: ZaloGroupSummary];
  error: [error: Error];
  stateChange: [telemetry: ZaloConnectionTelemetry];
}
export type ClientListener<Kind extends keyof ClientEvents> = (...values: ClientEvents[Kind]) => void;

/**
 * What the parts of one client share: the driver's session, the clocks, the caches, the listeners and each other.
 * Whoever waits for something looks at `disposed` afterwards.
 */
export class ClientContext {
  readonly credentials: ZaloSessionCredentials;
  readonly transport: ZaloDirectTransport;
  readonly options: ZaloDirectClientOptions;
  readonly nowFn: () => number;
  readonly randomFn: () => number;

  /** Of the last successful login. */
  loginInfo: ZaloLoginInfo | null = null;
  /** For good: a client that was disconnected is never used again. */
  disposed = false;
  private lastClientId = 0;

  readonly clockOffset: ZaloClockOffset;
  readonly livenessMonitor: ZaloSocketLivenessMonitor;
  readonly connectionGuard: ZaloConnectionGuard;
  /** For the answers that the app sends by itself. */
  readonly autoRateLimitGuard: ReplyRateLimitGuard;
  /** For what the driver sends. */
  readonly manualRateLimitGuard: ReplyRateLimitGuard;

  readonly rateLimitEnabled: boolean;
  /** Waits out the jitter of a send. */
  readonly delayFn: (ms: number) => Promise<void>;

  readonly groupCacheMaxEntries: number;
  readonly groupNameCache = new Map<string, string>();
  readonly groupCache = new Map<string, CachedGroup>();
  readonly groupMembersCache = new Map<string, {members: ZaloGroupMember[]; cachedAtMs: number}>();
  readonly inFlightGroupLookups = new Set<string>();
  /** When each was last looked up for its name. */
  readonly groupLookupCooldownMs = new Map<string, number>();
  readonly userLookupCooldownMs = new Map<string, number>();
  readonly stickerUrlCache = new Map<number, string>();
  private readonly userCache = new Map<string, {profile: ZaloUserProfile; cachedAtMs: number}>();
  readonly inFlightUserLookups = new Map<string, Promise<ZaloUserProfile | null>>();
  readonly pendingFileUploads = new Map<string, FileUploadWaiter>();
  /** Links that came before anyone waited for them. */
  readonly completedFileUploads = new Map<string, {fileUrl: string; recordedAtMs: number}>();

  readonly listeners: {readonly [Kind in keyof ClientEvents]: Set<ClientListener<Kind>>} = {
    message: new Set(),
    oldMessages: new Set(),
    undo: new Set(),
    control: new Set(),
    reaction: new Set(),
    cipherKey: new Set(),
    userResolved: new Set(),
    groupMetaResolved: new Set(),
    error: new Set(),
    stateChange: new Set(),
  };

  // They only keep the context: it is not complete yet.
  readonly api = new ApiCalls(this);
  readonly login = new Login(this);
  readonly socket = new RealtimeSocket(this);
  readonly frames = new RealtimeFrames(this);
  readonly sending = new Sending(this);
  readonly uploads = new Uploads(this);
  readonly directory = new Directory(this);

  constructor(credentials: ZaloSessionCredentials, transport: ZaloDirectTransport, options: ZaloDirectClientOptions) {
    const {nowFn = () => Date.now(), randomFn = () => Math.random(), rateLimit = {}} = options;
    this.credentials = credentials;
    this.transport = transport;
    this.options = options;
    this.nowFn = nowFn;
    this.randomFn = randomFn;
    this.clockOffset = new ZaloClockOffset(nowFn, CLOCK_SET_MS);
    this.livenessMonitor = new ZaloSocketLivenessMonitor(options);
    this.connectionGuard = new ZaloConnectionGuard({
      baseDelayMs: options.reconnectBaseMs,
      maxDelayMs: options.reconnectMaxMs,
      maxAttempts: options.maxReconnectAttempts,
      nowFn,
      randomFn,
    });
    this.connectionGuard.onStateChange(() => this.emit('stateChange', this.getTelemetry()));
    this.autoRateLimitGuard = new ReplyRateLimitGuard({
      minIntervalMs: rateLimit.minIntervalMs ?? 1500,
      maxPerMinute: rateLimit.maxPerMinute ?? 12,
      jitterRangeMs: rateLimit.jitterRangeMs ?? [250, 900],
      randomFn,
      nowFn,
    });
    this.manualRateLimitGuard = new ReplyRateLimitGuard({
      minIntervalMs: rateLimit.manualMinIntervalMs ?? 0,
      maxPerMinute: rateLimit.manualMaxPerMinute ?? 30,
      jitterRangeMs: [0, 0],
      randomFn,
      nowFn,
    });
    this.rateLimitEnabled = rateLimit.enabled ?? true;
    this.delayFn = rateLimit.delayFn ?? (ms => new Promise(done => setTimeout(done, ms)));
    this.groupCacheMaxEntries = Math.max(1, options.groupCacheMaxEntries ?? GROUP_CACHE_MAX_ENTRIES);
  }

  get apiType(): number {
    return this.options.apiType ?? this.credentials.apiType ?? ZALO_DEFAULT_API_TYPE;
  }
  get apiVersion(): number {
    return this.options.apiVersion ?? this.credentials.apiVersion ?? ZALO_DEFAULT_API_VERSION;
  }
  get language(): string {
    return this.credentials.language ?? 'vi';
  }
  /** Empty until the messenger or the saved session has told it. */
  get ownUid(): string {
    return this.loginInfo?.uid ?? this.credentials.uid ?? '';
  }

  getTelemetry(): ZaloConnectionTelemetry {
    return this.connectionGuard.getTelemetry(this.livenessMonitor.getStats(), this.clockOffset.getOffsetMs());
  }

  /** Throws when nobody is logged in: no operation goes out before a login or after a logout. */
  requireLoginInfo(): ZaloLoginInfo {
    if (this.disposed || !this.loginInfo) throw new ZaloDirectError('DISPOSED', 'Zalo client is not logged in');
    return this.loginInfo;
  }

  /** Rises with every call and keeps close to the messenger's clock. */
  nextClientId(): number {
    this.lastClientId = Math.max(this.lastClientId + 1, this.clockOffset.serverNowMs());
    return this.lastClientId;
  }

  getCachedUser(uid: string): ZaloUserProfile | undefined {
    const profile = this.readFreshUser(uid);
    if (profile) touchBoundedLru(this.userCache, uid);
    return profile;
  }

  /** Unlike the above it does not keep the profile in the cache for longer. */
  peekCachedUserName(uid: string): string | undefined {
    const profile = this.readFreshUser(uid);
    return profile?.displayName || profile?.zaloName || undefined;
  }

  putCachedUser(uid: string, profile: ZaloUserProfile): void {
    const limit = Math.max(1, this.options.userCacheMaxEntries ?? 500);
    setBoundedLru(this.userCache, uid, {profile, cachedAtMs: this.nowFn()}, limit);
  }

  private readFreshUser(uid: string): ZaloUserProfile | undefined {
    const cached = this.userCache.get(uid);
    const ttlMs = Math.max(1000, this.options.userCacheTtlMs ?? 30 * 60_000);
    if (!cached || this.nowFn() - cached.cachedAtMs <= ttlMs) return cached?.profile;
    this.userCache.delete(uid);
    return undefined;
  }

  /** A listener that fails keeps nothing from the others. */
  emit<Kind extends keyof ClientEvents>(kind: Kind, ...values: ClientEvents[Kind]): void {
    for (const listener of this.listeners[kind]) {
      try {
        listener(...values);
      } catch (error) {
        this.emitError(error);
      }
    }
  }

  emitError(error: unknown): void {
    const reported = error instanceof Error ? error : new Error(String(error));
    for (const listener of this.listeners.error) {
      try {
        listener(reported);
      } catch {
        // Nobody is left to tell.
      }
    }
  }

  /** Ends every wait for a file, and forgets whatever the session has brought. */
  forgetSession(): void {
    const ended = new ZaloDirectError('DISPOSED', 'Zalo client was disconnected');
    for (const waiter of [...this.pendingFileUploads.values()]) waiter.fail(ended);
    const caches = [
      this.groupNameCache,
      this.groupCache,
      this.groupMembersCache,
      this.inFlightGroupLookups,
      this.groupLookupCooldownMs,
      this.userLookupCooldownMs,
      this.stickerUrlCache,
      this.userCache,
      this.inFlightUserLookups,
      this.pendingFileUploads,
      this.completedFileUploads,
    ];
    for (const cache of caches) cache.clear();
  }
}

const GROUP_CACHE_MAX_ENTRIES = 500;
/** More than any latency. */
const CLOCK_SET_MS = 60_000;

interface CachedGroup {
  memberIds: string[];
  /** With the creator. */
  adminIds: string[];
  cachedAtMs: number;
}

/** Both clear the waiter's timer and take it out of the table. */
interface FileUploadWaiter {
  complete(fileUrl: string): void;
  fail(error: Error): void;
}
