import {foldTerm} from '../places/unique-terms';
import type {LocationHit} from './location-hits';
import {namesRoute, seeksDriver} from './ride-cues';
import type {TripSegment} from './trip-segment';
import {notBefore, wholeWord} from './words';

/**
 * Who offers a ride names two things at least, be it two places. People who only talk hardly ever name three. Some places
 * may be known only to the one who asks.
 */
export function tellsOfRide(offer: TripSegment, foundPlaces: readonly (string | null | undefined)[]): boolean {
  const {locationHits, normalizedText, priceVnd, departureMinute, isImmediate, phoneNumbers} = offer;
  const others = foundPlaces.filter(place => place && !locationHits.some(hit => isNamedBy(hit, place)));
  const places = locationHits.length + others.length;
  const leadsOn = namesRoute(normalizedText); // maybe to a village that nobody knows
  const namesWay = DASHED_WAY.test(normalizedText) || (places === 0 && leadsOn);
  const isSought = seeksDriver(normalizedText) || HAS_CUSTOMER.test(normalizedText);
  const hasLoad = tellsLoad(offer);
  const facts = [
    namesWay,
    priceVnd !== null,
    departureMinute !== null || isImmediate,
    phoneNumbers.length > 0,
    hasLoad,
    isSought,
  ];
  const count = places + facts.filter(Boolean).length;
  if (count < 2 || isSought) return count >= 2;
  if (PERSONAL.test(normalizedText)) return count > 2 && (hasLoad || priceVnd !== null);
  if (count > 2 || namesWay || hasLoad) return true;
  return places !== 1 || leadsOn ? !ASKS.test(normalizedText) : isBrief(offer);
}

const DASHED_WAY = /[a-z]{2} ?->? ?[a-z]{2}/;
const HAS_CUSTOMER = wholeWord(`co (?:khach|cuoc|keo)${notBefore('khong|ko|k|nao|gi|chua|roi')}`);

/** People tell where they are, and what they take: "em đến Nội Bài lúc 14h", "ok 7h HN - HP"; not "em có 1 khách". */
const PERSONAL =
  /^(?:ok\b|(?:em|e|anh|a) (?!(?:xin )?(?:em|co|can|con|du|thua|gui|nho|nhuong|tim|ban)\b)(?:[a-z]|\d+h))/;
/** "Từ Nội Bài về Hà Nội giá bao nhiêu" */
const ASKS = wholeWord('bao nhieu', 'duong nao');

/** "Đón Nội Bài 14h", not "14h họp nhóm ở Nội Bài nhé anh em" and "@Lan 14h Nội Bài nhé" */
const isBrief = ({normalizedText, locationHits}: TripSegment) =>
  !TO_ONE.test(normalizedText) &&
  countWords(normalizedText) - countWords(locationHits.map(({matchedAlias}) => matchedAlias).join(' ')) <= 5;

const TO_ONE = /^@(?!all\b)/;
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
