/*
 * Checks which rides of a list a short message means. Offers are read into rides once, at a fixed
 * time, and the messages are then matched against them by hour and place. Some cases ask for the
 * exact rides, others only whether a ride may be meant at all.
 */
import {expect, test} from 'vitest';
import {findDescribedRides, findNamedRides, mayMeanRide} from './named-ride';
import {readOffers} from './text/read-offers';

/**
 * Fixed, so that days named in the texts do not depend on when the tests run.
 */
const SAID = new Date(2026, 2, 5, 20).getTime();
const thereAndBack = readOffers(
  'Mai có:\n14h Tuyên Quang - Mỹ Đình 2 khách 500k\n5h Mỹ Đình - Tuyên Quang 1 khách 250k\n5h Hà Đông - Tuyên Quang 1 khách 250k',
  SAID,
);

const toHanoi = readOffers(
  '7h Nam Định - Mỹ Đình 1 khách 200k\n7h15 Vụ Bản - Hà Đông 1 khách 200k\n7h30 Ý Yên - Long Biên 2 khách 400k',
  SAID,
);

// Traits narrow the list in turn, and one that would leave nobody is skipped: "Mỹ Đình lùi đến
// 7h15" stays with the ride at 420, though another leaves at 435.
test.each([
  ['khách Mỹ Đình có xe rồi ạ', thereAndBack, [300]],
  ['khách về Mỹ Đình có xe rồi ạ', thereAndBack, [840]],
  ['em lấy khách 14h Mỹ Đình', thereAndBack, [840]],
  ['hết khách 5h rồi', thereAndBack, [300, 300]],
  // All out of one province.
  ['khách Ý Yên huỷ rồi a', toHanoi, [450]],
  ['khach vu ban lui 30p nhe', toHanoi, [435]],
  ['khách Mỹ Đình lùi đến 7h15 nhé a', toHanoi, [420]],
  ['khách 7h15 huỷ rồi', toHanoi, [435]],
])('of a list "%s" means who leaves then and there', (words, rides, minutes) => {
  expect(findNamedRides(words, rides, SAID).map(({departureMinute}) => departureMinute)).toEqual(minutes);
});

// The place rules rides out before any trait is tried, so 7h30 does not bring back the ride at
// 450.
test.each(['Khách Gia Lâm 7h30 huỷ rồi ạ', 'Nam Định - Gia Lâm có xe rồi', 'khách Gia Lâm mai không đi nữa'])(
  '"%s" is about none of the rides that the driver knows',
  words => expect(findDescribedRides(words, toHanoi, SAID)).toEqual([]),
);

test('of two places in one district the one that somebody names is meant', () => {
  const rides = readOffers('5h Times City - Nội Bài 250k\n16h Nội Bài về Linh Đàm 280k', SAID);
  expect(findNamedRides('ok Linh Đàm', rides, SAID)).toEqual([rides[1]]);
});

test('"sân bay" is the airport of the ride, and no other place', () => {
  // Kiến An is an end of both rides, so only the airport can tell them apart.
  const rides = readOffers('5h Cát Bi về Kiến An 150k\n6h Kiến An đi Hà Đông 700k', SAID);
  expect(findDescribedRides('khách sân bay huỷ rồi a', rides, SAID)).toEqual([rides[0]]);
});

test('"sân bay" is also that of a town which is known by its own name alone', () => {
  // A null end matches nothing, which leaves the origin to decide.
  expect(mayMeanRide('khách sân bay huỷ rồi a', {originId: 'da_nang', destId: null})).toBe(true);
  expect(mayMeanRide('khách sân bay huỷ rồi a', {originId: 'hai_duong', destId: null})).toBe(false);
});

test('who rides to Hà Nội may be the customer of Mỹ Đình, not of Hạ Long', () => {
  // Places are compared both ways, so a part of the city matches the whole.
  const toTown = {originId: 'hai_phong', destId: 'ha_noi'};
  expect(mayMeanRide('khách Mỹ Đình huỷ rồi a', toTown)).toBe(true);
  expect(mayMeanRide('khách Hạ Long huỷ rồi a', toTown)).toBe(false);
});
