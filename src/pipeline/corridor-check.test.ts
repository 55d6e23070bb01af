import {expect, test, vi} from 'vitest';
import {buildRouteCorridor} from '../core/geo/build-route-corridor';
import {normalizeDriverProfile} from '../store/driver-settings';
import {airportFilter, RIDE_BESIDE_ROAD, roadToHaiPhong, startPipeline} from './fixture';
import type {RidePipelineHooks} from './pipeline-hooks';

const onRoad: Partial<RidePipelineHooks> = {getLiveCorridor: () => roadToHaiPhong};
const at8 = new Date(2026, 0, 5, 8).getTime();
const toHaiPhong = {...airportFilter, id: 'hp', originIds: [], destIds: ['hai_phong']};

test('without a fitting filter the first ride along the road is taken', async () => {
  const {handle, audits, replies} = startPipeline(onRoad);
  const card = await handle('1. Hà Nội đi Lào Cai 900k\n2. Hải Phòng về Hà Nội 600k\n3. HN - HP 600k\n4. HN - HP 700k');
  expect(card).toMatchObject({
    match: {
      filterId: 'live_corridor',
      filterName: 'Tuyến đang chạy: Hà Nội → Hải Phòng',
      segmentIndex: 2,
      score: 95,
      reasons: ['Phía trước 0 km (~1p) · Đón Hà Nội → Hải Phòng'],
      matchedFreeTextOrigin: 'Hà Nội',
      matchedFreeTextDest: 'Hải Phòng',
    },
    corridorMatch: {status: 'MATCHED'},
  });
  expect(card).not.toHaveProperty('alternateMatches');
  expect(replies).toMatchObject([{replyText: 'ok'}]);
  expect(audits[0]?.filterVerdicts.map(({passed}) => passed)).toEqual([false]);
});

test.each([true, false])('a list with the ride home has one along the road, too (for a filter: %s)', async isWanted => {
  const home = {...airportFilter, id: 'home', originIds: ['hai_phong'], destIds: ['ha_noi']};
  const anywhere = {...toHaiPhong, originIds: ['hai_duong']};
  const getLiveCorridor = () => ({...roadToHaiPhong, vehicle: {lat: 20.95, lng: 106.28}}); // Close to Hải Dương.
  const {handle, replies} = startPipeline({getLiveCorridor, getFilters: () => (isWanted ? [home, anywhere] : [home])});
  const list = '15h Hải Phòng - Hà Nội 600k\nHải Dương - Hải Phòng 200k';
  expect(await handle(list)).toMatchObject({match: {filterId: isWanted ? 'hp' : 'live_corridor', segmentIndex: 1}});
  expect(replies).toHaveLength(1);
  expect(await handle('Hải Phòng - Hà Nội 650k')).toBeNull();
});

test.each([
  ['HN - HP 2 khách 600k', null],
  ['HN - HP 2 khách 600k đón Hải Dương', 'Hải Dương'],
  ['HN - HP 2 khách 600k đón Như Quỳnh trả Lê Chân', 'Như Quỳnh'],
  ['Như Quỳnh - HP 2 khách 600k', 'Như Quỳnh'],
])(
  'a customer stands where the offer says, and not in the middle of the town that it names first: %s',
  async (ride, name) => {
    const getLiveCorridor = () => ({...roadToHaiPhong, vehicle: {lat: 21.01, lng: 105.93}}); // At the edge of Hà Nội.
    const card = await startPipeline({getLiveCorridor, getFilters: () => [toHaiPhong]}).handle(ride);
    expect(card?.corridorMatch?.pickupPlace?.name ?? null).toBe(name);
  },
);

const [saigon, vungTau] = [
  {lat: 10.777, lng: 106.701},
  {lat: 10.346, lng: 107.084},
];
const toVungTau = {
  ...roadToHaiPhong,
  corridor: buildRouteCorridor({
    ...{originName: 'Sài Gòn', destName: 'Vũng Tàu', origin: saigon, dest: vungTau},
    polyline: [saigon, {lat: 10.8, lng: 106.76}, vungTau],
  }),
};

test.each([
  ['Em đang ở Long Biên rồi chị', '2 khách Long Biên đi ngay', roadToHaiPhong],
  ['Phà Cát Lái giờ này chờ lâu không mọi người', '2 khách Cát Lái đi ngay', toVungTau], // It lies in Quận 2.
])('who only names a place on the road offers no ride: %s', async (talk, ride, road) => {
  const {handle} = startPipeline({getLiveCorridor: () => road, getFilters: () => []});
  expect(await handle(talk)).toBeNull();
  expect(await handle(ride)).not.toBeNull();
});

test.each([
  ['Như Quỳnh đi chợ Bông Lau 2 khách 200k', 'chợ Bông Lau'],
  ['Như Quỳnh đi ngay 2 khách 200k', null],
  ['Như Quỳnh đi ngay Em cần 2 ghế 200k', null],
])('an end that nobody knows keeps the name that its poster gives it: %s', async (ride, matchedFreeTextDest) => {
  const {handle} = startPipeline({...onRoad, getFilters: () => []});
  expect(await handle(ride)).toMatchObject({match: {matchedFreeTextDest}});
});

test.each([
  ['Cẩm Giàng - Hải Phòng 200k', 55.1],
  ['Cẩm Giàng - Hải Phòng 60km 200k', 60],
])('a ride is as long as its part of the road, unless its poster knows better: %s', async (ride, distanceKm) => {
  const card = await startPipeline({...onRoad, getFilters: () => []}).handle(ride);
  expect(card).toMatchObject({match: {segment: {distanceKm}}});
});

test.each([
  ['HN - HP 2 khách 600k', 1],
  ['Chiều nay HN - HP 2 khách 600k', 0],
  ['Sáng nay HN - HP 2 khách 600k', 0],
  ['Hải Dương - HP 2 khách 200k', 1],
  ['Hải Dương - HP 2 khách 200k đi luôn', 0],
])('on the road nobody is promised who would wait for long, or let the driver wait: %s', async (ride, answers) => {
  vi.setSystemTime(at8);
  const {handle, replies} = startPipeline({...onRoad, getFilters: () => []});
  expect(await handle(ride)).not.toBeNull();
  expect(replies).toHaveLength(answers);
  vi.useRealTimers();
});

test.each([
  'Now!! Hà Nội - Hải Phòng 600k',
  'Nhà em có khách Hà Nội - Hải Phòng 600k',
  'Hà Nội - Hải Phòng 600k, nhà mặt đường',
  'Tân Trường về Hải Phòng 200k', // Only the map knows it, but it lies along the road.
])('a ride is answered, whatever else its poster says, and also where a filter wants it: %s', async text => {
  for (const filters of [[], [toHaiPhong]]) {
    const {handle, replies} = startPipeline({...onRoad, getFilters: () => filters});
    await handle(text);
    expect(replies).toHaveLength(1);
  }
});

const drives = (profile: object): Partial<RidePipelineHooks> => ({
  getDriverProfile: () => normalizeDriverProfile({vehicleSeats: 4, ...profile}),
});

test.each<[ride: string, unfit: Partial<RidePipelineHooks>, fit: Partial<RidePipelineHooks>]>([
  ['HN - HP 600k, xe 7 chỗ', drives({}), drives({vehicleSeats: 7})],
  ['HN - HP 600k, không nhận xe 7 chỗ', drives({vehicleSeats: 7}), drives({})],
  ['HN - HP 600k, ko vfe34', drives({carModel: 'vfe34'}), drives({carModel: 'vf5'})],
  ['HN - HP 600k, cần xe điện', drives({fuelType: 'gas'}), drives({fuelType: 'ev'})],
  ['HN - HP 600k, không nhận xe điện', drives({fuelType: 'ev'}), drives({})],
  ['Gửi đồ HN - HP 100k', drives({excludeParcels: true}), drives({})],
  ['Cần xe bán tải HN - HP 900k', {}, drives({vehicleSeats: 0})],
  ['HN - HP 600k đi ngay', {getBookedSlots: () => [{startMinute: 470, endMinute: 490}]}, {}],
  ['HN - HP 600k', {getGlobalRejectKeywords: () => ['600k']}, {}],
  ['HN - HP 600k', {getGroupMinPriceVnd: () => 700_000}, {}],
  ['HN - HP 600k', {getLiveCorridor: () => ({...roadToHaiPhong, minPriceVnd: 700_000})}, {}],
  ['HN - HP 600k', {getBlockedSenderNames: () => ['lan dieu xe']}, {}],
])('"%s" is only for some on the road', async (ride, unfit, fit) => {
  const filters = {getFilters: () => []};
  expect(await startPipeline({...onRoad, ...filters, ...unfit}).handle(ride, {receivedAtMs: at8})).toBeNull();
  expect(await startPipeline({...onRoad, ...filters, ...fit}).handle(ride, {receivedAtMs: at8})).not.toBeNull();
});

test('the server has the last word on a detour, if it has one', async () => {
  const figures = {baseRemainingKm: 100, viaTripTotalKm: 115, etaToPickupMinutes: 20};
  const answers = [async () => figures, async () => null, () => Promise.reject(new Error('offline'))];
  const verdicts = answers.map(async verifyCorridorDetour => {
    const {handle, audits} = startPipeline({...onRoad, getFilters: () => [toHaiPhong], verifyCorridorDetour});
    await handle(RIDE_BESIDE_ROAD);
    return audits.map(({summaryVi}) => summaryVi);
  });
  expect(await Promise.all(verdicts)).toEqual([
    ['Đường thực tế phải vòng thêm 15 km (vượt giới hạn 10 km — có thể vướng cao tốc/lối ra)'],
    ['Khớp tuyến "Sân bay".'],
    ['Khớp tuyến "Sân bay".'],
  ]);
});

test('a pickup that nobody knows is asked for, and does not keep a filter from its ride', async () => {
  const onUnknownPlaceQuery = vi.fn(() => Promise.reject(new Error('offline')));
  const road = {...roadToHaiPhong, onUnknownPlaceQuery};
  const anyRide = {...airportFilter, originIds: [], destIds: []};
  const {handle, replies} = startPipeline({getLiveCorridor: () => road, getFilters: () => [anyRide]});
  const card = await handle('đón khách đi ngay 300k');
  expect(card).toMatchObject({match: {autoAccept: false}, corridorMatch: {status: 'UNKNOWN_LOCATION'}});
  expect(replies).toEqual([]);
  const {lat, lng} = roadToHaiPhong.corridor.origin;
  expect(onUnknownPlaceQuery.mock.calls).toEqual([['đón khách đi ngay 300k', {lat, lng, speedKmh: 55}]]);

  const alone = startPipeline({getLiveCorridor: () => road, getFilters: () => []});
  expect(await alone.handle('đón khách đi ngay 300k')).toBeNull();
});

test.each([true, false])(
  'a ride of a filter is not answered while the car is lost (%s): it may lie behind',
  async isCarLost => {
    const road = {...roadToHaiPhong, isCarLost};
    const {handle, replies} = startPipeline({getLiveCorridor: () => road, getFilters: () => [toHaiPhong]});
    expect(await handle('HN - HP 600k')).toMatchObject({match: {filterId: 'hp', autoAccept: !isCarLost}});
    expect(replies).toHaveLength(isCarLost ? 0 : 1);
  },
);
