import {pruneMap} from '../../base/newest-last';
import {readOffers, readRides} from '../../core/text/read-offers';
import {detectGroupCancelMessage, detectGroupConfirmMessage} from '../../pipeline/group-replies';
import {asks, CLAUSES, givesRide, namesAlone, readFate, takesRide, wantsNone} from '../../pipeline/ride-talk';
import type {InboxDeps} from '.';
import {type AnswerKind, CANCEL, CLAIM, CONFIRM} from './answer-kinds';
import {findMeantPost, readOffered, untilLeft, withoutNames} from './answered-post';
import {createClosing} from './closing';
import {createOwnAnswers} from './own-answers';
import {createPosterTalk, isPlain} from './poster-talk';
import {type NamedMessage, sentAtMs} from './records';
import {findLastAsked, findTopic, type Topic} from './topic';

const MAX_EARLY = 200;
const MAX_REPLY = 72;
const HAS_FARE = /\b\d{2,4} ?k\b|\b\d+(?:[.,]\d)? ?tr\d*\b|\b\d{2,3}[.,]?000\b/i;

export type Answers = ReturnType<typeof createAnswers>;

/** What the others in a group say to an offer: they take it, the poster has chosen somebody, or it is off. */
export function createAnswers(deps: InboxDeps) {
  const {rides} = deps;
  /** Answers to offers that are no cards yet: history comes from its end, and a spoken offer is put into words first. */
  const early = new Set<NamedMessage>();
  function keepForLater(answer: NamedMessage) {
    early.add(answer);
    pruneMap(early, MAX_EARLY);
  }

  const closing = createClosing(deps, keepForLater);
  const talk = createPosterTalk(deps, closing);
  const ownAnswers = createOwnAnswers(deps, keepForLater);

  /** True: the message is an answer, and no offer itself. */
  function processGroupLifecycleMessage(message: NamedMessage, text: string, answeredAtMs: number): boolean {
    if (message.threadType !== 'GROUP' || message.isSelf) return false;
    const answer = {...message, text, receivedAtMs: answeredAtMs};
    const isOfPoster = rides.cardsOf(answer).length > 0;
    // Most messages are offers, and hardly any of them is about another one.
    if (isPlain(answer) && !isOfPoster && text.length > MAX_REPLY) return false;
    if (isPlain(answer) && (isOfPoster ? offersRide(text) : HAS_FARE.test(text))) {
      if (isOfPoster) talk.hearPostedAnew(answer);
      return false;
    }
    if (ownAnswers.hearAgreed(answer)) {
      if (!talk.hearOfHis(answer) && isPlain(answer)) talk.hearPlain(answer, []); // "Ok em, khách 0912..."
      return true;
    }
    const topic = findTopic(deps, answer);
    const isToAll = topic?.post.senderId === answer.senderId && !topic.asked;
    const offers = topic || !isPlain(answer) ? [] : talk.listOffersOf(answer);
    const kind = offers.length === 0 || takesOther(answer) ? findKind(answer, topic) : undefined;
    if (!(isToAll && kind === CANCEL) && talk.hearOfHis(answer)) return false;
    if (kind) closing.closeAnswered(kind, answer, topic);
    else if (isToAll) talk.hearMoved(topic);
    else if (isPlain(answer)) talk.hearPlain(answer, offers);
    return kind !== undefined;
  }

  /** Who has offers of his own takes the newest one of somebody else, unless he has just been asked for his. */
  const takesOther = (answer: NamedMessage) =>
    takesRide(answer.text) &&
    !detectGroupConfirmMessage(answer.text) &&
    findMeantPost(deps, answer, true)?.senderId !== answer.senderId &&
    !findLastAsked(deps, answer);

  /** He may pass a ride on in the messenger itself, or from his other phone. */
  function followOwnAnswer(message: NamedMessage) {
    if (message.threadType === 'GROUP' && readOffers(message.text).length > 0) rides.notePassedOn(message.text);
    const {post, asked} = (givesRide(withoutNames(message)) && findTopic(deps, message)) || {};
    const given = post && asked && rides.findOffered(post.text);
    if (given) rides.passOn(given, asked.senderName);
    else ownAnswers.followOwnAnswer(message);
  }

  /** An offer has been read: what was said to it before now counts. */
  function catchUp({msgId, cliMsgId}: NamedMessage) {
    const answers = [...early].filter(
      ({quote}) => quote && ((msgId && quote.globalMsgId === msgId) || (cliMsgId && quote.cliMsgId === cliMsgId)),
    );
    for (const answer of answers.sort((a, b) => sentAtMs(a) - sentAtMs(b))) {
      early.delete(answer);
      if (answer.isSelf) followOwnAnswer(answer);
      else processGroupLifecycleMessage(answer, answer.text, answer.receivedAtMs);
    }
  }

  return {processGroupLifecycleMessage, hearPrivately: talk.hearPrivately, followOwnAnswer, catchUp};
}

/** Who names a place with its fare, or a whole way, offers a ride, unless he says that it is gone. */
const offersRide = (text: string): boolean =>
  readRides(text).some(({priceVnd, originId, destId}) =>
    priceVnd ? (originId ?? destId) : originId && destId && !readFate(text),
  );

/** What the message says to an offer; undefined: nothing that is clear. */
function findKind(answer: NamedMessage, topic: Topic | undefined): AnswerKind | undefined {
  const {text, senderId} = answer;
  const {post, asked, words = text} = topic ?? {};
  const isOwn = post?.senderId === senderId && !asked;
  const fate = readFate(isOwn && readOffered(post, answer).length > 1 ? untilLeft(words) : words);
  if (fate === 'off' && (isOwn || detectGroupCancelMessage(text))) return CANCEL;
  if (asks(words.split(CLAUSES)[0] ?? '')) return undefined;
  // "Ok em" to "có cuốc nữa báo em nhé" gives him nothing.
  if (asked) return fate || ((givesRide(words) || namesAlone(words)) && !wantsNone(asked.text)) ? CONFIRM : undefined;
  if (detectGroupConfirmMessage(text) || (isOwn && fate === 'given')) return CONFIRM;
  return takesRide(text) ? CLAIM : undefined;
}
