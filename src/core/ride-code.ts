/** The number by which a dispatcher tells his offers apart: "88" of "#88 Nội Bài về Cầu Giấy 280k". Else empty. */
export function extractMessageRideCode(messageText = ''): string {
  const text = messageText.normalize('NFC').trim();
  for (const form of FORMS) {
    const code = form.exec(text)?.[1];
    if (code) return code;
  }
  return '';
}

const PEOPLE_AND_SEATS = 'kh[aá]ch|v[eé]|ch[oỗ]|ng[uư][oờ]i';
const TIMES = 'ph[uú]t|gi[oờ]';
/** Whole words only: "12 Cầu Giấy" is no "12 c". */
const SHORT_UNITS = '(?:km?|tr|[chgp])(?![\\p{L}\\d_])';
const SIGN = '\\s*(?:[:.#-]\\s*)?';
const WHOLE = '(?![a-z\\d_])';

/** The first that finds a code counts. */
const FORMS: readonly RegExp[] = [
  // #88, mã số: A12, ms 5
  new RegExp(
    `(?<![^\\s([{,;-])(?:#|m[aã](?:\\s*(?:s[oố]|cu[oố]c|chuy[eế]n|đ[oơ]n))?|ms|code|id)${SIGN}([a-z]?\\d{1,5})${WHOLE}`,
    'iu',
  ),
  // 88. Nội Bài, cuốc 12 Nội Bài; not "4 chỗ Nội Bài"
  new RegExp(
    '^(?:(?:cu[oố]c|đ[oơ]n|chuy[eế]n|s[oố])\\s+)?(\\d{1,4})(?:\\s*[.):–-]\\s+|' +
      `\\s+(?=[a-z\\u00c0-\\u1ef9])(?!${SHORT_UNITS}|${PEOPLE_AND_SEATS}|${TIMES}|tri[eệ]u))`,
    'iu',
  ),
  // số 88, (88), [88 Nội Bài]
  new RegExp(
    `(?:(?<![\\p{L}\\d_])s[oố]${SIGN}|[([])(\\d{1,4})` +
      `(?:[)\\]]|${WHOLE}(?!:\\d|\\.\\d{3}|\\s*(?:${PEOPLE_AND_SEATS}|km|${TIMES})))`,
    'iu',
  ),
];
