import {positive} from '../base/guards';
import {createWaits} from '../base/waits';
import {replyWith} from '../core/filters/evaluate-message';
import type {FilterMatch} from '../core/filters/judge-offer';
import type {ReplyResult, RideSource, RideSourceMessage} from '../core/ride-source';
import {isReplySent} from '../ride/ride-state';
import {findGroupDelayMs, type MatchedRide} from './group-overrides';
import {mayAnswer} from './may-answer';
import type {RidePipelineHooks} from './pipeline-hooks';

/** Answers rides for the driver through what brought them, a notification or the app's own server, each once. */
export class SourceAnswers {
  private readonly waits = createWaits();
  /** The rides that are being answered, by ride key. */
  private readonly inFlight = new Map<string, MatchedRide>();
  private isStopped = false;

  constructor(
    private readonly source: Pick<RideSource, 'sendReply'>,
    private readonly hooks: RidePipelineHooks,
  ) {}

  /** True when the driver wants the ride answered: until that is done, nobody else may answer it or use up his quota. */
  claim(ride: MatchedRide): boolean {
    const {hooks, inFlight} = this;
    const {filterId} = ride.match;
    if (isLeftToApp(ride) || !mayAnswer(ride) || inFlight.has(ride.rideKey)) return false;
    // Where nobody sets places of its quota aside, a filter that has one answers one ride at a time.
    const isLimited = hooks.canAutoAcceptFilter ?? ride.filters.find(({id}) => id === filterId)?.autoAcceptMaxCount;
    const isBusy = isLimited && [...inFlight.values()].some(({match}) => match.filterId === filterId);
    const isGranted = hooks.tryReserveAutoAcceptSlot?.(filterId) ?? !isBusy;
    if (isGranted) inFlight.set(ride.rideKey, ride);
    return isGranted;
  }

  /** Answers a claimed ride, if the driver still wants it after the delay. */
  async answer(ride: MatchedRide): Promise<ReplyResult | null> {
    const {hooks, inFlight, waits} = this;
    let reply: ReplyResult | null = null;
    try {
      const delayMs = computeDelayMs(ride);
      // Also when the direct connection has come up meanwhile: that finds the offer in its history, and answers none.
      const isDue =
        delayMs === 0 || (!this.isStopped && (await waits.wait([ride.rideKey], delayMs)) && mayAnswer(ride));
      if (isDue) reply = await this.send(ride);
      return reply;
    } finally {
      inFlight.delete(ride.rideKey);
      if (isReplySent(reply)) hooks.onAutoAcceptSuccess?.(ride.match.filterId);
      else hooks.releaseAutoAcceptSlot?.(ride.match.filterId);
    }
  }

  /** Asks nothing: the driver may have decided himself. The rides of the app's own server are taken without a word. */
  async send({message, match}: {message: RideSourceMessage; match: FilterMatch}): Promise<ReplyResult> {
    const {id, sourceKind, sentAtMs} = message;
    const reply: ReplyResult =
      sourceKind === 'internal-dispatch'
        ? {outcome: 'DIRECT_REPLY_SENT', latencyMs: 1, detail: 'INTERNAL_DISPATCH_ACK'}
        : await this.source.sendReply(replyWith(match.replyText, message));
    this.hooks.metrics?.recordB1b(id, sourceKind, sentAtMs, Date.now());
    return reply;
  }

  /** No answer that waits goes out after a stop or a new start. */
  restart(isStopped: boolean): void {
    this.isStopped = isStopped;
    this.waits.callOffAll();
  }
}

/** Whether the app answers the ride itself: what came through its own connection, and some others. */
const isLeftToApp = ({hooks, message, options}: MatchedRide) =>
  message.sourceKind === 'zalo-web' ||
  (message.sourceKind === 'clean-android-nls' && hooks.isZaloDirectConnected?.() === true) ||
  options.skipDefaultAutoReply === true;

/** The driver's own delay varies, as a person's does. */
function computeDelayMs(ride: MatchedRide): number {
  const {hooks, message} = ride;
  if (message.sourceKind === 'internal-dispatch') return 0;
  const ownMs = Math.round((positive(hooks.getAutoAcceptDelayMs?.()) ?? 0) * (0.75 + 0.5 * Math.random()));
  return Math.max(findGroupDelayMs(ride) ?? 0, ownMs);
}
