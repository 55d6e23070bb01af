import {remember} from '../../base/remember';
import {findDescribedRides, findNamedRides} from '../../core/named-ride';
import {DAY_MS} from '../../core/pickup-time';
import {isSameWay} from '../../core/text/places/other-spots';
import {nameSameHour, readOffers, readRides, readWords} from '../../core/text/read-offers';
import {stripVietnameseDiacritics} from '../../core/text/ride-text';
import type {TripSegment} from '../../core/text/trip-segment';
import {mayMeanCustomer} from '../../ride/named-customer';
import {leavesAtMs, type OfferedRide} from '../../ride/one-car';
import type {RideCard} from '../../ride/ride-card';
import type {LiveChatMessage} from '../../store/chat-message';
import {listCustomerNumbers} from '../rides/told-numbers';
import {areOfOne, type BroadcastSession, hasSeveralCustomers, type Taker} from './broadcast-session';
import {listPhones, maskVietnamesePhones} from './phone-mask';

/** One who waits for a driver: a list has several. */
export interface Customer {
  ride: BroadcastSession;
  offer: TripSegment | undefined;
  phones: readonly string[];
  /** For the taker. */
  words: string;
}

export const listCustomers = remember(new WeakMap<BroadcastSession, Customer[]>(), (ride): Customer[] => {
  const {originalText, handoffContent, extractedPhones: phones, startedAtMs} = ride;
  if (!hasSeveralCustomers(ride)) {
    const words = writeHandoff(ride, REQUEST);
    const [offer] = readRides(originalText, startedAtMs);
    return [{ride, offer, phones, words: words || 'Em chốt cuốc cho anh nhé, anh liên hệ khách giúp em ạ!'}];
  }
  const offers = readOffers(originalText, startedAtMs);
  const lines = handoffContent.split('\n').map(line => ({line, named: findNamedRides(line, offers, startedAtMs)}));
  return offers.map(offer => {
    const own = lines.filter(({named}) => named.length === 1 && named[0] === offer);
    const words = [offer.rawSegment, ...own.map(({line}) => line)].join('\n');
    const told = listPhones(words);
    return {ride, offer, phones: told, words: told.length > 0 ? words : `${words}\nSĐT khách: `};
  });
});

/**
 * With the number that the poster has told the driver alone. Where he has written one himself, that is the customer's, but the
 * one in her post is mostly her own, or may be wrong by now.
 */
export function addNumberOf(card: RideCard, customer: Customer): Customer {
  const {ride, offer, phones} = customer;
  const {customerPhone, message} = card;
  const isWritten = phones.some(phone => !listPhones(message.text).includes(phone));
  const isOfCard = offer && isSameCustomer(card, {match: {segment: offer}, message: {receivedAtMs: ride.startedAtMs}});
  if (!customerPhone || phones.includes(customerPhone) || isWritten || !isOfCard || hasSeveralCustomers(ride))
    return customer;
  const told = `SĐT khách: ${customerPhone}`;
  const words = ride.handoffContent ? `${ride.handoffContent}\n${told}` : told + REQUEST;
  return {...customer, words, phones: phones.length > 0 ? [...phones, customerPhone] : []}; // None: any may be his.
}

/** Whether a poster tells a number as that of the ride's customer. */
export const namesCustomer = ({text, timestampMs}: Words, phone: string, ride: OfferedRide): boolean =>
  listCustomerNumbers(text).some(one => one.phone === phone && mayMeanCustomer(one.ride, ride, timestampMs));

type Words = Pick<LiveChatMessage, 'text' | 'timestampMs'>;

/** The same way and hour, on the same day: many rides come again the next one. */
const isSameCustomer = (one: OfferedRide, other: OfferedRide): boolean =>
  isSameWay(one.match.segment, other.match.segment) &&
  nameSameHour(one.match.segment, other.match.segment) &&
  Math.abs((leavesAtMs(one) ?? 0) - (leavesAtMs(other) ?? 0)) < DAY_MS / 2;
const REQUEST = ' — anh chạy giúp em cuốc này nhé!';

/**
 * What a taker gets to read, and which customer he has then: of several the one whom he has named last. If he has named none,
 * or one whom somebody else has by now, the text asks him which he wants.
 */
export function writeForTaker(
  {ride, isUnclear, claimer}: Taker,
  open: readonly BroadcastSession[],
  isFree: (customer: Customer) => boolean,
) {
  const rides = isUnclear ? open : [ride];
  const customers = rides.flatMap(listCustomers);
  const offers = customers.flatMap(({offer}) => offer ?? []);
  // "Cuốc 2" counts within one list.
  const findNamed = (line: string) =>
    rides.length === 1 ? findNamedRides(line, offers) : findDescribedRides(line, offers, Date.now());
  const named = claimer.text.split('\n').map(findNamed);
  const chosen = named.findLast(({length}) => length === 1);
  const isAlone = customers.length === 1 && !isUnclear;
  const customer = customers.find(({offer}) => isAlone || (offer && chosen?.includes(offer)));
  if (customer && isFree(customer)) return {text: customer.words, customer};
  const free = customers.filter(isFree).map(({offer}) => offer?.rawSegment);
  return {text: `Anh nhận cuốc nào ạ?\n${maskVietnamesePhones(free.join('\n'), '…').maskedText}`};
}

/**
 * Whether the driver has a customer for each of several takers: a list has, and so have "14h 0912…, 16h 0913…" and "cần 2 xe"
 * with two numbers. The app can't tell who gets which. Those whom one car picks up within the hour have one taker.
 */
export function isForSeveral(ride: BroadcastSession): boolean {
  const {originalText, handoffContent, extractedPhones} = ride;
  const told = (handoffContent || originalText).split(/[,;\n]/).filter(part => listPhones(part).length > 0);
  const hours = told.flatMap(part => readWords(part).departureMinute ?? []);
  const isApart = Math.max(...hours) - Math.min(...hours) >= 60;
  const words = stripVietnameseDiacritics(`${originalText}\n${handoffContent}`);
  const isTold = SEVERAL_CARS.some(form => form.test(words));
  return hasSeveralCustomers(ride) || (extractedPhones.length > 1 && (isApart || isTold));
}
const SEVERAL_CARS = [
  /(?<!thu |[\w/.-])(?:[2-9]|hai) ?(?:xe|cuoc|chuyen)\b/, // "Cần 2 xe"; not "thứ 2 xe ghép", nor "3/5 xe ghép".
  /\/ ?(?:cuoc|chuyen)\b/, // "250k/cuốc"
  /\b(xe|cuoc|chuyen) 1\b.*\b\1 2\b/s,
  /\d[hg:]\d{0,2} ?(?:va|[,&+]) ?\d+[hg:]/, // "14h và 16h"
];

/** Whether words for a taker are this ride's: the driver may have added to them since it went out. */
export const isHandoffOf = ({handoffContent, extractedPhones}: BroadcastSession, words: string): boolean =>
  words === handoffContent || areOfOne(listPhones(words), extractedPhones);

/** Whether he has written them beside another ride since: that one may have the same customer, or his own number again. */
export const isToldForNext = (ride: BroadcastSession, words: string, toldFor: string): boolean =>
  words !== ride.handoffContent && toldFor !== ride.originalText;

/** Where the driver has written words for the taker, these go out alone. */
export const writeHandoff = ({handoffContent, extractedPhones}: BroadcastSession, request = ''): string =>
  handoffContent || (extractedPhones.length > 0 ? `SĐT khách: ${extractedPhones.join(' / ')}${request}` : '');
