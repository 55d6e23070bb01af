/*
 * Checks what the atlas offers first for unfinished names, abbreviations and parts of a name, and
 * that a nearby point decides between places of one name. The expected order depends on the atlas
 * data.
 */
import {expect, test} from 'vitest';
import {getVnOldAddressAtlas} from './address-atlas';

const atlas = getVnOldAddressAtlas();

test.each([
  ['mỹ đì', 'Mỹ Đình, Hà Nội'],
  ['dich v', 'Dịch Vọng, Cầu Giấy, Hà Nội'],
  ['ninh t', 'Ninh Thuận'], // The province, not one of the wards that begin alike.
  ['hbt', 'Hai Bà Trưng, Hà Nội'],
  ['cao mai', 'Ngã tư Cao Mại, Kiến Xương, Thái Bình'],
  ['vin 2', 'Vinhomes Ocean Park 2, Văn Giang, Hưng Yên'],
  ['đ. bưởi', 'Đ. Bưởi, Ba Đình, Hà Nội'],
])('who types "%s" is offered %s first', (typed, fullName) => {
  expect(atlas.searchPlaces(typed)[0]?.fullName).toBe(fullName);
});

test('a landmark is a place like any other, the nearest of one name first', () => {
  const haiPhong = {lat: 20.84, lng: 106.69};
  // The limit of 1 leaves no room for a namesake elsewhere, so the list must hold just this
  // street; its coordinates may be any numbers.
  expect(atlas.searchPlaces('lý thường kiệt', {nearPoint: haiPhong, limit: 1})).toEqual([
    {
      id: 'fl_hp_ltk',
      name: 'Đ. Lý Thường Kiệt',
      fullName: 'Đ. Lý Thường Kiệt, Hồng Bàng, Hải Phòng',
      districtName: 'Hồng Bàng',
      provinceName: 'Hải Phòng',
      level: 0,
      precision: 'poi',
      lat: expect.any(Number),
      lng: expect.any(Number),
    },
  ]);
});
