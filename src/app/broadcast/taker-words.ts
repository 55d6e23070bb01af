import {pickupAtMs, startOfDay} from '../../core/pickup-time';
import {readOffers, readRides, readWords} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import {readNamedDay} from '../../core/text/time/departure-day';
import type {TripSegment} from '../../core/text/trip-segment';
import {type BroadcastSession, listCustomerPhones} from '../../model/broadcast/broadcast-session';
import {closeNumberGaps, extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import {detectGroupClaimMessage} from '../../pipeline/group-replies';
import {mayMeanHour, mayMeanRide} from '../../pipeline/named-ride';
import {tellsNewFare} from './corrections';

/** "270 được không a", "xe 4 chỗ đi được không": he would take the ride so, and there is no end of words for a yes. */
export const proposes = (text: string) => tellsNewFare(text, '') || asksLeave(text);
export const asksLeave = (text: string) => ASKS_LEAVE.test(foldWords(text));
const ASKS_LEAVE = /\b(?:duoc|dc) (?:khong|ko|k|hong|chu|ha)\b/;

/** Whether somebody wants to know more of a ride. */
export const isQuestion = (text: string) => text.includes('?') || QUESTION.test(foldWords(text));
const QUESTION = new RegExp(
  [
    String.raw`\b(?:bao nhieu|bao nhiu|bn|bnhieu)\b`,
    String.raw`\bmay (?:gio|h|khach|k|nguoi|ng|cho|ghe|vali|tien)\b`, // "May quá" is none, nor "em Hà đây".
    String.raw`\b(?:nam|nu|ghep|bao xe|tien mat|tm|ck|chuyen khoan|t1|t2) hay\b`,
    String.raw`\b(?:gi|nao|may|bn|sao|chua|hay|ha|nhi|dau|mo|khong|ko|k|hong)(?: (?:a|ah|e|c|anh|chi|em|bac|ban|ong|ba|co|ae|mn|moi nguoi|ca nha|cac bac|vay|the|rua|ri))*$`,
  ].join('|'),
);

/** Whether private words may be about the ride: "cuốc về Mỹ Đình còn không", "cho em xin số khách". */
export const mayBeAbout = (words: string, session: BroadcastSession): boolean =>
  (namesRide(words, session) && !namesOtherDay(words, session)) || OF_RIDES.test(foldWords(words));
const OF_RIDES = /\b(?:cuoc|keo|lich|khach|sdt)\b/;
/** "6h sáng mai đón chị đi sân bay nhé": his customers go there, too. */
function namesOtherDay(words: string, {originalText, startedAtMs}: BroadcastSession): boolean {
  const day = readNamedDay(words, Date.now());
  const [ride] = readRides(originalText, startedAtMs);
  const atMs = ride && pickupAtMs(ride, startedAtMs);
  return day !== undefined && atMs !== undefined && startOfDay(atMs) !== day;
}
/** Whether somebody may ask the driver for it there. His customers write to him, too. */
export const mayAskFor = (words: string, session: BroadcastSession): boolean =>
  (mayBeAbout(words, session) || ASKS_FOR.test(foldWords(words))) && !reportsTrip(foldWords(words));
const ASKS_FOR = /\b(?:em|e|minh|toi|tui) (?:nhan|chot|chay|lay|don|ruoc)\b/;
/** "Em đón được khách rồi chị nhé", "khách huỷ rồi chị": he speaks of the last one. */
const reportsTrip = (words: string) =>
  IS_DONE.test(words) && OF_TRIP.test(words) && !/\b(?:cuoc|keo|lich)\b/.test(words);
const IS_DONE = /\b(?:roi|r|xong)(?: (?:a|ah|nhe|nha|c|chi|anh|em|e|oi))*$/;
const OF_TRIP = /\b(?:don|nhan|goi|len xe|huy|bung|bom)\b/;

/** "Nhận 21h", "c ơi cho em cuốc 5h": of several rides people take one in more words than "ok". */
export const takesOneOf = (text: string): boolean =>
  detectGroupClaimMessage(text) ||
  (text.length <= MAX_CLAIM && TAKES.test(foldWords(text)) && readOffers(text).length === 0 && !isQuestion(text));
const MAX_CLAIM = 52;
const TAKES =
  /\b(?:ok|oke|nhan|chot|lay|chay|di|cho (?:em|e|anh|a|minh|toi|tui)|(?:em|e|minh|toi|tui) (?:xin )?\d{1,2}h\d{0,2})\b/;

/** "Cuốc Mỹ Đình", "13h20 có xe rồi" */
export function namesRide(words: string, {originalText}: BroadcastSession): boolean {
  const [ride] = readRides(originalText);
  return ride !== undefined && isNamed(words, ride);
}
export function isNamed(words: string, ride: TripSegment): boolean {
  const {originId, destId, departureMinute} = readWords(words);
  const namesPlace = (originId ?? destId) !== null && mayMeanRide(words, ride);
  return namesPlace || (departureMinute !== null && mayMeanHour(departureMinute, ride));
}

/** Whether a text has the number that the taker would get. */
export function tellsNumber(text: string, session: BroadcastSession): boolean {
  const written = extractVietnamesePhones(closeNumberGaps(text));
  return listCustomerPhones(session).some(phone => written.includes(phone));
}

/** "Số em 0977…": many drivers have their own number in each post. */
export const tellsOwnNumber = (text: string): boolean => OWN_NUMBER.test(foldWords(text));
const OWN_NUMBER = /\b(?:so|sdt|zalo|goi|lh|lien he|alo|call) (?:cua )?(?:em|e|minh|m|toi|tui|anh|a|chi|c) \d/;
