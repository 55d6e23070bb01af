/*
 * Pins down what processIncomingTripMessage says about ride posts: which offers fit a filter, with
 * what score and reasons, and which are refused, with which code and line for the driver. The
 * tables start from one message and one filter, change only what a case is about, and go through
 * judge, which expects no more than one verdict. The tests of ranking, replies and broken filters
 * call the function directly. Two tests run over the stored group messages, so their outcome
 * depends on that data as well.
 */
import {expect, test} from 'vitest';
import {messages} from '../../../peers/messenger/group-messages.json';
import type {RideSourceMessage} from '../ride-source';
import {buildVisualRouteFilter} from './build-visual-route-filter';
import {type FilterEvaluationContext, processIncomingTripMessage} from './evaluate-message';
import type {RouteFilter} from './route-filter';
import {SAMPLE_TEST_MESSAGES} from './sample-messages';

/**
 * Cases further down lean on these fields: sender 7 is the one blocked, group 100 is absent from
 * the list ['200'], and the group name has to match "xe noi bai". A change here alters what those
 * cases prove.
 */
const message: RideSourceMessage = {
  id: 'm1',
  dedupeKey: 'm1|key',
  sourceKind: 'zalo-web',
  groupId: '100',
  groupName: 'Xe Nội Bài',
  senderId: '7',
  senderName: 'Anh Ba',
  text: 'Nội Bài về Cầu Giấy 250k lúc 8h30',
  receivedAtMs: 0,
  sentAtMs: 0,
};
/**
 * Tests copy this with a spread and leave the object itself alone, because readFilter remembers
 * what it derives by the filter object, so a field changed in place could go unseen.
 */
const filter = buildVisualRouteFilter({id: 'nb_hn', originId: 'noi_bai', destId: 'ha_noi'});
/**
 * The empty id lists override those of the filter this is spread over, so that the typed terms
 * alone decide about the route.
 */
const byNames = {originIds: [], destIds: [], originTerms: ['Nội Bài'], destTerms: ['Cầu Giấy']};
/** No names of places, only words of the posts. */
const byWords = {...byNames, originTerms: ['Ga T1'], destTerms: ['Ngã tư Canh']};
/**
 * Local time on 3 March 2025, as months count from 0. An hour beyond 23 runs on into later days.
 */
const at = (hour: number, minute: number) => new Date(2025, 2, 3, hour, minute).getTime();

/** Gives the verdict on the only offer of a text. */
function judge(text: string, changes: Partial<RouteFilter> = {}, context: FilterEvaluationContext = {}) {
  const changed = {...filter, ...changes};
  // The clock stands at noon unless a case brings its own nowMs, which wins because the context is
  // spread last.
  const {matches, rejections} = processIncomingTripMessage({...message, text}, [changed], {
    nowMs: at(12, 0),
    ...context,
  });
  // One offer and one filter give one verdict, whichever list it lands in. A text without any
  // offer leaves it undefined, and the comparisons of the callers then fail.
  const [verdict, ...others] = [...matches, ...rejections];
  // Catches a text that is read as several offers, whose further verdicts would otherwise go
  // unnoticed.
  expect(others).toEqual([]);
  return verdict;
}

test('the sample messages show the driver what a filter does', () => {
  const verdicts = SAMPLE_TEST_MESSAGES.map(({text}) => {
    const {matches, rejections} = processIncomingTripMessage({...message, text}, [filter]);
    // Refusals are put first, so the third sample reads in the order of its offers: number 0 leads
    // elsewhere, number 1 fits. A match carries the reason NONE.
    return [...rejections, ...matches].map(({segmentIndex, rejectReason}) => `${segmentIndex} ${rejectReason}`);
  });
  expect(verdicts).toEqual([
    ['0 NONE'],
    ['0 REVERSE_ROUTE_VETO'],
    ['0 ROUTE_MISMATCH', '1 NONE'],
    ['0 NOISE_OR_TAKEN'],
  ]);
});

/**
 * For the shared filter from Nội Bài to Hà Nội these are a ride that fits, one the opposite way,
 * and one that touches neither end.
 */
const [THERE, BACK, ELSEWHERE] = [message.text, 'Cầu Giấy đi Nội Bài 250k', 'Bắc Ninh đi Thái Nguyên 400k'];
/**
 * The same pair of directions for byWords, so that matching and the reverse veto are also tried
 * where only the wording can be compared.
 */
const [THITHER, HITHER] = ['Ga T1 về ngã tư Canh 250k lúc 8h30', 'Ngã tư Canh đi ga T1 250k'];
/**
 * States no clock time, so the time of departure follows from nowMs, and the cases that use it
 * with time windows or booked slots set that clock themselves.
 */
const NOW = 'Nội Bài về Cầu Giấy 250k đi ngay';
const SEVEN_SEATS = `${THERE}, xe 7 chỗ`;
const PARCEL = 'Gửi đồ Nội Bài về Cầu Giấy 100k';
const UNPRICED = 'Nội Bài về Cầu Giấy lúc 8h30';
/**
 * Minutes since midnight: 540 is 09:00 and 600 is 10:00. The usual pick-up at 08:30 is minute 510
 * and so lies outside.
 */
const from9To10 = [{startMinute: 540, endMinute: 600}];
/**
 * From 08:00 to 09:00, which covers the usual pick-up at 08:30.
 */
const booked = [{startMinute: 480, endMinute: 540}];
/**
 * Hour 168 is midnight seven days later, 10 March. At the test's noon on 3 March the slot has not
 * expired, so it must still block the ride.
 */
const bookedForLong = booked.map(slot => ({...slot, expiresAtMs: at(7 * 24, 0)}));

// Each row gives the code, the exact line for the driver, the text, then the changes to the filter
// and to the context. With a reject keyword in both the filter and the context, the one from the
// context is reported. The price per kilometre is 250.000đ over a guessed 26 km, hence 9.615đ. The
// ride that leaves at once is refused at 08:29, because half an hour later it is 08:59, one minute
// before the window opens.
test.each<[code: string, line: string, string, Partial<RouteFilter>?, FilterEvaluationContext?]>([
  ['NOISE_OR_TAKEN', 'Loại tin rác/đã nhận (khách đã huỷ)', `${THERE}, khách huỷ`],
  ['BLOCKED_SENDER', 'Người gửi Anh Ba đang bị chặn', THERE, {}, {globalBlockedSenderNames: ['anh ba']}],
  ['BLOCKED_SENDER', 'Người gửi Anh Ba đang bị chặn', THERE, {blockedSenderIds: ['7']}],
  ['GROUP_DISABLED', 'Nhóm Xe Nội Bài không nằm trong danh sách bộ lọc', THERE, {enabledGroupIds: ['200']}],
  [
    'REJECT_KEYWORD',
    'Khớp từ khóa loại trừ: "Cầu Giấy"',
    THERE,
    {rejectKeywords: ['nội bài']},
    {globalRejectKeywords: ['Cầu Giấy']},
  ],
  ['ROUTE_MISMATCH', 'Không khớp tuyến Sân bay Nội Bài → Hà Nội (tin nhắn: Bắc Ninh → Thái Nguyên)', ELSEWHERE],
  ['ROUTE_MISMATCH', 'Không khớp tuyến Nội Bài → Cầu Giấy (tin nhắn: Bắc Ninh → Thái Nguyên)', ELSEWHERE, byNames],
  ['ROUTE_MISMATCH', 'Không khớp tuyến Ga T1 → Ngã tư Canh', 'Ga T1 về HP 700k', byWords],
  ['ROUTE_MISMATCH', 'Không khớp tuyến deleted → Hà Nội', THERE, {originIds: [], originClusterIds: ['deleted']}],
  [
    'ROUTE_MISMATCH',
    'Không khớp tuyến Sân bay Nội Bài → Hà Nội (tin nhắn: Cầu Giấy → Sân bay Nội Bài)',
    BACK,
    {antiReverseEnabled: false},
  ],
  [
    'REVERSE_ROUTE_VETO',
    'Ngược chiều hoàn toàn: cuốc Cầu Giấy → Sân bay Nội Bài ngược với tuyến Sân bay Nội Bài → Hà Nội',
    BACK,
  ],
  [
    'REVERSE_ROUTE_VETO',
    'Ngược chiều: điểm trả (Sân bay Nội Bài) trùng điểm đón của bộ lọc (Sân bay Nội Bài)',
    BACK,
    {destIds: []},
  ],
  ['REVERSE_ROUTE_VETO', 'Ngược chiều: điểm đón (Cầu Giấy) trùng điểm trả của bộ lọc (Hà Nội)', BACK, {originIds: []}],
  [
    'REVERSE_ROUTE_VETO',
    'Ngược chiều hoàn toàn: cuốc Cầu Giấy → Sân bay Nội Bài ngược với tuyến Nội Bài → Cầu Giấy',
    BACK,
    byNames,
  ],
  ['REVERSE_ROUTE_VETO', 'Ngược chiều hoàn toàn: tin nhắn ngược với tuyến Ga T1 → Ngã tư Canh', HITHER, byWords],
  [
    'REVERSE_ROUTE_VETO',
    'Ngược chiều: điểm trả trùng điểm đón của bộ lọc (Ga T1)',
    HITHER,
    {...byWords, destTerms: []},
  ],
  [
    'REVERSE_ROUTE_VETO',
    'Ngược chiều: điểm đón trùng điểm đến của bộ lọc (Ngã tư Canh)',
    HITHER,
    {...byWords, originTerms: []},
  ],
  [
    'WILDCARD_MISMATCH',
    'Không khớp mẫu từ khoá "Cầu Giấy*Nội Bài"',
    THERE,
    {mode: 'advanced', wildcardPattern: 'Cầu Giấy*Nội Bài'},
  ],
  ['WILDCARD_MISMATCH', 'Không khớp mẫu từ khoá ""', THERE, {mode: 'advanced'}],
  [
    'WILDCARD_MISMATCH',
    'Không khớp mẫu từ khoá "xe 7 chỗ"',
    THERE,
    {...byNames, mode: 'advanced', wildcardPattern: 'xe 7 chỗ'},
  ],
  ['WAYPOINT_NOT_ALLOWED', 'Bộ lọc không nhận cuốc ghé dọc đường', `${THERE}, ghé Đông Anh`, {allowWaypoints: false}],
  ['TRIP_KIND_MISMATCH', 'Bộ lọc chỉ nhận cuốc bao xe', `${THERE}, ghép 1 khách`, {tripKindFilter: 'charter_only'}],
  ['TRIP_KIND_MISMATCH', 'Bộ lọc chỉ nhận cuốc ghép', THERE, {tripKindFilter: 'shared_only'}],
  ['TRIP_KIND_MISMATCH', 'Bộ lọc chỉ nhận cuốc gửi đồ', THERE, {tripKindFilter: 'parcel_only'}],
  ['TRIP_KIND_MISMATCH', 'Bộ lọc chỉ nhận cuốc khứ hồi', THERE, {tripKindFilter: 'round_trip_only'}],
  ['NOT_FREE_COMMISSION', 'Bộ lọc chỉ nhận cuốc miễn phế', THERE, {freeCommissionOnly: true}],
  ['PARCEL_EXCLUDED', 'Đang tắt nhận cuốc gửi đồ', PARCEL, {}, {excludeParcels: true}],
  [
    'TRUCK_OR_PICKUP',
    'Cuốc cần xe tải hoặc bán tải',
    'Cần xe bán tải Nội Bài về Cầu Giấy 600k',
    {},
    {maxVehicleSeats: 5},
  ],
  ['VEHICLE_EXCLUDED', 'Cuốc không nhận xe 7 chỗ', `${THERE}, không nhận xe 7 chỗ`, {}, {maxVehicleSeats: 7}],
  ['VEHICLE_EXCLUDED', 'Cuốc không nhận xe VF e34', `${THERE}, ko vfe34`, {}, {driverCarModel: 'vfe34'}],
  ['VEHICLE_EXCLUDED', 'Cuốc không nhận xe điện', `${THERE}, không nhận xe điện`, {}, {driverFuelType: 'ev'}],
  ['VEHICLE_EXCLUDED', 'Cuốc chỉ nhận xe điện', `${THERE}, cần xe điện`, {}, {driverFuelType: 'gas'}],
  [
    'VEHICLE_SEAT_MISMATCH',
    'Cuốc yêu cầu xe 7 chỗ không khớp cấu hình xe (4/5)',
    SEVEN_SEATS,
    {allowedVehicleSeats: [4, 5]},
  ],
  [
    'VEHICLE_SEAT_MISMATCH',
    'Cuốc yêu cầu xe 7 chỗ không khớp loại xe tài xế (4/5)',
    SEVEN_SEATS,
    {},
    {allowedVehicleSeats: [4, 5]},
  ],
  ['VEHICLE_SEAT_MISMATCH', 'Cuốc yêu cầu xe 7 chỗ vượt quá sức chứa tối đa 5 chỗ', SEVEN_SEATS, {maxVehicleSeats: 5}],
  [
    'VEHICLE_SEAT_MISMATCH',
    'Cuốc yêu cầu xe 7 chỗ vượt quá loại xe 5 chỗ của tài xế',
    SEVEN_SEATS,
    {},
    {maxVehicleSeats: 5},
  ],
  ['PRICE_MISSING', 'Cuốc chưa ghi giá', UNPRICED, {allowUnpriced: false}],
  ['PRICE_BELOW_MIN', 'Giá 250.000đ thấp hơn giá sàn 300.000đ', THERE, {minPriceVnd: 300_000}],
  ['PRICE_ABOVE_MAX', 'Giá 250.000đ cao hơn trần 200.000đ', THERE, {maxPriceVnd: 200_000}],
  ['PRICE_PER_KM_LOW', 'Đơn giá 9.615đ/km thấp hơn ngưỡng 20.000đ/km', THERE, {minPricePerKmVnd: 20_000}],
  ['OUTSIDE_TIME_WINDOW', 'Giờ đón (08:30) nằm ngoài khung giờ rảnh', THERE, {timeWindows: from9To10}],
  [
    'OUTSIDE_TIME_WINDOW',
    'Giờ đón (07:00–08:30) nằm ngoài khung giờ rảnh',
    'Nội Bài về Cầu Giấy 250k từ 7h đến 8h30',
    {timeWindows: from9To10},
  ],
  ['OUTSIDE_TIME_WINDOW', 'Cuốc đi ngay nằm ngoài khung giờ rảnh', NOW, {timeWindows: from9To10}, {nowMs: at(8, 29)}],
  ['SCHEDULE_CONFLICT', 'Giờ đón (08:30) trùng lịch đã nhận', THERE, {}, {bookedSlots: booked}],
  ['SCHEDULE_CONFLICT', 'Giờ đón (08:30) trùng lịch đã nhận', THERE, {}, {bookedSlots: bookedForLong}],
  ['SCHEDULE_CONFLICT', 'Cuốc đi ngay trùng lịch đã nhận', NOW, {}, {nowMs: at(8, 30), bookedSlots: booked}],
])('%s "%s" of "%s" by %j, %j', (rejectReason, line, text, changes, context) => {
  // The list of reasons is compared in its full length, so a refusal gives one line and no second
  // cause. It also has no score and no reply that could be sent.
  expect(judge(text, changes, context)).toMatchObject({rejectReason, reasons: [line], score: 0, replyText: ''});
});

// After the score come all the expected reasons. The same offer earns 65 when the filter names
// both ends, 60 when it names one, and 55 when it names none. Running the route backwards with the
// veto switched off costs 10: 55 in place of 65.
test.each<[string, Partial<RouteFilter>, FilterEvaluationContext, number, ...string[]]>([
  [THERE, {}, {}, 65, 'Khớp tuyến Sân bay Nội Bài → Cầu Giấy'],
  [THERE, {originIds: [], destIds: []}, {}, 55, 'Bộ lọc nhận mọi tuyến'],
  [THERE, byNames, {}, 65, 'Khớp tuyến Sân bay Nội Bài → Cầu Giấy'],
  [THERE, {...byNames, destTerms: []}, {}, 60, 'Khớp điểm đón Sân bay Nội Bài'],
  [BACK, {...byNames, antiReverseEnabled: false}, {}, 55, 'Khớp tuyến Sân bay Nội Bài → Cầu Giấy, chạy ngược chiều'],
  [THITHER, byWords, {}, 65, 'Khớp tuyến Ga T1 → Ngã tư Canh'],
  ['Tối ga T1 về ngã tư Canh 250k lúc 8h30', {...byWords, destTerms: []}, {}, 60, 'Khớp điểm đón Ga T1'],
  [
    'oceanpark - nb 250k lúc 8h30',
    {...byNames, originTerms: ['Ocean Park'], destTerms: ['Nội Bài']},
    {},
    65,
    'Khớp tuyến Ocean Park → Sân bay Nội Bài',
  ],
  [THITHER, {...byWords, originTerms: []}, {}, 60, 'Khớp điểm đến Ngã tư Canh'],
  [HITHER, {...byWords, antiReverseEnabled: false}, {}, 55, 'Khớp tuyến Ga T1 → Ngã tư Canh, chạy ngược chiều'],
  [`${BACK} khứ hồi`, {}, {}, 45, 'Khớp tuyến, cuốc khứ hồi'],
  ['Nội Bài đi Bắc Ninh, trả thêm Cầu Giấy 500k', {}, {}, 45, 'Khớp tuyến, có đi qua Cầu Giấy'],
  [
    'Hà Nội - Phủ Lý - Nam Định 700k',
    {...byNames, originTerms: ['HN'], destTerms: ['Phủ Lý']},
    {},
    55,
    'Khớp tuyến, có đi qua Phủ Lý',
  ],
  [THERE, {mode: 'advanced', wildcardPattern: 'nội bài*'}, {}, 60, 'Khớp mẫu nâng cao "nội bài*"'],
])('"%s" fits %j, %j', (text, changes, context, score, ...reasons) => {
  // Reasons are compared as a whole list, so an additional line fails the case just as a missing
  // one does.
  expect(judge(text, changes, context)).toMatchObject({matched: true, score, reasons});
});

// Counterparts to the refusals above, each close to a limit that must not apply. At 20.000đ/km a
// ride of 26 km would have to bring 520.000đ, far above the 200.000đ this driver accepts, so the
// guessed distance must not count against the offer. Leaving at 08:30 with half an hour to spare
// just reaches 09:00.
test.each<[string, Partial<RouteFilter>, FilterEvaluationContext]>([
  // Parcels for a filter that wants them, though the driver takes none otherwise
  [PARCEL, {tripKindFilter: 'parcel_only'}, {excludeParcels: true}],
  // Without a price no floor is missed
  [UNPRICED, {minPriceVnd: 300_000}, {}],
  // The guessed 26 km must be wrong when 200.000đ is a fair price for the driver
  [THERE, {minPriceVnd: 200_000, minPricePerKmVnd: 20_000}, {}],
  // Leaves within half an hour; may leave in the window, though its first and last minute lie outside
  [NOW, {timeWindows: from9To10}, {nowMs: at(8, 30)}],
  ['Nội Bài về Cầu Giấy 250k từ 8h30 đến 11h', {timeWindows: from9To10}, {}],
])('"%s" also fits %j, %j', (text, changes, context) => {
  expect(judge(text, changes, context)?.rejectReason).toBe('NONE');
});

// Runs the stored messages past filters that mean the same place by its id, by an area, or by a
// typed name, and demands equal numbers of matches for each end.
test('a place finds the same rides however the driver names it, also in an area', () => {
  // Each area has the name of its place as its only term, so picking the area should mean the same
  // as picking the place.
  const locationClusters = PLACES.map(([id, name]) => ({id, name, terms: [name]}));
  // Two groups for each place, one per end, and in each group one setting for every way to name
  // it. Hà Nội has an id, an area and two names, which makes four filters for the origin and four
  // for the destination.
  const ends = PLACES.flatMap(([id, ...names]) =>
    ['origin', 'dest'].map(end => [
      {[`${end}Id`]: id},
      {[`${end}ClusterIds`]: [id]},
      ...names.map(name => ({[`${end}Terms`]: [name]})),
    ]),
  );
  // The setting itself, written as JSON, serves as the id, so matches can be traced back to the
  // way of naming that found them.
  const filters = ends.flat().map(end => buildVisualRouteFilter({id: JSON.stringify(end), ...end}));
  const found = messages.flatMap(
    ({text}) => processIncomingTripMessage({...message, text}, filters, {locationClusters}).matches,
  );
  for (const ways of ends) {
    const counts = ways.map(end => found.filter(({filterId}) => filterId === JSON.stringify(end)).length);
    // Without this, ways of naming that all find nothing would count as equal.
    expect(counts[0], JSON.stringify(ways)).toBeGreaterThan(0);
    expect(counts, JSON.stringify(ways)).toEqual(ways.map(() => counts[0]));
  }
});

/**
 * May stand below the test that uses it, because test callbacks run after the whole module has
 * been evaluated. The tables of test.each are built while the module loads, so what they use has
 * to be declared above them.
 */
const PLACES: [id: string, name: string, ...others: string[]][] = [
  ['ha_noi', 'Hà Nội', 'HN'],
  ['noi_bai', 'Nội Bài', 'SBNB', 'Sân bay Nội Bài'],
  ['hai_phong', 'Hải Phòng', 'TP. Hải Phòng'],
  ['tp_hcm', 'Sài Gòn', 'TP.HCM'],
];

test('people who only talk offer no ride, and every offer is one', () => {
  // Without ends it refuses no route, so whether a post matches depends on its being read as an
  // offer.
  const any = buildVisualRouteFilter({id: 'any'});
  const isOffer = (kind: string) => ['offer', 'several-offers', 'parcel'].includes(kind);
  const taken = messages.filter(({text}) => processIncomingTripMessage({...message, text}, [any]).matches.length > 0);
  // No labelled offer may be missed, whereas a few posts of mere talk are tolerated below. The
  // lookup works by identity, as taken holds the very objects of messages.
  expect(messages.filter(post => isOffer(post.kind) && !taken.includes(post))).toEqual([]);
  const talk = taken.filter(({kind}) => !isOffer(kind)).map(({text}) => text);
  expect(talk.length, talk.join('\n')).toBeLessThanOrEqual(8); // Of 164.
});

// The filters leave at least one end open, so that the route does not decide. Many rows come in
// pairs that differ by little: "14h Nội Bài - Hà Đông" after "Ok em" is talk, but with 250k it is
// a ride. The two lists at the end set drivers who look for passengers against people who have
// passengers to hand over, in much the same words.
test.each<[string, Partial<RouteFilter>, boolean]>([
  ['Chị ơi em đang ở Nội Bài, khách ở sảnh nào', {destIds: []}, false],
  ['Em đang ở ga T1 rồi', {...byWords, destTerms: []}, false],
  ['Khách ở ga T1, 300k', {...byWords, destTerms: []}, true],
  ['Xóm Đình về chợ Bến 120k', {originIds: [], destIds: []}, true],
  ['Nội Bài - Xóm Đình', {destIds: []}, true],
  ['Đón KĐT Mới, trả chợ Bến, 4h45, 240k', {originIds: [], destIds: []}, true],
  ['Nội Bài về Xóm Đình 250k khách đang đợi ở cổng ra', {destIds: []}, true],
  ['Cần xe đi Hà Nội', {originIds: []}, true],
  ['Em có khách ở Nội Bài ae', {destIds: []}, true],
  ['Nội Bài có khách không ae', {destIds: []}, false],
  ['Em đến Nội Bài lúc 14h', {originIds: [], destIds: []}, false],
  ['@Lan 14h Nội Bài nhé', {destIds: []}, false],
  ['Ok em 14h Nội Bài - Hà Đông', {destIds: []}, false],
  ['Em 14h Nội Bài - Hà Đông 250k', {destIds: []}, true],
  ['Đón Nội Bài 14h', {destIds: []}, true],
  ['@Mọi người Nội Bài về Cầu Giấy 280k', {originIds: [], destIds: []}, true],
  ['Hà Nội đi Hải Phòng 450k xe đẹp không mùi không hút thuốc ae nhận luôn', {originIds: [], destIds: []}, true],
  ['Đội Cấn khách đi Nội Bài 5h 250k', {originIds: ['ba_dinh'], destIds: []}, true],
  ['Tối Nội Bài về Hà Nội', {destIds: []}, true],
  ['ai đi ib', {originIds: [], destIds: []}, false],
  ['14h Nội Bài đóng cửa vì bão các bác nhé', {destIds: []}, false],
  ['14h ai đón khách Nội Bài giúp em với các bác', {destIds: []}, true],
  ['Từ Nội Bài về Hà Nội giờ bao nhiêu nhỉ', {destIds: []}, false],
  ['Khách từ Nội Bài về Hà Nội đang đợi ở cột 5', {destIds: []}, true],
  ['Em cần gửi đồ từ sảnh A Nội Bài hôm nay', {destIds: []}, true],
  ...[
    'Làm ăn kiểu gì mà 200k từ Nội Bài về Hà Đông, phá giá hết cả anh em',
    'Khách để quên ví trên xe từ Nội Bài về Hoàn Kiếm lúc 9h',
    '14h em từ Thái Bình lên Hà Nội, xe còn 3 ghế, nhận khách',
    'Em 4 chỗ đang ở Phố Nối, chiều về Hà Nội, bác nào có khách cho em xin',
    'Em về Thanh Hoá tối nay 20h xe 5 chỗ, nhận ghép khách 250k',
  ].map((post): [string, Partial<RouteFilter>, boolean] => [post, {originIds: [], destIds: []}, false]),
  ...[
    'Bác nào đang ở Phố Nối về Hà Nội nhận giúp em 1 khách, 150k',
    'xe nào còn 2 ghế từ Thái Bình lên HN sáng mai thì đón giúp 2 khách',
    'Khách gọi đi Hạ Long, xe nào trống lịch 8h mai thì lấy, 1tr3',
    'Em dư 2 khách 8h Hải Dương - Hà Nội 150k/người, bác nào còn ghế nhận với',
  ].map((post): [string, Partial<RouteFilter>, boolean] => [post, {originIds: [], destIds: []}, true]),
])('"%s" for %j: a ride %s', (text, changes, isRide) => {
  // Talk has to be refused for being talk. Another code, or no verdict at all, fails the case.
  expect(judge(text, changes)?.rejectReason).toBe(isRide ? 'NONE' : 'NOISE_OR_TAKEN');
});

test('a refusal tells what was found out about the route by then', () => {
  expect(judge(BACK)?.veto).toMatchObject({vetoed: true, reason: 'REVERSE_EXACT'});
  expect(judge(HITHER, byWords)?.veto).toMatchObject({vetoed: true, reason: 'REVERSE_EXACT'});
  // The price is judged after the route, so this refusal already carries the finding that the
  // direction was right.
  expect(judge(THERE, {minPriceVnd: 300_000})?.veto.detail).toBe('Matches forward route direction');
  // A reject keyword ends the judging before the route is looked at, which leaves the veto empty.
  expect(judge(THERE, {rejectKeywords: ['250k']})?.veto).toEqual({vetoed: false, reason: 'NONE', detail: ''});
});

test('all that speaks for an offer counts, up to 100', () => {
  const mention = {...message, text: `${THERE} free`, isMention: true};
  // Minute 510 is 08:30, the time of the pick-up. A window that starts and ends there still
  // contains it, so both bounds are inclusive for an exact time.
  const free = {...filter, minPriceVnd: 200_000, timeWindows: [{startMinute: 510, endMinute: 510}]};
  // The preferred group is given in lower case without accents and still has to match "Xe Nội
  // Bài".
  const {bestMatch} = processIncomingTripMessage(mention, [free], {preferredGroupIds: ['xe noi bai']});
  // The reasons also fix their order. The price floor, though met, adds no line.
  expect(bestMatch).toMatchObject({
    score: 100,
    reasons: [
      'Khớp tuyến Sân bay Nội Bài → Cầu Giấy',
      'Giờ đón (08:30) nằm trong khung giờ rảnh',
      'Tin nhắc đến bạn',
      'Tin từ nhóm ưu tiên',
      'Cuốc miễn phế',
    ],
  });
});

test('the best match comes first, and is answered when it may be', () => {
  // Two offers in one message. The second has a time and a higher price, and all three filters
  // rank it above the first.
  const offers = {
    ...message,
    text: '1. Nội Bài về Cầu Giấy 350k\n2. Nội Bài về Hoàng Mai 400k lúc 10h15',
    quoteMsgId: 'q1',
  };
  const asked = {...filter, id: 'asked', replyTemplate: 'ok'};
  const auto = {...filter, id: 'auto', autoAccept: true, replyTemplate: 'Nhận {diem_don} → {diem_den} {gia}'};
  // Has no ends, so it fits both offers but scores lower on them than auto, from which it is
  // copied.
  const low = {...auto, id: 'low', originIds: [], destIds: []};
  const {matches, replyCommand} = processIncomingTripMessage(offers, [asked, low, auto]);
  // Sorted by score, then automatic acceptance, then position in the message. The filters are
  // passed in another order, so that this order cannot come from them. Since asked and auto differ
  // only in acceptance and reply, "low 1" between their verdicts on offer 0 means a tie, in which
  // the automatic ones go first.
  expect(matches.map(({filterId, segmentIndex}) => `${filterId} ${segmentIndex}`)).toEqual([
    'auto 1',
    'asked 1',
    'auto 0',
    'low 1',
    'asked 0',
    'low 0',
  ]);
  // Built from the best match alone, with the placeholders filled from the second offer. The ids
  // come from the message, so the reply quotes the right post.
  expect(replyCommand).toEqual({
    messageId: 'm1',
    dedupeKey: 'm1|key',
    groupId: '100',
    replyText: 'Nhận Sân bay Nội Bài → Hoàng Mai / Giáp Bát 400k',
    quoteMsgId: 'q1',
  });
  // The offers still match, but this filter does not accept on its own, so nothing may be sent.
  expect(processIncomingTripMessage(offers, [asked]).replyCommand).toBeNull();
});

test('a filter out of a broken backup is judged like any other', () => {
  // Read loosely, several of these values would refuse the message: the keyword occurs in its
  // text, 7 is its sender, and 200 is not its group. The cast is needed because the type forbids
  // such values.
  const broken = {
    id: 'broken',
    name: 'Hỏng',
    mode: 'visual',
    originIds: 'noi_bai',
    destTerms: {},
    destClusterIds: 3,
    rejectKeywords: 'cau giay',
    blockedSenderIds: '7',
    enabledGroupIds: '200',
    timeWindows: [null],
    allowedVehicleSeats: 4,
    minPriceVnd: null,
    maxPriceVnd: null,
    minPricePerKmVnd: 'cao',
    wildcardPattern: 5,
    replyTemplate: null,
    autoAccept: 'no',
    priorityBoost: '9',
  } as unknown as RouteFilter;
  // In advanced mode the pattern decides, and one that is not text must not let the offer through.
  const patterned = {...broken, id: 'patterned', mode: 'advanced'} as const;
  const {matches, rejections} = processIncomingTripMessage(message, [broken, patterned, filter]);
  // The broken filter scores 55, like one without ends, so its malformed places and its boost
  // count for nothing. The text "no" is truthy in JavaScript, yet it must not switch on automatic
  // acceptance.
  expect(matches.map(({filterId, score, autoAccept}) => [filterId, score, autoAccept])).toEqual([
    ['nb_hn', 65, false],
    ['broken', 55, false],
  ]);
  expect(rejections.map(({rejectReason}) => rejectReason)).toEqual(['WILDCARD_MISMATCH']);
});

test('a message without text gives nothing', () => {
  const {segments, matches, rejections, bestMatch} = processIncomingTripMessage({...message, text: ' \n'}, [filter]);
  // Without offers there is nothing to refuse either, and the best match is null, not undefined.
  expect([segments, matches, rejections, bestMatch]).toEqual([[], [], [], null]);
});
