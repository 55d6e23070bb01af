import {attemptAsync} from '../../base/attempt';
import {positive} from '../../base/guards';
import {pruneMap, setNewest} from '../../base/newest-last';
import {patchChatStickerUrl} from '../../store/chat-edits';
import {
  canRecallZaloMessage,
  isMessengerId,
  type LiveChatMessage,
  mapZaloMsgTypeToCliType,
} from '../../store/chat-message';
import {ZALO_REACTION_PRESETS} from '../../zalo';
import type {ZaloClient} from '../outside';
import type {ChatTools} from './chat-tools';
import {createReactions} from './reactions';

/** Six are enough to choose from while driving. */
export const QUICK_REACTION_PRESETS = ZALO_REACTION_PRESETS.filter(({emoji}) => emoji !== '😠').map(
  ({emoji, labelVi}) => ({emoji, labelVi}),
);

const MAX_MEMBER_LISTS = 12;

export type Actions = ReturnType<typeof createActions>;

/** What the driver does with the messages that stand in a conversation, and what is looked up for him. */
export function createActions(tools: Omit<ChatTools, 'view' | 'composing'>) {
  const {outside, life, zalo, state, messages} = tools;
  const {toast} = outside;
  const {forgetReactions, ...reactions} = createReactions(tools);
  /** The stickers and groups that are being asked for. Whatever is asked of a line ends with it. */
  const lookUps = new Set<string>();

  /** The answer counts only as long as the line does. */
  async function lookUp<T>(key: string, ask: (client: ZaloClient) => Promise<T>, take: (answer: T) => void) {
    const client = zalo.signedInClient();
    if (!client || lookUps.has(key)) return;
    lookUps.add(key);
    const answer = await attemptAsync(async () => ({found: await ask(client)}), null);
    if (zalo.client() !== client) return;
    lookUps.delete(key);
    if (answer) take(answer.found);
  }

  /** Stickers that were looked for in vain: once a line is enough. */
  const unknownStickers = new Set<number>();

  return {
    ...reactions,
    start() {
      life.add(
        zalo.on('dropped', () => {
          lookUps.clear();
          unknownStickers.clear();
          forgetReactions();
          state.setState({groupMembersByGroupId: new Map()});
        }),
      );
    },

    /** Off this phone, and out of the driver's own account. */
    async handleDeleteMessage(message: LiveChatMessage) {
      messages.remove(message);
      toast('Đã xoá tin nhắn khỏi màn hình.');
      const {threadId, threadType, msgId, cliMsgId, senderId, msgType} = message;
      const client = zalo.signedInClient();
      if (!client || !isMessengerId(msgId) || !cliMsgId) return;
      const ownerId = senderId && senderId !== 'self' ? senderId : (client.getLoginInfo()?.uid ?? '');
      const request = {threadId, msgId, cliMsgId, ownerId, isGroup: threadType !== 'USER', onlyMe: true};
      await attemptAsync(
        () => client.deleteMessage({...request, cliMsgType: mapZaloMsgTypeToCliType(msgType)}),
        null, // Here it is gone, whatever the messenger says.
      );
    },

    async handleUndoZaloMessage(message: LiveChatMessage) {
      const client = zalo.signedInClient();
      const {threadId, threadType, msgId, cliMsgId, senderId} = message;
      if (state.getState().undoingMsgId === msgId) return;
      if (!client) {
        toast('Hãy kết nối Zalo trước để thu hồi tin nhắn.', 'warning');
        return;
      }
      if (!canRecallZaloMessage(messages.findMessage(message) ?? message)) {
        toast('Tin nhắn này chưa thể thu hồi trên Zalo lúc này.', 'warning');
        return;
      }
      state.setState({undoingMsgId: msgId});
      const request = {threadId, msgId, cliMsgId, isGroup: threadType !== 'USER'};
      const undone = await attemptAsync(() => client.undoMessage(request), null);
      if (state.getState().undoingMsgId === msgId) state.setState({undoingMsgId: null});
      if (undone?.ok) {
        messages.markRecalled({msgId, cliMsgId, senderId});
        messages.sayUnlessSeen(threadId, '✓ Đã thu hồi tin nhắn trên Zalo.');
      } else {
        toast(undone?.userMessageVi || 'Không thể thu hồi tin nhắn trên Zalo lúc này.', 'error');
      }
    },

    /** Finds a sticker's picture, for every message that shows it. */
    handleResolveStickerUrl(stickerId: number) {
      const id = Math.round(positive(stickerId) ?? 0);
      if (id === 0 || unknownStickers.has(id)) return;
      void lookUp(
        `sticker ${id}`,
        client => client.getStickerDetail(id),
        found => {
          if (!found.ok) unknownStickers.add(id);
          else state.setState(({chatMessages}) => ({chatMessages: patchChatStickerUrl(chatMessages, id, found.url)}));
        },
      );
    },

    /** For mentions. */
    handleRequestGroupMembers(groupId: string) {
      const id = groupId.trim();
      if (!id) return;
      void lookUp(
        `group ${id}`,
        client => client.getGroupMembers(id),
        members => {
          const lists = new Map(state.getState().groupMembersByGroupId);
          if (members.length === 0 && lists.has(id)) return;
          setNewest(lists, id, members);
          pruneMap(lists, MAX_MEMBER_LISTS);
          state.setState({groupMembersByGroupId: lists});
        },
      );
    },
  };
}
