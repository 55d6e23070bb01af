import {formatMinuteHHMM} from '../base/figures';
import {finite, type Guard, listOf, record, text} from '../base/guards';
import {minuteOfDay} from '../base/minute-of-day';
import type {BookedSlot} from '../core/filters/route-filter';
import {MINUTE_MS, type PickupTime, pickupAtMs} from '../core/pickup-time';
import type {AppState} from './app-state';
import {readMinuteOfDay} from './driver-settings';
import type {RideRecord} from './ride-record';

const MAX_BOOKED_SLOTS = 12;

export const sanitizePersistedBookedSlots: Guard<BookedSlot[]> = listOf(
  record(
    {startMinute: readMinuteOfDay, endMinute: readMinuteOfDay, label: text(), expiresAtMs: finite, cardId: text()},
    'startMinute',
    'endMinute',
  ),
);

export const addBookedSlot = (slots: readonly BookedSlot[], slot: BookedSlot): BookedSlot[] =>
  [slot, ...slots].slice(0, MAX_BOOKED_SLOTS);

/** The driver's time from half an hour before the pickup until an hour after it. Nothing where no hour is told. */
function hourOf(ride: PickupTime, offeredAtMs: number) {
  const pickupMs = pickupAtMs(ride, offeredAtMs);
  if (pickupMs === undefined) return undefined;
  const minuteAt = (minutes: number) => minuteOfDay(pickupMs + minutes * MINUTE_MS);
  return {startMinute: minuteAt(-30), endMinute: minuteAt(60), expiresAtMs: pickupMs + 90 * MINUTE_MS};
}

/**
 * The driver's hours once his history has changed: a ride that he takes books its own, whatever ends it
 * frees it, and a customer who leaves at another time moves it.
 */
export function followRides(
  {bookedSlots, rideHistory, uiSettings}: Pick<AppState, 'bookedSlots' | 'rideHistory' | 'uiSettings'>,
  changed: readonly RideRecord[],
): BookedSlot[] {
  const [before, now] = [listToDrive(rideHistory), listToDrive(changed)];
  const isKept = (id: string) => {
    const [old, ride] = [before.get(id), now.get(id)];
    return old?.departureMinute === ride?.departureMinute && old?.departureDayMs === ride?.departureDayMs;
  };
  const freed = bookedSlots.filter(({cardId = ''}) => !isKept(cardId));
  const sharesFreed = (ride: RideRecord) =>
    freed.some(({expiresAtMs}) => expiresAtMs === hourOf(ride, ride.receivedAtMs)?.expiresAtMs);
  const taken = [...now.values()].filter(ride => !isKept(ride.id) || sharesFreed(ride));
  if (freed.length + taken.length === 0) return bookedSlots;
  const kept = bookedSlots.filter(slot => !freed.includes(slot));
  return uiSettings.autoLockBookedSlot ? taken.reduce(lockBookedSlot, kept) : kept;
}

/** Those that the driver has, and has not driven yet. */
const listToDrive = (rides: readonly RideRecord[]) =>
  new Map(rides.filter(ride => ride.status === 'ACCEPTED' && !ride.cancelled).map(ride => [ride.id, ride]));

function lockBookedSlot(slots: BookedSlot[], {id: cardId, filterName, ...ride}: RideRecord): BookedSlot[] {
  const hour = hourOf(ride, ride.receivedAtMs);
  const isOver = ({expiresAtMs}: BookedSlot) => Boolean(expiresAtMs && expiresAtMs <= Date.now());
  if (!hour || isOver(hour) || slots.some(({expiresAtMs}) => expiresAtMs === hour.expiresAtMs)) return slots;
  const label = `Đã nhận ${formatMinuteHHMM(hour.startMinute + 30)} • ${filterName}`;
  return addBookedSlot(
    slots.filter(slot => !isOver(slot)),
    {...hour, label, cardId},
  );
}
