import {saysGone} from '../../core/text/is-it-a-ride/gone';
import {readRides, readWords} from '../../core/text/read-offers';
import {foldWords, normalizeRideText} from '../../core/text/ride-text';
import type {TripSegment} from '../../core/text/trip-segment';
import {correctsOffer, readMovedPickup, tellsOfMove} from '../../pipeline/moved-pickup';
import {findDescribedRides, findNumberedRides} from '../../pipeline/named-ride';
import type {RideCard} from '../../pipeline/ride-card';
import {isPoster} from '../../pipeline/ride-posts';
import {isCancelled, isClosed} from '../../pipeline/ride-state';
import {CLAUSES, type Fate, readFate} from '../../pipeline/ride-talk';
import {isMine} from '../../store/ride-record';
import {isSameTrip, matchesOf} from '../rides';
import type {InboxDeps} from '.';
import {CANCEL, CONFIRM} from './answer-kinds';
import {listNamedRides, untilLeft} from './answered-post';
import type {Closing} from './closing';
import {isPlain, offersRide, type PosterNews} from './poster-news';
import {type NamedMessage, sentAtMs} from './records';
import {findLastAsked, type Topic} from './topic';

const KIND = {given: CONFIRM, off: CANCEL};

/** What a poster tells the whole group of an offer that is still open: it is gone, or leaves at another hour. */
export function createToldOffers(deps: InboxDeps, {findJustPosted}: PosterNews, {closeCard}: Closing) {
  const {rides} = deps;
  const statusOf = ({id}: RideCard) => rides.statusOf(id);
  const isUndecided = (card: RideCard) => statusOf(card) === 'PENDING';

  function hearTold(answer: NamedMessage, topic: Topic | undefined) {
    const {post, asked, words = ''} = topic ?? {};
    if (post?.senderId !== answer.senderId) {
      if (isPlain(answer)) hearPlain(answer);
      return;
    }
    const card = rides.state.getState().cards.find(one => post.names(one) && isUndecided(one));
    if (!card || card.alternateMatches) return;
    if (!asked) rides.postpone(card, words);
    else if (readFate(words) === 'given') closeCard(card, CONFIRM, answer);
  }

  /** Those of the group that the poster still has, or that he has given to the driver. */
  function listOffersOf(answer: NamedMessage): RideCard[] {
    const isOpen = (card: RideCard) => isMine(statusOf(card)) || (isUndecided(card) && !isClosed(card));
    const isHis = (card: RideCard) => card.message.groupId === answer.threadId && isPoster(answer, card);
    return rides.state.getState().cards.filter(card => isHis(card) && isOpen(card));
  }

  /** "Mỹ Đình có xe rồi, 9h xong", written to nobody: each word is for the offer that stands beside it, or for the last one. */
  function hearPlain(answer: NamedMessage) {
    const cards = listOffersOf(answer);
    if (cards.length === 0) return;
    const text = untilLeft(answer.text);
    const offers = cards.flatMap(card => matchesOf(card).map(({segment}) => segment));
    let isNamed = false;
    for (const clause of text.split(CLAUSES)) {
      const fate = readFate(clause);
      if (!(fate || tellsOfMove(clause)) || offersRide(clause)) continue;
      const described = findDescribedRides(clause, offers, sentAtMs(answer));
      const named = described.length > 0 ? described : cards.flatMap(card => findNumbered(clause, card));
      isNamed ||= named.length > 0;
      const card = named.length === 1 ? cards.find(one => holds(one, named)) : undefined;
      if (card) tell(card, named, fate, answer);
    }
    if (!isNamed && text === answer.text && cards.every(isUndecided)) hearOfLast(cards, answer);
  }

  const holds = (card: RideCard, [ride]: readonly TripSegment[]) =>
    matchesOf(card).some(({segment}) => ride && (segment === ride || isSameTrip(segment, ride)));

  /** "Số 2 xong" */
  const findNumbered = (text: string, card: RideCard): readonly TripSegment[] =>
    card.alternateMatches ? findNumberedRides(text, readRides(card.message.text, card.message.receivedAtMs)) : [];

  /** Of a list some rides may be gone; none named: all are. */
  function tell(card: RideCard, named: readonly TripSegment[], fate: Fate | undefined, answer: NamedMessage) {
    if (!isUndecided(card)) return;
    if (!fate && !card.alternateMatches) rides.postpone(card, answer.text);
    if (fate && (named.length === 0 || !rides.leaveOtherRides(card, named))) closeCard(card, KIND[fate], answer);
  }

  /** He names none: "hết rồi em" is for who has just asked, and all else for what he has posted last. */
  function hearOfLast(cards: readonly RideCard[], answer: NamedMessage) {
    const {text} = answer;
    const fate = readFate(text);
    if (!(fate || tellsOfMove(text)) || offersRide(text)) return;
    const asked = isToOne(text) ? findLastAsked(deps, answer) : undefined;
    const card = asked ? cards.find(asked.post.names) : findJustPosted(cards, answer, ALL_GONE.test(foldWords(text)));
    // "Đường nhựa hết rồi a, xe gầm thấp vào tận nhà" is talk.
    const isAboutIt = text.length <= MAX_PLAIN && readWords(text).departureMinute === null;
    if (!card || !(asked || isAboutIt || readMovedPickup(text, card) !== undefined)) return;
    tell(card, asked ? listNamedRides(asked.post, answer, asked.asked) : [], fate, answer);
  }

  /** He writes an offer once more: it is gone, "9h Đội Cấn - SB 200k hết", or leaves at another hour. */
  function hearPostedAnew(answer: NamedMessage) {
    const {text} = answer;
    if (correctsOffer(text)) hearCorrected(answer);
    if (!text.split('\n').some(line => saysGone(normalizeRideText(line), line))) return;
    const posted = readRides(text, sentAtMs(answer));
    const isOpen = (ride: TripSegment) => posted.some(other => !other.isNoiseOrTaken && isSameTrip(other, ride));
    const gone = posted.filter(ride => ride.noiseReason === 'ALREADY_TAKEN' && !isOpen(ride));
    for (const card of listOffersOf(answer)) {
      const closed = matchesOf(card).flatMap(({segment}) =>
        gone.some(one => isSameTrip(one, segment)) ? segment : [],
      );
      if (closed.length > 0) tell(card, closed, 'given', answer);
    }
  }

  /** "Nội Bài về Long Biên 15h, em nhầm giờ ạ": the ride that he posted before moves, and stays one. */
  function hearCorrected(answer: NamedMessage) {
    const {text} = answer;
    const isOpen = (card: RideCard) =>
      isUndecided(card) ? !isClosed(card) : statusOf(card) === 'ACCEPTED' && !isCancelled(card);
    const cards = rides.state.getState().cards.filter(card => isOpen(card) && isPoster(answer, card));
    const [before, ...others] = cards.filter(card => readMovedPickup(text, card) !== undefined);
    if (!before || others.length > 0) return;
    rides.postpone(before, text);
    // The phone's notification may have come first, and made another card of it.
    for (const card of cards.filter(({message}) => message.text.trim() === text.trim())) {
      rides.closeRide(card.id, CONFIRM.mark(answer.senderName, card));
      rides.handleDismissCard(card.id);
    }
  }

  return {hearTold, hearPostedAnew};
}

/** Who says at more length that something is gone, and names no ride, may mean anything. */
const MAX_PLAIN = 40;

/** "Hết rồi em", "có xe rồi em ơi"; not "hết rồi anh em". */
const isToOne = (text: string): boolean => TO_ONE.test(foldWords(text).replace('anh em', ''));
const TO_ONE = / (?:em|e|anh|bac|ban|chu)(?: (?:oi|nhe|nha|a))*$/;

/** Said below a list, it is about all of its rides. */
const ALL_GONE = /\b(?:het|du|kin|full|done)\b/;
