/*
 * Runs whole messages through the splitter and the parser, or through readRides, and checks the
 * facts that come out. POSTS states chosen fields for each offer in message order. A second
 * collection, from JSON, is compared fact by fact, and what is misread there must equal MISREAD
 * exactly. The other tests set a spoken offer against a typed one, and try empty input, strange
 * signs, overlong text and letters in other Unicode forms.
 */
import {isDeepStrictEqual} from 'node:util';
import {expect, test} from 'vitest';
import {messages} from '../../../peers/messenger/group-messages.json';
import {splitTripMessage} from './cutting/split-trip-message';
import hardPosts from './hard-messages.json';
import {tellsOfRide} from './is-it-a-ride/tells-of-ride';
import {parseTripSegment} from './parse-trip-segment';
import {readRides} from './read-offers';
import {normalizeVietnameseRideText} from './spelling/speech-transcript';
import type {TripSegment} from './trip-segment';

/**
 * The arrow matters: passed directly to map, parseTripSegment would get the index as its
 * dictionary. Each offer is read alone, so a closing line such as "Đã nhận hết ạ" reaches an offer
 * only through the text that the splitter hands over.
 */
const read = (message: string) => splitTripMessage(message).map(offer => parseTripSegment(offer));
/**
 * Minutes since midnight: at(7, 30) is 450.
 */
const at = (hour: number, minute = 0) => hour * 60 + minute;

/**
 * Figures in the rows follow from each other. The round trip to Ninh Bình counts an estimate of
 * 109 km twice, and 1,500,000 / 218 rounds to 6881. The stated 120 km to Hải Phòng is not doubled,
 * although "2c" makes that a round trip too, so 1,000,000 / 120 gives 8333.
 */
const POSTS: [string, Partial<TripSegment>[]][] = [
  [
    'Mai em có mấy cuốc:\n1. TB - HN 5h sáng, ghép 2 khách 500k\n2. Thái Thụy - Nội Bài 7h, bao xe 1tr1\n3. HN về TB 16h, xe 7 chỗ 1tr2\nAi nhận số mấy ib em ạ',
    [
      {originId: 'thai_binh', destId: 'ha_noi', departureMinute: at(5), isSharedSeat: true, passengerCount: 2},
      {originId: 'thai_thuy', destId: 'noi_bai', priceVnd: 1_100_000, isCharter: true, isSharedSeat: false},
      {originId: 'ha_noi', destId: 'thai_binh', priceVnd: 1_200_000, seatCount: 7, isNoiseOrTaken: false},
    ],
  ],
  [
    'Đón: Lê Chân, Hải Phòng\nTrả: Mỹ Đình\n20h, bao xe 4 chỗ 750k\nLH 0912 345 678',
    [{originId: 'hai_phong', destId: 'my_dinh', allPricesVnd: [750_000], phoneNumbers: ['0912345678']}],
  ],
  [
    '1. NB - HN 250k\n2. HN - NB 4h sáng 220k\nĐã nhận hết ạ',
    [
      {originId: 'noi_bai', noiseReason: 'ALREADY_TAKEN'},
      {originId: 'ha_noi', departureMinute: at(4), noiseReason: 'ALREADY_TAKEN'},
    ],
  ],
  ['9h NB - HN 250k\n14h HN - NB 220k\ndone', [{noiseReason: 'ALREADY_TAKEN'}, {noiseReason: 'ALREADY_TAKEN'}]],
  ['9h NB - HN 250k\n14h HN - NB 220k\nHết nhé ae', [{noiseReason: 'ALREADY_TAKEN'}, {noiseReason: 'ALREADY_TAKEN'}]],
  [
    '9h NB - HN 250k, 14h HN - NB 220k. Nhận cả rồi ạ',
    [{noiseReason: 'ALREADY_TAKEN'}, {noiseReason: 'ALREADY_TAKEN'}],
  ],
  ['9h NB - HN 250k\n14h HN - NB 220k\nAi nhận cả 2 em bớt phế', [{noiseReason: null}, {noiseReason: null}]],
  ['FULL\n9h NB - HN 250k', [{noiseReason: 'ALREADY_TAKEN'}]],
  ['Hết:\n9h NB - HN 250k\nCòn:\n14h HN - NB 220k', [{}, {noiseReason: null}]],
  ['9h NB - HN 250k\n14h HN - NB 220k\nNhận rồi không huỷ ạ', [{noiseReason: null}, {noiseReason: null}]],
  [
    'Hà Nội - Ninh Bình khứ hồi 1tr5',
    [{isRoundTrip: true, distanceKm: 218, distanceEstimated: true, pricePerKmVnd: 6881}],
  ],
  [
    'HN - Hải Phòng 2c 120km 1tr',
    [{isRoundTrip: true, distanceKm: 120, distanceEstimated: false, pricePerKmVnd: 8333}],
  ],
  ['Sân bay TSN 15h rước Vũng Tàu liền 800k', [{originId: 'vung_tau', destId: 'tan_son_nhat', isImmediate: false}]],
  [
    'VT 7h rước liền, dìa SG 1 vé, hông nhận xe 7c',
    [{destId: 'tp_hcm', isImmediate: true, excludedVehicles: ['7seat']}],
  ],
  ['Sáng mai SG dìa 2 khách ghép 300k', [{passengerCount: 2}]],
  ['Đón ngõ 2c Cầu Giấy về NB', [{isRoundTrip: false, originId: 'cau_giay', destId: 'noi_bai'}]],
  [
    'HN ghé Phủ Lý đi Nam Định, 2 ghế sau 600k',
    [{originId: 'ha_noi', waypointIds: ['ha_nam'], destId: 'nam_dinh', hasWaypointStop: true, passengerCount: 2}],
  ],
  ['NB - HN ko ghé đâu, 1 ghế trước', [{hasWaypointStop: false, passengerCount: 1}]],
  [
    'ghép 300k, bao xe 1tr2 free tgct, lịch ck, khong om',
    [{priceVnd: 1_200_000, isFreeCommission: true, isFullExpressway: true, isBankTransfer: true}],
  ],
  ['2bhs HN - TB 150k csct 30p', [{isDocumentParcel: true, urgencyLabel: 'csct', urgencyMaxWaitMinutes: 30}]],
  ['tan binh -> vt 21h 4c 850 free loc', [{destId: 'vung_tau', priceVnd: 850_000, isFreeCommission: true}]],
  ['Ghép cho Quân 1 khách HN về TP Thái Bình 13h, 250k', [{allLocationIds: ['ha_noi', 'thai_binh']}]],
  [
    'Nam Định lên Hà Nội 5h sáng mai còn trống 2 ghế. 0900 000 117',
    [{isEmptyCarPost: true, noiseReason: 'EMPTY_CAR_POST', originId: 'nam_dinh', priceVnd: null}],
  ],
  ['15h xe 5c HN - HP trống', [{isEmptyCarPost: true}]],
  ['15h xe 7c từ HN về HP còn trống', [{isEmptyCarPost: true}]],
  ['15h xe 5c HN - HP trống 250k', [{noiseReason: null}]],
  ['HN - HP 2k 15h, xe 5c về trống nhé', [{noiseReason: null}]],
  ['HN - HP 250k, ae về rỗng thì lấy', [{noiseReason: null}]],
  ['Tuấn chốt nhé', [{noiseReason: 'ALREADY_CLOSED_WEAK'}]],
  ['HN - HP 800k, ai chốt ib', [{noiseReason: null}]],
  ['Cao tốc Pháp Vân mưa to, ae đi chậm thôi', [{noiseReason: 'TRAFFIC_OR_ALERT'}]],
  ['Cao tốc HN - HP cần xe 7 chỗ', [{noiseReason: null}]],
  ['Cầu Bính đang tắc, ae đi cầu Kiền', [{noiseReason: 'TRAFFIC_OR_ALERT'}]],
  ['HN - HP 750k, đi sớm kẻo tắc', [{noiseReason: null}]],
  ['HN - Quảng Ninh 7h, khách đi công tác', [{noiseReason: null}]],
  ['HN đi HP về HN trong ngày 1tr8', [{originId: 'ha_noi', destId: 'hai_phong', isRoundTrip: true}]],
  [
    'Hà Nội - Ninh Bình - Hà Nội, đón 7h30 Cầu Giấy 1tr8',
    [{originId: 'cau_giay', destId: 'ninh_binh', isRoundTrip: true}],
  ],
  ['Gia Lâm ghé Bắc Ninh về Hà Nội 500k', [{originId: 'gia_lam', destId: 'ha_noi', isRoundTrip: false}]],
  ['Đón Mỹ Đình, đón Bắc Ninh, trả Hà Nội 700k', [{originId: 'my_dinh', destId: 'ha_noi', isRoundTrip: false}]],
  ['Đón Mỹ Đình trả Hạ Long, Hà Nội 500k', [{originId: 'my_dinh', destId: 'ha_noi', isRoundTrip: false}]],
  ['Cầu Giấy đi Nội Bài - Hà Nội 200k', [{originId: 'cau_giay', isRoundTrip: false}]],
  ['2 cụ đi khám Thái Bình - Bạch Mai 5h 900k', [{allPricesVnd: [900_000]}]],
  ['HN - HP đi đường 5 cũ, 2 củ', [{allPricesVnd: [2_000_000]}]],
  ['HP - HN đi về trong ngày 1tr8', [{isRoundTrip: true}]],
  ['HN - HP 7h, về trong ngày 1tr8', [{isRoundTrip: true, isImmediate: false}]],
  ['HN - HP 1 khách 250k, ai về trong ngày lấy giúp em', [{isRoundTrip: false}]],
  ['SG đi Bến Cát 700', [{priceVnd: 700_000, commissionVnd: null}]],
  ['HP về HN trong ngày 800k', [{isRoundTrip: false, isImmediate: true}]],
  ['HN - HP đi 6h, về 17h 1tr5', [{isRoundTrip: true, departureMinute: at(6)}]],
  ['HN - Sapa T7 về CN 5tr', [{isRoundTrip: true}]],
  ['HN - Sapa 3 ngày 2 đêm 5tr', [{isRoundTrip: true}]],
  ['6h30 HN đi Tam Chúc, 4k, chiều về, 1tr1', [{isRoundTrip: true}]],
  ['HN - HP 7h 700k, chiều về tính sau', [{isRoundTrip: false}]],
  ['HN đi 7h về HP 300k', [{isRoundTrip: false}]],
  ['Đi cảng Đình Vũ từ HN 7h, chờ 2 tiếng rồi về HN', [{originId: 'ha_noi', destId: 'dinh_vu', isRoundTrip: true}]],
  ['HN - HP 6h sáng mai đi 5h chiều về 1tr5', [{isRoundTrip: true}]],
  ['Gửi bọc thuốc HN về HP 150k, có người nhận sẵn', [{isParcelOrDelivery: true, noiseReason: null}]],
  ['BV Bạch Mai 9h, khám xong rồi về Thái Bình', [{isRoundTrip: false}]],
  ['Gởi về HP 1 cái nệm 200k, đi liền', [{isParcelOrDelivery: true, isImmediate: true}]],
  ['Đi Liên Chiểu 250k', [{isImmediate: false}]],
];

// toMatchObject ignores fields that a row leaves out, but the number of offers has to agree. An
// empty `{}` therefore still demands that an offer is there.
test.each(POSTS)('%j is read', (message, offers) => expect(read(message)).toMatchObject(offers));

// Misreadings are gathered before the single assertion, so one failure shows each post concerned
// together with the names of its wrong facts.
test('of posts that are easily misread, only these facts are', () => {
  const posts: {text: string; offers?: Record<string, unknown>[]}[] = hardPosts.messages;
  const misread = posts.flatMap(({text, offers}) => {
    // Offers that are noise, taken or tell of no ride go first, because the expected offers are
    // matched by index with those that remain.
    const open = read(text).filter(offer => !offer.isNoiseOrTaken && tellsOfRide(offer, []));
    // A post without `offers` expects no ride. Something may still be open there, as long as it
    // has neither a start nor an end.
    const isRightCount = offers
      ? open.length === offers.length
      : open.every(({originId, destId}) => !originId && !destId);
    // If too few offers are open, open[i] is undefined and findMisread names every fact of that
    // offer.
    const facts = offers?.flatMap((offer, i) => findMisread(offer, open[i])) ?? [];
    // The order shows in MISREAD, whose values are compared as joined strings: "rides" first, then
    // the facts as the JSON lists them.
    const wrong = [...(isRightCount ? [] : ['rides']), ...facts];
    return wrong.length > 0 ? [[text, wrong.join(' ')]] : [];
  });
  // This works in both directions: an entry whose post is now read correctly fails the test just
  // as a new misreading does.
  expect(Object.fromEntries(misread)).toEqual(MISREAD);
});

/** A flag that is missing is false; of the cars that may come, the offer names one. */
const findMisread = (facts: Record<string, unknown>, found?: TripSegment) =>
  Object.entries(facts).flatMap(([name, fact]) => {
    // The parser leaves out some flags that are not set and gives null for facts it does not know.
    // Both become false here, as does a null among the expected facts.
    const read = new Map<string, unknown>(Object.entries(found ?? {})).get(name) ?? false;
    // With 5 and 7 seats accepted, a stated seatCount of 5 or of 7 is right; with no car named the
    // result is undefined and counts as misread. Other facts are compared by structure, so lists
    // are equal if their contents are.
    const isRight =
      name === 'seatCount'
        ? found?.acceptedSeatCounts?.some(count => count === fact)
        : isDeepStrictEqual(read, fact ?? false);
    return found && isRight ? [] : [name];
  });

/** What is still misread in each post; "rides" where it is their number. A mended fact is struck here. */
const MISREAD: Record<string, string> = {
  'HN - HP 700k đi ngay, khách đang kẹt ở Gia Lâm': 'originId',
};

// Only the speech transcript passes through its own normalizer first. From there both wordings
// take the same way through the splitter, and four terms of each offer are compared.
test('a voice note says what the typed offer says', () => {
  const terms = (message: string) =>
    read(message).map(({originId, destId, priceVnd, departureMinute}) => [originId, destId, priceVnd, departureMinute]);
  const spoken = normalizeVietnameseRideText('đón nội bài về cầu giấy bảy giờ ba mươi, giá ba trăm nghìn');
  // The fixed values are needed beside the comparison below, which would also hold if both
  // readings came out empty.
  expect(terms(spoken)).toEqual([['noi_bai', 'cau_giay', 300_000, at(7, 30)]]);
  expect(terms('Đón Nội Bài về Cầu Giấy 7h30 300k')).toEqual(terms(spoken));
});

test('what says nothing leaves everything open', () => {
  // These two fields echo the input and have to differ; the rest must be the same for both texts.
  const {rawSegment, normalizedText, ...nothing} = parseTripSegment('');
  // Plain objects inherit a property named "constructor", so a lookup that does not ask for own
  // keys would find something for this word.
  expect(parseTripSegment(' constructor\n')).toStrictEqual({
    ...nothing,
    rawSegment: ' constructor\n',
    normalizedText: 'constructor',
  });
  // String([]) is "", so empty lists pass beside null, false and empty strings. A 0 would fail,
  // since it claims a known number.
  expect(Object.values(nothing).every(value => value === null || value === false || String(value) === '')).toBe(true);
});

test('no message fails', () => {
  // Spreading goes by code point: the emoji stays whole and the lone surrogate is a sign of its
  // own. Long runs of one sign strain patterns that backtrack.
  const signs = [...'a1 .-+>=:/→é🙏\n\0\ud800'].map(sign => sign.repeat(3000));
  for (const message of [...messages.map(({text}) => text), ...signs]) expect(() => read(message)).not.toThrow();
});

// The chatter takes up about 95,000 characters and the only price stands behind it, so a price in
// the result would mean that reading went past the limit. `every` also holds if no ride is
// returned.
test('of a text without end only so much is read as a post may have', () => {
  const chatter = 'Hà Đông đi Mỹ Đình '.repeat(5000);
  expect(readRides(`${chatter}\n9h Nội Bài - Cầu Giấy 350k`).every(({priceVnd}) => priceVnd === null)).toBe(true);
});

// Mathematical bold and fullwidth letters have code points of their own, so names and amounts
// match only once they are folded into plain ones.
test.each(['𝐍ộ𝐢 𝐁à𝐢 về 𝐂ầ𝐮 𝐆𝐢ấ𝐲 𝟑𝟓𝟎𝐤', 'ＮＯＩ ＢＡＩ về Cầu Giấy 350k'])(
  'letters in another dress are letters: %s',
  post => {
    expect(readRides(post)).toMatchObject([{originId: 'noi_bai', destId: 'cau_giay', priceVnd: 350_000}]);
  },
);
