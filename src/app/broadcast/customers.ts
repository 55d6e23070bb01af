import {remember} from '../../base/remember';
import {withoutUndefined} from '../../base/without-undefined';
import {readOffers, readRides} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {type BroadcastSession, hasSeveralCustomers} from '../../model/broadcast/broadcast-session';
import {extractVietnamesePhones, maskVietnamesePhones} from '../../model/broadcast/phone-mask';
import {findDescribedRides, findNamedRides} from '../../pipeline/named-ride';
import {nameRideEnds, sayRide} from '../../pipeline/ride-ends';

/** One who waits for a driver: a list has several. */
interface Customer {
  ride: BroadcastSession;
  offer: TripSegment;
  /** For his driver. */
  words: string;
}

const listCustomers = remember(new WeakMap<BroadcastSession, Customer[]>(), (ride): Customer[] => {
  const {originalText, handoffContent, startedAtMs} = ride;
  const [alone] = readRides(originalText, startedAtMs);
  if (!hasSeveralCustomers(ride))
    return alone ? [{ride, offer: alone, words: `${originalText}\n${handoffContent}`.trim()}] : [];
  const offers = readOffers(originalText, startedAtMs);
  const lines = handoffContent.split('\n').map(line => ({line, named: findNamedRides(line, offers, startedAtMs)}));
  return offers.map(offer => {
    const own = lines.filter(({named}) => named.length === 1 && named[0] === offer);
    return {ride, offer, words: [offer.rawSegment, ...own.map(({line}) => line)].join('\n')};
  });
});

/** Those whom somebody names: "ok 15h", "em nhận cuốc đi Hải Phòng". None where there is only one. */
export function findNamedCustomers(words: string, rides: readonly BroadcastSession[]): readonly Customer[] {
  const customers = rides.flatMap(listCustomers);
  if (customers.length < 2) return [];
  const offers = customers.map(({offer}) => offer);
  // "Cuốc 2" counts within one list.
  const named = rides.length === 1 ? findNamedRides(words, offers) : findDescribedRides(words, offers, Date.now());
  return customers.filter(({offer}) => named.includes(offer));
}

/**
 * What the taker gets to read: the customers whom he has named, and no other one. While he has named none, or one whom
 * somebody else has by now, the question which. In private he may have chosen anew.
 */
export function writeForTaker(
  rides: readonly BroadcastSession[],
  claims: readonly string[],
  privately: readonly string[],
  isGiven: (phone: string) => boolean,
): string {
  const customers = rides.flatMap(listCustomers);
  const [ride] = rides;
  if (ride && customers.length < 2) return writeHandoff(ride, ' — anh chạy giúp em cuốc này nhé!');
  const phonesOf = ({words}: Customer) => extractVietnamesePhones(words);
  const phones = customers.flatMap(phonesOf);
  /** Several customers have none in common: it is the driver's own, which many may know. */
  const isCustomers = (phone: string) => phones.indexOf(phone) === phones.lastIndexOf(phone);
  const isFree = (one: Customer) => !phonesOf(one).some(phone => isCustomers(phone) && isGiven(phone));
  const findOnly = (words: string) => {
    const named = findNamedCustomers(words, rides);
    return named.length === 1 ? named : [];
  };
  const chosen = privately.map(findOnly).findLast(({length}) => length > 0) ?? claims.flatMap(findOnly);
  if (chosen.length > 0 && chosen.every(isFree))
    return chosen.map(one => (phonesOf(one).length > 0 ? one.words : `${one.words}\nSĐT khách: `)).join('\n');
  const texts = customers.every(isFree)
    ? rides.map(({originalText}) => originalText)
    : customers.filter(isFree).map(({offer}) => offer.rawSegment);
  return `Anh nhận cuốc nào ạ?\n${maskVietnamesePhones(texts.join('\n'), '…').maskedText}`;
}

/** For a sentence about the ride, as the driver may have several out. */
export function sayPost({originalText: text, startedAtMs: receivedAtMs}: BroadcastSession): string {
  const [ride] = readRides(text, receivedAtMs);
  if (!ride) return '';
  const {origin, dest} = nameRideEnds({segment: ride, filterId: '', filterName: ''});
  return sayRide(withoutUndefined({...ride, text, receivedAtMs, originName: origin, destName: dest}));
}

/** He must be able to call: numbers that the driver's own words for him lack stand below them. */
export function writeHandoff({handoffContent, extractedPhones}: BroadcastSession, request = ''): string {
  const written = extractVietnamesePhones(handoffContent);
  const lacking = extractedPhones.filter(phone => !written.includes(phone));
  const numbers = lacking.length > 0 && `SĐT khách: ${lacking.join(' / ')}${request}`;
  return [handoffContent, numbers].filter(Boolean).join('\n');
}
