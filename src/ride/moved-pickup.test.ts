/*
 * Holds readMovedPickup to what people write after an offer was posted: which words move the
 * pickup, to which moment, and which leave it alone. Each row's offer goes through readOffers, its
 * first segment goes to readMovedPickup with the second text, and the moment that comes back is
 * written as day, month and hour. One fixed moment serves as the time of both the offer and the
 * words, so "mai" or "thứ 7" means the same day on every run.
 */
import {expect, test} from 'vitest';
import {formatMinuteHHMM} from '../base/figures';
import {minuteOfDay} from '../base/minute-of-day';
import {readOffers} from '../core/text/read-offers';
import {readMovedPickup} from './moved-pickup';

/** A Thursday evening. */
const SAID = new Date(2026, 2, 5, 20).getTime();

/**
 * Picked up at the airport at 22:15 on the evening of SAID, so a late flight moves the ride: "trễ
 * 1 tiếng" gives 23:15. "0h15" falls on the next day, since that is two hours after 22:15 and not
 * 22 hours before it.
 */
const FLIGHT = 'Nội Bài về Times City 22h15 300k';
/**
 * Two days later than FLIGHT: "0h15" must land on the Sunday, counted from the ride's day and not
 * from the day of the words.
 */
const LATE_ON_SATURDAY = 'Nội Bài về Times City 22h15 thứ 7 300k';
/**
 * Leaves at 6:00. A new day told without an hour keeps the 6:00, but it needs words that move the
 * ride: "mai chị báo lại" moves nothing.
 */
const SATURDAY = 'Thứ 7 này 6h Hà Đông đi Thái Bình 1 khách 200k';
/**
 * The customer goes to the airport here, so the hour or delay of a flight is no pickup and gives
 * undefined, while "6h45 đón" beside it still counts.
 */
const TO_AIRPORT = 'Sáng mai 5h30 Cầu Giấy đi Nội Bài 250k';
/**
 * With "tối" behind it, 7h is 19:00, an hour after the offer's 18:00.
 */
const EVENING = 'Mai 18h Cầu Giấy đi Nội Bài 250k';
/**
 * Starts at the airport at 9:30. "10h kém 15" is 9:45, and those 15 minutes are the smallest shift
 * that counts as a move.
 */
const MORNING = 'Mai 9h30 Nội Bài về Cầu Giấy 350k';
/**
 * With no old hour to measure from, the new one may be far off, but it must still be told for the
 * pickup: "9h chị gửi số khách" is not.
 */
const LATER = 'Mai Cầu Giấy đi Nội Bài 250k';
/**
 * A bare "4h" may be 4:00 or 16:00; the one nearer to 15:00 is taken, so the ride moves to 16:00.
 */
const AFTERNOON = 'Chủ nhật 15h Thái Bình về Hà Đông 1 khách 200k';

test.each<[offer: string, text: string, moved: string | undefined]>([
  [FLIGHT, 'Chuyến này delay 23h15 mới hạ a nhé', '5/3 23:15'],
  [FLIGHT, 'máy bay chậm, 0h15 mới tới', '6/3 00:15'],
  [LATE_ON_SATURDAY, 'máy bay chậm, 0h15 mới tới', '8/3 00:15'],
  [FLIGHT, 'Khách 22h15 về Times City delay sang 23h30 nhé anh', '5/3 23:30'],
  [FLIGHT, 'khách delay 22h15 sang 23h30 nhé', '5/3 23:30'],
  [FLIGHT, 'khách đổi từ 20h45 sang 22h15 nhé', undefined],
  [FLIGHT, 'thôi vẫn 20h45 như cũ nhé em', '5/3 20:45'],
  [FLIGHT, 'khách vẫn chờ hành lý, 23h30 về nhà cũng được', undefined],
  [FLIGHT, 'bay trễ 1 tiếng a nhé', '5/3 23:15'],
  [FLIGHT, 'delay thêm 45 phút', '5/3 23:00'],
  [FLIGHT, 'cô nhầm, khách hẹn 22 giờ 45 các cháu nhé', '5/3 22:45'],
  [FLIGHT, 'máy bay trễ 1 giờ cháu ạ', '5/3 23:15'],
  [FLIGHT, 'delay 1h sáng', '6/3 01:00'],
  [FLIGHT, 'khách hạ sớm 20p em nhé', '5/3 21:55'],
  [FLIGHT, 'khách Hà Đông delay 23h30', undefined],
  [FLIGHT, 'khách lùi 23h30 được không bác?', undefined],
  [FLIGHT, '22h15 a có mặt, đừng đến muộn nhé', undefined],
  [FLIGHT, 'a đến muộn 5p khách đợi', undefined],
  [FLIGHT, 'a đến sớm 10p giúp khách nhé', undefined],
  [FLIGHT, '23h50 có thêm 1 khách về Mỹ Đình, trễ chút', undefined],
  [FLIGHT, 'delay rồi, xong quay lại có khách 23h30 về Times City 270k nhé', undefined],
  [FLIGHT, 'khách đổi sang T2 nhé', undefined],
  [FLIGHT, 'Xin lỗi cả nhà 22h45 ạ', '5/3 22:45'],
  [TO_AIRPORT, 'a ơi khách xin đi 5h em nhé', '6/3 05:00'],
  [FLIGHT, 'em viết nhầm giờ, 21h45 nhé anh', '5/3 21:45'],
  [FLIGHT, 'Nội Bài về Times City 23h 300k, khách thứ 2 ạ', undefined],
  [FLIGHT, 'xin lỗi anh, 23h45 có khách về Mỹ Đình', undefined],
  [FLIGHT, 'em gửi nhầm số, 22h45 khách gọi lại', undefined],
  [SATURDAY, 'khách 6h thứ 7 đổi sang 7h nhé e', '7/3 07:00'],
  [SATURDAY, 'khách đi sớm hơn, 5h nhé em', '7/3 05:00'],
  [SATURDAY, 'khách đổi sang mai 8h em nhé', '6/3 08:00'],
  [SATURDAY, 'khách dời lịch sang 12/3 nhé', '12/3 06:00'],
  [SATURDAY, 'khách đẩy lên thứ 6 em nhé', '6/3 06:00'],
  [TO_AIRPORT, 'khách lùi sang ngày kia bác ạ, vẫn 5h30', '7/3 05:30'],
  [TO_AIRPORT, 'dời qua mốt nhé anh', '7/3 05:30'],
  [TO_AIRPORT, 'lùi sang thứ bảy 5h nhé a', '7/3 05:00'],
  [TO_AIRPORT, 'khách chuyển sang chiều nay', undefined],
  [SATURDAY, 'khách đổi sang xe 7 chỗ, mai chị báo lại', undefined],
  [SATURDAY, 'đổi sang đón ở Hà Đông nhé, mai chị gửi vị trí', undefined],
  [SATURDAY, 'khách đợi đến mai mới chốt em nhé', undefined],
  [SATURDAY, 'lộc thì em chuyển chị sáng mai nhé', undefined],
  [SATURDAY, 'muộn nhất 7h em đón nhé', undefined],
  [SATURDAY, 'khách muốn đi thêm 1 người, 7h tối chị báo', undefined],
  [SATURDAY, 'khách đi sớm nhé em, đừng để khách đợi', undefined],
  [SATURDAY, 'thứ 7 này còn khách nữa, chủ nhật về em đi không', undefined],
  [TO_AIRPORT, 'khách bay 7h, trễ là chết em', undefined],
  [TO_AIRPORT, 'bay 7h10 nhé a, đừng đến muộn', undefined],
  [TO_AIRPORT, 'bay delay 9h nhé a', undefined],
  [TO_AIRPORT, 'chuyến bay trễ 1 tiếng a ạ', undefined],
  [TO_AIRPORT, 'delay đến 8h mới bay, a cứ đón 5h30 nhé', undefined],
  [TO_AIRPORT, 'bay delay 9h, 6h45 đón nhé a', '6/3 06:45'],
  [TO_AIRPORT, 'khách báo 6h15 mới đi được a nhé', '6/3 06:15'],
  [TO_AIRPORT, '6h khách phải có mặt ở sân bay đấy', undefined],
  [TO_AIRPORT, '6h e rảnh ko, c có cuốc nữa', undefined],
  [TO_AIRPORT, 'khách dậy muộn, 5h45 a nhé', '6/3 05:45'],
  [EVENING, 'khách xin đi 7h tối nhé', '6/3 19:00'],
  [TO_AIRPORT, 'khách xin đi 6h tối nhé', undefined],
  [AFTERNOON, 'khách đổi sang 4h nhé', '8/3 16:00'],
  [AFTERNOON, 'khách dời qua thứ 2 nhé em', '9/3 15:00'],
  [AFTERNOON, 'khách bảo 3h30 nhé a', '8/3 15:30'],
  [AFTERNOON, 'khách Hà Đông 16h a nhé', '8/3 16:00'],
  [AFTERNOON, 'a ơi 16h đón được không', undefined],
  [AFTERNOON, 'khách khám 14h nhé a', undefined],
  [AFTERNOON, 'khách hẹn bác sĩ 16h30 ở Hà Đông', undefined],
  [AFTERNOON, 'nếu muộn 20p thì a báo khách', undefined],
  [AFTERNOON, 'mai 14h nhé a', undefined],
  [MORNING, 'chuyến bay delay 1 tiếng, 10h30 đón nhé em', '6/3 10:30'],
  [MORNING, 'sửa lại 10h kém 15 nhé e', '6/3 09:45'],
  [MORNING, 'trễ lại nửa tiếng nghen em', '6/3 10:00'],
  [MORNING, 'đổi 2h20 chiều nhé', '6/3 14:20'],
  [MORNING, '10h chứ không phải 9h30 nha', '6/3 10:00'],
  [MORNING, 'cỡ 10h đón nha', '6/3 10:00'],
  [MORNING, 'em muộn 15p rồi đấy', undefined],
  [MORNING, 'VN160 8h35', undefined],
  [MORNING, 'khách hạ 9h05 nhé', undefined],
  [MORNING, '10h chị gửi số khách', undefined],
  [MORNING, '10h đường tắc lắm', undefined],
  [MORNING, '10h chuyển khoản nhé', undefined],
  [MORNING, 'khách bay 23h', undefined],
  // It has told no hour before.
  [LATER, '15h đón em nhé 0912345678', '6/3 15:00'],
  [LATER, 'khách 3h chiều mới đi', '6/3 15:00'],
  [LATER, '0912345678 anh Lực, 11h15 có mặt ở Vincom nha', '6/3 11:15'],
  [LATER, '9h chị gửi số khách', undefined],
])('%s; then "%s" moves it to %s', (offer, text, moved) => {
  // An offer without a ride would give undefined too, so each offer above also has a row that
  // expects a moment.
  const [segment] = readOffers(offer, SAID);
  const atMs = segment && readMovedPickup(text, {match: {segment}, message: {receivedAtMs: SAID}}, SAID);
  const date = new Date(atMs ?? 0);
  const told = `${date.getDate()}/${date.getMonth() + 1} ${formatMinuteHHMM(minuteOfDay(date))}`;
  expect(atMs === undefined ? undefined : told).toBe(moved);
});
