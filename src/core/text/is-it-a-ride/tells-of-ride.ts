import {lastOnly, remember} from '../../../base/remember';
import {foldTerm} from '../../places/unique-terms';
import {DASHED_WAY, DAY} from '../cutting/ride-clauses';
import {namesRoute, seeksDriver, seeksSeat} from '../cutting/ride-cues';
import {hidePlaces, type LocationHit} from '../places/location-hits';
import type {TripSegment} from '../trip-segment';
import {notAfter, notBefore, wholeWord} from '../words';
import {isSmallTalk} from './small-talk';

/**
 * Who offers a ride tells three kinds of things: where, when, for how much, for whom. Two are enough for few words, and one
 * for somebody who looks for a driver. Some places may be known only to the one who asks.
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

function tellsEnough(offer: TripSegment, places: number): boolean {
  const {priceVnd, departureMinute, isImmediate, phoneNumbers} = offer;
  const words = hidePlaces(offer.normalizedText, offer.locationHits);
  const leadsOn = namesRoute(words); // maybe to a village that nobody knows
  const hasLoad = tellsLoad(offer);
  const kinds = [
    places > 0 || leadsOn,
    priceVnd !== null,
    departureMinute !== null || isImmediate,
    hasLoad || phoneNumbers.length > 0 || CUSTOMER.test(words),
  ].filter(Boolean).length;
  if (TIMETABLE.test(words)) return false;
  const isSought = seeksDriver(words) || HAS_CUSTOMER.test(words) || offer.isParcelOrDelivery;
  const namesBothEnds = offer.originId !== null && offer.destId !== null;
  const isComplete =
    kinds > 3 ||
    (namesBothEnds && priceVnd !== null && (departureMinute !== null || isImmediate || hasLoad)) ||
    (kinds > (namesBothEnds ? 1 : 2) && COUNTED_CUSTOMERS.test(words));
  if (isSmallTalk(words, isSought || isComplete || seeksSeat(words))) return false;
  if (isSought) return kinds > 0;
  if (REGULAR.test(words) && !REGULAR_CUSTOMER.test(words)) return false;
  if ((places > 1 || leadsOn) && (kinds > 1 || DAY.test(words)) && seeksSeat(words)) return true;
  if (PERSONAL.test(words)) return kinds > 2 && (hasLoad || priceVnd !== null);
  const isAsked = ASKS.test(words);
  if (kinds > 2) return !isAsked || departureMinute !== null || isImmediate;
  const namesWay = places > 1 || DASHED_WAY.test(words) || MEETS_AND_LEAVES.test(words);
  const isEnough = kinds > 1 || (places > 0 && namesWay);
  const isPriced = namesBothEnds && priceVnd !== null;
  return isEnough && !isAsked && isBrief(offer, isPriced ? 12 : namesWay || leadsOn ? 8 : 5);
}

/** "7h, 11h, 15h" is no hour of a ride. */
const TIMETABLE = /(?:\b\d{1,2}h\d{0,2}\b[^\d]{1,4}){3}/;
/** A line of cars, not one ride. */
const REGULAR = wholeWord(
  '(?:moi|hang) (?:ngay|dem|gio|khung gio)',
  'ngay nao cung co xe',
  '\\d+ ?(?:p|phut|tieng|h) ?(?:/|1|mot) ?chuyen',
);
/** "Bé đi học hàng ngày", "chuyên gia đi về hằng ngày", not "nhận khách hàng ngày". */
const REGULAR_CUSTOMER = wholeWord(
  'di (?:lam|hoc) (?:moi|hang) ngay',
  `(?:chuyen gia|${notAfter('nhan|tim|don|tra|cho|ghep', 'khach')}) di(?: (?:ve|lai))? (?:moi|hang) ngay`,
  'don (?:be|chau)',
);
const CUSTOMER = wholeWord(`khach${notBefore('khong|ko|k|nao|gi|chua|(?:de|bo) quen')}`);
const COUNTED_CUSTOMERS = wholeWord('[1-9] ?(?:khach|kh?)', '[2-9] (?:nguoi|ng)');
/** "Đón X, trả Y", whatever places these are. */
const MEETS_AND_LEAVES = /\bdon\b.*\btra\b/;
const HAS_CUSTOMER = wholeWord(
  `${notAfter('chua', 'co (?:khach|cuoc|keo)')}${notBefore('khong|ko|k|nao|gi|chua|roi')}`,
  'co (?:doan|dam|nhom) \\d',
  `co \\d khach${notBefore('(?:de|bo) quen')}`,
  'khach (?:(?:em|minh|tui) )?(?:can|muon) (?:di|ve|len|xuong|ra|vao|xe)',
);

/** People tell where they are, and what they take: "em đến Nội Bài lúc 14h", "ok 7h HN - HP"; not "em có 1 khách". */
const PERSONAL =
  /^(?:ok\b|(?:em|e|anh|a) (?!(?:xin )?(?:em|co|can|con|du|thua|gui|nho|nhuong|tim|ban)\b)(?:[a-z]|\d+h))/;
/** "Từ Nội Bài về Hà Nội giá bao nhiêu" */
const ASKS = wholeWord('bao nhieu', 'duong nao', 're hay dat', 'may tieng');

/** "Đón Nội Bài 14h", not "14h họp nhóm ở Nội Bài nhé anh em" and "@Lan 14h Nội Bài nhé" */
const isBrief = ({normalizedText, locationHits, originId, destId}: TripSegment, most: number) =>
  ((originId !== null && destId !== null) || !normalizedText.startsWith('@')) &&
  countWords(normalizedText) - countWords(locationHits.map(({matchedAlias}) => matchedAlias).join(' ')) <= most;

const countWords = (text: string) => text.match(/\b[a-z]+/g)?.length ?? 0;

const isNamedBy = ({canonicalName, matchedAlias}: LocationHit, place: string) => {
  const asked = foldTerm(place).ride;
  return [foldTerm(canonicalName).ride, matchedAlias].some(known => known.includes(asked) || asked.includes(known));
};

const tellsLoad = (offer: TripSegment) =>
  offer.passengerCount !== undefined ||
  offer.seatCount !== null ||
  offer.isCharter ||
  offer.isBackSeatCharter ||
  offer.isSharedSeat ||
  offer.isParcelOrDelivery;
