import {expect, test} from 'vitest';
import {matchOrderedWildcardPattern} from './wildcard-pattern';

test.each([
  ['Hà Nội*Hải Phòng', ['xe ha noi di hai phong 300k'], ['hai phong ve ha noi']],
  ['(noi bai|san bay)*ha noi', ['tu san bay ve ha noi'], ['ha noi di noi bai']],
  ['(ha noi|hn) (di|->) (hai phong|hp)', ['ha noi di hai phong', 'ha noi, hn -> hp'], ['ha noi hai phong']],
  ['(ha noi|hn)|(hai phong|hp)', ['hp 300k', 've hn'], ['noi bai']],
  ['noi bai|(san bay|sb)', ['ve sb 300k', 'noi bai'], ['hn hp']],
  ['((ha noi))', ['ha noi'], ['hn']],
  ['7c', ['xe 7c'], ['xe 17c', '7cho']],
  ['ha*noi', ['ha noi'], ['hanoi']],
  ['(ha noi', ['xe (ha noi)'], ['ha noi']],
  ['hn (noi|noi bai) 300k', ['hn noi bai 300k', 'hn noi 300k'], ['hn noi bai']],
  ['hn * hn', ['hn di hn'], ['hn']],
  [' * ', [], ['', 'ha noi']],
  ['', [], ['', 'ha noi']],
])('the pattern %j', (pattern, matching, others) => {
  const matches = (text: string) => matchOrderedWildcardPattern(text, pattern);
  expect([...matching, ...others].filter(matches)).toEqual(matching);
});

test('groups in more than eight others are plain text', () => {
  const nest = (inner: string, depth: number): string => (depth === 0 ? inner : `den (${nest(inner, depth - 1)})`);
  const post = `${'den '.repeat(8)}ha noi`;
  expect(matchOrderedWildcardPattern(post, nest('noi bai|ha noi', 8))).toBe(true);
  expect(matchOrderedWildcardPattern(post, nest('(noi bai|ha) noi', 8))).toBe(false);
});

test('a pattern counts as far as it was read', () => {
  const places = Array.from({length: 200}, (_, i) => `place ${i + 100}`).join('|');
  expect(matchOrderedWildcardPattern('place 103, place 109', places)).toBe(true);
  expect(matchOrderedWildcardPattern('place 299', places)).toBe(false);
  expect(matchOrderedWildcardPattern('place 103, place 109', `${places}*place 109`)).toBe(false);
});

test('nested groups of many lengths do not hang the app', () => {
  const lengths = '(aaaa|aaaaa|aaaaaa|aaaaaaa)';
  let pattern = 'b';
  for (let depth = 0; depth < 6; depth++) pattern = `${lengths}${lengths}(${pattern}|b)`;
  const start = performance.now();
  expect(matchOrderedWildcardPattern('a'.repeat(120), pattern)).toBe(false);
  expect(performance.now() - start).toBeLessThan(5000);
});
