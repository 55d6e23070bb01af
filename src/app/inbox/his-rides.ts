import {findDescribedRides, findNumberedRides, mayMeanHour, mayMeanRide} from '../../core/named-ride';
import {MINUTE_MS, startOfDay} from '../../core/pickup-time';
import {readRides, readWords} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import {foldTalk} from '../../core/text/talk';
import {readNamedDay} from '../../core/text/time/departure-day';
import {readMovedPickup} from '../../ride/moved-pickup';
import {readFareAlone} from '../../ride/new-fare';
import {isAwaited, leavesAtMs, leavesByMs} from '../../ride/one-car';
import type {RideCard, SharedMarks} from '../../ride/ride-card';
import {isCancelled, isHis, lacksCustomer} from '../../ride/ride-state';
import {agrees, callsAll, mayRefuse, readFate, saysYes, takesRide} from '../../ride/ride-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import {answerIdsOf, isSameTrip, postIdsOf} from '../rides';
import type {ZaloEvents} from '../zalo';
import type {InboxDeps} from '.';
import {
  listNamed,
  listOffers,
  type Meaning,
  type MeantOffer,
  type Post,
  readQuote,
  type Words,
  withoutNames,
} from './meant-offer';
import {type NamedMessage, sentAtMs} from './records';

/**
 * What the poster says of a ride that the driver has. The app ends the ride only where she can mean nothing else: a customer
 * may be waiting. All else the driver reads, and decides himself.
 */
export function createHisRides({speech, zalo, chat, rides}: InboxDeps, {findAbove, listCards}: Meaning) {
  /** True: the message is for the driver, and changes no offer. */
  function hear(talk: NamedMessage, meant?: MeantOffer): boolean {
    const hers = rides.cardsOf(talk);
    const own = hers.filter(card => isStillHis(card, talk));
    const isNews = own.length > 0 || hers.some(card => hasLost(card, talk)); // Not for most talk.
    const address = isNews ? findAddress(talk, meant?.asked) : undefined;
    if (own.length === 0) {
      if (address === 'called') tell(talk, true); // "Nhầm khách khác, em vẫn chạy nhé"
      return false;
    }
    // A poster who calls the driver by his name may mean any ride that he has from her.
    const offered = meant && (talk.quote || address !== 'called') ? listCards(meant.post, talk) : [];
    const ofPost = offered.filter(card => own.includes(card));
    /** She gives away what she has posted in place of his deleted ride: perhaps to him. */
    const isOfNewPost = agrees(talk.text) && own.some(card => offered.some(one => rides.hasNewTerms(one, card)));
    // What she says to his words below another offer is about that one, which he never got, or has lost.
    const isOfOther = talk.quote && meant?.asked?.outgoing && meant.asked.quoteMsgId && ofPost.length === 0;
    if (isOfOther && !own.some(card => isAnswerQuoted(card, talk))) {
      tell(talk, true);
      return false;
    }
    const here = own.filter(card => card.message.groupId === talk.threadId && isAwaited(card, talk.receivedAtMs));
    const said = {text: withoutNames(talk), timestampMs: sentAtMs(talk), post: meant?.post};
    const isToNobody = !address && !talk.quote && talk.mentions.length === 0 && (!meant || ofPost.length > 0);
    const isOff = isToNobody && readFate(talk.text) === 'off' && here.some(card => mayMean(card, said)); // "Khách huỷ rồi ạ"
    if (isOff) tell(talk, true);
    else if (!address && isOfNewPost) tell(talk, true, meant?.asked?.senderName);
    else if (!address && meant?.asked) hearOther(talk, meant.post, meant.asked, ofPost);
    else if (address || (talk.quote && ofPost.length > 0)) hearOfRide(talk, said, address, own, ofPost);
    return isOff || address !== undefined;
  }

  /** Also a ride that the driver has passed on: its taker hears only from him. What was said before he had it doesn't count. */
  function isStillHis(card: RideCard, {receivedAtMs}: NamedMessage): boolean {
    const {sentAcceptAtMs = 0} = card;
    const isSince = sentAcceptAtMs <= receivedAtMs || sentAcceptAtMs > Date.now(); // The phone's clock was put back.
    return isSince && isHis(card, rides.statusOf(card.id)) && !isCancelled(card);
  }

  /** She has ended the ride that he had from her, and he may be on his way. */
  const hasLost = (card: RideCard, {senderName, receivedAtMs}: NamedMessage) =>
    answerIdsOf(card).length > 0 &&
    [card.cancelledByName, card.confirmedTakenByName].includes(senderName) &&
    isAwaited(card, receivedAtMs);

  /**
   * Whether a poster speaks to the driver: he is "called" by a quote, by his name and in private; else she speaks right
   * "below" his words, or quotes what she has answered him, or says yes where nobody else has asked since.
   */
  function findAddress(talk: NamedMessage, asked?: LiveChatMessage): Address {
    const {threadType, isMentioningSelf, quote, mentions} = talk;
    const isQuoted = quote !== undefined && quote.ownerId === zalo.ownId();
    if (threadType === 'USER' || isMentioningSelf || isQuoted) return 'called';
    if (mentions.length > 0 || callsAll(talk.text)) return undefined; // Somebody else is called, or she goes on with her post.
    const isToOthers =
      listOffers(talk.text).length > 0 || (readFate(talk.text) === 'given' && NAMES_ALL.test(foldWords(talk.text)));
    if (quote) return !isToOthers && quotesAnswerToHim(talk) ? 'below' : undefined;
    const isBelow = findAbove({...talk, timestampMs: sentAtMs(talk)})?.outgoing;
    return isBelow || (asked?.outgoing && saysYes(talk.text)) ? 'below' : undefined;
  }

  /** "Ok em", as she has answered his "em nhận". */
  function quotesAnswerToHim(talk: NamedMessage): boolean {
    const said = talk.quote && chat.findMessage(readQuote(talk, talk.quote));
    if (said?.senderId !== talk.senderId || listOffers(said.text).length > 0) return false;
    return (said.quoteMsgId ? chat.findMessage({msgId: said.quoteMsgId}) : findAbove(said))?.outgoing === true;
  }

  /** The poster speaks to the driver, or below the post of his ride, where "hết rồi" tells the others that he has it. */
  function hearOfRide(
    talk: NamedMessage,
    said: Said,
    address: Address,
    own: readonly RideCard[],
    ofPost: readonly RideCard[],
  ) {
    const {text: words} = said;
    const quoted = own.filter(card => isAnswerQuoted(card, talk));
    const waiting = own.filter(card => isAwaited(card, talk.receivedAtMs));
    /** Only where he has nothing else of hers does she mean what the app has asked for. */
    const given = waiting.filter(card => !rides.isAskedInVain(card, talk.receivedAtMs));
    const meant = [quoted, ofPost, given, waiting].find(({length}) => length > 0) ?? [];
    const card = findMeantRide(own, meant, said);
    const fate = address === 'below' ? undefined : readFate(words);
    const isGone = address && !saysYes(words) && (quoted.length > 0 || !hasSpokenSince(talk, card));
    if (card && (fate === 'off' || (fate === 'given' && isGone))) {
      rides.endRide(card, fate, talk.senderName);
      return;
    }
    const about = card ? [card] : meant;
    const numbers = address ? findNumbers(talk, said, own, about) : [];
    for (const {id, customerPhone} of numbers) rides.markRide(id, {isPosterHeard: true, customerPhone});
    /** Below his "ok" she may only go on with her post: he isn't to keep the hour for that. */
    const isAnswered = (one: RideCard) =>
      address === 'called' ||
      agrees(words) ||
      findCustomerPhone(words) !== undefined ||
      (!readFareAlone(words) && hasReadAnswer(talk, one));
    if (mayRefuse(words)) {
      if (card) rides.markRide(card.id, {isSettled: true});
    } else if (address && numbers.length === 0) {
      for (const {id} of about.filter(isAnswered)) rides.markRide(id, {isPosterHeard: true});
    }
    // "14h khách mới hạ" is about the afternoon's ride, not about that of the morning.
    const [moved, ...more] = about.filter(one => readMovedPickup(words, one) !== undefined);
    const isMoved = moved && more.length === 0 && !fate && address !== 'below';
    if (isMoved) rides.postpone(moved, words); // That tells the driver, too.
    const isOfOther = address === 'below' && !own.some(({match}) => mayMeanRide(words, match.segment));
    tell(talk, !isMoved && !isOfOther && waiting.length > 0);
  }

  /** Whose customers' numbers she tells: of the rides that she names, of the one that she quotes or corrects, or of one without. */
  function findNumbers(talk: NamedMessage, said: Said, own: readonly RideCard[], about: readonly RideCard[]) {
    const isAnswer = talk.threadType === 'USER' || talk.quote || talk.mentions.length > 0 || agrees(said.text);
    if (!isAnswer && !/\bkh(?:ach)?\b/.test(foldWords(said.text))) return []; // "LH 0912…" below her post is her own number.
    const named = findNumbersOfRides(own, said);
    const customerPhone = findCustomerPhone(said.text);
    if (named.length > 0 || !customerPhone) return named;
    const isSure = CORRECTS.test(foldTalk(said.text)) || own.some(card => isAnswerQuoted(card, talk));
    const possible = own.filter(card => isAwaited(card, talk.receivedAtMs) && mayMean(card, said)); // "Khách tối 0912…"
    const [card, ...others] = isSure ? about : findLacking(possible, talk.receivedAtMs);
    return card && others.length === 0 ? [{id: card.id, customerPhone}] : [];
  }

  /** A number that names no ride is for one that has none yet: for what he has just asked for, or else for the next one. */
  function findLacking(waiting: readonly RideCard[], atMs: number): readonly RideCard[] {
    const lacking = waiting.filter(lacksCustomer);
    const given = lacking.filter(card => !rides.isAskedInVain(card, atMs));
    const asked = given.filter(({sentAcceptAtMs = 0}) => atMs - sentAcceptAtMs <= 15 * MINUTE_MS);
    const free = given.length > 0 ? given : lacking;
    return asked.length === 1 ? asked : free.sort((a, b) => leavesByMs(a) - leavesByMs(b)).slice(0, 1);
  }

  /** Another driver has said "ok", too, and the poster answers that one: ours is not to drive there for nobody. */
  function hearOther(talk: NamedMessage, post: Post, asked: LiveChatMessage, [card]: readonly RideCard[]) {
    const named = listNamed(post, asked);
    const isOther = named.length > 0 && !named.some(one => card && isSameTrip(one, card.match.segment));
    if (!card || isOther || asked.outgoing || !takesRide(asked.text)) return;
    const words = withoutNames(talk);
    const isYes = saysYes(words) && foldTalk(words).split(' ').length <= 2;
    const isSure = (talk.quote || talk.mentions.length > 0) && readRides(post.text).length === 1;
    if (agrees(words)) rides.markRide(card.id, {isSettled: true});
    if (isYes && isSure) rides.endRide(card, 'given', talk.senderName);
    else tell(talk, true, asked.senderName);
  }

  function tell(talk: NamedMessage, isSpoken: boolean, toWhom = '') {
    const {senderName, text, receivedAtMs} = talk;
    const shown = toWhom ? `(trả lời ${toWhom}) ${text}` : text;
    const isNews = rides.followDirectMessage({...talk, text: shown}, receivedAtMs);
    const said = text.slice(0, 200); // Some posters send all their rules, and the next rides wait for the voice.
    if (isSpoken && isNews && said.trim())
      speech.tell(`${senderName} ${toWhom ? `trả lời ${toWhom}` : 'nhắn'}: ${said}`);
  }

  /** The poster's "hết rồi em" may answer something that the driver has asked since he took the ride. */
  function hasSpokenSince({threadId}: NamedMessage, {sentAcceptAtMs = 0, ...card}: Partial<RideCard> = {}): boolean {
    const threads = [threadId, card.message?.groupId];
    const own = chat.state.getState().chatMessages.filter(one => one.outgoing && threads.includes(one.threadId));
    return own.some(one => zalo.phoneTimeOf(one.timestampMs) > sentAcceptAtMs && !isAnswer(card, one));
  }

  /** Many posters only put a heart or a thumb on the driver's "ok". */
  function hearReaction({threadId = '', senderId = '', ...reaction}: ZaloEvents['reaction']) {
    const {targetMsgId: msgId, targetCliMsgId: cliMsgId = '', emoji = '', isRemoved} = reaction;
    if (isRemoved || REFUSALS.has(emoji)) return;
    const ids = postIdsOf({threadId, msgId, cliMsgId});
    const isMeant = (card: RideCard) => answerIdsOf(card).some(id => ids.includes(id));
    for (const {id} of rides.cardsOf({senderId, senderName: ''}).filter(isMeant))
      rides.markRide(id, {isPosterHeard: true});
  }

  return {hear, hearReaction, tell};
}

/** "Hết rồi ae nhé" */
const NAMES_ALL = /\b(?:ae|anh em|ca nha|moi nguoi|mn)\b/;
/** "Nhầm số em ơi, số khách là 0912…" */
const CORRECTS = /\b(?:nham|sai|doi|thay) so\b/;

const REFUSALS: ReadonlySet<string> = new Set(['😢', '😠']);

type Address = 'called' | 'below' | undefined;

/** Whether the driver has taken the ride by this message. */
const isAnswer = (card: SharedMarks, message: Post) => answerIdsOf(card).some(id => postIdsOf(message).includes(id));
const isAnswerQuoted = (card: RideCard, talk: NamedMessage) =>
  talk.quote !== undefined && isAnswer(card, readQuote(talk, talk.quote));

/**
 * What comes sooner than one can type it was begun before its poster saw the driver's "ok": she only adds to her post. The app
 * answers within seconds.
 */
const hasReadAnswer = ({text, receivedAtMs}: NamedMessage, {sentAcceptAtMs = 0}: RideCard) =>
  receivedAtMs - sentAcceptAtMs >= Math.min(text.length * MS_PER_LETTER, 10_000);
const MS_PER_LETTER = 500;

/** The ride that the words name by number, day, hour or place, or the only one that they may mean. None: the driver decides. */
function findMeantRide(own: readonly RideCard[], meant: readonly RideCard[], said: Said): RideCard | undefined {
  const rides = own.map(({match}) => match.segment);
  const described = findDescribedRides(said.text, rides, said.timestampMs);
  const numbered = own.filter(card => isNumbered(card, said));
  const named = numbered.length > 0 ? numbered : own.filter(({match}) => described.includes(match.segment));
  const [card, ...others] = named.length > 0 ? named : meant;
  return card && others.length === 0 && mayMean(card, said) ? card : undefined;
}

/** Not where the words name another number, place, hour or day: "khách tối nay", "cuốc mai". */
function mayMean(card: RideCard, said: Said): boolean {
  const {text, timestampMs} = said;
  const {segment} = card.match;
  const [told] = readRides(text.replace(OF_PART, '$& nay'), timestampMs);
  const {departureMinute: minute = null, departurePart: part} = told ?? {};
  const isHour = minute === null || mayMeanHour(minute, segment);
  if (!isHour || !mayMeanRide(text, segment) || isNumbered(card, said) === false) return false;
  const leavesMs = leavesAtMs(card);
  if (part && leavesMs) return leavesMs >= part.fromMs && leavesMs <= part.toMs;
  const dayMs = readNamedDay(text, timestampMs);
  return dayMs === undefined || dayMs === startOfDay(leavesMs ?? segment.departureDayMs ?? dayMs);
}

/** "Khách tối huỷ rồi" */
const OF_PART = /khách (?:sáng|trưa|chiều|tối)(?= )(?! (?:nay|mai))|khach (?:sang|trua|chieu|toi)\b(?! (?:nay|mai))/i;

/** What a poster says, and her list of which she may speak. */
type Said = Words & {post?: Words | undefined};

/** Whether "cuốc 2 huỷ rồi" is about the ride, whose hour may have been moved since. Undefined: no number of a list is named. */
function isNumbered({message, match}: RideCard, {text, post}: Said): boolean | undefined {
  const offered = readRides(message.text, message.receivedAtMs);
  const lists = [post ? readRides(post.text, post.timestampMs) : [], offered];
  const named = findNumberedRides(text, lists.find(({length}) => length > 1) ?? []);
  const own = offered[match.segmentIndex] ?? match.segment;
  return named.length > 0 ? named.some(ride => isSameTrip(ride, own)) : undefined;
}

/**
 * "18h khách 0912…, 20h khách 0913…": each number is for the ride beside it. None where the first may be for any of them: of
 * "khách 0912…, đến Hà Đông gọi 0913…" the second is no customer's.
 */
function findNumbersOfRides(own: readonly RideCard[], {text: words, ...said}: Said) {
  const told = words.split(/[,;\n]/).flatMap(text => {
    const customerPhone = findCustomerPhone(text);
    const isOfHis = own.some(card => mayMean(card, {...said, text}));
    return customerPhone && isOfHis ? [{id: findMeantRide(own, [], {...said, text})?.id, customerPhone}] : [];
  });
  const named = told.flatMap(({id, ...one}) => (id ? [{id, ...one}] : []));
  return told[0]?.id ? named.reverse() : []; // The first number of a ride stays.
}

/** Not a number to pay to, "stk 0912…", nor the poster's own, "gọi em 0912…". */
export function findCustomerPhone(words: string): string | undefined {
  const [phone] = readWords(words).phoneNumbers;
  const [before = ''] = foldWords(words).split(/ (?=0[\d ]{8})/);
  return OF_POSTER.test(before) ? undefined : phone;
}
const OF_POSTER =
  /\b(?:stk|tk|ck|momo)\b|\b(?:goi|alo|lh|sdt|so|zalo) (?:cho |cua )?(?:em|e|minh|toi|tui|anh|a|chi|c)$/;
