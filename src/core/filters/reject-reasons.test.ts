import {expect, test} from 'vitest';
import {formatRejectReasonVi} from './reject-reasons';

test('the driver reads why a filter refused, also for a reason of another version', () => {
  expect(formatRejectReasonVi('PRICE_MISSING')).toBe('Tin chưa ghi rõ giá cước');
  expect(formatRejectReasonVi('constructor')).toBe('Không phù hợp điều kiện tuyến');
});
