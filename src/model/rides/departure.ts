import {formatMinuteHHMM} from '../../base/figures';
import {isTomorrow, type PickupTime} from '../../core/pickup-time';

/** "14:00", "14:00 mai", "Ngày mai"; undefined: the offer tells neither hour nor day. */
export function describeDeparture(ride: PickupTime, offeredAtMs: number): string | undefined {
  const minute = ride.departureMinute ?? -1;
  const isNextDay = isTomorrow(ride, offeredAtMs);
  if (minute < 0) return isNextDay ? 'Ngày mai' : undefined;
  const hour = formatMinuteHHMM(Math.round(minute));
  return isNextDay ? `${hour} mai` : hour;
}
