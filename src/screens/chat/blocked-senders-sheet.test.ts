import {expect, test} from 'vitest';
import {describeBlockedSender} from './blocked-senders-sheet';

test.each([
  ['0912.345.678', 'Anh Tuấn', undefined, '0912.345.678'],
  ['+84 912 345 678', 'Anh Tuấn', 'Bùng kèo', '+84 912 345 678 • Bùng kèo'],
  ['0912345678', '0912345678', undefined, ''],
  ['5120037640091200064', 'Anh Tuấn', 'Bùng kèo', 'Bùng kèo'],
])('of %s, called %s, with the reason %s', (blockedZaloId, displayName, reason, line) => {
  expect(describeBlockedSender({blockedZaloId, displayName, createdAtMs: 1, ...(reason && {reason})})).toBe(line);
});
