import {pruneMap} from '../../base/newest-last';
import {findDescribedRides, mayMeanRide} from '../../core/named-ride';
import {readRides, readWords} from '../../core/text/read-offers';
import {foldTalk} from '../../core/text/talk';
import {CLAUSES} from '../../core/text/told/clauses';
import type {TripSegment} from '../../core/text/trip-segment';
import {findCustomerPhone} from '../../model/rides/told-numbers';
import type {RideCard} from '../../ride/ride-card';
import {isGone, isHis} from '../../ride/ride-state';
import {closesOffer, givesRideBack, readFate, takesRide, wantsRide} from '../../ride/ride-talk';
import {detectGroupCancelMessage, detectGroupClaimMessage, detectGroupConfirmMessage} from '../../ride/short-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import {isSameTrip, matchesOf} from '../rides';
import type {InboxDeps} from '.';
import {createHisRides} from './his-rides';
import {createMeaning, listNamed, listOffers, type MeantOffer, stoodBy, withoutNames} from './meant-offer';
import {createOwnWords, givesToTaker} from './own-words';
import {type NamedMessage, sentAtMs} from './records';

export type Talk = ReturnType<typeof createTalk>;

/** What people write below offers: one is taken, its poster has chosen a driver, or it is off. */
export function createTalk(deps: InboxDeps) {
  const {rides, broadcast} = deps;
  /** What was said of offers that the app has not read yet: history comes from its end, and a spoken offer is put into words. */
  const early = new Set<NamedMessage>();
  function keepForLater(said: NamedMessage) {
    early.add(said);
    pruneMap(early, 200);
  }
  const meaning = createMeaning(deps);
  const {findMeant, follow, listJustSaid, listCards} = meaning;
  const hisRides = createHisRides(deps, meaning);
  const ownWords = createOwnWords(deps, meaning, keepForLater);

  /** What a message does to the offers above it. True: it can't be an offer itself. */
  function processGroupLifecycleMessage(message: NamedMessage): boolean {
    const {text, threadType} = message;
    if (threadType !== 'GROUP') return false;
    const mentions = message.mentions.filter(({type}) => type !== 1); // "@All" calls nobody.
    const isMentioningSelf = message.isMentioningSelf && mentions.length === message.mentions.length;
    const talk = {...message, mentions, isMentioningSelf};
    const short = readShortTalk(text);
    const isPost = !short && !talk.quote && mentions.length === 0 && listOffers(text).length > 0;
    const meant = isPost ? undefined : findMeant(talk);
    const isYesToHim = ownWords.hearYes(talk, meant);
    const isToDriver = (!isPost && hisRides.hear(talk, meant)) || isYesToHim;
    const isNamed = mentions.length === 0 && endNamed(talk);
    const isRead = isToDriver || isNamed || (meant && settle(talk, meant, short));
    if (!isRead && (short ?? meant ?? readGone(text))) keepForLater(talk);
    // "Đón khách ở cột 9 nhé em" is said to the driver whose "em nhận" it answers, and offers no ride from there.
    const isAnswer = talk.quote ? meant?.asked !== undefined : isToDriver && readWords(text).priceVnd === null;
    const isInstruction = isAnswer && listOffers(text).length === 0;
    return short !== undefined || isInstruction;
  }

  /** In private, too, a poster gives the driver the ride of which he has written in a group, or to her. */
  function hearPrivately(talk: NamedMessage) {
    const own = talk.isSelf ? [] : listJustSaid(sentAtMs(talk)).filter(one => one.outgoing);
    // The customer's number is for the ride that he has asked for, "ok em" for his last words to her.
    const asked = findCustomerPhone(talk.text) ? own.filter(({text}) => wantsRide(text)) : undefined;
    const isLast = ({threadId}: LiveChatMessage) => !asked && threadId === talk.threadId;
    for (const one of [...(asked ?? []), ...own]) {
      if (ownWords.hearYes(talk, follow(one, talk)) || isLast(one)) break;
    }
    rides.followDirectMessage(talk, talk.receivedAtMs);
    if (!talk.isSelf) hisRides.hear(talk);
  }

  /** "Hà Đông có xe rồi", or a list posted anew with "xong" behind a ride. True: its poster has named some of her offers. */
  function endNamed(talk: NamedMessage): boolean {
    const isOffered = (card: RideCard) =>
      card.message.groupId === talk.threadId &&
      rides.statusOf(card.id) === 'PENDING' &&
      !isGone(card) &&
      stoodBy(talk, card);
    const told = readRides(withoutNames(talk));
    const isOffer = told.every(({priceVnd, noiseReason}) => priceVnd && !noiseReason);
    const cards = isOffer ? [] : rides.cardsOf(talk).filter(isOffered);
    if (cards.length === 0) return false; // As for most messages.
    const parts = told.flatMap(one => (one.priceVnd ? one.rawSegment : one.rawSegment.split(CLAUSES)));
    const named = parts.flatMap(text => {
      const word = readGone(text);
      if (!word) return [];
      const said = {text, timestampMs: sentAtMs(talk)};
      const offered = cards.flatMap(card => matchesOf(card).map(({segment}) => segment));
      const described = findDescribedRides(text, offered, said.timestampMs);
      const numbered = () =>
        cards.flatMap(({message}) => listNamed({...message, timestampMs: message.receivedAtMs}, said));
      const [ride, ...others] = described.length > 0 ? described : numbered();
      return ride && others.every(other => isSameTrip(other, ride)) ? {word, ride} : [];
    });
    for (const {word, ride} of named) {
      // Anew, as the ride before has left its card.
      for (const card of rides.cardsOf(talk).filter(isOffered)) end(card, word, talk, [ride]);
      broadcast.hearGone(talk, [ride], word === 'off');
    }
    return named.length > 0;
  }

  /** False: the driver sees no such offer, or not yet. */
  function settle(talk: NamedMessage, meant: MeantOffer, short: Word | undefined): boolean {
    const {post, asked} = meant;
    const {text, senderId, senderName} = talk;
    const word = judge(talk, meant, short);
    if (asked && !asked.quoteMsgId && word && word !== 'open') freeOthers(talk, asked);
    const givesBack = givesRideBack(text);
    if (!word && !givesBack) return true; // As most talk.
    const cards = listCards(post, talk);
    const free = cards.filter(card => !isHis(card, rides.statusOf(card.id)));
    const taken = post.senderId === senderId ? [] : free.filter(({takenByName}) => takenByName === senderName);
    if (givesBack && taken.length > 0) taken.forEach(rides.reopenRide);
    else if (word === 'open') offerAgain(free, talk, asked?.senderName);
    else if (word) endMeant(free, word, talk, meant);
    return cards.length > 0;
  }

  /** Its poster goes on offering a ride: to all, or she has not given it to the driver who wants it. */
  function offerAgain(cards: readonly RideCard[], talk: NamedMessage, taker: string | undefined) {
    for (const card of cards) {
      if (!taker && !card.alternateMatches) rides.postpone(card, withoutNames(talk)); // "Khách 15h mới hạ" below the offer.
      const isOfTaker = card.takenByName === taker && card.confirmedTakenByName !== talk.senderName;
      if (!taker || isOfTaker) rides.reopenRide(card);
    }
  }

  /** "Nhận ạ" without a quote has passed for a claim of the newest offer, until another poster answers it: it meant hers. */
  function freeOthers(talk: NamedMessage, asked: LiveChatMessage) {
    const {post} = follow(asked, asked) ?? {};
    const isFree = ({takenByName, ...card}: RideCard) => takenByName === asked.senderName && !isGone(card);
    if (post && post.senderId !== talk.senderId) listCards(post, talk).filter(isFree).forEach(rides.reopenRide);
  }

  function endMeant(cards: readonly RideCard[], word: Word, talk: NamedMessage, {post, asked}: MeantOffer) {
    const {quote, ...said} = talk;
    const words = withoutNames(talk);
    const isHers = post.senderId === talk.senderId;
    const isNoneLeft = (readGone(words) ?? readFate(words)) !== undefined;
    // By "ok em" below her own post she answers who has just asked, by "hết rồi em" all.
    const taker = asked ?? (isHers && !isNoneLeft ? findMeant(said)?.asked : undefined);
    const offered = readRides(post.text, post.timestampMs);
    const {first, ended, hasLeft} = isHers ? cutEnding(words) : {first: words, ended: words, hasLeft: false};
    const say = (text: string) => ({text, timestampMs: sentAtMs(talk)});
    // By "ok em, Hà Đông ai đi không" she gives away what was asked for.
    const named = listNamed(post, say(first), ...(taker ? [taker] : []), say(ended));
    // "Ok" below a list takes one of its rides, and nobody knows which. "Mỹ Đình có xe rồi" is not about a ride to Hà Đông.
    const isOther = isHers && !offered.some(ride => mayMeanRide(words, ride));
    const isUnclear = offered.length > 1 && named.length === 0;
    if ((!quote && (isOther || isUnclear)) || (isUnclear && hasLeft)) return;
    // Its poster may have added rides to a list since.
    for (const card of cards) end(card, word, talk, card.alternateMatches && named.length === 0 ? offered : named);
    /** Of a list she gives one ride to whom she answers or calls. */
    const isForOne = isNoneLeft ? taker && givesToTaker(taker, talk) : taker || talk.mentions.length > 0;
    if (isHers && (named.length > 0 || offered.length === 1 || !isForOne))
      broadcast.hearGone(talk, named.length > 0 ? named : offered, word === 'off');
  }

  /** Ends these rides of a card; where none is named, all of them. */
  function end(card: RideCard, word: Word, {senderName}: NamedMessage, gone: readonly TripSegment[]) {
    if (gone.length === 0 || !rides.leaveOtherRides(card, gone)) rides.endRide(card, word, senderName);
  }

  /** Offers have been read: what was said to them before now counts. */
  function catchUp(posts: readonly NamedMessage[]) {
    const sinceMs = Math.min(...posts.map(sentAtMs));
    const said = [...early].filter(talk => sentAtMs(talk) >= sinceMs);
    for (const talk of said.sort((a, b) => sentAtMs(a) - sentAtMs(b))) {
      early.delete(talk);
      if (talk.isSelf) ownWords.follow(talk);
      else processGroupLifecycleMessage(talk);
    }
  }

  return {
    findMeant,
    processGroupLifecycleMessage,
    hearPrivately,
    hearReaction: hisRides.hearReaction,
    tell: hisRides.tell,
    followOwnWords: ownWords.follow,
    catchUp,
  };
}

type Word = 'off' | 'given' | 'claim';

/** The few words that settle an offer, whoever writes them. */
function readShortTalk(text: string): Word | undefined {
  if (detectGroupCancelMessage(text)) return 'off';
  if (detectGroupConfirmMessage(text)) return 'given';
  return detectGroupClaimMessage(text) && takesRide(text) ? 'claim' : undefined;
}

/** The words that make a post no offer any more mean the same below it. */
function readGone(text: string): Word | undefined {
  const reasons = readRides(text).map(({noiseReason}) => noiseReason);
  if (reasons.includes('CANCELLED')) return 'off';
  return reasons.includes('ALREADY_TAKEN') ? 'given' : undefined;
}

/**
 * What talk does to an offer. "Em nhận" claims it. Its poster gives it to who has said so by a yes or the customer's number, and
 * ends it by "ok", "xong" or "hết rồi". Anything else that she answers, or writes below her quoted post, offers it again.
 */
function judge(talk: NamedMessage, {post, asked}: MeantOffer, short: Word | undefined): Word | 'open' | undefined {
  const {quote, senderId} = talk;
  if (post.senderId !== senderId) return short;
  const text = withoutNames(talk);
  const isAnswer = quote !== undefined || asked !== undefined;
  const gone = short === 'off' ? short : (readGone(text) ?? (isAnswer ? readFate(text) : undefined));
  if (gone) return gone;
  if (closesOffer(text) || (asked && givesToTaker(asked, talk))) return 'given';
  return isAnswer ? 'open' : undefined;
}

/** The words by which a poster ends rides, up to those that she still has: "ok em, còn 13h thôi ạ". */
function cutEnding(words: string) {
  const clauses = words.split(CLAUSES);
  const left = clauses.findIndex(clause => LEFT.test(foldTalk(clause)));
  const ended = left < 0 ? clauses : clauses.slice(0, left);
  return {first: ended[0] ?? '', ended: ended.join(), hasLeft: left >= 0};
}
/** Not "còn 13h thì hết rồi". */
const LEFT = /^con\b(?!.* roi\b)/;
