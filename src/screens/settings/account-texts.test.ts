/*
 * Checks the account texts against tables of cases: which form fault is told first, how a backup's
 * time reads, how failures are worded and how "cloud" is replaced. Dates are built from local
 * parts and "now" is fixed, so neither the day nor the time zone of the run should matter.
 */
import {expect, test} from 'vitest';
import {
  type AccountForm,
  findFormFault,
  formatAccountErrorVi,
  formatBackupTime,
  sanitizeSyncMessageVi,
} from './account-texts';

/**
 * A valid new account that each row changes in part. Six blanks pass as a password because its
 * length is counted untrimmed.
 */
const good = {phone: '0912345678', displayName: 'An', password: '      '};
// A row without a fault expects an empty text, hence /^$/. Rows with several faults pin the order:
// phone, name, password.
test.each<[Partial<AccountForm>, keyof AccountForm | undefined, RegExp]>([
  [{}, undefined, /^$/],
  [{phone: ' 091 234.56-78 '}, undefined, /^$/],
  [{phone: '+84912345678'}, undefined, /^$/],
  [{phone: '0212345678'}, 'phone', /định dạng/],
  [{phone: '091234567'}, 'phone', /định dạng/],
  [{phone: '09123456789'}, 'phone', /định dạng/],
  [{phone: ' ', displayName: '', password: ''}, 'phone', /nhập số/],
  [{displayName: ' ', password: ''}, 'displayName', /tên/],
  [{password: ''}, 'password', /nhập mật khẩu/],
  [{password: 'năm_5'}, 'password', /6 ký tự/],
])('of a new account with %j the driver mends %s first', (fields, field, text) => {
  const fault = findFormFault({...good, ...fields}, true);
  expect([fault?.field, fault?.text ?? '']).toEqual([field, expect.stringMatching(text)]);
});

/**
 * At 09:00 on 1 January, "yesterday" crosses the end of a year, and 2 January lies ahead and is
 * told by its date.
 */
const now = new Date(2027, 0, 1, 9).getTime();
test.each([
  [new Date(2027, 0, 1, 7, 5), '07:05 hôm nay'],
  [new Date(2026, 11, 31, 23, 50), '23:50 hôm qua'],
  [new Date(2026, 11, 29, 8), '29/12 lúc 08:00'],
  [new Date(2027, 0, 2), '02/01 lúc 00:00'],
  [new Date(0), undefined],
  [new Date(Number.NaN), undefined],
])('a backup of %s is told as %s', (at, text) => {
  expect(formatBackupTime(at.getTime(), now)).toBe(text);
});

test.each([
  [new Error('Request failed: 401'), 'Số điện thoại hoặc mật khẩu chưa đúng.'],
  [new Error('Duplicate key'), 'Số điện thoại này đã được đăng ký trước đó.'],
  ['invalid token', 'Thông tin chưa hợp lệ. Kiểm tra lại số điện thoại và mật khẩu (tối thiểu 6 ký tự).'],
  [new Error('Vui lòng đăng nhập tài khoản trước'), 'Vui lòng đăng nhập tài khoản trước'],
  [undefined, 'Không thể kết nối lúc này, vui lòng thử lại sau.'],
])('the failure %s is told as "%s"', (error, text) => {
  expect(formatAccountErrorVi(error)).toBe(text);
});

// "Cloudflare" must stay whole, while "Cloud" and "cloud" are both replaced.
test('the driver reads of his account, not of a cloud', () => {
  expect(sanitizeSyncMessageVi('Đã tải lên Cloud, xem cloud của Cloudflare')).toBe(
    'Đã tải lên tài khoản, xem tài khoản của Cloudflare',
  );
});
