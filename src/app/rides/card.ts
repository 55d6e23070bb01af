import {oneOf, or} from '../../base/guards';
import {remember} from '../../base/remember';
import {withoutUndefined} from '../../base/without-undefined';
import {NO_VETO} from '../../core/filters/judge-route';
import {sellsSeats} from '../../core/filters/shared-car';
import {getDefaultLocationDictionary, type LocationDictionary} from '../../core/places/location-dictionary';
import {findSpot} from '../../core/places/more-names';
import type {TripSegment} from '../../core/text/trip-segment';
import {classifyRideTtsPriority} from '../../pipeline/pipeline-rules';
import {type RideCard, SHARED_WITH_RECORD, type SharedMarks, type ZaloQuoteRef} from '../../pipeline/ride-card';
import {findOffer, nameRideEnds} from '../../pipeline/ride-ends';
import {keyOfWords} from '../../pipeline/ride-posts';
import type {AppState} from '../../store/app-state';
import type {RideRecord} from '../../store/ride-record';
import {findRuleOf} from '../groups';

/** The id of the ride that a message offers. */
export const rideIdOf = (threadId: string, msgId: string) => `zws_${threadId}_${msgId}`;

/** By each of its ids, with their group: whoever answers in another one may name any. */
export const postIdsOf = (post?: {threadId: string; msgId?: string | undefined; cliMsgId: string}): string[] =>
  [post?.msgId, post?.cliMsgId].flatMap(id => (post && id?.trim() ? [rideIdOf(post.threadId, id.trim())] : []));

/** The ids of the message that told the group that the driver takes the ride. */
export const answerIdsOf = ({sentAcceptThreadId = '', sentAcceptMsgId = '', sentAcceptCliMsgId = ''}: SharedMarks) =>
  postIdsOf({threadId: sentAcceptThreadId, msgId: sentAcceptMsgId, cliMsgId: sentAcceptCliMsgId});

/** All ids by which somebody may quote the card's ride. */
export const quotableIdsOf = ({id, zaloQuoteRef, quotedPostId = id, posts = []}: RideCard): readonly string[] => [
  id,
  quotedPostId,
  ...postIdsOf(zaloQuoteRef),
  ...posts.map(noted => noted.id),
];

const MAX_POSTS = 20;

/** The ride's posts in the messenger, the latest first. Where it was posted once, the card knows the post anyway. */
export function postsOf({posts, zaloQuoteRef, quotedPostId, message}: RideCard): NonNullable<RideCard['posts']> {
  const [id = quotedPostId] = postIdsOf(zaloQuoteRef);
  return posts ?? (id ? [{id, words: keyOfWords(message.text)}] : []);
}

export function addPost(card: RideCard, ref: ZaloQuoteRef | undefined, text: string): RideCard['posts'] {
  const [id] = postIdsOf(ref);
  const known = postsOf(card);
  if (!id || known.some(post => post.id === id)) return card.posts;
  return [{id, words: keyOfWords(text)}, ...known].slice(0, MAX_POSTS);
}

/** The line of a new card in the ride history. */
export function createRideRecord(card: RideCard): RideRecord {
  const {id, message, spokenText, senderBlocked, isVoiceNote, voiceSttLatencyMs} = card;
  const {photoUrl, photoThumbUrl, voiceUrl, voiceDurationMs} = card;
  const {receivedAtMs, sourceKind, groupId, groupName, senderId, senderName, text} = message;
  return withoutUndefined({
    id,
    receivedAtMs,
    sourceKind,
    groupId,
    groupName,
    senderId,
    senderName,
    text,
    isMention: message.isMention === true,
    isVoiceNote,
    voiceSttLatencyMs,
    senderBlocked,
    spokenText,
    status: 'PENDING' as const,
    replyOutcome: null,
    photoUrl,
    photoThumbUrl,
    voiceUrl,
    voiceDurationMs,
    quotedPostId: postIdsOf(card.zaloQuoteRef)[0],
    ...buildSelectedMatchHistoryPatch(card),
    ...pickShared(card),
  });
}

/** The ride that was found, or that the driver chose of several in one message. */
export function buildSelectedMatchHistoryPatch(card: RideCard) {
  const {match, corridorMatch, phoneNumbers, seatCount, isParcelOrDelivery} = card;
  const {filterId, filterName, score, replyText, segment} = match;
  const {priceVnd, departureMinute, departureDayMs, distanceKm, distanceEstimated, pricePerKmVnd} = segment;
  const {origin, dest} = nameRideEnds(match, corridorMatch);
  return {
    filterId,
    filterName,
    score,
    replyText,
    originName: origin,
    destName: dest,
    priceVnd,
    commissionVnd: segment.commissionVnd ?? undefined,
    distanceKm,
    distanceEstimated,
    pricePerKmVnd,
    departureMinute,
    departureDayMs,
    phoneNumbers: phoneNumbers.length > 0 ? phoneNumbers : undefined,
    seatCount,
    isParcelOrDelivery,
    isSharedSeat: sellsSeats(segment) || undefined,
    isRoundTrip: segment.isRoundTrip || undefined,
    waitHours: segment.waitHours ?? undefined,
    isFreeCommission: segment.isFreeCommission || undefined,
    segmentIndexes: listSegmentIndexes(card),
  } satisfies Record<OfferFact, unknown> & Partial<Record<keyof RideRecord, unknown>>;
}

/** What card and line both tell of the offer: without it here, it would be gone after a restart. */
type OfferFact = keyof TripSegment & keyof RideRecord;

/** Undefined: the card offers one ride. */
const listSegmentIndexes = ({match, alternateMatches}: RideCard) =>
  alternateMatches && [match, ...alternateMatches].map(({segmentIndex}) => segmentIndex);

/** Makes a card of its line, as after a restart. How to quote the offer stands in the chat. */
export function hydrateCardFromRecord(ride: RideRecord): RideCard {
  const {id, text, receivedAtMs, senderName, isVoiceNote = false, isParcelOrDelivery = false} = ride;
  const {phoneNumbers = [], seatCount = null, photoUrl, photoThumbUrl, voiceUrl, voiceDurationMs} = ride;
  const outcome = readOutcome(ride.replyOutcome);
  const [originId, destId] = [findPlaceId(ride.originName), findPlaceId(ride.destName)];
  const [originSpot, destSpot] = [ride.originName, ride.destName].map((name = '') => findSpot(name));
  return withoutUndefined({
    id,
    message: withoutUndefined({
      id,
      dedupeKey: id,
      sourceKind: readSourceKind(ride.sourceKind),
      groupId: ride.groupId,
      groupName: ride.groupName,
      senderId: ride.senderId ?? `persisted_${senderName}`,
      senderName,
      text,
      receivedAtMs,
      sentAtMs: receivedAtMs,
      isMention: ride.isMention,
      hasVoiceAudio: isVoiceNote,
      voiceAudioUrl: voiceUrl,
      voiceDurationMs,
      photoUrl,
      photoThumbUrl,
    }),
    match: {
      matched: true,
      filterId: ride.filterId,
      filterName: ride.filterName,
      score: ride.score,
      segmentIndex: ride.segmentIndexes?.[0] ?? 0,
      segment: {
        rawSegment: originId && destId ? text : findWords(ride),
        normalizedText: text,
        originId,
        destId,
        ...(originSpot && {originSpot: originSpot.name}),
        ...(destSpot && {destSpot: destSpot.name}),
        priceVnd: ride.priceVnd,
        phoneNumbers,
        commissionVnd: ride.commissionVnd ?? null,
        distanceKm: ride.distanceKm ?? null,
        distanceEstimated: ride.distanceEstimated ?? false,
        pricePerKmVnd: ride.pricePerKmVnd ?? null,
        departureMinute: ride.departureMinute,
        ...(ride.departureDayMs !== undefined && {departureDayMs: ride.departureDayMs}),
        seatCount,
        isParcelOrDelivery,
        isSharedSeat: ride.isSharedSeat ?? false,
        isRoundTrip: ride.isRoundTrip ?? false,
        waitHours: ride.waitHours ?? null,
        isFreeCommission: ride.isFreeCommission ?? false,
        ...UNREAD,
      },
      veto: NO_VETO,
      rejectReason: 'NONE' as const,
      autoAccept: false,
      replyText: ride.replyText,
      reasons: [],
      matchedFreeTextOrigin: originId ? null : (ride.originName ?? null),
      matchedFreeTextDest: destId ? null : (ride.destName ?? null),
    },
    replyResult: outcome
      ? withoutUndefined({outcome, latencyMs: ride.replyLatencyMs ?? 0, detail: ride.replyDetail})
      : null,
    spokenText: ride.spokenText,
    isVoiceNote,
    voiceSttLatencyMs: ride.voiceSttLatencyMs,
    senderBlocked: ride.senderBlocked ?? false,
    replyMethod: ride.replyMethod,
    replyLatencyMs: ride.replyLatencyMs,
    phoneNumbers,
    seatCount,
    isParcelOrDelivery,
    isFreeCommission: ride.isFreeCommission ? (true as const) : undefined,
    photoUrl,
    photoThumbUrl,
    voiceUrl,
    voiceDurationMs,
    ...pickShared(ride), // At the end: a record that starts as a copy takes an engine many times as long.
  });
}

/** Worth a louder chime, and marked on the floating display. */
export function isUrgent({message, match}: RideCard, {groupRules, uiSettings}: AppState): boolean {
  const priority = classifyRideTtsPriority({
    isMention: message.isMention,
    isVipGroup: findRuleOf(groupRules, message)?.mode === 'VIP',
    priceVnd: match.segment.priceVnd,
    urgentPriceVnd: uiSettings.urgentPriceVnd,
  });
  return priority === 'URGENT';
}

/** Marks that are false say nothing. A 0 does: midnight is a minute of the day like any other. */
export const pickShared = (ride: SharedMarks): SharedMarks =>
  Object.fromEntries(SHARED_WITH_RECORD.filter(name => ride[name] || ride[name] === 0).map(name => [name, ride[name]]));

const readSourceKind = or(oneOf('internal-dispatch', 'zalo-web'), 'clean-android-nls');
const readOutcome = oneOf('DIRECT_REPLY_SENT', 'QUOTE_REPLY_SENT', 'FALLBACK_OPENED_CHAT_AND_COPIED', 'FAILED');

/** Where a place is unknown, its words tell a ride from others: of a list, those of the ride alone. */
function findWords(ride: RideRecord): string {
  if (!ride.text.includes('\n')) return ride.text; // To read all of them would take a start long.
  return findOffer(ride)?.rawSegment ?? ride.text;
}

/** Only the names of places are stored. */
const findPlaceId = (name = ''): string | null =>
  indexPlaces(getDefaultLocationDictionary()).get(name) ?? findSpot(name)?.locationId ?? null;

const indexPlaces = remember(
  new WeakMap<LocationDictionary, ReadonlyMap<string, string>>(),
  ({entries}) => new Map(entries.map(({id, name}) => [name, id])),
);

/** What is not stored of an offer. */
const UNREAD: Omit<TripSegment, keyof RideRecord | 'rawSegment' | 'normalizedText' | 'originId' | 'destId'> = {
  waypointIds: [],
  hasWaypointStop: false,
  allLocationIds: [],
  locationHits: [],
  allPricesVnd: [],
  isImmediate: false,
  isEmptyCarPost: false,
  requiredFuelType: null,
  excludedFuelType: null,
  isTruckOrPickup: false,
  isDirectNoConsolidate: false,
  isNoiseOrTaken: false,
  noiseReason: null,
};
