import {pruneMap, setNewest} from '../../base/newest-last';
import {findDescribedRides, findNumberedRides, mayMeanRide} from '../../core/named-ride';
import {MINUTE_MS, pickupAtMs} from '../../core/pickup-time';
import {readRides, readWords} from '../../core/text/read-offers';
import {foldTalk} from '../../core/text/talk';
import {nameRide, readClauses} from '../../core/text/told/clauses';
import {corrects, listCustomerNumbers} from '../../model/rides/told-numbers';
import {readMovedPickup} from '../../ride/moved-pickup';
import {mayMeanCustomer} from '../../ride/named-customer';
import {readFareAlone} from '../../ride/new-fare';
import {isAwaited} from '../../ride/one-car';
import type {RideCard, SharedMarks} from '../../ride/ride-card';
import {isCancelled, isHis, lacksCustomer} from '../../ride/ride-state';
import {agrees, callsAll, isPolite, mayRefuse, readFate, readFateOf, saysYes, takesRide} from '../../ride/ride-talk';
import {formatSpokenTalk} from '../../ride/spoken-talk';
import {isMadeUpSenderId} from '../../store/blocked-senders';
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
  function isStillHis(card: RideCard, {senderId, receivedAtMs}: NamedMessage): boolean {
    const {sentAcceptAtMs = 0, sentAcceptMsgId: msgId = ''} = card;
    const isSince = sentAcceptAtMs <= receivedAtMs || sentAcceptAtMs > Date.now(); // The phone's clock was put back.
    // Two may offer the same ride: only who has his "ok" speaks of it.
    const quoted = msgId && chat.findMessage({msgId})?.quoteMsgId;
    const answered = quoted ? chat.findMessage({msgId: quoted})?.senderId : undefined;
    if (answered && answered !== senderId && !isMadeUpSenderId(senderId)) return false;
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
      listOffers(talk.text).length > 0 || readClauses(talk.text).some(({kinds}) => /\ball\b/.test(kinds));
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
    /** Of a ride that is over she tells nothing new, unless she quotes his "ok" for it. */
    const awaited = own.filter(card => quoted.includes(card) || isAwaited(card, talk.receivedAtMs));
    /** But one that was offered without an hour may leave much later. */
    const his = awaited.length > 0 ? awaited : own.filter(({match}) => match.segment.departureMinute === null);
    /** Only where he has nothing else of hers does she mean what the app has asked for in vain. */
    const given = his.filter(card => !rides.isAskedInVain(card, talk.receivedAtMs));
    const meant = [quoted, ofPost, given, his].find(({length}) => length > 0) ?? [];
    /** She ends what she has given him, and not what he has only just asked for. */
    const heard = quoted.length + ofPost.length > 0 ? [] : given.filter(({isPosterHeard}) => isPosterHeard);

    const ends =
      address === 'below' || awaited.length === 0 ? [] : findEnds(awaited, heard.length > 0 ? heard : meant, said);
    const isGone = (card: RideCard) => address && !saysYes(words) && (quoted.length > 0 || !hasSpokenSince(talk, card));
    const ended = ends.filter(({card, fate}) => fate === 'off' || isGone(card));
    if (ended.length > 0) tell(talk, true);
    for (const {card, fate} of ended) rides.endRide(card, fate, talk.senderName);
    if (ended.length > 0) return;

    const named = findMeantRide(his, meant, {...said, text: readClauses(words).map(nameRide).join(', ')});
    const about = named ? [named] : meant;
    const isSure = quoted.length + ofPost.length > 0;
    const numbers = address ? findNumbers(talk, said, his, isSure ? about : []) : [];
    for (const {card, phone: customerPhone} of numbers) rides.markRide(card.id, {isPosterHeard: true, customerPhone});
    /** Below his "ok" she may only go on with her post, by a fare or her number: he isn't to keep the hour for that. */
    const isYes = agrees(words);
    const isPost = readFareAlone(words) !== undefined || readWords(words).phoneNumbers.length > 0;
    const isAnswered = (card: RideCard) => address === 'called' || isYes || (!isPost && hasReadAnswer(talk, card));
    if (mayRefuse(words)) {
      if (named) rides.markRide(named.id, {isSettled: true});
      if (named) setNewest(givenAtMs, named.id, REFUSED);
    } else if (address && numbers.length === 0) {
      const asked = about.filter(({isPosterHeard}) => !isPosterHeard); // To these she says yes.
      const answered = (isYes && asked.length > 0 ? asked : about).filter(isAnswered);
      for (const {id} of answered) rides.markRide(id, {isPosterHeard: true});
      if (isYes) noteYes(answered, talk.receivedAtMs);
    }
    const told = numbers.map(({card}) => card); // "Khách 0912…, 11h đón nhé" tells both of one ride.
    const moved = address !== 'below' && ends.length === 0 && findMoved(told.length > 0 ? told : about, words);
    if (moved) rides.postpone(moved, words); // That tells the driver, too.
    const isOfOther = address === 'below' && !own.some(({match}) => mayMeanRide(words, match.segment));
    tell(talk, !moved && !isOfOther && awaited.length > 0);
  }

  /** When a poster has said yes to the driver, or no: the customer's number that comes then is for the ride that she gave him. */
  const givenAtMs = new Map<string, number>();
  function noteYes(cards: readonly RideCard[], atMs: number) {
    for (const {id} of cards) setNewest(givenAtMs, id, atMs);
    pruneMap(givenAtMs, 50);
  }

  /** Whose customers' numbers she tells: of the rides that she names beside them, or quotes, or of one without. */
  function findNumbers(talk: NamedMessage, said: Said, his: readonly RideCard[], about: readonly RideCard[]) {
    const told = listCustomerNumbers(said.text).filter(({phone}) => his.every(card => card.customerPhone !== phone));
    const isAnswer = talk.threadType === 'USER' || talk.quote || talk.mentions.length > 0 || agrees(said.text);
    if (!isAnswer && !told[0]?.isSure) return []; // "LH 0912…" below her post is her own number.
    const numbers = told.flatMap(one => {
      const possible = his.filter(card => mayMean(card, {...said, text: one.ride}));
      // "0912… đón Hà Đông 14h": where he waits tells the ride, too, if she has given him several.
      const texts = [one.ride, one.clause, ...(told.length === 1 ? [said.text] : [])];
      const named = texts.flatMap(text => findMeantRide(possible, [], {...said, text}) ?? []);
      const [card, ...others] =
        named.length > 0 ? named.slice(0, 1) : about.length > 0 ? about : findLacking(possible, talk.receivedAtMs);
      return card && others.length === 0 && possible.includes(card) ? [{...one, card}] : [];
    });
    const cards = numbers.map(({card}) => card); // The first number that she tells for a ride is the surest.
    return numbers.filter((one, at) => cards.indexOf(one.card) === at && isNew(one, talk));
  }

  /** A number stays unless she corrects it, or calls another one the customer's and hasn't called this one so. */
  function isNew({card, isSure}: {card: RideCard; isSure: boolean}, {text, senderId}: NamedMessage): boolean {
    const isSureOf = (said: LiveChatMessage) =>
      said.senderId === senderId &&
      listCustomerNumbers(said.text).some(one => one.isSure && one.phone === card.customerPhone);
    return !card.customerPhone || corrects(text) || (isSure && !chat.state.getState().chatMessages.some(isSureOf));
  }

  /**
   * A number that names no ride is for the one for which she has just answered him, or he has just asked, unless another one that
   * she has given him leaves within the hour: he needs its customer now.
   */
  function findLacking(his: readonly RideCard[], atMs: number): readonly RideCard[] {
    const spokenAtMs = ({id, sentAcceptAtMs = 0}: RideCard) => givenAtMs.get(id) ?? sentAcceptAtMs;
    const aheadMs = ({match, message}: RideCard) =>
      (pickupAtMs(match.segment, message.receivedAtMs) ?? Infinity) - atMs;
    const isMissed = (card: RideCard) => aheadMs(card) < -15 * MINUTE_MS;
    const lacking = his.filter(card => lacksCustomer(card) && !isMissed(card)).sort((a, b) => aheadMs(a) - aheadMs(b));
    const given = lacking.filter(card => spokenAtMs(card) !== REFUSED && !rides.isAskedInVain(card, atMs));
    const due = given.find(card => card.isPosterHeard && aheadMs(card) <= 60 * MINUTE_MS);
    const [last] = given
      .filter(card => atMs - spokenAtMs(card) <= 15 * MINUTE_MS)
      .sort((a, b) => spokenAtMs(b) - spokenAtMs(a));
    const card = due ?? last ?? given[0] ?? lacking[0];
    return card ? [card] : his;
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
    // Once she has answered ours, too, it is about her next customer, who goes the same way.
    if (isYes && isSure && !card.isPosterHeard) rides.endRide(card, 'given', talk.senderName);
    else tell(talk, true, asked.senderName);
  }

  function tell(talk: NamedMessage, isSpoken: boolean, toWhom = '') {
    const {senderName, text, receivedAtMs} = talk;
    const shown = toWhom ? `(trả lời ${toWhom}) ${text}` : text;
    const isNews = rides.followDirectMessage({...talk, text: shown}, receivedAtMs);
    const said = formatSpokenTalk(text);
    if (isSpoken && isNews && said) speech.tell(`${senderName} ${toWhom ? `trả lời ${toWhom}` : 'nhắn'}: ${said}`);
  }

  /** The poster's "hết rồi em" may answer something that the driver has asked since he took the ride. */
  function hasSpokenSince({threadId}: NamedMessage, {sentAcceptAtMs = 0, ...card}: RideCard): boolean {
    const threads = [threadId, card.message.groupId];
    const own = chat.state.getState().chatMessages.filter(one => one.outgoing && threads.includes(one.threadId));
    return own.some(one => zalo.phoneTimeOf(one.timestampMs) > sentAcceptAtMs && !isAnswer(card, one));
  }

  /** Many posters only put a heart or a thumb on the driver's "ok". */
  function hearReaction({threadId = '', senderId = '', ...reaction}: ZaloEvents['reaction']) {
    const {targetMsgId: msgId, targetCliMsgId: cliMsgId = '', emoji = '', isRemoved} = reaction;
    if (isRemoved || REFUSALS.has(emoji)) return;
    const ids = postIdsOf({threadId, msgId, cliMsgId});
    const isMeant = (card: RideCard) => answerIdsOf(card).some(id => ids.includes(id));
    const answered = rides.cardsOf({senderId, senderName: ''}).filter(isMeant);
    for (const {id} of answered) rides.markRide(id, {isPosterHeard: true});
    noteYes(answered, Date.now());
  }

  return {hear, hearReaction, tell};
}

const REFUSED = -1;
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
  const [card, ...others] = (named.length > 0 ? named : meant).filter(one => mayMean(one, said));
  return others.length === 0 ? card : undefined;
}

/** The rides that she ends, clause by clause, but for those of which she also says that they go on. */
function findEnds(his: readonly RideCard[], meant: readonly RideCard[], said: Said) {
  const clauses = readClauses(said.text).map(clause => ({...clause, fate: readFateOf(clause)}));
  const goesOn = (card: RideCard) =>
    clauses.some(({fate, ...clause}) => {
      const words = clause.words.filter(({kind}) => kind !== 'hour'); // That may be his new one.
      const text = nameRide(clause) || words.map(({typed}) => typed).join(' ');
      return fate === 'on' && mayMean(card, {...said, text});
    });
  return clauses.flatMap(({typed: text, kinds, fate}, at) => {
    if (!fate || fate === 'on' || !clauses.slice(0, countSaid(fate, kinds, at)).every(tellsNoMore)) return [];
    const card = findMeantRide(his, meant, {...said, text});
    // "Hết khách rồi em", once he knows his: she has no other one.
    const isOfNext = card?.customerPhone && /\bnone\b/.test(kinds) && !/\bcustomer\b/.test(kinds);
    return card && !isOfNext && !goesOn(card) ? [{card, fate}] : [];
  });
}

/**
 * How many of the message's clauses may say nothing else. By "có xe rồi em, khách đang đợi" she may mean his car, by "chị Hoa
 * không đi nữa, 2 người thôi" one of several, and by "nhanh lên em, khách huỷ nhé" she only urges him. What is done is sure.
 */
function countSaid(fate: 'off' | 'given', kinds: string, at: number): number {
  const mayBeHis = fate === 'given' && !/\bride\b/.test(kinds); // "Cuốc này có xe rồi" is plain.
  if (mayBeHis || /\bspare\b|^(?!.*\b(?:customer|done)\b).*\b(?:title|name)\b/.test(kinds)) return Infinity;
  return /\bcustomer\b/.test(kinds) && !/\bdone\b/.test(kinds) ? at : 0;
}
const tellsNoMore = ({fate, kinds}: {fate: unknown; kinds: string}) => fate !== undefined || isPolite(kinds);

/** The ride that she moves. An hour that fits several is for the one that has none yet, or leaves nearest to it. */
function findMoved(about: readonly RideCard[], words: string): RideCard | undefined {
  const moved = about.flatMap(card => {
    const atMs = readMovedPickup(words, card);
    const beforeMs = pickupAtMs(card.match.segment, card.message.receivedAtMs);
    return atMs === undefined ? [] : {card, byMs: beforeMs === undefined ? 0 : Math.abs(atMs - beforeMs)};
  });
  const [first, second] = moved.sort((a, b) => a.byMs - b.byMs);
  return first?.byMs === second?.byMs ? undefined : first?.card;
}

/** Not where the words name another number, place, hour or day. */
const mayMean = (card: RideCard, said: Said): boolean =>
  mayMeanCustomer(said.text, card, said.timestampMs) && isNumbered(card, said) !== false;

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
