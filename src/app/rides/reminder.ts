import {formatMinuteHHMM} from '../../base/figures';
import {wrapMinute} from '../../base/minute-of-day';
import {pruneMap} from '../../base/newest-last';
import {computeUpcomingPickupDiffMin} from '../../pipeline/pipeline-rules';
import type {RideRecord} from '../../store/ride-record';
import type {RideTools} from './ride-tools';

const MAX_REMINDED = 200;

/**
 * A quarter of an hour before a pickup the driver hears of it, once; later where the phone has slept over it, or has
 * ended the app.
 */
export function createReminder({outside: {toast}, saved, clock, speech}: RideTools) {
  const remindedPickups = new Set<string>();
  let checkedAtMs = 0;

  /** It is asked once a minute. */
  function countSleptMinutes(): number {
    const minutes = Math.floor((Date.now() - checkedAtMs) / 60_000) - 1;
    checkedAtMs = Date.now();
    return Math.max(0, minutes);
  }

  return function checkUpcomingPickups() {
    const latest = Math.max(1, 15 - countSleptMinutes());
    const {audioSettings, rideHistory} = saved.getState();
    if (!audioSettings.ttsEnabled || clock.isResting()) return;
    for (const ride of rideHistory) {
      const {status, departureMinute, departureDayMs, receivedAtMs} = ride;
      const id = `${ride.id} ${departureMinute}`; // Where the flight is late he hears of it once more.
      if (status !== 'ACCEPTED' || ride.cancelled || departureMinute === null) continue;
      const minutes = computeUpcomingPickupDiffMin(receivedAtMs, departureMinute, Date.now(), departureDayMs) ?? 0;
      if (minutes < latest || minutes > 20 || remindedPickups.has(id)) continue;

      remindedPickups.add(id);
      pruneMap(remindedPickups, MAX_REMINDED);
      const minute = Math.round(departureMinute);
      speech.say(`Sắp đến giờ đón khách lúc ${sayTime(minute)}${sayPlace(ride)}, còn khoảng ${minutes} phút nữa.`);
      toast(`⏰ Nhắc giờ đón: còn ${minutes} phút (${formatMinuteHHMM(minute)})`);
      return; // The next ride has its turn in a minute.
    }
  };
}

function sayTime(departureMinute: number): string {
  const minute = wrapMinute(departureMinute);
  return `${Math.floor(minute / 60)} giờ ${minute % 60 || ''}`.trim();
}

/** Goes into a sentence about the ride. */
export function sayPlace({originName, destName}: RideRecord): string {
  if (!originName) return '';
  return destName ? ` từ ${originName} đi ${destName}` : ` tại ${originName}`;
}
