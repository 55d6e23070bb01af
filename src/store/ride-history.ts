import {listOf, map, rounded} from '../base/guards';
import {type RideRecord, readRideNote, readRideStatus, sanitizePersistedRideRecord} from './ride-record';

export const MAX_RIDE_HISTORY = 500;

export const sanitizePersistedRideHistory = (stored: unknown, max = MAX_RIDE_HISTORY): RideRecord[] =>
  listOf(entry => sanitizePersistedRideRecord(entry) ?? undefined, {max, key: ride => ride.id})(stored);

/** Too many offers push the oldest one out, but never a ride that the driver has just driven or is still to drive. */
export function addRideHistoryItem(rides: readonly RideRecord[], ride: RideRecord): RideRecord[] {
  const isKept = ({status, receivedAtMs}: RideRecord) =>
    (status === 'ACCEPTED' || status === 'COMPLETED') && ride.receivedAtMs - receivedAtMs < KEPT_MS;
  const gone = rides.length < MAX_RIDE_HISTORY ? -1 : rides.findLastIndex(old => !isKept(old));
  return [ride, ...rides.filter((_, index) => index !== gone)];
}

const KEPT_MS = 2 * 24 * 60 * 60_000;

/** What the driver corrects in his ride book. Null clears a field; a field that is not given stays. */
export type RideHistoryPatch = {
  [K in 'priceVnd' | 'commissionVnd' | 'note' | 'status']?: RideRecord[K] | null;
};

export const updateRideHistoryItem = (
  rides: readonly RideRecord[],
  id: string,
  patch: RideHistoryPatch,
): RideRecord[] => rides.map(ride => (ride.id === id.trim() ? correct(ride, patch) : ride));

export const deleteRideHistoryItem = (rides: readonly RideRecord[], id: string): RideRecord[] =>
  rides.filter(ride => ride.id !== id.trim());

function correct(ride: RideRecord, patch: RideHistoryPatch): RideRecord {
  const corrected = {...ride};
  const [price, commission] = [readAmount(patch.priceVnd), readAmount(patch.commissionVnd)];
  const [note, status] = [readRideNote(patch.note), readRideStatus(patch.status)];

  if (price !== undefined) corrected.priceVnd = price;
  else if (clears(patch, 'priceVnd')) corrected.priceVnd = null;

  if (commission !== undefined) corrected.commissionVnd = commission;
  else if (clears(patch, 'commissionVnd')) delete corrected.commissionVnd;

  if (note) corrected.note = note;
  else if ('note' in patch) delete corrected.note;

  if (status) corrected.status = status;
  if (status === 'COMPLETED') corrected.completedAtMs ||= Date.now();
  return corrected;
}

const readAmount = map(rounded, n => Math.max(0, n));

const clears = (patch: RideHistoryPatch, field: keyof RideHistoryPatch) => field in patch && patch[field] == null;
