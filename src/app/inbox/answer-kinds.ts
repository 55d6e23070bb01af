import type {RideCard, SharedMarks} from '../../pipeline/ride-card';

/** What an answer to an offer may mean, and what it leaves on the ride. */
export type AnswerKind = (senderName: string, card: RideCard) => SharedMarks;

export const CANCEL: AnswerKind = cancelledByName => ({
  cancelled: true,
  cancelledByName,
  lifecycleStatus: 'cancelled',
});

export const CONFIRM: AnswerKind = (confirmedTakenByName, {takenByName = confirmedTakenByName}) => ({
  takenByOther: true,
  takenByName,
  confirmedTaken: true,
  confirmedTakenByName,
  lifecycleStatus: 'confirmed_taken',
});

export const CLAIM: AnswerKind = takenByName => ({
  takenByOther: true,
  takenByName,
  lifecycleStatus: 'taken_by_other',
});
