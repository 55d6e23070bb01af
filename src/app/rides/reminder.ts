import {formatMinuteHHMM} from '../../base/figures';
import {wrapMinute} from '../../base/minute-of-day';
import {pruneMap} from '../../base/newest-last';
import {computeUpcomingPickupDiffMin, MINUTE_MS} from '../../core/pickup-time';
import {sayPlace} from '../../ride/ride-ends';
import {isUnanswered} from '../../store/ride-record';
import type {RideTools} from './ride-tools';

const MAX_REMINDED = 200;

/** Between so many minutes before a pickup the driver hears of it. */
const [EARLIEST, LATEST] = [20, 15];

/** Tells of each pickup once, and late where the phone has slept over it, or has ended the app. */
export function createReminder({outside: {toast, ttsAdapter}, saved, clock, speech}: RideTools) {
  const remindedPickups = new Set<string>();
  let checkedAtMs = 0;

  function listDue() {
    const missedMinutes = Math.floor((Date.now() - checkedAtMs) / MINUTE_MS) - 1; // It is asked once a minute.
    const latest = Math.max(1, LATEST - Math.max(0, missedMinutes));
    return saved.getState().rideHistory.flatMap(ride => {
      const {status, departureMinute, departureDayMs, receivedAtMs} = ride;
      const id = `${ride.id} ${departureMinute} ${departureDayMs}`; // Where it was moved the driver hears of it once more.
      if (status !== 'ACCEPTED' || ride.cancelled || departureMinute === null || remindedPickups.has(id)) return [];
      const minutes = computeUpcomingPickupDiffMin(receivedAtMs, departureMinute, Date.now(), departureDayMs) ?? 0;
      return minutes >= latest && minutes <= EARLIEST ? [{ride, id, minutes, minute: Math.round(departureMinute)}] : [];
    });
  }

  return function checkUpcomingPickups() {
    // Once the driver has rested, or has spoken himself, he hears of what came near meanwhile.
    if (!saved.getState().audioSettings.ttsEnabled || clock.isResting() || ttsAdapter.isRecordingVoice()) return;
    const [next, ...others] = listDue().sort((a, b) => a.minutes - b.minutes);
    if (others.length === 0) checkedAtMs = Date.now(); // Else they have their turn in a minute, however late.
    if (!next) return;
    const {ride, id, minutes, minute} = next;
    remindedPickups.add(id);
    pruneMap(remindedPickups, MAX_REMINDED);
    const said = `lúc ${sayTime(minute)}${sayPlace(ride)}`;
    const words = isUnanswered(ride, 5) ? `Cuốc ${said} chưa có ai trả lời` : `Sắp đến giờ đón khách ${said}`;
    speech.tell(`${words}, còn khoảng ${minutes} phút nữa.`);
    toast(`⏰ Nhắc giờ đón: còn ${minutes} phút (${formatMinuteHHMM(minute)})`);
  };
}

function sayTime(departureMinute: number): string {
  const minute = wrapMinute(departureMinute);
  return `${Math.floor(minute / 60)} giờ ${minute % 60 || ''}`.trim();
}
