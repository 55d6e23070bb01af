import {attemptAsync} from '../../base/attempt';
import type {AlbumPhotoEntry} from '../../model/chat/conversation';
import {isMessengerId, type LiveChatMessage, mapZaloMsgTypeToCliType} from '../../store/chat-message';
import type {ChatTools} from './chat-tools';

/** What the driver gave to one message, while the messenger has not answered all of it. */
interface Giving {
  /** Counts the driver's reactions. */
  given: number;
  /** The emojis that are on their way. */
  pending: Set<string>;
  /** What the messenger confirmed last, and by which answer. */
  confirmed: {emoji: string; by: number};
  /** The newest was refused. */
  isRefused: boolean;
}

/** Each reaction is shown at once. One that is refused is taken back: the driver's own, never those of others. */
export function createReactions({outside: {toast}, zalo, messages}: Pick<ChatTools, 'outside' | 'zalo' | 'messages'>) {
  const givings = new Map<string, Giving>();

  function show({msgId, cliMsgId, threadId}: LiveChatMessage, emoji: string) {
    const target = msgId ? {targetMsgId: msgId} : {targetCliMsgId: cliMsgId}; // Others may bear the second one too.
    messages.react({...target, threadId, emoji, isRemoved: emoji === '', isSelf: true});
  }

  async function react(message: LiveChatMessage, pressed: string): Promise<void> {
    const before = message.selfReaction ?? '';
    const emoji = pressed === before ? '' : pressed;
    const {threadId, threadType, msgId, cliMsgId, msgType} = message;
    if (!isMessengerId(msgId) || !cliMsgId) {
      show(message, emoji); // Nobody else knows the message by this id.
      return;
    }
    const client = zalo.signedInClient();
    if (!client) {
      toast('Hãy kết nối Zalo trước để thả cảm xúc.', 'warning');
      return;
    }

    const key = `${threadId}|${msgId}`;
    const giving = givings.get(key) ?? {
      given: 0,
      pending: new Set(),
      confirmed: {emoji: before, by: 0},
      isRefused: false,
    };
    if (giving.pending.has(pressed)) return;
    givings.set(key, giving);
    giving.pending.add(pressed);
    giving.isRefused = false;
    const own = ++giving.given;
    show(message, emoji);
    const request = {threadId, msgId, cliMsgId, emoji, isGroup: threadType !== 'USER', remove: emoji === ''};
    const reaction = {...request, msgType: mapZaloMsgTypeToCliType(msgType)};
    const answer = await attemptAsync(() => client.sendReaction(reaction), null);
    giving.pending.delete(pressed);
    if (giving.pending.size === 0 && givings.get(key) === giving) givings.delete(key);

    if (answer?.ok && own > giving.confirmed.by) giving.confirmed = {emoji, by: own};
    if (!answer?.ok && own === giving.given) giving.isRefused = true;
    if (giving.isRefused) show(message, giving.confirmed.emoji);
    if (answer?.ok) return;
    toast(answer?.userMessageVi || 'Không thể thả cảm xúc tin nhắn trên Zalo lúc này.', 'error', 3000);
  }

  return {
    /** Takes the driver's own away where it is the same. Of an album the photo that bears it is meant, else the first. */
    async handleReactToMessage(message: LiveChatMessage, emoji: string, albumPhotos: readonly AlbumPhotoEntry[] = []) {
      const photos = albumPhotos.flatMap(({msgId}) => (msgId && messages.findMessage({msgId})) || []);
      const bearer = photos.find(({selfReaction}) => selfReaction === emoji.trim());
      const meant = bearer ?? messages.findMessage(message);
      if (meant && emoji.trim()) await react(meant, emoji.trim());
    },
    forgetReactions: () => givings.clear(),
  };
}
