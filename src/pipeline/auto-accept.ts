import {finite, positive} from '../base/guards';
import {createWaits} from '../base/waits';
import {hasScheduleConflict} from '../core/filters/conditions';
import {replyWith} from '../core/filters/evaluate-message';
import type {FilterMatch} from '../core/filters/judge-offer';
import type {ReplyResult, RideSource, RideSourceMessage} from '../core/ride-source';
import {findActiveCorridor, LIVE_CORRIDOR_ID} from './corridor-check';
import {type DirectCopies, isLeftToDirect} from './direct-copies';
import {isUnwatched} from './group-gates';
import {findGroupRule, isGroupNamedIn} from './group-lookups';
import {isPosterBlocked, type MatchedRide, mayAutoAccept} from './group-overrides';
import type {MatchedCard, RidePipelineHooks} from './pipeline-hooks';
import {isReplySent} from './ride-state';

/** Answers rides in their groups for the driver, each once. */
export class AutoAcceptance {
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
    if (!MAY_BE_ANSWERED.every(holds => holds(ride))) return false;
    if (inFlight.has(ride.rideKey)) return false;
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
      const isDue = delayMs === 0 || (await this.waits.wait([ride.rideKey], delayMs));
      const mayHaveChanged = delayMs > 0 || ride.hasWaited;
      if (isDue && (!mayHaveChanged || STILL_WANTED.every(holds => holds(ride)))) {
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

type Condition = (ride: MatchedRide) => boolean;

/** Asked at first and, with the answers of that moment, again after every wait. */
const ALWAYS: readonly Condition[] = [
  ride => !isPosterBlocked(ride),
  ({hooks}) => !hooks.shouldSuppressAutoActions?.(),
  isFree,
  ({hooks, match}) =>
    hooks.tryReserveAutoAcceptSlot !== undefined || hooks.canAutoAcceptFilter?.(match.filterId) !== false,
];

const MAY_BE_ANSWERED: readonly Condition[] = [
  ({match}) => match.autoAccept,
  ({options}) => !options.skipDefaultAutoReply,
  ({message}) => message.sourceKind !== 'zalo-web', // The app answers these itself.
  ...ALWAYS,
];

const STILL_WANTED: readonly Condition[] = [
  ride => ride.isCurrent(),
  isStillWanted,
  // Also when the direct connection has come up meanwhile: it brings the offer out of its history, which answers none.
  ...ALWAYS,
];

/** The driver neither has the ride nor another one at its hour. */
export function isFree({hooks, match: {segment}, message}: Pick<MatchedRide, 'hooks' | 'match' | 'message'>): boolean {
  const {departureMinute, departureEndMinute} = segment;
  return (
    !hooks.isAlreadyAcceptedRide?.(segment, message.text, message.groupId) &&
    !hasScheduleConflict(departureMinute, hooks.getBookedSlots?.(), Date.now(), departureEndMinute)
  );
}

/** The group still counts, and what found the ride, a filter or the road, is there and still lets it be answered. */
export function isStillWanted(ride: Pick<MatchedRide, 'hooks' | 'match' | 'message'>): boolean {
  const {hooks, match, message} = ride;
  if (isUnwatched(hooks, message) || isGroupNamedIn(hooks.getBlockedGroupNames?.(), message)) return false;
  if (findGroupRule(hooks, message)?.mode === 'MUTED') return false;
  const isOfRoad = match.filterId === LIVE_CORRIDOR_ID;
  const finder = isOfRoad ? findActiveCorridor(hooks) : hooks.getFilters().find(({id}) => id === match.filterId);
  return finder !== undefined && mayAutoAccept(finder.autoAccept === true, ride);
}

/** Only one ride at a time is answered for a filter whose quota nobody sets aside. */
const isLimited = ({hooks, filters, match}: MatchedRide) =>
  hooks.canAutoAcceptFilter !== undefined ||
  positive(filters.find(({id}) => id === match.filterId)?.autoAcceptMaxCount) !== undefined;

/** The driver's own delay varies, as a person's does. */
function computeDelayMs({hooks, message}: MatchedRide): number {
  if (message.sourceKind === 'internal-dispatch') return 0;
  const ownMs = Math.round((positive(hooks.getAutoAcceptDelayMs?.()) ?? 0) * (0.75 + 0.5 * Math.random()));
  return Math.max(findGroupDelayMs(hooks, message) ?? 0, ownMs);
}

/** How long an automatic answer waits by the rule of its group; undefined: the rule says nothing of it. */
export function findGroupDelayMs(hooks: RidePipelineHooks, message: RideSourceMessage): number | undefined {
  const {replyMethod, replyDelaySec} = findGroupRule(hooks, message) ?? {};
  return replyMethod === 'delayed' ? Math.max(10_000, Math.round((finite(replyDelaySec) ?? 60) * 1000)) : undefined;
}
