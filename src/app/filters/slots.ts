import {formatMinuteHHMM} from '../../base/figures';
import {finite} from '../../base/guards';
import {wrapMinute} from '../../base/minute-of-day';
import {type FilterMatch, isHourBooked} from '../../core/filters/judge-offer';
import type {BookedSlot, TimeWindow} from '../../core/filters/route-filter';
import type {TripSegment} from '../../core/text/trip-segment';
import type {Base} from '../base';

const MAX_BOOKED_SLOTS = 12;

/** A card, or what is read of it here. */
export interface AcceptedRide {
  id: string;
  match: Pick<FilterMatch, 'filterName' | 'segment'>;
}

/** The hours for which the driver takes no other ride. */
export function createSlots({saved, outside: {toast}}: Base) {
  const change = (next: (slots: BookedSlot[]) => BookedSlot[]) =>
    saved.change(before => {
      const bookedSlots = next(before.bookedSlots);
      return bookedSlots === before.bookedSlots ? before : {...before, bookedSlots};
    });

  const isLocking = () => saved.getState().uiSettings.autoLockBookedSlot;

  return {
    /** Whether a ride that is just being accepted will take the hour of another. */
    takesHourOf({match}: AcceptedRide, other: TripSegment): boolean {
      const hour = isLocking() ? hourOf(match.segment) : undefined;
      return hour !== undefined && isHourBooked(other, [hour], Date.now());
    },
    /** Keeps the driver's time free from half an hour before the pickup until an hour after it. */
    lockBookedSlotForCard({id: cardId, match}: AcceptedRide) {
      const hour = hourOf(match.segment);
      if (!hour || !isLocking()) return;
      const minute = wrapMinute(hour.startMinute + 30);
      const slot: BookedSlot = {
        ...hour,
        label: `Đã nhận ${formatMinuteHHMM(minute)} • ${match.filterName}`,
        expiresAtMs: nextTimeAt(minute + 90),
        cardId,
      };
      change(slots => {
        const kept = slots.filter(({expiresAtMs}) => !expiresAtMs || expiresAtMs > Date.now());
        const isLocked = kept.some(
          ({startMinute, endMinute}) => startMinute === slot.startMinute && endMinute === slot.endMinute,
        );
        return isLocked ? slots : [slot, ...kept].slice(0, MAX_BOOKED_SLOTS);
      });
    },
    /** The driver has taken back that he accepts the ride. */
    unlockBookedSlots: (cardId: string) => change(slots => slots.filter(slot => slot.cardId !== cardId)),

    handleAddBookedSlot(slot: BookedSlot) {
      change(slots => [slot, ...slots].slice(0, MAX_BOOKED_SLOTS));
      toast('Đã khoá khung giờ bận chống trùng cuốc.');
    },
    handleRemoveBookedSlot: (index: number) => change(slots => slots.filter((_, at) => at !== index)),
  };
}

/** Nothing for a ride that does not tell when it leaves. */
function hourOf({departureMinute}: TripSegment): TimeWindow | undefined {
  const departure = finite(departureMinute) ?? -1;
  const minute = Math.round(departure);
  return departure < 0 ? undefined : {startMinute: wrapMinute(minute - 30), endMinute: wrapMinute(minute + 60)};
}

/** Minutes after midnight; past it they belong to the next day. */
function nextTimeAt(minute: number): number {
  const today = new Date().setHours(0, minute, 0, 0);
  return today > Date.now() ? today : today + 24 * 60 * 60_000;
}
