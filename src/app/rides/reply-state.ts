import {withoutUndefined} from '../../base/without-undefined';
import type {FilterMatch} from '../../core/filters/judge-offer';
import type {ReplyResult} from '../../core/ride-source';
import {type RideCard, type SharedMarks, withMatch} from '../../ride/ride-card';
import {isSameOffer} from '../../ride/ride-posts';
import {buildSelectedMatchHistoryPatch, pickShared} from './card';
import {isSameTrip, offerOthers, showOnly} from './other-rides';
import type {RideList} from './ride-list';

export interface ReplyState {
  result: ReplyResult;
  /** How it went out; undefined: it did not. */
  method: string | undefined;
  /** The driver has the ride, as far as he can do anything for it. */
  isAccepted: boolean;
  /** The message that said so, where the messenger can take it back. */
  sent?: SentAccept;
}

type SentAccept = {[Name in keyof typeof NOT_SENT]: SharedMarks[Name] | undefined};

/** Writes what became of an answer to the card and its line. Other rides of the message get a card of their own. */
export function applyCardReplyState(list: RideList, chosen: RideCard, {result, method, isAccepted, sent}: ReplyState) {
  const offered = list.findCard(chosen.id);
  const {alternateMatches: _, ...taken} = withMatch<RideCard>(offered ?? chosen, chosen.match);
  const accepted = {lifecycleStatus: 'accepted_by_me', acceptUndone: undefined} as const;
  const marks = {
    ...(isAccepted && {...NOT_SENT, sentAcceptAtMs: Date.now(), ...sent, ...accepted}),
    replyMethod: method,
    replyLatencyMs: result.latencyMs,
  };
  const answer = (card: RideCard): RideCard =>
    withoutUndefined({...(isAccepted ? taken : card), ...marks, replyResult: result});
  list.changeRide(chosen.id, {
    card: answer,
    record: ride =>
      withoutUndefined({
        ...ride,
        ...(isAccepted ? {...buildSelectedMatchHistoryPatch(taken), status: 'ACCEPTED' as const} : {}),
        ...marks,
        replyOutcome: result.outcome,
        replyDetail: result.detail,
      }),
  });
  if (isAccepted) dropOtherCards(list, taken);
  if (isAccepted && offered) offerOthers(list, offered, chosen.match);
  // Dismissed while the answer was on its way: its customer waits all the same, unless its poster has called it off since.
  const line = list.findRecord(chosen.id);
  if (isAccepted && line && !list.findCard(chosen.id)) list.putBack({...answer(taken), ...pickShared(line)});
}

/** Whether its poster has only changed her terms. At another hour it may be her next customer, and the driver decides. */
export const hasNewTerms = (offer: RideCard, asked: RideCard, list: RideList): boolean =>
  list.isCorrection(offer, asked) && isSameTrip(offer.match.segment, asked.match.segment);

/** Drops a taken ride's other cards: posted again much later, it has got one that nobody is to answer, too. */
function dropOtherCards(list: RideList, taken: RideCard) {
  // He has asked for it again, as its poster has deleted her first post: it is one ride all the same.
  const isBefore = (card: RideCard) => hasNewTerms(taken, card, list);
  for (const card of list.cards().filter(one => one.id !== taken.id && (list.isOpen(one) || isBefore(one)))) {
    // Its terms are known by the card itself: of a copy they would have to be read anew.
    const isLeft = (match: FilterMatch) =>
      !isBefore(card) && !isSameOffer(match === card.match ? card : {...card, match}, taken);
    if (!showOnly(list, card, isLeft)) list.dropRide(card.id, {status: 'DISMISSED'});
  }
}

const NOT_SENT = {
  sentAcceptMsgId: undefined,
  sentAcceptCliMsgId: undefined,
  sentAcceptThreadId: undefined,
  sentAcceptThreadType: undefined,
  sentAcceptAtMs: undefined,
};
