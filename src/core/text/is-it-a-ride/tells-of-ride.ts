import {lastOnly, remember} from '../../../base/remember';
import {foldTerm} from '../../places/unique-terms';
import {namesRoute} from '../cutting/ride-cues';
import {GROUPED, HUNDREDS, MILLIONS, THOUSANDS} from '../money/price-forms';
import {hidePlaces, type LocationHit} from '../places/location-hits';
import {unifyTalk} from '../talk';
import type {TripSegment} from '../trip-segment';
import {notBefore, wholeWord} from '../words';
import type {OfferFacts} from './noise';
import {seeksDriver} from './seeks-driver';

/**
 * Who offers a ride tells three kinds of things: where, when, for how much, for whom, and that somebody is to drive. Two are
 * enough for few words. Some places may be known only to the one who asks.
 */
export function tellsOfRide(offer: TripSegment, foundPlaces: readonly (string | null | undefined)[]): boolean {
  const isOther = (place?: string | null) => place && !offer.locationHits.some(hit => isNamedBy(hit, place));
  const others = foundPlaces.filter(isOther).length;
  const answers = getAnswers(offer);
  answers[others] ??= tellsEnough(offer, offer.locationHits.length + others);
  return answers[others];
}

/** By the number of places that only others know: all filters ask about one offer before the next. */
const getAnswers = remember(lastOnly<TripSegment, boolean[]>(), () => []);

/** Whoever tells when, for how much and for how many people offers a ride, whatever else he speaks of. */
export const tellsAll = ({normalizedText, priceVnd, departureMinute, isImmediate, passengerCount}: OfferFacts) =>
  priceVnd !== null &&
  (departureMinute !== null || isImmediate) &&
  typeof passengerCount === 'number' &&
  !SEATS_LEFT.test(normalizedText);
const SEATS_LEFT = wholeWord('\\d+ (?:ghe|cho(?= cho| trong)|slot|suat)', 'con cho', '/ ?(?:ghe|ve)');

function tellsEnough(offer: TripSegment, places: number): boolean {
  if (tellsAll(offer)) return true;
  const {normalizedText, locationHits, priceVnd, departureMinute, isImmediate, phoneNumbers, seatCount} = offer;
  const hidden = hidePlaces(normalizedText, locationHits);
  const words = unifyTalk(hidden);
  const isSought = seeksDriver(words);
  const namesWay = places > 1 || namesRoute(words) || MEETS_AND_LEAVES.test(words); // Maybe villages that nobody knows.
  if ((places === 0 && !namesWay && priceVnd === null) || tellsStory(words)) return false;
  if (!isSought && (sellsSeats(words) || ASKS.test(words))) return false;
  const told = [
    namesWay || (isSought && places > 0),
    priceVnd !== null,
    departureMinute !== null || isImmediate || WAITS.test(words) || (isSought && DAY.test(words)),
    seatCount !== null || phoneNumbers.length > 0 || tellsCustomer(offer) || CUSTOMER.test(words),
    isSought || tellsTerms(offer),
  ].filter(Boolean).length;
  const unknown = namesWay ? Math.max(0, 2 - locationHits.length) : 0;
  if (told > 2) return true;
  const isTalk = TALK.test(words) || (places < 2 && CALLS_ONE.test(words));
  return told + Number(places > 0) > 1 && !isTalk && countRemarks(dropRest(hidden, locationHits)) <= 2 + 2 * unknown;
}

/** Once both ends and the fare are told, anything may follow ("nhà mặt đường") but what one thinks of it ("thì ai chạy"). */
function dropRest(hidden: string, [firstPlace, secondPlace]: readonly LocationHit[]): string {
  const fare = secondPlace && FARE.exec(hidden);
  const start = hidden.startsWith('@') ? firstPlace?.startIndex : 0; // A name may be long.
  return unifyTalk(fare ? hidden.slice(start, Math.max(secondPlace.endIndex, fare.index)) : hidden);
}
const FARE = wholeWord(`(?:${THOUSANDS}|${MILLIONS}|${HUNDREDS}|${GROUPED})\\d*${notBefore('la|thi')}`);

const MEETS_AND_LEAVES = /\bdon\b.*\btra\b/;
const CUSTOMER = wholeWord(`khach${notBefore('khong|nao|gi|chua|(?:de|bo) quen')}(?<!(?:quy |xe |/ ?)khach)`);
const WAITS = wholeWord('dang (?:doi|cho|dung)');
const DAY = wholeWord('(?:sang|trua|chieu|toi|dem) (?:nay|mai)');
/** "Ok em 14h NB", "em đến Nội Bài lúc 14h"; not "em có khách ở Nội Bài" */
const TALK = /^(?:ok\b|em (?!co|can|con|du|thua|gui|nho|tim))/;
/** "@Lan 14h Nội Bài nhé"; where both ends are told, Lan is to drive. */
const CALLS_ONE = /^@(?!ae|all|tat ca)/;

/** Coaches, tours and cars for hire tell a way, hours and a fare, too. */
const sellsSeats = (words: string) => (TO_PASSENGERS.test(words) || TIMETABLE.test(words)) && !CUSTOMER.test(words);
const TO_PASSENGERS = wholeWord(
  ...['nha xe', 'giuong nam', 'limousine', 'tour', 'tuyen', 'tong dai', 'gia ve(?=:? \\d)', 'dat (?:ve|cho|xe)'],
  ...['cho thue', 'hop dong', 'phuc vu', 'uu dai', 'quy khach', 'khai truong', 'dua don', 'tien chuyen'],
  ...['(?:moi|hang) (?:ngay|dem)', 'ngay nao cung', '\\d ?(?:ngay|phut|p|tieng|h)(?: ?/)? ?(?:1 |mot )?chuyen'],
);
const TIMETABLE = /(?:\b\d{1,2}h\d{0,2}\b[^\d]{1,4}){3}/;

/** What a ride was like, and which customers nobody should drive. */
const tellsStory = (words: string) => WARNS.test(words) || (PAST.test(words) && !NOW.test(words));
const WARNS =
  /^[^a-z\d]*(?:ae )?(?:can than|canh (?:bao|giac)|ne|tranh)\b|\bkhach (?:bung|boo?m)\b|\b(?:tat|khoa) may\b/;
/** Of a ride that is over: the day before, and a place in the same clause. */
const PAST = new RegExp(
  `\\b(?:${[
    '(?:hom|toi|chieu|sang|trua|dem) qua(?! (?:don|cho)\\b)',
    'hom (?:truoc|no|bua)',
    '(?:tuan|thang|nam|dot) (?:truoc|ngoai)',
    'hoi (?:sang|trua|chieu|toi|dem|tet)',
    '(?:vua|da|co lan) (?:di|chay|tra|don|cho)',
    'truoc (?:kia|day)',
  ].join('|')})\\b[^,.;:!?\\n]*xx`,
);
const NOW = wholeWord('nay', 'mai', 'can');

/** What a fare usually is, or how the road is. */
const ASKS = wholeWord(
  ...['bao nhieu', 'bn', 'hay (?:dat|van|\\d{3})', 'bao gio', 'may (?:gio|tieng)', 'duong nao'],
  ...['(?:nhan|lay|len xe) chua', 'con khong'],
);

/** Words that tell no fact of a ride. Places are hidden. */
const countRemarks = (words: string) =>
  (words.match(/\b(?!x+\b)[a-z]+/g) ?? []).filter(word => !OF_RIDES.has(word)).length;
const OF_RIDES = new Set(
  (
    'co khach nguoi xe cho ghe cuoc chuyen can gui do ship va don tra tu ve di len xuong ra vao vo o tai den toi qua ' +
    'sang trua chieu dem khuya nay mai hom luc gio ngay lit'
  ).split(' '),
);

const isNamedBy = ({canonicalName, spot = canonicalName, matchedAlias}: LocationHit, place: string) => {
  const asked = foldTerm(place).ride;
  return [foldTerm(canonicalName).ride, foldTerm(spot).ride, matchedAlias].some(
    known => known.includes(asked) || asked.includes(known),
  );
};

/** Which cars may come, or that the poster keeps nothing. */
const tellsTerms = (offer: TripSegment) =>
  offer.excludedVehicles !== undefined ||
  (offer.requiredFuelType ?? offer.excludedFuelType) !== null ||
  offer.isFreeCommission;

const tellsCustomer = (offer: TripSegment) =>
  offer.passengerCount !== undefined ||
  offer.isCharter ||
  offer.isBackSeatCharter ||
  offer.isSharedSeat ||
  offer.isParcelOrDelivery;
