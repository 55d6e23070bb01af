import {finite} from '../base/guards';
import {pick} from '../base/pick';
import {isSenderBlocked} from '../core/filters/conditions';
import type {FilterMatch} from '../core/filters/judge-offer';
import type {CorridorTripEvaluation} from '../core/geo/corridor-trip';
import {nameRideEnds} from '../ride/ride-ends';
import {knownTemplateId, renderSmartReply} from '../ride/smart-reply';
import {sayWhichRide} from '../ride/which-ride';
import {shouldHardBlockAutoAccept} from './corridor-check';
import {findGroupRule} from './group-gates';
import {hasAtAllMentionText} from './pipeline-rules';
import type {EvaluatedRun} from './ride-evaluation';

/** Gives the ride the answer that the driver wants in its group, and his consent to send it without asking. */
export function applyGroupOverrides(
  run: EvaluatedRun,
  match: FilterMatch,
  verdict: CorridorTripEvaluation | undefined,
): Pick<MatchedRide, 'match' | 'alternateMatches' | 'senderBlocked'> {
  const senderBlocked = run.options.senderBlocked === true || isPosterBlocked(run);
  const isDoubtful = senderBlocked || shouldHardBlockAutoAccept(verdict);
  const apply = (one: FilterMatch): FilterMatch => ({
    ...one,
    replyText: sayWhichRide(wordReply(one, run), one, run.segments),
    autoAccept: !isDoubtful && !one.isUnsure && mayAutoAccept(one.autoAccept, run),
  });
  const others = listOtherRides(run.keptMatches, match).slice(0, 3);
  return {match: apply(match), alternateMatches: others.map(apply), senderBlocked};
}

/** A ride for the driver. */
export interface MatchedRide extends EvaluatedRun {
  match: FilterMatch;
  /** Up to three other rides of the message. */
  alternateMatches: FilterMatch[];
  senderBlocked: boolean;
  /** What the road that the driver is on says to it. */
  verdict: CorridorTripEvaluation | undefined;
  /** The same for every post of the ride. */
  rideKey: string;
}

export const isPosterBlocked = ({hooks, message}: Pick<EvaluatedRun, 'hooks' | 'message'>): boolean =>
  hooks.isSenderBlocked?.(message.senderId, message.senderName) === true ||
  isSenderBlocked(message, hooks.getBlockedSenderIds());

/** What the driver has set for the group goes before what he has set for the filter or the road. */
export function mayAutoAccept(own: boolean, {hooks, message}: Pick<EvaluatedRun, 'hooks' | 'message'>): boolean {
  const rule = findGroupRule(hooks, message);
  const isWanted = hooks.getGroupAutoAccept?.(message.groupName, message.groupId) ?? rule?.autoAccept ?? own;
  return isWanted && (rule?.replyMethod !== 'after_all' || hasAtAllMentionText(message.text));
}

/** How long an automatic answer waits by the rule of its group; undefined: the rule says nothing of it. */
export function findGroupDelayMs({hooks, message}: Pick<EvaluatedRun, 'hooks' | 'message'>): number | undefined {
  const {replyMethod, replyDelaySec} = findGroupRule(hooks, message) ?? {};
  return replyMethod === 'delayed' ? Math.max(10_000, Math.round((finite(replyDelaySec) ?? 60) * 1000)) : undefined;
}

/** The best match of each ride but the given one: those of a ride stand together. */
const listOtherRides = (matches: readonly FilterMatch[], {segmentIndex: own}: FilterMatch) =>
  matches.filter(({segmentIndex}, i) => segmentIndex !== own && segmentIndex !== matches[i - 1]?.segmentIndex);

function wordReply(match: FilterMatch, {hooks, message, segments}: EvaluatedRun): string {
  const {groupName, groupId, senderName, text} = message;
  const rule = findGroupRule(hooks, message);
  const groupText =
    hooks.getGroupReplyTemplate?.(groupName, groupId) ?? rule?.replyTemplate ?? rule?.customReplyTemplate;
  const config = hooks.getGlobalReplyConfig?.();
  const {origin = null, dest = null} = nameRideEnds(match);
  return renderSmartReply({
    baseReplyText: config?.baseReplyText ?? match.replyText,
    globalTemplateId: knownTemplateId(config?.templateId, config?.customTemplates),
    customTemplates: config?.customTemplates,
    groupTemplateId: knownTemplateId(rule?.replyTemplateId, config?.customTemplates),
    groupLegacyTemplate: groupText,
    filterReplyTemplate: match.replyText,
    senderName,
    messageText: segments.length > 1 ? match.segment.rawSegment : text, // In a list each ride has its own number.
    routeCtx: {
      originName: origin,
      destName: dest,
      ...pick(match.segment, ['priceVnd', 'departureMinute', 'seatCount']),
    },
  });
}
