import {parseTripSegment} from '../../core/text/parse-trip-segment';
import {joinAccents, typedWord} from '../../core/text/words';
import {detectClosedPost, detectGroupRefusal} from '../../pipeline/group-replies';
import {correctsOffer, readMovedPickup, tellsOfMove} from '../../pipeline/moved-pickup';
import {findDescribedRides} from '../../pipeline/named-ride';
import type {RideCard} from '../../pipeline/ride-card';
import {isPoster} from '../../pipeline/ride-posts';
import {isCancelled, isClosed} from '../../pipeline/ride-state';
import {isMine} from '../../store/ride-record';
import {matchesOf} from '../rides';
import type {InboxDeps} from '.';
import {CANCEL, CONFIRM, callsOff} from './answer-kinds';
import {readQuote, withoutNames} from './answered-post';
import type {AskedDriver} from './asked-driver';
import type {Closing} from './closing';
import {isPlain, offersRide, type PosterNews} from './poster-news';
import {type NamedMessage, sentAtMs} from './records';

/** What a poster tells the whole group of an offer that is still open: it is gone, or leaves at another hour. */
export function createToldOffers({rides}: InboxDeps, {findJustPosted}: PosterNews, {closeCard}: Closing) {
  const statusOf = ({id}: RideCard) => rides.statusOf(id);
  const isUndecided = (card: RideCard) => statusOf(card) === 'PENDING';

  function hearTold(answer: NamedMessage, toOther: AskedDriver | undefined) {
    const quoted = readQuote(answer);
    const post = toOther?.post ?? (quoted?.senderId === answer.senderId ? quoted : undefined);
    const card = post ? rides.state.getState().cards.find(post.names) : findToldOffer(answer);
    if (!post && (!card || card.alternateMatches)) hearPartGone(answer);
    if (!card || !isUndecided(card) || card.alternateMatches) return;
    const words = withoutNames(answer);
    const isGone = post ? toOther && detectGroupRefusal(words) : detectClosedPost(words);
    if (!post && callsOff(words)) closeCard(card, CANCEL, answer);
    else if (isGone) closeCard(card, CONFIRM, answer);
    else if (!toOther) rides.postpone(card, words);
  }

  /** "Mỹ Đình có xe rồi, còn Long Biên" leaves the other rides of a list open. */
  function hearPartGone(answer: NamedMessage) {
    const gone = isPlain(answer) ? answer.text.split(/[,.;\n]/).filter(detectClosedPost) : [];
    if (gone.length === 0) return;
    const isList = (card: RideCard) =>
      card.alternateMatches && isUndecided(card) && card.message.groupId === answer.threadId && isPoster(answer, card);
    for (const card of rides.state.getState().cards.filter(isList)) {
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
  function findToldOffer(answer: NamedMessage): RideCard | undefined {
    const {text, threadId} = answer;
    const isOpen = (card: RideCard) => isMine(statusOf(card)) || (isUndecided(card) && !isClosed(card));
    const isHis = (card: RideCard) => isOpen(card) && card.message.groupId === threadId && isPoster(answer, card);
    const tellsNews = isPlain(answer) && (detectClosedPost(text) || callsOff(text) || tellsOfMove(text));
    const cards = tellsNews ? rides.state.getState().cards.filter(isHis) : [];
    if (cards.length === 0 || offersRide(text) || SOME_LEFT.test(joinAccents(text))) return undefined;
    const segments = cards.map(({match}) => match.segment);
    const [named, ...others] = findDescribedRides(text, segments, sentAtMs(answer));
    if (named) return others.length > 0 ? undefined : cards.find(({match}) => match.segment === named);
    const last = cards.some(card => isMine(statusOf(card))) ? undefined : findJustPosted(cards, answer);
    // "Đường nhựa hết rồi a, xe gầm thấp vào tận nhà" is talk.
    const isAboutIt = text.length <= MAX_PLAIN && parseTripSegment(text).departureMinute === null;
    return last && (isAboutIt || readMovedPickup(text, last) !== undefined) ? last : undefined;
  }

  return {hearTold, hearCorrected};
}

/** Who says at more length that something is gone, and names no ride, may mean anything. */
const MAX_PLAIN = 40;

/** "Hà Đông hết rồi, còn Cầu Giấy thôi" */
const SOME_LEFT = typedWord('(?:còn|chưa)');
