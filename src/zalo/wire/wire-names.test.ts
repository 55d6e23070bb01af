import {expect, test} from 'vitest';
import {OPERATION} from './wire-names';

test('no two operations share a name: it decides whose failure logs the driver out', () => {
  const names = Object.values(OPERATION);
  expect(new Set(names).size).toBe(names.length);
});
