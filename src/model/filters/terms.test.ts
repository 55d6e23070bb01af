/*
 * The last comma decides what becomes chips; semicolons and line breaks part words only in front
 * of it.
 */
import {expect, test} from 'vitest';
import {typeTerms} from './terms';

test.each([
  ['Times City, Cầu Giấy, Nội', [], ['Times City', 'Cầu Giấy'], 'Nội'],
  ['a;b\na, ', ['A'], ['A', 'b'], ''],
  ['Nội Bài;', ['noi bai'], ['noi bai'], 'Nội Bài;'],
  [' , ;,x', [], [], 'x'],
])('"%s" typed beside %j', (text, terms, expected, typed) =>
  expect(typeTerms({terms, typed: ''}, text)).toEqual({terms: expected, typed}),
);
