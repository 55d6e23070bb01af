/*
 * Checks the names that are spoken for the two ends of a ride. Short forms are first expanded on
 * their own. Then whole posts go through the parser and the dictionary before the resolver picks
 * the names, so a change in either of those can alter the expected strings, too. Some tests add
 * names from the road or the filter, and the last one hands the resolver a huge post directly.
 */
import {expect, test} from 'vitest';
import {getDefaultLocationDictionary} from '../core/places/location-dictionary';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import {expandSpokenPlaceShorthands, resolveSpokenRideEndpoints} from './spoken-places';

// "vsip hp" is expanded at both ends, first word and last. "TSN" alone is the airport, as the
// table of whole names is asked first. "Vĩnh Hy" must keep its last word, which elsewhere is short
// for Hưng Yên.
test.each([
  ['bv bạch mai', 'Bệnh viện bạch mai'],
  ['BV. Bệnh viện Bạch Mai', 'Bệnh viện Bạch Mai'],
  ['bx mỹ đình', 'Bến xe mỹ đình'],
  ['bx abc', 'bx abc'],
  ['kđt Văn Quán', 'Khu đô thị Văn Quán'],
  ['tp thành phố vinh', 'thành phố vinh'],
  ['TP. Hồ Chí Minh', 'Thành phố Hồ Chí Minh'],
  ['vsip hp', 'Khu công nghiệp VSIP Hải Phòng'],
  ['cầu giấy hn', 'cầu giấy Hà Nội'],
  ['TSN', 'Sân bay Tân Sơn Nhất'],
  ['BV K3', 'Bệnh viện K3 Tân Triều'],
  ['Vĩnh Hy', 'Vĩnh Hy'],
  ['Mỹ Hào HY', 'Mỹ Hào Hưng Yên'],
  [' ', ''],
])('%j is spoken as %j', (name, spoken) => expect(expandSpokenPlaceShorthands(name)).toBe(spoken));

const nameOf = (id: string | null) => id && getDefaultLocationDictionary().byId.get(id)?.name;

/**
 * A spot that the parser found goes before the dictionary's name. `known` is spread last, so it
 * can add names or replace those.
 */
function speak(text: string, known: object = {}) {
  const {rawSegment, originId, destId, originSpot, destSpot, locationHits} = parseTripSegment(text);
  const names = {canonicalOriginName: originSpot ?? nameOf(originId), canonicalDestName: destSpot ?? nameOf(destId)};
  const ends = resolveSpokenRideEndpoints({rawText: rawSegment, originId, destId, locationHits, ...names, ...known});
  return `${ends.originName} → ${ends.destName}`;
}

// In both "Trường Chinh" rows the street is joined with the town behind it. "Trường Chinh Hải
// Dương" is spoken as typed, but an alias ending in "hd" is ambiguous, so the dictionary's name
// replaces all of it.
test.each([
  ['the full name of what was typed', 'nội bài đi cầu giấy 300k', 'Sân bay Nội Bài → Cầu Giấy'],
  ['accents where the poster left them out', 'KCN ba thien ve noi bai', 'KCN Bá Thiện → Sân bay Nội Bài'],
  ['the part of a double name that was meant', 'Nội Bài về Vinh 2tr', 'Sân bay Nội Bài → Vinh'],
  ['the town behind its province', 'HN - LC Sapa 8h 2tr', 'Hà Nội → Sapa'],
  ['which airport it is', 'Hà Tĩnh ra sân bay Vinh 5h', 'Hà Tĩnh → Sân bay Vinh'],
  ['the way from one to the other', 'Sapa - LC 8h 400k', 'Sapa → Lào Cai'],
  ["the poster's own words for a place inside a larger one", 'Times City đi Hà Nội', 'Times City → Hà Nội'],
  ['what the dictionary took an ambiguous short form for', 'VT - TSN 900k', 'Vũng Tàu → Sân bay Tân Sơn Nhất'],
  ['both names, should one place hold them', 'Ecopark đi Phố Nối 200k', 'Ecopark → Phố Nối'],
  [
    'the town of a street that Hà Nội has too',
    'Trường Chinh Hải Dương - NB',
    'Trường Chinh Hải Dương → Sân bay Nội Bài',
  ],
  ['that town alone, where its short form has two meanings', 'Trường Chinh HD - NB', 'Hải Dương → Sân bay Nội Bài'],
  ['the street in Hà Nội that Sài Gòn has too', 'Nguyễn Trãi đi Minh Khai 90k', 'Nguyễn Trãi → Minh Khai'],
  ['which end is unknown', 'đi ngay 300k', 'Điểm đón → Điểm đến'],
])('speaks %s', (_, text, ends) => expect(speak(text)).toBe(ends));

test('places that only the road or the filter knows are spoken too', () => {
  const road = {corridorPickupName: 'Xuân Trường', corridorDropoffName: 'Ngã tư Sở'};
  expect(speak('xuan truong - nga tu so 300k', road)).toBe('Xuân Trường → Ngã tư Sở');
  // The filter's spelling is what is spoken, as the capital in "quán Gió" shows, and its "bv" is
  // written out.
  const terms = {matchedFreeTextOrigin: 'bv 19-8', matchedFreeTextDest: 'quán Gió'};
  expect(speak('đón 19-8 trả quán gió', terms)).toBe('Bệnh viện 19-8 → quán Gió');
});

// "Q2" cannot be spoken as typed. The filter's "Thủ Đức" would go before the dictionary's name
// only if the post contained it, so "Quận 2" is spoken.
test.each([
  ['TSN - Q7 8h', 'quan 7', 'Quận 7'],
  ['TSN - Q2 8h', 'Thủ Đức', 'Quận 2'],
  ['TSN - Trà Vinh 8h', 'miền tây', 'Trà Vinh'],
  ['TSN - HL 8h', 'hạ long', 'Hạ Long'],
])('a place has its own name, and not what the driver calls all around it: %s', (text, matchedFreeTextDest, dest) => {
  expect(speak(text, {matchedFreeTextDest})).toBe(`Sân bay Tân Sơn Nhất → ${dest}`);
});

test('an endless post that repeats one place is no burden', () => {
  const locationHits = Array.from({length: 50_000}, () => ({locationId: 'x', matchedAlias: 'xa la'}));
  // The brackets form one long piece without a letter or digit, the worst input for a pattern that
  // backtracks. "xa la" occurs nowhere in the text, so the pickup gets its fallback name.
  const rawText = 'xa '.repeat(200_000) + '('.repeat(200_000);
  expect(resolveSpokenRideEndpoints({rawText, originId: 'x', destId: 'x', locationHits}).originName).toBe('Điểm đón');
});
