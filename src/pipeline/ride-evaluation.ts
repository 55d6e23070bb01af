import {positive} from '../base/guards';
import {minuteOfDay} from '../base/minute-of-day';
import {remember} from '../base/remember';
import {withoutUndefined} from '../base/without-undefined';
import {isWanted, processIncomingTripMessage} from '../core/filters/evaluate-message';
import {readTexts} from '../core/filters/filter-endpoints';
import type {FilterEvaluationContext, FilterMatch} from '../core/filters/judge-offer';
import type {RouteFilter} from '../core/filters/route-filter';
import {startOfDay} from '../core/pickup-time';
import {clustersOf} from '../core/places/clusters';
import type {RideSourceMessage} from '../core/ride-source';
import {readWords} from '../core/text/read-offers';
import {stripVietnameseDiacritics} from '../core/text/ride-text';
import {splitWords} from '../core/text/spelling/typed-accents';
import type {TripSegment} from '../core/text/trip-segment';
import {isGroupListed, isGroupNamedIn, keptByGroup} from '../store/group-lists';
import {findGroupRule, type MessageRun} from './group-gates';
import {detectDriverMention, resolveDriverSeatConstraints} from './pipeline-rules';

/** Judges the offers of a message by the driver's filters. */
export function evaluateRide(run: MessageRun) {
  const {hooks, received, groupId} = run;
  const isFound = !received.isMention && callsDriver(received.text, hooks.getDriverMentionAliases?.());
  /** With the group id and the mention by which it is judged. */
  const message: RideSourceMessage =
    isFound || groupId !== received.groupId
      ? {...received, groupId, isMention: isFound || received.isMention === true}
      : received;
  const wishes = readWishes(run, message);
  const {segments, matches, rejections} = processIncomingTripMessage(message, wishes.filters, wishes.context);
  const paid = matches.filter(({segment}) => paysAtLeast(wishes.floorVnd, segment));
  /** Those of the best ride first: of these, one whose filter may still answer for the driver. */
  const keptMatches = paid.length > 1 ? rankMatches(paid, run, message, wishes) : paid;
  // The copies last: engines are slow to add fields to one.
  return {message, segments, matches, rejections, keptMatches, ...wishes, ...run};
}

export type EvaluatedRun = ReturnType<typeof evaluateRide>;

/** The best ride first. Of the filters that want it, one that may answer for the driver comes before that which wants it most. */
function rankMatches(
  matches: readonly FilterMatch[],
  {hooks}: MessageRun,
  message: RideSourceMessage,
  {filters, context}: Wishes,
): FilterMatch[] {
  // Of a list that is posted again the driver is to hear what has been added.
  const offers = [...new Map(matches.map(match => [match.segmentIndex, match])).values()];
  const isOld = offers.length > 1 ? hooks.findOfferedBefore?.(message) : undefined;
  const old = new Set(isOld && offers.filter(isOld).map(({segmentIndex}) => segmentIndex));
  const isNews = ({segmentIndex}: FilterMatch) => (old.has(segmentIndex) ? 0 : 1);
  const isWantedThen = ({filterId, segmentIndex, segment: offer}: FilterMatch) => {
    const segment = withHour(offer);
    const wants = (filter: RouteFilter) =>
      filter.id === filterId && isWanted({segmentIndex, segment}, filter, message, context);
    return segment === offer || filters.some(wants);
  };
  const wanted = new Set(matches.filter(isWantedThen));
  const isOn = (match: FilterMatch) => (wanted.has(match) ? 1 : 0);
  const isAnswered = (match: FilterMatch) =>
    match.autoAccept && hooks.canAutoAcceptFilter?.(match.filterId) !== false ? isOn(match) : 0;
  const ranked = [...matches].sort((a, b) => isNews(b) - isNews(a) || isOn(b) - isOn(a)); // They come by their score.
  const rides = [...new Set(ranked.map(({segmentIndex}) => segmentIndex))];
  return rides.flatMap(ride =>
    ranked.filter(({segmentIndex}) => segmentIndex === ride).sort((a, b) => isAnswered(b) - isAnswered(a)),
  );
}

/**
 * The offer as it leaves: a customer without an hour waits already, and "tối nay" is an evening. Such a ride is shown at any hour,
 * and answered when the driver is free. The same offer for all filters: its places are read once.
 */
export const withHour = remember(new WeakMap<TripSegment, TripSegment>(), segment => {
  const {departureMinute, departurePart: part, departureDayMs} = segment;
  if (departureMinute !== null || (!part && departureDayMs !== undefined)) return segment;
  if (!part) return {...segment, isImmediate: true};
  const [from, to] = [minuteOfDay(part.fromMs), minuteOfDay(part.toMs)];
  return {...segment, departureMinute: from, departureEndMinute: to, departureDayMs: startOfDay(part.fromMs)};
});

/**
 * Whether a post calls the driver by one of his names. One of a single word is often another word, "mình", or a part of a
 * place, "Sơn Tây": it must stand by itself, as he has typed it.
 */
function callsDriver(text: string, names: readonly string[] = []): boolean {
  const words = names.map(splitWords).flatMap(name => (name.length === 1 ? name : []));
  const longNames = names.filter(name => splitWords(name).length > 1);
  if (detectDriverMention(text, longNames)) return true;
  const told = words.length > 0 ? splitWords(text) : [];
  if (!words.some(word => told.includes(word))) return false;
  const places = readWords(text).locationHits.map(({matchedAlias}) => matchedAlias);
  const inPlaces = splitWords(places.join(' '));
  const count = (all: readonly string[], word: string) => all.filter(one => one === word).length;
  return words.some(word => count(told, word) > count(inPlaces, stripVietnameseDiacritics(word)));
}

export const paysAtLeast = (floorVnd: number, {priceVnd}: TripSegment) => (priceVnd ?? Infinity) >= floorVnd;

/** All that the driver asks of a ride in the message's group, and what he drives, as of now. */
export function readWishes(run: MessageRun, message: RideSourceMessage) {
  const {hooks, received, groupId} = run;
  const isVipGroup =
    isGroupNamedIn(hooks.getPreferredGroupNames?.(), message) || findGroupRule(hooks, received)?.mode === 'VIP';
  const profile = hooks.getDriverProfile?.();
  const context: FilterEvaluationContext = withoutUndefined({
    globalBlockedSenderIds: hooks.getBlockedSenderIds(),
    globalBlockedSenderNames: hooks.getBlockedSenderNames?.(),
    globalRejectKeywords: hooks.getGlobalRejectKeywords?.(),
    bookedSlots: run.options.isTaken ? [] : hooks.getBookedSlots?.(),
    preferredGroupIds: isVipGroup ? [groupId] : undefined,
    excludeParcels: profile?.excludeParcels,
    driverCarModel: profile?.carModel,
    driverFuelType: profile?.fuelType,
    locationClusters: clustersOf(hooks.getLocationClusters?.()),
    nowMs: run.nowMs,
    ...resolveDriverSeatConstraints(profile),
  } satisfies Record<Told, unknown>);
  const ownFloor = hooks.getGroupMinPriceVnd?.(message.groupName, groupId);
  /** What a ride of the group must pay; 0: anything. */
  const floorVnd = positive(ownFloor ?? findGroupRule(hooks, message)?.minPriceVnd) ?? 0;
  return {isVipGroup, filters: openToGroup(run), context, profile, floorVnd};
}

/** All that the checks may ask of the driver: nothing of it is forgotten here. */
type Told = Exclude<keyof FilterEvaluationContext, 'dict' | keyof ReturnType<typeof resolveDriverSeatConstraints>>;

export type Wishes = ReturnType<typeof readWishes>;

/** Lets the filters know this group: they have one id or name of each, and not always that of the message. */
function openToGroup({hooks, options, received, groupId, groupIds}: MessageRun): readonly RouteFilter[] {
  const {groupName} = received;
  const filters = options.filters ?? hooks.getFilters();
  return filters.map(filter => {
    const enabled = readTexts(filter.enabledGroupIds);
    const isForGroup = !enabled.includes(groupId) && isGroupListed(enabled, [groupName, ...groupIds]);
    return isForGroup ? withGroup(filter, {groupId, groupName}) : filter;
  });
}

/** The same copy each time: it is compiled once. */
const withGroup = keptByGroup(
  (filter: RouteFilter, {groupId, groupName}): RouteFilter => ({
    ...filter,
    enabledGroupIds: [...readTexts(filter.enabledGroupIds), groupId || groupName],
  }),
);
