/*
 * Tries the route check on offers in the words of drivers, against ends that a filter names. An
 * offer is parsed with the default dictionary, the wanted ends are built into a visual route
 * filter, and judgeRoute alone decides, so hours, seats and prices play no part. The first two
 * tests sweep whole lists of landmarks, streets and districts, the tables after them pin single
 * readings, and the last one also tells a sure match from one that is left to the driver.
 */
import {expect, test} from 'vitest';
import atlas from '../../data/vn-old-admin-atlas.json';
import {getVnFolkLandmarks} from '../geo/landmarks';
import {getDefaultLocationDictionary} from '../places/location-dictionary';
import {getNamedSpots} from '../places/more-names';
import {parseTripSegment} from '../text/parse-trip-segment';
import {buildVisualRouteFilter} from './build-visual-route-filter';
import {judgeRoute} from './judge-route';

/**
 * Shared by parsing and judging, so that the ids which the parser gives are those that the check
 * looks up.
 */
const dict = getDefaultLocationDictionary();

/** Terms as a driver types or picks them. */
function fits(offer: string, from: string, to = ''): boolean {
  const filter = buildVisualRouteFilter({id: 'f', originTerms: [from], destTerms: [to]});
  // A match that is left to the driver counts as a fit here; only the last table tells the two
  // apart.
  return !('rejectReason' in judgeRoute(parseTripSegment(offer, dict), filter, {dict}));
}

test('a landmark is found by whatever name an offer has for it', () => {
  // The offer starts at the landmark under one alias after another, while the filter knows it by
  // its name.
  const ways = getVnFolkLandmarks().map(({name, aliases}) => ({
    name,
    aliases,
    found: aliases.filter(alias => fits(`${alias} đi Nội Bài`, name)),
  }));
  // One alias that is found is enough here. A landmark without aliases would fail too, as its
  // found list is empty.
  expect(ways.filter(({found}) => found.length === 0)).toEqual([]);
  const missed = ways.flatMap(({name, aliases, found}) =>
    aliases.filter(alias => !found.includes(alias)).map(alias => `${name}: ${alias}`),
  );
  // A ceiling and not a fixed list: up to 32 misses pass, and a failure prints them as name and
  // alias.
  expect(missed.length, missed.join('\n')).toBeLessThanOrEqual(32); // Of 362. Every town has a Lê Lợi.
});

test('a street, an estate, a town and a district are found by their very names', () => {
  // A spot whose id the dictionary lacks gets latitude 0 and so is paired with Cần Thơ below.
  const spots = Array.from(getNamedSpots().values(), ({written, locationId}) => ({
    name: written,
    lat: dict.byId.get(locationId)?.lat ?? 0,
  }));
  // The atlas holds latitudes as whole ten-thousandths of a degree: 210278 becomes 21.0278.
  const districts = atlas.d.map(([, name, lat]) => ({name: String(name), lat: Number(lat) / 10_000}));
  const ways = [...spots, ...districts].flatMap(({name, lat}) => {
    // Latitude 21.0 pairs with Nội Bài, 16.0 with Đà Nẵng and 10.0 with Cần Thơ; 18.5 itself falls
    // to Đà Nẵng, as the comparison is strict.
    const hub = lat > 18.5 ? 'Nội Bài' : lat > 12.5 ? 'Đà Nẵng' : 'Cần Thơ'; // Nobody rides farther.
    return [
      {offer: `${name} đi ${hub} 700k`, from: name, to: hub},
      {offer: `${hub} về ${name} 700k`, from: hub, to: name},
    ];
  });
  const missed = ways.filter(({offer, from, to}) => !fits(offer, from, to)).map(({offer}) => offer);
  // The exact list is compared, so the test fails on a new miss and also when this one begins to
  // fit. The way back, from Cần Thơ to Châu Thành A, is not listed and so must fit.
  expect(missed).toEqual(['Châu Thành A đi Cần Thơ 700k']); // "A đi" is also "you go".
});

// Rows that look alike are here for what differs. "Quy Nhơn đi Cát Tiến" fits the district of Phù
// Cát but not the airport of that name. The plain word for an airport takes in a named one,
// whether written SBNB, TSN or Sân bay Vinh, yet it must stand at the wanted end: "Hà Đông đi Nội
// Bài" does not start at an airport. Towns of one province do not stand for each other, as Móng
// Cái for Hạ Long shows.
test.each([
  ['BX Giáp Bát đi Nam Định 600k', 'Bến xe Giáp Bát', '', true],
  ['1 khách Dĩ An qua bx Miền Tây 220k', '', 'Bến xe Miền Tây', true],
  ['Nam Định lên Bạch Mai khám 1tr', '', 'Bệnh viện Bạch Mai', true],
  ['Eco park đi Nội Bài 300k', 'Ecopark', '', true],
  ['Ecopark đi Nội Bài 300k', 'Eco Park', '', true],
  ['Phủ Lý lên Bạch Mai 2 khám 200k', '', 'Bệnh viện Bạch Mai', false],
  ['Nội Bài về Vĩnh Yên 350k', '', 'Sân bay Vinh', false],
  ['Hà Tĩnh ra sb Vinh 5h 400k', '', 'Sân bay Vinh', true],
  ['Khách đi Đồng Văn Hà Giang 9tr', '', 'KCN Đồng Văn', false],
  ['SBNB về Hà Đông 320k', 'sân bay', '', true],
  ['TSN về Quận 7 170k', 'sb', '', true],
  ['Sân bay Vinh về Hà Tĩnh 400k', 'Sân bay', '', true],
  ['Hà Đông đi Nội Bài 250k', 'sân bay', '', false],
  ['Vân Đồn về Hà Nội 900k', 'sân bay', '', false],
  ['Bãi Cháy về Kiến An 500k', 'Hạ Long', 'Hải Phòng', true],
  ['HP đi Móng Cái 2tr', 'Hải Phòng', 'Hạ Long', false],
  ['Kiến An đi Trung Kính 700k', 'Kiến An', 'Hà Nội', true],
  ['Thất Khê về Mỹ Đình 250k', 'Lạng Sơn', 'Hà Nội', true],
  ['Hà Nội đi Kép 200k', 'Hà Nội', 'Bắc Giang', true],
  ['Kép về Mỹ Đình 250k', 'Huyện Lạng Giang', 'Hà Nội', true],
  ['Vôi về Mỹ Đình 250k', 'Lục Ngạn', 'Hà Nội', false],
  ['Hà Nội đi Nghi Phú 1tr2', 'Hà Nội', 'Sân bay Vinh', false],
  ['Quy Nhơn đi Cát Tiến 300k', '', 'Sân bay Phù Cát', false],
  ['Quy Nhơn đi Cát Tiến 300k', '', 'H. Phù Cát', true],
  ['Na Rì về Hà Nội 250k', 'Bắc Kạn', 'Hà Nội', true],
  ['Times đi nb 250k', 'Times City', 'Nội Bài', true],
  ['Vinhomes Ocean Park 2 đi nb 300k', 'Ocean Park', 'Nội Bài', true],
  ['Sân bay Long Thành về Bình Thạnh 450k. Sân bay mới, em gửi định vị', '', 'sân bay', false],
])('"%s" fits "%s" to "%s": %s', (offer, from, to, expected) => {
  expect(fits(offer, from, to)).toBe(expected);
});

// A wide name takes in what lies within it, but a town does not stand for its province: Diễn Châu
// fits Nghệ An and not Vinh. A number belongs to a name only when nothing else claims it: "Ocean
// Park 2 đi" is the second estate, while "2 khách", "2k" and "2 ghế" count something else. Short
// forms may have several readings, so VT fits both Vũng Tàu and Vũ Thư, but a typed Đ is kept
// apart: HĐ fits Hà Đông, and Hải Dương needs HD.
test.each([
  // A district of Sài Gòn, and what lies in it
  ['Phú Mỹ Hưng - TSN 160k', 'Quận 7', 'TSN', true],
  ['PMH đi sân bay 170k xe 7', 'q.7', 'sân bay', true],
  ['Grand Park Q9 đi sb 5h 230k', 'Thủ Đức', 'TSN', true],
  ['Lê Duẩn đi TSN 100k', 'Quận 1', 'sân bay', true],
  ['nha be di san bay 6h 200k', 'Nhà Bè', 'sân bay', true],
  ['Bình Thạnh đi Q7 120k', 'Quận 7', 'Quận 1', false],
  ['Q7 đi Củ Chi 400k', 'Quận 7', 'Quận 1', false],
  ['Q1 đi Q7 100k', 'Quận 7', '', false],
  ['Q7 - Thủ Đức - Vũng Tàu 900k', '', 'Quận 7', false],
  ['Q7 - Thủ Đức - Vũng Tàu 900k', 'Quận 7', 'Vũng Tàu', true],
  ['về Q1 đón Q7 100k', 'Quận 7', 'Quận 1', true],
  ['TSN về Tân Phú 100k', 'TSN', 'Thủ Đức', false], // Which has a ward of that name.
  ['Hiệp Bình Chánh đi TSN 150k', 'Bình Chánh', '', false],
  ['Phú Mỹ Hưng Củ Chi đi TSN 500k', 'Quận 7', '', false],
  ['Quân 1 khách đi Q7 200k', 'Quận 1', '', false],
  ['Q7 đi ăn cưới 9h 200k', '', 'Dĩ An', false],
  // The airport that people of a town mean
  ['Times City đi sb 5h 200k', 'Times City', 'Nội Bài', true],
  ['Tiễn Times City 5h 200k', 'times', 'Nội Bài', true],
  ['Huế đi Phú Bài 150k', 'Huế', 'sân bay', true],
  ['Huế đi Đồng Hới 1tr5', 'Huế', 'sân bay', false],
  ['Nha Trang - Cam Ranh 300k', 'Nha Trang', 'Sân bay Cam Ranh', true],
  ['Huế đi sân bay 150k', 'Huế', 'Sân bay Phú Bài', true],
  ['sân bay về Q1 100k', 'sb tsn', 'Quận 1', true],
  ['Q1 ra sân bay Long Thành 300k', 'Quận 1', 'Long Thành', true],
  ['Q1 đi Long Thành 300k', 'Quận 1', 'sân bay Long Thành', false],
  ['Q1 đi TSN 100k', 'Quận 1', 'Long Thành', false],
  // An estate with and without its builder's name
  ['Smart City đi nb 200k', 'Vin Smart City', 'Nội Bài', true],
  ['Vinhomes Smart City đi nb 200k', 'Vin Smart City', 'Nội Bài', true],
  ['vin smart đi nb 200k', 'Smart City', 'Nội Bài', true],
  ['Grand Park đi TSN 200k', 'Vin Grand Park', 'TSN', true],
  ['Times City đi nb 200k', 'Vinhomes Times City', 'Nội Bài', true],
  ['Royal City đi nb 200k', 'Times City', 'Nội Bài', false],
  ['Vinhomes Riverside đi nb 200k', 'Vin Smart City', 'Nội Bài', false],
  ['KCN Thăng Long đi nb 200k', 'Vinhomes Thăng Long', 'Nội Bài', false],
  // A town and its province
  ['HN đi Vĩnh Yên 500k', 'Hà Nội', 'Vinh', false],
  ['HN - HP 700k LH a Vinh', 'Hà Nội', 'Vinh', false],
  ['Diễn Châu ra HN 2tr', 'Vinh', 'Hà Nội', false],
  ['Diễn Châu ra HN 2tr', 'Nghệ An', 'Hà Nội', true],
  ['sg - tra vinh 15h 1tr2', 'Sài Gòn', 'Vinh', false],
  ['sg - tra vinh 15h 1tr2', 'Sài Gòn', 'miền tây', true],
  ['tsn ve duyen hai tra vinh 1tr4', 'TSN', 'Vinh', false],
  ['Vinh ra HN 2tr', 'TP Vinh', 'Hà Nội', true],
  ['Thanh Sơn Phú Thọ đi HN 800k', 'Thanh Sơn', 'Hà Nội', true], // The province, not its town.
  ['Chi Lăng Lạng Sơn đi HN 800k', 'Chi Lăng', 'Hà Nội', true], // Where the town has a ward of that name.
  ['Thất Khê Lạng Sơn đi HN 800k', 'Thất Khê', 'Hà Nội', true],
  ['vinh linh quang tri di da nang 900k', 'Vĩnh Linh', 'Đà Nẵng', true],
  ['An Dương HP đi HN 700k', 'An Dương', 'Hà Nội', true],
  ['Phù Yên đi HN 1tr5', 'Phù Yên', 'Hà Nội', true],
  ['Phú Yên ra Quy Nhơn 900k', 'Phù Yên', '', false],
  ['Hà Đông đi nb 250k gặp Thanh Sơn', 'Thanh Sơn', '', false],
  ['SG đi Bà Rịa 800k', 'Sài Gòn', 'Vũng Tàu', true], // On whose way it lies.
  ['Bảo Lộc đi SG 1tr4', 'Đà Lạt', 'Sài Gòn', false],
  ['Đức Trọng về Đà Lạt 200k', 'Đà Lạt', '', false],
  ['Bảo Lộc đi SG 1tr4', 'Lâm Đồng', 'Sài Gòn', true],
  // Names inside longer ones, and namesakes
  ['Bắc Từ Liêm đi nb 200k', 'Từ Liêm', 'Nội Bài', true],
  ['Kim Chung Đông Anh đi nb 200k', 'Đông Anh', 'Nội Bài', true],
  ['Phú Mỹ Hưng đi TSN 160k', 'Phú Mỹ', '', false],
  ['Mỗ Lao Hà Đông đi nb 200k', 'Văn Quán', '', false],
  ['Hà Nội về Thanh Hà Hải Dương 650k', 'Hà Nội', 'Thanh Hà', true],
  ['Hoàng Mai Nghệ An - nb 1tr8', 'Hoàng Mai', '', false],
  ['HN Phố Nối 300k', 'Phố Nối', '', false],
  ['Đống Đa đi nb 200k', 'Đông Anh', '', false],
  ['Bến xe Miền Đông Mới về Q1 200k', 'Bến xe Miền Đông', '', true],
  // A name that goes on
  ['Tân Phú Đông đi Vũng Tàu 700k', 'Tân Phú Đông', 'Vũng Tàu', true],
  ['Tân Phú đi Vũng Tàu 700k', 'Tân Phú Đông', 'Vũng Tàu', false],
  ['Nam Định lên BV Bạch Mai cơ sở 2 500k', 'Nam Định', 'BV Bạch Mai cơ sở 2', true],
  ['Nam Định lên Bạch Mai 500k', 'Nam Định', 'BV Bạch Mai cơ sở 2', false],
  ['Ocean Park 2 đi nb 300k', 'Vinhomes Ocean Park 2', 'Nội Bài', true],
  ['ocp2 đi nb 300k', 'Vinhomes Ocean Park 2', 'Nội Bài', true],
  ['Ocean Park 2 khách đi nb 300k', 'Vinhomes Ocean Park 2', 'Nội Bài', false],
  ['Ocean Park 2k đi nb 300k', 'Vinhomes Ocean Park 2', 'Nội Bài', false],
  ['Ocean Park 2 ghế đi nb 300k', 'Vinhomes Ocean Park 2', 'Nội Bài', false],
  ['KCN Thăng Long đi nb 150k', 'Hà Nội', 'Nội Bài', true],
  ['KCN Thăng Long 2 đi nb 350k', 'Hà Nội', 'Nội Bài', false],
  ['KCN Đại An đi nb 500k', 'KCN Đại An', 'Nội Bài', true],
  ['Đại An Vụ Bản đi nb 900k', 'KCN Đại An', 'Nội Bài', false],
  // Ways of writing
  ['Mĩ Đình đi Phủ Lí 400k', 'Mỹ Đình', 'Phủ Lý', true],
  ['HN - Sapa 2tr5', 'Hà nộii', 'Sa Pa', true],
  ['Vin Riverside đi sb 6h 180k', 'Long Biên', 'Nội Bài', true],
  ['OCP - Cẩm Giàng 350k', 'Ocean Park', 'Hải Dương', true],
  ['Vũng Tàu đi TSN 900k', 'VT', 'TSN', true],
  ['Vũ Thư đi HN 900k', 'VT', 'HN', true],
  ['Vũng Tàu đi TSN 900k', 'VT', '', true],
  ['Cần Thơ đi SG 1tr4', 'CT', '', true],
  ['Thanh Hóa ra HN 1tr', 'TH', '', true],
  ['HN đi Quảng Ninh 1tr', '', 'QN', true],
  ['Thái Bình đi HN 900k', 'TP', '', true],
  ['Cần Thơ đi SG 1tr4', 'VT', '', false],
  ['Hà Đông đi nb 250k', 'HĐ', '', true],
  ['Hà Đông đi Hải Phòng 700k', 'HĐ', 'Hải Phòng', true],
  ['Hải Dương đi Hải Phòng 500k', 'HĐ', 'Hải Phòng', false],
  ['Hải Dương đi Hải Phòng 500k', 'HD', 'Hải Phòng', true],
  ['BH - TSN 350k', 'Biên Hòa', 'TSN', true],
  ['TSN về BH 350k', 'TSN', 'Biên Hòa', true],
  ['Biên Hòa đi TSN 350k', 'BH', 'TSN', true],
  ['Q9 đi TSN 250k BH 100%', '', 'Biên Hòa', false],
  ['Q9 đi TSN 250k - BH 100%', '', 'Biên Hòa', false],
  ['bh đi nb 200k, đón Cầu Giấy', 'Biên Hòa', '', false],
])('"%s" leads from "%s" to "%s": %s', (offer, from, to, expected) => {
  // The false rows weigh as much as the true ones: a match made looser for one row may turn
  // another one true.
  expect(fits(offer, from, to)).toBe(expected);
});

// Without tone marks "Nội Bài chạy" contains "bai chay", which is also how Bãi Cháy is spelt
// plainly. Nguyễn Trãi is where a passenger waits and Linh Đàm where the writer lives, so neither
// is where the ride ends.
test.each([
  ['Đón 227 Nguyễn Văn Cừ Q5 đi TSN 180k', 'Đ. Nguyễn Văn Cừ', ''], // That of another town.
  ['Đón 2 khách về Thái Bình, 1 cô đứng Nguyễn Trãi 250k', '', 'Đ. Nguyễn Trãi'],
  ['Tài nào ở Nội Bài chạy về Sóc Sơn, 1 khách 100k', 'Bãi Cháy', ''],
  ['Đón Hoàn Kiếm 7h30 đi Ninh Bình, Tràng An, 4 khách 800k', 'Tràng An', ''],
  ['Đưa vợ về Kiến Xương sáng thứ 7, nhà em ở Linh Đàm, 1 khách 300k', '', 'Linh Đàm'],
])('in "%s" the words of "%s%s" mean something else', (offer, from, to) => {
  expect(fits(offer, from, to)).toBe(false);
});

test('both ways of a round trip count', () => {
  // The offer names Smart City first, so on a ride one way it would be the start and not the
  // wanted end; "2 chiều" lets it count as the end as well.
  expect(fits('Smart City - Lạng Sơn 6h bao xe 2 chiều 1tr8', '', 'Vinhomes Smart City')).toBe(true);
});

// The filter's own name can settle what the place leaves open: Thất Khê is sure when the driver
// named it, but left to him when he asked for lang_son. It does not help where the name is shared,
// as Tân Thanh shows. More words in the offer settle it either way: Cộng Hòa alone is in doubt,
// with Tân Bình it is sure, and with Chí Linh it is refused.
test.each([
  ['Thất Khê về Hà Nội 15h 250k', {originId: 'lang_son'}, 'left to him'],
  ['Thất Khê về Hà Nội 15h 250k', {originTerms: ['Thất Khê']}, 'sure'],
  ['Tân Thanh về Hà Nội 15h 250k', {originId: 'lang_son'}, 'left to him'], // One of fifty.
  ['Tân Thanh về Hà Nội 15h 250k', {originTerms: ['Tân Thanh']}, 'left to him'],
  ['Tân Thanh về Hà Nội 15h 250k', {originId: 'hai_phong'}, 'refused'], // There is none.
  ['Thắng về Hà Nội lúc 5h nhé a', {destId: 'ha_noi'}, 'left to him'],
  ['Nội Bài về kđt Tân Tây Đô 300k', {originId: 'noi_bai'}, 'left to him'], // An estate in Hà Nội, and no commune.
  ['Nội Bài về Chợ Đồn 1tr2', {destTerms: ['Chợ Đồn']}, 'sure'],
  ['Nội Bài về Linh Đàm 300k', {originId: 'noi_bai'}, 'sure'],
  ['Cộng Hòa đi Vũng Tàu 700k', {originTerms: ['Cộng Hòa']}, 'left to him'], // A street of Sài Gòn, or a village.
  ['cong hoa di vung tau 700k', {originTerms: ['Cộng Hòa']}, 'left to him'],
  ['Cộng Hòa Tân Bình đi Vũng Tàu 700k', {originTerms: ['Cộng Hòa']}, 'sure'],
  ['Him Lam đi Vũng Tàu 700k', {originTerms: ['Him Lam']}, 'left to him'],
  ['Cộng Hòa Chí Linh đi Nội Bài 700k', {originTerms: ['Cộng Hòa']}, 'refused'],
  ['Gia Lai về SG 3tr', {originTerms: ['Pleiku']}, 'left to him'], // The province alone may also be its main town.
  ['HN đi Nghệ An 2tr', {destTerms: ['Vinh']}, 'left to him'],
  ['Nghệ An ra HN 2tr', {originTerms: ['Nghệ An', 'Vinh']}, 'sure'],
  ['An Khê Gia Lai về SG 3tr', {originTerms: ['Pleiku']}, 'refused'],
  ['Bảo Lộc Lâm Đồng về SG 1tr5', {originTerms: ['Đà Lạt']}, 'refused'],
  ['Quảng Ninh về HN 1tr', {originTerms: ['Móng Cái']}, 'refused'],
  ['Hà Nội đi Hải Phòng 700k', {originTerms: ['Cầu Giấy']}, 'refused'],
  ['Hà Nội đi Hải Phòng 700k', {destTerms: ['Lê Chân']}, 'refused'],
  ['Trà Vinh đi TSN 2h, 3 người, 1tr3', {destId: 'tan_son_nhat'}, 'sure'], // There is one such province.
])('an end that may lie elsewhere is left to the driver, unless his filter names it: "%s" for %j: %s', (...row) => {
  const [offer, ends, verdict] = row;
  // A row gives its ends as ids or as terms, and they are spread into the filter as they are.
  const route = judgeRoute(parseTripSegment(offer, dict), buildVisualRouteFilter({id: 'f', ...ends}), {dict});
  // The refusal is asked for first, since isUnsure is read from a match alone. In judge-offer.ts
  // that flag keeps a match from being accepted without the driver.
  expect('rejectReason' in route ? 'refused' : route.isUnsure ? 'left to him' : 'sure').toBe(verdict);
});
