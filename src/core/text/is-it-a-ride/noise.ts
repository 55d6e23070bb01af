import {isOwnRide} from '../cutting/ride-cues';
import {extractPriceVnd} from '../money/prices';
import {extractLocationHits, hidePlaces, type LocationHit} from '../places/location-hits';
import {tellMillions} from '../spelling/typed-accents';
import {unifyTalk} from '../talk';
import type {TripSegment} from '../trip-segment';
import {notAfter, notBefore, wholeWord} from '../words';
import {detectEmptyCarPost, drivesEmpty} from './empty-car';
import {whyGone} from './gone';
import {needsDriver, seeksDriver} from './seeks-driver';

export type NoiseReasonCode =
  | 'ALREADY_TAKEN'
  | 'CANCELLED'
  | 'SPAM_OR_CHATTER'
  | 'TRAFFIC_OR_ALERT'
  /** "chot" in a post that is no priced trip. */
  | 'ALREADY_CLOSED_WEAK'
  /** A driver's own empty car, looking for passengers. */
  | 'EMPTY_CAR_POST';

export type NoiseVerdict = {isNoise: true; reason: NoiseReasonCode} | {isNoise: false; reason: null};

/** Whether the words alone show that an offer is no open ride. The places that it names say nothing of that. */
export function detectNoiseOrTaken(
  text: string,
  rawText?: string,
  places: readonly LocationHit[] = extractLocationHits(text, undefined, rawText),
): NoiseVerdict {
  const words = unifyTalk(hidePlaces(text, places));
  const reason = whyGone(words, rawText) ?? whyTalk(words, text, rawText);
  return reason ? {isNoise: true, reason} : {isNoise: false, reason};
}

function whyTalk(words: string, text: string, rawText?: string): NoiseReasonCode | null {
  if (ADVERT.test(words) || NOTICE.test(words) || TAKES.test(words)) return 'SPAM_OR_CHATTER';
  const isAlert = ALERT.test(words) || (POLICE.test(words) && AT_WORK.test(words));
  if ((isAlert || POLITE.test(text)) && !offersRide(words, text, rawText)) {
    return isAlert ? 'TRAFFIC_OR_ALERT' : 'SPAM_OR_CHATTER';
  }
  return detectEmptyCarPost(words, rawText) ? 'EMPTY_CAR_POST' : null;
}

/** Offers begin and end with thanks, too, and leave early because of jams and police. */
const offersRide = (words: string, text: string, rawText?: string) =>
  needsDriver(words) ||
  (isOwnRide(text) && CUSTOMER.test(words)) ||
  ((ROUTE.test(text) || isOwnRide(text)) && extractPriceVnd(tellMillions(text, rawText)) !== null);

/** Noise that shows only by what the offer lacks: a price, a place, a time. */
export function detectNoiseOfSegment(offer: OfferFacts): NoiseReasonCode | null {
  const text = offer.normalizedText;
  const hasPrice = offer.priceVnd !== null;
  const hasPlace = offer.originId !== null || offer.destId !== null;
  const isPricedTrip = hasPrice && (hasPlace || TRIP.test(text));
  if (!isPricedTrip && detectSoftClosedSignal(text) && !isStillAsked(text)) return 'ALREADY_CLOSED_WEAK';
  if (!isPricedTrip && !hasPlace && GROUP_NOTICE.test(text)) return 'SPAM_OR_CHATTER';
  if (!hasPrice && !offer.passengerCount && drivesEmpty(text) && !seeksDriver(text)) return 'EMPTY_CAR_POST';
  const isOffer = hasPrice || offer.departureMinute !== null || offer.isImmediate || RIDE_WORD.test(text);
  return !isOffer && EXPRESSWAY.test(text) ? 'TRAFFIC_OR_ALERT' : null;
}

/** "chot": closed, unless a priced trip says otherwise. */
export const detectSoftClosedSignal = (text: string) => CHOT.test(text);

/** "Ai chạy báo giá em chốt với khách" */
const isStillAsked = (text: string) => seeksDriver(text) && !CLOSED.test(text);

export type OfferFacts = Pick<
  TripSegment,
  'normalizedText' | 'originId' | 'destId' | 'priceVnd' | 'departureMinute' | 'isImmediate'
> & {passengerCount?: number | null};

const ADVERT = wholeWord(
  ...['ban sim', 'cho vay', 'vay von', 'tuyen (?:lai xe|tai xe|dung)', 'quang cao', 'nham nhom', 'gia chi tu'],
  '(?:san cho|phat|xung quy|nho em kt|kt plus)\\b.{0,80}\\bktlyg?',
  'ktlyg?\\b.{0,80}\\b(?:san cho|phat|xung quy)',
  ...['bo lich tu dong', 'phan mem\\b.{0,80}\\bho tro tai xe', '(?:play\\.google|apps\\.apple)\\.com'],
);
/** Such a heading tells that no line below it offers a ride. */
const NOTICE = /^[^a-z\d]*(?:bang gia|(?:noi quy|luat|gia san) nhom|mau dang)\b/;
export const speaksForAll = (text: string) => NOTICE.test(text);

/** "HN - HP 16h em nhận", "để em": somebody takes a ride that another one has offered. "Ib em nhận" asks for an answer. */
const TAKES = new RegExp(
  `\\b(?:${notAfter('ib|goi|alo|hu|bao|lh|giup|anh|a|cua', '(?:em|minh)')} (?:lay|nhan|chay)|de em)(?= *(?:[^a-z\\d ]|$| (?:cuoc|keo|duoc)\\b))|\\bxin (?:cuoc|keo)\\b`,
);

/** By themselves they are chatter. */
const POLITE = wholeWord('chao buoi sang', 'chuc anh em', '(?:cam on|thanks|tks) (?:anh em|ae)');

const ALERT = wholeWord(
  ...['ban toc do', 'csgt', 'chot giao thong', 'nong do con', 'phat nguoi', 'chu y doan', 'canh bao(?: giao thong)?'],
  ...['tac duong', `ket${notBefore('qua|hop|noi|thuc')}`, 'un tac', 'tai nan', 'va cham'],
  ...[notAfter('cong|hop|thao|doi', 'tac'), 'ngap', 'sat lo', 'cam xe', 'suong mu', 'delay'],
);
const POLICE = wholeWord('cong an');
const AT_WORK = wholeWord('chot', 'ban toc do', 'thoi nong do', 'bat xe', 'kiem tra', 'lam viec');
const ROUTE = /->| - |\b(?:di|ve|don|tra|sang|ra|len|xuong|tu)\b/;

const CHOT = wholeWord('chot');
const CLOSED = wholeWord('chot (?:roi|xe)');
const TRIP = /->|\b(?:di|ve|don|tra|sang|qua|ra|len|xuong)\b/;
const GROUP_NOTICE = wholeWord('ktlyg?', 'dbcl');
const EXPRESSWAY = wholeWord('cao toc', 'ctoc');
const CUSTOMER = wholeWord('khach', 'ghep', 'bao xe', '[1-9] ?(?:k|kh|ghe)');
const RIDE_WORD = wholeWord(
  ...['can (?:\\d+ )?xe', 'tim xe', 'co (?:cuoc|keo)', 'bao xe', 'ghep', 'khach'],
  ...['don', 'tra', 'cho', '[457]c', 'val[iy]'],
);
