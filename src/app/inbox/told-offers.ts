import {readRides, readWords} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import type {TripSegment} from '../../core/text/trip-segment';
import {correctsOffer, readMovedPickup, tellsOfMove} from '../../pipeline/moved-pickup';
import {findDescribedRides, findNumberedRides} from '../../pipeline/named-ride';
import type {RideCard} from '../../pipeline/ride-card';
import {isPoster} from '../../pipeline/ride-posts';
import {isCancelled, isClosed} from '../../pipeline/ride-state';
import {isMine} from '../../store/ride-record';
import {isSameTrip, matchesOf} from '../rides';
import type {InboxDeps} from '.';
import {type AnswerKind, CANCEL, CONFIRM} from './answer-kinds';
import {type AnsweredPost, listNamedRides, readQuote, untilLeft, withoutNames} from './answered-post';
import {type AskedDriver, findLastAsked, isToOne} from './asked-driver';
import type {Closing} from './closing';
import {callsOff, isGiven, isPlain, offersRide, type PosterNews} from './poster-news';
import {type NamedMessage, sentAtMs} from './records';

/** What a poster speaks of; of a list maybe one ride. */
interface ToldOffer {
  card?: RideCard | undefined;
  ride?: TripSegment | undefined;
}

/** What a poster tells the whole group of an offer that is still open: it is gone, or leaves at another hour. */
export function createToldOffers(deps: InboxDeps, {findJustPosted}: PosterNews, {closeCard}: Closing) {
  const {rides} = deps;
  const statusOf = ({id}: RideCard) => rides.statusOf(id);
  const isUndecided = (card: RideCard) => statusOf(card) === 'PENDING';

  function hearTold(answer: NamedMessage, toOther: AskedDriver | undefined) {
    if (isPlain(answer)) hearPostedAsGone(answer);
    const quoted = readQuote(answer);
    const post = toOther?.post ?? (quoted?.senderId === answer.senderId ? quoted : undefined);
    const {card, ride} = post ? findPosted(post) : findToldOffer(answer);
    if (!post && !card) hearPartGone(answer);
    if (!card || !isUndecided(card) || (post && card.alternateMatches)) return;
    const words = withoutNames(answer);
    const isGone = post ? toOther && isGiven(words) : isGiven(untilLeft(words));
    if (!post && callsOff(words)) closeRides(card, ride ? [ride] : [], CANCEL, answer);
    else if (isGone) closeRides(card, ride ? [ride] : [], CONFIRM, answer);
    else if (!toOther && !card.alternateMatches) rides.postpone(card, words);
  }

  const findPosted = (post: AnsweredPost): ToldOffer => ({card: rides.state.getState().cards.find(post.names)});

  /** Of a list some rides may be gone; none named: all are. */
  function closeRides(card: RideCard, gone: readonly TripSegment[], kind: AnswerKind, answer: NamedMessage) {
    if (gone.length === 0 || !rides.leaveOtherRides(card, gone)) closeCard(card, kind, answer);
  }

  /** "9h Đội Cấn - SB 200k hết": he writes his offer once more, to say that it is gone. */
  function hearPostedAsGone(answer: NamedMessage) {
    const cards = listOffersOf(answer).filter(isUndecided);
    const posted = cards.length > 0 ? readRides(answer.text, sentAtMs(answer)) : [];
    const isOpen = (ride: TripSegment) => posted.some(other => !other.isNoiseOrTaken && isSameTrip(other, ride));
    const gone = posted.filter(ride => ride.noiseReason === 'ALREADY_TAKEN' && ride.priceVnd !== null && !isOpen(ride));
    if (gone.length === 0) return;
    const isGone = (ride: TripSegment) => gone.some(other => isSameTrip(other, ride));
    for (const card of cards) {
      const closed = matchesOf(card).flatMap(({segment}) => (isGone(segment) ? segment : []));
      if (closed.length > 0) closeRides(card, closed, CONFIRM, answer);
    }
  }

  /** "Mỹ Đình có xe rồi, 9h xong": several rides of a list. */
  function hearPartGone(answer: NamedMessage) {
    const lists = isPlain(answer)
      ? listOffersOf(answer).filter(card => card.alternateMatches && isUndecided(card))
      : [];
    const gone = lists.length > 0 ? answer.text.split(/[,.;\n]/).filter(isGiven) : [];
    if (gone.length === 0) return;
    for (const card of lists) {
      const offered = matchesOf(card).map(({segment}) => segment);
      const named = gone.flatMap(words => findDescribedRides(words, offered, sentAtMs(answer)));
      if (named.length > 0 && named.length < offered.length) rides.leaveOtherRides(card, named);
    }
  }

  /** "Nội Bài về Long Biên 15h, em nhầm giờ ạ": the ride that he posted before moves, and stays one. */
  function hearCorrected(answer: NamedMessage) {
    const {text} = answer;
    if (!isPlain(answer) || !correctsOffer(text)) return;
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

  /** "Cầu Giấy có xe rồi ạ", written to nobody: the offer that its poster names, or has just posted. */
  function findToldOffer(answer: NamedMessage): ToldOffer {
    const text = untilLeft(answer.text);
    const tellsNews = isPlain(answer) && (isGiven(text) || callsOff(text) || tellsOfMove(text));
    const cards = tellsNews && !offersRide(text) ? listOffersOf(answer) : [];
    if (cards.length === 0) return {};
    const offers = cards.flatMap(card => matchesOf(card).map(({segment: ride}) => ({card, ride})));
    const segments = offers.map(({ride}) => ride);
    const [named, ...others] = findDescribedRides(text, segments, sentAtMs(answer));
    if (named) return others.length > 0 ? {} : (offers.find(({ride}) => ride === named) ?? {});
    const [numbered, ...alike] = cards.flatMap(card => findNumbered(text, card));
    if (numbered) return alike.length > 0 ? {} : numbered;
    if (text !== answer.text || cards.some(card => isMine(statusOf(card)))) return {};
    const asked = isToOne(text) ? findLastAsked(deps, answer) : undefined;
    if (asked) {
      const [ride] = listNamedRides(asked.post, answer, asked.asked);
      return {card: cards.find(asked.post.names), ride};
    }
    const last = findJustPosted(cards, answer, ALL_GONE.test(foldWords(text)));
    // "Đường nhựa hết rồi a, xe gầm thấp vào tận nhà" is talk.
    const isAboutIt = text.length <= MAX_PLAIN && readWords(text).departureMinute === null;
    return last && (isAboutIt || readMovedPickup(text, last) !== undefined) ? {card: last} : {};
  }

  /** "Số 2 xong" */
  const findNumbered = (text: string, card: RideCard): ToldOffer[] =>
    card.alternateMatches
      ? findNumberedRides(text, readRides(card.message.text, card.message.receivedAtMs)).map(ride => ({card, ride}))
      : [];

  /** Those of the group that the poster still has, or that he has given to the driver. */
  function listOffersOf(answer: NamedMessage): RideCard[] {
    const isOpen = (card: RideCard) => isMine(statusOf(card)) || (isUndecided(card) && !isClosed(card));
    const isHis = (card: RideCard) => card.message.groupId === answer.threadId && isPoster(answer, card);
    return rides.state.getState().cards.filter(card => isHis(card) && isOpen(card));
  }

  return {hearTold, hearCorrected};
}

/** Who says at more length that something is gone, and names no ride, may mean anything. */
const MAX_PLAIN = 40;

/** Said below a list, it is about all of its rides. */
const ALL_GONE = /\b(?:het|du|kin|full|done)\b/;
