import {
  detectClosedPost,
  detectGroupCallOff,
  detectGroupCancelMessage,
  detectGroupClaimMessage,
  detectGroupConfirmMessage,
  givesAnotherCustomer,
} from '../../pipeline/group-replies';
import type {RideCard, SharedMarks} from '../../pipeline/ride-card';
import {isCancelled, isConfirmedTaken, isTakenByOther} from '../../pipeline/ride-state';

/** What an answer to an offer may mean. */
export interface AnswerKind {
  detects(text: string, isQuoting: boolean): boolean;
  /** Whether an answer of this kind can still change the ride. Without a quote it means no other. */
  mayMean(card: RideCard): boolean;
  /** Such an answer ends a ride even when the driver has accepted it. */
  closesAny?: true;
  mark(senderName: string, card: RideCard): SharedMarks;
}

export const CANCEL: AnswerKind = {
  detects: detectGroupCancelMessage,
  mayMean: card => !isCancelled(card),
  closesAny: true,
  mark: cancelledByName => ({cancelled: true, cancelledByName, lifecycleStatus: 'cancelled'}),
};

export const CONFIRM: AnswerKind = {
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

export const CLAIM: AnswerKind = {
  detects: detectGroupClaimMessage,
  mayMean: card => !isCancelled(card) && !isConfirmedTaken(card) && !isTakenByOther(card),
  mark: takenByName => ({takenByOther: true, takenByName, lifecycleStatus: 'taken_by_other'}),
};

/** Many an answer fits several; the first counts. */
export const KINDS = [CANCEL, CONFIRM, CLAIM];

/** A poster who quotes his own offer has more words for it. */
export const BELOW_OWN_POST = [
  {detects: detectClosedPost, kind: CONFIRM},
  {detects: detectGroupCallOff, kind: CANCEL},
];

/** Whether a poster says that nobody is to be driven. */
export const callsOff = (words: string) =>
  (detectGroupCancelMessage(words, true) || detectGroupCallOff(words)) && !givesAnotherCustomer(words);
