/*
 * Pins, word for word, the Vietnamese sentence that a ride turns into, under a clock that stands
 * still on a Monday morning. The first table speaks hand-made rides on a route that speak lends
 * them, and so fixes the order of the phrases and which ones give way. The second goes all the way
 * from a poster's text through readOffers, to show that a told part of the day reaches the voice.
 */
import {expect, test, vi} from 'vitest';
import {startOfDay} from '../core/pickup-time';
import {readOffers} from '../core/text/read-offers';
import {formatRideSpeechSummary, type RideSpeechInput} from './spoken-summary';

/** A Monday. */
const now = new Date(2026, 2, 2, 10).getTime();
// "mai" and "thứ bảy" are counted from the current date, so the clock must stand still before a
// row is spoken.
vi.useFakeTimers({now});

/**
 * The row is spread last, so that it can replace the route too, as the one with the blank origin
 * does.
 */
const speak = (ride: Partial<RideSpeechInput>) =>
  formatRideSpeechSummary({originName: 'Nội Bài', destName: 'Cầu Giấy', ...ride});

// Five days on is Saturday the 7th, still told by its weekday; eight days on is the 10th, told as
// a date.
test.each<[Partial<RideSpeechInput>, string]>([
  [
    {passengerCount: 2, urgencyLabel: 'csct', urgencyMaxWaitMinutes: 90, departureMinute: 510, priceVnd: 280_000},
    '2 khách, muốn đi càng sớm càng tốt, đợi được tối đa 1 tiếng 30 phút, từ Nội Bài đến Cầu Giấy, lúc 8 giờ 30 phút sáng, giá 280 nghìn',
  ],
  [
    {
      isMention: true,
      isCharter: true,
      seatCount: 7,
      isRoundTrip: true,
      departureMinute: 600,
      departureEndMinute: 840,
      priceVnd: 1_500_000,
      pricePerKmVnd: 12_000,
      isFullExpressway: true,
      isBankTransfer: true,
      isFreeCommission: true,
      isDirectNoConsolidate: true,
    },
    'Có nhắc tên bạn., Bao xe 7 chỗ từ Nội Bài đi Cầu Giấy, 2 chiều, từ lúc 10 giờ sáng đến 2 giờ chiều, giá 1 triệu 5, đơn giá 12 nghìn một cây, trọn gói cao tốc, lịch chuyển khoản, miễn phí không tính điểm, đi thẳng không om',
  ],
  [
    {isDocumentParcel: true, isDirectNoConsolidate: true, departureMinute: 600, departureIsBeforeHour: true},
    'Gửi hàng bộ hồ sơ từ Nội Bài đi Cầu Giấy, trước 10 giờ sáng, gửi đồ không om',
  ],
  [
    {isBackSeatCharter: true, passengerCount: 3, pricePerKmVnd: 9000, priceVnd: 1_250_000},
    '3 khách bao hàng ghế sau từ Nội Bài đi Cầu Giấy, giá 1250 nghìn',
  ],
  [{departureMinute: 840, departureDayMs: startOfDay(now, 1)}, 'Cuốc từ Nội Bài đi Cầu Giấy, lúc 2 giờ chiều mai'],
  [{departureMinute: 300, departureDayMs: startOfDay(now, 5)}, 'Cuốc từ Nội Bài đi Cầu Giấy, lúc 5 giờ sáng thứ bảy'],
  [{departureDayMs: startOfDay(now, 1), priceVnd: 280_000}, 'Cuốc từ Nội Bài đi Cầu Giấy, ngày mai, giá 280 nghìn'],
  [{departureDayMs: startOfDay(now, 8)}, 'Cuốc từ Nội Bài đi Cầu Giấy, ngày 10 tháng 3'],
  [{originName: ' ', destName: 'hn', priceVnd: 2_000_000}, 'Cuốc từ Điểm đón đi Hà Nội, giá 2 triệu'],
  [{speechStyle: 'concise', isMention: true, priceVnd: 280_000}, 'Nội Bài đi Cầu Giấy, 280 nghìn'],
  [{speechStyle: 'concise', priceVnd: null}, 'Nội Bài đi Cầu Giấy'],
])('%j', (ride, sentence) => expect(speak(ride)).toBe(sentence));

test.each([
  ['sáng nay', 'sáng nay'],
  ['trưa nay', 'trưa nay'],
  ['chiều nay', 'chiều nay'],
  ['tối', 'tối nay'],
  ['đêm nay', 'đêm nay'],
  ['sáng sớm mai', 'sáng mai'],
  ['chiều thứ 6', 'chiều thứ sáu'],
])('a ride that leaves "%s" is not heard as one that leaves now', (told, spoken) => {
  const [ride] = readOffers(`Nội Bài về Cầu Giấy 250k, ${told}`, now);
  // If no ride is read, the empty one still gets spoken, and the test fails on the sentence
  // instead of on undefined.
  expect(speak(ride ?? {})).toBe(`Cuốc từ Nội Bài đi Cầu Giấy, ${spoken}, giá 250 nghìn`);
});
