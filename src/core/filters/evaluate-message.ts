import {finite, listOf, rawText} from '../../base/guards';
import {remember} from '../../base/remember';
import {getDefaultLocationDictionary} from '../places/location-dictionary';
import type {ReplyCommand, RideSourceMessage} from '../ride-source';
import {readPosted} from '../text/read-offers';
import type {TripSegment} from '../text/trip-segment';
import {groupMatcher, keywordFinder, readTimeWindows, senderMatcher} from './conditions';
import {
  evaluateSegmentAgainstFilter,
  type FilterEvaluationContext,
  type FilterMatch,
  type MessageContext,
  type SoundFilter,
  suitsDriver,
} from './judge-offer';
import type {RouteFilter} from './route-filter';

export type {FilterEvaluationContext, FilterMatch, ReplyCommand};

export interface TripEvaluationResult {
  message: RideSourceMessage;
  /** The offers of the message, in its order. */
  segments: TripSegment[];
  /** The best first. */
  matches: FilterMatch[];
  /** Offer by offer, for each in the order of the filters. */
  rejections: FilterMatch[];
  bestMatch: FilterMatch | null;
  /** Only when the best match may be accepted without asking the driver. */
  replyCommand: ReplyCommand | null;
}

/** Judges each offer of a message by each of the filters, switched off or not. */
export function processIncomingTripMessage(
  message: RideSourceMessage,
  filters: readonly RouteFilter[],
  context: FilterEvaluationContext = {},
): TripEvaluationResult {
  const soundFilters = filters.map(readFilter);
  const shared = readMessage(message, soundFilters, context);
  const segments = readPosted(message, shared.dict);
  const verdicts = segments.flatMap((segment, index) =>
    soundFilters.map(filter => evaluateSegmentAgainstFilter(segment, index, filter, shared)),
  );
  const matches = verdicts.filter(({matched}) => matched).sort(byRank);
  const bestMatch = matches[0] ?? null;
  return {
    message,
    segments,
    matches,
    rejections: verdicts.filter(({matched}) => !matched),
    bestMatch,
    replyCommand: bestMatch?.autoAccept ? replyWith(bestMatch.replyText, message) : null,
  };
}

const readFilter = remember(
  new WeakMap<RouteFilter, SoundFilter>(),
  (filter): SoundFilter => ({
    ...filter,
    findRejectKeyword: keywordFinder(filter.rejectKeywords),
    timeWindows: readTimeWindows(filter.timeWindows),
    allowedVehicleSeats: listOf(finite)(filter.allowedVehicleSeats),
    maxVehicleSeats: filter.maxVehicleSeats ?? 0,
    wildcardPattern: rawText()(filter.wildcardPattern) ?? '',
    replyTemplate: rawText()(filter.replyTemplate) ?? '',
  }),
);

/** Whether a filter wants an offer of the message, which was read before. */
export function isWanted(
  {segment, segmentIndex}: Pick<FilterMatch, 'segment' | 'segmentIndex'>,
  filter: RouteFilter,
  message: RideSourceMessage,
  context: FilterEvaluationContext,
): boolean {
  const sound = readFilter(filter);
  return evaluateSegmentAgainstFilter(segment, segmentIndex, sound, readMessage(message, [sound], context)).matched;
}

/** Tells of an offer of the message whether the driver and his car can take it, wherever it leads. */
export function driverMatcher(message: RideSourceMessage, context: FilterEvaluationContext) {
  const shared = readMessage(message, [OPEN_FILTER], context);
  return (offer: TripSegment): boolean => suitsDriver(offer, OPEN_FILTER, shared);
}

/** Any ride will do. */
const OPEN_FILTER = readFilter({id: '', name: '', mode: 'visual', originIds: [], destIds: [], replyTemplate: ''});

function readMessage(
  message: RideSourceMessage,
  filters: readonly SoundFilter[],
  context: FilterEvaluationContext,
): MessageContext {
  const isSenderIn = senderMatcher(message);
  const isGroupIn = groupMatcher(message);
  const isBlocked = isSenderIn(context.globalBlockedSenderIds, context.globalBlockedSenderNames);
  const blocks = ({blockedSenderIds, blockedSenderNames}: RouteFilter) =>
    isSenderIn(blockedSenderIds, blockedSenderNames);
  const leavesOut = ({enabledGroupIds: groups}: RouteFilter) =>
    Array.isArray(groups) && groups.length > 0 && !isGroupIn(groups);
  return {
    message,
    blockedBy: new Set(isBlocked ? filters : filters.filter(blocks)),
    leftOutBy: new Set(filters.filter(leavesOut)),
    isPreferredGroup: isGroupIn(context.preferredGroupIds),
    findRejectKeyword: keywordFinder(context.globalRejectKeywords),
    allowedVehicleSeats: [],
    maxVehicleSeats: 0,
    dict: getDefaultLocationDictionary(),
    nowMs: Date.now(),
    ...context, // Last: engines are slow to add fields to a copy.
  };
}

const byRank = (a: FilterMatch, b: FilterMatch) =>
  b.score - a.score || Number(b.autoAccept) - Number(a.autoAccept) || a.segmentIndex - b.segmentIndex;

export const replyWith = (
  replyText: string,
  {id, dedupeKey, groupId, quoteMsgId}: RideSourceMessage,
): ReplyCommand => ({
  messageId: id,
  dedupeKey,
  groupId,
  replyText,
  ...(quoteMsgId !== undefined && {quoteMsgId}),
});
