import {readRides, readWords} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {detectGroupClaimMessage} from '../../pipeline/group-replies';
import {findNamedRides} from '../../pipeline/named-ride';
import type {LiveChatMessage} from '../../store/chat-message';
import type {InboxDeps} from '.';
import {ANSWER_MS, type AnsweredPost, describePost, findMeantPost, offersOf, withoutNames} from './answered-post';
import {type NamedMessage, sentAtMs} from './records';

/** Another driver has asked for an offer, and its poster answers him. */
export type AskedDriver = NonNullable<ReturnType<typeof findAskedDriver>>;

type Deps = Pick<InboxDeps, 'chat' | 'rides'>;

/** "Ok đi nhé" below what Tuấn has written, or "@Tuấn ok": the poster speaks of the offer that Tuấn has answered. */
export function findAskedDriver(deps: Deps, answer: NamedMessage) {
  const {chat} = deps;
  const {senderId, quote} = answer;
  const quoted = quote?.globalMsgId ? chat.findMessage({msgId: quote.globalMsgId}) : undefined;
  const ownPost = quoted?.senderId === senderId ? quoted : undefined;
  const asked = quoted && !ownPost ? quoted : findCalled(deps, answer);
  if (!asked || asked.outgoing || asked.senderId === senderId) return undefined;
  const offer = ownPost ?? (asked.quoteMsgId && chat.findMessage({msgId: asked.quoteMsgId}));
  const post = offer ? describePost(offer) : findMeantByAsked(deps, answer, asked);
  const words = cutName(withoutNames(answer), asked.senderName);
  return post && post.senderId === senderId ? {post, asked, words} : undefined;
}

/** "Ok em", "hết rồi em", written to nobody, is for whoever was the last to ask for an offer of its poster. */
export function findLastAsked(deps: Deps, answer: NamedMessage): Omit<AskedDriver, 'words'> | undefined {
  const {threadId, senderId} = answer;
  for (const asked of deps.chat.state.getState().chatMessages) {
    const ageMs = sentAtMs(answer) - asked.timestampMs;
    if (asked.threadId !== threadId || asked.senderId === senderId || ageMs < 0 || ageMs > ANSWER_MS) continue;
    const quoted = asked.quoteMsgId ? deps.chat.findMessage({msgId: asked.quoteMsgId}) : undefined;
    const isToOffer = quoted !== undefined && offersOf(quoted).length > 0;
    const post = isToOffer ? describePost(quoted) : findMeantByAsked(deps, answer, asked);
    if (post?.senderId === senderId && post.timestampMs <= asked.timestampMs) return {post, asked};
  }
  return undefined;
}

/** "Vậy bác đón luôn giúp em", written to nobody, where the last one to ask has quoted the offer. */
export function findLastToOther(deps: Deps, answer: NamedMessage): AskedDriver | undefined {
  const last = answer.quote || answer.mentions.length > 0 ? undefined : findLastAsked(deps, answer);
  return last?.asked.quoteMsgId && !last.asked.outgoing ? {...last, words: answer.text} : undefined;
}

/** He has quoted no offer: "em nhận", "9h em đi", "còn Cầu Giấy không chị?" */
function findMeantByAsked(deps: Deps, answer: NamedMessage, asked: LiveChatMessage): AnsweredPost | undefined {
  if (offersOf(asked).length > 0) return undefined; // He has posted one himself, and the answer takes it.
  const isNamed = NAMES_RIDE.some(end => readWords(withoutNames(answer))[end] !== null);
  const post = findMeantPost(deps, isNamed ? answer : {...answer, text: asked.text, mentions: []}, false);
  if (!post) return undefined;
  const isAbout = () =>
    findNamedRides(asked.text, readRides(post.text, post.timestampMs), asked.timestampMs).length > 0;
  return detectGroupClaimMessage(asked.text) || IS_LEFT.test(foldWords(asked.text)) || isAbout() ? post : undefined;
}
const NAMES_RIDE = ['originId', 'destId'] as const;
const IS_LEFT = /\bcon\b.{0,80}\b(?:khong|ko|k|kg|hong|hem)\b/;

/** "Hết rồi em", "có xe rồi em ơi"; not "hết rồi anh em". */
export const isToOne = (text: string): boolean => TO_ONE.test(foldWords(text).replace('anh em', ''));
const TO_ONE = / (?:em|e|anh|bac|ban|chu)(?: (?:oi|nhe|nha|a))*$/;

const MAX_CHOICE = 72;

/** Who has answered an offer before, and is called now: "@Tuấn ok", "ok Tuấn, gửi chị biển số", "Tuấn đi nhé". */
function findCalled({chat}: Deps, answer: NamedMessage): LiveChatMessage | undefined {
  const [called, ...others] = answer.mentions;
  if (others.length > 0 || (!called && (answer.quote || answer.text.length > MAX_CHOICE))) return undefined;
  const isAnswer = ({threadId, senderId, senderName, timestampMs, quoteMsgId, text}: LiveChatMessage) =>
    threadId === answer.threadId &&
    senderId !== answer.senderId &&
    sentAtMs(answer) - timestampMs <= DEFAULT_REPOST_DEDUP_MS &&
    (quoteMsgId !== undefined || detectGroupClaimMessage(text)) &&
    (called ? senderId === called.uid : cutName(answer.text, senderName) !== answer.text);
  return chat.state.getState().chatMessages.find(isAnswer);
}

/** Without the name of somebody who is called by it at the beginning or the end. */
function cutName(text: string, name: string): string {
  const names = name
    .normalize('NFC')
    .toLowerCase()
    .split(/[^\p{L}]+/u);
  const words = text.normalize('NFC').split(/(?<=\s)/);
  const at = [words.findIndex(word => !BESIDE_NAME.test(word)), words.findLastIndex(word => !BESIDE_NAME.test(word))];
  const isName = (index: number) => names.includes((words[index] ?? '').toLowerCase().replace(/[^\p{L}]+/gu, ''));
  const found = at.find(isName);
  return found === undefined ? text : words.filter((_, index) => index !== found).join('');
}
const BESIDE_NAME = /^(?:ok|oke|dạ|vâng|chốt|anh|chị|em|bác|chú|cô|ông|a|c|e|nhé|nha|ạ|ơi|[^\p{L}]*)[^\p{L}]*$/iu;
