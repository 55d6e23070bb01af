/*
 * Turns one offer into a TripSegment by asking the separate readers and settling their answers
 * against each other. Three forms of the text go round: `typed` still has its accents, `text` is
 * normalized, and `searched` is that without phone numbers. Order matters: the fare reader needs
 * the places, the fare then settles the places, and the settled places give the route, the
 * distance and the judgement whether the offer is open. Short remarks take the same way through
 * readWords, which remembers recent ones.
 */
import {lastFew, remember} from '../../base/remember';
import {
  estimateRoadDistanceKm,
  getDefaultLocationDictionary,
  type LocationDictionary,
} from '../places/location-dictionary';
import {findUnclearEnd} from '../places/town-names';
import {detectEmptyCarPost} from './is-it-a-ride/empty-car';
import {detectNoiseOfSegment, detectNoiseOrTaken} from './is-it-a-ride/noise';
import {tellsAll} from './is-it-a-ride/tells-of-ride';
import {extractCommissionVnd} from './money/commission';
import {detectDirectNoConsolidate, detectFreeCommission} from './money/free-commission';
import {extractAllPricesVnd} from './money/prices';
import {detectCharter, detectSharedSeat} from './people-and-cars/charter';
import {detectParcelOrDelivery, isDocumentParcel} from './people-and-cars/parcels';
import {extractPassengerCount} from './people-and-cars/passengers';
import {extractPhoneNumbers, stripPhoneNumbers} from './people-and-cars/phone-numbers';
import {maskSeatGheForWaypoints} from './people-and-cars/tickets-and-seats';
import {
  detectTruckOrPickup,
  extractAcceptedVehicleSeatCounts,
  extractExcludedVehicles,
  extractFuelTypePreferences,
} from './people-and-cars/vehicles';
import {ADDRESS_WORDS, outsidePlaceNames} from './places/address-words';
import {extractDistanceKm} from './places/distance';
import {extractLocationHits, findRideSpots, hidePlaces} from './places/location-hits';
import {extractRouteStructure} from './places/route-structure';
import {settleByFare} from './places/town-airports';
import {MAX_READ, normalizeRideText} from './ride-text';
import {speakNorthern} from './spelling/southern-words';
import {tellMillions} from './spelling/typed-accents';
import {extractDepartureMinute} from './time/departure-time';
import {countNights} from './time/nights';
import {extractUrgencyLabel, extractUrgencyMaxWaitMinutes} from './time/urgency';
import type {TripSegment} from './trip-segment';
import {ROUND_TRIP_PHRASES, wholeWord} from './words';

/** Reads one offer, as the splitter cut it from its message. */
export function parseTripSegment(
  rawSegment: string,
  dictionary: LocationDictionary = getDefaultLocationDictionary(),
): TripSegment {
  const typed = speakNorthern(rawSegment);
  const text = normalizeRideText(typed);
  /** The digits of a phone number are no place, price, time or count. */
  const searched = stripPhoneNumbers(text);

  const named = extractLocationHits(searched, dictionary, typed);
  // Has to stand between the two steps for places: it takes them as first named, and settleByFare
  // needs its fare. From there on `locationHits` counts, not `named`.
  const {priceVnd, allPricesVnd} = extractAllPricesVnd(tellMillions(searched, typed), named);
  const locationHits = settleByFare(named, priceVnd, searched, dictionary);
  const {originId, destId, waypointIds, comesBack} = extractRouteStructure(searched, locationHits, typed, dictionary);

  // True if exactly one end is known. With both or neither, no unclear end is looked for.
  const isHalfKnown = (originId === null) !== (destId === null);
  const unclearEnd = isHalfKnown && findUnclearEnd(searched, typed, locationHits, dictionary);
  // A single name in this list withholds the estimated distance below; a distance stated in the
  // post is used regardless.
  const endsOnMap = locationHits.flatMap(({isOnlyOnMap, locationId, spot}) =>
    isOnlyOnMap && spot && (locationId === originId || locationId === destId) ? spot : [],
  );
  // A province stays off the list but still fills originSpot or destSpot in the result.
  if (unclearEnd && unclearEnd.level !== 'province') endsOnMap.push(unclearEnd.name);

  // Either sign is enough: a route that returns to its start, or a phrase such as "2c".
  const isRoundTrip = comesBack === true || ROUND_TRIP.test(text);
  const nights = isRoundTrip ? countNights(text) : 0;
  const statedKm = extractDistanceKm(text);
  const estimatedKm =
    statedKm === null && originId !== null && destId !== null && endsOnMap.length === 0
      ? estimateRoadDistanceKm(originId, destId, dictionary)
      : null;
  // Only an estimate is one way and doubles for a round trip, 109 km to 218. A stated distance
  // stands as it is.
  const distanceKm = statedKm ?? (estimatedKm && estimatedKm * (isRoundTrip ? 2 : 1));

  const {minute: departureMinute, isImmediate, ...departure} = extractDepartureMinute(searched, typed);
  const urgencyLabel = extractUrgencyLabel(text);
  // A waiting time counts only beside an urgency label: "csct 30p" gives 30.
  const urgencyMaxWaitMinutes = urgencyLabel && extractUrgencyMaxWaitMinutes(text);

  const passengerCount = extractPassengerCount(searched, typed);
  const acceptedSeatCounts = extractAcceptedVehicleSeatCounts(text);
  const excludedVehicles = extractExcludedVehicles(text);
  const isCharter = detectCharter(text, typed);
  const isBackSeatCharter = BACK_SEAT_CHARTER.test(text);
  const isParcelOrDelivery = detectParcelOrDelivery(text, typed);
  const isFullExpressway = FULL_EXPRESSWAY.test(text);
  const isBankTransfer = BANK_TRANSFER.test(text);

  const words = hidePlaces(text, locationHits);
  // Here normalizedText has its places hidden, so that words within a name do not count as words
  // of the offer. The field of that name in the result keeps the full text.
  const facts = {normalizedText: words, originId, destId, priceVnd, departureMinute, isImmediate, passengerCount};
  const toldReason = detectNoiseOrTaken(text, typed, locationHits).reason;
  const isGone = toldReason === 'ALREADY_TAKEN' || toldReason === 'CANCELLED';
  // An offer that tells everything stays open against reasons such as spam or traffic, but not
  // once it is taken or cancelled. The judgement by facts is asked only where the words gave no
  // reason.
  const noiseReason = tellsAll(facts) && !isGone ? null : (toldReason ?? detectNoiseOfSegment(facts));

  // Many optional fields are spread in only if they say something, so a missing key means not set
  // or not known. The unclear end comes after findRideSpots and so has the last word on its spot.
  // A taken or cancelled post can still be an empty car, which noiseReason alone would not show. A
  // distance of 0 gives no fare per km instead of a division by zero.
  return {
    rawSegment,
    normalizedText: text,
    originId,
    destId,
    waypointIds,
    hasWaypointStop: waypointIds.length > 0 || asksForStop(text, typed),
    allLocationIds: [...new Set(locationHits.map(hit => hit.locationId))],
    locationHits,
    priceVnd,
    allPricesVnd,
    phoneNumbers: extractPhoneNumbers(text),
    commissionVnd: extractCommissionVnd(searched, locationHits),
    distanceKm,
    distanceEstimated: estimatedKm !== null,
    pricePerKmVnd: priceVnd !== null && distanceKm ? Math.round(priceVnd / distanceKm) : null,
    departureMinute,
    ...(departure.endMinute !== undefined && {departureEndMinute: departure.endMinute}),
    ...(departure.isBeforeHour && {departureIsBeforeHour: true}),
    waitHours: departure.waitHours ?? null,
    isImmediate,
    isRoundTrip,
    ...(nights > 0 && {nights}),
    ...(passengerCount !== null && {passengerCount}),
    seatCount: acceptedSeatCounts[0] ?? null,
    ...(acceptedSeatCounts.length > 0 && {acceptedSeatCounts}),
    ...(isCharter && {isCharter}),
    ...(isBackSeatCharter && {isBackSeatCharter}),
    isSharedSeat: detectSharedSeat(text, typed),
    isParcelOrDelivery,
    ...(isParcelOrDelivery && isDocumentParcel(text) && {isDocumentParcel: true}),
    ...(urgencyLabel && {urgencyLabel}),
    ...(urgencyMaxWaitMinutes && {urgencyMaxWaitMinutes}),
    ...(isFullExpressway && {isFullExpressway}),
    ...(isBankTransfer && {isBankTransfer}),
    isEmptyCarPost: noiseReason === 'EMPTY_CAR_POST' || (isGone && detectEmptyCarPost(words, typed)),
    ...(excludedVehicles.length > 0 && {excludedVehicles}),
    ...extractFuelTypePreferences(text),
    isTruckOrPickup: detectTruckOrPickup(text),
    isFreeCommission: detectFreeCommission(text),
    isDirectNoConsolidate: detectDirectNoConsolidate(text),
    isNoiseOrTaken: noiseReason !== null,
    noiseReason,
    ...findRideSpots(locationHits, originId, destId),
    ...(unclearEnd && {[originId === null ? 'originSpot' : 'destSpot']: unclearEnd.name}),
    ...(endsOnMap.length > 0 && {endsOnMap}),
  };
}

/**
 * The hour, the places and the fare that somebody names in a few words about a ride. What is said in a group is held against
 * many rides, and each next one against all that others have said just before.
 */
export const readWords = remember(lastFew<string, TripSegment>(100), words =>
  parseTripSegment(words.slice(0, MAX_READ)),
);

/** "ghe" as in "ghé qua" (stop by), not the seat "ghế". */
function asksForStop(text: string, rawSegment: string): boolean {
  // Refusals are blanked before the search, or "ko ghé đâu" would count as a stop.
  return STOP.test(maskSeatGheForWaypoints(text, rawSegment).replace(NO_STOP, ' '));
}

const STOP = wholeWord('ghe (?:\\d|[a-z]{2,})', 'tat qua', 'don them', 'tra them');
const NO_STOP = /\b(?:khong|ko|k) +(?:ghe|don +them|tra +them|tat +qua)\b/g;

/**
 * The lookbehind stands after the digit and therefore spells the 2 again. "ngo 2c", "/2c" and
 * "2c/" are no round trip, while "2c 120km" is.
 */
const ROUND_TRIP = wholeWord(
  ...ROUND_TRIP_PHRASES,
  // "ngo 2c" is an address
  `2(?<!(?:/|\\b${outsidePlaceNames(...ADDRESS_WORDS, 'can', 'p', 'map')} )2)\\s*c(?!/)`,
);
const BACK_SEAT_CHARTER = wholeWord('bhgs', 'bao hang ghe sau');
const FULL_EXPRESSWAY = wholeWord('tgct', 'tron goi cao toc');
/**
 * "ck" alone is not enough: in "900 ck 100" it leads an amount that the fare reader can set aside.
 */
const BANK_TRANSFER = wholeWord('lich ck', 'lich chuyen khoan');
