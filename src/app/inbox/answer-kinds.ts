import type {RideCard, SharedMarks} from '../../pipeline/ride-card';
import {isCancelled, isConfirmedTaken, isTakenByOther} from '../../pipeline/ride-state';

/** What an answer to an offer may mean. */
export interface AnswerKind {
  /** Whether an answer of this kind can still change the ride. Without a quote it means no other. */
  mayMean(card: RideCard): boolean;
  /** Such an answer ends a ride even when the driver has accepted it. */
  closesAny?: true;
  mark(senderName: string, card: RideCard): SharedMarks;
}

export const CANCEL: AnswerKind = {
  mayMean: card => !isCancelled(card),
  closesAny: true,
  mark: cancelledByName => ({cancelled: true, cancelledByName, lifecycleStatus: 'cancelled'}),
};

export const CONFIRM: AnswerKind = {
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
  mayMean: card => !isCancelled(card) && !isConfirmedTaken(card) && !isTakenByOther(card),
  mark: takenByName => ({takenByOther: true, takenByName, lifecycleStatus: 'taken_by_other'}),
};
