import {expect, test} from 'vitest';
import {parseJsonPreservingLargeIds} from './large-id-json';

test.each([
  ['{"id":12345678901234567890,"ts":1741000000000}', {id: '12345678901234567890', ts: 1_741_000_000_000}],
  ['[9007199254740991,9007199254740993,-12345678901234567]', [2 ** 53 - 1, '9007199254740993', '-12345678901234567']],
  ['{"lat":10.776912345678901234,"big":1234567890123456789e2}', {lat: 10.776912345678902, big: 1.2345678901234568e20}],
  // Digits within a text stay text, whatever stands around them.
  [
    String.raw`{"a":"[1234567890123456789]","b\\":"\\\",12345678901234567890"}`,
    {a: '[1234567890123456789]', 'b\\': '\\",12345678901234567890'},
  ],
  ['12345678901234567890', '12345678901234567890'],
])('%s', (json, value) => {
  expect(parseJsonPreservingLargeIds(json)).toEqual(value);
});

test('a long text full of quotes neither overflows nor stalls', () => {
  const text = '"\\'.repeat(500_000);
  expect(parseJsonPreservingLargeIds(JSON.stringify({id: 1, text}).replace(':1,', ':12345678901234567890,'))).toEqual({
    id: '12345678901234567890',
    text,
  });
});

test('broken JSON fails', () => {
  for (const json of ['', '{"id":12345678901234567890', '[12345678901234567890,"a]']) {
    expect(() => parseJsonPreservingLargeIds(json)).toThrow(SyntaxError);
  }
});
