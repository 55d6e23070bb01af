import {ERROR_TEXTS} from '../../base/error-texts';

/** What went wrong, as the app tells it to the driver. */
const MESSAGES_VI = {
  QR_EXPIRED: 'Phiên đăng nhập Zalo đã hết hạn. Vui lòng quét mã QR để đăng nhập lại.',
  DUPLICATE_CONNECTION: 'Zalo vừa được mở ở nơi khác. Vui lòng đăng nhập lại để tiếp tục nhận cuốc.',
  AUTH_FAILED: 'Chưa đăng nhập được Zalo. Vui lòng thử lại.',
  RATE_LIMITED: ERROR_TEXTS.tooFast,
  NETWORK: 'Chưa kết nối được với Zalo. Vui lòng kiểm tra mạng rồi thử lại.',
  UNKNOWN: 'Zalo chưa xác nhận thao tác này. Vui lòng xem lại đoạn chat trước khi thử lần nữa.',
  /** Logged out, or never logged in. */
  DISPOSED: 'Chưa có kết nối Zalo. Vui lòng đăng nhập Zalo rồi thử lại.',
  API_ERROR: 'Zalo từ chối thao tác này. Vui lòng thử lại sau.',
  INVALID_RESPONSE: 'Zalo trả lời không đúng dạng. Vui lòng xem lại trước khi thử lần nữa.',
  INVALID_INPUT: 'Nội dung gửi đi chưa hợp lệ. Vui lòng kiểm tra lại.',
};
const messages = new Map(Object.entries(MESSAGES_VI));

export type ZaloErrorCode = keyof typeof MESSAGES_VI;

interface ZaloErrorDetails {
  /** The messenger's own number of the error. */
  errorCode?: number | undefined;
  httpStatus?: number | undefined;
  /** After a refused send: when the next one may pass. */
  retryAfterMs?: number | undefined;
  userMessageVi?: string | undefined;
}

/** Every failure of the client. The message is for developers. */
export class ZaloDirectError extends Error {
  override readonly name = 'ZaloDirectError';
  readonly code: ZaloErrorCode;
  readonly errorCode: number | undefined;
  readonly httpStatus: number | undefined;
  readonly retryAfterMs: number | undefined;
  readonly userMessageVi: string;

  constructor(code: ZaloErrorCode, message: string, details: ZaloErrorDetails = {}) {
    super(message);
    this.code = code;
    this.errorCode = details.errorCode;
    this.httpStatus = details.httpStatus;
    this.retryAfterMs = details.retryAfterMs;
    this.userMessageVi = details.userMessageVi ?? getZaloErrorMessageVi(code, details.retryAfterMs);
  }
}

export function getZaloErrorMessageVi(code: ZaloErrorCode, retryAfterMs?: number): string;
export function getZaloErrorMessageVi(code: string, retryAfterMs?: number): string | undefined;
export function getZaloErrorMessageVi(code: string, retryAfterMs = 0): string | undefined {
  if (code !== 'RATE_LIMITED' || retryAfterMs <= 0) return messages.get(code);
  const seconds = Math.ceil(retryAfterMs / 1000);
  return `Đang gửi tin quá nhanh để bảo vệ tài khoản Zalo. Vui lòng chờ ${seconds} giây.`;
}

/** For developers, of whatever was thrown. */
export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
