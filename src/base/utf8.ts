export {utf8ToBytes} from '@noble/hashes/utils.js';

const {TextDecoder} = globalThis as {TextDecoder?: new () => {decode(bytes: Uint8Array): string}};
const decoder = TextDecoder && new TextDecoder();

/** Some phones' engines have no decoder of their own. */
export const bytesToUtf8 = (bytes: Uint8Array): string => decoder?.decode(bytes) ?? decodeUtf8(bytes);

/** Not the first byte of a character. */
const isWithin = (byte = 0): boolean => byte >> 6 === 2;

/** What fewer bytes can say is no character. */
const LEAST = [0, 0x80, 0x800, 0x10000];

/** Of the two signs that UTF-16 writes an emoji with. */
const isHalf = (code: number) => code >= 0xd800 && code < 0xe000;

function decodeUtf8(bytes: Uint8Array): string {
  let text = '';
  for (let at = 0; at < bytes.length; ) {
    const first = bytes[at++] ?? 0;
    const length = first < 0xc0 ? 0 : first < 0xe0 ? 1 : first < 0xf0 ? 2 : 3;
    let more = length;
    let code = more ? first & (0x3f >> more) : first;
    // A character that was cut through ends where the next one begins.
    for (; more > 0 && isWithin(bytes[at]); more--) code = (code << 6) | ((bytes[at++] ?? 0) & 0x3f);
    const isWhole = more === 0 && !isWithin(first) && code >= (LEAST[length] ?? 0) && code <= 0x10ffff;
    text += isWhole && !isHalf(code) ? String.fromCodePoint(code) : '\ufffd';
  }
  return text;
}
