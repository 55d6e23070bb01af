import {remember} from '../../base/remember';
import {findNamedRides, mayMeanHour, mayMeanRide} from '../../core/named-ride';
import {readOffers, readRides, readWords} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {DEFAULT_REPOST_DEDUP_MS} from '../../ride/card-reconciliation';
import type {RideCard} from '../../ride/ride-card';
import {isForNext, isPoster, isSameOffer} from '../../ride/ride-posts';
import {isClosed} from '../../ride/ride-state';
import {closesOffer, seeksTaker, takesRide, wantsRide} from '../../ride/ride-talk';
import {detectGroupClaimMessage, detectGroupConfirmMessage} from '../../ride/short-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import {isMine} from '../../store/ride-record';
import {findCardsOfPost} from '../rides';
import type {InboxDeps} from '.';
import {type NamedMessage, replaceNames, sentAtMs} from './records';

/** A message that quotes and answers nobody means an offer that was posted at most so long before. */
const TALK_MS = 120_000;

/** The offer that somebody speaks of. */
export interface MeantOffer {
  post: Post;
  /** Somebody else's words below the post, as "em nhận", where the message answers those. */
  asked?: LiveChatMessage | undefined;
}

export type Post = Pick<
  LiveChatMessage,
  'threadId' | 'groupName' | 'msgId' | 'cliMsgId' | 'senderId' | 'senderName' | 'text' | 'timestampMs'
>;

export type Meaning = ReturnType<typeof createMeaning>;

/** Which offer does a message mean? Who quotes what and who answers whom tells it; words choose only where nothing does. */
export function createMeaning({groups, zalo, chat, rides}: InboxDeps) {
  function findMeant(talk: NamedMessage): MeantOffer | undefined {
    const said = {...talk, text: withoutNames(talk), timestampMs: sentAtMs(talk)};
    const before = listBefore(said);
    const {quote} = talk;
    if (quote) {
      const post = readQuote(talk, quote);
      const quoted = chat.findMessage(post);
      const meant = quoted?.threadId === talk.threadId ? follow(quoted, said) : {post}; // Not out of another group.
      // "@Tuấn ok em" below her own post answers him.
      const called = before.find(one => one.senderId === talk.mentions[0]?.uid && mayAsk(one));
      return meant?.post.senderId === said.senderId ? {post: meant.post, asked: meant.asked ?? called} : meant;
    }
    return findTalk(said, before, talk.mentions[0]?.uid) ?? findNewest(said, before);
  }

  /** The offer that a message makes, or is about, as "em nhận" is. Most of what is said to nobody is about none. */
  function follow(one: LiveChatMessage, {senderId, text}: Post, steps = 5): MeantOffer | undefined {
    if (isPost(one)) return {post: one};
    const quoted = one.quoteMsgId && steps > 0 ? chat.findMessage({msgId: one.quoteMsgId}) : undefined;
    const posts = mayAsk(one) ? listPosts(one).filter(post => post.senderId !== one.senderId) : [];
    const own = posts.filter(post => post.senderId === senderId);
    // A poster answers who wants hers, and may tell which: "khách Hà Đông 0912…"
    const post = findNamed(one.text, [findNamed(text, own) ?? [], posts].flat());
    const meant = quoted ? follow(quoted, one, steps - 1) : post && {post};
    return meant ? {post: meant.post, asked: one.senderId === senderId ? meant.asked : one} : undefined;
  }

  /** In all chats, the newest first. */
  const listJustSaid = (untilMs: number) =>
    chat.state.getState().chatMessages.filter(({recalled, timestampMs: atMs}) => {
      return !recalled && atMs <= untilMs && untilMs - atMs <= DEFAULT_REPOST_DEDUP_MS;
    });

  /** What stood in the chat before a message: in private, also what the other one has written in groups. */
  function listBefore({threadId, msgId, timestampMs}: Post): LiveChatMessage[] {
    const isThere = (one: LiveChatMessage) => one.threadId === threadId || one.senderId === threadId;
    return listJustSaid(timestampMs).filter(one => isThere(one) && one.msgId !== msgId);
  }

  /**
   * "@Tuấn ok" is about an offer of Tuấn's, or one of the speaker's that Tuấn wants. Else the newest of these tells it:
   * a claim or the driver's words right above, a quote of the speaker's post, or what the speaker himself has quoted.
   */
  function findTalk(said: Post, before: readonly LiveChatMessage[], called?: string): MeantOffer | undefined {
    const {senderId} = said;
    const isYes = closesOffer(said.text);
    const isClaim = !isYes && takesRide(said.text) && listPosts(said, before)[0]?.senderId !== senderId; // One more.
    const above = isClaim ? undefined : findAbove(said, before);
    const isOfTalk = (one: LiveChatMessage) =>
      called ? one.senderId === called : one.quoteMsgId !== undefined || (one === above && mayAsk(one));
    // Small talk may stand between "em nhận" and "ok em".
    const claims = before.filter(one => isYes && one.senderId !== senderId && wantsRide(one.text));
    for (const one of [...before.filter(isOfTalk), ...claims]) {
      const meant = follow(one, said);
      if (meant && (one.senderId === senderId || [senderId, called].includes(meant.post.senderId))) return meant;
    }
    return undefined;
  }

  /** What a message without a quote answers: the one above it, but for the speaker's own talk. */
  const findAbove = (said: Post, before: readonly LiveChatMessage[] = listBefore(said)) =>
    before.find(one => one.senderId !== said.senderId || isPost(one));

  /** The offers of which somebody may speak without a quote. */
  const listPosts = (said: Post, before: readonly LiveChatMessage[] = listBefore(said)) =>
    before.filter(one => said.timestampMs - one.timestampMs <= TALK_MS && isPost(one));

  /** A poster speaks of her own offer. Her "ok" takes somebody else's, but "ok 0912…" gives her own customer away. */
  function findNewest(said: Post, before: readonly LiveChatMessage[]): MeantOffer | undefined {
    const {senderId, text} = said;
    const posts = listPosts(said, before);
    const own = posts.filter(one => one.senderId === senderId);
    const takes = detectGroupClaimMessage(text) && !detectGroupConfirmMessage(text) && !seeksTaker(text);
    const isOfOwn = own.length > 0 && (!takes || readWords(text).phoneNumbers.length > 0);
    const post = findNamed(text, isOfOwn ? own : posts);
    return post && {post};
  }

  /** The cards of the post, and those of its ride, which the poster may have offered again, or in other groups. */
  function listCards(post: Post, talk: NamedMessage): RideCard[] {
    const hasIt = ({id}: RideCard) => isMine(rides.statusOf(id));
    const cards = rides.listWithDismissed().filter(card => stoodBy(talk, card));
    const named = findCardsOfPost(cards, post);
    // Once a ride has its driver, the same words soon offer the next one.
    const hasItStill = ({sentAcceptAtMs = Infinity}: RideCard) =>
      named.length === 0 && zalo.phoneTimeOf(post.timestampMs) - sentAcceptAtMs <= DEFAULT_REPOST_DEDUP_MS;
    const isStanding = (card: RideCard) => (hasIt(card) ? hasItStill(card) : !isClosed(card));
    if (!groups.isFromWatchedGroup(talk) || (named.length > 0 && !named.some(isStanding))) return named;
    const again = cards.filter(card => isStanding(card) && isPoster(post, card));
    const message = {...post, groupId: post.threadId, receivedAtMs: post.timestampMs};
    const posted = readRides(post.text, post.timestampMs).map(segment => ({id: '', message, match: {segment}}));
    const isOffered = (card: RideCard) =>
      [...posted, ...named].some(one => isSameOffer(one, card) && !(hasIt(card) && isForNext(one, card)));
    return [...new Set([...named, ...again.filter(isOffered)])];
  }

  return {findMeant, follow, findAbove, listJustSaid, listCards};
}

/** Talk comes fast, and each message asks about the same few before it. "Thôi thì 1tr150 nhé" offers nothing new. */
const offersOf = remember(new WeakMap<Post, TripSegment[]>(), ({text}) => listOffers(text));
export const listOffers = (text: string) => readOffers(text).filter(({originId, destId}) => originId ?? destId);
const isPost = (message: Post) => offersOf(message).length > 0;

/** Other drivers write much else. Of our own one any words may be about a ride. */
const mayAsk = ({outgoing, text}: LiveChatMessage) => outgoing || wantsRide(text);

/** The first post that somebody may mean: "chốt NB Hà Đông" and "ok 14h" are about that ride, "ok" about any. */
function findNamed(words: string, posts: readonly Post[]): Post | undefined {
  const {originId, destId, departureMinute: minute} = readWords(words);
  const named = posts.filter(post => offersOf(post).some(ride => mayMeanRide(words, ride)));
  const meant = named.length > 0 || (originId && destId) ? named : posts; // "Em nhận, đang ở Mỹ Đình"
  const findLeaving = (slackMinutes: number) =>
    meant.find(post => offersOf(post).some(ride => mayMeanHour(minute ?? 0, ride, slackMinutes)));
  return minute === null ? meant[0] : (findLeaving(0) ?? findLeaving(60)); // "Ok, 9h45 em có mặt" takes the ride at ten.
}

/** Whether the offer stood there by then: the history may bring it before older talk, which is about another one. */
export const stoodBy = (talk: NamedMessage, {zaloQuoteRef}: RideCard) =>
  (zaloQuoteRef?.timestampMs ?? 0) <= sentAtMs(talk);

/** A post that the app has never seen, or no longer keeps. */
export const readQuote = ({threadId, groupName}: NamedMessage, quote: NonNullable<NamedMessage['quote']>): Post => ({
  ...{threadId, groupName, msgId: quote.globalMsgId, cliMsgId: quote.cliMsgId, senderId: quote.ownerId},
  ...{senderName: quote.fromD ?? '', text: quote.msg, timestampMs: quote.ts},
});

/** The rides of a list that are named, by the first of these messages that names any. None: all of them may be meant. */
export function listNamed({text, timestampMs}: Words, ...words: Words[]) {
  const offered = readRides(text, timestampMs);
  const named = words.map(said => (offered.length > 1 ? findNamedRides(said.text, offered, said.timestampMs) : []));
  return named.find(({length}) => length > 0) ?? [];
}

export type Words = Pick<Post, 'text' | 'timestampMs'>;

/** Drivers are called "Tuấn Nội Bài": a name that is called tells no place. */
export const withoutNames = (message: Pick<NamedMessage, 'text' | 'mentions'>) => replaceNames(message, () => '');
