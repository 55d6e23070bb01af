import type {ReplyResult} from '../core/ride-source';
import {foldWords} from '../core/text/ride-text';
import {isMine, type RideRecord} from '../store/ride-record';
import type {RideCard, SharedMarks} from './ride-card';

// What became of a ride, by the marks on its card or on its record.

export const isCancelled = ({cancelled, lifecycleStatus}: SharedMarks): boolean =>
  cancelled === true || lifecycleStatus === 'cancelled';

/** The poster has chosen another driver. */
export const isConfirmedTaken = ({confirmedTaken, lifecycleStatus}: SharedMarks): boolean =>
  confirmedTaken === true || lifecycleStatus === 'confirmed_taken';

/** Another driver has asked for it. */
export const isTakenByOther = ({takenByOther, lifecycleStatus}: SharedMarks): boolean =>
  takenByOther === true || lifecycleStatus === 'taken_by_other';

/** The driver has given his ride to somebody. */
export const isPassedOn = ({lifecycleStatus, sentAcceptAtMs, acceptUndone}: SharedMarks): boolean =>
  lifecycleStatus === 'taken_by_other' && sentAcceptAtMs !== undefined && !acceptUndone;

/** The driver has or had the ride, or has given it to another one, who hears of its end from him alone. */
export const isHis = (ride: SharedMarks, status: RideRecord['status']): boolean => isMine(status) || isPassedOn(ride);

/** Its poster offers it to nobody any more. */
export const isGone = (ride: SharedMarks): boolean =>
  ride.recalled === true || isCancelled(ride) || isConfirmedTaken(ride);

/** Nobody can take it: it is gone, or another driver has asked for it. */
export const isClosed = (ride: SharedMarks): boolean => isGone(ride) || isTakenByOther(ride);

/** The driver has taken the ride, or the app has for him. */
export const isAccepted = (
  {lifecycleStatus, replyResult}: Pick<RideCard, 'lifecycleStatus' | 'replyResult'>,
  status?: RideRecord['status'],
): boolean => isMine(status) || lifecycleStatus === 'accepted_by_me' || isReplySent(replyResult);

export const isReplySent = (reply: ReplyResult | null | undefined): boolean =>
  reply?.outcome === 'DIRECT_REPLY_SENT' || reply?.outcome === 'QUOTE_REPLY_SENT';

/** Whom the driver calls: the customer himself, once he has the number. */
export const phoneOf = ({customerPhone, phoneNumbers}: Pick<RideRecord, 'customerPhone' | 'phoneNumbers'>) =>
  customerPhone ?? phoneNumbers?.[0];

/** Whether the driver doesn't know yet whom he picks up. A bare number in the post is mostly its poster's own. */
export const lacksCustomer = ({customerPhone, match}: Pick<RideCard, 'customerPhone' | 'match'>): boolean =>
  !customerPhone && !CUSTOMER_PHONE.test(foldWords(match.segment.rawSegment));
/** "Khách 0912…", "kh chị Hoa 0912…"; not "2 khách 0912…", nor "khách lẻ lh em 0912…" */
const CUSTOMER_PHONE = /(?<!\d )\b(?:khach|kh)(?: (?!(?:lh|ib|goi|alo)\b)[a-z]+){0,3} (?:0|84)[\d ]{8}/;

/** A ride that is posted again is as fresh as a new one. */
export const lastSeenAtMs = ({lastBumpedAtMs, message}: Pick<RideCard, 'lastBumpedAtMs' | 'message'>): number =>
  lastBumpedAtMs ?? message.receivedAtMs;

/** Too old to be offered, by the driver's setting; with 0 no ride ever is. */
export const isExpired = (seenAtMs: number, nowMs: number, expireMinutes: number): boolean =>
  expireMinutes > 0 && nowMs - seenAtMs > expireMinutes * 60_000;
