import {readRides, readWords} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import {foldTalk} from '../../core/text/talk';
import type {TripSegment} from '../../core/text/trip-segment';
import {joinAccents, typedWord} from '../../core/text/words';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {correctsOffer, readMovedPickup, tellsOfMove} from '../../pipeline/moved-pickup';
import {findDescribedRides, findNumberedRides, mayMeanHour, mayMeanRide} from '../../pipeline/named-ride';
import {isAwaited, leavesAtMs} from '../../pipeline/one-car';
import type {RideCard} from '../../pipeline/ride-card';
import {isPassedOn} from '../../pipeline/ride-state';
import {CLAUSES, type Fate, givesRide, readFate, takesRide} from '../../pipeline/ride-talk';
import {isSameTrip, matchesOf} from '../rides';
import type {InboxDeps} from '.';
import {CANCEL, CONFIRM} from './answer-kinds';
import {
  type AnsweredPost,
  describePost,
  findMeantPost,
  listBefore,
  listNamedRides,
  offersOf,
  readOffered,
  readQuote,
  type Said,
  saidIn,
  withoutNames,
} from './answered-post';
import type {Closing} from './closing';
import {type NamedMessage, sentAtMs} from './records';
import {callsDriver, findLastAsked, type Topic} from './topic';

const KIND = {given: CONFIRM, off: CANCEL};

/**
 * What a poster says of his offers: they are off, somebody else's, or leave at another hour. Of a ride that the driver has
 * the app acts only where no other can be meant; all else that is for the driver he reads himself.
 */
export function createPosterTalk(deps: InboxDeps, {closeCard}: Closing) {
  const {speech, chat, rides} = deps;

  /** He may be on his way to a customer who has cancelled: that he hears, too. */
  function showWords(answer: NamedMessage, isNews: boolean, isAside = false) {
    rides.followDirectMessage({...answer, isAside}, answer.receivedAtMs);
    if (isNews) speech.tell(`${answer.senderName} nhắn: ${answer.text}`);
  }

  /** Whoever has one of them from the driver hears only from him. */
  const listOwn = (answer: NamedMessage) =>
    rides.cardsOf(answer).filter(card => (rides.isToDrive(card) || isPassedOn(card)) && wasTakenBefore(answer, card));

  /** Those of the group that he still has, and all that he has given to the driver. */
  function listOffersOf(answer: NamedMessage): RideCard[] {
    const isOpen = (card: RideCard) => card.message.groupId === answer.threadId && rides.isOpen(card);
    return [...rides.cardsOf(answer).filter(isOpen), ...listOwn(answer)];
  }

  /** "Khách 15h mới hạ" below the offer. */
  function hearMoved({post, words}: Topic) {
    const card = rides.state.getState().cards.find(one => post.names(one) && rides.statusOf(one.id) === 'PENDING');
    if (card && !card.alternateMatches) rides.postpone(card, words);
  }

  /** To the driver, or below the post of his ride. True: it is his no more, or leaves at another hour. */
  function hearOfHis(answer: NamedMessage): boolean {
    const own = listOwn(answer);
    const quoted = readQuote(answer);
    const words = withoutNames(answer);
    const answered = own.filter((quoted ?? findAnswered(answer))?.takes ?? (() => false));
    const isToHim = answer.isMentioningSelf || answered.length > 0;
    const listed = own.filter(card => quoted?.names(card));
    const waiting = own.filter(card => isToHim && isAwaited(card, answer.receivedAtMs));
    const candidates = [answered, listed, waiting].find(cards => cards.length > 0) ?? [];
    if (own.length === 0 || !(isToHim || listed.length > 0)) return false;

    const fate = readFate(words);
    const card = findMeantRide(own, candidates, saidIn(answer));
    // "Ok em, có xe rồi nhé cả nhà" leaves it to him, and "em giao bác Nam rồi" may do so, too.
    const isRefusal = fate === 'given' && !givesRide(words.split(CLAUSES)[0] ?? '');
    const isRefused = isToHim && isRefusal && (!isPlain(answer) || isToOne(words));
    if (card && (fate === 'off' || (isRefused && isAnswered(card, answer, answered)))) {
      if (fate === 'off') closeCard(card, CANCEL, answer);
      else rides.loseToOther(card, CONFIRM(answer.senderName, card));
      return true;
    }
    const [phone] = isToHim ? readWords(words).phoneNumbers : [];
    const asked = card ?? (candidates.length === 1 ? candidates[0] : undefined); // An address may name another place.
    if (phone && asked) rides.markRide(asked.id, {customerPhone: phone});
    // "14h khách mới hạ" is about the afternoon's ride, not about that of the morning.
    const [moved, ...others] = candidates.filter(one => !fate && readMovedPickup(words, one) !== undefined);
    const isMoved = moved !== undefined && others.length === 0;
    if (isMoved) rides.postpone(moved, words);
    if (!saysYesAlone(words) && (quoted || answer.isMentioningSelf)) showWords(answer, fate !== undefined);
    return isMoved;
  }

  /** "Hết rồi em" to his "ok", and not to what he has asked since. */
  function isAnswered(card: RideCard, {threadId}: NamedMessage, answered: readonly RideCard[]): boolean {
    const last = chat.state.getState().chatMessages.find(one => one.outgoing && one.threadId === threadId);
    return answered.length > 0 || (last !== undefined && describePost(last).takes(card));
  }

  /** Once a driver has a ride, its poster goes on in private. */
  function hearPrivately(message: NamedMessage, receivedAtMs: number): void {
    rides.followDirectMessage(message, receivedAtMs);
    if (!message.isSelf) hearOfHis({...message, receivedAtMs, isMentioningSelf: true});
  }

  /** "Mỹ Đình có xe rồi, 9h xong", written to nobody: each word is for the offer that stands beside it, or for the last one. */
  function hearPlain(answer: NamedMessage, cards: readonly RideCard[]) {
    const {text} = answer;
    const offers = cards.flatMap(card => matchesOf(card).map(({segment}) => segment));
    const before = rides.state.getState().cards;
    let isNamed = false;
    for (const clause of text.split(CLAUSES)) {
      const fate = readFate(clause);
      if (!(fate || tellsOfMove(clause))) continue;
      const described = findDescribedRides(clause, offers, sentAtMs(answer));
      const named = described.length > 0 ? described : cards.flatMap(card => findNumbered(clause, card));
      const [ride, ...others] = named;
      isNamed ||= ride !== undefined;
      const isOf = (card: RideCard) => matchesOf(card).some(({segment}) => ride && isSameTrip(segment, ride));
      const card = others.length === 0 ? cards.find(isOf) : undefined;
      if (card) tell(card, named, fate, answer);
    }
    if (!isNamed) hearOfLast(cards, answer);
    // "Khách huỷ rồi" may be about his as well as about the last one.
    const isInDoubt = rides.state.getState().cards === before || (!isNamed && readFate(text) === 'off');
    if (isInDoubt) hearForDriver(answer);
  }

  /** "Số 2 xong" */
  const findNumbered = (text: string, card: RideCard): readonly TripSegment[] =>
    card.alternateMatches ? findNumberedRides(text, readRides(card.message.text, card.message.receivedAtMs)) : [];

  /** Of a list some rides may be gone; none named: all are. */
  function tell(card: RideCard, named: readonly TripSegment[], fate: Fate | undefined, answer: NamedMessage) {
    if (!fate && !card.alternateMatches) rides.postpone(card, answer.text);
    if (fate && (named.length === 0 || !rides.leaveOtherRides(card, named))) closeCard(card, KIND[fate], answer);
  }

  /** He names none: "hết rồi em" and "ok em" are for who has just asked, and all else for what he has posted last. */
  function hearOfLast(cards: readonly RideCard[], answer: NamedMessage) {
    const {text} = answer;
    const isYes = givesRide(text);
    const fate = isYes ? 'given' : readFate(text);
    const asked = isYes || isToOne(text) ? findLastAsked(deps, answer) : undefined;
    const post = asked?.post ?? (isYes && !takesRide(text) ? undefined : findMeantPost(deps, answer, false));
    const mayMean = (card: RideCard) => matchesOf(card).some(({segment}) => mayMeanRide(text, segment));
    const card = post && cards.find(one => post.names(one) && mayMean(one));
    if (!card) return;
    const named = listNamedRides(post, saidIn(answer), asked?.asked);
    // "Ok em" below a list gives somebody one of its rides, and nobody knows which.
    const isOfAll = !isYes || readOffered(post, answer).length < 2;
    if (named.length > 0 || isOfAll) tell(card, named, fate, answer);
  }

  /** What the driver has written, if the poster writes to nobody right below it. "Hết rồi ae" is for all. */
  function findAnswered(answer: NamedMessage): AnsweredPost | undefined {
    const last = listBefore(chat, answer).find(one => one.senderId !== answer.senderId || offersOf(one).length > 0);
    return last?.outgoing && isPlain(answer) && !tellsAll(answer.text) ? describePost(last) : undefined;
  }

  /** He has just given the driver a ride, or its customer may wait by now. Later he reads what may end or move it. */
  function hearForDriver(answer: NamedMessage) {
    const {text, receivedAtMs: atMs} = answer;
    const fate = readFate(text);
    const isNear = (card: RideCard) =>
      atMs - (card.sentAcceptAtMs ?? 0) <= DEFAULT_REPOST_DEDUP_MS || (leavesAtMs(card) ?? Infinity) - atMs <= DUE_MS;
    const isNamed = ({match}: RideCard) => findDescribedRides(text, [match.segment], sentAtMs(answer)).length > 0;
    const isEnded = (card: RideCard) => fate === 'off' || (fate === 'given' && isNamed(card));
    const own = listOwn(answer);
    const meant = own.filter(card => isAwaited(card, atMs) && (!fate || mayMeanRide(text, card.match.segment)));
    const isSure = meant.some(card => isEnded(card) || readMovedPickup(text, card) !== undefined);
    const isForHim = (isSure || meant.some(isNear)) && !saysYesAlone(text) && !tellsAll(text);
    if (!isForHim && (own.length === 0 || !callsDriver(deps, answer))) return;
    const above = listBefore(chat, answer, DEFAULT_REPOST_DEDUP_MS).find(one => one.senderId !== answer.senderId);
    // "Hết rồi em" is for who has written right above.
    const isToOther = isToOne(text) && above && !above.outgoing && offersOf(above).length === 0;
    const isNews = isSure || (fate !== undefined && !isToOther);
    showWords(answer, isNews, !isNews && !/\d/.test(text));
  }

  /** He writes an offer once more: it is gone, "9h Đội Cấn - SB 200k hết", or leaves at another hour. */
  function hearPostedAnew(answer: NamedMessage) {
    const {text} = answer;
    const isCorrection = correctsOffer(text);
    const gone = readRides(text, sentAtMs(answer)).filter(({noiseReason}) => noiseReason === 'ALREADY_TAKEN');
    if (!isCorrection && gone.length === 0) return; // As most of his posts.
    const cards = listOffersOf(answer);
    const [before, ...others] = cards.filter(card => isCorrection && readMovedPickup(text, card) !== undefined);
    if (before && others.length === 0) rides.postpone(before, text);
    for (const card of cards) {
      const closed = matchesOf(card).flatMap(({segment}) =>
        gone.some(one => isSameTrip(one, segment)) ? segment : [],
      );
      if (closed.length > 0) tell(card, closed, 'given', answer);
    }
  }

  return {listOffersOf, hearMoved, hearOfHis, hearPrivately, hearPlain, hearPostedAnew};
}

/** The ride that the words name by day, hour or place, or the only one that they may mean. Of several he has to be asked. */
export function findMeantRide(
  cards: readonly RideCard[],
  [only, ...others]: readonly RideCard[],
  {text, timestampMs}: Said,
): RideCard | undefined {
  const segments = cards.map(({match}) => match.segment);
  const [named, ...more] = findDescribedRides(text, segments, timestampMs);
  if (named && more.length === 0) return cards.find(({match}) => match.segment === named);
  const {departureMinute: minute} = readWords(text);
  const isOther = others.length > 0 || (minute !== null && only && !mayMeanHour(minute, only.match.segment));
  return only && !isOther && mayMeanRide(text, only.match.segment) ? only : undefined;
}

/** The history also brings what was said of earlier rides. */
const wasTakenBefore = ({receivedAtMs}: NamedMessage, {sentAcceptAtMs = 0}: RideCard) =>
  sentAcceptAtMs <= receivedAtMs || sentAcceptAtMs > Date.now(); // The phone's clock was put back since.

/** Written to nobody. */
export const isPlain = ({quote, mentions}: NamedMessage) => !quote && mentions.length === 0;

/** "Hết rồi ae" */
const tellsAll = (text: string) => readFate(text) === 'given' && !isToOne(text) && foldTalk(text).split(' ').length < 4;

/** Where it tells more, as a number or a gate, the driver has to read it. */
export const saysYesAlone = (words: string) =>
  givesRide(words) && !/\d/.test(words) && foldTalk(words).split(' ').length < 4;

/** His customer waits by then, and what his poster writes may be for him. */
const DUE_MS = 30 * 60_000;

/** "Hết rồi em", "có xe rồi a ơi"; not "hết rồi anh em" and "hết rồi ạ". */
const isToOne = (text: string): boolean => TO_ONE.test(foldWords(joinAccents(text).replace(TO_ALL, '')));
const TO_ONE = / (?:em|e|anh|a|bac|ban|chu)(?: (?:oi|nhe|nha))*$/;
const TO_ALL = typedWord('(?:ạ|anh em)', 'giu');
