import {expect, test} from 'vitest';
import {
  asNumber,
  asString,
  firstNonEmptyId,
  parseNestedParamsObj,
  parseOptionalNumber,
  parsePropertyExt,
} from './raw-values';
import {FIELD} from './wire-names';

test('an id is the first that is neither empty nor 0', () => {
  expect(firstNonEmptyId(null, ' ', '0', 0, -5, Infinity, [7], 42)).toBe('42');
  expect([firstNonEmptyId(10n), firstNonEmptyId(' -1 '), firstNonEmptyId('', 0n)]).toEqual(['10', '-1', undefined]);
});

test('numbers and texts are read in either form', () => {
  expect([0, ' 10.5 ', '', ' ', '12px', '1e999', Infinity, true, [3]].map(parseOptionalNumber)).toEqual([
    0,
    10.5,
    ...Array(7).fill(undefined),
  ]);
  expect([asNumber('0', 9), asNumber('x', 9), asString(0, '?'), asString(5n), asString({}, '?')]).toEqual([
    0,
    9,
    '0',
    '5',
    '?',
  ]);
});

test('a nested record may come as its JSON text', () => {
  const nested = (value: unknown) => parseNestedParamsObj({[FIELD.nestedParameters]: value});
  const record = {id: '12345678901234567890'};
  expect([record, ' {"id":12345678901234567890} '].map(nested)).toEqual([record, record]);
  expect([undefined, ' ', '[]', '{]}', '{a}', 5, [record]].map(nested)).toEqual(Array(7).fill(null));
  expect([parsePropertyExt('{"color":0}'), parsePropertyExt('null')]).toEqual([{color: 0}, undefined]);
});
