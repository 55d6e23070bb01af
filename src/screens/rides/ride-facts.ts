/*
 * Turns a ride card into the short phrases that the list, the panel and the sheet show, and
 * settles which of its trips counts, whether it is folded and whether its acceptance can be
 * undone. A fact that is missing comes out as an empty or falsy value, which joinFacts drops, so
 * callers can pass optional facts straight in.
 */
import {formatVndCompact} from '../../base/figures';
import {positive} from '../../base/guards';
import {round1} from '../../core/geo/geo-math';
import type {TripSegment} from '../../core/text/trip-segment';
import {describeDeparture} from '../../model/rides/departure';
import {type RideCard, withMatch} from '../../ride/ride-card';
import {isGone} from '../../ride/ride-state';
import type {RideStatus} from './props';

// What a ride says of itself, in the words of its card.

/** The card with the trip that the driver chose among those of its message. */
export function resolveEffectiveCard(card: RideCard, selectedIdx = 0): RideCard {
  // Index 0 looks up -1, finds nothing and keeps the card as it is; index 2 takes
  // alternateMatches[1]. An index past the end also falls back to the first trip.
  const match = card.alternateMatches?.[selectedIdx - 1];
  return match ? withMatch(card, match) : card;
}

/** Takes little room among the offers that are still open. */
export const isFolded = (card: RideCard, status: RideStatus = 'PENDING') => status === 'PENDING' && isGone(card);

/** Only a message whose numbers are known can be recalled. */
export const canUndoAccept = (card: RideCard, status: RideStatus) =>
  status === 'ACCEPTED' && Boolean(card.sentAcceptMsgId && card.sentAcceptCliMsgId) && !card.acceptUndone;

export const describePrice = ({priceVnd}: TripSegment) => (priceVnd ? formatVndCompact(priceVnd) : undefined);

export const describeHour = ({match: {segment}, message}: RideCard) =>
  describeDeparture(segment, message.receivedAtMs) ?? (segment.isImmediate ? AT_ONCE : undefined);

/**
 * RideOffer compares the hour with this constant to pick its colour, so describeHour has to return
 * it unchanged.
 */
export const AT_ONCE = 'Chạy ngay';

/** "~35 km · 10k/km". */
export function describeDistance({distanceKm, distanceEstimated, pricePerKmVnd}: TripSegment): string {
  // A rate per kilometre is no more exact than the distance, so both get the mark.
  const about = distanceEstimated ? '~' : '';
  // Below 10 km one decimal is kept: 3.46 gives 3.5, while 34.6 gives 35.
  const km = positive(distanceKm);
  const perKm = positive(pricePerKmVnd);
  return joinFacts(
    km && `${about}${km < 10 ? round1(km) : Math.round(km)} km`,
    perKm && `${about}${round1(perKm / 1000)}k/km`,
  );
}

export const describeVoiceLength = ({voiceDurationMs}: RideCard) => {
  const length = positive(voiceDurationMs);
  return length && `${Math.max(1, Math.round(length / 1000))} giây`;
};

export const joinFacts = (...facts: (string | 0 | undefined)[]) => facts.filter(Boolean).join(' · ');

export function describeAge(sinceMs: number, nowMs: number): string {
  const minutes = Math.floor((nowMs - sinceMs) / 60_000);
  if (minutes < 1) return 'Vừa xong';
  if (minutes < 60) return `${minutes} phút trước`;
  if (minutes < 24 * 60) return `${Math.floor(minutes / 60)} giờ trước`;
  const day = new Date(sinceMs);
  return [day.getDate(), day.getMonth() + 1, day.getFullYear()].join('/');
}

/** "0912 345 678". */
export function formatPhone(phone: string): string {
  const dialled = phone.replace(/[^\d+]/g, '');
  // Only ten digits with a leading 0 are grouped. Text without a digit or plus leaves an empty
  // string here, and the trimmed original is told instead.
  return dialled.replace(/^(0\d{3})(\d{3})(\d{3})$/, '$1 $2 $3') || phone.trim();
}

export const nameOfGroup = ({message}: RideCard) => message.groupName.trim() || 'Nhóm Zalo';
