import {stripVietnameseDiacritics} from '../text/ride-text';
import {VN_GEO_ABBREVIATIONS} from './geo-words';

/** The form in which place names are compared: folded, without punctuation, the common short forms written out. */
export function normalizeVnGeoText(text: string): string {
  const plain = stripVietnameseDiacritics(text)
    .replace(/\b([a-z])\.([a-z])\b/g, '$1$2') // h.n
    .replace(/[\s.,;/()[\]{}|+•·]+/g, ' ')
    .trim();
  const written = SHORT_FORM.test(plain) ? REWRITES.reduce((name, [from, to]) => name.replace(from, to), plain) : plain;
  return VN_GEO_ABBREVIATIONS.get(written) ?? written;
}

/** "quan ba dinh" becomes "ba dinh". What would be too short by itself keeps its word: "quan 3", "tinh hue". */
export function stripLeadingAdminWord(text: string): string {
  const name = text.replace(ADMIN_WORD, '').trim();
  return name.includes(' ') || name.length >= 5 ? name : text;
}

export const ADMIN_WORD = /^(?:thanh\s+pho|tinh|quan|huyen|thi\s+xa|phuong|xa|thi\s+tran|(?:t[pxt]|[qhpx])\.?)\s+/i;

/** Most names hold none, and need no rewriting. */
const SHORT_FORM = /\b(?:t[pxt]|bx|ctoc|sb|bv|kdt|[qp](?= ?\d))/;

/** What follows "bx" where that is a bus station, folded: a pattern. */
export const STATIONS = [
  'my dinh|giap bat|nuoc ngam|yen nghia|gia lam|son tay|thai binh|tien hai|niem nghia|cau rao|vinh niem|thuong ly',
  'lac long|mien dong|mien tay|an suong|nga tu ga|cho lon|bai chay|ha long|quang ninh|hai phong|nam dinh|ninh binh',
  'hai duong|bac ninh|bac giang|thai nguyen|lang son|lao cai|vinh|thanh hoa|hung yen|phu ly|viet tri|phu tho|hoa binh',
  'da nang|can tho|trung tam|khach|tinh|cu|moi|phia nam|phia bac|phia dong|phia tay|huyen|thi tran',
].join('|');

/** Not the words that people and rides are told by: "tt ve" is no township. */
const NAME_FOLLOWS =
  '(?!(?:di|ve|len|xuong|ra|vao|sang|den|toi|csct|cnct|nnct|free|fri|ghep|bx|bao)\\b)(?=[a-z]{2,}\\b)';

/** Each sees what those before it made. */
const REWRITES: readonly (readonly [RegExp, string])[] = [
  [/\btp ?hcm\b/g, 'ho chi minh'],
  [new RegExp(`\\bbx (?=(?:${STATIONS})\\b)`, 'g'), 'ben xe '],
  [/\bctoc /g, 'cao toc '],
  [/\bsb /g, 'san bay '],
  [/\bbv /g, 'benh vien '],
  [/\bkdt /g, 'khu do thi '],
  [new RegExp(`\\btt ${NAME_FOLLOWS}`, 'g'), 'thi tran '],
  [/\btx /g, 'thi xa '],
  [new RegExp(`\\btp ${NAME_FOLLOWS}`, 'g'), 'thanh pho '],
  [/\bq ?(\d{1,2})\b/g, 'quan $1'],
  [/\bp ?(\d{1,2})\b/g, 'phuong $1'],
];
