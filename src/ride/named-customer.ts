import {mayMeanHour, mayMeanRide} from '../core/named-ride';
import {startOfDay} from '../core/pickup-time';
import {readRides} from '../core/text/read-offers';
import {readNamedDay} from '../core/text/time/departure-day';
import {leavesAtMs, type OfferedRide} from './one-car';

/** Whether words may be about the ride's customer: not where they name another place, hour or day, as "khách tối nay", "cuốc mai". */
export function mayMeanCustomer(words: string, ride: OfferedRide, saidAtMs: number): boolean {
  const {segment} = ride.match;
  const [told] = readRides(words.replace(OF_PART, '$& nay'), saidAtMs);
  const {departureMinute: minute = null, departurePart: part} = told ?? {};
  const isHour = minute === null || segment.departureMinute === null || mayMeanHour(minute, segment);
  if (!isHour || !mayMeanRide(words, segment)) return false;
  const leavesMs = leavesAtMs(ride);
  if (part && leavesMs) return leavesMs >= part.fromMs && leavesMs <= part.toMs;
  const dayMs = readNamedDay(words, saidAtMs);
  return dayMs === undefined || dayMs === startOfDay(leavesMs ?? segment.departureDayMs ?? dayMs);
}

/** "Khách tối huỷ rồi", "chiều vẫn đi" */
const OF_PART = /(?:sáng|trưa|chiều|tối|(?<=khach )(?:sang|trua|chieu|toi))(?= |$)(?! (?:nay|mai))/gi;
