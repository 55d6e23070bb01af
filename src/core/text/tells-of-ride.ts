import {foldTerm} from '../places/unique-terms';
import type {LocationHit} from './location-hits';
import {namesRoute, seeksDriver} from './ride-cues';
import type {TripSegment} from './trip-segment';
import {notBefore, wholeWord} from './words';

/**
 * Who offers a ride names two things at least, be it two places; people who only talk hardly ever do. Some places may
 * be known only to the one who asks.
 */
export function tellsOfRide(offer: TripSegment, foundPlaces: readonly (string | null | undefined)[]): boolean {
  const {locationHits, normalizedText, priceVnd, departureMinute, isImmediate, phoneNumbers} = offer;
  const others = foundPlaces.filter(place => place && !locationHits.some(hit => isNamedBy(hit, place)));
  const places = locationHits.length + others.length;
  const facts = [
    DASHED_WAY.test(normalizedText) || (places === 0 && namesRoute(normalizedText)), // to a village that nobody knows
    priceVnd !== null,
    departureMinute !== null || isImmediate,
    phoneNumbers.length > 0,
    tellsLoad(offer),
    seeksDriver(normalizedText) || HAS_CUSTOMER.test(normalizedText),
  ];
  return places + facts.filter(Boolean).length >= 2;
}

const DASHED_WAY = /[a-z]{2} ?->? ?[a-z]{2}/;
const HAS_CUSTOMER = wholeWord(`co (?:khach|cuoc|keo)${notBefore('khong|ko|k|nao|gi|chua')}`);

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
