import {formatDayMonth, formatTimeOfDay, isDaysAgo} from '../../base/day-texts';

/** "14:05" today, "Hôm qua", else "02/03"; empty for a conversation without a message. */
export function formatThreadTime(lastTs: number, nowMs = Date.now()): string {
  if (!(lastTs > 0) || lastTs >= Number.MAX_SAFE_INTEGER) return '';
  const time = new Date(lastTs);
  if (isDaysAgo(time, 0, nowMs)) return formatTimeOfDay(lastTs);
  return isDaysAgo(time, 1, nowMs) ? 'Hôm qua' : formatDayMonth(time);
}

/** The heading of a day: "Hôm nay", "Hôm qua", "02/03", "02/03/2025". */
export function formatDayLabel(day: Date, nowMs: number): string {
  if (isDaysAgo(day, 0, nowMs)) return 'Hôm nay';
  if (isDaysAgo(day, 1, nowMs)) return 'Hôm qua';
  const year = day.getFullYear();
  return year === new Date(nowMs).getFullYear() ? formatDayMonth(day) : `${formatDayMonth(day)}/${year}`;
}
