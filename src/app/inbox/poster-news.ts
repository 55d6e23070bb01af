import {readWords} from '../../core/text/read-offers';
import {foldTalk} from '../../core/text/talk';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {readMovedPickup} from '../../pipeline/moved-pickup';
import {findDescribedRides, mayMeanRide} from '../../pipeline/named-ride';
import {isAwaited} from '../../pipeline/one-car';
import type {RideCard} from '../../pipeline/ride-card';
import {isPoster} from '../../pipeline/ride-posts';
import {isCancelled} from '../../pipeline/ride-state';
import {CLAUSES, givesRide, readFate} from '../../pipeline/ride-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import type {InboxDeps} from '.';
import {CANCEL, CONFIRM} from './answer-kinds';
import {type AnsweredPost, describePost, findMeantPost, readOffered, withoutNames} from './answered-post';
import {findLastAsked, isToOne} from './asked-driver';
import {type NamedMessage, sentAtMs} from './records';

export type PosterNews = ReturnType<typeof createPosterNews>;

/** What a poster tells the driver of a ride that he has: it is off, somebody else's, or leaves at another hour. */
export function createPosterNews(deps: InboxDeps) {
  const {chat, rides} = deps;

  /** The driver has a ride, and its poster speaks to him in a busy group. True: it is his no more. */
  function hearPoster(answer: NamedMessage, quoted: AnsweredPost | undefined): boolean {
    const {threadId, isMentioningSelf} = answer;
    const isHis = (card: RideCard) =>
      rides.statusOf(card.id) === 'ACCEPTED' && !isCancelled(card) && isPoster(answer, card);
    const cards = rides.state.getState().cards.filter(isHis);
    if (cards.length === 0) return false;
    const isOwn = (message: LiveChatMessage) => message.outgoing === true && message.threadId === threadId;
    const said = isMentioningSelf ? chat.state.getState().chatMessages.find(isOwn) : undefined;
    const answered = cards.find(card => quoted?.takes(card));
    const called = said && cards.find(describePost(said).takes);
    const refused = answered ?? called;
    if (refused && hearRefusal(refused, answer)) return true;
    const listed = quoted ? cards.filter(quoted.names) : [];
    const meant = answered ?? findOnlyMeant(listed, answer) ?? (called && findOnlyRide(answer));
    const taken = cards.filter(card => wasTakenBefore(answer, card));
    const changed = meant ?? findPlainlyMeant(taken, answer);
    if (changed && hearCallOff(changed, answer)) return true;
    if (changed) rides.postpone(changed, withoutNames(answer));
    const isToHim = !saysYesAlone(withoutNames(answer)) && (meant || called || listed.length > 0);
    if (isToHim || mayRefuseDriver(answer)) showWords(answer);
    else if (!changed && isPlain(answer) && cards.some(card => tellsNews(answer.text, card))) showIfHis(answer);
    return false;
  }

  /** As if the poster had written to the driver in private. */
  const showWords = (answer: NamedMessage) =>
    rides.followDirectMessage({...answer, threadId: answer.senderId}, answer.receivedAtMs);

  /** "Hết rồi em", written to nobody after his "ok": he has to ask. */
  const mayRefuseDriver = (answer: NamedMessage) =>
    isPlain(answer) &&
    isToOne(answer.text) &&
    isGiven(answer.text) &&
    findLastAsked(deps, answer)?.asked.outgoing === true;

  /** "Khách huỷ rồi ạ", written to nobody, may be for the driver, who has a ride of that poster. */
  function showIfHis(answer: NamedMessage) {
    const {senderId, text} = answer;
    const isOfOther = findMeantPost(deps, answer, false)?.senderId === senderId; // He has just posted another one.
    if (!isOfOther && listWaiting(answer).some(({match}) => mayMeanRide(text, match.segment))) showWords(answer);
  }

  /** True: the poster has given the driver's ride to somebody else. */
  function hearRefusal(answered: RideCard, answer: NamedMessage): boolean {
    const words = withoutNames(answer);
    const card = isGiven(words) ? findMeantByClause(answered, answer, isGiven) : undefined;
    const isToAll = card === answered && givesRide(words.split(CLAUSES)[0] ?? ''); // "Ok em, có xe rồi nhé cả nhà"
    if (!card || isToAll || answer.receivedAtMs - (card.sentAcceptAtMs ?? 0) > DEFAULT_REPOST_DEDUP_MS) return false;
    rides.loseToOther(card, CONFIRM.mark(answer.senderName, card));
    return true;
  }

  /** True: nobody is to be driven. */
  function hearCallOff(answered: RideCard, answer: NamedMessage): boolean {
    const card = callsOff(withoutNames(answer)) && findMeantByClause(answered, answer, callsOff);
    if (!card) return false;
    rides.closeRide(card.id, CANCEL.mark(answer.senderName, card));
    return true;
  }

  /**
   * "Ok em 6h, khách 8h có xe rồi": the poster means the ride that he names beside such words, whichever he answers.
   * Undefined: none that is clear.
   */
  function findMeantByClause(answered: RideCard, answer: NamedMessage, says: (words: string) => boolean) {
    const text = withoutNames(answer);
    const words = text.split(/[,;.\n]/).find(says) ?? text;
    const own = rides.activeAcceptedRides().filter(card => isPoster(answer, card));
    const segments = own.map(({match}) => match.segment);
    const named = findDescribedRides(words, segments, sentAtMs(answer));
    if (named.includes(answered.match.segment)) return answered;
    if (named.length > 0) return named.length > 1 ? undefined : own.find(({match}) => match.segment === named[0]);
    const isOfOther = own.length > 1 && readWords(words).departureMinute !== null;
    return isOfOther || !mayMeanRide(words, answered.match.segment) ? undefined : answered;
  }

  /** The ride that the driver still has to drive for the poster. Of several he has to be asked which he means. */
  const findOnlyRide = (answer: NamedMessage) => findOnlyMeant(listWaiting(answer), answer);

  function listWaiting(answer: NamedMessage): RideCard[] {
    const {receivedAtMs} = answer;
    const isMeant = (card: RideCard) =>
      isPoster(answer, card) && wasTakenBefore(answer, card) && isAwaited(card, receivedAtMs);
    return rides.activeAcceptedRides().filter(isMeant);
  }

  const findOnlyMeant = (cards: readonly RideCard[], answer: NamedMessage) =>
    cards.length < 2 ? cards[0] : findNamed(cards, answer);

  /** "Khách 7h30 huỷ rồi nhé" means the customer of that hour. */
  function findNamed(cards: readonly RideCard[], answer: NamedMessage): RideCard | undefined {
    const segments = cards.map(({match}) => match.segment);
    const [named, ...others] = findDescribedRides(withoutNames(answer), segments, sentAtMs(answer));
    return others.length > 0 ? undefined : cards.find(({match}) => match.segment === named);
  }

  /** Of what was written to nobody. */
  const findPlainlyMeant = (cards: readonly RideCard[], answer: NamedMessage) =>
    isPlain(answer) && !offersRide(answer.text)
      ? (findNamed(cards, answer) ?? findJustPosted(cards, answer))
      : undefined;

  /** What a poster writes to nobody right after his post belongs to that, unless it names another ride. */
  function findJustPosted(cards: readonly RideCard[], answer: NamedMessage, isOfAll = false): RideCard | undefined {
    const hour = callsOff(withoutNames(answer)) ? undefined : null; // "Khách 14h huỷ" was to leave then.
    const post = findMeantPost(deps, answer, false, isOfAll ? DEFAULT_REPOST_DEDUP_MS : undefined, hour);
    if (post?.senderId !== answer.senderId || (!isOfAll && readOffered(post, answer).length > 1)) return undefined;
    return cards.find(card => post.names(card) && mayMeanRide(answer.text, card.match.segment));
  }

  /**
   * Once a driver has a ride, its poster goes on in private. "Em giao rồi" tells him there that all is well: only a
   * call-off takes the ride off him.
   */
  function hearPrivately(message: NamedMessage, receivedAtMs: number): void {
    rides.followDirectMessage(message, receivedAtMs);
    const answer = {...message, receivedAtMs};
    if (message.isSelf) return;
    const card = findOnlyRide(answer);
    if (card && hearCallOff(card, answer)) return;
    // "14h khách mới hạ" is about the afternoon's ride, not about that of the morning.
    const [moved, ...others] = card ? [card] : listWaiting(answer).filter(one => readMovedPickup(message.text, one));
    if (moved && others.length === 0) rides.postpone(moved, message.text);
  }

  return {hearPoster, hearPrivately, showWords, showIfHis, findMeantByClause, findJustPosted};
}

/** The history also brings what was said of earlier rides. */
const wasTakenBefore = ({receivedAtMs}: NamedMessage, {sentAcceptAtMs = 0}: RideCard) =>
  sentAcceptAtMs <= receivedAtMs || sentAcceptAtMs > Date.now(); // The phone's clock was put back since.

/** Written to nobody. */
export const isPlain = ({quote, mentions}: NamedMessage) => !quote && mentions.length === 0;

/** Who names a fare, or a whole way, offers a ride, unless he says that it is gone. */
export function offersRide(text: string): boolean {
  const {priceVnd, originId, destId} = readWords(text);
  return priceVnd !== null || (originId !== null && destId !== null && !readFate(text));
}

/** Where it tells more, as a number or a gate, the driver has to read it. */
const saysYesAlone = (words: string) => givesRide(words) && !/\d/.test(words) && foldTalk(words).split(' ').length < 4;

export const callsOff = (words: string) => readFate(words) === 'off';
export const isGiven = (words: string) => readFate(words) === 'given';
const tellsNews = (text: string, card: RideCard) => callsOff(text) || readMovedPickup(text, card) !== undefined;
