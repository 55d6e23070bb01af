/*
 * Turns the notifications of one Android package into ride messages, and sends answers back by the
 * key of the notification. Starting brings up the foreground service first and then subscribes
 * once; from there each accepted event updates the time of the last event and the list of known
 * groups before the handlers get the message. The subscription doubles as the sign that the source
 * runs, so starting, stopping and the reported state all depend on it. Groups are learned only
 * from notifications and live in memory.
 */
import {attempt, errorMessage} from '../base/attempt';
import {monotonicNowMs, msSince} from '../base/monotonic-time';
import {pruneMap, setNewest} from '../base/newest-last';
import type {
  ReplyCommand,
  ReplyResult,
  RideSource,
  RideSourceGroup,
  RideSourceMessage,
  RideSourceStatus,
} from '../core/ride-source';
import type {RideListenerAdapter} from './ride-listener';
import type {RideNotificationEvent} from './ride-listener-module';

/** The messenger's package on Android: the owner's to fill in. */
export const ZALO_PACKAGE = 'example.zalo';
/** Posts notifications from a developer's command line. */
export const DEBUG_TEST_PACKAGE = 'com.android.shell';
/**
 * At the limit, a group not yet known pushes out the one that has been silent longest.
 */
export const MAX_DISCOVERED_GROUPS = 300;

/** The messages that the messenger shows as notifications. An answer goes out through the notification too. */
export class CleanAndroidZaloSource implements RideSource {
  readonly id = 'layer-a-clean-android-nls';
  readonly kind = 'clean-android-nls';
  readonly capabilities = {
    canReceiveText: true,
    canReceiveVoiceAudio: false,
    canDirectReply: true,
    canQuoteReply: false,
    supportsIos: false,
  };
  /**
   * Each registration is an object of its own, so a function registered twice is called twice, and
   * removing one registration leaves the other. A set of bare functions would merge them.
   */
  private readonly handlers = new Set<{handler: (message: RideSourceMessage) => void}>();
  /** By id, the one heard of last at the end. */
  private readonly discoveredGroups = new Map<string, RideSourceGroup>();
  /**
   * Null until the first accepted event. Stopping does not reset it.
   */
  private lastEventAtMs: number | null = null;
  /** There while the source runs. */
  private unsubscribe: (() => void) | undefined;

  constructor(private readonly adapter: RideListenerAdapter) {}

  /** Called again, it brings back a service that Android has ended. */
  async start(): Promise<void> {
    const {adapter} = this;
    // Both conditions are needed: a subscription alone does not show that the service still runs,
    // and a running service alone does not deliver events here.
    if (this.unsubscribe && adapter.getStatus().foregroundServiceRunning) return;
    // When the service refuses or throws, nothing is subscribed, and a first start leaves the
    // state at IDLE.
    if (!attempt(() => adapter.startForegroundService(), false)) return;
    // On a restart the existing listener stays. Adding another would hand each message over twice.
    this.unsubscribe ??= adapter.addListener(event => this.receive(event));
  }

  async stop(): Promise<void> {
    if (!this.unsubscribe) return;
    this.unsubscribe();
    // Cleared so that the state becomes IDLE and the next start subscribes anew.
    this.unsubscribe = undefined;
    attempt(() => this.adapter.stopForegroundService(), false);
  }

  getStatus(): RideSourceStatus {
    const {permissionGranted, listenerConnected, foregroundServiceRunning} = this.adapter.getStatus();
    // CONNECTED takes a bound listener and a running service. With a subscription but only one of
    // the two, the state is CONNECTING.
    const isConnected = listenerConnected && foregroundServiceRunning;
    return {
      kind: this.kind,
      state: !this.unsubscribe ? 'IDLE' : isConnected ? 'CONNECTED' : 'CONNECTING',
      enabled: true,
      lastEventAtMs: this.lastEventAtMs,
      reconnectCount: 0,
      ...(!permissionGranted && {errorMessage: 'Chưa cấp quyền đọc thông báo'}),
    };
  }

  onMessage(handler: (message: RideSourceMessage) => void): () => void {
    const registration = {handler};
    this.handlers.add(registration);
    return () => void this.handlers.delete(registration);
  }

  async listGroups(): Promise<RideSourceGroup[]> {
    return [...this.discoveredGroups.values()];
  }

  async sendReply({dedupeKey, replyText}: ReplyCommand): Promise<ReplyResult> {
    const startMs = monotonicNowMs();
    const detail = this.reply(dedupeKey, replyText);
    // Only an exact match counts: "FAILED:unknown_notification" and an unfamiliar answer both
    // become FAILED, while the detail keeps the module's own words.
    const outcome = OUTCOMES.find(known => known === detail) ?? 'FAILED';
    return {outcome, latencyMs: msSince(startMs, 3), detail};
  }

  private reply(dedupeKey: string, text: string): string {
    try {
      return this.adapter.sendReply(dedupeKey, text);
    } catch (error) {
      // A throwing module becomes a failed reply, so the caller gets a result with its latency
      // instead of a rejected promise.
      return `FAILED:${errorMessage(error)}`;
    }
  }

  private receive(event: RideNotificationEvent): void {
    // Checked before anything is stored, so a foreign package touches neither the time of the last
    // event nor the groups.
    if (!isAcceptedNotificationPackage(event.packageName, false)) return;
    this.lastEventAtMs = event.receivedAtMs;
    this.rememberGroup(event);
    const message = this.toMessage(event);
    for (const {handler} of this.handlers) handler(message);
  }

  private rememberGroup({groupId, groupName}: RideNotificationEvent): void {
    // A notification without a group name must not wipe out a name already learned. The message
    // itself still carries the empty name.
    const name = groupName || (this.discoveredGroups.get(groupId)?.groupName ?? '');
    setNewest(this.discoveredGroups, groupId, {groupId, groupName: name, enabled: true, sourceKind: this.kind});
    pruneMap(this.discoveredGroups, MAX_DISCOVERED_GROUPS);
  }

  /**
   * The dedupeKey serves as the message id too, and replies go out by that key. The sender's id is
   * made from the lowercased name: "Anh Đức" gives "zalo_sender_anh đức".
   */
  private toMessage(event: RideNotificationEvent): RideSourceMessage {
    const {dedupeKey, groupId, groupName, senderName, text, receivedAtMs, postTimeMs, canDirectReply} = event;
    return {
      id: dedupeKey,
      dedupeKey,
      sourceKind: this.kind,
      groupId,
      groupName,
      senderId: `zalo_sender_${senderName.toLowerCase()}`,
      senderName,
      text,
      receivedAtMs,
      sentAtMs: postTimeMs,
      canDirectReply,
      hasVoiceAudio: false,
    };
  }
}

const OUTCOMES = ['DIRECT_REPLY_SENT', 'FALLBACK_OPENED_CHAT_AND_COPIED'] as const;

export const isAcceptedNotificationPackage = (packageName: string, allowDebugPackages: boolean): boolean =>
  packageName === ZALO_PACKAGE || (allowDebugPackages && packageName === DEBUG_TEST_PACKAGE);
