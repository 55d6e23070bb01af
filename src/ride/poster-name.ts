import {stripVietnameseDiacritics} from '../core/text/ride-text';

/** How the poster is called, in lower case: "hùng" of "Hùng Taxi Nội Bài". Empty where the name has no letter. */
export function extractGivenName(senderName?: string): string {
  const name = keepNameOnly(senderName);
  const words = name.match(/[\p{L}\p{Nd}]+/gu) ?? [];
  const folded = words.map(stripVietnameseDiacritics);
  while (folded.length > 1) {
    const size = countTrade(folded);
    if (size === 0) break;
    folded.length -= size;
  }
  const last = words[folded.length - 1] ?? '';
  return (LETTER.test(last) ? last : (name.match(LETTERS)?.at(-1) ?? '')).toLowerCase();
}

export const extractGivenNameInitial = (senderName?: string): string => initialOf(extractGivenName(senderName));

/** Of the whole name: "t" of "Trần Văn Nam". */
export const extractFullNameInitial = (senderName?: string): string =>
  initialOf(keepNameOnly(senderName).match(LETTERS)?.[0] ?? '');

/** A string gives its characters whole, be they two units long. */
const initialOf = ([first = '']: Iterable<string>) => first.toLowerCase();

const LETTER = /\p{L}/u;
const LETTERS = /\p{L}+/gu;

/** Without phone numbers and what stands in brackets. */
function keepNameOnly(senderName = ''): string {
  const name = dropParts(dropParts(senderName.normalize('NFC'), /\([^)]*\)/g, ')'), /\[[^\]]*\]/g, ']');
  return name.replace(/(?<![\p{L}\d])0?\d{8,11}(?![\p{L}\d])/gu, ' ');
}

/** Behind the last closing bracket every opening one would search to the end of the text. */
function dropParts(text: string, part: RegExp, closing: string): string {
  const end = text.lastIndexOf(closing) + 1;
  return text.slice(0, end).replace(part, ' ') + text.slice(end);
}

/** How many of the last words tell the poster's trade, car or region. */
function countTrade(words: readonly string[]): number {
  const endsWith = (phrase: readonly string[]) =>
    phrase.length < words.length && phrase.every((word, i) => word === words[words.length - phrase.length + i]);
  const phrase = TRADE_PHRASES.find(endsWith);
  const last = words.at(-1) ?? '';
  return phrase?.length ?? (TRADE_WORDS.has(last) || !LETTER.test(last) ? 1 : 0);
}

const TRADE_PHRASES: readonly (readonly string[])[] = [
  'tan son nhat,xe tien chuyen,xe dich vu,ha noi,noi bai,san bay,xe ghep,ghep xe,nha xe,dieu hanh,du lich,hai phong',
  'quang ninh,nam dinh,thai binh,tp hcm,sai gon,da nang,bac ninh,bac giang,vinh phuc,hung yen,hai duong,ninh binh',
  'thanh hoa,nghe an,lao cai,sa pa,tien chuyen,xe khach,dich vu,4 cho,5 cho,7 cho,9 cho,16 cho',
].flatMap(line => line.split(',').map(phrase => phrase.split(' ')));

const TRADE_WORDS: ReadonlySet<string> = new Set(
  [
    'taxi limousine limo car auto express vip hn nb sb hp qn sg hcm dn 4c 5c 7c 9c 16c',
    '4cho 5cho 7cho 9cho 16cho xe ghep nhaxe xeghep sanbay sapa',
  ].flatMap(line => line.split(' ')),
);
