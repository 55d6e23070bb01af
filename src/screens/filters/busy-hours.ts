/*
 * Makes busy slots that start at the present minute, and lists those that still count. The minutes
 * are of the day, while expiresAtMs is a point in time; that alone decides whether a slot is
 * listed, and one without it stays.
 */
import {formatMinuteHHMM} from '../../base/figures';
import {minuteOfDay, wrapMinute} from '../../base/minute-of-day';
import type {BookedSlot} from '../../core/filters/route-filter';

/** From now on. */
export function makeBusyHours(hours: 1 | 2, nowMs = Date.now()): BookedSlot {
  const startMinute = minuteOfDay(nowMs);
  // From 1410, one hour gives 1470, which wraps to 30.
  const endMinute = wrapMinute(startMinute + hours * 60);
  return {
    startMinute,
    endMinute,
    label: `Bận ${hours}h (${formatMinuteHHMM(startMinute)}–${formatMinuteHHMM(endMinute)})`,
    expiresAtMs: nowMs + hours * 3_600_000,
  };
}

/** Each with its place in the whole list, by which it is removed. */
export const listActiveSlots = (slots: readonly BookedSlot[], nowMs = Date.now()) =>
  slots
    .map((slot, index) => ({
      index,
      expiresAtMs: slot.expiresAtMs,
      label: slot.label || `${formatMinuteHHMM(slot.startMinute)}–${formatMinuteHHMM(slot.endMinute)}`,
    }))
    .filter(({expiresAtMs}) => !expiresAtMs || expiresAtMs > nowMs);
