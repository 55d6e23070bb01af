import {expect, test} from 'vitest';
import {setBoundedLru, touchBoundedLru} from './bounded-cache';

test('what was used last stays', () => {
  const cache = new Map([
    ['a', 1],
    ['b', 2],
  ]);
  expect([touchBoundedLru(cache, 'a'), touchBoundedLru(cache, 'c')]).toEqual([1, undefined]);
  setBoundedLru(cache, 'd', 4, 2);
  expect([...cache]).toEqual([
    ['a', 1],
    ['d', 4],
  ]);
});
