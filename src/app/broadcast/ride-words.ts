import {readRides, readWords} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import {joinAccents, typedWord} from '../../core/text/words';
import {type BroadcastSession, hasSeveralCustomers} from '../../model/broadcast/broadcast-session';
import {
  detectClosedPost,
  detectGroupCallOff,
  detectGroupCancelMessage,
  detectGroupClaimMessage,
  detectGroupConfirmMessage,
} from '../../pipeline/group-replies';
import {mayMeanHour, mayMeanRide} from '../../pipeline/named-ride';
import type {ZaloRealtimeMessage} from '../../zalo';
import {correctsPost, saysFree, tellsNewFare, tellsNewTerms} from './corrections';
import {offersOther, offersSame} from './customers';
import {isIdleTalk, mayTellOfRide} from './idle-talk';
import type {Topic} from './passed-rides';
import {asksLeave, isNamed, isQuestion, mayBeAbout, namesRide, tellsNumber} from './taker-words';

/**
 * What becomes of the ride by the driver's words to a group. "by hand": he may have given it away, so that he chooses the
 * taker himself. "doubtful": it even seems to be gone.
 */
type Verdict = 'free' | 'corrected' | 'by hand' | 'doubtful' | 'over';

export function judgeOwnWords(
  {text, quote}: Pick<ZaloRealtimeMessage, 'text' | 'quote'>,
  topic: Topic,
  session: BroadcastSession,
): Verdict {
  if (isIdle(text, quote !== undefined, topic)) return 'free';
  const {said, isToRide, otherRides} = topic;
  const isFree = session.claimers.length === 0;
  const isGone = saysGone(text) || (quote !== undefined && said === undefined && closesPost(text));
  const isOver = isGone || (isFree && (keepsRide(text, isToRide) || (isToRide && saysGiven(text))));
  // "14h30 hết rồi nhé": the other rides of a list are still free.
  if (hasSeveralCustomers(session) && (!isGone || /\d/.test(text))) return 'free';
  const namesOther = otherRides.some(ride => isNamed(text, ride));
  if (!quote && (isOver || soundsGone(text)) && namesOtherRide(text, session))
    return !isFree || namesOther ? 'free' : 'by hand'; // "Anh Tuấn Hà Đông chạy rồi" names a driver.
  // "Khách huỷ rồi ạ" may be about one that he had taken himself.
  if (isOver && (quote || isToRide || (namesRide(text, session) && !namesOther))) return 'over';
  if (isFree && tellsNumber(text, session)) return 'by hand';
  const corrects = quote ? tellsNewTerms : correctsPost;
  if (!isOver && (said === undefined || !isToRide) && corrects(text, session.broadcastText)) return 'corrected';
  if (!isFree || (!isOver && staysOffered(text, topic, session))) return 'free';
  const isElsewhere = !quote && said !== undefined && namesOtherRide(said, session);
  const seemsGone =
    isOver ||
    (soundsGone(text) && (quote !== undefined || mayBeAbout(text, session) || PICKS_UP.test(foldWords(text))));
  return seemsGone && !isElsewhere ? 'doubtful' : 'by hand';
}

const PICKS_UP = /\b(?:don|ruoc)\b/;

/** Whether he speaks of no ride, and to nobody who may have asked for his: "có chủ rồi" is no answer to "còn tắc không". */
function isIdle(text: string, isQuoting: boolean, {said, isToRide}: Topic): boolean {
  if (said === undefined) return isIdleTalk(text);
  if (isToRide) return false;
  if (THANKS.test(foldWords(said)) && WELCOMES.test(foldWords(text))) return true;
  if (said === '' || (mayTellOfRide(said) && !isIdleTalk(said))) return false;
  return isIdleTalk(text) || (isQuoting && isIdleTalk(said) && !mayTellOfRide(text));
}

const THANKS = /^(?:(?:da|vang|e|em) )?(?:cam on|tks|thanks?|thank you)(?: (?:a|ah|c|chi|anh|bac|nhe|nha|nhieu))*$/;
const WELCOMES = /^(?:ok|uh?|um|(?:khong|ko|k) co (?:gi|chi))(?: (?:e|em|a|anh|c|chi|nhe|nha|dau))*$/;

/** "Cuốc 5h có xe rồi nhé": of several rides that the driver passes on in a row he tells which one he means. */
function namesOtherRide(text: string, {originalText}: BroadcastSession): boolean {
  const {departureMinute: named} = readWords(text);
  const [ride] = readRides(originalText);
  if (!ride) return false;
  const {departureMinute, originId, destId} = ride;
  if (named !== null && departureMinute !== null) return !mayMeanHour(named, ride);
  return originId !== null && destId !== null && !mayMeanRide(text, ride);
}

const saysGone = (text: string) => detectGroupCancelMessage(text, true) || GONE.has(readWords(text).noiseReason ?? '');
const GONE: ReadonlySet<string> = new Set(['ALREADY_TAKEN', 'CANCELLED']);
/** Below his own post the driver has the words that all posters have there. */
const closesPost = (text: string) => detectClosedPost(text) || detectGroupCallOff(text);

/** Whether one of several rides may be over by these words: each is looked at then. */
export const mayEndRide = (text: string): boolean =>
  saysGone(text) || closesPost(text) || saysGiven(text) || keepsRide(text, true);

/** Whether the driver gives the ride to somebody who has asked for it. */
const saysGiven = (text: string) => detectGroupConfirmMessage(text) || detectGroupClaimMessage(text);

/** "Cuốc này mình tự chạy nhé", "thôi để em đón": the driver has time for his customer after all. */
function keepsRide(text: string, isAnswer: boolean): boolean {
  const words = foldWords(text);
  return KEEPS.test(words) && (isAnswer || /\b(?:cuoc|keo|lich)\b/.test(words)) && !isQuestion(text);
}
const HIMSELF = '(?:minh|em|e|chi|c|anh|a|toi)';
const KEEPS = new RegExp(
  [
    String.raw`\b(?:${HIMSELF}|nen) tu (?:chay|di|don)\b`,
    String.raw`(?:^|\b(?:thoi|de|nen|nay) )${HIMSELF} (?:chay|di|don)(?: (?:luon|roi|nhe|vay|khach|cuoc)\b|$)`,
    String.raw`\brut lai\b`,
  ].join('|'),
);

/** Drivers have no end of words for that, and joke in the same ones: these do not end the broadcast. */
function soundsGone(text: string): boolean {
  const words = foldWords(joinAccents(text).replace(RIGHT, ' ')); // Without accents "đúng" is "dừng".
  return SOUNDS_GONE.test(words) && !isQuestion(text);
}
const SOUNDS_GONE =
  /\b(?:roi|r|rui|nua|nx|huy|hoan|doi|dung|cancel|off|du|full|khoi|cam on|thanks?|tks|co (?:xe|lai|tai|nguoi|ng)|(?:tu|minh|em|e) chay)\b/;
const RIGHT = typedWord('đúng(?: rồi)?', 'giu');

/**
 * Whether the next "ok" still takes the ride after what the driver has said to the group, perhaps to somebody's words.
 * Nobody can list all the ways to give a ride away: so these are the others, and in doubt he chooses the taker himself.
 */
function staysOffered(text: string, {said, isToRide}: Topic, {broadcastText}: BroadcastSession): boolean {
  if (saysFree(text)) return true;
  if (soundsGone(text)) return false;
  if (offersSame(text, broadcastText) || offersOther(text, broadcastText)) return true;
  const words = foldWords(text);
  const tellsMore = (text.match(NUMBER) ?? []).some(number => !broadcastText.match(NUMBER)?.includes(number));
  if (LOOKS_FOR.test(words) && !/\b(?:khong|ko|k|chang) ai\b/.test(words)) return true;
  if (said === undefined) return isQuestion(text) || tellsMore;
  const refuses = PUTS_OFF.test(words) || (SAYS_NO.test(words) && ASKS_WHETHER_FREE.test(foldWords(said)));
  const wantsIt = tellsNewFare(said, broadcastText) || asksLeave(said);
  const isAnswer = (isQuestion(said) || FINDS_CHEAP.test(foldWords(said))) && !wantsIt && !refuses;
  return (isAnswer && (isToRide || tellsMore)) || tellsNewFare(text, said);
}
/** "2 vali to"; "cuốc 13h20" only names the ride. */
const NUMBER = /\d+/g;
/** "Ai tiện đường giúp em", "bác nào đi Hải Phòng ib em" */
const LOOKS_FOR = /\bai\b|\b(?:ae|bac|ban|xe) nao (?:di|chay|co|can|ranh|tien|gan|o)\b/;

/** "180 rẻ quá chị ơi" */
const FINDS_CHEAP = /\b(?:re|beo|thap|bot) (?:qua|the|vay|vl)(?: (?:a|ah|c|chi|anh|em|e|bac|ban|oi))*$/;
/** "Để chị hỏi khách đã", "ib chị gửi" */
const PUTS_OFF = /^(?:[a-z]+ )?(?:thoi|doi|cho|de|chua (?:biet|chac|ro))\b|\bib\b/;
/** "Dạ không": to "còn không chị" that means another thing than to "có hoá đơn không". */
const SAYS_NO = /^(?:[a-z]+ )?(?:khong|ko|k|hong)\b/;
const ASKS_WHETHER_FREE = /\b(?:con|ai|chua|nua|can (?:xe|nguoi|tai))\b/;
