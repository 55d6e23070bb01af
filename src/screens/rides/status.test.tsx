// @vitest-environment happy-dom
import {cleanup, render} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import type {CorridorTripEvaluation} from '../../core/geo/corridor-trip';
import {CorridorBadge} from './corridor-badge';
import {PriorityRibbon} from './priority-ribbon';
import type {RidesHandlers, RidesProps} from './props';
import {StatusHeader} from './status-header';

// getByRole searches the whole document body, so a header left over from an earlier case would be
// a second match and make the query throw.
afterEach(cleanup);

/**
 * Taken once and used for the tick, the end of the pause and the fake clock, so that the three
 * agree to the millisecond.
 */
const now = Date.now();
/**
 * 90,000 ms are 90 seconds, which the cases below expect as 01:30.
 */
const pauseUntilMs = now + 90_000;
/**
 * The cast leaves the other handlers undefined. That is enough to render, but a case that presses
 * a button must supply its own.
 */
const handlers = {onOpenZaloConnect() {}} as unknown as RidesHandlers;
/**
 * The state in which all is well: the header says it is watching and the ribbon is empty. Each
 * case changes only what it is about. The type joins the props of both components, so a newly
 * required prop shows up here as a type error.
 */
const quiet: Parameters<typeof StatusHeader>[0] & Parameters<typeof PriorityRibbon>[0] = {
  isMonitoring: true,
  isDeviceOnline: true,
  zaloDirectConnected: true,
  zaloDirectReconnecting: false,
  activeGroupCount: 0,
  postNotificationsGranted: true,
  ttsVietnameseAvailable: true,
  ttsEnabled: true,
  pauseUntilMs: null,
  quietHoursActive: false,
  recentDmAlert: null,
  returnTripSuggestion: null,
  focusFullscreen: false,
  nowTickMs: now,
  dailyStats: {acceptedToday: 0},
  handlers,
};
const returnTripSuggestion = {label: 'Bật canh chiều về Cầu Giấy → Nội Bài'};
const recentDmAlert = {msgId: '1', threadId: '2', senderName: 'Lan', text: 'ok anh', timestampMs: 0};
const loginEnd = {zaloDirectConnected: false, activeGroupCount: 2, zaloLoginEnd: 'Đã mở ở nơi khác'};
const reconnecting = {zaloDirectConnected: false, zaloDirectReconnecting: true};

// Several troubles are combined to fix which one wins, and header and ribbon rank them
// differently: when paused without Zalo, the header counts down while the ribbon offers to
// connect. Full screen silences the reconnecting notice but not a direct message. textContent
// joins elements without a space, hence a button's label sticks to the text before it.
test.each<[Partial<RidesProps>, string, string]>([
  [{}, 'Đang canh', ''],
  [{isMonitoring: false, isDeviceOnline: false, pauseUntilMs}, 'Tạm dừng', 'Tạm nghỉ · 01:30Bật lại'],
  [{isDeviceOnline: false, zaloDirectConnected: false}, 'Mất mạng', ''],
  [{pauseUntilMs, quietHoursActive: true}, 'Tạm nghỉ 01:30', 'Tạm nghỉ · 01:30Bật lại'],
  [{zaloDirectConnected: false, pauseUntilMs}, 'Tạm nghỉ 01:30', 'Chưa liên kết Zalo QRNối ngay'],
  [{zaloDirectConnected: false}, 'Chưa nối Zalo', 'Chưa liên kết Zalo QRNối ngay'],
  [{...loginEnd, postNotificationsGranted: false}, 'Chưa nối Zalo', 'Chưa liên kết Zalo QRĐã mở ở nơi khácNối ngay'],
  [{...reconnecting, returnTripSuggestion}, 'Mất nối Zalo', 'Mất kết nối Zalo — đang thử kết nối lại...'],
  [{...reconnecting, focusFullscreen: true, returnTripSuggestion}, 'Mất nối Zalo', ''],
  [{postNotificationsGranted: false, ...reconnecting}, 'Mất nối Zalo', 'Chưa cho phép ứng dụng bật thông báoBật'],
  [{recentDmAlert, postNotificationsGranted: false, focusFullscreen: true}, 'Đang canh', 'Lan: ok anhTrả lời'],
  [{returnTripSuggestion, ttsVietnameseAvailable: false}, 'Đang canh', `${returnTripSuggestion.label}?Bật`],
])('with %o the header says "%s" and the ribbon "%s"', (more, status, notice) => {
  // The clock must stand still before the first render, or the countdown could already have lost a
  // second.
  vi.useFakeTimers({now});
  const props = {...quiet, ...more};
  // The header is queried before the ribbon is rendered, so nothing in the ribbon can be found as
  // the status.
  expect(render(<StatusHeader {...props} />).getByRole('status').textContent).toBe(status);
  expect(render(<PriorityRibbon {...props} />).container.textContent).toBe(notice);
  vi.useRealTimers();
});

/**
 * Expected wherever the place is uncertain: unknown coordinates, an ambiguous name or low
 * confidence.
 */
const check = ' — kiểm tra trước khi nhận';

// The cases pin the edges. A sideways distance of 0.5 km is left out and 0.6 is told, but not
// beside a known detour, even one of 0. A distance ahead of 0 is still shown. A negative distance
// loses its sign: -1.2 on a matched trip is near the car, -7 on a passed one is behind it.
test.each<[Partial<CorridorTripEvaluation>, string]>([
  [
    {
      matchedPickupDisplay: 'Như Quỳnh',
      distanceAheadKm: 12.3,
      etaToPickupMinutes: 14,
      roadDetourKm: 0,
      pickupLateralKm: 2,
    },
    'Đón: Như Quỳnh · Trước mặt 12.3 km (~14p) · Vòng +0 km',
  ],
  [{distanceAheadKm: -1.2, etaToPickupMinutes: 0, pickupLateralKm: 0.6}, 'Gần xe 1.2 km · Lệch 0.6 km'],
  [{distanceAheadKm: 0, pickupLateralKm: 0.5}, 'Trước mặt 0 km'],
  [{matchedPickupDisplay: 'Như Quỳnh'}, 'Đón: Như Quỳnh'],
  [{status: 'UNKNOWN_LOCATION'}, `Chưa rõ tọa độ${check}`],
  [
    {multiProvinceDuplicate: true, matchConfidence: 'low', distanceAheadKm: 3},
    `Trùng tên nhiều tỉnh: chưa rõ tỉnh · Trước mặt 3 km${check}`,
  ],
  [{matchedPickupDisplay: 'Văn Giang', disambiguationAmbiguous: true}, `Trùng tên: Văn Giang${check}`],
  [
    {matchedPickupDisplay: 'Văn Giang', distanceAheadKm: 3, matchConfidence: 'low'},
    `Đón: Văn Giang · Trước mặt 3 km${check}`,
  ],
  [
    {status: 'REJECTED_PASSED', matchedPickupDisplay: 'Văn Giang', distanceAheadKm: -7},
    'Đã qua điểm đón: Văn Giang · 7 km phía sau xe',
  ],
])('a pickup with %o is told as "%s"', (more, text) => {
  // MATCHED comes first so that a case can override it. The cast allows the many fields that a
  // case leaves out.
  const trip = {status: 'MATCHED', ...more} as CorridorTripEvaluation;
  expect(render(<CorridorBadge trip={trip} />).container.textContent).toBe(text);
});
