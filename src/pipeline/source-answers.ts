import {positive} from '../base/guards';
import {createWaits} from '../base/waits';
import {replyWith} from '../core/filters/evaluate-message';
import type {FilterMatch} from '../core/filters/judge-offer';
import type {ReplyResult, RideSource, RideSourceMessage} from '../core/ride-source';
import {type DirectCopies, isLeftToDirect} from './direct-copies';
import {findGroupDelayMs, type MatchedRide} from './group-overrides';
import {mayAnswer} from './may-answer';
import type {MatchedCard, RidePipelineHooks} from './pipeline-hooks';
import {isReplySent} from './ride-state';

/** Answers rides for the driver through what brought them, a notification or the app's own server, each once. */
export class SourceAnswers {
  private readonly waits = createWaits();
  /** The rides that are being answered, by ride key. */
  private readonly inFlight = new Map<string, MatchedRide>();

  constructor(
    private readonly source: Pick<RideSource, 'sendReply'>,
    private readonly hooks: RidePipelineHooks,
    private readonly directCopies: DirectCopies,
  ) {}

  /** True when the driver wants the ride answered: until that is done, nobody else may answer it or use up his quota. */
  claim(ride: MatchedRide): boolean {
    const {hooks, inFlight} = this;
    const {filterId} = ride.match;
    if (isLeftToDirect(ride)) {
      this.directCopies.expect(ride); // Also where the driver answers by hand: only that one can be quoted.
      return false;
    }
    const isOutdated = ride.hasWaited && !ride.isCurrent();
    if (isLeftToApp(ride) || isOutdated || !mayAnswer(ride) || inFlight.has(ride.rideKey)) return false;
    const isGranted = hooks.tryReserveAutoAcceptSlot
      ? hooks.tryReserveAutoAcceptSlot(filterId)
      : !isLimited(ride) || ![...inFlight.values()].some(({match}) => match.filterId === filterId);
    if (isGranted) inFlight.set(ride.rideKey, ride);
    return isGranted;
  }

  /** Answers a claimed ride and hands it over, whatever became of the answer. */
  async answer(ride: MatchedRide, handOver: HandOver): Promise<MatchedCard> {
    let reply: ReplyResult | null = null;
    try {
      const delayMs = computeDelayMs(ride);
      // Also when the direct connection has come up meanwhile: that finds the offer in its history, and answers none.
      const isDue =
        delayMs === 0 || ((await this.waits.wait([ride.rideKey], delayMs)) && ride.isCurrent() && mayAnswer(ride));
      if (isDue) {
        const sent = this.send(ride);
        reply = 'outcome' in sent ? sent : await sent;
        if (isReplySent(reply)) this.hooks.onAutoAcceptSuccess?.(ride.match.filterId);
        this.recordReply(ride.message);
      }
    } catch (error) {
      this.finish(ride, reply, handOver);
      throw error;
    }
    return this.finish(ride, reply, handOver);
  }

  /** The driver has decided himself: nothing is asked. */
  async acceptByHand(ride: {message: RideSourceMessage; match: FilterMatch}): Promise<ReplyResult> {
    const reply = await this.send(ride);
    this.recordReply(ride.message);
    return reply;
  }

  callOffAll(): void {
    this.waits.callOffAll();
  }

  /** Others learn from the card that the ride is taken: only then may they have a try. */
  private finish(ride: MatchedRide, reply: ReplyResult | null, handOver: HandOver): MatchedCard {
    const {hooks} = this;
    try {
      return handOver(reply);
    } finally {
      this.inFlight.delete(ride.rideKey);
      if (hooks.tryReserveAutoAcceptSlot && !isReplySent(reply)) hooks.releaseAutoAcceptSlot?.(ride.match.filterId);
    }
  }

  /** The rides of the app's own server are taken without a word. */
  private send({message, match}: {message: RideSourceMessage; match: FilterMatch}): ReplyResult | Promise<ReplyResult> {
    return message.sourceKind === 'internal-dispatch'
      ? {outcome: 'DIRECT_REPLY_SENT', latencyMs: 1, detail: 'INTERNAL_DISPATCH_ACK'}
      : this.source.sendReply(replyWith(match.replyText, message));
  }

  private recordReply({id, sourceKind, sentAtMs}: RideSourceMessage): void {
    this.hooks.metrics?.recordB1b(id, sourceKind, sentAtMs, Date.now());
  }
}

type HandOver = (reply: ReplyResult | null) => MatchedCard;

/** Whether the app answers the ride itself: what came through its own connection, and some others. */
const isLeftToApp = ({message, options}: MatchedRide) =>
  message.sourceKind === 'zalo-web' || options.skipDefaultAutoReply === true;

/** Only one ride at a time is answered for a filter whose quota nobody sets aside. */
const isLimited = ({hooks, filters, match}: MatchedRide) =>
  hooks.canAutoAcceptFilter !== undefined ||
  positive(filters.find(({id}) => id === match.filterId)?.autoAcceptMaxCount) !== undefined;

/** The driver's own delay varies, as a person's does. */
function computeDelayMs(ride: MatchedRide): number {
  const {hooks, message} = ride;
  if (message.sourceKind === 'internal-dispatch') return 0;
  const ownMs = Math.round((positive(hooks.getAutoAcceptDelayMs?.()) ?? 0) * (0.75 + 0.5 * Math.random()));
  return Math.max(findGroupDelayMs(ride) ?? 0, ownMs);
}
