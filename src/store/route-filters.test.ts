/*
 * Runs stored route filters and accepted-ride counts through their normalizers, and checks what is
 * kept, mended or dropped.
 */
import {expect, test} from 'vitest';
import {normalizeAutoAcceptAcceptedCounts, normalizePersistedRouteFilter} from './route-filters';

/**
 * The repeated origin id survives, since id lists lose only blank and non-text entries.
 */
const filter = {
  id: 'route_ft_1_1',
  name: 'Sân bay',
  mode: 'visual',
  originIds: ['hn', 'hn'],
  destIds: [],
  replyTemplate: 'ok',
} as const;

test.each([
  [{originIds: [' hn ', '', 3], destIds: 'hn'}, {originIds: [' hn ']}],
  [{originTerms: [' Nội Bài ', 'nội bài', '', 5, 'Hà Đông']}, {originTerms: ['Nội Bài', 'Hà Đông']}],
  [{destTerms: [' '], originClusterIds: [], destClusterIds: 'c1'}, {}],
  [{autoAcceptMaxCount: 2.6}, {autoAcceptMaxCount: 3}],
  [{autoAcceptMaxCount: 0.4, tripKindFilter: 'ALL', freeCommissionOnly: 'true'}, {}],
  [
    {autoAcceptMaxCount: null, tripKindFilter: null, freeCommissionOnly: false},
    {autoAcceptMaxCount: null, tripKindFilter: null, freeCommissionOnly: false},
  ],
  [
    {minPriceVnd: '5', later: [1]},
    {minPriceVnd: '5', later: [1]},
  ],
])('a filter stored with %j is kept with %j', (stored, kept) => {
  const read = normalizePersistedRouteFilter({...filter, ...stored} as never);
  // Strict equality also tells a missing key from one set to undefined, so a dropped field must be
  // gone altogether.
  expect(read).toStrictEqual({...filter, ...kept});
  // A second reading must change nothing.
  expect(normalizePersistedRouteFilter(read)).toStrictEqual(read);
});

test('the rides that a filter accepted are counted under its own id', () => {
  // Ids are trimmed and counts rounded: 2.4 becomes 2, while 0.4 rounds to 0 and is dropped.
  expect(normalizeAutoAcceptAcceptedCounts({' f1 ': 2.4, f2: 0.4, ' ': 3, f3: '2', constructor: 1})).toEqual({
    f1: 2,
    constructor: 1,
  });
  expect(normalizeAutoAcceptAcceptedCounts([3])).toEqual({});
});
