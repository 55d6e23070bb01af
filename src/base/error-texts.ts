import {isRecord, map, rawText} from './guards';

/** Whose login may have ended: the messenger's or that of the app's own account. */
type ErrorDomain = 'zalo' | 'account';

/** What the driver reads of the usual troubles. */
export const ERROR_TEXTS = {
  tooFast: 'Bạn thao tác hơi nhanh, vui lòng đợi một lát rồi thử lại.',
  offline: 'Không có kết nối mạng, vui lòng kiểm tra sóng 4G hoặc Wi-Fi rồi thử lại.',
  zaloLoginExpired: 'Phiên Zalo đã hết hạn, vui lòng quét lại mã QR để kết nối.',
  accountLoginExpired: 'Phiên tài khoản Pelmor đã hết hạn, vui lòng đăng nhập lại.',
  loginExpired: 'Phiên đăng nhập đã hết hạn, vui lòng đăng nhập lại.',
  forbidden: 'Bạn không có quyền thực hiện thao tác này.',
  busy: 'Hệ thống đang bận, vui lòng thử lại sau ít phút.',
  unknown: 'Đã có sự cố xảy ra, vui lòng thử lại.',
};

/** One short sentence for whatever failed: never a code, an English text or a stack trace. */
export function toDriverFriendlyErrorVi(error: unknown, fallback: string, domain?: ErrorDomain): string {
  const fallbackText = fallback.trim() || ERROR_TEXTS.unknown;
  const said = messageOf(error);
  const line = onOneLine(said);
  const trouble = TROUBLES.find(({words}) => words.test(line));
  if (trouble) return trouble.text ?? loginExpiredText(`${line} ${fallbackText}`, domain);
  if (STACK_TRACE.test(said)) return fallbackText;

  const clean = withoutStatusGroups(line);
  if (!clean || isTechnical(clean) || CODE.test(clean) || isForeign(clean)) return fallbackText;
  const [firstLine = ''] = said.split('\n');
  const first = withoutStatusGroups(onOneLine(firstLine));
  if (!first || isTechnical(first) || CODE_WORD.test(first)) return fallbackText;
  return first.length > 240 ? `${first.slice(0, 237)}...` : first;
}

/** Why the messenger did not do it, or nothing when nobody said so. */
export function formatZaloErrorVi(error: unknown): string | undefined {
  const said = messageOf(error);
  if (!said) return undefined;
  if (/duplicate|another device|kicked/i.test(said)) return 'Zalo đang đăng nhập ở thiết bị khác';
  return toDriverFriendlyErrorVi(said, 'Kết nối đang gián đoạn, bấm Làm mới kết nối để thử', 'zalo');
}

/** An error can be a whole page: its beginning says enough. */
export const readErrorText = map(rawText(4000), start => start.trim());

export const onOneLine = (text: string) => text.replace(/\s+/g, ' ');

function messageOf(error: unknown): string {
  if (error instanceof Error) return readErrorText(error.message) ?? '';
  const {userMessageVi, message, error: code} = isRecord(error) ? error : {message: error};
  return readErrorText(userMessageVi) || readErrorText(message) || readErrorText(code) || '';
}

/** Of texts on one line. An ASCII letter, digit or underscore beside it makes it another word. */
const anyWord = (...words: string[]) => new RegExp(`\\b(?:${words.join('|')})\\b`, 'i');
const STATUS = '(?:http ?|status ?(?:code ?)?)';

/** The first that fits decides. One without a text is a login that ended. */
const TROUBLES: readonly {words: RegExp; text?: string}[] = [
  {words: anyWord('rate[ _-]*limit(?:ed)?', 'too many requests', '429'), text: ERROR_TEXTS.tooFast},
  {
    words: anyWord(
      'network request failed|failed to fetch|network error|socket hang up|unable to resolve host|no internet|offline',
      'timeout|timed out|econnrefused|econnreset|econnaborted|enotfound|etimedout|err_network|err_internet_disconnected',
      'unknownhostexception|connectexception|sockettimeoutexception|aborterror',
    ),
    text: ERROR_TEXTS.offline,
  },
  {words: anyWord(`${STATUS}401`, 'unauthorized', 'token expired', 'invalid token')},
  {words: anyWord(`${STATUS}403`, 'forbidden'), text: ERROR_TEXTS.forbidden},
  {
    words: anyWord(`${STATUS}5\\d\\d`, 'internal server error', 'bad gateway', 'service unavailable'),
    text: ERROR_TEXTS.busy,
  },
];

function loginExpiredText(about: string, domain?: ErrorDomain): string {
  if (domain === 'zalo' || (!domain && ABOUT_ZALO.test(about))) return ERROR_TEXTS.zaloLoginExpired;
  return domain === 'account' || ABOUT_ACCOUNT.test(about) ? ERROR_TEXTS.accountLoginExpired : ERROR_TEXTS.loginExpired;
}

const ABOUT_ZALO = anyWord('zalo', 'qr', 'zpw', 'zpsid', 'cookie', 'nhóm');
const ABOUT_ACCOUNT = /tài khoản|pelmor|đăng nhập|sao lưu|đồng bộ|mật khẩu/i;

/** Looks back from the word, since many line breaks in a row would each be a start. */
const STACK_TRACE = /(?<=\n\s+)at\s/;

/** "(HTTP 404)" behind a sentence. */
const withoutStatusGroups = (line: string) => line.replace(/ ?\(HTTP ?\d+\)/gi, '').trim();

const isTechnical = (line: string) => TECHNICAL.some(mark => mark.test(line));
const TECHNICAL = [
  /(?:Syntax|Type|Reference|Range|URI|Eval|Abort)Error|JSON ?Parse|Unexpected (?:token|end of JSON|character)/i,
  /Cannot read propert|undefined is not|null is not|(?:Missing|Invalid) [a-z_]|Exception:|Error: /i,
  /\b(?:androidx?|com\.facebook|dalvik|java|kotlin|okhttp3)\.\w/i,
  /\bat [\w$.]+ ?\(/i,
  /<!doctype|<html/i,
  anyWord(`${STATUS}[45]\\d\\d`),
];

const CODE = /^[\w.:/-]+$/;
const CODE_WORD = /\b(?:[a-z]+_[a-z\d_]+|[A-Z]{2,}_[A-Z\d_]+)\b/;

const isForeign = (line: string) =>
  !VIETNAMESE_LETTER.test(line) && (CODE_WORD.test(line) || ENGLISH_WORD.test(line) || ASCII.test(line));
const VIETNAMESE_LETTER = /[à-ãèéêìíò-õùúýăđĩũơưạ-ỹ]/i;
const ENGLISH_WORD = anyWord(
  'error|failed|failure|invalid|missing|unable|timeout|timed out|socket|closed|null|undefined|exception|denied',
  'unavailable|not found|bad request|rejected|cannot|could not|expected|unexpected|unhandled|corrupt|malformed',
  'empty response|parse|decode|encode|permission',
);
/** All of ASCII but "_" and "|". */
const ASCII = /^[ -^`-{}~]*$/;
