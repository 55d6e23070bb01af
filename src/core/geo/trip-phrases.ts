import {stripVietnameseDiacritics} from '../text/ride-text';
import {speakNorthern} from '../text/spelling/southern-words';
import {anyOf} from '../text/words';
import {getVnOldAddressAtlas, type PlaceSpan} from './address-atlas';
import {getAdminLevel12Keys} from './corridor-place-index';
import {normalizeVnGeoText} from './geo-text';
import {tellsWhere} from './place-spans';

/** What an offer writes for its pickup and for its drop-off, folded; both null where nothing parts them. */
interface TripPhrases {
  originText: string | null;
  destText: string | null;
}

export function splitOriginDestPhrases(rawText: string): TripPhrases {
  const oneLine = stripVietnameseDiacritics(speakNorthern(rawText).replace(TICKETS, ' ').replace(/\s+/g, ' '));
  const text = NO_PLACES.reduce((rest, pattern) => rest.replace(pattern, ' ').replace(/ {2,}/g, ' '), oneLine);
  const parts = text.split(ARROW);
  const verb = isDropOff(rawText.normalize(), PICKUP.test(oneLine)) ? LEADING_VERB : LEADING_DIRECTION;
  const byArrow = pickPhrases(parts, verb);
  if (byArrow) return byArrow;
  const splitBy = (separator: RegExp) =>
    pickPhrases(
      parts.flatMap(part => part.split(separator)),
      verb,
    );
  const byDash = splitBy(DASH);
  if (byDash && !isChatter(byDash.destText)) return obeyVerb(byDash);
  const byDropOff = () => (PICKUP.test(oneLine) ? splitBy(DROP_OFF) : undefined);
  return splitBy(VERB_BESIDE_TEMPLES) ?? splitBy(VERB) ?? byDropOff() ?? {originText: null, destText: null};
}

/** "Đón Hà Nội, trả Vinh", but not "Sài Gòn về Trà Vinh". */
const isDropOff = (rawText: string, hasPickup: boolean) =>
  /trả(?!\p{L})/iu.test(rawText) || (hasPickup && !/trà(?!\p{L})/iu.test(rawText));

/** The first part that can name a place is the pickup, all behind it the drop-off. */
function pickPhrases(parts: readonly string[], leadingVerb: RegExp) {
  const folded = parts.map(part => normalizeVnGeoText(NAMES.exec(part)?.[0] ?? '')).filter(part => part.length > 1);
  const first = folded.findIndex(isMeaningfulLocationChunk);
  if (first < 0) return undefined;
  const destText = folded
    .slice(first + 1)
    .map(part => part.replace(leadingVerb, ''))
    .filter(part => part !== '')
    .join(' ');
  return isMeaningfulLocationChunk(destText)
    ? {originText: stripLeadingNoise(folded[first] ?? ''), destText}
    : undefined;
}

/** "tu my dinh" begins with noise, "tu son" is a town, and "tu ky hai duong" a longer name than "ky hai". */
function stripLeadingNoise(folded: string): string {
  const [noise] = LEADING_NOISE.exec(folded) ?? [];
  if (!noise) return folded;
  const name = folded.slice(noise.length);
  const asName = `${noise.trim().split(' ').at(-1)} ${name}`;
  const [withNoise, without] = [asName, name].map(text => findPlaces(text.split(' ', 6).join(' ')));
  return withNoise?.[0]?.startIdx === 0 && countWords(withNoise) > countWords(without) + 1 ? asName : name;
}

const countWords = (places: readonly PlaceSpan[] = []) =>
  places.reduce((count, {startIdx, endIdx}) => count + endIdx - startIdx, 0);

/** A verb parts a trip more surely than a dash, which also stands between a street and its town. */
function obeyVerb(byDash: {originText: string; destText: string}) {
  const {originText, destText} = byDash;
  const [start, street] = cutAtVerb(originText);
  if (street && findPlaces(start).length > 0) return {originText: start, destText: `${street} ${destText}`};
  const [town, target] = cutAtVerb(destText);
  const isTown = findPlaces(town).some(({candidates}) => candidates.some(({level}) => level === 1 || level === 2));
  if (!isTown || findPlaces(target).length === 0) return byDash;
  const both = `${originText} ${town}`;
  return isOnePlace(both) || !findPlaces(originText).some(tellsWhere) ? {originText: both, destText: target} : byDash;
}

function cutAtVerb(folded: string): [before: string, behind: string] {
  const verb = VERB.exec(folded);
  return verb ? [folded.slice(0, verb.index).trim(), folded.slice(verb.index).replace(LEADING_VERB, '')] : [folded, ''];
}

const findPlaces = (text: string) => getVnOldAddressAtlas().findPlacesInSpan(text);

const isOnePlace = (text: string) =>
  findPlaces(text).some(
    ({startIdx, endIdx, candidates}) =>
      startIdx === 0 && endIdx === text.split(' ').length && candidates.some(({level}) => level > 1),
  );

/** "gia 300k" is talk, "gia lam" a district. */
const isChatter = (folded: string) =>
  CHATTER.test(folded) && !getAdminLevel12Keys().has(folded.split(' ', 2).join(' '));

/** Whether folded words hold more than noise. */
export const isMeaningfulLocationChunk = (folded: string) => /[a-z]{2}/.test(folded.replace(LEADING_NOISE, ''));

const URGENCY_CODES = ['csct', 'cnct', 'nnct', 'snct', 'cact', 'ctct', 'ntct'];

/** The last is what phone keyboards give. */
export const ARROW_MARKS = ['-+>', '=>', '→', '⇒', '>{2,}', '—', '–', '-{2,}', '[➔➜➡]'];

export const DIRECTION_VERBS = ['di', 've', 'len', 'xuong', 'ra', 'vao', 'sang', 'toi', 'den'];

/** Said before the pickup; as all words here, folded, and some are patterns. */
export const LEADING_NOISE_TOKENS = [
  ...URGENCY_CODES,
  ...['pl', 'ph', 'free', 'fri+', 're{2,}r?', 'ghep', 'bao xe', 'bx\\d*', 'x(?:[4-9]|16)', 'kcx7', 'kc7', 'tgct'],
  ...['ctoc', 'lich', 'ban tai', '[12]c', 'do nho', 'do be', 'ho so', 'gui do', 'gui hang', '1eg', '[123]ghep', 'yc'],
  ...['ae', 'vv', 'tv', 'cl', 'ktly', 'ktlyg', 'lyg', 'dbcl', 'tk', 'map', 'tu', 'don', 'tai', 'o'],
];

/** What begins with one of these behind a dash is talk, no drop-off. */
export const DEST_CHATTER_LEADS = [
  ...['xe nao', 'xe dang', 'khach', 'ko', 'khong', 'ae', 'lh', 'alo', 'ib', 'chot', 'ghep', 'map', 'gia', 'phi'],
  ...['phe', 'cuoc', 'giao', 'nhan', 'xin', 'free\\w*', 'fri\\w*'],
];

const DAY_PART = '(?:sang|trua|chieu|toi|dem)\\b';
const DEADLINE_PART = '(?:sang|trua|chieu|toi)\\b';
/** "2 ghep" is no time. */
const HOUR_UNIT = ' ?(?:gio|[hg:])(?![a-z]) ?\\d{0,2}';
const CLOCK = `\\b\\d{1,2}${HOUR_UNIT}(?: ?kem ?\\d{0,2})?`;
const HOUR = `\\b\\d{1,2}(?:${HOUR_UNIT})?`;
const UNTIL = '\\b(?:den|toi|truoc|trc)\\b';
const LIMIT = `(?:${CLOCK}|\\d+ ?(?:p|phut|ph|'|t|tieng|gio)(?!\\w)|${DEADLINE_PART})`;

/** "2 vé", but not "quận 9 về Vũng Tàu". Where the accents are missing, a word behind it tells them apart. */
const TICKETS = /\b\d+(?: ?vé|ve)(?!\p{L})/giu;

/** Removed one after the other, each from what the ones before it left. */
const NO_PLACES = [
  '0\\d{8,10}',
  '[•·|]+',
  `\\b(?:${URGENCY_CODES.join('|')})\\b(?: ?(?:\\+/?-|[-–—]+|${UNTIL}) ?${LIMIT})+`,
  `\\b(?:(?:tu (?:bay )?gio|trong ngay|giao|nhan|don) )?${UNTIL} (?:${CLOCK}|${DEADLINE_PART})`,
  `\\b${DAY_PART} (?:nay|mai|gio|som|hom (?:nay|qua)|t[2-7]|thu [2-7]|cn|chu nhat)\\b`,
  `\\b(?:buoi|trong|dmm?) ${DAY_PART}`,
  '\\bho so\\b', // Hồ is a town.
  `${HOUR} ${DAY_PART}`,
  `${HOUR} ?(?:[-–—]+|\\.{2,}>?|\\.?-+>|\\b(?:den|toi)\\b) ?${CLOCK}`,
  CLOCK,
  "\\b\\d+(?:[.,]\\d+){0,2} ?(?:k|tr|trieu|cho|khach|ve(?! ?[a-z])|ghe|nguoi|p|phut|ph|'|t|tieng|eg|ghep|c|km|d)(?!\\w)",
].map(pattern => new RegExp(pattern, 'g'));

const ARROW = new RegExp(anyOf(ARROW_MARKS));
const VERBS = DIRECTION_VERBS.join('|');
/** Not within a name: "my dinh-noi bai" may be one. */
const DASH = new RegExp(`(?: -|- )(?: ?(?:${VERBS})\\b)?`);
/** Not in Kiến Xương and Quảng Xương. */
const VERB = new RegExp(`\\b(?<!\\b(?:kien|quang) (?=xuong))(?:${VERBS})\\b`);
/** "den lu" is a temple; "den hung yen" may lead to one or to a province, so it parts a text that nothing else does. */
const VERB_BESIDE_TEMPLES = new RegExp(
  `(?!\\bden (?:lu|hung|tran|do|ngoc|ba|mau|thanh|chua|mieu|cung)\\b)${VERB.source}`,
);

/** "Đón X, trả Y", but not "đón Trà Cổ" and "kiểm tra". */
const DROP_OFF = /\btra\b(?<!\b(?:don|kiem) tra)/;
const PICKUP = /\bdon\b/;

/** From the first letter or digit to the last: "noi bai - 350k" leaves a dash behind. */
const NAMES = /[a-z\d](?:.*[a-z\d])?/;
const LEADING_NOISE = new RegExp(`^(?:${anyOf(LEADING_NOISE_TOKENS)}\\b[^a-z\\d]*)+`);
const LEADING_DIRECTION = new RegExp(`^(?:${VERBS})\\b[^a-z\\d]*`);
const LEADING_VERB = new RegExp(`^(?:${VERBS}|tra)\\b[^a-z\\d]*`);
const CHATTER = new RegExp(`^${anyOf(DEST_CHATTER_LEADS)}\\b`);
