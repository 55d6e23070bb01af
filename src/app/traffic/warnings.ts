import {computeHaversineMeters, type NearbyRoadgraphZone, type RoadgraphEvaluation} from '../../core/geo/nearby-zones';
import {findLeadZone, findZoneLimit, isTooFast, listShownZones} from '../../core/traffic/lead-zone';
import {matchesCategoryFilter, toMapCategoryFilter} from '../../core/traffic/zone-kinds';
import {
  formatTrafficVoiceWarning,
  formatTrafficZoneExitTts,
  resolveTrafficWarningStage,
} from '../../core/traffic/zone-warnings';
import type {AppState} from '../../store/app-state';
import type {TrafficSettings} from '../../store/driver-settings';

const SAME_WARNING_MS = 90_000;
const OVERSPEED_WARNING_MS = 15_000;
/** So far behind the edge of a zone it has certainly ended. */
const EXIT_MARGIN_M = 180;

interface Voice {
  say(text: string, options?: {interrupt: boolean}): unknown;
  chime(): unknown;
}

type Settings = Pick<AppState, 'trafficSettings' | 'trafficVoiceEnabled' | 'audioSettings'>;

/** What the driver hears of the road, and when. */
export function createWarnings(voice: Voice, settings: () => Settings) {
  /** When each zone was spoken of, by its stage. */
  const warnedAtMs = new Map<string, number>();
  let overspeedWarnedAtMs = 0;
  /** The driver is in it. It may leave the list before he leaves it. */
  let inside: Pick<NearbyRoadgraphZone, 'id' | 'kind' | 'lat' | 'lng' | 'radiusM'> | undefined;

  const isVoiceOn = () => settings().trafficVoiceEnabled && settings().audioSettings.ttsEnabled;

  /** Whether it said that the car is too fast. */
  function warnOfZone({zones, currentRoadSpeedLimit}: RoadgraphEvaluation, speedKmh: number, now: number): boolean {
    const options = settings().trafficSettings;
    const {warningDistanceM, overspeedToleranceKmh} = options;
    const zone = findLeadZone(listSpokenZones(zones, options));
    const stage = zone && zone.distanceM <= warningDistanceM && resolveTrafficWarningStage(zone, warningDistanceM);
    if (!zone || !stage) return false;
    const key = `${zone.id}:${stage}`;
    const text = formatTrafficVoiceWarning(zone, speedKmh, currentRoadSpeedLimit, {...options, stage});
    if (!text || warnedAtMs.has(key)) return false;
    warnedAtMs.set(key, now);
    const isOver = isTooFast(speedKmh, findZoneLimit(zone.speedLimitKmh, currentRoadSpeedLimit), overspeedToleranceKmh);
    if (isOver) {
      overspeedWarnedAtMs = now;
      voice.chime();
    }
    voice.say(text, {interrupt: isOver || stage === 'close'});
    return isOver;
  }

  function warnOfSpeed(limitKmh: number, speedKmh: number, now: number) {
    overspeedWarnedAtMs = now;
    const speed = Math.round(speedKmh);
    voice.chime();
    voice.say(
      settings().trafficSettings.voiceCadence === 'concise'
        ? `Vượt tốc độ giới hạn ${limitKmh}, đang chạy ${speed}.`
        : `Chú ý, bạn đang vượt tốc độ giới hạn ${limitKmh} cây số trên giờ, đang chạy ${speed}, giảm tốc ngay.`,
      {interrupt: true},
    );
  }

  return {
    /** The limit is the one that the driver sees. */
    hearEvaluation(evaluation: RoadgraphEvaluation, speedKmh: number, limitKmh: number | null) {
      const now = Date.now();
      for (const [key, atMs] of warnedAtMs) if (Math.abs(now - atMs) > SAME_WARNING_MS) warnedAtMs.delete(key);
      const hasWarned = isVoiceOn() && warnOfZone(evaluation, speedKmh, now);
      if (!limitKmh) return;
      if (speedKmh <= limitKmh) overspeedWarnedAtMs = 0;
      const isDue = Math.abs(now - overspeedWarnedAtMs) >= OVERSPEED_WARNING_MS;
      const isOver = isTooFast(speedKmh, limitKmh, settings().trafficSettings.overspeedToleranceKmh);
      if (isOver && isVoiceOn() && !hasWarned && isDue) warnOfSpeed(limitKmh, speedKmh, now);
    },

    /** At every fix: the end of a zone is soon passed. */
    evaluateZoneExitVoiceAlert(lat: number, lng: number, zones: readonly NearbyRoadgraphZone[]) {
      const distanceTo = (zone: {lat: number; lng: number}) => computeHaversineMeters(lat, lng, zone.lat, zone.lng);
      const around = zones.find(zone => hasEnd(zone.kind) && distanceTo(zone) <= zone.radiusM);
      if (around) inside = around;
      else if (inside && distanceTo(inside) > inside.radiusM + EXIT_MARGIN_M) {
        const {kind} = inside;
        inside = undefined;
        const isWanted = matchesCategoryFilter(kind, toMapCategoryFilter(settings().trafficSettings.voiceCategories));
        if (isVoiceOn() && isWanted) voice.say(formatTrafficZoneExitTts(kind));
      }
    },
    leaveZone() {
      inside = undefined;
    },
  };
}

/** Those that the driver wants to hear of. */
export const listSpokenZones = (
  zones: readonly NearbyRoadgraphZone[],
  {voiceCategories, schoolZoneEnabled}: TrafficSettings,
) => listShownZones(zones, toMapCategoryFilter(voiceCategories), schoolZoneEnabled !== false);

const hasEnd = (kind: string) => kind === 'residential_zone' || kind === 'no_overtaking';
