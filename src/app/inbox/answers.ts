import {
  detectGroupCancelMessage,
  detectGroupClaimMessage,
  detectGroupConfirmMessage,
} from '../../pipeline/group-replies';
import type {RideCard, SHARED_WITH_RECORD} from '../../pipeline/ride-card';
import {isCancelled, isConfirmedTaken, isTakenByOther, lastSeenAtMs} from '../../pipeline/ride-state';
import type {RideRecord} from '../../store/ride-record';
import {rideIdOf} from '../rides';
import type {InboxDeps} from '.';
import type {NamedMessage} from './records';

/** An answer that quotes no offer means one that was posted at most so long before. */
const ANSWER_MS = 120_000;

/** What the others in a group say to an offer: they take it, the poster has chosen somebody, or it is off. */
export function createAnswers({rides}: InboxDeps) {
  const isUndecided = ({id}: RideCard) => (rides.cardStatuses().get(id) ?? 'PENDING') === 'PENDING';

  /** True: the message is an answer, and no offer itself. */
  return function processGroupLifecycleMessage(message: NamedMessage, text: string, answeredAtMs: number): boolean {
    const {threadType, threadId, isSelf, senderName} = message;
    if (threadType !== 'GROUP' || isSelf) return false;
    const kind = KINDS.find(({detects}) => detects(text));
    if (!kind) return false;

    const [msgId, cliMsgId] = [message.quote?.globalMsgId.trim(), message.quote?.cliMsgId.trim()];
    const isQuoted = ({id, zaloQuoteRef: ref}: RideCard) =>
      Boolean(msgId && (msgId === ref?.msgId || id === rideIdOf(threadId, msgId))) ||
      Boolean(cliMsgId && cliMsgId === ref?.cliMsgId);
    const isMeant = (card: RideCard) => {
      const ageMs = answeredAtMs - lastSeenAtMs(card);
      return ageMs >= 0 && ageMs <= ANSWER_MS && kind.mayMean(card) && (kind.closesAny || isUndecided(card));
    };
    const card = rides.state
      .getState()
      .cards.find(
        one =>
          !one.recalled &&
          [one.zaloQuoteRef?.threadId, one.message.groupId].includes(threadId) &&
          (msgId || cliMsgId ? isQuoted(one) : isMeant(one)),
      );

    for (const id of [msgId, cliMsgId, card?.zaloQuoteRef?.msgId, card?.zaloQuoteRef?.cliMsgId]) {
      rides.recordTakenMessageId(id);
    }
    if (!card) return true;
    rides.abortPendingAutoAcceptForIds(card.id);
    const marks = kind.mark(senderName, card);
    rides.changeRide(card.id, {card: one => ({...one, ...marks}), record: ride => ({...ride, ...marks})});
    return true;
  };
}

interface AnswerKind {
  detects(text: string): boolean;
  /** Without a quote it means only an offer that it can still change. */
  mayMean(card: RideCard): boolean;
  /** Also a ride that the driver has accepted. */
  closesAny?: true;
  mark(senderName: string, card: RideCard): Pick<RideRecord, (typeof SHARED_WITH_RECORD)[number]>;
}

/** Many an answer fits several; the first counts. */
const KINDS: readonly AnswerKind[] = [
  {
    detects: detectGroupCancelMessage,
    mayMean: card => !isCancelled(card),
    closesAny: true,
    mark: cancelledByName => ({cancelled: true, cancelledByName, lifecycleStatus: 'cancelled'}),
  },
  {
    detects: detectGroupConfirmMessage,
    mayMean: card => !isCancelled(card) && !isConfirmedTaken(card),
    mark: (confirmedTakenByName, {takenByName = confirmedTakenByName}) => ({
      takenByOther: true,
      takenByName,
      confirmedTaken: true,
      confirmedTakenByName,
      lifecycleStatus: 'confirmed_taken',
    }),
  },
  {
    detects: detectGroupClaimMessage,
    mayMean: card => !isCancelled(card) && !isConfirmedTaken(card) && !isTakenByOther(card),
    mark: takenByName => ({takenByOther: true, takenByName, lifecycleStatus: 'taken_by_other'}),
  },
];
