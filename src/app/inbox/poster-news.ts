import {readWords} from '../../core/text/read-offers';
import {foldTalk} from '../../core/text/talk';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {readMovedPickup} from '../../pipeline/moved-pickup';
import {findDescribedRides, mayMeanHour, mayMeanRide} from '../../pipeline/named-ride';
import {isAwaited} from '../../pipeline/one-car';
import type {RideCard} from '../../pipeline/ride-card';
import {isPoster} from '../../pipeline/ride-posts';
import {CLAUSES, givesRide, readFate} from '../../pipeline/ride-talk';
import type {InboxDeps} from '.';
import {CANCEL, CONFIRM} from './answer-kinds';
import {ANSWER_MS, describePost, findMeantPost, readOffered, readQuote, withoutNames} from './answered-post';
import {type NamedMessage, sentAtMs} from './records';
import {callsDriver} from './topic';

export type PosterNews = ReturnType<typeof createPosterNews>;

/**
 * What a poster tells the driver of a ride that he has: it is off, somebody else's, or leaves at another hour. Only where
 * one ride can be meant does the app act; all else that is for the driver he reads himself.
 */
export function createPosterNews(deps: InboxDeps) {
  const {chat, rides} = deps;

  /** True: the ride is his no more. */
  function hearPoster(answer: NamedMessage): boolean {
    const own = listOwn(answer);
    if (own.length === 0) return false;
    const quoted = readQuote(answer);
    const words = withoutNames(answer);
    const fate = readFate(words);
    const [first = '', ...clauses] = words.split(CLAUSES);
    const told = [first, ...clauses].find(clause => fate && readFate(clause) === fate) ?? words; // "Ok em 6h, khách 8h có xe rồi"
    const answered = own.find(card => quoted?.takes(card));
    const listed = quoted ? own.filter(quoted.names) : [];
    const isToHim = answer.isMentioningSelf || answered !== undefined;
    const waiting = own.filter(card => isAwaited(card, answer.receivedAtMs));
    const candidates = answered ? [answered] : listed.length > 0 ? listed : isToHim ? waiting : [];
    const named = findNamed(own, told, answer);
    const card = named ?? findOnly(candidates, told) ?? findJustPosted(own, answer);
    if (card && fate === 'off' && (isToHim || listed.length > 0 || !offersRide(words))) {
      rides.closeRide(card.id, CANCEL.mark(answer.senderName, card));
      return true;
    }
    const isYes = !named && givesRide(first); // "Ok em, có xe rồi nhé cả nhà"
    if (card && fate === 'given' && isToHim && !isYes && isRefused(card, answer, answered)) {
      rides.loseToOther(card, CONFIRM.mark(answer.senderName, card));
      return true;
    }
    if (card) rides.postpone(card, words);
    if (isToHim || listed.length > 0) {
      if (!saysYesAlone(words)) showWords(answer);
    } else if (callsDriver(deps, answer)) {
      showWords(answer);
    } else if (isPlain(answer) && isNext(answer, own) && !offersRide(words)) {
      if (!saysYesAlone(words)) showWords(answer);
    } else if (!card && isPlain(answer)) showIfHis(answer);
    return false;
  }

  const listOwn = (answer: NamedMessage) =>
    rides.activeAcceptedRides().filter(card => isPoster(answer, card) && wasTakenBefore(answer, card));

  /** The one that the words name, by day, hour or place. */
  function findNamed(cards: readonly RideCard[], told: string, answer: NamedMessage): RideCard | undefined {
    const segments = cards.map(({match}) => match.segment);
    const [named, ...others] = findDescribedRides(told, segments, sentAtMs(answer));
    return others.length > 0 ? undefined : cards.find(({match}) => match.segment === named);
  }

  /** Of several he has to be asked which he means, and he may speak of a ride that the driver never had. */
  function findOnly([card, ...others]: readonly RideCard[], told: string): RideCard | undefined {
    const {departureMinute: minute} = readWords(told);
    const isOther = others.length > 0 || (minute !== null && card && !mayMeanHour(minute, card.match.segment));
    return card && !isOther && mayMeanRide(told, card.match.segment) ? card : undefined;
  }

  /** "Hết rồi em" to his "ok", and not to what he has asked since. */
  function isRefused(card: RideCard, {threadId, receivedAtMs}: NamedMessage, answered: RideCard | undefined): boolean {
    const last = chat.state.getState().chatMessages.find(one => one.outgoing && one.threadId === threadId);
    const isAnswer = answered !== undefined || (last !== undefined && describePost(last).takes(card));
    return isAnswer && receivedAtMs - (card.sentAcceptAtMs ?? 0) <= DEFAULT_REPOST_DEDUP_MS;
  }

  /** It follows the driver's answer at once, and nobody else has written between them. */
  function isNext(answer: NamedMessage, own: readonly RideCard[]): boolean {
    const {threadId, senderId} = answer;
    const last = chat.state.getState().chatMessages.find(one => one.threadId === threadId && one.senderId !== senderId);
    return (
      last?.outgoing === true && sentAtMs(answer) - last.timestampMs <= ANSWER_MS && own.some(describePost(last).takes)
    );
  }

  /** As if the poster had written to the driver in private. */
  const showWords = (answer: NamedMessage) =>
    rides.followDirectMessage({...answer, threadId: answer.senderId}, answer.receivedAtMs);

  /** "Khách huỷ rồi ạ", written to nobody, may be for the driver, who has a ride of that poster. */
  function showIfHis(answer: NamedMessage) {
    const {senderId, text, receivedAtMs} = answer;
    const mayBe = (card: RideCard) =>
      (readFate(text) === 'off' || readMovedPickup(text, card) !== undefined) &&
      isAwaited(card, receivedAtMs) &&
      mayMeanRide(text, card.match.segment);
    const isOfOther = () => findMeantPost(deps, answer, false)?.senderId === senderId; // He has just posted another one.
    if (listOwn(answer).some(mayBe) && !isOfOther()) showWords(answer);
  }

  /** What a poster writes to nobody right after his post belongs to that, unless it names another ride. */
  function findJustPosted(cards: readonly RideCard[], answer: NamedMessage, isOfAll = false): RideCard | undefined {
    if (!isPlain(answer) || offersRide(answer.text)) return undefined;
    const hour = readFate(answer.text) === 'off' ? undefined : null; // "Khách 14h huỷ" was to leave then.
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
    if (message.isSelf) return;
    const answer = {...message, receivedAtMs};
    const own = listOwn(answer).filter(card => isAwaited(card, receivedAtMs));
    const card = findNamed(own, message.text, answer) ?? findOnly(own, message.text);
    if (card && readFate(message.text) === 'off') {
      rides.closeRide(card.id, CANCEL.mark(message.senderName, card));
      return;
    }
    // "14h khách mới hạ" is about the afternoon's ride, not about that of the morning.
    const [moved, ...others] = own.filter(one => readMovedPickup(message.text, one) !== undefined);
    if (moved && others.length === 0) rides.postpone(moved, message.text);
  }

  return {hearPoster, hearPrivately, showWords, showIfHis, findJustPosted};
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
