import {readRides, readWords} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import {foldTalk} from '../../core/text/talk';
import {readMovedPickup} from '../../pipeline/moved-pickup';
import {findDescribedRides, findNamedRides, mayMeanHour, mayMeanRide} from '../../pipeline/named-ride';
import {isAwaited} from '../../pipeline/one-car';
import type {RideCard} from '../../pipeline/ride-card';
import {ENDS, isPassedOn} from '../../pipeline/ride-state';
import {readFate, saysYes, takesRide} from '../../pipeline/ride-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import {answerIdsOf, isSameTrip, postIdsOf} from '../rides';
import type {InboxDeps} from '.';
import {type Meaning, type MeantOffer, type Post, readQuote, withoutNames} from './meant-offer';
import {type NamedMessage, sentAtMs} from './records';

/**
 * What the poster says of a ride that the driver has. It ends by itself only where she speaks to him and can mean nothing else:
 * his customer waits for him. All else he reads, and taps.
 */
export function createHisRides({speech, zalo, chat, rides}: InboxDeps, {findQuoted, findAbove, listCards}: Meaning) {
  function hear(answer: NamedMessage, {post, asked}: Partial<MeantOffer> = {}) {
    const own = listOwn(answer);
    if (own.length === 0) return;
    const address = findAddress(answer, asked);
    const ofPost = post ? listCards(post, answer).filter(card => own.includes(card)) : [];
    if (!address && asked && ofPost.length > 0) hearOther(answer, asked, ofPost);
    else if (address || (answer.quote && ofPost.length > 0)) hearOfRide(answer, address, own, ofPost);
  }

  /** Whoever has one of them from the driver hears only from him. The history also brings what was said before. */
  const listOwn = (answer: NamedMessage) =>
    rides.cardsOf(answer).filter(card => {
      const {sentAcceptAtMs = 0} = card;
      const isSince = sentAcceptAtMs <= answer.receivedAtMs || sentAcceptAtMs > Date.now(); // The phone's clock was put back.
      return isSince && (rides.isToDrive(card) || isPassedOn(card));
    });

  /**
   * Whether a poster speaks to the driver: he is "called" by a quote, by his name and in private, and "answered" right below his
   * words, or by a yes where nobody else has asked since.
   */
  function findAddress(answer: NamedMessage, asked?: LiveChatMessage): 'called' | 'answered' | undefined {
    const {threadType, isMentioningSelf, quote, mentions} = answer;
    const isQuoted = () =>
      findQuoted(answer)?.outgoing || rides.cardsOf(answer).some(card => isAnswerQuoted(card, answer));
    if (threadType === 'USER' || isMentioningSelf || (quote && isQuoted())) return 'called';
    if (quote || mentions.length > 0) return undefined;
    const isBelow = findAbove({...answer, timestampMs: sentAtMs(answer)})?.outgoing;
    return isBelow || (asked?.outgoing && saysYes(answer.text)) ? 'answered' : undefined;
  }

  /** To him, or below the post of his ride, where "hết rồi" tells the others that he has it. */
  function hearOfRide(
    answer: NamedMessage,
    address: ReturnType<typeof findAddress>,
    own: readonly RideCard[],
    ofPost: readonly RideCard[],
  ) {
    const words = withoutNames(answer);
    const waiting = own.filter(card => isAwaited(card, answer.receivedAtMs));
    const answered = own.filter(card => isAnswerQuoted(card, answer));
    const candidates = [answered, answer.quote || address === 'answered' ? ofPost : [], waiting];
    const meant = candidates.find(({length}) => length > 0) ?? [];
    const card = findMeantRide(own, meant, words, sentAtMs(answer));
    const fate = address === 'answered' ? undefined : readFate(words);
    if (card && fate === 'off') {
      rides.closeRide(card.id, ENDS.off(answer.senderName));
      return;
    }
    const isGone = fate === 'given' && address && !saysYes(words);
    if (card && isGone && (answered.length > 0 || !hasSpokenSince(card, answer))) {
      rides.loseToOther(card, ENDS.given(answer.senderName, card));
      return;
    }
    // "14h khách mới hạ" is about the afternoon's ride, not about that of the morning.
    const [moved, ...more] = meant.filter(one => readMovedPickup(words, one) !== undefined);
    if (moved && more.length === 0 && !fate && address !== 'answered') rides.postpone(moved, words);
    const phone = address && findCustomerPhone(words);
    const [only, ...others] = card ? [card] : meant;
    if (phone && only && others.length === 0) rides.markRide(only.id, {customerPhone: phone});
    const isOfOther = address === 'answered' && !own.some(({match}) => mayMeanRide(words, match.segment));
    if (!isOfOther) tell(answer);
  }

  /** Two have said "ok", and she answers the other one: else he drives there for nobody. */
  function hearOther(answer: NamedMessage, asked: LiveChatMessage, ofPost: readonly RideCard[]) {
    if (asked.outgoing || !takesRide(asked.text)) return;
    const offered = ofPost.flatMap(({message}) => readRides(message.text, message.receivedAtMs));
    const named = findNamedRides(asked.text, offered, asked.timestampMs);
    const isMeant = ({match}: RideCard) => named.length === 0 || named.some(one => isSameTrip(one, match.segment));
    const [card] = ofPost.filter(isMeant);
    const words = withoutNames(answer);
    const isYes = saysYes(words) && foldTalk(words).split(' ').length <= 2;
    const isSure = (answer.quote || answer.mentions.length > 0) && (offered.length === 1 || named.length === 1);
    if (card && isYes && isSure) rides.loseToOther(card, ENDS.given(answer.senderName, card));
    else if (card) tell(answer, asked.senderName);
  }

  function tell(answer: NamedMessage, toWhom?: string) {
    const {senderName, text, receivedAtMs} = answer;
    const shown = toWhom ? `(trả lời ${toWhom}) ${text}` : text;
    const isNews = rides.followDirectMessage({...answer, text: shown}, receivedAtMs);
    if (isNews && text.trim()) speech.tell(`${senderName} ${toWhom ? `trả lời ${toWhom}` : 'nhắn'}: ${text}`);
  }

  /** "Hết rồi em" may be for what he has asked since he took the ride. */
  const hasSpokenSince = (card: RideCard, {threadId}: NamedMessage): boolean =>
    chat.state
      .getState()
      .chatMessages.some(
        one =>
          one.outgoing &&
          one.threadId === threadId &&
          zalo.phoneTimeOf(one.timestampMs) > (card.sentAcceptAtMs ?? 0) &&
          !isAnswer(card, one),
      );

  /** Once a driver has a ride, its poster goes on in private. */
  function hearPrivately(message: NamedMessage, receivedAtMs: number): void {
    rides.followDirectMessage(message, receivedAtMs);
    if (!message.isSelf) hear({...message, receivedAtMs});
  }

  return {hear, hearPrivately};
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
