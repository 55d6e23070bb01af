/*
 * Checks what the ends of a ride are called on its card, in a maps app and in a spoken sentence.
 * Offers pass through the real parser, so the expected names rest on its dictionary as well. The
 * card may show the dictionary's name while maps and speech go back to the poster's words: "Linh
 * Đàm" is "Hoàng Mai / Giáp Bát" only in the title.
 */
import {expect, test} from 'vitest';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import {makeMessage} from '../pipeline/fixture';
import {findRideInMaps, resolveMatchHeadline, sayPlace} from './ride-ends';

/**
 * No free-text names are given, so an end has a name only by the segment; "F" as a result means
 * the fallback to the filter's name.
 */
const find = (offer: string) => ({segment: parseTripSegment(offer), filterId: 'f', filterName: 'F'});

test.each([
  ['Kiến An đi Mỹ Đình 900k', 'Kiến An → Mỹ Đình'],
  ['HP: Kiến An đi HN 900k', 'Kiến An → Hà Nội'],
  ['nb về xuân thuỷ, cầu giấy', 'Sân bay Nội Bài → Xuân Thủy'],
  ['Hàm Yên về HN 250k', 'Hàm Yên → Hà Nội'],
  ['Hoàng Cầu đi Thái Thịnh 80k', 'Hoàng Cầu → Thái Thịnh'],
  ['Hoàng Cầu đi Đống Đa 80k', 'Hoàng Cầu → Đống Đa'],
  ['Q7 ra tsn', 'Quận 7 → Sân bay Tân Sơn Nhất'],
  ['Gò Vấp đi q.12 80k', 'Gò Vấp → Quận 12'],
  ['TSN về GV 15h 130k', 'Sân bay Tân Sơn Nhất → Gò Vấp'],
  ['Nội Bài về GV 130k', 'F'],
  ['Linh Đàm ra nb 5h', 'Hoàng Mai / Giáp Bát → Sân bay Nội Bài'],
])('the driver reads the place that the poster wrote, where no list names it otherwise: %s', (offer, title) => {
  expect(resolveMatchHeadline(find(offer)).title).toBe(title);
});

// The query holds the pickup alone, but only if the destination has a name too.
test.each([
  ['Nội Bài về Cầu Giấy', 'Sân bay Nội Bài, Việt Nam'],
  ['Đón Nội Bài 14h', 'F'],
  ['Về Nội Bài 14h', 'F'],
])('a ride with an end that nobody knows goes by the name of its filter: %s', (offer, mapsQuery) => {
  expect(resolveMatchHeadline(find(offer)).mapsQuery).toBe(mapsQuery);
});

// The surroundings are the dictionary's label up to " / ", so Linh Đàm gets "Hoàng Mai"; a place
// that is its own label isn't told twice.
test.each([
  ['Trần Khát Chân đi Gamuda 8h 90k', 'Trần Khát Chân, Hai Bà Trưng, Việt Nam', 'Gamuda, Hoàng Mai, Việt Nam'],
  ['Linh Đàm ra nb 5h 200k', 'Linh Đàm, Hoàng Mai, Việt Nam', 'Sân bay Nội Bài, Việt Nam'],
  ['Q9 đi VT 8h 700k', 'Quận 9, TP. Hồ Chí Minh, Việt Nam', 'Vũng Tàu, Việt Nam'],
  ['Q3 - Nhà Bè 8h 200k', 'Quận 3, TP. Hồ Chí Minh, Việt Nam', 'Nhà Bè, TP. Hồ Chí Minh, Việt Nam'],
  ['Q1 - Lê Văn Việt Q9 8h 250k', 'Quận 1, TP. Hồ Chí Minh, Việt Nam', 'Quận 9, TP. Hồ Chí Minh, Việt Nam'],
  ['SG: Gò Vấp - Nhà Bè 8h 200k', 'Gò Vấp, TP. Hồ Chí Minh, Việt Nam', 'Nhà Bè, TP. Hồ Chí Minh, Việt Nam'],
  ['Lê Văn Việt Q9 - Q1 8h 250k', 'Lê Văn Việt, TP. Hồ Chí Minh, Việt Nam', 'Quận 1, TP. Hồ Chí Minh, Việt Nam'],
  ['NT - Cam Ranh 8h 200k', 'Nha Trang, Việt Nam', 'Cam Ranh, Nha Trang, Việt Nam'],
  ['HN về hải hậu 700k', 'Hà Nội, Việt Nam', 'hải hậu, Nam Định, Việt Nam'],
])('a maps app is told the place that the poster wrote, and what lies around: %s', (text, pickup, dropoff) => {
  // find() parses without a time of receipt, findOffer with one, and both must get the same
  // departure minute.
  const receivedAtMs = new Date(2026, 2, 2, 1).getTime(); // By day "5h" may be in the evening.
  // The second ride makes the message a list, so findOffer must pick by price and minute.
  const message = makeMessage(`${text}\n9h Giáp Bát đi Nam Định 999k`, {receivedAtMs});
  const match = find(text);
  // Without location hits the offer is read again from the message, and must give the same places.
  const afterRestart = {...match, segment: {...match.segment, locationHits: []}};
  for (const ride of [match, afterRestart]) expect(findRideInMaps({match: ride, message})).toEqual({pickup, dropoff});
});

test('the driver hears where each of his customers waits, by the names that the poster uses', () => {
  const text = '7h30 Linh Đàm - Thái Bình 250k\n7h45 Giáp Bát - Thái Bình 250k\n8h NB - Thái Bình 300k';
  const names = {originName: 'Hoàng Mai / Giáp Bát', destName: 'Thái Bình'};
  // The first two rides cost the same, so only the minute tells them apart: 7 × 60 + 30 = 450, and
  // 465 is 7h45. 470 fits neither, so findOffer finds nothing and the given names are spoken.
  const say = (departureMinute: number) =>
    sayPlace({text, receivedAtMs: 0, priceVnd: 250_000, departureMinute, ...names});
  expect(say(450)).toBe(' từ Linh Đàm đi Thái Bình');
  expect(say(465)).toBe(' từ Giáp Bát đi Thái Bình');
  expect(say(470)).toBe(' từ Hoàng Mai / Giáp Bát đi Thái Bình'); // Moved: it may be either.
});
