import {readRides, readWords} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import {foldTalk} from '../../core/text/talk';
import {readMovedPickup} from '../../pipeline/moved-pickup';
import {findDescribedRides, mayMeanHour, mayMeanRide} from '../../pipeline/named-ride';
import {isAwaited} from '../../pipeline/one-car';
import type {RideCard} from '../../pipeline/ride-card';
import {isPassedOn} from '../../pipeline/ride-state';
import {readFate, saysYes, takesRide} from '../../pipeline/ride-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import {answerIdsOf, isSameTrip, postIdsOf} from '../rides';
import type {InboxDeps} from '.';
import {listNamed, type Meaning, type MeantOffer, type Post, readQuote, withoutNames} from './meant-offer';
import {type NamedMessage, sentAtMs} from './records';

/**
 * What the poster says of a ride that the driver has. It ends by itself only where she speaks to him and can mean nothing else:
 * his customer waits for him. All else he reads, and taps.
 */
export function createHisRides({speech, zalo, chat, rides}: InboxDeps, {findQuoted, findAbove, listCards}: Meaning) {
  function hear(answer: NamedMessage, meant?: MeantOffer) {
    const own = rides.cardsOf(answer).filter(card => isHis(card, answer));
    if (own.length === 0) return;
    const ofPost = meant ? listCards(meant.post, answer).filter(card => own.includes(card)) : [];
    const address = findAddress(answer, own, meant?.asked);
    const isBelowPost = answer.quote !== undefined && ofPost.length > 0;
    if (!address && meant?.asked) hearOther(answer, meant, meant.asked, ofPost);
    else if (address === 'answered') hearAnswer(answer, own, ofPost);
    else if (address || isBelowPost) hearCall(answer, own, isBelowPost ? ofPost : own, address === undefined);
  }

  /** Whoever has one of them from the driver hears only from him. The history also brings what was said before. */
  function isHis(card: RideCard, {receivedAtMs}: NamedMessage): boolean {
    const {sentAcceptAtMs = 0} = card;
    const isSince = sentAcceptAtMs <= receivedAtMs || sentAcceptAtMs > Date.now(); // The phone's clock was put back.
    return isSince && (rides.isToDrive(card) || isPassedOn(card));
  }

  /**
   * Whether a poster speaks to the driver: he is "called" by a quote, by his name and in private, and "answered" right below his
   * words, or by a yes where nobody else has asked since.
   */
  function findAddress(answer: NamedMessage, own: readonly RideCard[], asked?: LiveChatMessage) {
    const {threadType, isMentioningSelf, quote, mentions} = answer;
    const isQuoted = () => findQuoted(answer)?.outgoing || own.some(card => isAnswerQuoted(card, answer));
    if (threadType === 'USER' || isMentioningSelf || (quote && isQuoted())) return 'called';
    const isBelow = () => findAbove({...answer, timestampMs: sentAtMs(answer)})?.outgoing;
    const isAnswered = !quote && mentions.length === 0 && (isBelow() || (asked?.outgoing && saysYes(answer.text)));
    return isAnswered ? 'answered' : undefined;
  }

  /** To him, or below the post of his ride, where "hết rồi" tells the others that he has it. */
  function hearCall(answer: NamedMessage, own: readonly RideCard[], ofPost: readonly RideCard[], isToAll: boolean) {
    const {senderName, receivedAtMs} = answer;
    const words = withoutNames(answer);
    const answered = own.filter(card => isAnswerQuoted(card, answer));
    const meant = answered.length > 0 ? answered : ofPost.filter(card => isAwaited(card, receivedAtMs));
    const card = findMeantRide(own, meant, words, sentAtMs(answer));
    const fate = readFate(words);
    const isGone = fate === 'given' && !isToAll && !saysYes(words);
    // "14h khách mới hạ" is about the afternoon's ride, not about that of the morning.
    const [moved, ...others] = fate ? [] : meant.filter(one => readMovedPickup(words, one) !== undefined);
    if (card && fate === 'off') rides.endRide(card, 'off', senderName);
    else if (card && isGone && (answered.length > 0 || !hasSpokenSince(card, answer)))
      rides.endRide(card, 'given', senderName);
    else {
      const isMoved = moved !== undefined && others.length === 0;
      if (isMoved) rides.postpone(moved, words); // He hears of that, too.
      if (!isToAll) notePhone(words, card ? [card] : meant);
      tell(answer, isMoved ? [] : own);
    }
  }

  /** Right below his words: about another customer he need not hear. */
  function hearAnswer(answer: NamedMessage, own: readonly RideCard[], ofPost: readonly RideCard[]) {
    const words = withoutNames(answer);
    notePhone(words, ofPost);
    if (own.some(({match}) => mayMeanRide(words, match.segment))) tell(answer, own);
  }

  function notePhone(words: string, [card, ...others]: readonly RideCard[]) {
    const customerPhone = findCustomerPhone(words);
    if (customerPhone && card && others.length === 0) rides.markRide(card.id, {customerPhone});
  }

  /** Two have said "ok", and she answers the other one: else he drives there for nobody. */
  function hearOther(answer: NamedMessage, {post}: MeantOffer, asked: LiveChatMessage, ofPost: readonly RideCard[]) {
    if (asked.outgoing || !takesRide(asked.text)) return;
    const named = listNamed(post, asked);
    const isOfList = named.length === 0 && readRides(post.text).length > 1;
    const card = ofPost.find(({match}) => named.length === 0 || named.some(one => isSameTrip(one, match.segment)));
    const words = withoutNames(answer);
    const isYes = saysYes(words) && foldTalk(words).split(' ').length <= 2;
    const isSure = (answer.quote || answer.mentions.length > 0) && !isOfList && named.length < 2;
    if (card && isYes && isSure) rides.endRide(card, 'given', answer.senderName);
    else if (card) tell(answer, [card], asked.senderName);
  }

  function tell(answer: NamedMessage, own: readonly RideCard[], toWhom = '') {
    const {senderName, text, receivedAtMs} = answer;
    const shown = toWhom ? `(trả lời ${toWhom}) ${text}` : text;
    const isNews = rides.followDirectMessage({...answer, text: shown}, receivedAtMs);
    if (isNews && text.trim() && own.some(card => isAwaited(card, receivedAtMs)))
      speech.tell(`${senderName} ${toWhom ? `trả lời ${toWhom}` : 'nhắn'}: ${text}`);
  }

  /** "Hết rồi em" may be for what he has asked since he took the ride. */
  function hasSpokenSince(card: RideCard, {threadId}: NamedMessage): boolean {
    const isSince = (one: LiveChatMessage) => zalo.phoneTimeOf(one.timestampMs) > (card.sentAcceptAtMs ?? 0);
    const own = chat.state.getState().chatMessages.filter(one => one.outgoing && one.threadId === threadId);
    return own.some(one => isSince(one) && !isAnswer(card, one));
  }

  return {
    hear,
    /** Once a driver has a ride, its poster goes on in private. */
    hearPrivately(message: NamedMessage, receivedAtMs: number) {
      rides.followDirectMessage(message, receivedAtMs);
      if (!message.isSelf) hear({...message, receivedAtMs});
    },
  };
}

/** Whether the driver has taken the ride by this message. */
const isAnswer = (card: RideCard, message: Post) => answerIdsOf(card).some(id => postIdsOf(message).includes(id));
const isAnswerQuoted = (card: RideCard, answer: NamedMessage) =>
  answer.quote !== undefined && isAnswer(card, readQuote(answer, answer.quote));

/** The ride that the words name by day, hour or place, or the only one that they may mean. Of several he has to be asked. */
function findMeantRide(
  own: readonly RideCard[],
  [only, ...others]: readonly RideCard[],
  words: string,
  saidAtMs: number,
): RideCard | undefined {
  const segments = own.map(({match}) => match.segment);
  const [named, ...more] = findDescribedRides(words, segments, saidAtMs);
  if (named && more.length === 0) return own.find(({match}) => match.segment === named);
  const {departureMinute: minute} = readWords(words);
  const isOther = others.length > 0 || (minute !== null && only && !mayMeanHour(minute, only.match.segment));
  return only && !isOther && mayMeanRide(words, only.match.segment) ? only : undefined;
}

/** The poster may as well tell where to pay, or how to call herself. */
function findCustomerPhone(words: string): string | undefined {
  const [phone] = readWords(words).phoneNumbers;
  const [before = ''] = foldWords(words).split(/ (?=0[\d ]{8})/);
  return OF_POSTER.test(before) ? undefined : phone;
}
const OF_POSTER =
  /\b(?:stk|tk|ck|momo)\b|\b(?:goi|alo|lh|sdt|so|zalo) (?:cho |cua )?(?:em|e|minh|toi|tui|anh|a|chi|c)$/;
