/*
 * Checks the order in which findMissing reports what is missing, and when a phone number is
 * needed.
 */
import {expect, test} from 'vitest';
import {findMissing} from './readiness';

test('the driver hears of one missing thing at a time', () => {
  const ready = {isDeviceOnline: true, zaloConnected: true, text: 'a', hasPhone: true, autoAssign: true, groupCount: 1};
  const nothing = {isDeviceOnline: false, zaloConnected: false, text: ' ', hasPhone: false, groupCount: 0};
  const heard: (string | undefined)[] = [];
  // autoAssign stays true, as the second object lacks it; otherwise the missing number would not
  // be reported.
  let state = {...ready, ...nothing};
  for (const field of ['isDeviceOnline', 'zaloConnected', 'text', 'hasPhone', 'groupCount'] as const) {
    heard.push(findMissing(state)?.text);
    // Mends one field per round, so the next text heard belongs to the next field.
    state = {...state, [field]: ready[field]};
  }
  expect(heard.map(text => text?.slice(0, 22))).toEqual([
    'Không có kết nối Inter',
    'Hãy kết nối Zalo trước',
    'Hãy nhập nội dung cuốc',
    'Hãy nhập SĐT khách tro',
    'Hãy chọn ít nhất 1 nhó',
  ]);
  expect(findMissing(ready)).toBeUndefined();
  expect(findMissing({...ready, hasPhone: false, autoAssign: false})).toBeUndefined();
});
