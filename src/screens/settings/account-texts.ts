/*
 * Turns form input, failures and backup times of the account into Vietnamese texts for the driver.
 * Its functions keep no state, and the current time is passed in, so the same input gives the same
 * text. The form uses readPhone both through the check and for the number it sends, so what was
 * checked is what goes out.
 */
import {formatDayMonth, formatTimeOfDay, isDaysAgo} from '../../base/day-texts';
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import {finite, only, positive} from '../../base/guards';
import {mobileDigits} from '../../base/mobile-number';

export interface AccountForm {
  phone: string;
  displayName: string;
  password: string;
}

/**
 * Expects readPhone's result, as a separator left in would fail it. "0912345678" and
 * "+84912345678" pass; "091234567", one digit short, does not.
 */
const PHONE = new RegExp(`^(?:0|\\+?84)${mobileDigits()}$`);

/** As drivers write it: with blanks, dots or hyphens between the digits. */
export const readPhone = (typed: string) => typed.replace(/[\s.-]+/g, '');

/** The first field to mend, and what to tell the driver. */
export function findFormFault(
  {phone, displayName, password}: AccountForm,
  isRegistering: boolean,
): {field: keyof AccountForm; text: string} | undefined {
  // The order of the checks decides what the driver reads first: with a blank name and no
  // password, a registration is told of the name.
  const number = readPhone(phone);
  if (!number) return {field: 'phone', text: 'Vui lòng nhập số điện thoại.'};
  if (!PHONE.test(number)) {
    return {
      field: 'phone',
      text: 'Số điện thoại chưa đúng định dạng Việt Nam (10 số, bắt đầu bằng 03/05/07/08/09).',
    };
  }
  if (isRegistering && !displayName.trim()) {
    return {field: 'displayName', text: 'Vui lòng nhập tên hiển thị của bạn.'};
  }
  if (!password) return {field: 'password', text: 'Vui lòng nhập mật khẩu.'};
  // "năm_5" has five characters and fails; blanks count as well.
  if (password.length < 6) return {field: 'password', text: 'Mật khẩu cần ít nhất 6 ký tự.'};
  return undefined;
}

/**
 * The first match wins, so narrow patterns must stand before broad ones: "invalid credentials"
 * would otherwise be caught by the bare "invalid" of the last row.
 */
const FAILURES: readonly [words: RegExp, text: string][] = [
  [/401|unauthorized|invalid credentials|wrong password/i, 'Số điện thoại hoặc mật khẩu chưa đúng.'],
  [/409|already exists|duplicate/i, 'Số điện thoại này đã được đăng ký trước đó.'],
  [/400|invalid|password/i, 'Thông tin chưa hợp lệ. Kiểm tra lại số điện thoại và mật khẩu (tối thiểu 6 ký tự).'],
];

/** Why an action of the account failed. */
export function formatAccountErrorVi(error: unknown): string {
  // Null and undefined become an empty string, which matches no row and so leads to the fallback.
  const said = error instanceof Error ? error.message : String(error ?? '');
  const known = FAILURES.find(([words]) => words.test(said));
  return known?.[1] ?? toDriverFriendlyErrorVi(error, 'Không thể kết nối lúc này, vui lòng thử lại sau.', 'account');
}

/** Drivers know an account, not a cloud. */
export const sanitizeSyncMessageVi = (text: string) => text.replace(/\bcloud\b/gi, 'tài khoản');

/**
 * A number beyond the range of Date gives NaN from getTime(), so being positive is not enough.
 */
const readTime = only(positive, ms => finite(new Date(ms).getTime()) !== undefined);

/** "07:05 hôm nay", "23:50 hôm qua", "28/12 lúc 08:00"; nothing where there is no time. */
export function formatBackupTime(atMs: number | null, nowMs: number): string | undefined {
  const known = readTime(atMs);
  if (known === undefined) return undefined;
  const at = new Date(known);
  const time = formatTimeOfDay(at);
  // Goes by calendar days: at 09:00, a backup from 23:50 is only 9 hours 10 minutes old but reads
  // "hôm qua".
  if (isDaysAgo(at, 0, nowMs)) return `${time} hôm nay`;
  return isDaysAgo(at, 1, nowMs) ? `${time} hôm qua` : `${formatDayMonth(at)} lúc ${time}`;
}
