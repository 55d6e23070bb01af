/*
 * A code is replaced as a whole word in its exact case, and inherited names such as "constructor"
 * stay.
 */
import {expect, test} from 'vitest';
import {formatRejectionReasonVi} from './filter-names';

test.each([
  ['Tin: ALREADY_TAKEN', 'Tin: Đã có xe nhận'],
  ['CANCELLED/UNKNOWN', 'Khách đã huỷ/Tin không phải cuốc xe'],
  ['NOT_ALREADY_TAKEN already_taken constructor', 'NOT_ALREADY_TAKEN already_taken constructor'],
])('"%s" reads "%s"', (text, told) => expect(formatRejectionReasonVi(text)).toBe(told));
