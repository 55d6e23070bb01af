import {boolean, clamp, finite, flag, ifGiven, map, oneOf, or, record, rounded, settings} from '../base/guards';
import {minuteOfDay, wrapMinute} from '../base/minute-of-day';
import {uniqueIds} from './text-lists';

export const normalizeDriverProfile = settings({
  /** Of the driver's car; 0 until he has told. */
  vehicleSeats: or(oneOf(4, 5, 7, 9, 16), 0),
  excludeParcels: flag,
  onboardingCompleted: flag,
  carModel: oneOf('vf5', 'vfe34', 'i10', 'other'),
  fuelType: oneOf('ev', 'gas'),
});
export type DriverProfile = ReturnType<typeof normalizeDriverProfile>;
export const DEFAULT_DRIVER_PROFILE = normalizeDriverProfile({});

export const normalizeTrafficVoiceCadence = or(oneOf('concise', 'detailed'), 'standard');

const on = or(boolean, true);
const readCategories = settings({camera: on, speed: on, toll: on, community: on});

export const normalizeTrafficSettings = settings({
  warningDistanceM: or(oneOf(200, 400, 800), 600),
  overspeedToleranceKmh: or(oneOf(5, 10), 0),
  /** What the map shows, and what is spoken. */
  mapCategories: readCategories,
  voiceCategories: readCategories,
  /** The floating display opens when navigation starts. */
  autoHudOnNavigate: boolean,
  voiceCadence: ifGiven(normalizeTrafficVoiceCadence),
  schoolZoneEnabled: boolean,
});
export type TrafficSettings = ReturnType<typeof normalizeTrafficSettings>;
export const DEFAULT_TRAFFIC_SETTINGS: Required<TrafficSettings> = {
  ...normalizeTrafficSettings({}),
  autoHudOnNavigate: false,
  voiceCadence: 'standard',
  schoolZoneEnabled: true,
};

export const readMinuteOfDay = map(rounded, clamp(0, 1439));

/** When the app neither speaks nor accepts rides by itself; past midnight when the start is after the end. */
export const normalizeQuietHours = settings({
  enabled: flag,
  startMinute: or(readMinuteOfDay, 23 * 60),
  endMinute: or(readMinuteOfDay, 5 * 60),
});
export type QuietHours = ReturnType<typeof normalizeQuietHours>;
export const DEFAULT_QUIET_HOURS = normalizeQuietHours({});

/** The end is not included; equal ends silence nothing. */
export function isQuietHoursActive(quietHours: QuietHours | null | undefined, date: Date = new Date()): boolean {
  if (!quietHours?.enabled) return false;
  const start = Math.round(quietHours.startMinute);
  const end = Math.round(quietHours.endMinute);
  return wrapMinute(minuteOfDay(date) - start) < wrapMinute(end - start);
}

export const isPauseActive = (pauseUntilMs: number | null | undefined, nowMs?: number): boolean =>
  (finite(pauseUntilMs) ?? 0) > (finite(nowMs) ?? Date.now());

/** The filters and groups whose automatic acceptance the quick switch turned off, to turn the same ones on again. */
export const normalizeQuickAutoAcceptSnapshot = or(
  record({
    filterIds: uniqueIds(),
    groupIds: uniqueIds(),
    /** The app did it, since another driver may have the phone: until this one links his messenger, or gets his backup. */
    until: oneOf('messenger', 'backup'),
  }),
  null,
);
export type QuickAutoAcceptSnapshot = NonNullable<ReturnType<typeof normalizeQuickAutoAcceptSnapshot>>;
