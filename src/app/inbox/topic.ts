import {readRides} from '../../core/text/read-offers';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {detectGroupClaimMessage} from '../../pipeline/group-replies';
import {findNamedRides} from '../../pipeline/named-ride';
import type {LiveChatMessage} from '../../store/chat-message';
import type {InboxDeps} from '.';
import {
  type AnsweredPost,
  describePost,
  findMeantPost,
  listBefore,
  offersOf,
  readQuote,
  withoutNames,
} from './answered-post';
import type {NamedMessage} from './records';

/** The offer that somebody speaks of. */
export interface Topic {
  post: AnsweredPost;
  /** What another driver has written to it, where its poster answers that. */
  asked?: LiveChatMessage | undefined;
  /** Without the names of those whom he calls. */
  words: string;
}

type Deps = Pick<InboxDeps, 'saved' | 'chat' | 'rides'>;

/** By who quotes what, and whom he calls: "ok đi nhé" below what Tuấn has written, "@Tuấn ok", "Tuấn đi nhé". */
export function findTopic(deps: Deps, answer: NamedMessage): Topic | undefined {
  const {senderId, quote} = answer;
  const words = withoutNames(answer);
  const quoted = quote?.globalMsgId ? deps.chat.findMessage({msgId: quote.globalMsgId}) : undefined;
  const isOwn = quoted?.senderId === senderId;
  const asked = quoted && !isOwn ? quoted : findCalled(deps, answer);
  const offer = isOwn ? describePost(quoted) : asked && findAskedFor(deps, answer, asked);
  if (asked && offer && !asked.outgoing) return {post: offer, asked, words: cutName(words, asked.senderName)};
  const post = readQuote(answer);
  return post && {post, words};
}

/** The last one to ask for an offer of the poster. */
export function findLastAsked(deps: Deps, answer: NamedMessage): Topic | undefined {
  const words = withoutNames(answer);
  for (const asked of listBefore(deps.chat, answer)) {
    const post = findAskedFor(deps, answer, asked);
    if (post) return {post, asked, words};
  }
  return undefined;
}

/** The offer of the poster that somebody asks for: "em nhận", "9h em đi", "còn Cầu Giấy không chị?" */
function findAskedFor(deps: Deps, answer: NamedMessage, asked: LiveChatMessage): AnsweredPost | undefined {
  if (asked.senderId === answer.senderId || offersOf(asked).length > 0) return undefined;
  const quoted = asked.quoteMsgId ? deps.chat.findMessage({msgId: asked.quoteMsgId}) : undefined;
  const isToOffer = quoted !== undefined && offersOf(quoted).length > 0;
  const post = isToOffer
    ? describePost(quoted)
    : findMeantPost(deps, {...answer, text: asked.text, mentions: []}, false);
  if (post?.senderId !== answer.senderId) return undefined;
  const isAbout = () =>
    findNamedRides(asked.text, readRides(post.text, post.timestampMs), asked.timestampMs).length > 0;
  return isToOffer || detectGroupClaimMessage(asked.text) || isAbout() ? post : undefined;
}

const MAX_CHOICE = 72;

/** Without a mention, by a name that others may have, too. */
export const callsDriver = ({saved}: Deps, {text, mentions}: NamedMessage) =>
  mentions.length === 0 && saved.getState().uiSettings.driverMentionAliases.some(name => cutName(text, name) !== text);

/** Who has answered an offer before, and is called now. Where the driver may be meant as well, it is nobody. */
function findCalled(deps: Deps, answer: NamedMessage): LiveChatMessage | undefined {
  const [called, ...others] = answer.mentions;
  if (others.length > 0 || (!called && (answer.quote || answer.text.length > MAX_CHOICE))) return undefined;
  const isHis = callsDriver(deps, answer);
  const isAnswer = ({senderId, senderName, quoteMsgId, text, outgoing}: LiveChatMessage) =>
    senderId !== answer.senderId &&
    (quoteMsgId !== undefined || detectGroupClaimMessage(text)) &&
    (called ? senderId === called.uid : outgoing ? isHis : cutName(answer.text, senderName) !== answer.text);
  const asked = listBefore(deps.chat, answer, DEFAULT_REPOST_DEDUP_MS).filter(isAnswer);
  return asked.some(({outgoing}) => outgoing) ? undefined : asked[0];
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
