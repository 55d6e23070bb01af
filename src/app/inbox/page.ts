import type {ZaloWebViewMessage} from '../../zalo/phone/native-bridge';
import type {InboxDeps} from '.';

/** What the messenger's web page shows of the groups while there is no line. It tells neither ids nor recalls. */
export function createPage({life, groups, chat, rides}: InboxDeps) {
  let lastReceivedAtMs = 0;

  /** Stands in for the time of a message, by which the messages of a group are told apart. */
  function takeReceiptTime(): number {
    lastReceivedAtMs = Math.max(Date.now(), lastReceivedAtMs + 1);
    return lastReceivedAtMs;
  }

  return async function handlePageMessage(message: ZaloWebViewMessage): Promise<void> {
    const {groupId, groupName, senderName, text, hasVoiceNote, isMention} = message;
    if (!text.trim()) return;
    const timestampMs = message.timestampMs || takeReceiptTime();
    const id = `zw_${groupId}_${timestampMs}`;
    const posted = {groupName, senderId: `zw_${senderName}`, senderName, text, isMention};
    const threadName = groups.findDiscovered(message)?.groupName ?? groupName; // Unread messages are counted by this name.
    const thread = {threadId: groupId || threadName, groupName: threadName, threadType: 'GROUP'} as const;
    const entry = {...posted, ...thread, msgId: id, cliMsgId: String(timestampMs)};
    chat.appendLiveChatMessage({...entry, isVoiceNote: hasVoiceNote, timestampMs});
    chat.countUnread(entry);

    const card = await rides.pipeline.handleMessage({
      ...posted,
      id,
      dedupeKey: `zw_${groupId}|${timestampMs}|zalo-web`,
      sourceKind: 'zalo-web',
      groupId,
      receivedAtMs: Date.now(),
      sentAtMs: timestampMs,
      hasVoiceAudio: hasVoiceNote,
      canDirectReply: true,
    });
    if (card && !life.over) await rides.autoAccept(card);
  };
}
