/*
 * Checks the form of device ids for each source of random numbers.
 */
import {afterEach, expect, test, vi} from 'vitest';
import {generatePersistentDeviceId} from './device-id';

afterEach(() => vi.unstubAllGlobals());

test('draws from the secure source, else from the given or the ordinary one', () => {
  expect(generatePersistentDeviceId()).toMatch(/^qbn_[0-9a-f]{32}$/);
  // 0.01 of 0xffffffff is 42949672 rounded down, or 28f5c28 in hex, padded to eight digits.
  expect(generatePersistentDeviceId(() => 0.01)).toBe('qbn_028f5c28028f5c28');
  vi.stubGlobal('crypto', undefined);
  expect(generatePersistentDeviceId()).toMatch(/^qbn_[0-9a-f]{16}$/);
});
