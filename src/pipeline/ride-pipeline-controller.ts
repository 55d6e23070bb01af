import {pruneMap, setNewest} from '../base/newest-last';
import {pick} from '../base/pick';
import type {FilterMatch} from '../core/filters/judge-offer';
import {MessageDeduplicator} from '../core/filters/message-deduplicator';
import type {CorridorTripEvaluation} from '../core/geo/corridor-trip';
import type {ReplyResult, RideSource, RideSourceMessage} from '../core/ride-source';
import type {MatchedCard} from '../ride/ride-card';
import {buildFilterVerdicts, explainNoMatch} from './audit';
import {judgeOnCorridor} from './corridor-check';
import {firstClosedGate, type MessageRun, openRun} from './group-gates';
import {applyGroupOverrides, type MatchedRide} from './group-overrides';
import {buildMatchedCard} from './matched-card';
import {
  type AuditEntry,
  type FilterVerdict,
  type HandleMessageOptions,
  isMatchedCardReconcileOutcome,
  type RidePipelineHooks,
} from './pipeline-hooks';
import {buildRideActionFingerprint} from './pipeline-rules';
import {mayBeSpoken, speak} from './ride-announcer';
import {type EvaluatedRun, evaluateRide} from './ride-evaluation';
import {SourceAnswers} from './source-answers';

/** The one road of all messages, whatever they came through. */
export class RidePipelineController {
  static readonly SPOKEN_FINGERPRINT_TTL_MS = 15_000;
  static readonly MAX_SPOKEN_FINGERPRINTS = 256;

  private readonly dedupe = new MessageDeduplicator({maxKeys: 1000, contentWindowMs: 60_000});
  private readonly answers: SourceAnswers;
  /** Until when each ride is not spoken again, by ride key; the oldest first. */
  private readonly recentSpokenFingerprints = new Map<string, number>();
  private unsubscribe: (() => void) | undefined;

  constructor(
    private readonly source: Pick<RideSource, 'onMessage' | 'start' | 'stop' | 'sendReply'>,
    private readonly hooks: RidePipelineHooks,
  ) {
    this.answers = new SourceAnswers(source, hooks);
  }

  async start(): Promise<void> {
    this.answers.restart(false);
    this.unsubscribe?.();
    this.unsubscribe = this.source.onMessage(message => {
      this.handleMessage(message).catch(() => {}); // The next one is not to suffer for it.
    });
    await this.source.start();
  }

  /** Messages that are handed in from now on are still shown and spoken, and answered where that needs no wait. */
  async stop(): Promise<void> {
    this.answers.restart(true);
    this.recentSpokenFingerprints.clear();
    this.unsubscribe?.();
    this.unsubscribe = undefined;
    await this.source.stop();
  }

  /**
   * Gives the card of the message's best ride, or null. Waits only for the server's word on a detour and for the answer
   * to the group: any other message is done when this returns.
   */
  async handleMessage(received: RideSourceMessage, options: HandleMessageOptions = {}): Promise<MatchedCard | null> {
    const {hooks} = this;
    const run = openRun(hooks, received, options);
    const closed = firstClosedGate(run);
    // Last: messages that a gate stopped are not remembered.
    const isKnown = !closed && this.dedupe.isDuplicate(received);
    const isRepeat = isKnown && !options.filters && !hooks.isOfferedAnew?.(received);
    if (closed || isRepeat) {
      hooks.onMessageEvaluated?.(describe(run, closed ?? REPEAT));
      if (isRepeat) hooks.followPost?.(received, options);
      return null;
    }

    const evaluated = evaluateRide(run);
    const judging = judgeOnCorridor(evaluated);
    let judged = judging.next();
    while (!judged.done) judged = judging.next(await judged.value);

    const {match, verdict, reasonVi} = judged.value;
    if (!match) {
      hooks.metrics?.recordB2Evaluation(false);
      hooks.onMessageEvaluated?.(describe(run, explainNoMatch(evaluated, reasonVi), buildFilterVerdicts(evaluated)));
      hooks.followPost?.(received, options);
      return null;
    }

    return this.offer(evaluated, match, verdict);
  }

  /** The other rides of a list that has a card already, as far as the driver still wants them. */
  readOtherRides(
    {message, match}: Pick<MatchedCard, 'message' | 'match'>,
    segmentIndexes: readonly number[],
  ): FilterMatch[] {
    const run = evaluateRide(openRun(this.hooks, message));
    const keptMatches = run.keptMatches.filter(({segmentIndex}) => segmentIndexes.includes(segmentIndex));
    return applyGroupOverrides({...run, keptMatches}, match, undefined).alternateMatches;
  }

  manualAccept(ride: {message: RideSourceMessage; match: FilterMatch}): Promise<ReplyResult> {
    return this.answers.send(ride);
  }

  buildRideActionFingerprint(...ride: Parameters<typeof buildRideActionFingerprint>): string {
    return buildRideActionFingerprint(...ride);
  }

  hasRecentSpokenFingerprint(rideKey: string, nowMs: number): boolean {
    return nowMs < (this.recentSpokenFingerprints.get(rideKey) ?? 0);
  }

  recordSpokenFingerprint(rideKey: string, nowMs: number): void {
    const {SPOKEN_FINGERPRINT_TTL_MS, MAX_SPOKEN_FINGERPRINTS} = RidePipelineController;
    setNewest(this.recentSpokenFingerprints, rideKey, nowMs + SPOKEN_FINGERPRINT_TTL_MS);
    pruneMap(this.recentSpokenFingerprints, MAX_SPOKEN_FINGERPRINTS);
  }

  /** Tells the driver of a ride, answers it for him, and gives him the card, whatever fails on the way. */
  private async offer(
    run: EvaluatedRun,
    best: FilterMatch,
    verdict: CorridorTripEvaluation | undefined,
  ): Promise<MatchedCard> {
    const {hooks, answers} = this;
    const {match, alternateMatches, senderBlocked} = applyGroupOverrides(run, best, verdict);
    const rideKey = buildRideActionFingerprint(match.segment, match, run.message.text);
    const ride: MatchedRide = {match, alternateMatches, senderBlocked, verdict, rideKey, ...run};
    let spokenText: string | null = null;
    let reply: ReplyResult | null = null;
    let card: MatchedCard;
    try {
      hooks.metrics?.recordB2Evaluation(true);
      hooks.onMessageEvaluated?.(describe(run, explainMatch(ride), buildFilterVerdicts(run)));
      if (mayBeSpoken(ride) && !this.hasRecentSpokenFingerprint(rideKey, run.nowMs)) {
        this.recordSpokenFingerprint(rideKey, run.nowMs);
        spokenText = speak(ride);
      }
      if (answers.claim(ride)) reply = await answers.answer(ride);
    } finally {
      const found = buildMatchedCard(ride, spokenText, reply);
      const reconcileOutcome = hooks.onMatchedCard(found);
      card = isMatchedCardReconcileOutcome(reconcileOutcome) ? {...found, reconcileOutcome} : found;
    }
    return card;
  }
}

type Finding = Pick<AuditEntry, 'outcome' | 'summaryVi' | 'matchedFilterName'>;

const REPEAT: Finding = {outcome: 'DEDUPED', summaryVi: 'Tin trùng lặp vừa được xử lý gần đây.'};

const describe = ({received, nowMs}: MessageRun, found: Finding, filterVerdicts: FilterVerdict[] = []): AuditEntry => ({
  id: received.id || `audit_${nowMs}`,
  timestampMs: nowMs,
  ...pick(received, ['groupId', 'groupName', 'senderId', 'senderName']),
  rawText: received.text,
  ...pick(found, ['outcome', 'summaryVi', 'matchedFilterName']),
  filterVerdicts,
});

function explainMatch({match: {filterName}, senderBlocked}: MatchedRide): Finding {
  const summaryVi = `Khớp tuyến "${filterName}"${senderBlocked ? ' nhưng người gửi đang bị chặn' : ''}.`;
  return {outcome: senderBlocked ? 'BLOCKED_SENDER' : 'MATCHED', summaryVi, matchedFilterName: filterName};
}
