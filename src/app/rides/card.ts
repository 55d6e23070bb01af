import {oneOf, or} from '../../base/guards';
import {pick} from '../../base/pick';
import {remember} from '../../base/remember';
import {withoutUndefined} from '../../base/without-undefined';
import {NO_VETO} from '../../core/filters/judge-route';
import {sellsSeats} from '../../core/filters/shared-car';
import {getDefaultLocationDictionary, type LocationDictionary} from '../../core/places/location-dictionary';
import {findSpot} from '../../core/places/more-names';
import {readWords} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {classifyRideTtsPriority} from '../../pipeline/pipeline-rules';
import {type RideCard, SHARED_WITH_RECORD, type SharedMarks, tellOffer, type ZaloQuoteRef} from '../../ride/ride-card';
import {findOffer, nameRideEnds} from '../../ride/ride-ends';
import {keyOfWords} from '../../ride/ride-posts';
import type {AppState} from '../../store/app-state';
import {findRuleOf} from '../../store/group-rules';
import type {RideRecord} from '../../store/ride-record';

/** The id of the ride that a message offers. */
export const rideIdOf = (threadId: string, msgId: string) => `zws_${threadId}_${msgId}`;

/** By each of its ids, with their group: whoever answers in another one may name any. */
export const postIdsOf = (post?: {threadId: string; msgId?: string | undefined; cliMsgId: string}): string[] =>
  [post?.msgId, post?.cliMsgId].flatMap(id => (post && id?.trim() ? [rideIdOf(post.threadId, id.trim())] : []));

/** The ids of the message that told the group that the driver takes the ride. */
export const answerIdsOf = ({sentAcceptThreadId = '', sentAcceptMsgId = '', sentAcceptCliMsgId = ''}: SharedMarks) =>
  postIdsOf({threadId: sentAcceptThreadId, msgId: sentAcceptMsgId, cliMsgId: sentAcceptCliMsgId});

/** The cards whose rides somebody may mean who quotes this post. */
export function findCardsOfPost(cards: readonly RideCard[], post: Parameters<typeof postIdsOf>[0]): RideCard[] {
  const ids = postIdsOf(post);
  return cards.filter(card => quotableIdsOf(card).some(id => ids.includes(id)));
}

/** All ids by which somebody may quote the card's ride. */
const quotableIdsOf = remember(new WeakMap<RideCard, readonly string[]>(), ({id, zaloQuoteRef, posts = []}) => [
  id,
  ...postIdsOf(zaloQuoteRef),
  ...posts.map(noted => noted.id),
]);

const MAX_POSTS = 20;

/** The ride's posts in the messenger with another one. First comes the latest of the group in which an answer quotes it. */
export function addPost({posts = [], zaloQuoteRef: quoted}: RideCard, ref: ZaloQuoteRef | undefined, text: string) {
  const [id] = postIdsOf(ref);
  if (!id || posts.some(post => post.id === id)) return posts;
  const post = {id, words: keyOfWords(text)};
  const isInGroup = !quoted || quoted.threadId === ref?.threadId;
  return (isInGroup ? [post, ...posts] : [...posts.slice(0, 1), post, ...posts.slice(1)]).slice(0, MAX_POSTS);
}

/** The line of a new card in the ride history. */
export const createRideRecord = (card: RideCard): RideRecord =>
  withoutUndefined({
    status: 'PENDING' as const,
    replyOutcome: null,
    isMention: card.message.isMention === true,
    ...pick(card, ['id', 'spokenText', 'senderBlocked', 'isVoiceNote']),
    ...pick(card.message, ['receivedAtMs', 'sourceKind', 'groupId', 'groupName', 'senderId', 'senderName', 'text']),
    ...buildSelectedMatchHistoryPatch(card),
    ...pickShared(card),
  });

/** The ride that was found, or that the driver chose of several in one message. */
export function buildSelectedMatchHistoryPatch(card: RideCard) {
  const {match, corridorMatch, phoneNumbers} = card;
  const {segment} = match;
  const {origin, dest} = nameRideEnds(match, corridorMatch);
  const told = Object.fromEntries(OFFER_FACTS.map(name => [name, isTold(segment[name]) ? segment[name] : undefined]));
  return {
    originName: origin,
    destName: dest,
    segmentIndexes: listSegmentIndexes(card),
    ...pick(match, ['filterId', 'filterName', 'score', 'replyText']),
    ...(told as {[Name in OfferFact]: RideRecord[Name] | undefined}),
    ...pick(segment, ['priceVnd', 'departureMinute']), // Also where they are not known.
    phoneNumbers: phoneNumbers.length > 0 ? phoneNumbers : undefined,
    isSharedSeat: sellsSeats(segment) || undefined,
  };
}

/** Undefined: the card offers one ride, which comes first in its message. */
function listSegmentIndexes({match, alternateMatches = []}: RideCard) {
  const indexes = [match, ...alternateMatches].map(({segmentIndex}) => segmentIndex);
  return indexes.some(index => index > 0) ? indexes : undefined;
}

/** Makes a card of its line, as after a restart. How to quote the offer stands in the chat. */
export function hydrateCardFromRecord(ride: RideRecord): RideCard {
  const {id, text, receivedAtMs, senderName, isVoiceNote = false, originName = null, destName = null} = ride;
  const outcome = readOutcome(ride.replyOutcome);
  const [origin, dest] = [findPlace(originName), findPlace(destName)];
  const [originId, destId] = [origin.id, dest.id];
  const segment: TripSegment = {
    rawSegment: originId && destId ? text : findWords(ride),
    normalizedText: text,
    originId,
    destId,
    ...UNREAD,
    ...UNTOLD,
    ...withoutUndefined({
      originSpot: origin.spot,
      destSpot: dest.spot,
      ...pick(ride, OFFER_FACTS),
    }),
  };
  return withoutUndefined({
    id,
    message: withoutUndefined({
      id,
      dedupeKey: id,
      sourceKind: readSourceKind(ride.sourceKind),
      senderId: ride.senderId ?? `persisted_${senderName}`,
      sentAtMs: receivedAtMs,
      hasVoiceAudio: isVoiceNote,
      voiceAudioUrl: ride.voiceUrl,
      ...pick(ride, ['groupId', 'groupName', 'senderName', 'text', 'receivedAtMs', 'isMention']),
      ...pick(ride, ['voiceDurationMs', 'photoUrl', 'photoThumbUrl']),
    }),
    match: {
      matched: true,
      segmentIndex: ride.segmentIndexes?.[0] ?? 0,
      segment,
      veto: NO_VETO,
      rejectReason: 'NONE' as const,
      autoAccept: false,
      reasons: [],
      matchedFreeTextOrigin: originId ? null : originName,
      matchedFreeTextDest: destId ? null : destName,
      ...pick(ride, ['filterId', 'filterName', 'score', 'replyText']),
    },
    replyResult: outcome
      ? withoutUndefined({outcome, latencyMs: ride.replyLatencyMs ?? 0, detail: ride.replyDetail})
      : null,
    spokenText: ride.spokenText,
    isVoiceNote,
    senderBlocked: ride.senderBlocked ?? false,
    ...tellOffer(segment),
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

export const pickShared = (ride: SharedMarks): SharedMarks =>
  pick(
    ride,
    SHARED_WITH_RECORD.filter(name => isTold(ride[name])),
  );

/** What is false says nothing, and is not stored. A 0 does: midnight is a minute of the day like any other. */
const isTold = (value: unknown) => value === 0 || Boolean(value);

const readSourceKind = or(oneOf('internal-dispatch', 'zalo-web'), 'clean-android-nls');
const readOutcome = oneOf('DIRECT_REPLY_SENT', 'QUOTE_REPLY_SENT', 'FALLBACK_OPENED_CHAT_AND_COPIED', 'FAILED');

/** Where a place is unknown, its words tell a ride from others: of a list, those of the ride alone. */
function findWords(ride: RideRecord): string {
  if (!ride.text.includes('\n')) return ride.text; // To read all of them would take a start long.
  return findOffer(ride)?.rawSegment ?? ride.text;
}

/** Only the names of places are stored. */
function findPlace(name: string | null): {id: string | null; spot?: string | undefined} {
  const id = name && indexPlaces(getDefaultLocationDictionary()).get(name);
  if (!name || id) return {id: id || null};
  const spot = findSpot(name) ?? findAirport(name);
  return {id: spot?.locationId ?? null, spot: spot?.name};
}

/** Of most airports the dictionary has the town alone. */
const findAirport = (name: string) =>
  name.startsWith('Sân bay ') ? {name, locationId: readWords(name).originId} : undefined;

const indexPlaces = remember(
  new WeakMap<LocationDictionary, ReadonlyMap<string, string>>(),
  ({entries}) => new Map(entries.map(({id, name}) => [name, id])),
);

/** What card and line both tell of an offer. */
type OfferFact = keyof TripSegment & keyof RideRecord;

/** How they are read in a line that does not tell them. Without it here, a fact would be gone after a restart. */
const UNTOLD: Omit<Pick<TripSegment, OfferFact>, (typeof OPTIONAL_FACTS)[number]> = {
  priceVnd: null,
  phoneNumbers: [],
  commissionVnd: null,
  distanceKm: null,
  distanceEstimated: false,
  pricePerKmVnd: null,
  departureMinute: null,
  seatCount: null,
  isParcelOrDelivery: false,
  isSharedSeat: false,
  isRoundTrip: false,
  waitHours: null,
  isFreeCommission: false,
  isImmediate: false,
};
const OPTIONAL_FACTS = ['departureDayMs', 'departurePart', 'passengerCount', 'nights'] as const;
const OFFER_FACTS = [...OPTIONAL_FACTS, ...Object.keys(UNTOLD)] as OfferFact[];

/** What is not stored of an offer. */
const UNREAD: Omit<TripSegment, OfferFact | 'rawSegment' | 'normalizedText' | 'originId' | 'destId'> = {
  waypointIds: [],
  hasWaypointStop: false,
  allLocationIds: [],
  locationHits: [],
  allPricesVnd: [],
  isEmptyCarPost: false,
  requiredFuelType: null,
  excludedFuelType: null,
  isTruckOrPickup: false,
  isDirectNoConsolidate: false,
  isNoiseOrTaken: false,
  noiseReason: null,
};
