/*
 * Pins down the wording for zones and for the answers to a report. Most cases are tables of an
 * input and its exact text, so a changed word, separator or rounding shows up here. The vote rule
 * is checked beside them, with zones reduced to the fields that it reads.
 */
import {expect, test} from 'vitest';
import {resolveReportFeedback} from './report-feedback';
import {canVoteOn, describeEta, describeZone, formatDistance, nameZone} from './zone-texts';

// With spaces after it, the bare prefix is removed whole and the road's name steps in. Without
// them it does not match and stays. A limit without a dash before it is part of the name.
test.each([
  ['Tuyến chính Võ Nguyên Giáp — giới hạn 80 km/h', 'Võ Nguyên Giáp'],
  ['Cầu Nhật Tân - Giới hạn 60km/h', 'Cầu Nhật Tân'],
  ['Tuyến chính  ', 'Quốc lộ 5'],
  ['Tuyến chính', 'Tuyến chính'],
  ['Camera giới hạn 80 km/h', 'Camera giới hạn 80 km/h'],
])('a zone named "%s" is shown as "%s"', (name, shown) => {
  expect(nameZone({name, roadName: 'Quốc lộ 5'})).toBe(shown);
});

test('distances and times are told as far as they can be trusted', () => {
  // The unit is chosen before rounding, so 999.6 is still told in metres and becomes "1000m".
  expect([999.4, 999.6, 1000, 1250].map(formatDistance)).toEqual(['999m', '1000m', '1.0 km', '1.3 km']);
  // 0.6 and 600.4 fall just outside the range of 1 to 600 seconds, which is checked before
  // rounding.
  const etas = [0.6, 1, 89.5, 531, 600.4, null].map(etaSeconds => describeEta({etaSeconds}));
  expect(etas).toEqual([undefined, '~1 giây', '~90 giây', '~531 giây', undefined, undefined]);
});

test.each([
  [{roadName: 'Quốc lộ 5', province: 'Hà Nội', confirmedCount: 2}, ' • Quốc lộ 5 · Hà Nội · 2 xác nhận'],
  [{roadName: 'Quốc lộ 5', confirmedCount: 1}, ' • Quốc lộ 5'],
  [{roadName: ''}, ''],
])('a toll station with %j is described', (zone, where) => {
  expect(describeZone({kind: 'toll_station', ...zone})).toBe(`trạm thu phí${where}`);
});

test.each([
  ['speed_camera', {}, false],
  ['speed_camera', {source: 'user_report'}, true],
  ['speed_camera', {verified: false}, true],
  ['traffic_jam', {}, true],
])('a verified %s with %j can be voted on: %s', (kind, more, canVote) => {
  // What a case adds comes last, so its own verified replaces the true before it.
  const zone = {kind, verified: true, ...more} as Parameters<typeof canVoteOn>[0];
  expect(canVoteOn(zone)).toBe(canVote);
});

test.each([
  [{ok: false}, 'Không gửi được điểm cảnh báo, vui lòng thử lại.'],
  [{ok: false, message: 'HTTP 500'}, 'Hệ thống đang bận, vui lòng thử lại sau ít phút.'],
  [{ok: true, deduplicated: true}, '✓ Đã cộng dồn xác nhận cho điểm cảnh báo này!'],
  [{ok: true}, '✓ Đã xác nhận chốt csgt cho cộng đồng tài xế!'],
  [{ok: true, message: 'Cảm ơn bác tài!'}, 'Cảm ơn bác tài!'],
  [undefined, '✓ Đã xác nhận chốt csgt lên bản đồ Pelmor!'],
])('a report answered %j is told as "%s"', (result, text) => {
  expect(resolveReportFeedback(result, 'Chốt CSGT')).toBe(text);
});
