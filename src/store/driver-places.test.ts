/*
 * Feeds stored clusters and pinned places through their readers and checks which entries survive
 * and in what form, and which built-in clusters are taken out again.
 */
import {expect, test, vi} from 'vitest';
import {
  getDefaultVnLocationClusters,
  normalizeCustomCorridorPlaces,
  normalizeLocationClusters,
  withoutBuiltInCopies,
} from './driver-places';
import {normalizePersistedRouteFilter} from './route-filters';

// A place stored with a time of 0 gets this one instead.
vi.useFakeTimers({now: 1000});

test('a cluster without terms is dropped and leaves its id to the next one', () => {
  const stored = [
    {id: 'a', name: 'Tây Hồ', terms: [' ']},
    {id: 'a', name: ' Sân bay ', terms: ['Nội Bài', ' nội bài', 5, 'T1']},
    {id: 'a', name: 'Khác', terms: ['x']},
    {name: 'Mới', terms: ['y']},
    {terms: ['z']},
  ];
  // The third entry goes because the second already has its id. The fourth has none and becomes
  // cluster_4: positions count from 1 and include dropped entries.
  expect(normalizeLocationClusters(stored)).toEqual([
    {id: 'a', name: 'Sân bay', terms: ['Nội Bài', 'T1']},
    {id: 'cluster_4', name: 'Mới', terms: ['y']},
  ]);
});

test('unchanged copies of built-in clusters go, unless a filter names them', () => {
  const [changed, named, ...copies] = normalizeLocationClusters(getDefaultVnLocationClusters());
  if (!changed || !named) throw new Error('there are built-in clusters');
  // One more term makes it differ from the built-in cluster, so it stays although no filter names
  // it.
  changed.terms.push('Mỹ Đình 2');
  const filter = normalizePersistedRouteFilter({id: 'f', name: 'F', destClusterIds: [` ${named.id} `]} as never);
  expect(withoutBuiltInCopies([changed, named, ...copies], [filter])).toEqual([changed, named]);
});

// Null means that the place is refused. Unusable aliases go before the ten are counted, but the
// doubled 'q1' counts twice, so 'q9' is the last to fit.
test.each([
  [{}, {}],
  [{lat: 6.9}, null],
  [{lng: '105'}, null],
  [{name: ' Q '}, null],
  [{kind: 'shop', contextName: ' '}, {}],
  [{aliases: ['Q', ' ', 5]}, {}],
  [
    {kind: 'poi', aliases: ['Q', 'q1', 'q1', 'q2', 'q3', 'q4', 'q5', 'q6', 'q7', 'q8', 'q9', 'q10']},
    {kind: 'poi', aliases: ['q1', 'q1', 'q2', 'q3', 'q4', 'q5', 'q6', 'q7', 'q8', 'q9']},
  ],
])('a pinned place stored with %j loads with %j', (stored, read) => {
  const place = {id: 'p', name: 'Quán Hương', kind: 'custom', lat: 21, lng: 105, createdAtMs: 1000};
  expect(normalizeCustomCorridorPlaces([{...place, createdAtMs: 0, ...stored}, null])).toEqual(
    read ? [{...place, ...read}] : [],
  );
});
