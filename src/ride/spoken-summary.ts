/*
 * Turns one ride into a single sentence for the voice: it gathers the phrases that apply, drops
 * the empty ones and joins the rest with commas. The helpers give an empty string where nothing is
 * known and the conditions give a falsy value, so one filter removes both. An urgent ride opens
 * with kind, urgency, longest wait and route as separate phrases, while any other has kind and
 * route in one. The concise style leaves early with route and price.
 */
import {finite} from '../base/guards';
import {startOfDay} from '../core/pickup-time';
import type {UrgencyLabel} from '../core/text/time/urgency';
import type {TripSegment} from '../core/text/trip-segment';
import {expandSpokenPlaceShorthands, SPOKEN_FALLBACKS} from './spoken-places';
import {
  formatSpokenBeforeHourVi,
  formatSpokenDayVi,
  formatSpokenMaxWaitVi,
  formatSpokenTimeRangeVi,
  formatSpokenTimeVi,
} from './spoken-times';

/** What is told of a ride: its segment holds most of it. */
export interface RideSpeechInput extends Partial<TripSegment> {
  originName: string;
  destName: string;
  isMention?: boolean | undefined;
  /** Concise: the route and the price only. */
  speechStyle?: 'full' | 'concise' | undefined;
}

/** The sentence that the driver hears. */
export function formatRideSpeechSummary(ride: RideSpeechInput): string {
  // A blank name would leave a hole in the sentence, hence || and not ??: " " becomes "Điểm đón".
  const origin = expandSpokenPlaceShorthands(ride.originName) || SPOKEN_FALLBACKS.origin;
  const dest = expandSpokenPlaceShorthands(ride.destName) || SPOKEN_FALLBACKS.dest;
  const price = sayPrice(ride.priceVnd);
  if (ride.speechStyle === 'concise') return [`${origin} đi ${dest}`, price].filter(Boolean).join(', ');

  const kind = sayKind(ride);
  const urgency = ride.urgencyLabel && URGENCIES[ride.urgencyLabel];
  // An unknown figure counts as 0 and so stays below the 10_000 from which it is told: 12_000
  // gives "12 nghìn", 9000 nothing.
  const pricePerKm = finite(ride.pricePerKmVnd) ?? 0;
  const isParcel = ride.isParcelOrDelivery || ride.isDocumentParcel;
  const parts = [
    ride.isMention && 'Có nhắc tên bạn.',
    ...(urgency
      ? [kind, urgency, formatSpokenMaxWaitVi(ride.urgencyMaxWaitMinutes), `từ ${origin} đến ${dest}`]
      : [`${kind} từ ${origin} đi ${dest}`]),
    ride.isRoundTrip && '2 chiều',
    sayDeparture(ride),
    price && `giá ${price}`,
    pricePerKm >= 10_000 && `đơn giá ${Math.round(pricePerKm / 1000)} nghìn một cây`,
    ride.isFullExpressway && 'trọn gói cao tốc',
    ride.isBankTransfer && 'lịch chuyển khoản',
    ride.isFreeCommission && 'miễn phí không tính điểm',
    ride.isDirectNoConsolidate && (isParcel ? 'gửi đồ không om' : 'đi thẳng không om'),
  ];
  return parts.filter(Boolean).join(', ');
}

export {formatRideSpeechSummary as formatRideForTts};

/**
 * The order decides where several flags are set: a parcel goes before passengers, and the back
 * seat before the whole car.
 */
function sayKind(ride: RideSpeechInput): string {
  const [passengers, seats] = [finite(ride.passengerCount) ?? 0, finite(ride.seatCount) ?? 0];
  if (ride.isDocumentParcel) return 'Gửi hàng bộ hồ sơ';
  if (ride.isParcelOrDelivery) return 'Gửi đồ';
  if (ride.isBackSeatCharter) return passengers > 0 ? `${passengers} khách bao hàng ghế sau` : 'Bao hàng ghế sau';
  if (ride.isCharter) return seats > 0 ? `Bao xe ${seats} chỗ` : 'Bao xe';
  return passengers > 0 ? `${passengers} khách` : 'Cuốc';
}

const URGENCIES: Record<UrgencyLabel, string> = {
  csct: 'muốn đi càng sớm càng tốt',
  cnct: 'muốn đi càng nhanh càng tốt',
  nnct: 'muốn đi nhanh nhất có thể',
  snct: 'muốn đi sớm nhất có thể',
};

/** "lúc 2 giờ chiều mai", "lúc 5 giờ sáng thứ bảy"; "chiều nay" where no hour is told. */
function sayDeparture(ride: RideSpeechInput): string {
  // The default applies where no day is told: the part of the day then lends the day on which it
  // begins.
  const {departurePart: part, departureDayMs = part && startOfDay(part.fromMs)} = ride;
  // A part of the day goes before the minute. One that ends at 18:00 is "chiều"; an end at an hour
  // outside the map leaves only the day.
  const time = part ? PARTS_OF_DAY.get(new Date(part.toMs).getHours()) : sayHour(ride);
  // An empty day means today, which is said only after a part of the day: "chiều nay", but just
  // "lúc 2 giờ chiều".
  const day = formatSpokenDayVi(departureDayMs) || (part && 'nay');
  // The space in front limits this to a day that follows a time; alone it stays "ngày mai".
  return [time, day].filter(Boolean).join(' ').replace(' ngày mai', ' mai');
}

/** By the hour at which they end. */
const PARTS_OF_DAY = new Map([
  [11, 'sáng'],
  [14, 'trưa'],
  [18, 'chiều'],
  [22, 'tối'],
  [4, 'đêm'],
]);

function sayHour({departureMinute, departureEndMinute, departureIsBeforeHour}: RideSpeechInput): string {
  const end = finite(departureEndMinute);
  // An end equal to the start is no range. A real range is told as such even if
  // departureIsBeforeHour is set.
  if (end !== undefined && end !== departureMinute) return formatSpokenTimeRangeVi(departureMinute, end);
  return departureIsBeforeHour ? formatSpokenBeforeHourVi(departureMinute) : formatSpokenTimeVi(departureMinute);
}

/** "280 nghìn", "1 triệu 5"; empty without a price. */
function sayPrice(priceVnd: RideSpeechInput['priceVnd']): string {
  const price = finite(priceVnd) ?? 0;
  if (price <= 0) return '';
  // Millions are told only in whole hundred thousands: 1_250_000 leaves 50_000 over, so it becomes
  // "1250 nghìn".
  if (price < 1_000_000 || price % 100_000 > 0) return `${Math.round(price / 1000)} nghìn`;
  // 1_500_000 gives 5, hence "1 triệu 5"; 2_000_000 gives 0, which is left out, and trim takes the
  // space.
  const hundreds = (price % 1_000_000) / 100_000;
  return `${Math.floor(price / 1_000_000)} triệu ${hundreds || ''}`.trim();
}
