import {pruneMap} from '../../base/newest-last';
import {remember} from '../../base/remember';
import {readOffers} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {
  detectGroupCancelMessage,
  detectGroupClaimMessage,
  detectGroupConfirmMessage,
} from '../../pipeline/group-replies';
import {findNamedOffer} from '../../pipeline/named-ride';
import type {RideCard, SharedMarks} from '../../pipeline/ride-card';
import {isPoster, isPostOf} from '../../pipeline/ride-posts';
import {isCancelled, isClosed, isConfirmedTaken, isTakenByOther, lastSeenAtMs} from '../../pipeline/ride-state';
import type {LiveChatMessage} from '../../store/chat-message';
import {isMine} from '../../store/ride-record';
import {postIdsOf} from '../rides';
import type {InboxDeps} from '.';
import {type NamedMessage, sentAtMs} from './records';

/** An answer that quotes no offer means one that was posted at most so long before. */
const ANSWER_MS = 120_000;
/** The phone and the messenger may date one post so far apart. */
const CLOCKS_APART_MS = 60_000;

const MAX_EARLY = 200;

export type Answers = ReturnType<typeof createAnswers>;

/** What the others in a group say to an offer: they take it, the poster has chosen somebody, or it is off. */
export function createAnswers({groups, zalo, chat, rides}: InboxDeps) {
  /** Answers to offers that are no cards yet: history comes from its end, and a spoken offer is put into words first. */
  const early = new Set<NamedMessage>();
  function keepForLater(answer: NamedMessage) {
    early.add(answer);
    pruneMap(early, MAX_EARLY);
  }

  const statusOf = ({id}: RideCard) => rides.cardStatuses().get(id) ?? 'PENDING';
  const isUndecided = (card: RideCard) => statusOf(card) === 'PENDING';
  /** Also the cards that the driver has dismissed: an answer may have been on its way, and their posters go on. */
  const listCards = () => [...rides.state.getState().cards, ...rides.dismissedCards()];

  /** True: the message is an answer, and no offer itself. */
  function processGroupLifecycleMessage(message: NamedMessage, text: string, answeredAtMs: number): boolean {
    const {threadType, isSelf, senderName} = message;
    if (threadType !== 'GROUP' || isSelf) return false;
    const answer = {...message, text, receivedAtMs: answeredAtMs};
    const quote = readQuote(answer);
    const kind = KINDS.find(({detects}) => detects(text, quote !== undefined));
    if (!kind) return false;

    const cards = listCards().filter(card => !isPostedSince(card, answer) && mayClose(card, answer));
    const answered = quote ? listQuoted(kind, quote, cards, answer) : listMeant(kind, cards, answer);
    rides.recordTakenMessageId(...(quote?.ids ?? []), ...answered.flatMap(({zaloQuoteRef}) => postIdsOf(zaloQuoteRef)));
    if (quote && !answered.some(quote.names)) keepForLater(answer);
    for (const card of answered) {
      rides.abortPendingAutoAcceptForIds(card.id);
      const {mark} = kind === CLAIM && isPoster(answer, card) ? CONFIRM : kind; // He says "ok" to a driver.
      rides.closeRide(card.id, mark(senderName, card));
    }
    return true;
  }

  /** The history brings answers late. Where both are known, the messenger's clock tells which came first. */
  function isPostedSince(card: RideCard, answer: NamedMessage): boolean {
    const {zaloQuoteRef: {timestampMs} = {}, postedSinceMs = 0} = card;
    const isLater = timestampMs ? timestampMs > sentAtMs(answer) : lastSeenAtMs(card) > answer.receivedAtMs;
    return isLater || postedSinceMs > answer.receivedAtMs;
  }

  /** The customer of a ride that the driver has waits for him, whatever others write of their own rides. */
  const mayClose = (card: RideCard, answer: NamedMessage) =>
    isMine(statusOf(card)) ? isPoster(answer, card) : !(card.recalled && isUndecided(card));

  /** The cards of the ride whose post is quoted. Its poster may have offered it again, and in other groups. */
  function listQuoted(kind: AnswerKind, quote: Post, cards: readonly RideCard[], answer: NamedMessage): RideCard[] {
    const taken = kind === CANCEL && cards.find(quote.takes);
    if (taken) return [taken];
    const quotedAtMs = zalo.phoneTimeOf(quote.timestampMs) + CLOCKS_APART_MS;
    const isWatched = groups.isFromWatchedGroup(answer);
    const offers = cards.filter(card => isWatched && isPostOf(quote, card));
    const listKnown = (atMs: number) => offers.filter(({message}) => message.receivedAtMs < atMs);
    // The first posts of a ride may have been none for the driver: his hour was taken, or the app was closed.
    const ways = [cards.filter(quote.names), listKnown(quotedAtMs), listKnown(quotedAtMs + DEFAULT_REPOST_DEDUP_MS)];
    const meant = ways.find(found => found.length > 0) ?? [];
    // Once a ride has its driver, the same words offer the next one.
    const isStanding = (card: RideCard) => !isClosed(card) && !isMine(statusOf(card));
    return meant.some(isStanding) ? [...new Set([...meant, ...offers.filter(isStanding)])] : meant;
  }

  /** As if the answer quoted the offer that it means. It changes nothing about one that is gone already. */
  function listMeant(kind: AnswerKind, cards: readonly RideCard[], answer: NamedMessage): RideCard[] {
    const offer = findMeant(kind, cards, answer);
    const canChange = (card: RideCard) => kind.mayMean(card) && (kind.closesAny || isUndecided(card));
    return offer ? listQuoted(kind, describePost(offer), cards, answer).filter(canChange) : [];
  }

  /** The newest fresh offer of the group, be it one for the driver or not. A poster speaks of his own. */
  function findMeant(kind: AnswerKind, cards: readonly RideCard[], answer: NamedMessage): LiveChatMessage | undefined {
    const {threadId, msgId, senderId, text} = answer;
    const isFresh = (post: LiveChatMessage) => {
      const ageMs = sentAtMs(answer) - post.timestampMs;
      return post.threadId === threadId && post.msgId !== msgId && !post.recalled && ageMs >= 0 && ageMs <= ANSWER_MS;
    };
    const ridesOf = (post: LiveChatMessage) => {
      const card = cards.find(describePost(post).names);
      return card ? [card.match.segment] : readRides(post);
    };
    const posts = chat.state.getState().chatMessages.filter(isFresh);
    const own = posts.filter(post => post.senderId === senderId && ridesOf(post).length > 0);
    const meant = findNamedOffer(text, kind === CLAIM ? posts : [...own, ...posts], ridesOf);
    const isUnclear = kind === CLAIM && own.length > 0 && meant?.senderId !== senderId; // He may say "ok" to a driver.
    return isUnclear ? undefined : meant;
  }

  /** The driver has answered in the messenger itself, or the app has and was not told that it arrived. */
  function followOwnAnswer(message: NamedMessage) {
    const quote = readQuote(message);
    if (!quote) return;
    const cards = listCards();
    const card = cards.find(quote.names) ?? cards.find(one => isUndecided(one) && isPostOf(quote, one));
    if (!card) keepForLater(message);
    if (!detectGroupClaimMessage(message.text) && !(card && message.text.endsWith(card.match.replyText))) return;
    if (card) rides.takeOwnAnswer(card, message);
    else rides.recordTakenMessageId(...quote.ids);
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

  return {processGroupLifecycleMessage, followOwnAnswer, catchUp};
}

/** The offer that a message answers. */
function readQuote({threadId, quote}: NamedMessage): Post | undefined {
  if (!quote) return undefined;
  const {globalMsgId: msgId, cliMsgId, ownerId: senderId, fromD: senderName = '', msg: text, ts: timestampMs} = quote;
  const post = describePost({threadId, msgId, cliMsgId, senderId, senderName, text, timestampMs});
  return post.ids.length > 0 ? post : undefined;
}

type Post = ReturnType<typeof describePost>;

function describePost(post: PostedMessage) {
  const {senderId, senderName, text, timestampMs} = post;
  const ids = postIdsOf(post);
  const names = ({id, zaloQuoteRef, quotedPostId = id, posts = []}: RideCard) =>
    [id, quotedPostId, ...postIdsOf(zaloQuoteRef), ...posts.map(noted => noted.id)].some(one => ids.includes(one));
  /** Whether the driver's own answer is quoted: under that his poster may tell him that the customer has cancelled. */
  const takes = ({sentAcceptThreadId = '', sentAcceptMsgId = '', sentAcceptCliMsgId = ''}: RideCard) =>
    postIdsOf({threadId: sentAcceptThreadId, msgId: sentAcceptMsgId, cliMsgId: sentAcceptCliMsgId}).some(one =>
      ids.includes(one),
    );
  return {ids, names, takes, senderId, senderName, text, timestampMs};
}

type PostedMessage = Pick<
  LiveChatMessage,
  'threadId' | 'msgId' | 'cliMsgId' | 'senderId' | 'senderName' | 'text' | 'timestampMs'
>;

/** Answers come fast, and each asks about the same few messages. */
const readRides = remember(new WeakMap<LiveChatMessage, TripSegment[]>(), ({text}) => readOffers(text));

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
