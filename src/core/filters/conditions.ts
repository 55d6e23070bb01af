import {clamp, finite, isRecord, listOf, rawText} from '../../base/guards';
import {remember} from '../../base/remember';
import {isWordCharacter} from '../places/alias-trie';
import type {RideSourceMessage} from '../ride-source';
import {normalizeRideText, stripVietnameseDiacritics} from '../text/ride-text';
import {speakNorthern} from '../text/spelling/southern-words';
import {isTypedAs, TYPED_ACCENT} from '../text/spelling/typed-accents';
import {readTexts} from './filter-endpoints';
import type {BookedSlot, TimeWindow} from './route-filter';

export const matchesNormalizedKeyword = (normalizedText: string, keyword: string) =>
  holdsWord(normalizedText, normalizeRideText(keyword));

/** For many offers: gives the first of the keywords that an offer holds, as the driver wrote it. */
export function keywordFinder(keywords: readonly string[] | undefined) {
  const folded = Array.isArray(keywords) ? foldKeywords(keywords) : [];
  return (normalizedText: string, typed = ''): string | undefined =>
    folded.find(({word, keyword}) => holdsWord(normalizedText, word) && isTypedAlike(keyword, word, typed))?.keyword;
}

/** "Chó" is neither "chỗ" nor "cho", unless the offer has no accents at all. "Ghep" can only be "ghép". */
function isTypedAlike(keyword: string, word: string, offer: string): boolean {
  const [written, typed] = [keyword, offer].map(text => speakNorthern(text).trim()) as [string, string];
  if (!TYPED_ACCENT.test(written) || /\d/.test(word)) return true;
  return isTypedAs(written, typed, !TYPED_ACCENT.test(typed) || word.includes(' ') || LACKS_ACCENT.test(word));
}

/** No word is spelt so without its accents. */
const LACKS_ACCENT = /(?:[ptc]|ch)$|[iy]e|uo/;

/** The driver's own list is asked for each message. */
const foldKeywords = remember(new WeakMap<readonly string[], readonly {keyword: string; word: string}[]>(), keywords =>
  textsAsWritten(keywords).map(keyword => ({keyword, word: normalizeRideText(keyword)})),
);

export const matchesEnabledGroup = (message: MessageGroup, idsOrNames: readonly string[] | undefined) =>
  groupMatcher(message)(idsOrNames);

/** For many filters: tells whether the message's group is in a list. */
export function groupMatcher({groupId, groupName, canonicalGroupIds = []}: MessageGroup) {
  const id = groupId.trim();
  const isNamedIn = nameMatcher([groupName, ...canonicalGroupIds]);
  return (idsOrNames: readonly string[] | undefined): boolean =>
    readTexts(idsOrNames).includes(id) || isNamedIn(idsOrNames);
}

export const isSenderBlocked = (
  message: MessageSender,
  blockedIds?: readonly string[],
  blockedNames?: readonly string[],
) => senderMatcher(message)(blockedIds, blockedNames);

/** For many filters: tells whether the message's sender is in one of the lists. Each may hold ids and names. */
export function senderMatcher({senderId, senderName}: MessageSender) {
  const isNamedIn = nameMatcher([senderId, senderName]);
  return (...lists: (readonly string[] | undefined)[]): boolean => lists.some(isNamedIn);
}

/** Most drivers have no such lists: the names are folded for the first one that is not empty. */
function nameMatcher(names: readonly string[]) {
  let tokens: readonly string[] | undefined;
  return (list: readonly string[] | undefined): boolean => {
    if (!Array.isArray(list) || list.length === 0) return false;
    tokens ??= [...tokensOf(names)];
    return tokens.some(token => tokensIn(list).has(token));
  };
}

const tokensIn = remember(new WeakMap<readonly string[], ReadonlySet<string>>(), list => tokensOf(readTexts(list)));

/** Whether the ride leaves, or may leave, during one that the driver already took. */
export function hasScheduleConflict(
  departureMinute: number | null,
  bookedSlots: readonly BookedSlot[] | undefined,
  nowMs?: number,
  departureEndMinute?: number,
): boolean {
  const startMinute = finite(departureMinute);
  if (startMinute === undefined || !Array.isArray(bookedSlots)) return false;
  const departure = {startMinute, endMinute: finite(departureEndMinute) ?? startMinute};
  const now = finite(nowMs) ?? Date.now();
  return bookedSlots.some(slot => isTimeWindow(slot) && isActive(slot, now) && dayIntervalsOverlap(departure, slot));
}

export function isMinuteInWindow(minute: number, window: TimeWindow): boolean {
  if (!isTimeWindow(window)) return false;
  const {startMinute, endMinute} = window;
  return startMinute <= endMinute
    ? startMinute <= minute && minute <= endMinute
    : minute >= startMinute || minute <= endMinute;
}

/** Pasted backups hold other things too. */
export const readTimeWindows = listOf(stored => (isTimeWindow(stored) ? stored : undefined));
const isTimeWindow = (value: unknown): value is TimeWindow =>
  isRecord(value) && Number.isFinite(value.startMinute) && Number.isFinite(value.endMinute);

function holdsWord(text: string, word: string): boolean {
  if (word === '') return false;
  for (let at = text.indexOf(word); at !== -1; at = text.indexOf(word, at + 1)) {
    if (!isCutFromWord(text, at, at + word.length)) return true;
  }
  return false;
}

/** Whether a longer word goes on beyond one of the ends: "ha" in "nha", but not "-hn" in "hp-hn". */
export const isCutFromWord = (text: string, start: number, end: number) =>
  (isAsciiWordChar(text.charAt(start)) && isAsciiWordChar(text.charAt(start - 1))) ||
  (isAsciiWordChar(text.charAt(end - 1)) && isAsciiWordChar(text.charAt(end)));

export const isAsciiWordChar = (char: string) => isWordCharacter(char.charCodeAt(0));

type MessageGroup = Pick<RideSourceMessage, 'groupId' | 'groupName' | 'canonicalGroupIds'>;
type MessageSender = Pick<RideSourceMessage, 'senderId' | 'senderName'>;

const textsAsWritten = listOf(rawText());

const tokensOf = (names: readonly string[]) => new Set(names.map(normalizeGroupToken).filter(token => token !== ''));

export const normalizeGroupToken = (name: string) => stripVietnameseDiacritics(name).replace(/\s+/g, ' ').trim();
export const normalizeSenderToken = normalizeGroupToken;

const isActive = ({expiresAtMs}: BookedSlot, now: number) =>
  expiresAtMs == null || (Number.isFinite(expiresAtMs) && now <= expiresAtMs);

export const dayIntervalsOverlap = (a: TimeWindow, b: TimeWindow) =>
  splitDayInterval(a).some(([start, end]) =>
    splitDayInterval(b).some(([otherStart, otherEnd]) => start <= otherEnd && otherStart <= end),
  );

export function splitDayInterval({startMinute, endMinute}: TimeWindow): [start: number, end: number][] {
  const [start, end] = [ofDay(Math.round(startMinute)), ofDay(Math.round(endMinute))];
  if (start <= end) return [[start, end]];
  return [
    [start, 1439],
    [0, end],
  ];
}

const ofDay = clamp(0, 1440);
