/*
 * Checks the texts of a filter's row, the search through filters, and the copy that leads back.
 * The cases share one small filter and lay their own fields over it.
 */
import {expect, test} from 'vitest';
import type {RouteFilter} from '../../core/filters/route-filter';
import {copyFilter} from '../../model/filters/copy-filter';
import {describeFilter, findFilters} from './describe-filter';

const clusters = [{id: 'home', name: 'Quê', terms: ['Vũ Thư']}];
/**
 * The third group carries the name of a place, so that one query can meet both a place and a
 * group.
 */
const groups = new Map([
  ['1', 'An Phú'],
  ['2', 'Xe ghép'],
  ['3', 'Nội Bài 24/7'],
]);
const filter: RouteFilter = {
  id: 'f',
  name: '',
  mode: 'visual',
  originIds: ['ha_noi'],
  destIds: [],
  replyTemplate: 'ok',
};
const minutes = (startMinute: number, endMinute: number) => ({startMinute, endMinute});

// Matched in part, so each case names only the fields it is about. Of three time windows two are
// written out and the third becomes "(+1)". Of four group ids one is unknown: two names are shown,
// and "+1" counts the third known one. Where no id is known, their number stands instead.
test.each<[Partial<RouteFilter>, object]>([
  [{}, {title: 'Đón Hà Nội', price: 'Mọi giá', groups: '', conditions: '', hasWayBack: true}],
  [{originClusterIds: ['home'], destTerms: ['a', 'b', 'c']}, {title: 'Quê, Hà Nội → a, b…'}],
  [
    {minPriceVnd: 1_500_000, autoAccept: true, autoAcceptMaxCount: 2},
    {price: 'Từ 1,5tr', autoAccept: 'Tự nhận · 2 cuốc'},
  ],
  [
    {timeWindows: [minutes(360, 480), minutes(990, 1140), minutes(1380, 120)], freeCommissionOnly: true},
    {conditions: '06:00–08:00, 16:30–19:00 (+1) · Miễn phế'},
  ],
  [{enabledGroupIds: ['1', 'gone', '2', '3']}, {groups: 'An Phú, Xe ghép +1'}],
  [{enabledGroupIds: ['gone', 'left']}, {groups: '2 nhóm'}],
  [{destIds: ['ha_noi']}, {hasWayBack: false}],
  [{originIds: []}, {title: 'Mọi cuốc', hasWayBack: false}],
  [
    {mode: 'advanced', wildcardPattern: 'Times City * Nội Bài'},
    {title: 'Từ khoá: Times City * Nội Bài', hasWayBack: false},
  ],
])('a filter with %j', (more, expected) =>
  expect(describeFilter({...filter, ...more}, clusters, groups)).toMatchObject(expected),
);

test('a filter is found by its places, its clusters with all that is in them, and its groups', () => {
  const find = (query: string) =>
    findFilters(
      query,
      [
        {...filter, id: 'place', destIds: ['noi_bai']},
        {...filter, id: 'cluster', originClusterIds: ['home']},
        {...filter, id: 'group', enabledGroupIds: ['3']},
      ],
      clusters,
      groups,
    ).map(({id}) => id);
  // Spaces at the edges, capitals and missing accents make no difference.
  expect(find(' NOI bai')).toEqual(['place', 'group']);
  // Found by a term inside the cluster, not by its name.
  expect(find('vu thu')).toEqual(['cluster']);
  expect(find('que')).toEqual(['cluster']);
});

test('a copy never takes rides by itself, and leads back where there is a way back', () => {
  const there = {
    ...filter,
    name: 'Đi làm',
    destIds: ['noi_bai'],
    minPriceVnd: 250_000,
    autoAccept: true,
    timeWindows: [],
  };
  const back = copyFilter(there, 'new', clusters);
  expect(back).toMatchObject({
    id: 'new',
    name: 'Sân bay Nội Bài → Hà Nội',
    originIds: ['noi_bai'],
    destIds: ['ha_noi'],
    minPriceVnd: 250_000,
    autoAccept: false,
    autoAcceptMaxCount: null,
  });
  // An empty list of windows is left out of the copy altogether.
  expect(back).not.toHaveProperty('timeWindows');
  // Without an origin there is no way back, so the copy keeps its name with a suffix.
  expect(copyFilter({...filter, originIds: [], name: 'Sân bay'}, 'new', clusters).name).toBe('Sân bay (bản sao)');
});
