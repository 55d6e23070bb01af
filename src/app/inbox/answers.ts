import {pruneMap} from '../../base/newest-last';
import {readOffers} from '../../core/text/read-offers';
import {detectGroupCancelMessage, detectGroupConfirmMessage} from '../../pipeline/group-replies';
import {isPoster} from '../../pipeline/ride-posts';
import {asks, CLAUSES, givesRide, readFate, takesRide, wantsNone} from '../../pipeline/ride-talk';
import type {InboxDeps} from '.';
import {type AnswerKind, CANCEL, CLAIM, CONFIRM} from './answer-kinds';
import {type AnsweredPost, readOffered, readQuote, untilLeft, withoutNames} from './answered-post';
import {type AskedDriver, findAskedDriver, findLastToOther} from './asked-driver';
import {createClosing} from './closing';
import {createOwnAnswers} from './own-answers';
import {createPosterNews, isPlain, offersRide} from './poster-news';
import {type NamedMessage, sentAtMs} from './records';
import {createToldOffers} from './told-offers';

const MAX_EARLY = 200;
const MAX_REPLY = 72;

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

  const news = createPosterNews(deps);
  const closing = createClosing(deps, news, keepForLater);
  const told = createToldOffers(deps, news, closing);
  const ownAnswers = createOwnAnswers(deps, keepForLater);

  /** True: the message is an answer, and no offer itself. */
  function processGroupLifecycleMessage(message: NamedMessage, text: string, answeredAtMs: number): boolean {
    if (message.threadType !== 'GROUP' || message.isSelf) return false;
    const answer = {...message, text, receivedAtMs: answeredAtMs};
    // Most messages are offers, and hardly any of them is about another one.
    const mayAnswer = !isPlain(answer) || rides.state.getState().cards.some(card => isPoster(answer, card));
    if (!mayAnswer && text.length > MAX_REPLY) return false;
    if (ownAnswers.hearAgreed(answer)) return true;
    told.hearCorrected(answer);
    const quoted = readQuote(answer);
    const toOther = mayAnswer ? findAskedDriver(deps, answer) : undefined;
    const last = toOther || !mayAnswer || !givesRide(text) ? undefined : findLastToOther(deps, answer);
    const kind = findKind(answer, quoted, toOther ?? last);
    const isToAll =
      kind === CANCEL && quoted?.senderId === answer.senderId && !rides.activeAcceptedRides().some(quoted.takes);
    if (!isToAll && news.hearPoster(answer, quoted)) return false;
    if (kind) closing.closeAnswered(kind, answer, toOther);
    else told.hearTold(answer, toOther);
    return kind !== undefined;
  }

  /** He may pass a ride on in the messenger itself, or from his other phone. */
  function followOwnAnswer(message: NamedMessage) {
    if (message.threadType === 'GROUP' && readOffers(message.text).length > 0) rides.notePassedOn(message.text);
    const taker = givesRide(withoutNames(message)) ? findAskedDriver(deps, message) : undefined;
    const given = taker && rides.findOffered(taker.post.text);
    if (given) rides.passOn(given, taker.asked.senderName);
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

  return {processGroupLifecycleMessage, hearPrivately: news.hearPrivately, followOwnAnswer, catchUp};
}

/** What the message says to an offer; undefined: nothing that is clear. */
function findKind(
  answer: NamedMessage,
  quoted: AnsweredPost | undefined,
  toOther: AskedDriver | undefined,
): AnswerKind | undefined {
  const {text} = answer;
  const words = withoutNames(answer);
  const isOwn = quoted?.senderId === answer.senderId;
  const fate = readFate(isOwn && readOffered(quoted, answer).length > 1 ? untilLeft(words) : words);
  if (fate === 'off' && (isOwn || (detectGroupCancelMessage(text) && (quoted || !offersRide(text))))) return CANCEL;
  if (asks(words.split(CLAUSES)[0] ?? '')) return undefined;
  if (toOther) return givesRide(toOther.words) && !comforts(toOther) ? CONFIRM : undefined;
  if (detectGroupConfirmMessage(text) || (isOwn && fate === 'given')) return CONFIRM;
  return takesRide(text) ? CLAIM : undefined;
}

/** "Ok em" to a driver who says "có cuốc nữa báo em nhé", or agrees to a no, gives him nothing. */
const comforts = ({asked}: AskedDriver) => wantsNone(asked.text);
