import {listOf, map, rounded} from '../base/guards';
import {DAY_MS, pickupAtMs} from '../core/pickup-time';
import {
  isMine,
  isUnanswered,
  type RideRecord,
  readRideNote,
  readRideStatus,
  sanitizePersistedRideRecord,
} from './ride-record';

export const MAX_RIDE_HISTORY = 500;

export const sanitizePersistedRideHistory = (stored: unknown, max = MAX_RIDE_HISTORY): RideRecord[] =>
  listOf(entry => sanitizePersistedRideRecord(entry) ?? undefined, {max, key: ride => ride.id})(stored);

export const addRideHistoryItem = (rides: readonly RideRecord[], ride: RideRecord): RideRecord[] =>
  fitHistory([ride, ...rides]);

/** A full history keeps the latest offers, and the rides of a month, which the driver settles by, before any older offer. */
function fitHistory(rides: RideRecord[]): RideRecord[] {
  const [newest] = rides;
  if (!newest || rides.length <= MAX_RIDE_HISTORY) return rides;
  const isOfLast = (ms: number) => (ride: RideRecord) =>
    newest.receivedAtMs - (pickupAtMs(ride, ride.receivedAtMs) ?? ride.receivedAtMs) < ms;
  const his = listTaken(rides).filter(isOfLast(KEPT_MS));
  const byWorth = new Set([...rides.slice(0, LATEST), ...his.filter(isOfLast(DAY_MS)), ...his, ...rides]);
  const kept = new Set([...byWorth].slice(0, MAX_RIDE_HISTORY));
  return rides.filter(ride => kept.has(ride));
}

/**
 * The driver has or had the ride. Where only its offer was deleted, its customer still waits, and where nobody has answered
 * the app, he may do so until the hour of the ride.
 */
export const isTaken = (ride: RideRecord) =>
  isMine(ride.status) &&
  !ride.cancelled &&
  (!isUnanswered(ride) || (pickupAtMs(ride, ride.receivedAtMs) ?? 0) > Date.now());

/** First those that he has driven for sure, or has been given with their customer: of the others he may have got none. */
export const listTaken = (rides: readonly RideRecord[]): RideRecord[] => {
  const sureness = ({isPosterHeard, customerPhone, status}: RideRecord) =>
    [isPosterHeard, customerPhone, status === 'COMPLETED'].findLastIndex(Boolean);
  return rides.filter(isTaken).sort((a, b) => sureness(b) - sureness(a));
};

/** How long an accepted ride is not accepted again, nor one that the driver does not want. */
export const ACCEPTED_MS = 30 * 60_000;

export const isRecentRide = (ride: RideRecord, now = Date.now()) => now - lastPostedAtMs(ride) <= ACCEPTED_MS;

export const lastPostedAtMs = ({lastBumpedAtMs, receivedAtMs}: RideRecord): number => lastBumpedAtMs ?? receivedAtMs;

const KEPT_MS = 31 * DAY_MS;
/** So many offers the driver may still look at, however many rides he has driven. */
const LATEST = 50;

/** One history out of the phone's and a backup's. Of a ride that both know, the driver's last act counts. */
export function joinRideHistories(own: readonly RideRecord[], backedUp: readonly RideRecord[]): RideRecord[] {
  const rides = new Map(own.map(ride => [ride.id, ride]));
  for (const ride of backedUp) {
    const known = rides.get(ride.id);
    if (!known) rides.set(ride.id, ride);
    else if (isTakenLater(ride, known)) rides.set(ride.id, {...ride, text: known.text}); // A backup may have cut it.
  }
  return fitHistory([...rides.values()].sort((a, b) => a.receivedAtMs - b.receivedAtMs).reverse());
}

/** Where both phones did the same, the backup may hold a corrected fare. */
const isTakenLater = (ride: RideRecord, known: RideRecord) =>
  actedAtMs(ride) > 0 && actedAtMs(ride) >= actedAtMs(known);

/** When the driver last took the ride or had driven it; 0: never. That it came to nothing was known only after that. */
export function actedAtMs(ride: RideRecord): number {
  const {status, receivedAtMs, sentAcceptAtMs = 0, completedAtMs, acceptUndone, cancelled, confirmedTaken} = ride;
  const atMs = Math.max(isMine(status) ? receivedAtMs : 0, sentAcceptAtMs, completedAtMs ?? 0);
  return atMs > 0 && (acceptUndone || cancelled || confirmedTaken) ? atMs + 1 : atMs;
}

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
