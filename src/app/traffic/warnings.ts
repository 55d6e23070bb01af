import {computeHaversineMeters, type NearbyRoadgraphZone, type RoadgraphEvaluation} from '../../core/geo/nearby-zones';
import {findLeadZone, findZoneLimit, isTooFast, listShownZones} from '../../core/traffic/lead-zone';
import {hasEnd, matchesCategoryFilter, toMapCategoryFilter} from '../../core/traffic/zone-kinds';
import {
  formatTrafficVoiceWarning,
  formatTrafficZoneExitTts,
  resolveTrafficWarningStage,
  type TrafficWarningStage,
} from '../../core/traffic/zone-warnings';
import type {AppState} from '../../store/app-state';
import type {TrafficSettings} from '../../store/driver-settings';

const SAME_WARNING_MS = 90_000;
/** In a jam the driver need not hear again and again of all that lies beyond the next zone. */
const FORGET_MS = 300_000;
/** Who is slower waits, or is in a jam. */
const DRIVING_KMH = 10;
/** So long it takes to tell of a zone. */
const TELLING_MS = 5000;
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
  let isWaiting = false;
  /** After a wait, for one evaluation. */
  let drivesOn = false;
  let last: {atMs: number; stage: TrafficWarningStage} | undefined;
  /** Of the last sign that he passed or heard of: there the next one may tell him nothing new. */
  let limit: {kmh: number | null; atMs: number} | undefined;
  let overspeedWarnedAtMs = 0;
  /** The driver is in it. It may leave the list before he leaves it. */
  let inside: Pick<NearbyRoadgraphZone, 'id' | 'kind' | 'lat' | 'lng' | 'radiusM'> | undefined;

  /** Warnings are silent with all else that the app reads out. */
  const isVoiceOn = () => settings().trafficVoiceEnabled && settings().audioSettings.ttsEnabled;

  /** Who waits, or drives on after a short wait, still knows what he has heard there. */
  function isKnown(key: string, isLead: boolean, now: number): boolean {
    const keptMs = isWaiting ? Infinity : isLead && !drivesOn ? SAME_WARNING_MS : FORGET_MS;
    const isHeard = isRecent(warnedAtMs.get(key), keptMs, now);
    if (isHeard && drivesOn) warnedAtMs.set(key, now);
    return isHeard;
  }

  /** The lead zone, and once the driver knows of that, the next one ahead: behind the first it would come too late. */
  function findDueZone(zones: readonly NearbyRoadgraphZone[], warningDistanceM: number, now: number) {
    const lead = findLeadZone(zones);
    for (const zone of lead?.isAhead ? zones.filter(({isAhead}) => isAhead) : lead ? [lead] : []) {
      const stage = zone.distanceM <= warningDistanceM && resolveTrafficWarningStage(zone, warningDistanceM);
      if (!stage) return undefined;
      if (isSpeedSign(zone) && zone.speedLimitKmh === limit?.kmh && isRecent(limit.atMs, FORGET_MS, now)) {
        limit.atMs = now;
        continue;
      }
      const isTold = isKnown(`${zone.id}:${stage}`, zone === lead, now);
      // What is close cuts off what is told in advance.
      const mustWait = isRecent(last?.atMs, TELLING_MS, now) && (stage === 'advance' || last?.stage === 'close');
      if (!isTold && !mustWait) return {zone, stage};
    }
    return undefined;
  }

  /** Whether it said that the car is too fast. */
  function warnOfZone({zones, currentRoadSpeedLimit}: RoadgraphEvaluation, speedKmh: number, now: number): boolean {
    const options = settings().trafficSettings;
    const due = findDueZone(listSpokenZones(zones, options), options.warningDistanceM, now);
    if (!due) return false;
    const {zone, stage} = due;
    const text = formatTrafficVoiceWarning(zone, speedKmh, currentRoadSpeedLimit, {...options, stage});
    if (!text) return false;
    warnedAtMs.set(`${zone.id}:${stage}`, now);
    last = {atMs: now, stage};
    if (isSpeedSign(zone)) limit = {kmh: zone.speedLimitKmh, atMs: now};
    const limitKmh = findZoneLimit(zone.speedLimitKmh, currentRoadSpeedLimit);
    const isOver = isTooFast(speedKmh, limitKmh, options.overspeedToleranceKmh);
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
    isVoiceOn,
    /** The driver need not hear of it: he stands there, and has just told the app. */
    markKnown(zoneId: string) {
      for (const stage of ['advance', 'close']) warnedAtMs.set(`${zoneId}:${stage}`, Date.now());
    },
    /** The limit is the one that the driver sees. */
    hearEvaluation(evaluation: RoadgraphEvaluation, speedKmh: number, limitKmh: number | null) {
      const now = Date.now();
      drivesOn = isWaiting && speedKmh >= DRIVING_KMH;
      isWaiting = speedKmh < DRIVING_KMH;
      if (!isWaiting) {
        for (const [key, atMs] of warnedAtMs) if (!isRecent(atMs, FORGET_MS, now)) warnedAtMs.delete(key);
      }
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

const isSpeedSign = ({kind}: NearbyRoadgraphZone) => kind === 'speed_limit';

/** The phone may set its clock back. */
const isRecent = (atMs: number | undefined, withinMs: number, now: number) =>
  atMs !== undefined && Math.abs(now - atMs) <= withinMs;

/** Those that the driver wants to hear of. */
export const listSpokenZones = (
  zones: readonly NearbyRoadgraphZone[],
  {voiceCategories, schoolZoneEnabled}: TrafficSettings,
) => listShownZones(zones, toMapCategoryFilter(voiceCategories), schoolZoneEnabled !== false);
