import {pruneMap} from '../../base/newest-last';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
import {readOffers} from '../../core/text/read-offers';
import {joinAccents, typedWord} from '../../core/text/words';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {choosesDriver, comfortsDriver} from '../../pipeline/chosen-driver';
import {detectClosedPost, detectGroupClaimMessage, detectGroupRefusal} from '../../pipeline/group-replies';
import {correctsOffer, readMovedPickup, tellsOfMove} from '../../pipeline/moved-pickup';
import {findDescribedRides} from '../../pipeline/named-ride';
import {givesRide} from '../../pipeline/own-words';
import type {RideCard, SharedMarks} from '../../pipeline/ride-card';
import {isPoster, isPostOf, isSameOffer} from '../../pipeline/ride-posts';
import {isCancelled, isClosed, lastSeenAtMs} from '../../pipeline/ride-state';
import type {LiveChatMessage} from '../../store/chat-message';
import {isMine} from '../../store/ride-record';
import {postIdsOf} from '../rides';
import type {InboxDeps} from '.';
import {type AnswerKind, BELOW_OWN_POST, CANCEL, CLAIM, CONFIRM, callsOff, KINDS} from './answer-kinds';
import {
  type AnsweredPost,
  describePost,
  findMeantPost,
  listNamedRides,
  readFirstOffer,
  readOffered,
  readQuote,
  withoutNames,
} from './answered-post';
import {createOwnAnswers} from './own-answers';
import {createPosterNews, isPlain, offersRide} from './poster-news';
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

  const {hearPoster, hearPrivately, showIfHis, findMeantByClause, findJustPosted} = createPosterNews(deps);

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
    const post = quote ?? findMeantPost(deps, answer, kind === CLAIM);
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

  /** "Cầu Giấy có xe rồi ạ", written to nobody: the offer that its poster names, or has just posted. */
  function findToldOffer(answer: NamedMessage): RideCard | undefined {
    const {text, threadId} = answer;
    const isOpen = (card: RideCard) => isMine(statusOf(card)) || (isUndecided(card) && !isClosed(card));
    const isHis = (card: RideCard) => isOpen(card) && card.message.groupId === threadId && isPoster(answer, card);
    const tellsNews = isPlain(answer) && (detectClosedPost(text) || tellsOfMove(text));
    const cards = tellsNews ? rides.state.getState().cards.filter(isHis) : [];
    if (cards.length === 0 || offersRide(text) || SOME_LEFT.test(joinAccents(text))) return undefined;
    const segments = cards.map(({match}) => match.segment);
    const [named, ...others] = findDescribedRides(text, segments, sentAtMs(answer));
    if (named) return others.length > 0 ? undefined : cards.find(({match}) => match.segment === named);
    const last = cards.some(card => isMine(statusOf(card))) ? undefined : findJustPosted(cards, answer);
    // "Đường nhựa hết rồi a, xe gầm thấp vào tận nhà" is talk.
    const isAboutIt = text.length <= MAX_PLAIN && parseTripSegment(text).departureMinute === null;
    return last && (isAboutIt || readMovedPickup(text, last) !== undefined) ? last : undefined;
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
    const post = offer ? describePost(offer) : isClaim && findMeantPost(deps, answer, false);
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
    // An older card of its ride may show other terms, by which it is known from the earlier or later posts alone.
    const named = cards.filter(post.names);
    const offered = [...readOffered(post, answer), ...named, ...named.flatMap(readFirstOffer)];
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
    const ways = [named, ...known.map(found => found.filter(isOpen)), ...known];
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

/** Who says at more length that something is gone, and names no ride, may mean anything. */
const MAX_PLAIN = 40;

/** "Hà Đông hết rồi, còn Cầu Giấy thôi" */
const SOME_LEFT = typedWord('(?:còn|chưa)');
