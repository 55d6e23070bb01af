import {expect, test} from 'vitest';
import {expandFreeTextTermVariants, findFreeTextTermHits} from './term-hits';

test.each([
  ['Sân bay Nội Bài', 'noi bai'],
  ['Huyện Sóc Sơn', 'soc son'],
  ['TP. Vinh', 'vinh'],
  ['Xã Đông Hội', 'dong hoi'],
  ['Quận 1', undefined],
  ['TP HCM', undefined],
  ['Xã Đông', undefined],
  ['Xa lộ Hà Nội', undefined],
])('%s is also written "%s"', (term, name) => {
  expect(expandFreeTextTermVariants(term)[1]).toBe(name);
});

test('finds whole words, and of overlapping ones the longest', () => {
  const find = (text: string, ...terms: string[]) =>
    findFreeTextTermHits(text, terms).map(({rawTerm, start, end}) => `${rawTerm}: ${text.slice(start, end)}`);
  expect(find('hai (ha) ha_noi', 'ha')).toEqual(['ha: ha', 'ha: ha']);
  expect(find('don noi bai, noi', 'Nội', 'Sân bay Nội Bài')).toEqual(['Sân bay Nội Bài: noi bai', 'Nội: noi']);
  expect(find('ben xe gia', 'xe gia', 'ben xe')).toEqual(['ben xe: ben xe']);
  expect(find('ben xe gia', 'Gia')).toEqual(['Gia: gia']); // A new filter, asked about the same post.
});
