import {remember} from '../../base/remember';
import {findDescribedRides, findNamedRides} from '../../core/named-ride';
import {isSameWay} from '../../core/text/places/other-spots';
import {nameSameHour, readOffers, readRides} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import type {RideCard} from '../../ride/ride-card';
import {type BroadcastSession, hasSeveralCustomers, type Taker} from './broadcast-session';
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
 * With the number that the poster has told the driver since. Where he has written one himself, that is the customer's, but the
 * one in her post is mostly her own.
 */
export function addNumberOf(card: RideCard | undefined, customer: Customer): Customer {
  const {ride, offer, phones} = customer;
  const {customerPhone, message, match} = card ?? {};
  const isWritten = phones.some(phone => !listPhones(message?.text ?? '').includes(phone));
  const isOfCard = offer && match && isSameWay(offer, match.segment) && nameSameHour(offer, match.segment);
  if (!customerPhone || isWritten || !isOfCard || hasSeveralCustomers(ride)) return customer;
  const told = `SĐT khách: ${customerPhone}`;
  const words = ride.handoffContent ? `${ride.handoffContent}\n${told}` : told + REQUEST;
  return {...customer, words, phones: phones.length > 0 ? [...phones, customerPhone] : []}; // None: any may be his.
}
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

/** Where the driver has written words for the taker, these go out alone. */
export const writeHandoff = ({handoffContent, extractedPhones}: BroadcastSession, request = ''): string =>
  handoffContent || (extractedPhones.length > 0 ? `SĐT khách: ${extractedPhones.join(' / ')}${request}` : '');
