import {remember} from '../../base/remember';
import {readOffers, readRides} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {joinAccents, typedWord} from '../../core/text/words';
import {isRepost} from '../../pipeline/card-reconciliation';
import {findNamedOffer, findNamedRides} from '../../pipeline/named-ride';
import type {RideCard} from '../../pipeline/ride-card';
import type {LiveChatMessage} from '../../store/chat-message';
import {answerIdsOf, matchesOf, postIdsOf, quotableIdsOf} from '../rides';
import type {InboxDeps} from '.';
import {type NamedMessage, sentAtMs} from './records';

/** An answer that quotes no offer means one that was posted at most so long before. */
export const ANSWER_MS = 120_000;

/** What an answer is written to. */
export type AnsweredPost = ReturnType<typeof describePost>;

export function readQuote({threadId, quote}: NamedMessage): AnsweredPost | undefined {
  if (!quote) return undefined;
  const {globalMsgId: msgId, cliMsgId, ownerId: senderId, fromD: senderName = '', msg: text, ts: timestampMs} = quote;
  const post = describePost({threadId, msgId, cliMsgId, senderId, senderName, text, timestampMs});
  return post.ids.length > 0 ? post : undefined;
}

/** What stood in the same chat by then, the newest first. */
export function listBefore(
  {state}: InboxDeps['chat'],
  said: Pick<LiveChatMessage, 'threadId' | 'msgId' | 'timestampMs'> & {receivedAtMs?: number},
  maxAgeMs = ANSWER_MS,
) {
  const isBefore = ({threadId, msgId, timestampMs}: LiveChatMessage) => {
    const ageMs = sentAtMs(said) - timestampMs;
    return threadId === said.threadId && msgId !== said.msgId && ageMs >= 0 && ageMs <= maxAgeMs;
  };
  return state.getState().chatMessages.filter(isBefore);
}

/** What an answer without a quote means: the newest fresh offer of its group, be it one for the driver or not. */
export function findMeantPost(
  {chat, rides}: Pick<InboxDeps, 'chat' | 'rides'>,
  answer: NamedMessage,
  isClaim: boolean,
): AnsweredPost | undefined {
  const cards = rides.listWithDismissed();
  const ridesOf = (post: LiveChatMessage) => {
    const card = cards.find(describePost(post).names);
    return card ? [...matchesOf(card).map(({segment}) => segment), ...offersOf(post)] : offersOf(post);
  };
  const posts = listBefore(chat, answer).filter(({recalled}) => !recalled);
  // A poster speaks of his own offer, though his "ok" may be for a driver as well as for somebody else's ride.
  const own = posts.filter(post => post.senderId === answer.senderId && ridesOf(post).length > 0);
  const meant = findNamedOffer(withoutNames(answer), isClaim ? posts : [...own, ...posts], ridesOf);
  return meant && describePost(meant);
}

/** Answers come fast, and each asks about the same few messages. "Thôi thì 1tr150 nhé" offers nothing new. */
export const offersOf = remember(new WeakMap<LiveChatMessage, TripSegment[]>(), ({text}) =>
  readOffers(text).filter(({originId, destId}) => originId ?? destId),
);

/** The rides of the post, to be compared with those that the driver sees: it may offer one of them in other words. */
export function readOffered(post: AnsweredPost, {threadId: groupId, groupName}: NamedMessage) {
  const {senderId, senderName, text, timestampMs: receivedAtMs} = post;
  const message = {groupId, groupName, senderId, senderName, text, receivedAtMs};
  return readRides(text, receivedAtMs).map(segment => ({id: '', message, match: {segment}}));
}

/** The card's ride as it was first offered: its poster may have changed the terms since. */
export const readFirstOffer = (card: RideCard) =>
  readRides(card.message.text, card.message.receivedAtMs)
    .map(segment => ({...card, match: {segment}}))
    .filter(ride => isRepost(ride, card));

/** "Em nhận số 2" takes one ride of a list, and "ok em" below that gives it. None: all that the post offers is meant. */
export function listNamedRides(
  {text, timestampMs}: AnsweredPost,
  said: Said,
  asked?: LiveChatMessage,
): readonly TripSegment[] {
  const rides = readRides(text, timestampMs);
  if (rides.length < 2) return [];
  const named = findNamedRides(untilLeft(said.text), rides, said.timestampMs);
  return named.length > 0 || !asked ? named : findNamedRides(asked.text, rides, asked.timestampMs);
}

/** What he says, and when. */
export const saidIn = (answer: NamedMessage): Said => ({text: withoutNames(answer), timestampMs: sentAtMs(answer)});
export type Said = Pick<LiveChatMessage, 'text' | 'timestampMs'>;

/** Drivers are called "Tuấn Nội Bài": a name that is called tells no place. */
export const withoutNames = ({text, mentions}: NamedMessage) =>
  mentions.reduceRight((words, {pos, len}) => words.slice(0, pos) + words.slice(pos + len), text);

/** "Hà Đông hết rồi, còn Cầu Giấy thôi": what he says of those that are gone. */
export function untilLeft(text: string): string {
  const at = joinAccents(text).search(SOME_LEFT);
  return at < 0 ? text : joinAccents(text).slice(0, at);
}
const SOME_LEFT = typedWord('(?:còn|chưa)');

export function describePost(post: PostedMessage) {
  const {senderId, senderName, text, timestampMs} = post;
  const ids = postIdsOf(post);
  const names = (card: RideCard) => quotableIdsOf(card).some(one => ids.includes(one));
  /** Whether the driver's own answer is quoted: under that his poster may tell him that the customer has cancelled. */
  const takes = (card: RideCard) => answerIdsOf(card).some(one => ids.includes(one));
  return {ids, names, takes, senderId, senderName, text, timestampMs};
}

type PostedMessage = Pick<
  LiveChatMessage,
  'threadId' | 'msgId' | 'cliMsgId' | 'senderId' | 'senderName' | 'text' | 'timestampMs'
>;
