import {expect, test} from 'vitest';
import {isIdleTalk} from './idle-talk';

test.each([
  ['Chúc cả nhà ngày mới đắt khách', true],
  ['có chốt ở Bắc Thăng Long ae chạy chậm thôi', true],
  ['hôm nay ế quá', true],
  ['hihi 😂', true],
  ['mưa to quá Toàn đi rồi', false],
  ['tắc đường, khách bỏ xe khác rồi', false],
  ['em quá giang rồi', false],
  ['nhanh thật ae', false],
  ['👌', false],
])('"%s" can tell nothing of a ride: %s', (text, isIdle) => expect(isIdleTalk(text)).toBe(isIdle));
