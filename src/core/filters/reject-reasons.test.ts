/*
 * Looks up the driver's texts for known codes, and shows that an unknown one, even the name of an
 * inherited property like "constructor", gets the general text.
 */
import {expect, test} from 'vitest';
import {formatNoiseReasonVi, formatRejectReasonVi} from './reject-reasons';

test('the driver reads why a filter refused, also for a reason of another version', () => {
  expect(formatRejectReasonVi('PRICE_MISSING')).toBe('Tin chưa ghi rõ giá cước');
  expect(formatRejectReasonVi('constructor')).toBe('Không phù hợp điều kiện tuyến');
  expect(formatNoiseReasonVi('TRAFFIC_ALERT_OR_CHATTER')).toBe('cảnh báo giao thông');
  expect(formatNoiseReasonVi('constructor')).toBe('không phải cuốc xe');
});
