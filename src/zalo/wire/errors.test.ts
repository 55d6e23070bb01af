import {expect, test} from 'vitest';
import {getZaloErrorMessageVi, ZaloDirectError} from './errors';

test('a driver who sends too fast reads how long to wait', () => {
  const wait = (retryAfterMs?: number) => new ZaloDirectError('RATE_LIMITED', 'too fast', {retryAfterMs}).userMessageVi;
  expect([wait(1), wait(1001)]).toEqual([
    'Đang gửi tin quá nhanh để bảo vệ tài khoản Zalo. Vui lòng chờ 1 giây.',
    'Đang gửi tin quá nhanh để bảo vệ tài khoản Zalo. Vui lòng chờ 2 giây.',
  ]);
  expect(wait(0)).toBe(wait());
});

test("the error's own text for the driver wins; what is no code has none", () => {
  expect(new ZaloDirectError('API_ERROR', 'refused', {userMessageVi: 'Nhóm đã khóa'}).userMessageVi).toBe(
    'Nhóm đã khóa',
  );
  expect(getZaloErrorMessageVi('constructor')).toBeUndefined();
});
