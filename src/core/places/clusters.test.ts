/*
 * Checks how ids of areas turn into one flat list of places, with the built-in areas or a driver's
 * own.
 */
import {expect, test} from 'vitest';
import {resolveLocationClusterTerms} from './clusters';

const TSN = ['Tân Sơn Nhất', 'Tân Bình', 'Phú Nhuận', 'Gò Vấp', 'Bình Thạnh', 'Cộng Hòa'];

/**
 * Ids are trimmed on both sides, so "a " is found as "a" and hides the later one, and the blank id
 * can never be asked for.
 */
const own = [
  {id: ' ', name: '', terms: ['Sapa']},
  {id: 'a ', name: '', terms: ['Trung Hòa', '  ', ' Mỹ Đình ']},
  {id: 'a', name: '', terms: ['Huế']},
  {id: 'b', name: '', terms: ['my dinh', 'trung hoa', 'Cầu Giấy']},
];

test.each([
  ['a built-in area', [' cluster-tsn ', 'cluster-tsn'], undefined, TSN],
  ['nothing where the driver has no areas', ['cluster-tsn'], [], []],
  ['each place once, as first written', ['b', 'a'], own, ['my dinh', 'trung hoa', 'Cầu Giấy']],
  ['the first of two areas with one id', ['a'], own, ['Trung Hòa', 'Mỹ Đình']],
  ['nothing for unknown and blank ids', ['constructor', '', ' '], own, []],
])('gives %s', (_, ids, clusters, terms) => expect(resolveLocationClusterTerms(ids, clusters)).toEqual(terms));
