/*
 * Checks which car sizes, refused models and fuels are read from unaccented lower-case offers.
 * Sizes come back ascending, whatever their order in the text, and refused cars must not show up
 * among the accepted ones.
 */
import {expect, test} from 'vitest';
import {
  extractAcceptedVehicleSeatCounts,
  extractExcludedVehicles,
  extractFuelTypePreferences,
  extractVehicleSeatCount,
} from './vehicles';

// Sizes count the driver's seat, so "x4" gives 5 and "bx3" gives 4. "Ngo 7 cho" is taken for an
// address, but "cho ngoi" can only be seats and gives 7.
test.each([
  ['xe 7 hoac xe 4 cho', [4, 7]],
  ['4c/7c, 16 cho', [4, 7, 16]],
  ['4-7-9', []],
  ['thu 7, 16 cho', [16]],
  ['don quan 4, 7 cho', [7]],
  ['ngo 7 cho', []],
  ['ngo 7 cho ngoi', [7]],
  ['x4', [5]],
  ['bx3 hoac xe 6', [4, 7]],
  ['thung 40x30 x5', []],
  ['xe 4 khach, bx 7 h, ghep 9 nguoi', []],
  ['ghep xe 16', [16]],
  ['ko di 7 cho, xe 4c', [4]],
  ['k i10, x7', []],
  ['xe 4c, uu tien xe 7 cho', [4]],
  ['7 cho cang tot', []],
  ['limo', [9]],
  ['limo 16 cho', [16]],
  ['xe 16 hoac x29', [16, 29]],
  ['can solati', [16]],
  ['bao xe 9 tram', []],
  ['khach transit, xuong xe 45, can xe 29 tet, ko xe 16', []],
])('the car sizes of %j', (text, sizes) => expect(extractAcceptedVehicleSeatCounts(text)).toEqual(sizes));

test.each([
  ['xe 16 cho hoac xe 7', 7],
  ['ko di 7 cho', null],
])('the smallest car for %j', (text, size) => expect(extractVehicleSeatCount(text)).toBe(size));

// Single refusals come in a fixed order, then lists add their models without repeats: "k vf5, x7
// va i10" first yields vf5, then 7seat and i10. "Vf345" refuses two models at once.
test.each([
  ['xe 7 cho, i10, vf5', []],
  ['kcx7', ['7seat']],
  ['ko nhan xe 7 cho', ['7seat']],
  ['ko nhan 7 khach', []],
  ['k vf345', ['vf5', 'vfe34']],
  ['ki10, khong xe vf e34', ['vfe34', 'i10']],
  ['k vf5, x7 va i10', ['vf5', '7seat', 'i10']],
])('the cars refused by %j', (text, cars) => expect(extractExcludedVehicles(text)).toEqual(cars));

// Refused fuels are cut out before the wanted one is read, so "k lay xe xang" excludes gas without
// also requiring it.
test.each([
  ['can xe dien', 'ev', null],
  ['xe xang, ko xe dien', 'gas', 'ev'],
  ['k lay xe xang', null, 'gas'],
])('the fuel of %j', (text, requiredFuelType, excludedFuelType) => {
  expect(extractFuelTypePreferences(text)).toEqual({requiredFuelType, excludedFuelType});
});
