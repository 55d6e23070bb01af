import {pruneMap} from '../../base/newest-last';
import {readRides, readWords} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {
  detectGroupCancelMessage,
  detectGroupClaimMessage,
  detectGroupConfirmMessage,
} from '../../pipeline/group-replies';
import {findDescribedRides, findNamedRides, findNumberedRides, mayMeanRide} from '../../pipeline/named-ride';
import type {RideCard} from '../../pipeline/ride-card';
import {ENDS} from '../../pipeline/ride-state';
import {CLAUSES, givesRideBack, readFate, saysYes, takesRide} from '../../pipeline/ride-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import {isMine} from '../../store/ride-record';
import {isSameTrip, matchesOf, postIdsOf} from '../rides';
import type {InboxDeps} from '.';
import {createHisRides} from './his-rides';
import {createMeaning, listOffers, type MeantOffer, withoutNames} from './meant-offer';
import {createOwnWords} from './own-words';
import {type NamedMessage, sentAtMs} from './records';

const MAX_EARLY = 200;

export type Talk = ReturnType<typeof createTalk>;

/** What people write below offers: one is taken, its poster has chosen a driver, or it is off. */
export function createTalk(deps: InboxDeps) {
  const {rides} = deps;
  /** What was said of offers that the app has not read yet: history comes from its end, and a spoken offer is put into words. */
  const early = new Set<NamedMessage>();
  function keepForLater(said: NamedMessage) {
    early.add(said);
    pruneMap(early, MAX_EARLY);
  }
  const meaning = createMeaning(deps);
  const hisRides = createHisRides(deps, meaning);
  const ownWords = createOwnWords(deps, meaning, keepForLater);

  /** True: the message is an answer, and no offer itself. */
  function processGroupLifecycleMessage(message: NamedMessage, text: string, receivedAtMs: number): boolean {
    if (message.threadType !== 'GROUP' || message.isSelf) return false;
    const answer = {...message, text, receivedAtMs};
    const reply = readReply(text);
    const isPost = !reply && !answer.quote && listOffers(text).length > 0;
    const isNamed = !answer.quote && endNamed(answer);
    if (isPost || isNamed) return reply !== undefined;
    const meant = meaning.findMeant(answer);
    if (meant) ownWords.hearYes(answer, meant);
    hisRides.hear(answer, meant);
    if (meant) settle(answer, meant, reply);
    else if (reply) keepForLater(answer);
    return reply !== undefined;
  }

  /** "Hà Đông có xe rồi", or a list posted anew with "xong" behind a ride. True: its poster has named some of her offers. */
  function endNamed(answer: NamedMessage): boolean {
    const isOffered = (card: RideCard) => card.message.groupId === answer.threadId && rides.isOpen(card);
    const cards = rides.cardsOf(answer).filter(isOffered);
    const offered = cards.flatMap(card => matchesOf(card).map(({segment}) => segment));
    const listNumbered =
      (words: string) =>
      ({alternateMatches, message}: RideCard) =>
        alternateMatches ? findNumberedRides(words, readRides(message.text, message.receivedAtMs)) : [];
    const find = (words: string) => {
      const word = readGone(words);
      const described = word ? findDescribedRides(words, offered, sentAtMs(answer)) : [];
      const [ride, ...others] = described.length > 0 ? described : cards.flatMap(listNumbered(words));
      return word && ride && others.every(other => isSameTrip(other, ride)) ? [{word, ride}] : [];
    };
    const told = readRides(cards.length > 0 ? withoutNames(answer) : '').flatMap(({rawSegment}) => {
      const clauses = rawSegment.split(CLAUSES).flatMap(find);
      return clauses.length > 0 ? clauses : find(rawSegment);
    });
    for (const {word, ride} of told) {
      const isOf = (card: RideCard) => matchesOf(card).some(({segment}) => isSameTrip(segment, ride));
      for (const card of cards.filter(isOf)) end(card, word, answer, [ride]);
    }
    return told.length > 0;
  }

  function settle(answer: NamedMessage, meant: MeantOffer, reply: Word | undefined) {
    const {post, asked} = meant;
    const {quote, senderId, senderName} = answer;
    const cards = meaning.listCards(post, answer);
    const isBack = givesRideBack(answer.text) && cards.some(({takenByName}) => takenByName === senderName);
    const word = isBack ? 'open' : judge(answer, meant, reply);
    if (!word) return;
    if (quote && cards.length === 0) keepForLater(answer);
    const free = cards.filter(card => !isMine(rides.statusOf(card.id)));
    const words = withoutNames(answer);
    if (word === 'open') {
      const taker = post.senderId === senderId ? asked?.senderName : senderName;
      for (const card of free) {
        if (!taker && !card.alternateMatches) rides.postpone(card, words); // "Khách 15h mới hạ" below the offer.
        const isHis = card.takenByName === taker && card.confirmedTakenByName !== senderName;
        if (!taker || isHis) rides.reopenRide(card);
      }
      return;
    }
    const offered = readRides(post.text, post.timestampMs);
    const named = offered.length > 1 ? listNamed(answer, asked, offered) : [];
    // "Ok" below a list takes one of its rides, and nobody knows which. "Mỹ Đình có xe rồi" is about none that he sees.
    const isOther = post.senderId === senderId && !offered.some(ride => mayMeanRide(words, ride));
    if (!quote && (isOther || (offered.length > 1 && named.length === 0))) return;
    if (quote && named.length === 0) rides.recordTakenMessageId(...postIdsOf(post));
    // Its poster may have added rides to a list since: these are left.
    const listGone = ({alternateMatches}: RideCard) => (alternateMatches && named.length === 0 ? offered : named);
    for (const card of free) end(card, word, answer, listGone(card));
  }

  function end(card: RideCard, word: Word, {senderName}: NamedMessage, gone: readonly TripSegment[]) {
    if (gone.length > 0 && rides.leaveOtherRides(card, gone)) return;
    rides.recordTakenMessageId(card.id, ...postIdsOf(card.zaloQuoteRef)); // Ends an answer that waits, too.
    rides.closeRide(card.id, ENDS[word](senderName, card));
  }

  /** Offers have been read: what was said to them before now counts. */
  function catchUp(posts: readonly NamedMessage[]) {
    const sinceMs = Math.min(...posts.map(sentAtMs));
    const answers = [...early].filter(answer => sentAtMs(answer) >= sinceMs);
    for (const answer of answers.sort((a, b) => sentAtMs(a) - sentAtMs(b))) {
      early.delete(answer);
      if (answer.isSelf) ownWords.follow(answer);
      else processGroupLifecycleMessage(answer, answer.text, answer.receivedAtMs);
    }
  }

  return {
    processGroupLifecycleMessage,
    hearPrivately: hisRides.hearPrivately,
    followOwnWords: ownWords.follow,
    catchUp,
  };
}

/** The rides of a list that the answer names, or what it answers: "em nhận số 2", and "ok em" to that. */
function listNamed(answer: NamedMessage, asked: LiveChatMessage | undefined, offered: readonly TripSegment[]) {
  const words = withoutNames(answer);
  const telling = words.split(CLAUSES).filter(clause => readReply(clause) ?? readGone(clause)); // "Hà Đông hết rồi, còn Cầu Giấy"
  const said = [telling.join(' '), words].map(text => ({text, timestampMs: sentAtMs(answer)}));
  const named = [...said, ...(asked ? [asked] : [])].map(one => findNamedRides(one.text, offered, one.timestampMs));
  return named.find(({length}) => length > 0) ?? [];
}

type Word = keyof typeof ENDS;

/** The short replies that settle an offer, whoever writes them. */
function readReply(text: string): Word | undefined {
  if (detectGroupCancelMessage(text)) return 'off';
  if (detectGroupConfirmMessage(text)) return 'given';
  return detectGroupClaimMessage(text) && takesRide(text) ? 'claim' : undefined;
}

/** What makes a post no offer any more tells the same below it. */
function readGone(text: string): Word | undefined {
  const reasons = readRides(text).map(({noiseReason}) => noiseReason);
  if (reasons.includes('CANCELLED')) return 'off';
  return reasons.includes('ALREADY_TAKEN') ? 'given' : undefined;
}

/**
 * What an answer does to the offer. A claim is only one until the poster says yes: with more than that he refuses it, and so he
 * does when he goes on below his own post.
 */
function judge(answer: NamedMessage, {post, asked}: MeantOffer, reply: Word | undefined): Word | 'open' | undefined {
  const {text, quote, senderId} = answer;
  if (post.senderId !== senderId) return reply;
  const isToAll = quote !== undefined && !asked;
  const gone = reply === 'off' ? reply : (readGone(text) ?? (isToAll ? readFate(text) : undefined));
  if (gone) return gone;
  const isGiven = reply ?? (!isToAll && (saysYes(text) || readWords(text).phoneNumbers.length > 0));
  if (isGiven) return 'given';
  return quote || asked ? 'open' : undefined;
}
