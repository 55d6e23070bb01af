import {wrapMinute} from '../../base/minute-of-day';
import {foldWords} from '../text/ride-text';

/** The same for every post of one ride; null: the offer says too little to be told from others. */
export type OfferFingerprint = string | null;

export interface FingerprintedOffer {
  originId: string | null;
  destId: string | null;
  departureMinute: number | null;
  phoneNumbers?: readonly string[];
}

/** One phone number and route is one ride, whatever the hour. */
export function computeOfferFingerprint(offer: FingerprintedOffer): OfferFingerprint {
  const origin = offer.originId?.trim();
  const dest = offer.destId?.trim();
  const phone = offer.phoneNumbers?.map(normalizeOfferPhone).find(number => number !== null);
  if (phone) return `phone:${phone}${origin || dest ? `|${origin || '*'}->${dest || '*'}` : ''}`;
  return origin && dest ? `${origin}>${dest}@${quarterHour(offer.departureMinute)}` : null;
}

export function normalizeOfferPhone(phone: string): string | null {
  const digits = phone.replace(/\D/g, '');
  if (/^84\d{9}$/.test(digits)) return `0${digits.slice(2)}`;
  return digits.length >= 9 ? digits : null;
}

/** The nearest quarter of the hour: 23:53 already belongs to midnight. */
function quarterHour(minute: number | null): number | 'any' {
  if (minute === null || !Number.isFinite(minute)) return 'any';
  return Math.round(wrapMinute(minute) / 15) % 96;
}

/** Tells groups apart by name where there is one, as each channel has its own ids. */
export function resolveOfferGroupKey({groupId, groupName}: {groupId: string; groupName: string}): string {
  const name = knownGroupName(groupName);
  return name ? `name:${name}` : `id:${groupId.trim()}`;
}

/** The normalised name, or '' where the channel gave an id for a name. */
export function knownGroupName(groupName: string): string {
  const name = normalizeGroupName(groupName);
  return /^\d+$/.test(name) ? '' : name;
}

export const normalizeGroupName = foldWords;
