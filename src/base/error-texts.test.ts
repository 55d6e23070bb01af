import {expect, test} from 'vitest';
import {ERROR_TEXTS, formatZaloErrorVi, toDriverFriendlyErrorVi} from './error-texts';

const FALLBACK = 'Chưa gửi được tin nhắn lúc này.';

test.each<[error: unknown, text: string]>([
  ['RATE_LIMITED', ERROR_TEXTS.tooFast],
  ['timeout after status 429', ERROR_TEXTS.tooFast],
  [new TypeError('Network request failed'), ERROR_TEXTS.offline],
  [{message: ' ', error: 'connect ETIMEDOUT 10.0.0.1:443'}, ERROR_TEXTS.offline],
  ['Request failed\n with status  code 403', ERROR_TEXTS.forbidden],
  ['HTTP503', ERROR_TEXTS.busy],
  ['http 5031', FALLBACK],
])('%j is a known trouble', (error, text) => {
  expect(toDriverFriendlyErrorVi(error, FALLBACK)).toBe(text);
});

test.each([
  ['zalo', FALLBACK, ERROR_TEXTS.zaloLoginExpired],
  ['account', 'Chưa mở được nhóm Zalo.', ERROR_TEXTS.accountLoginExpired],
  [undefined, 'Không mở được nhóm.', ERROR_TEXTS.zaloLoginExpired],
  [undefined, 'Không thể tải bản sao lưu lúc này.', ERROR_TEXTS.accountLoginExpired],
  [undefined, FALLBACK, ERROR_TEXTS.loginExpired],
] as const)('a login that ended, in the domain %s of "%s"', (domain, fallback, text) => {
  expect(toDriverFriendlyErrorVi('Status code 401', fallback, domain)).toBe(text);
});

test.each<[error: unknown, text: string]>([
  [{userMessageVi: 'Nhóm này đã khóa trò chuyện.', error: 'GROUP_LOCKED'}, 'Nhóm này đã khóa trò chuyện.'],
  ['  Không tìm thấy tuyến này  (HTTP 404).\r\nThử lại sau.', 'Không tìm thấy tuyến này.'],
  ['ĐÃ HẾT CHỖ', 'ĐÃ HẾT CHỖ'],
  ['ắ'.repeat(240), 'ắ'.repeat(240)],
  ['ắ'.repeat(300), `${'ắ'.repeat(237)}...`],
])('%j is for the driver already', (error, text) => {
  expect(toDriverFriendlyErrorVi(error, FALLBACK)).toBe(text);
});

test.each<[error: unknown]>([
  [undefined],
  [404],
  [{message: 7}],
  [Object.assign(new Error('GROUP_LOCKED'), {userMessageVi: 'Nhóm này đã khóa trò chuyện.'})],
  ['Something went wrong'],
  ['fetch failed'],
  ['zpw_sek'],
  ['Lỗi zpw_sek của phiên này'],
  ['(HTTP 404)'],
  ['Máy chủ báo lỗi HTTP 404'],
  ['Lỗi: java.lang.IllegalStateException'],
  ["Không đọc được: TypeError: Cannot read properties of null (reading 'id')"],
  ['Không gửi được tin\n    at send (index.bundle:1:2)'],
  ['<!DOCTYPE html>\n<title>Trang không tồn tại</title>'],
  ['\n '.repeat(500_000)],
])('%j is not for the driver', error => {
  expect(toDriverFriendlyErrorVi(error, ` ${FALLBACK} `)).toBe(FALLBACK);
  expect(toDriverFriendlyErrorVi(error, ' ')).toBe(ERROR_TEXTS.unknown);
});

test.each([
  ['  ', undefined],
  ['Session kicked by server', 'Zalo đang đăng nhập ở thiết bị khác'],
  ['DUPLICATE_CONNECTION', 'Zalo đang đăng nhập ở thiết bị khác'],
  [new Error('Socket closed unexpectedly'), 'Kết nối đang gián đoạn, bấm Làm mới kết nối để thử'],
  ['Nhóm này đã khóa trò chuyện.', 'Nhóm này đã khóa trò chuyện.'],
])('the messenger says %j', (error, text) => {
  expect(formatZaloErrorVi(error)).toBe(text);
});
