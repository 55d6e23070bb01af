import {ERROR_TEXTS, onOneLine, readErrorText, toDriverFriendlyErrorVi} from '../base/error-texts';

/** What the driver reads when the server refuses: its own sentence, if it wrote one for him. */
export function formatFriendlyServerError(status: number, serverError: unknown, fallback: string): string {
  if (status === 429) return ERROR_TEXTS.tooFast;
  const said = onOneLine(readErrorText(serverError) ?? '');
  if (/\bl(?:at|ng) /i.test(said)) return 'Vị trí hiện nằm ngoài phạm vi bản đồ Việt Nam.';
  if (said && !NOT_FOR_DRIVERS.some(mark => mark.test(said))) {
    const sentence = said.replace(/\bZalo ID\b/gi, 'tài khoản này').replace(/\bCloud\b/gi, 'máy chủ');
    return toDriverFriendlyErrorVi(sentence, fallback, 'account');
  }
  if (status === 401) return ERROR_TEXTS.loginExpired;
  return status >= 500 ? ERROR_TEXTS.busy : fallback;
}

const NOT_FOR_DRIVERS = [
  /^[A-Z\d_:-]+$/,
  /không hợp lệ ?: ?[\w.-]/i, // and the name of a field
  /HTTP ?\d|internal server error|ECONNREFUSED|fetch failed/i,
];
