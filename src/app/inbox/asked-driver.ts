import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {detectGroupClaimMessage} from '../../pipeline/group-replies';
import type {LiveChatMessage} from '../../store/chat-message';
import type {InboxDeps} from '.';
import {describePost, findMeantPost} from './answered-post';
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
  const isClaim = !offer && detectGroupClaimMessage(asked.text);
  const post = offer ? describePost(offer) : isClaim && findMeantPost(deps, answer, false);
  return post && post.senderId === senderId ? {post, asked} : undefined;
}

/** What the one whom a message calls by his name has answered to an offer before. */
function findCalled({chat}: Deps, answer: NamedMessage): LiveChatMessage | undefined {
  const [called, ...others] = answer.mentions;
  if (!called || others.length > 0) return undefined;
  const isAnswer = ({threadId, senderId, timestampMs, quoteMsgId, text}: LiveChatMessage) =>
    threadId === answer.threadId &&
    senderId === called.uid &&
    sentAtMs(answer) - timestampMs <= DEFAULT_REPOST_DEDUP_MS &&
    (quoteMsgId !== undefined || detectGroupClaimMessage(text));
  return chat.state.getState().chatMessages.find(isAnswer);
}
