import {pruneMap} from '../../base/newest-last';
import {MINUTE_MS} from '../../core/pickup-time';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
import {readOffers} from '../../core/text/read-offers';
import {joinAccents, typedWord} from '../../core/text/words';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {agreesBeforeAll, choosesDriver, comfortsDriver} from '../../pipeline/chosen-driver';
import {
  detectClosedPost,
  detectGroupCallOff,
  detectGroupCancelMessage,
  detectGroupClaimMessage,
  detectGroupConfirmMessage,
  detectGroupRefusal,
} from '../../pipeline/group-replies';
import {correctsOffer, readMovedPickup} from '../../pipeline/moved-pickup';
import {findDescribedRides, mayMeanRide} from '../../pipeline/named-ride';
import {leavesAtMs} from '../../pipeline/one-car';
import {givesRide} from '../../pipeline/own-words';
import type {RideCard, SharedMarks} from '../../pipeline/ride-card';
import {isPoster, isPostOf, isSameOffer} from '../../pipeline/ride-posts';
import {isCancelled, isClosed, isConfirmedTaken, isTakenByOther, lastSeenAtMs} from '../../pipeline/ride-state';
import type {LiveChatMessage} from '../../store/chat-message';
import {isMine} from '../../store/ride-record';
import {postIdsOf} from '../rides';
import type {InboxDeps} from '.';
import {
  type AnsweredPost,
  describePost,
  findMeantPost,
  listNamedRides,
  readOffered,
  readQuote,
  withoutNames,
} from './answered-post';
import {createOwnAnswers} from './own-answers';
import {type NamedMessage, sentAtMs} from './records';

/** The phone and the messenger may date one post so far apart. */
const CLOCKS_APART_MS = 60_000;

const MAX_EARLY = 200;

export type Answers = ReturnType<typeof createAnswers>;

/** What the others in a group say to an offer: they take it, the poster has chosen somebody, or it is off. */
export function createAnswers(deps: InboxDeps) {
  const {groups, zalo, chat, rides} = deps;
  /** Answers to offers that are no cards yet: history comes from its end, and a spoken offer is put into words first. */
  const early = new Set<NamedMessage>();
  function keepForLater(answer: NamedMessage) {
    early.add(answer);
    pruneMap(early, MAX_EARLY);
  }

  const statusOf = ({id}: RideCard) => rides.statusOf(id);
  const isUndecided = (card: RideCard) => statusOf(card) === 'PENDING';

  /** True: the message is an answer, and no offer itself. */
  function processGroupLifecycleMessage(message: NamedMessage, text: string, answeredAtMs: number): boolean {
    const {threadType, isSelf, senderName} = message;
    if (threadType !== 'GROUP' || isSelf) return false;
    const answer = {...message, text, receivedAtMs: answeredAtMs};
    if (ownAnswers.hearAgreed(answer)) return true;
    hearCorrected(answer);
    const quoted = readQuote(answer);
    const ownPost = quoted?.senderId === message.senderId ? quoted : undefined;
    const words = withoutNames(answer);
    const toOther = findAnsweredByOther(answer);
    const said =
      KINDS.find(({detects}) => detects(text, quoted !== undefined)) ??
      (ownPost && BELOW_OWN_POST.find(({detects}) => detects(words))?.kind) ??
      (toOther && choosesDriver(words) ? CONFIRM : undefined);
    const kind = said !== CANCEL && toOther && comfortsDriver(words, toOther.asked.text) ? undefined : said;
    if (kind !== CANCEL && hearPoster(answer, quoted, kind !== undefined)) return false;
    if (!kind) {
      const post = toOther?.post ?? ownPost;
      const card = post ? rides.state.getState().cards.find(post.names) : findToldOffer(answer);
      if (!card || !isUndecided(card) || card.alternateMatches) return false;
      if (post ? toOther && detectGroupRefusal(words) : detectClosedPost(words)) {
        rides.recordTakenMessageId(card.id, ...postIdsOf(card.zaloQuoteRef)); // Ends an answer that waits, too.
        rides.closeRide(card.id, CONFIRM.mark(senderName, card));
      } else if (!toOther) rides.postpone(card, words);
      return false;
    }
    const quote = toOther?.post ?? quoted;

    const cards = rides.listWithDismissed().filter(card => !isPostedSince(card, answer) && mayClose(card, answer));
    const post = quote ?? findMeant(answer, kind === CLAIM);
    if (!post && kind === CANCEL && isPlain(answer)) showIfHis(answer);
    const canChange = (card: RideCard) => kind.mayMean(card) && (kind.closesAny || isUndecided(card));
    const answered = (post ? listAnswered(kind, post, cards, answer) : []).filter(card => quote || canChange(card));
    if (quote && !answered.some(quote.names)) keepForLater(answer);

    const named = post ? listNamedRides(post, answer, toOther?.asked) : [];
    // He has several rides of one list, and the answer names none: he has to ask which.
    const own = answered.filter(card => isMine(statusOf(card)));
    const unclear = named.length === 0 && own.length > 1 ? own : [];
    if (unclear.length > 0) rides.followDirectMessage({...answer, threadId: message.senderId}, answeredAtMs);
    // He has one ride of the list, and "ok em" is his answer: the others are free.
    const isToAnother = quote || (message.mentions.length > 0 && !message.isMentioningSelf);
    const isHis = (card: RideCard) => isMine(statusOf(card)) && post?.names(card);
    if (kind !== CANCEL && named.length === 0 && !isToAnother && cards.some(isHis)) return true;
    const gone = answered.filter(
      card => !unclear.includes(card) && (named.length === 0 || !rides.leaveOtherRides(card, named)),
    );
    if (quote && named.length === 0) rides.recordTakenMessageId(...quote.ids);
    for (const card of gone) {
      rides.recordTakenMessageId(card.id, ...postIdsOf(card.zaloQuoteRef)); // Ends an answer that waits, too.
      const {mark} = kind === CLAIM && isPoster(answer, card) ? CONFIRM : kind; // He says "ok" to a driver.
      const isLost = toOther && kind !== CANCEL && isMine(statusOf(card));
      const close = isLost ? rides.loseToOther : ({id}: RideCard, marks: SharedMarks) => rides.closeRide(id, marks);
      close(card, mark(senderName, card));
    }
    if (quote && named.length === 0) rides.dropPosts(quote.ids, sentAtMs(answer));
    return true;
  }

  /** "Nội Bài về Long Biên 15h, em nhầm giờ ạ": the ride that he posted before moves, and stays one. */
  function hearCorrected(answer: NamedMessage) {
    const {text} = answer;
    if (!isPlain(answer) || !correctsOffer(text)) return;
    const isOpen = (card: RideCard) =>
      isUndecided(card) ? !isClosed(card) : statusOf(card) === 'ACCEPTED' && !isCancelled(card);
    const cards = rides.state.getState().cards.filter(card => isOpen(card) && isPoster(answer, card));
    const [before, ...others] = cards.filter(card => readMovedPickup(text, card) !== undefined);
    if (!before || others.length > 0) return;
    rides.postpone(before, text);
    // The phone's notification may have come first, and made another card of it.
    for (const card of cards.filter(({message}) => message.text.trim() === text.trim())) {
      rides.closeRide(card.id, CONFIRM.mark(answer.senderName, card));
      rides.handleDismissCard(card.id);
    }
  }

  /** The driver has a ride, and its poster speaks to him in a busy group. True: it is his no more. */
  function hearPoster(answer: NamedMessage, quoted: AnsweredPost | undefined, isAgreed: boolean): boolean {
    const {threadId, senderId, isMentioningSelf, receivedAtMs} = answer;
    const isHis = (card: RideCard) => statusOf(card) === 'ACCEPTED' && !isCancelled(card) && isPoster(answer, card);
    const cards = rides.state.getState().cards.filter(isHis);
    if (cards.length === 0) return false;
    const isOwn = (message: LiveChatMessage) => message.outgoing === true && message.threadId === threadId;
    const said = isMentioningSelf ? chat.state.getState().chatMessages.find(isOwn) : undefined;
    const answered = cards.find(card => quoted?.takes(card));
    const called = said && cards.find(describePost(said).takes);
    const refused = answered ?? called;
    if (refused && hearRefusal(refused, answer)) return true;
    const listed = quoted ? cards.filter(quoted.names) : [];
    const meant = answered ?? findOnlyMeant(listed, answer) ?? (called && findOnlyRide(answer));
    const changed =
      meant ?? (isPlain(answer) ? (findNamedRide(cards, answer) ?? findJustPosted(cards, answer)) : undefined);
    if (changed && hearCallOff(changed, answer)) return true;
    if (changed) rides.postpone(changed, withoutNames(answer));
    if (!isAgreed && (meant || called || listed.length > 0))
      rides.followDirectMessage({...answer, threadId: senderId}, receivedAtMs);
    else if (!changed && isPlain(answer) && cards.some(card => tellsNews(answer.text, card))) showIfHis(answer);
    return false;
  }

  /** "Khách huỷ rồi ạ", written to nobody, may be for the driver, who has a ride of that poster. */
  function showIfHis(answer: NamedMessage) {
    const {senderId, text, receivedAtMs} = answer;
    const isOfOther = findMeant(answer, false)?.senderId === senderId; // He has just posted another one.
    if (!isOfOther && listWaiting(answer).some(({match}) => mayMeanRide(text, match.segment)))
      rides.followDirectMessage({...answer, threadId: senderId}, receivedAtMs);
  }

  /** True: the poster has given the driver's ride to somebody else. */
  function hearRefusal(answered: RideCard, answer: NamedMessage): boolean {
    const words = withoutNames(answer);
    if (!detectGroupRefusal(words) || agreesBeforeAll(words)) return false;
    const card = findMeantByClause(answered, answer, detectGroupRefusal);
    if (!card || answer.receivedAtMs - (card.sentAcceptAtMs ?? 0) > DEFAULT_REPOST_DEDUP_MS) return false;
    rides.loseToOther(card, CONFIRM.mark(answer.senderName, card));
    return true;
  }

  /** True: nobody is to be driven. */
  function hearCallOff(answered: RideCard, answer: NamedMessage): boolean {
    const card = callsOff(withoutNames(answer)) && findMeantByClause(answered, answer, callsOff);
    if (!card) return false;
    rides.closeRide(card.id, CANCEL.mark(answer.senderName, card));
    return true;
  }

  /**
   * "Ok em 6h, khách 8h có xe rồi": the poster means the ride that he names beside such words, whichever he answers.
   * Undefined: none that is clear.
   */
  function findMeantByClause(answered: RideCard, answer: NamedMessage, says: (words: string) => boolean) {
    const text = withoutNames(answer);
    const words = text.split(/[,;.\n]/).find(says) ?? text;
    const own = rides.activeAcceptedRides().filter(card => isPoster(answer, card));
    const segments = own.map(({match}) => match.segment);
    const named = findDescribedRides(words, segments, sentAtMs(answer));
    if (named.includes(answered.match.segment)) return answered;
    if (named.length > 0) return named.length > 1 ? undefined : own.find(({match}) => match.segment === named[0]);
    const isOfOther = own.length > 1 && parseTripSegment(words).departureMinute !== null;
    return isOfOther || !mayMeanRide(words, answered.match.segment) ? undefined : answered;
  }

  /** The ride that the driver still has to drive for the poster. Of several he has to be asked which he means. */
  const findOnlyRide = (answer: NamedMessage) => findOnlyMeant(listWaiting(answer), answer);

  function listWaiting(answer: NamedMessage): RideCard[] {
    const {receivedAtMs} = answer;
    const isMeant = (card: RideCard) =>
      isPoster(answer, card) &&
      (card.sentAcceptAtMs ?? 0) <= receivedAtMs &&
      (leavesAtMs(card) ?? Infinity) > receivedAtMs - DRIVEN_MS;
    return rides.activeAcceptedRides().filter(isMeant);
  }

  function findOnlyMeant(cards: readonly RideCard[], answer: NamedMessage): RideCard | undefined {
    if (cards.length < 2) return cards[0];
    const segments = cards.map(({match}) => match.segment);
    const [named, ...others] = findDescribedRides(withoutNames(answer), segments, sentAtMs(answer));
    return others.length > 0 ? undefined : cards.find(({match}) => match.segment === named);
  }

  /** "Khách 7h30 huỷ rồi nhé", written to nobody, means the customer of that hour. */
  function findNamedRide(cards: readonly RideCard[], answer: NamedMessage): RideCard | undefined {
    if (offersRide(answer.text)) return undefined;
    const segments = cards.map(({match}) => match.segment);
    const [named, ...others] = findDescribedRides(answer.text, segments, sentAtMs(answer));
    return others.length > 0 ? undefined : cards.find(({match}) => match.segment === named);
  }

  /** What a poster writes to nobody right after his post belongs to that, unless it names another ride. */
  function findJustPosted(cards: readonly RideCard[], answer: NamedMessage): RideCard | undefined {
    const post = offersRide(answer.text) ? undefined : findMeant(answer, false);
    if (post?.senderId !== answer.senderId || readOffered(post, answer).length > 1) return undefined;
    return cards.find(card => post.names(card) && mayMeanRide(answer.text, card.match.segment));
  }

  /** "Cầu Giấy có xe rồi ạ", written to nobody: the offer that its poster names, or has just posted. */
  function findToldOffer(answer: NamedMessage): RideCard | undefined {
    const {text, threadId} = answer;
    const isOpen = (card: RideCard) => isMine(statusOf(card)) || (isUndecided(card) && !isClosed(card));
    const isHis = (card: RideCard) => isOpen(card) && card.message.groupId === threadId && isPoster(answer, card);
    const cards = isPlain(answer) ? rides.state.getState().cards.filter(isHis) : [];
    if (cards.length === 0 || offersRide(text) || SOME_LEFT.test(joinAccents(text))) return undefined;
    const segments = cards.map(({match}) => match.segment);
    const [named, ...others] = findDescribedRides(text, segments, sentAtMs(answer));
    if (named) return others.length > 0 ? undefined : cards.find(({match}) => match.segment === named);
    const last = cards.some(card => isMine(statusOf(card))) ? undefined : findJustPosted(cards, answer);
    // "Đường nhựa hết rồi a, xe gầm thấp vào tận nhà" is talk.
    const isAboutIt = text.length <= MAX_PLAIN && parseTripSegment(text).departureMinute === null;
    return last && (isAboutIt || readMovedPickup(text, last) !== undefined) ? last : undefined;
  }

  /** Once a driver has a ride, its poster goes on in private. */
  function hearPrivately(message: NamedMessage, receivedAtMs: number): void {
    rides.followDirectMessage(message, receivedAtMs);
    const answer = {...message, receivedAtMs};
    const card = message.isSelf ? undefined : findOnlyRide(answer);
    if (card && !hearCallOff(card, answer)) rides.postpone(card, message.text);
  }

  /** "Ok đi nhé" below what Tuấn has written, or "@Tuấn ok": the poster speaks of the offer that Tuấn has answered. */
  function findAnsweredByOther(answer: NamedMessage) {
    const {senderId, quote} = answer;
    const quoted = quote?.globalMsgId ? chat.findMessage({msgId: quote.globalMsgId}) : undefined;
    const ownPost = quoted?.senderId === senderId ? quoted : undefined;
    const asked = quoted && !ownPost ? quoted : findCalled(answer);
    if (!asked || asked.outgoing || asked.senderId === senderId) return undefined;
    const offer = ownPost ?? (asked.quoteMsgId && chat.findMessage({msgId: asked.quoteMsgId}));
    const isClaim = !offer && detectGroupClaimMessage(asked.text);
    const post = offer ? describePost(offer) : isClaim && findMeant(answer, false);
    return post && post.senderId === senderId ? {post, asked} : undefined;
  }

  /** What the one whom a message calls by his name has answered to an offer before. */
  function findCalled(answer: NamedMessage): LiveChatMessage | undefined {
    const [called, ...others] = answer.mentions;
    if (!called || others.length > 0) return undefined;
    const isAnswer = ({threadId, senderId, timestampMs, quoteMsgId, text}: LiveChatMessage) =>
      threadId === answer.threadId &&
      senderId === called.uid &&
      sentAtMs(answer) - timestampMs <= DEFAULT_REPOST_DEDUP_MS &&
      (quoteMsgId !== undefined || detectGroupClaimMessage(text));
    return chat.state.getState().chatMessages.find(isAnswer);
  }

  const findMeant = (answer: NamedMessage, isClaim: boolean) =>
    findMeantPost(chat.state.getState().chatMessages, rides.listWithDismissed(), answer, isClaim);

  /** The history brings answers late. Where both are known, the messenger's clock tells which came first. */
  function isPostedSince(card: RideCard, answer: NamedMessage): boolean {
    const {zaloQuoteRef: {timestampMs} = {}, postedSinceMs = 0, sentAcceptAtMs = Infinity} = card;
    // What is said to the driver's own ride counts, though it may look for another driver by now.
    if (isMine(statusOf(card)) && answer.receivedAtMs > sentAcceptAtMs) return false;
    const isLater = timestampMs ? timestampMs > sentAtMs(answer) : lastSeenAtMs(card) > answer.receivedAtMs;
    return isLater || postedSinceMs > answer.receivedAtMs;
  }

  /** The customer of a ride that the driver has waits for him, whatever others write of their own rides. */
  const mayClose = (card: RideCard, answer: NamedMessage) =>
    isMine(statusOf(card)) ? isPoster(answer, card) : !(card.recalled && isUndecided(card));

  /** The cards of the ride whose post is answered. Its poster may have offered it again, and in other groups. */
  function listAnswered(
    kind: AnswerKind,
    post: AnsweredPost,
    cards: readonly RideCard[],
    answer: NamedMessage,
  ): RideCard[] {
    const taken = kind === CANCEL && cards.find(post.takes);
    if (taken) return [findMeantByClause(taken, answer, callsOff) ?? taken];
    const quotedAtMs = zalo.phoneTimeOf(post.timestampMs) + CLOCKS_APART_MS;
    const isWatched = groups.isFromWatchedGroup(answer);
    // An older card of its ride may show other terms, by which it is known from the later posts alone.
    const offered = [...readOffered(post, answer), ...cards.filter(post.names)];
    const isOffered = (card: RideCard) => isPostOf(post, card) || offered.some(ride => isSameOffer(ride, card));
    /** The same words offer the next one ten minutes after he took a ride, or after the last post of a closed one. */
    const isNext = (card: RideCard) => {
      const lastAtMs = isMine(statusOf(card)) ? card.sentAcceptAtMs : isClosed(card) ? lastSeenAtMs(card) : undefined;
      return zalo.phoneTimeOf(post.timestampMs) - (lastAtMs ?? Infinity) > DEFAULT_REPOST_DEDUP_MS;
    };
    const posted = cards.filter(card => isWatched && isOffered(card) && !isNext(card));
    /** Its poster had taken the ride back, and the driver has taken it anew. */
    const isReplaced = ({recalled}: RideCard) =>
      recalled === true && posted.some(card => isMine(statusOf(card)) && !isClosed(card));
    const offers = posted.filter(card => !isReplaced(card));
    const listKnown = (atMs: number) => offers.filter(({message}) => message.receivedAtMs < atMs);
    // The first posts of a ride may have been none for the driver: his hour was taken, or the app was closed.
    const known = [listKnown(quotedAtMs), listKnown(quotedAtMs + DEFAULT_REPOST_DEDUP_MS)];
    const isOpen = (card: RideCard) => isMine(statusOf(card)) || !isClosed(card);
    // A ride that was closed and offered anew stands by its new card.
    const ways = [cards.filter(post.names), ...known.map(found => found.filter(isOpen)), ...known];
    const meant = ways.find(found => found.length > 0) ?? [];
    // Once a ride has its driver, the same words offer the next one.
    const isStanding = (card: RideCard) => !isClosed(card) && !isMine(statusOf(card));
    return meant.some(isStanding) ? [...new Set([...meant, ...offers.filter(isStanding)])] : meant;
  }

  const ownAnswers = createOwnAnswers(deps, keepForLater);

  /** He may pass a ride on in the messenger itself, or from his other phone. */
  function followOwnAnswer(message: NamedMessage) {
    if (message.threadType === 'GROUP' && readOffers(message.text).length > 0) rides.notePassedOn(message.text);
    const taker = givesRide(withoutNames(message)) ? findAnsweredByOther(message) : undefined;
    const given = taker && rides.findOffered(taker.post.text);
    if (given) rides.passOn(given, taker.asked.senderName);
    else ownAnswers.followOwnAnswer(message);
  }

  /** An offer has been read: what was said to it before now counts. */
  function catchUp({msgId, cliMsgId}: NamedMessage) {
    const answers = [...early].filter(
      ({quote}) => quote && ((msgId && quote.globalMsgId === msgId) || (cliMsgId && quote.cliMsgId === cliMsgId)),
    );
    for (const answer of answers.sort((a, b) => sentAtMs(a) - sentAtMs(b))) {
      early.delete(answer);
      if (answer.isSelf) followOwnAnswer(answer);
      else processGroupLifecycleMessage(answer, answer.text, answer.receivedAtMs);
    }
  }

  return {processGroupLifecycleMessage, hearPrivately, followOwnAnswer, catchUp};
}

/** So long after its pickup a ride is over, whether he has said so or not. */
const DRIVEN_MS = 60 * MINUTE_MS;

const isPlain = ({quote, mentions}: NamedMessage) => !quote && mentions.length === 0;

/** Who names a fare, or a whole way, offers a ride, unless he says that it is gone. */
function offersRide(text: string): boolean {
  const {priceVnd, originId, destId} = parseTripSegment(text);
  return priceVnd !== null || (originId !== null && destId !== null && !detectClosedPost(text));
}

/** Who says at more length that something is gone, and names no ride, may mean anything. */
const MAX_PLAIN = 40;

/** "Hà Đông hết rồi, còn Cầu Giấy thôi" */
const SOME_LEFT = typedWord('(?:còn|chưa)');

const tellsNews = (text: string, card: RideCard) => callsOff(text) || readMovedPickup(text, card) !== undefined;

const callsOff = (words: string) => detectGroupCancelMessage(words, true) || detectGroupCallOff(words);

interface AnswerKind {
  detects(text: string, isQuoting: boolean): boolean;
  /** Whether an answer of this kind can still change the ride. Without a quote it means no other. */
  mayMean(card: RideCard): boolean;
  /** Such an answer ends a ride even when the driver has accepted it. */
  closesAny?: true;
  mark(senderName: string, card: RideCard): SharedMarks;
}

const CANCEL: AnswerKind = {
  detects: detectGroupCancelMessage,
  mayMean: card => !isCancelled(card),
  closesAny: true,
  mark: cancelledByName => ({cancelled: true, cancelledByName, lifecycleStatus: 'cancelled'}),
};

const CONFIRM: AnswerKind = {
  detects: detectGroupConfirmMessage,
  mayMean: card => !isCancelled(card) && !isConfirmedTaken(card),
  mark: (confirmedTakenByName, {takenByName = confirmedTakenByName}) => ({
    takenByOther: true,
    takenByName,
    confirmedTaken: true,
    confirmedTakenByName,
    lifecycleStatus: 'confirmed_taken',
  }),
};

const CLAIM: AnswerKind = {
  detects: detectGroupClaimMessage,
  mayMean: card => !isCancelled(card) && !isConfirmedTaken(card) && !isTakenByOther(card),
  mark: takenByName => ({takenByOther: true, takenByName, lifecycleStatus: 'taken_by_other'}),
};

/** Many an answer fits several; the first counts. */
const KINDS = [CANCEL, CONFIRM, CLAIM];

/** A poster who quotes his own offer has more words for it. */
const BELOW_OWN_POST = [
  {detects: detectClosedPost, kind: CONFIRM},
  {detects: detectGroupCallOff, kind: CANCEL},
];
