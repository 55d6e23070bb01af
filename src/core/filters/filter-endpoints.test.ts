/*
 * Checks how the picked ids, typed terms and clusters of a filter become its two ends, with labels
 * for the driver and places to compare with offers. It also checks that the result is remembered
 * by the objects passed in, and that malformed lists do no harm.
 */
import {expect, test} from 'vitest';
import {getDefaultLocationDictionary} from '../places/location-dictionary';
import {mergeUniqueFreeTextTerms, readFilterEndpoints} from './filter-endpoints';
import type {RouteFilter} from './route-filter';

const dictionary = getDefaultLocationDictionary();
const filter: RouteFilter = {
  id: 'f',
  name: '',
  mode: 'visual',
  originIds: ['thai_binh'],
  destIds: [],
  originTerms: ['Phố cổ'],
  destClusterIds: ['cluster-noibai', 'unknown'],
  replyTemplate: '',
};

test('of names with one ride form the first stays', () => {
  // Accents and case do not tell terms apart, blank ones drop out, and the rest are trimmed.
  expect(mergeUniqueFreeTextTerms(['Hà Nội', ' '], ['ha noi', ' Hà Nội cổ '])).toEqual(['Hà Nội', 'Hà Nội cổ']);
});

test('each end has a label, and clusters give their terms', () => {
  const {origin, dest} = readFilterEndpoints(filter);
  // A cluster id that nobody knows stands for itself in the label.
  expect([origin.label, dest.label]).toEqual(['Phố cổ / Thái Bình', 'Nội Bài & lân cận / unknown']);
  expect(dest.terms).toContain('Sóc Sơn');
  expect(readFilterEndpoints({...filter, id: 'any', destClusterIds: []}).dest.label).toBe('mọi nơi');
});

test.each([
  ['HN, hà nội, TP. Hà Nội', 'ha_noi'],
  ['NB, SBNB, Nội Bài, Sân bay Nội Bài', 'noi_bai'],
  ['SG, Sài Gòn, TP.HCM, tphcm, TP. Hồ Chí Minh', 'tp_hcm'],
  ['Q.Cầu Giấy', 'cau_giay'],
  ['Gia Lâm, Gia Lâm / Ocean Park', 'gia_lam'],
])('"%s" mean all of %s', (names, id) => {
  for (const name of names.split(', ')) {
    const {ids, areas, words} = readFilterEndpoints({...filter, destTerms: [name], destClusterIds: []}).dest;
    // No words remain, so the name is understood entirely as the place.
    expect([ids, areas, words]).toEqual([[id], [id], []]);
  }
});

test('a change of the filter or of a cluster is seen at once', () => {
  readFilterEndpoints(filter);
  const clusters = [{id: 'cluster-noibai', name: 'Nội Bài', terms: ['NB']}];
  // The same filter with another list of clusters must not get the ends remembered for the default
  // ones.
  expect(readFilterEndpoints(filter, dictionary, clusters).dest.terms).toEqual(['NB']);
  expect(readFilterEndpoints({...filter, destTerms: ['Vinh']}).dest.terms[0]).toBe('Vinh');
});

test('however many filters there are, and whatever their ids, none is made ready twice', () => {
  // All 300 share the id "f", so remembering by id would mix them up.
  const filters = Array.from({length: 300}, (_, i) => ({...filter, originTerms: [`Phố ${i}`]}));
  const ends = filters.map(one => readFilterEndpoints(one));
  expect(filters.filter((one, i) => readFilterEndpoints(one) !== ends[i])).toEqual([]);
});

test('what is no list in a pasted filter counts as absent', () => {
  // The detour through JSON yields a value of type any, which lets the wrong types past the
  // compiler.
  const pasted: RouteFilter = JSON.parse(
    JSON.stringify({...filter, originIds: 'ha_noi', originTerms: [null, 5, ' Phố cổ ']}),
  );
  expect(readFilterEndpoints(pasted).origin).toMatchObject({ids: [], terms: ['Phố cổ']});
});
