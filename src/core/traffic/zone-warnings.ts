/*
 * Turns a zone near the car into what the driver hears or reads. A spoken warning is dropped if
 * the zone is too far off or behind a car at speed; otherwise a sentence is chosen by stage,
 * excess speed, kind and cadence, and its gaps are filled with words prepared beforehand. Nothing
 * is remembered between calls, so it is for the caller to avoid repeating a warning. The caller
 * also passes the stage in: without one, the sentence is that of an early warning, however near
 * the zone is.
 */
import {oneOf, or, positive, text, within} from '../../base/guards';
import type {NearbyRoadgraphZone} from '../geo/nearby-zones';
import {findZoneLimit, isTooFast} from './lead-zone';
import {hasEnd, spokenKindLabel, supportsTwoStageWarning, type ZoneKind} from './zone-kinds';

/**
 * Belongs to the close stage itself: 150 m is close, 151 m is not.
 */
export const CLOSE_WARNING_DISTANCE_M = 150;
/**
 * Stands in wherever the caller's warning distance is missing or not positive.
 */
const WARNING_DISTANCE_M = 600;

export type TrafficWarningStage = 'close' | 'advance';

/**
 * Kind and distance are enough for a warning. Whatever else is missing drops out of the sentence,
 * and a missing isAhead means that the direction is unknown, not that the zone lies behind.
 */
type Zone = Pick<NearbyRoadgraphZone, 'kind' | 'distanceM'> &
  Partial<Pick<NearbyRoadgraphZone, 'name' | 'roadName' | 'speedLimitKmh' | 'isAhead' | 'etaSeconds'>>;

/** Null: too far away. */
export function resolveTrafficWarningStage(
  {kind, distanceM}: Zone,
  warningDistanceM = WARNING_DISTANCE_M,
): TrafficWarningStage | null {
  // Without this a negative distance would pass the comparisons below and count as close or near.
  if (within(0)(distanceM) === undefined) return null;
  // Has to come before the check of the warning distance: a driver who wants warnings from 100 m
  // on still gets the close one for a camera at 120 m.
  if (distanceM <= CLOSE_WARNING_DISTANCE_M && supportsTwoStageWarning(kind)) return 'close';
  return distanceM <= (positive(warningDistanceM) ?? WARNING_DISTANCE_M) ? 'advance' : null;
}

/** A slow car may still turn round to what lies behind it. */
export const shouldAnnounceTrafficZone = (
  {isAhead, distanceM}: Pick<Zone, 'isAhead' | 'distanceM'>,
  speedKmh: number,
  warningDistanceM: number,
): boolean => !(isAhead === false && speedKmh >= 10) && !(distanceM > (positive(warningDistanceM) ?? Infinity));

/**
 * A tolerance left out or below zero counts as 0, so the driver is then told of any excess that
 * his rounded speed shows.
 */
export interface TrafficVoiceOptions {
  overspeedToleranceKmh?: number;
  warningDistanceM?: number;
  stage?: TrafficWarningStage;
  voiceCadence?: Cadence;
}

/** What the driver hears of a zone; empty when there is nothing to say. Tolerance and warning distance may stand alone. */
export function formatTrafficVoiceWarning(
  zone: Zone & {currentRoadSpeedLimit?: number | null},
  speedKmh: number,
  roadLimitKmh?: number | null,
  options: TrafficVoiceOptions | number = {},
  distanceM?: number,
): string {
  // Given as a number, the fourth argument is the tolerance and the fifth the warning distance;
  // with an options object the fifth is ignored.
  const {overspeedToleranceKmh, warningDistanceM, stage, voiceCadence} =
    typeof options === 'number' ? {overspeedToleranceKmh: options, warningDistanceM: distanceM} : options;
  // The default is filled in here because shouldAnnounceTrafficZone itself takes a missing
  // distance as no limit at all.
  if (!shouldAnnounceTrafficZone(zone, speedKmh, positive(warningDistanceM) ?? WARNING_DISTANCE_M)) return '';
  // A road limit of 0 or null gives way to the one that came with the zone. Of that and the zone's
  // own limit the lower counts: 60 for the zone and 50 for the road give 50.
  const limit = findZoneLimit(zone.speedLimitKmh, positive(roadLimitKmh) ?? zone.currentRoadSpeedLimit);
  // Outside 3 to 45 seconds there is no value, and the sentence goes without a time.
  const etaSeconds = within(3, 45)(zone.etaSeconds);
  // All the words are made ready, whether or not the chosen sentence has a place for them. The
  // parts that may be missing bring their own comma, so an empty one leaves no gap. Without a
  // limit, `limit` holds the word "undefined"; that is never heard, because it stands only in the
  // sentences for excess speed, which need a limit.
  const words: Words = {
    kind: spokenKindLabel(zone.kind),
    distance: speakDistance(zone.distanceM),
    road: speakRoad(zone.roadName),
    limit: `${limit}`,
    atLimit: limit ? `, giới hạn ${limit} cây số trên giờ` : '',
    atMost: limit ? `, tối đa ${limit}` : '',
    inTime: etaSeconds ? `, còn khoảng ${Math.round(etaSeconds)} giây` : '',
    speed: `${Math.round(speedKmh)}`,
  };
  const texts = TEXTS[readStage(stage)];
  // Excess speed goes before the kind: a driver too fast near a school hears of his speed, not the
  // sentence made for schools.
  const fitting = isTooFast(speedKmh, limit, within(0)(overspeedToleranceKmh) ?? 0)
    ? texts.tooFast
    : (texts.byKind.get(zone.kind) ?? texts.others);
  // A function gives the replacement, so a `$` in a road name stays as it is, and braces within a
  // name are not filled in turn.
  return fitting[readCadence(voiceCadence)].replace(/\{(\w+)\}/g, (_, name: keyof Words) => words[name]);
}

/** One line of the floating display. */
export function formatRoadgraphHudWarning(zone: Zone | null | undefined): string {
  if (!zone) return 'An toàn';
  const {distanceM, isAhead, roadName, name} = zone;
  // The unit is chosen before rounding: 1234 m becomes 1.2km, and 999.6 m becomes 1000m.
  const distance = distanceM >= 1000 ? `${toKm(distanceM)}km` : `${Math.round(distanceM)}m`;
  const where = `${isAhead === false ? '' : '↑ '}${distance}`;
  // The road goes before the zone's own name, and with neither the separator is left out as well.
  return [where, text()(roadName) ?? text()(name)].filter(Boolean).join(' • ');
}

/** Few kinds have an end: whatever else is asked for is told as the commonest of them. */
export const formatTrafficZoneExitTts = (kind: string): string =>
  `Hết ${spokenKindLabel(hasEnd(kind) ? kind : 'no_overtaking')}`;

const toKm = (meters: number) => (meters / 1000).toFixed(1);

/**
 * Rounds to what can be grasped by ear. Under 100 m the step is 10 m, but nothing below 20 m is
 * said: 24 gives 20 and 25 gives 30. From there to a kilometre the step is 50 m, so 125 gives 150.
 * Beyond it the decimal point becomes a spoken word, and 1049 m keeps its zero as "1 phẩy 0".
 */
function speakDistance(meters: number): string {
  if (meters >= 1000) return `${toKm(meters).replace('.', ' phẩy ')} cây số`;
  return meters < 100 ? `${Math.max(20, Math.round(meters / 10) * 10)} mét` : `${Math.round(meters / 50) * 50} mét`;
}

function speakRoad(roadName: unknown): string {
  const road = text()(roadName);
  // This entry in place of a road name marks a driver's contribution and is no road, so it is not
  // spoken.
  if (!road || road.toLowerCase() === 'đóng góp tài xế') return '';
  // A name that already begins with a word for a road or bridge gets no second one: "cầu Mới"
  // stays as it is, "Ven Sông" gets "đường" before it.
  return ROAD_WORD.test(road) ? ` tại ${road}` : ` trên đường ${road}`;
}

/** Not `\b`, which takes Vietnamese letters for none. */
const ROAD_WORD = /^(?:đường|cao tốc|quốc lộ|tỉnh lộ|cầu|hầm|vành đai|đại lộ)(?![\p{L}\p{N}])/iu;

type Words = Record<'kind' | 'distance' | 'road' | 'limit' | 'atLimit' | 'atMost' | 'inTime' | 'speed', string>;

type Cadence = 'concise' | 'standard' | 'detailed';

// What an older or newer app has stored may be none of these.
const readStage = or(oneOf('advance', 'close'), 'advance');
const readCadence = or(oneOf('concise', 'standard', 'detailed'), 'standard');

/**
 * A word in braces has to be a key of Words. The compiler does not check this, and a misspelt one
 * would be spoken as "undefined".
 */
type Texts = Record<Cadence, string>;

/**
 * Where one cadence is to differ, it has to follow the spread of this result, as with the accident
 * below, or it would be overwritten.
 */
const always = (text: string): Texts => ({concise: text, standard: text, detailed: text});

/**
 * The type admits known kinds alone, so a misspelt one fails to compile, while the map can be
 * asked for any kind that the server sends.
 */
const textsByKind = (texts: {[Kind in ZoneKind]?: Texts}): ReadonlyMap<string, Texts> => new Map(Object.entries(texts));

interface StageTexts {
  tooFast: Texts;
  byKind: ReadonlyMap<string, Texts>;
  others: Texts;
}

/**
 * Has to stay below the two helpers, which run while this table is built. A kind without sentences
 * of its own falls back to `others` of the same stage.
 */
const TEXTS: Record<TrafficWarningStage, StageTexts> = {
  close: {
    tooFast: always(
      'Sắp đến {kind}, còn {distance}, bạn đang vượt tốc độ giới hạn {limit} cây số trên giờ, giảm tốc ngay.',
    ),
    byKind: textsByKind({
      school_zone: {
        concise: 'Sắp đến khu vực trường học, giảm tốc.',
        standard: 'Còn {distance} đến khu vực trường học, chú ý giảm tốc{atLimit}.',
        detailed:
          'Sắp đến khu vực trường học{road}, còn {distance}{atLimit}{inTime}, chú ý giảm tốc và quan sát học sinh.',
      },
    }),
    others: {
      concise: 'Còn {distance} đến {kind}{atMost}.',
      standard: 'Sắp đến {kind}, còn {distance}{atLimit}.',
      detailed: 'Cảnh báo gần, còn {distance} đến {kind}{road}{atLimit}{inTime}, chú ý quan sát.',
    },
  },
  advance: {
    tooFast: {
      concise: 'Vượt tốc độ giới hạn {limit}, đang chạy {speed}.',
      standard:
        'Chú ý, bạn đang vượt quá tốc độ giới hạn {limit} cây số trên giờ, đang chạy {speed}. Phía trước {distance} có {kind}{road}.',
      detailed:
        'Chú ý, bạn đang vượt quá tốc độ giới hạn {limit} cây số trên giờ, đang chạy {speed}. Phía trước {distance} có {kind}{road}{inTime}, hãy giảm tốc ngay.',
    },
    byKind: textsByKind({
      school_zone: {
        concise: 'Phía trước {distance} có khu vực trường học, giảm tốc.',
        standard: 'Phía trước có khu vực trường học, chú ý giảm tốc{road}{atLimit}.',
        detailed:
          'Phía trước {distance} có khu vực trường học{road}{atLimit}{inTime}, chú ý giảm tốc và quan sát học sinh.',
      },
      accident: {
        ...always('Phía trước {distance} có {kind}{road}{atLimit}{inTime}, hãy giảm tốc độ và chú ý quan sát.'),
        concise: 'Phía trước {distance} có {kind}{atMost}.',
      },
    }),
    others: {
      concise: 'Phía trước {distance} có {kind}{atMost}.',
      standard: 'Phía trước {distance} có {kind}{road}{atLimit}{inTime}.',
      detailed: 'Phía trước {distance} có {kind}{road}{atLimit}{inTime}, chú ý giữ đúng tốc độ quy định.',
    },
  },
};
