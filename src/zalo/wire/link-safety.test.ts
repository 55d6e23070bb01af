import {expect, test} from 'vitest';
import {
  firstSafeHttpUrl,
  isAllowedZaloHostname,
  isAllowedZaloHttpsUrl,
  isAllowedZaloWssUrl,
  isSafeHttpUrl,
  normalizeAllowedZaloHttpsUrl,
} from './link-safety';

test.each([
  ['https://zalo.example', true],
  [' HTTPS://Media.ZALO.example.:443/a@b?c=@ ', true],
  ['http://zalo.example/', false],
  ['wss://ws1.zalo.example/', false],
  ['https://evil-zalo.example/', false],
  ['https://zalo.example.evil.test/', false],
  ['https://evil.test/x@zalo.example/', false],
  ['https://evil.test#@zalo.example/', false],
  ['https://zalo.example@evil.test/', false],
  ['https://driver:secret@zalo.example/', false],
  ['https://@zalo.example/', false],
  [String.raw`https://evil.test\@zalo.example/`, false],
  [String.raw`https://zalo.example\.evil.test/`, false],
  ['https:///evil.test/://zalo.example', false],
  ['https://zalo.example:port/', false],
  ['//zalo.example/', false],
  [null, false],
])('the session may go to %s: %s', (url, allowed) => {
  expect(isAllowedZaloHttpsUrl(url)).toBe(allowed);
  const socketUrl = url?.replace(/https/i, 'wss');
  expect(isAllowedZaloWssUrl(socketUrl)).toBe(allowed || url === 'wss://ws1.zalo.example/');
});

test('hosts count in any writing, but not with a dot too many', () => {
  expect([' ZALO.example. ', 'a.b.zalo.example'].every(isAllowedZaloHostname)).toBe(true);
  expect(['', '.', '.zalo.example', 'zalo.example..', 'example'].some(isAllowedZaloHostname)).toBe(false);
});

test("the messenger's own links are raised to https and otherwise kept as written", () => {
  const links = [
    ' Http://media.zalo.example/A b ',
    'HTTPS://media.zalo.example/a',
    'http://evil.test/',
    'wss://zalo.example/',
  ];
  expect(links.map(normalizeAllowedZaloHttpsUrl)).toEqual([
    'https://media.zalo.example/A b',
    'HTTPS://media.zalo.example/a',
    null,
    null,
  ]);
});

test('links that are only shown may lead anywhere by http', () => {
  expect(['http://me:pw@photos.test/1', 'HTTPS://photos.test'].every(isSafeHttpUrl)).toBe(true);
  expect(
    ['photos.test/1', 'javascript://photos.test/%0Aalert()', 'http://', 'https://a b/', 7].some(isSafeHttpUrl),
  ).toBe(false);
  expect(firstSafeHttpUrl(undefined, 'file:///etc/passwd', ' http://photos.test/1 ', 'http://photos.test/2')).toBe(
    'http://photos.test/1',
  );
});
