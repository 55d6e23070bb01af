/*
 * Pins down when a zone is spoken of and the exact sentence that results. Tables of cases vary one
 * base camera, so a row names just what differs from it. The borders of distance, speed and time
 * are tested on both sides, because a slip there changes what the driver hears without any error.
 * Whole sentences are compared, so a change of wording has to be made here too.
 */
import {expect, test} from 'vitest';
import {
  formatRoadgraphHudWarning,
  formatTrafficVoiceWarning,
  formatTrafficZoneExitTts,
  resolveTrafficWarningStage,
  shouldAnnounceTrafficZone,
  type TrafficVoiceOptions,
} from './zone-warnings';

const CAMERA = {kind: 'speed_camera', distanceM: 300, isAhead: true, name: '', roadName: ''};

// The close stage is decided before the warning distance is looked at: a camera at 120 m is close
// even if warnings begin at 100 m, while a tunnel, which has one stage, is then too far. The speed
// limit at 100 m shows that nearness alone does not make a warning close. A distance below zero or
// NaN gives no stage.
test.each([
  ['speed_camera', 150, 600, 'close'],
  ['speed_camera', 151, 600, 'advance'],
  ['speed_camera', 601, 600, null],
  ['speed_limit', 100, 600, 'advance'],
  ['speed_camera', 120, 100, 'close'],
  ['tunnel', 120, 100, null],
  ['tunnel', -1, 100, null],
  ['tunnel', NaN, 100, null],
])('%s in %s m, warned of from %s m: %s', (kind, distanceM, warningDistanceM, stage) => {
  expect(resolveTrafficWarningStage({kind, distanceM}, warningDistanceM)).toBe(stage);
});

test('what lies behind is only spoken to a car that may turn round', () => {
  expect([9, 10].map(speed => shouldAnnounceTrafficZone({...CAMERA, isAhead: false}, speed, 600))).toEqual([
    true,
    false,
  ]);
  // A missing isAhead does not silence the zone, whatever the speed; it takes an explicit false.
  expect(shouldAnnounceTrafficZone({distanceM: 300}, 50, 600)).toBe(true);
  // No options are given, so the default of 600 m applies and 601 m is silent.
  expect(formatTrafficVoiceWarning({...CAMERA, distanceM: 601}, 50)).toBe('');
});

// Below 100 m the steps are 10 m with 20 m as the least, then 50 m up to a kilometre: 124 / 50
// rounds to 2 and gives 100, 125 / 50 rounds to 3 and gives 150. The unit is chosen before
// rounding, so 999 m is spoken as 1000 metres and not as a kilometre.
test.each([
  [24, '20 mét'],
  [25, '30 mét'],
  [99, '100 mét'],
  [124, '100 mét'],
  [125, '150 mét'],
  [999, '1000 mét'],
  [1049, '1 phẩy 0 cây số'],
  [1250, '1 phẩy 3 cây số'],
])('%s m is spoken as "%s"', (distanceM, spoken) => {
  // With the default of 600 m the longer distances would give an empty text.
  const options = {warningDistanceM: 2000, voiceCadence: 'concise'} as const;
  expect(formatTrafficVoiceWarning({...CAMERA, distanceM}, 50, null, options)).toContain(`Phía trước ${spoken} có`);
});

test.each([
  ['Quốc lộ 13', ' tại Quốc lộ 13.'],
  ['cầu Mới', ' tại cầu Mới.'],
  ['Ven Sông', ' trên đường Ven Sông.'],
  ['Cầuvồng', ' trên đường Cầuvồng.'],
  ['Đóng góp tài xế', 'tốc độ.'],
])('a zone of "%s" lies%s', (roadName, spoken) => {
  // The end of the sentence is pinned, so the last case proves that no road follows the name of
  // the camera.
  expect(formatTrafficVoiceWarning({...CAMERA, roadName}, 50)).toMatch(new RegExp(`${spoken}$`));
});

interface Said extends TrafficVoiceOptions {
  zone?: Partial<typeof CAMERA> & {speedLimitKmh?: number; etaSeconds?: number; currentRoadSpeedLimit?: number};
  speedKmh?: number;
  roadLimitKmh?: number;
}

// The lower of two limits is spoken, 50 rather than 60, and a road limit of 0 gives way to the 70
// that the zone carries. A time of 3 seconds is still told, 45.1 is dropped. With a tolerance of 5
// over 60, a speed of 65 is not too fast but 65.1 is, though it is spoken as 65.
test.each<[Said, string]>([
  [
    {zone: {kind: 'accident', roadName: 'Ven Sông'}},
    'Phía trước 300 mét có sự cố tai nạn trên đường Ven Sông, hãy giảm tốc độ và chú ý quan sát.',
  ],
  [
    {zone: {distanceM: 140, speedLimitKmh: 80}, stage: 'close', voiceCadence: 'concise'},
    'Còn 150 mét đến camera phạt nguội tốc độ, tối đa 80.',
  ],
  [
    {zone: {speedLimitKmh: 60, etaSeconds: 3}, roadLimitKmh: 50},
    'Phía trước 300 mét có camera phạt nguội tốc độ, giới hạn 50 cây số trên giờ, còn khoảng 3 giây.',
  ],
  [
    {zone: {currentRoadSpeedLimit: 70, etaSeconds: 45.1}, roadLimitKmh: 0},
    'Phía trước 300 mét có camera phạt nguội tốc độ, giới hạn 70 cây số trên giờ.',
  ],
  [
    {speedKmh: 65, zone: {kind: 'new_kind', speedLimitKmh: 60}, overspeedToleranceKmh: 5, voiceCadence: 'concise'},
    'Phía trước 300 mét có điểm cảnh báo giao thông, tối đa 60.',
  ],
  [
    {speedKmh: 65.1, zone: {speedLimitKmh: 60}, overspeedToleranceKmh: 5, voiceCadence: 'concise'},
    'Vượt tốc độ giới hạn 60, đang chạy 65.',
  ],
])('%j is spoken as "%s"', ({zone, speedKmh = 40, roadLimitKmh, ...options}, text) => {
  expect(formatTrafficVoiceWarning({...CAMERA, ...zone}, speedKmh, roadLimitKmh, options)).toBe(text);
});

test('of an unknown stage and cadence the driver hears what most hear', () => {
  // Parsing JSON gets values past the types that TypeScript would refuse. The word "constructor"
  // is a property that plain objects inherit, so a bare lookup by cadence would find something
  // that is no text.
  const unknown = JSON.parse('{"stage": "now", "voiceCadence": "constructor"}');
  expect(formatTrafficVoiceWarning(CAMERA, 40, null, unknown)).toBe(formatTrafficVoiceWarning(CAMERA, 40));
});

// A tunnel has no end to tell of, so it gets the sentence of the no-overtaking stretch.
test.each([
  ['residential_zone', 'Hết khu đông dân cư'],
  ['no_overtaking', 'Hết đoạn đường cấm vượt'],
  ['tunnel', 'Hết đoạn đường cấm vượt'],
])('the end of a %s is told as "%s"', (kind, text) => expect(formatTrafficZoneExitTts(kind)).toBe(text));

test.each([
  [null, 'An toàn'],
  [{...CAMERA, distanceM: 1234, roadName: 'Vành đai 3'}, '↑ 1.2km • Vành đai 3'],
  [{...CAMERA, distanceM: 80, isAhead: false}, '80m'],
])('the display says of %j: %s', (zone, line) => expect(formatRoadgraphHudWarning(zone)).toBe(line));
