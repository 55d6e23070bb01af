/*
 * Keeps the last known status of the phone's listening service and switches the pipeline on and
 * off. News arrives by the adapter's listener, by a direct read or by timers after a switch, and
 * each way ends in the same comparison, which replaces the snapshot and tells the listeners if
 * something differs. The result of a switch rests on what the phone says afterwards, not on the
 * pipeline having finished.
 */
import type {RideListenerAdapter} from './ride-listener';
import type {RideListenerStatus} from './ride-listener-module';

export interface MonitoringSnapshot {
  status: RideListenerStatus;
  fgsRunning: boolean;
  /** The groups are watched exactly while the service runs. */
  isMonitoring: boolean;
}

export interface MonitoringToggleResult {
  state: MonitoringSnapshot;
  /** What was asked for. */
  turningOn: boolean;
  /**
   * True only if the phone's status already agrees with the wish. It may be false without an
   * error, when the service is slow to start.
   */
  ok: boolean;
  /** Whatever the pipeline threw. */
  error?: unknown;
}

/** Knows whether the driver's groups are watched, and switches that on and off. */
export class MonitoringStatusController {
  private snapshot: MonitoringSnapshot;
  /**
   * Each listener is wrapped in an object of its own, so that a function subscribed twice is
   * called twice and removed one at a time.
   */
  private readonly listeners = new Set<{listener: (snapshot: MonitoringSnapshot) => void}>();
  private unsubscribeNative: (() => void) | undefined;
  /**
   * Set while a tap's switch is under way; further taps wait for the same promise.
   */
  private inFlightToggle: Promise<SwitchResult> | undefined;
  private readonly pendingTimers = new Set<ReturnType<typeof setTimeout>>();

  constructor(
    private readonly adapter: Pick<RideListenerAdapter, 'getStatus' | 'addStatusListener'>,
    private readonly pipeline: {start(): Promise<void>; stop(): Promise<void>},
  ) {
    this.snapshot = toSnapshot(adapter.getStatus());
  }

  getSnapshot(): MonitoringSnapshot {
    return this.snapshot;
  }

  /** Gives the listener's remover. */
  subscribe(listener: (snapshot: MonitoringSnapshot) => void): () => void {
    const registration = {listener};
    this.listeners.add(registration);
    // The first subscriber attaches the controller to the phone, later ones share that.
    this.unsubscribeNative ??= this.adapter.addStatusListener(status => this.apply(status));
    // Catches up on what changed while nobody listened. The new listener is already registered, so
    // it hears of the difference at once.
    this.refresh();
    return () => {
      // Deleting succeeds once per registration, so a remover called again does nothing.
      if (this.listeners.delete(registration) && this.listeners.size === 0) this.dispose();
    };
  }

  refresh(): MonitoringSnapshot {
    this.apply(this.adapter.getStatus());
    return this.snapshot;
  }

  /** Two quick taps switch once. */
  async toggleWithResult(): Promise<MonitoringToggleResult> {
    // Goes by the last snapshot and does not ask the phone first.
    const turningOn = !this.snapshot.fgsRunning;
    const running = this.inFlightToggle;
    this.inFlightToggle ??= this.switchPipeline(turningOn).finally(() => {
      // Cleared after failure too, or every later tap would get the old result.
      this.inFlightToggle = undefined;
    });
    const {state, failure} = await this.inFlightToggle;
    const hasSwitched = state.fgsRunning === turningOn;
    // Only the call that began the switch passes on what the pipeline threw.
    if (running || !failure) return {state, turningOn, ok: hasSwitched};
    return {state, turningOn, ok: false, ...failure};
  }

  async toggle(): Promise<MonitoringSnapshot> {
    return (await this.toggleWithResult()).state;
  }

  async ensureStarted(): Promise<MonitoringSnapshot> {
    // Reads the phone first, since the service may have started without a report.
    if (this.refresh().fgsRunning) return this.snapshot;
    return (await this.switchPipeline(true)).state;
  }

  /**
   * Listeners stay registered. As the adapter's remover is forgotten, the next subscription
   * attaches again.
   */
  dispose(): void {
    this.unsubscribeNative?.();
    this.unsubscribeNative = undefined;
    for (const timer of this.pendingTimers) clearTimeout(timer);
    this.pendingTimers.clear();
  }

  /**
   * An error of the pipeline becomes part of the result instead of a rejection. It is wrapped in
   * an object, so that even a thrown undefined counts as a failure.
   */
  private async switchPipeline(on: boolean): Promise<SwitchResult> {
    let failure: SwitchResult['failure'];
    try {
      await (on ? this.pipeline.start() : this.pipeline.stop());
    } catch (error) {
      failure = {error};
    }
    const state = this.refresh();
    this.confirmSoon();
    return {state, failure};
  }

  /** Android starts and ends a service in its own time, and may not say when. */
  private confirmSoon(): void {
    // A service that runs after 150 ms is missed at 60 and found at 200; the look at 500 then
    // finds nothing new and tells nobody.
    for (const delayMs of [60, 200, 500]) {
      const timer = setTimeout(() => {
        this.pendingTimers.delete(timer);
        this.refresh();
      }, delayMs);
      this.pendingTimers.add(timer);
    }
  }

  private apply(status: RideListenerStatus): void {
    // Compares field by field, since a fresh read may be a new object with the same content.
    // Without this the listeners would be called at every look.
    if (COMPARED.every(field => status[field] === this.snapshot.status[field])) return;
    // Replaced before the listeners are called, so one that asks for the snapshot gets the new
    // one.
    this.snapshot = toSnapshot(status);
    for (const {listener} of this.listeners) listener(this.snapshot);
  }
}

interface SwitchResult {
  state: MonitoringSnapshot;
  failure: {error: unknown} | undefined;
}

const toSnapshot = (status: RideListenerStatus): MonitoringSnapshot => ({
  status,
  fgsRunning: status.foregroundServiceRunning,
  isMonitoring: status.foregroundServiceRunning,
});

/**
 * A change in a field that is not listed here goes unnoticed, and the snapshot keeps its old value
 * until a listed one changes.
 */
const COMPARED = [
  'foregroundServiceRunning',
  'listenerConnected',
  'permissionGranted',
  'batteryOptimizationIgnored',
  'oemFamily',
  'droppedEvents',
] as const;
