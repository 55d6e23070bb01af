import {expect, test} from 'vitest';
import {ERROR_TEXTS} from '../base/error-texts';
import {formatFriendlyServerError} from './server-errors';

const FALLBACK = 'Không thể lưu cài đặt lên máy chủ lúc này.';

test.each<[status: number, error: unknown, text: string]>([
  [429, 'Số điện thoại hoặc mật khẩu chưa đúng.', ERROR_TEXTS.tooFast],
  [401, 'Số điện thoại hoặc mật khẩu chưa đúng.', 'Số điện thoại hoặc mật khẩu chưa đúng.'],
  [401, 'SESSION_ENDED', ERROR_TEXTS.loginExpired],
  [400, 'lat 51.5 is outside Viet Nam', 'Vị trí hiện nằm ngoài phạm vi bản đồ Việt Nam.'],
  [400, 'Không hợp lệ: phone', FALLBACK],
  [400, 'Dữ liệu không hợp lệ : phone, display_name', FALLBACK],
  [400, 'Dữ liệu không hợp lệ: phone phải có 10 số', FALLBACK],
  [400, 'Số điện thoại không hợp lệ.', 'Số điện thoại không hợp lệ.'],
  [409, 'Zalo ID đã có trên  Cloud', 'tài khoản này đã có trên máy chủ'],
  [400, 'Phone is taken', FALLBACK],
  [503, 'Lỗi máy chủ (HTTP 503)', ERROR_TEXTS.busy],
  [500, {code: 7}, ERROR_TEXTS.busy],
  [404, undefined, FALLBACK],
])('status %i with %j', (status, error, text) => {
  expect(formatFriendlyServerError(status, error, FALLBACK)).toBe(text);
});
