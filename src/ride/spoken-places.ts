import {lastOnly, remember} from '../base/remember';
import {STATIONS} from '../core/geo/geo-text';
import {isNamesake, nameDistrict} from '../core/places/more-names';
import type {LocationHit} from '../core/text/places/location-hits';
import {foldWords} from '../core/text/ride-text';

type Name = string | null | undefined;

interface SpokenEndpointsInput {
  /** The offer as typed. */
  rawText: string;
  originId?: Name;
  destId?: Name;
  locationHits?: readonly Pick<LocationHit, 'locationId' | 'matchedAlias'>[];
  /** The places beside the driver's road. */
  corridorPickupName?: Name;
  corridorDropoffName?: Name;
  /** The filter's terms. */
  matchedFreeTextOrigin?: Name;
  matchedFreeTextDest?: Name;
  /** As the dictionary calls the places. */
  canonicalOriginName?: Name;
  canonicalDestName?: Name;
}

/** The names to speak: the poster's own words where a driver understands them by ear. */
export const resolveSpokenRideEndpoints = (ride: SpokenEndpointsInput): {originName: string; destName: string} => ({
  originName: resolveOneSpokenEndpoint('origin', ride),
  destName: resolveOneSpokenEndpoint('dest', ride),
});

type Role = 'origin' | 'dest';

export const SPOKEN_FALLBACKS: Record<Role, string> = {origin: 'Điểm đón', dest: 'Điểm đến'};

export function resolveOneSpokenEndpoint(role: Role, ride: SpokenEndpointsInput): string {
  const {rawText} = ride;
  const rawKey = readPost(rawText).key;
  const isOrigin = role === 'origin';
  const corridor = (isOrigin ? ride.corridorPickupName : ride.corridorDropoffName)?.trim() ?? '';
  const free = (isOrigin ? ride.matchedFreeTextOrigin : ride.matchedFreeTextDest)?.trim() ?? '';
  const canonicalName = (isOrigin ? ride.canonicalOriginName : ride.canonicalDestName) ?? '';

  const alias = chooseAlias(role, ride, canonicalName);
  const canonical = cleanCanonicalForSpeech(canonicalName, alias || rawKey, foldWords(free));
  if (AMBIGUOUS_ALIAS.test(alias) && canonical) return canonical;

  const phrase = extractRawPhraseForAlias(rawText, alias) ?? '';
  const spoken = expandSpokenPlaceShorthands(phrase);
  if (!isReadableSpokenPlaceName(spoken)) {
    if (isReadableSpokenPlaceName(corridor)) return corridor;
    const spokenFree = expandSpokenPlaceShorthands(free);
    // "Trà Vinh" is what the driver wants to hear, and not "miền tây", as he calls all that lies there.
    const isSaid = isReadableSpokenPlaceName(free) && ` ${rawKey} `.includes(` ${foldWords(free)} `);
    return (isSaid && spokenFree) || canonical || spokenFree || SPOKEN_FALLBACKS[role];
  }

  const key = foldWords(spoken);
  const fullKey = spokenKey(canonical);
  const isInFull = fullKey.startsWith(`${key} `) && ` ${rawKey} `.includes(` ${fullKey} `); // "sân bay Vinh"
  if (isInFull || ` ${fullKey}`.endsWith(` ${key}`)) return canonical;
  if (!ACCENTED.test(phrase)) {
    const accented = [corridor, ACCENTED.test(free) ? free : ''].find(name => spokenKey(name) === key);
    if (accented) return accented;
  }
  const isCorridorNamed = ` ${rawKey} `.includes(` ${foldWords(corridor)} `) && spokenKey(corridor) !== key;
  return isCorridorNamed && isReadableSpokenPlaceName(corridor) ? corridor : spoken;
}

/** The words by which the offer names the place: of several the first that can be spoken as typed. */
function chooseAlias(role: Role, ride: SpokenEndpointsInput, canonicalName: string): string {
  const {rawText, originId, destId, locationHits = []} = ride;
  const locationId = role === 'origin' ? originId : destId;
  const hits = locationId ? locationHits.filter(hit => hit.locationId === locationId) : [];
  // "Ecopark đi Phố Nối": both lie in Hưng Yên, so the ride ends at the last name.
  const isOnlyPlace = hits.length > 1 && hits.length === locationHits.length;
  if (role === 'dest' && isOnlyPlace) return hits.at(-1)?.matchedAlias ?? '';
  // By "Trường Chinh" alone the driver would think of the street in Hà Nội, so the town behind it is spoken, too.
  const withTown = ({matchedAlias: alias, locationId: id}: (typeof hits)[number], i: number) =>
    isNamesake(alias, id) && hits[i + 1] ? `${alias} ${hits[i + 1]?.matchedAlias}` : alias;
  // "Q3 - Nhà Bè": the last name is the drop-off's alone. The first is the pickup, unless it is the town: "SG: GV - Nhà Bè".
  const isBesideDropOff = role === 'origin' && originId === destId;
  const aliases = [...new Set(hits.map(withTown))].slice(0, isBesideDropOff ? -1 : undefined);
  const isSpeakable = (alias: string) =>
    (isBesideDropOff && nameDistrict(alias, locationId ?? '')) ||
    isReadableSpokenPlaceName(expandSpokenPlaceShorthands(extractRawPhraseForAlias(rawText, alias) ?? ''));
  // "LC Sapa": the town is too short to be spoken as typed, but the dictionary calls it so, too.
  const isTown = (alias: string) => foldWords(canonicalName).endsWith(` ${alias}`);
  return (aliases.length > 1 && (aliases.find(isSpeakable) ?? aliases.find(isTown))) || (aliases[0] ?? '');
}

/** Each stands for several places; the dictionary settled which. */
const AMBIGUOUS_ALIAS = /\b(?:th|hd|vt)$/;

/** "bv K3" and "Bệnh viện K3" are the same to the ear. */
const spokenKey = (name: string) => foldWords(expandSpokenPlaceShorthands(name));

const ACCENTED = /[\u00c0-\u024f\u1e00-\u1eff]/;

/** Of "Nghệ An / Vinh" the one that the offer names, or else the driver's filter. */
export function cleanCanonicalForSpeech(name: string, ...rawKeys: string[]): string {
  const parts = name.split(' / ').flatMap(part => part.trim() || []);
  const named = rawKeys.flatMap(key => parts.filter(part => key.includes(foldWords(part))));
  return named[0] ?? parts[0] ?? name.trim();
}

/** The words of an alias as the poster typed them. */
export function extractRawPhraseForAlias(rawText: string, alias: string): string | null {
  const keys = foldWords(alias).split(' ');
  if (keys[0] === '') return null;
  const {words} = readPost(rawText);
  const start = words.findIndex((_, at) => keys.every((key, i) => words[at + i]?.key === key));
  if (start === -1) return null;
  return words
    .slice(start, start + keys.length)
    .map(({written}) => written)
    .join(' ');
}

/** Both ends of a ride and all their aliases are looked up in one text. */
const readPost = remember(lastOnly<string, {key: string; words: {written: string; key: string}[]}>(), rawText => ({
  key: foldWords(rawText),
  words: rawText
    .normalize('NFC')
    .split(/[\s,;|/\\–—-]+/)
    .flatMap(piece => WITHOUT_MARKS.exec(piece)?.[0] ?? [])
    .map(written => ({written, key: foldWords(written)})),
}));

const WITHOUT_MARKS = /[a-z\d\u00c0-\u024f\u1e00-\u1eff](?:.*[a-z\d\u00c0-\u024f\u1e00-\u1eff])?/i;

/** Whether a driver understands the name by ear: not "bx abc", "q7" or "hdong". */
export function isReadableSpokenPlaceName(name: string): boolean {
  const [first = '', ...others] = foldWords(name).split(' ');
  if (others.length > 0) {
    return !ADMIN_ABBREVIATION.test(first) && [first, ...others].some(word => word.length > 1 && VOWEL.test(word));
  }
  return first.length > 4 && VOWEL.test(first) && !/^[a-z]+\d+$/.test(first) && !['hdong', 'nbinh'].includes(first);
}

const ADMIN_ABBREVIATION = /^(?:bx|bv|kcn|kdt|tt|ql|tl|ct|tx|tp|q|p)\d*$/;
const VOWEL = /[aeiouy]/;

/** Writes out the short forms that drivers use, so that they can be spoken. */
export function expandSpokenPlaceShorthands(name: string): string {
  const trimmed = name.trim();
  const key = foldWords(trimmed);
  const whole = WHOLE_NAMES.get(key);
  if (whole) return whole;
  const expanded = expandFirstWord(trimmed);
  const words = expanded.split(/\s+/);
  const last = PROVINCES_AND_DISTRICTS.get(foldWords(words.at(-1) ?? ''));
  return last && words.length > 1 && !NAMED_HY.test(key) ? [...words.slice(0, -1), last].join(' ') : expanded;
}

/** "bv Bạch Mai" becomes "Bệnh viện Bạch Mai", and so does "bv bệnh viện Bạch Mai". */
function expandFirstWord(name: string): string {
  const [written = '', word = ''] = /^([a-zđ]+)\.?\s+/i.exec(name) ?? [];
  const short = foldWords(word);
  const full = FIRST_WORDS.get(short);
  if (!full) return name;
  const rest = name.slice(written.length);
  const restKey = foldWords(rest);
  if (`${restKey} `.startsWith(`${foldWords(full)} `)) return rest;
  return short === 'bx' && !STATION.test(restKey) ? name : `${full} ${rest}`;
}

const FIRST_WORDS: ReadonlyMap<string, string> = new Map([
  ['tp', 'Thành phố'],
  ['tt', 'Thị trấn'],
  ['bv', 'Bệnh viện'],
  ['bx', 'Bến xe'],
  ['bxe', 'Bến xe'],
  ['ctoc', 'Cao tốc'],
  ['kcn', 'Khu công nghiệp'],
  ['kcg', 'Khu công nghiệp'],
  ['kdt', 'Khu đô thị'],
  ['kdl', 'Khu du lịch'],
  ['kkt', 'Khu kinh tế'],
  ['vsip', 'Khu công nghiệp VSIP'],
  ['svd', 'Sân vận động'],
  ['sb', 'Sân bay'],
]);

const STATION = new RegExp(`^(?:${STATIONS})\\b`);

/** Read out in full also at the end of a longer name: "Cầu Giấy HN". */
const PROVINCES_AND_DISTRICTS: ReadonlyMap<string, string> = new Map([
  ['tb', 'Thái Bình'],
  ['hn', 'Hà Nội'],
  ['hp', 'Hải Phòng'],
  ['hy', 'Hưng Yên'],
  ['qn', 'Quảng Ninh'],
  ['vp', 'Vĩnh Phúc'],
  ['bn', 'Bắc Ninh'],
  ['bg', 'Bắc Giang'],
  ['bd', 'Bình Dương'],
  ['brvt', 'Bà Rịa Vũng Tàu'],
  ['hcm', 'Hồ Chí Minh'],
  ['tsn', 'Tân Sơn Nhất'],
  ['cg', 'Cầu Giấy'],
  ['btl', 'Bắc Từ Liêm'],
  ['th', 'Tiền Hải'],
  ['kx', 'Kiến Xương'],
  ['tt', 'Thái Thụy'],
  ['dh', 'Đông Hưng'],
  ['hh', 'Hưng Hà'],
  ['qp', 'Quỳnh Phụ'],
  ['vt', 'Vũ Thư'],
]);

/** Places of their own that end like Hưng Yên's short form: Vĩnh Hy, Đồng Hỷ, Kim Hỷ, Điềm Hy. */
const NAMED_HY = /\b(?:vinh|dong|kim|diem) hy$/;

const WHOLE_NAMES: ReadonlyMap<string, string> = new Map([
  ...PROVINCES_AND_DISTRICTS,
  ['tp', 'Thành phố'],
  ['tptb', 'Thành phố Thái Bình'],
  ['hd', 'Hà Đông'],
  ['nbinh', 'Ninh Bình'],
  ['tphcm', 'Thành phố Hồ Chí Minh'],
  ['tp hcm', 'Thành phố Hồ Chí Minh'],
  ['sbnb', 'Sân bay Nội Bài'],
  ['sbcb', 'Sân bay Cát Bi'],
  ['tsn', 'Sân bay Tân Sơn Nhất'],
  ['108', 'Bệnh viện 108'],
  ['k tan trieu', 'Bệnh viện K Tân Triều'],
  ['k3 tan trieu', 'Bệnh viện K3 Tân Triều'],
  ['bv k3', 'Bệnh viện K3 Tân Triều'],
]);
