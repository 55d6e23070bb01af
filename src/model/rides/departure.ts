import {formatMinuteHHMM} from '../../base/figures';
import {daysUntil, type PickupTime} from '../../core/pickup-time';

/** "14:00", "14:00 mai", "05:00 thứ 7", "Ngày mai"; undefined: the offer tells neither an hour nor a day to come. */
export function describeDeparture(ride: PickupTime): string | undefined {
  const minute = ride.departureMinute ?? -1;
  const day = nameDay(ride);
  if (minute < 0) return day && day.charAt(0).toUpperCase() + day.slice(1);
  const hour = formatMinuteHHMM(minute);
  return day ? `${hour} ${day.replace('ngày mai', 'mai')}` : hour;
}

function nameDay(ride: PickupTime): string | undefined {
  const days = daysUntil(ride);
  if (days < 2) return days === 1 ? 'ngày mai' : undefined;
  const date = new Date(ride.departureDayMs ?? 0);
  const weekday = date.getDay();
  if (days > 6) return `ngày ${date.getDate()}/${date.getMonth() + 1}`;
  return weekday === 0 ? 'chủ nhật' : `thứ ${weekday + 1}`;
}
