import {isDaysAgo} from '../../base/day-texts';
import {formatMinuteHHMM} from '../../base/figures';
import {daysUntil, type PickupTime, pickupAtMs, startOfDay} from '../../core/pickup-time';

/** "14:00", "14:00 mai", "05:00 thứ 7", "21:30 hôm qua", "Ngày mai"; undefined: the offer tells neither hour nor day. */
export function describeDeparture(ride: PickupTime, offeredAtMs: number): string | undefined {
  const minute = ride.departureMinute ?? -1;
  const day = nameDay(ride, offeredAtMs);
  if (minute < 0) return day && day.charAt(0).toUpperCase() + day.slice(1);
  const hour = formatMinuteHHMM(minute);
  return day ? `${hour} ${day.replace('ngày mai', 'mai')}` : hour;
}

/** Undefined: the ride leaves today, or at the next such hour. */
export function nameDay(ride: PickupTime, offeredAtMs: number): string | undefined {
  const days = daysUntil(ride);
  if (days === 1) return 'ngày mai';
  if (days === 0) return namePastDay(pickupAtMs(ride, offeredAtMs) ?? ride.departureDayMs);
  const date = new Date(ride.departureDayMs ?? 0);
  const weekday = date.getDay();
  if (days > 6) return nameDate(date);
  return weekday === 0 ? 'chủ nhật' : `thứ ${weekday + 1}`;
}

/** The driver may not have told the app yet that such a ride is over. */
function namePastDay(atMs = Infinity): string | undefined {
  const nowMs = Date.now();
  if (atMs >= startOfDay(nowMs)) return undefined;
  const date = new Date(atMs);
  return isDaysAgo(date, 1, nowMs) ? 'hôm qua' : nameDate(date);
}

const nameDate = (date: Date) => `ngày ${date.getDate()}/${date.getMonth() + 1}`;
