import {nameKey} from '../base/name-key';
import {remember} from '../base/remember';
import {mayMeanHour} from '../core/named-ride';
import type {RideSourceMessage} from '../core/ride-source';
import {readOffers} from '../core/text/read-offers';
import {foldWords, writePlain} from '../core/text/ride-text';
import {isMadeUpSenderId} from '../store/blocked-senders';
import {isRepost} from './card-reconciliation';
import type {ReconcilableCard, RideCard} from './ride-card';

// Posters offer a ride again and again, and in several groups: which posts are of the ride that a card shows?

type Offer = Pick<ReconcilableCard, 'message' | 'zaloQuoteRef'> & Pick<RideCard, 'posts'>;

export type Poster = Pick<RideSourceMessage, 'senderId' | 'senderName'>;

/** The id of the poster whose name the card shows. A notification tells only the name; the messenger's post has the id. */
export const posterIdOf = ({message: {senderId}, zaloQuoteRef}: Offer) =>
  ((isMadeUpSenderId(senderId) && zaloQuoteRef?.senderId) || senderId).trim();

/** Whether somebody has posted the offer: by the name only where one of the two is known from a notification alone. */
export function isPoster({senderId, senderName}: Poster, {message, zaloQuoteRef}: Offer): boolean {
  const isKnown = !isMadeUpSenderId(message.senderId) || !isMadeUpSenderId(zaloQuoteRef?.senderId ?? '');
  if (isKnown && !isMadeUpSenderId(senderId)) return [message.senderId, zaloQuoteRef?.senderId].includes(senderId);
  const name = nameKey(senderName);
  return name !== '' && name === nameKey(message.senderName);
}

/** Whether a post offers the same ride, in whatever words; in the same ones also where its terms have changed since. */
export function isSameOffer(post: ReconcilableCard, ride: Offer & ReconcilableCard): boolean {
  if (isRepost(post, ride)) return true;
  const {message, zaloQuoteRef} = post;
  const poster = {...message, senderId: zaloQuoteRef?.senderId ?? message.senderId};
  // Those of a list are the words of all its rides.
  return isPoster(poster, ride) && hasWords(ride, wordsOf(message)) && readOffers(message.text).length < 2;
}

export const hasWords = ({message, posts = []}: Pick<Offer, 'message' | 'posts'>, words: string) =>
  words === wordsOf(message) || posts.some(post => post.words === words);

/** Whether its poster offers another customer than the driver's: she corrects an hour by some minutes, and never drops it. */
export const isForNext = ({message, match: {segment}}: ReconcilableCard, ride: Offer & ReconcilableCard): boolean =>
  ride.match.segment.departureMinute !== null &&
  (segment.departureMinute === null || !mayMeanHour(segment.departureMinute, ride.match.segment, 15)) &&
  !hasWords(ride, wordsOf(message));

/** Tells words apart. The key is short, as every post of a ride is stored with it. */
export function keyOfWords(text: string): string {
  let key = 0;
  for (const character of foldWords(writePlain(text))) key = Math.imul(key ^ character.charCodeAt(0), 0x01000193) + 1;
  return (key >>> 0).toString(36);
}

/** Whenever the driver takes a ride, all others are compared with it. */
export const wordsOf = remember(new WeakMap<{text: string}, string>(), ({text}) => keyOfWords(text));
