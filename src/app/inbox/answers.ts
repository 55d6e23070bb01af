import {pruneMap} from '../../base/newest-last';
import {foldWords} from '../../core/text/ride-text';
import {
  detectGroupCancelMessage,
  detectGroupClaimMessage,
  detectGroupConfirmMessage,
} from '../../pipeline/group-replies';
import {findNamedRide} from '../../pipeline/named-ride';
import type {RideCard, SharedMarks} from '../../pipeline/ride-card';
import {isCancelled, isConfirmedTaken, isTakenByOther, lastSeenAtMs} from '../../pipeline/ride-state';
import {isPoster, rideIdOf} from '../rides';
import type {InboxDeps} from '.';
import {type NamedMessage, sentAtMs} from './records';

/** An answer that quotes no offer means one that was posted at most so long before. */
const ANSWER_MS = 120_000;

const MAX_EARLY = 200;

export type Answers = ReturnType<typeof createAnswers>;

/** What the others in a group say to an offer: they take it, the poster has chosen somebody, or it is off. */
export function createAnswers({rides}: InboxDeps) {
  /** To offers that are no cards yet: the history comes from its end, and a spoken offer has to be put into words. */
  const early = new Set<NamedMessage>();
  function keepForLater(answer: NamedMessage) {
    early.add(answer);
    pruneMap(early, MAX_EARLY);
  }

  const isUndecided = ({id}: RideCard) => (rides.cardStatuses().get(id) ?? 'PENDING') === 'PENDING';

  const listCards = (
    {threadId}: NamedMessage,
    isMeant: (card: RideCard) => boolean,
    cards: readonly RideCard[] = rides.state.getState().cards,
  ) => cards.filter(card => [card.zaloQuoteRef?.threadId, card.message.groupId].includes(threadId) && isMeant(card));

  /** True: the message is an answer, and no offer itself. */
  function processGroupLifecycleMessage(message: NamedMessage, text: string, answeredAtMs: number): boolean {
    const {threadType, isSelf, senderName} = message;
    if (threadType !== 'GROUP' || isSelf) return false;
    const {msgId, cliMsgId, isQuoted} = readQuote(message);
    const kind = KINDS.find(({detects}) => detects(text, Boolean(msgId || cliMsgId)));
    if (!kind) return false;

    const isMeant = (card: RideCard) => {
      const ageMs = answeredAtMs - lastSeenAtMs(card);
      return ageMs >= 0 && ageMs <= ANSWER_MS && kind.mayMean(card) && (kind.closesAny || isUndecided(card));
    };
    const isPostedSince = ({lastBumpedAtMs = 0, postedSinceMs = 0}: RideCard) =>
      Math.max(lastBumpedAtMs, postedSinceMs) > answeredAtMs;
    const isGone = (card: RideCard) => card.recalled && isUndecided(card);
    const isAnswered = msgId || cliMsgId ? isQuoted : isMeant;
    const answered = listCards(message, one => !isGone(one) && !isPostedSince(one) && isAnswered(one));
    const card = msgId || cliMsgId ? answered[0] : findNamedRide(text, answered);

    for (const id of [msgId, cliMsgId, card?.zaloQuoteRef?.msgId, card?.zaloQuoteRef?.cliMsgId]) {
      rides.recordTakenMessageId(id);
    }
    if (!card) {
      if (msgId || cliMsgId) keepForLater({...message, text});
      return true;
    }
    rides.abortPendingAutoAcceptForIds(card.id);
    const {mark} = kind === CLAIM && isPoster(message, card) ? CONFIRM : kind; // He says "ok" to a driver.
    rides.closeRide(card.id, mark(senderName, card));
    return true;
  }

  /** The driver has answered in the messenger itself, or the app has and was not told that it arrived. */
  function followOwnAnswer(message: NamedMessage) {
    const {msgId, cliMsgId, isQuoted} = readQuote(message);
    if (!msgId && !cliMsgId) return;
    // He may have dismissed the ride while his answer was on its way.
    const [card] = [
      ...listCards(message, isQuoted),
      ...listCards(message, isQuoted, rides.dismissedCards()),
      ...listCards(message, one => isUndecided(one) && isOtherPost(message, one)),
    ];
    if (!card) keepForLater(message);
    if (!detectGroupClaimMessage(message.text) && !(card && message.text.endsWith(card.match.replyText))) return;
    if (card) rides.takeOwnAnswer(card, message);
    else for (const id of [msgId, cliMsgId]) rides.recordTakenMessageId(id);
  }

  /** An offer has been read: what was said to it before now counts. */
  function catchUp({msgId, cliMsgId}: NamedMessage) {
    const answers = [...early].filter(
      ({quote}) => quote && ((msgId && quote.globalMsgId === msgId) || (cliMsgId && quote.cliMsgId === cliMsgId)),
    );
    for (const answer of answers.sort((a, b) => sentAtMs(a) - sentAtMs(b))) {
      early.delete(answer);
      if (answer.isSelf) followOwnAnswer(answer);
      else processGroupLifecycleMessage(answer, answer.text, sentAtMs(answer));
    }
  }

  return {processGroupLifecycleMessage, followOwnAnswer, catchUp};
}

/** The offer that a message answers. */
function readQuote({threadId, quote}: NamedMessage) {
  const [msgId, cliMsgId] = [quote?.globalMsgId.trim(), quote?.cliMsgId.trim()];
  const isQuoted = ({id, zaloQuoteRef: ref}: RideCard) =>
    Boolean(msgId && (msgId === ref?.msgId || id === rideIdOf(threadId, msgId))) ||
    Boolean(cliMsgId && cliMsgId === ref?.cliMsgId);
  return {msgId, cliMsgId, isQuoted};
}

/** The app may know one post of a ride, and its driver have answered the next one. */
const isOtherPost = ({quote}: NamedMessage, {message}: RideCard): boolean =>
  quote?.ownerId === message.senderId && foldWords(quote.msg) === foldWords(message.text);

interface AnswerKind {
  detects(text: string, isQuoting: boolean): boolean;
  /** Without a quote it means only an offer that it can still change. */
  mayMean(card: RideCard): boolean;
  /** Also a ride that the driver has accepted. */
  closesAny?: true;
  mark(senderName: string, card: RideCard): SharedMarks;
}

const CANCEL: AnswerKind = {
  detects: detectGroupCancelMessage,
  mayMean: card => !isCancelled(card),
  closesAny: true,
  mark: cancelledByName => ({cancelled: true, cancelledByName, lifecycleStatus: 'cancelled'}),
};

const CONFIRM: AnswerKind = {
  detects: detectGroupConfirmMessage,
  mayMean: card => !isCancelled(card) && !isConfirmedTaken(card),
  mark: (confirmedTakenByName, {takenByName = confirmedTakenByName}) => ({
    takenByOther: true,
    takenByName,
    confirmedTaken: true,
    confirmedTakenByName,
    lifecycleStatus: 'confirmed_taken',
  }),
};

const CLAIM: AnswerKind = {
  detects: detectGroupClaimMessage,
  mayMean: card => !isCancelled(card) && !isConfirmedTaken(card) && !isTakenByOther(card),
  mark: takenByName => ({takenByOther: true, takenByName, lifecycleStatus: 'taken_by_other'}),
};

/** Many an answer fits several; the first counts. */
const KINDS = [CANCEL, CONFIRM, CLAIM];
