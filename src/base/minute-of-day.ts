/** On the driver's clock. */
export function minuteOfDay(at: number | Date): number {
  const date = new Date(at);
  return date.getHours() * 60 + date.getMinutes();
}

/** Brings a whole minute before or past the day into it. */
export const wrapMinute = (minute: number) => ((minute % 1440) + 1440) % 1440;
