/*
 * Turns the outcome of a filter check into Vietnamese text for the driver. A check that fails
 * calls its builder in `refuse`, which goes through `because` and yields a `Refusal`: a code, a
 * line with the details of this offer and, for route checks, the verdict on the direction. Where
 * only the code is left, `formatRejectReasonVi` and `formatNoiseReasonVi` look up a general text
 * instead and fall back to a default for codes they don't know. The wording for offers that run
 * the wrong way is made separately, once with the offer's places and once without them.
 */
import {formatVndFullVi} from '../../base/figures';
import type {LocationDictionary} from '../places/location-dictionary';
import type {NoiseReasonCode} from '../text/is-it-a-ride/noise';
import type {TripSegment} from '../text/trip-segment';
import type {FilterEndpoints} from './filter-endpoints';
import {formatLocationLabel} from './labels';
import type {ReverseRouteVeto} from './reverse-route';

/** Why a filter refuses an offer; NONE on a match. */
export type FilterRejectReason =
  | 'NONE'
  | 'NOISE_OR_TAKEN'
  | 'BLOCKED_SENDER'
  | 'GROUP_DISABLED'
  | 'REJECT_KEYWORD'
  | 'ROUTE_MISMATCH'
  | 'REVERSE_ROUTE_VETO'
  | 'WILDCARD_MISMATCH'
  | 'WAYPOINT_NOT_ALLOWED'
  | 'TRIP_KIND_MISMATCH'
  | 'NOT_FREE_COMMISSION'
  | 'PARCEL_EXCLUDED'
  | 'TRUCK_OR_PICKUP'
  | 'VEHICLE_EXCLUDED'
  | 'VEHICLE_SEAT_MISMATCH'
  | 'PRICE_MISSING'
  | 'PRICE_BELOW_MIN'
  | 'PRICE_ABOVE_MAX'
  | 'PRICE_PER_KM_LOW'
  | 'OUTSIDE_TIME_WINDOW'
  | 'SCHEDULE_CONFLICT';

/** The check that an offer failed, and what the driver reads. */
export interface Refusal {
  /**
   * The builders below never give NONE, so a `Refusal` in hand means that a check failed.
   */
  rejectReason: FilterRejectReason;
  /**
   * Ready to show, with names and figures filled in, unlike the general text that
   * `formatRejectReasonVi` finds for the code alone.
   */
  line: string;
  /** The verdict on the route, once there is one. */
  veto?: ReverseRouteVeto | undefined;
}

/** Records of one shape: the engine reads thousands of them in a row. */
const because = (rejectReason: FilterRejectReason, line: string, veto?: ReverseRouteVeto): Refusal => ({
  rejectReason,
  line,
  veto,
});

/** All refusals, in the order of the checks. Drivers read the lines one below the other. */
export const refuse = {
  // A null reason is allowed and reads "không phải cuốc xe" between the brackets.
  noise: (reason: NoiseReasonCode | null) =>
    because('NOISE_OR_TAKEN', `Loại tin rác/đã nhận (${formatNoiseReasonVi(reason)})`),
  sender: (name: string) => because('BLOCKED_SENDER', `Người gửi ${name} đang bị chặn`),
  group: (name: string) => because('GROUP_DISABLED', `Nhóm ${name} không nằm trong danh sách bộ lọc`),
  keyword: (keyword: string) => because('REJECT_KEYWORD', `Khớp từ khóa loại trừ: "${keyword}"`),

  // An empty `offered` makes the inner `&&` yield an empty string, so the line ends after the
  // destination. With "A → B" it goes on as " (tin nhắn: A → B)".
  route: (origin: string, dest: string, offered = '', veto?: ReverseRouteVeto) =>
    because('ROUTE_MISMATCH', `Không khớp tuyến ${origin} → ${dest}${offered && ` (tin nhắn: ${offered})`}`, veto),
  // The caller brings the finished line, as there are several wordings for a reversed route. Here
  // the veto is required, while `route` and `pattern` may go without one.
  reverse: (line: string, veto: ReverseRouteVeto) => because('REVERSE_ROUTE_VETO', line, veto),
  pattern: (pattern: string, veto?: ReverseRouteVeto) =>
    because('WILDCARD_MISMATCH', `Không khớp mẫu từ khoá "${pattern}"`, veto),
  stops: () => because('WAYPOINT_NOT_ALLOWED', 'Bộ lọc không nhận cuốc ghé dọc đường'),

  tripKind: (wanted: string) => because('TRIP_KIND_MISMATCH', `Bộ lọc chỉ nhận ${wanted}`),
  commission: () => because('NOT_FREE_COMMISSION', 'Bộ lọc chỉ nhận cuốc miễn phế'),
  parcel: () => because('PARCEL_EXCLUDED', 'Đang tắt nhận cuốc gửi đồ'),

  truck: () => because('TRUCK_OR_PICKUP', 'Cuốc cần xe tải hoặc bán tải'),
  // Shares its code with `otherCar`: here the offer rules out one car, there it accepts nothing
  // but the wanted one. Only the line tells them apart.
  car: (car: string) => because('VEHICLE_EXCLUDED', `Cuốc không nhận ${car}`),
  otherCar: (wanted: string) => because('VEHICLE_EXCLUDED', `Cuốc chỉ nhận ${wanted}`),
  // Four refusals share VEHICLE_SEAT_MISMATCH. The "seats" pair names the sizes that are allowed,
  // the "size" pair the largest number of seats, and each pair tells whether the limit comes from
  // the filter or from the driver's car. Code that reads only `rejectReason` can't tell these four
  // apart.
  seatsOfFilter: (asked: string, allowed: string) =>
    because('VEHICLE_SEAT_MISMATCH', `Cuốc yêu cầu xe ${asked} chỗ không khớp cấu hình xe (${allowed})`),
  seatsOfCar: (asked: string, allowed: string) =>
    because('VEHICLE_SEAT_MISMATCH', `Cuốc yêu cầu xe ${asked} chỗ không khớp loại xe tài xế (${allowed})`),
  sizeOfFilter: (asked: string, most: number) =>
    because('VEHICLE_SEAT_MISMATCH', `Cuốc yêu cầu xe ${asked} chỗ vượt quá sức chứa tối đa ${most} chỗ`),
  sizeOfCar: (asked: string, most: number) =>
    because('VEHICLE_SEAT_MISMATCH', `Cuốc yêu cầu xe ${asked} chỗ vượt quá loại xe ${most} chỗ của tài xế`),

  noPrice: () => because('PRICE_MISSING', 'Cuốc chưa ghi giá'),
  belowFloor: (price: number, floor: number) =>
    because('PRICE_BELOW_MIN', `Giá ${formatVndFullVi(price)} thấp hơn giá sàn ${formatVndFullVi(floor)}`),
  aboveCeiling: (price: number, ceiling: number) =>
    because('PRICE_ABOVE_MAX', `Giá ${formatVndFullVi(price)} cao hơn trần ${formatVndFullVi(ceiling)}`),
  // Both figures are per kilometre, not the fare of the whole ride: the line adds "/km" to each of
  // them.
  lowPerKm: (price: number, least: number) =>
    because('PRICE_PER_KM_LOW', `Đơn giá ${formatVndFullVi(price)}/km thấp hơn ngưỡng ${formatVndFullVi(least)}/km`),

  // The pickup text opens the sentence in this line and the next, so it has to read well as a
  // beginning.
  hours: (pickup: string) => because('OUTSIDE_TIME_WINDOW', `${pickup} nằm ngoài khung giờ rảnh`),
  booked: (pickup: string) => because('SCHEDULE_CONFLICT', `${pickup} trùng lịch đã nhận`),
};

/** Also for a code of another version. */
export const formatNoiseReasonVi = (reason: string | null): string =>
  NOISE_TEXTS.get(reason ?? '') ?? 'không phải cuốc xe';

/**
 * A Map finds just the keys put into it, so "constructor" gives undefined and the caller's default
 * applies, where a plain object would return an inherited function. The `satisfies` clause makes
 * the compiler demand a text for each `NoiseReasonCode`, while the wider Map type still lets
 * callers look up any string.
 */
const NOISE_TEXTS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    ALREADY_TAKEN: 'đã có xe nhận',
    ALREADY_CLOSED_WEAK: 'đã có xe nhận',
    CANCELLED: 'khách đã huỷ',
    SPAM_OR_CHATTER: 'quảng cáo, tán gẫu',
    TRAFFIC_OR_ALERT: 'cảnh báo giao thông',
    TRAFFIC_ALERT_OR_CHATTER: 'cảnh báo giao thông',
    EMPTY_CAR_POST: 'xe trống tìm khách',
  } satisfies Record<NoiseReasonCode | 'TRAFFIC_ALERT_OR_CHATTER', string>),
);

/** By the places of the offer: tells them too. */
export function formatVetoReasonVi(
  {reason, detail}: ReverseRouteVeto,
  {originId, destId}: Pick<TripSegment, 'originId' | 'destId'>,
  {origin: {label: origin}, dest: {label: dest}}: FilterEndpoints,
  dictionary: LocationDictionary,
): string {
  // The order of the two ids decides which label is `from` and which is `to`; swapped, each line
  // below would name the wrong end.
  const [from, to] = [originId, destId].map(id => formatLocationLabel(id, dictionary));
  switch (reason) {
    case 'REVERSE_EXACT':
      return `Ngược chiều hoàn toàn: cuốc ${from} → ${to} ngược với tuyến ${origin} → ${dest}`;
    case 'REVERSE_DEST_IS_ORIGIN':
      return `Ngược chiều: điểm trả (${to}) trùng điểm đón của bộ lọc (${origin})`;
    case 'REVERSE_ORIGIN_IS_DEST':
      return `Ngược chiều: điểm đón (${from}) trùng điểm trả của bộ lọc (${dest})`;
    // NONE ends up here too and returns its `detail` unchanged, which `evaluateReverseRouteVeto`
    // writes in English for offers that pass.
    default:
      return detail;
  }
}

/** Why the text of the offer leads the other way. */
export function describeReverse(reason: ReverseRouteVeto['reason'], origin: string, dest: string): string {
  // Needs a reason that stands for a veto: whatever is neither of the two tested reasons, NONE
  // included, gets the last text.
  if (reason === 'REVERSE_EXACT') return `Ngược chiều hoàn toàn: tin nhắn ngược với tuyến ${origin} → ${dest}`;
  return reason === 'REVERSE_DEST_IS_ORIGIN'
    ? `Ngược chiều: điểm trả trùng điểm đón của bộ lọc (${origin})`
    : `Ngược chiều: điểm đón trùng điểm đến của bộ lọc (${dest})`;
}

/** For the driver. The code may come out of a stored ride, and be unknown here. */
export const formatRejectReasonVi = (code: string): string => REJECT_TEXTS.get(code) ?? 'Không phù hợp điều kiện tuyến';

/**
 * A new member of `FilterRejectReason` doesn't compile until it has a text here. The order of the
 * entries has no effect, since they are looked up by code.
 */
const REJECT_TEXTS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    NONE: 'Khớp điều kiện tuyến',
    NOISE_OR_TAKEN: 'Tin trò chuyện hoặc cuốc đã có người nhận',
    BLOCKED_SENDER: 'Người gửi nằm trong danh sách chặn',
    GROUP_DISABLED: 'Nhóm này chưa được bật cho tuyến',
    REJECT_KEYWORD: 'Chứa từ khoá loại trừ',
    REVERSE_ROUTE_VETO: 'Ngược chiều với tuyến đã chọn',
    ROUTE_MISMATCH: 'Không khớp điểm đón hoặc điểm đến',
    WAYPOINT_NOT_ALLOWED: 'Có điểm dừng trung gian không được phép',
    WILDCARD_MISMATCH: 'Không khớp mẫu lọc nâng cao',
    PRICE_BELOW_MIN: 'Giá thấp hơn mức tối thiểu của tuyến',
    PRICE_ABOVE_MAX: 'Giá cao hơn mức tối đa của tuyến',
    PRICE_MISSING: 'Tin chưa ghi rõ giá cước',
    PRICE_PER_KM_LOW: 'Đơn giá mỗi cây số thấp hơn yêu cầu',
    OUTSIDE_TIME_WINDOW: 'Ngoài khung giờ nhận cuốc đã đặt',
    SCHEDULE_CONFLICT: 'Trùng giờ với lịch đã nhận',
    VEHICLE_SEAT_MISMATCH: 'Số chỗ xe không phù hợp hồ sơ xe',
    PARCEL_EXCLUDED: 'Đơn gửi đồ đã được tắt',
    VEHICLE_EXCLUDED: 'Tin yêu cầu loại trừ dòng xe của bạn',
    TRUCK_OR_PICKUP: 'Đơn yêu cầu xe tải hoặc bán tải',
    TRIP_KIND_MISMATCH: 'Loại chuyến không khớp cài đặt tuyến',
    NOT_FREE_COMMISSION: 'Cuốc có thu phế (tuyến chỉ nhận miễn phế)',
  } satisfies Record<FilterRejectReason, string>),
);
