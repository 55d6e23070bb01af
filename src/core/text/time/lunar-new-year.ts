/** The first moments of a lunar year, "tết", and of the month before it. */
export function findLunarNewYear(year: number): {lastMonthMs: number; newYearMs: number} {
  const earliestMs = new Date(year, 0, 21).getTime();
  let moon = Math.floor((year - 2000) * MOONS_A_YEAR);
  while (newMoonMs(moon) < earliestMs) moon++;
  return {lastMonthMs: newMoonMs(moon - 1), newYearMs: newMoonMs(moon)};
}

const MOONS_A_YEAR = 12.3685;

/**
 * The day of a new moon in Việt Nam; number 0 is that of January 2000. The moon is early or late by where it and the sun
 * stand on their ways. Smaller things move no new year before 2150 to another day.
 */
function newMoonMs(number: number): number {
  const moon = 3.51796 + 6.7337758 * number;
  const sun = 0.04457 + 0.5079843 * number;
  const days = 5.8885 + 29.530588861 * number - 0.4072 * Math.sin(moon) + 0.1724 * Math.sin(sun);
  return new Date(2000, 0, 1 + Math.floor(days)).getTime();
}
