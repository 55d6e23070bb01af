/*
 * Writes small dictionary files, reads them back and then damages them in chosen places. Damage to
 * the header or the tables must be refused on construction, while a bad string shows only when a
 * lookup reaches it.
 */
import {expect, test} from 'vitest';
import {writeDictionaryFile} from './dictionary-file';
import {SeaDictionary} from './pronunciation-dictionary';

/**
 * Built anew at each call, so a test may overwrite bytes without harming the others. "an" stands
 * here twice, and its entry with two readings is the one found.
 */
const file = () =>
  writeDictionaryFile([
    ['xe', 'sɛ1'],
    ['phố', 'fo3'],
    ['an', 'an1'],
    ['an', 'aːn1', '<en>ˈæn'],
    ['constructor', '<en>kənstɹˈʌktɚ'],
    ['đón', 'ɗɔn3'],
  ]);

/**
 * Overwrites one little-endian number of the header: 0 holds the signature, 4 the version, 8 the
 * count of strings and 24 the place of the single readings.
 */
const withNumber = (at: number, value: number) => {
  const bytes = file();
  new DataView(bytes.buffer).setUint32(at, value, true);
  return bytes;
};

test.each([
  ['XE', false, 'sɛ1'],
  ['xe', true, 'sɛ1'],
  ['Phố'.normalize('NFD'), false, 'fo3'],
  ['an', false, 'aːn1'],
  ['an', true, '<en>ˈæn'],
  ['đón', false, 'ɗɔn3'],
  ['toString', false, null],
  ['', false, null],
])('%s, second reading %s: %s', (word, second, reading) => {
  expect(new SeaDictionary(file()).lookup(word, second)).toBe(reading);
});

test('an empty file has no words', () => {
  expect(new SeaDictionary(writeDictionaryFile([])).lookup('xe')).toBeNull();
});

test('a file within a larger buffer is read in its place', () => {
  const bytes = file();
  // The 7 bytes in front make a reader fail that ignores where the view begins in its buffer.
  const buffer = new Uint8Array(bytes.length + 7);
  buffer.set(bytes, 7);
  expect(new SeaDictionary(buffer.subarray(7)).lookup('xe')).toBe('sɛ1');
});

// The header takes 48 bytes, so 47 is the longest file refused for that reason.
test.each([
  ['cut within its header', file().subarray(0, 47), 'A pinned SEAP v2 dictionary is required.'],
  ['of another kind', withNumber(0, 0), 'A pinned SEAP v2 dictionary is required.'],
  ['of another version', withNumber(4, 1), 'A pinned SEAP v2 dictionary is required.'],
  ['cut at its end', file().subarray(0, -1), 'Invalid SEAP index bounds.'],
  ['whose table lies elsewhere', withNumber(24, 1_000_000), 'Invalid SEAP index bounds.'],
])('refuses a file %s', (_, bytes, message) => expect(() => new SeaDictionary(bytes)).toThrow(message));

test('a damaged string throws when it is met', () => {
  const lookup = (bytes: Uint8Array) => new SeaDictionary(bytes).lookup('xe');
  const long = (bytes: number) => writeDictionaryFile([['xe', 'x'.repeat(bytes)]]);
  // The limit is inclusive: 4096 bytes pass, one more throws.
  expect(lookup(long(4096))).toHaveLength(4096);
  expect(() => lookup(long(4097))).toThrow('Invalid dictionary string.');
  // With the count lowered to 1, only string 0 remains valid, and the search meets a higher id.
  expect(() => lookup(withNumber(8, 1))).toThrow('Invalid dictionary string ID.');
  // 0xff never occurs in valid UTF-8. The header is spared, so the file opens and only the text is
  // damaged.
  expect(() => lookup(file().map((byte, at) => (at >= 48 && byte > 0x7f ? 0xff : byte)))).toThrow(TypeError);
});
