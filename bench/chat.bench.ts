import {mergeChatMessages} from '../src/store/chat-merge';
import type {LiveChatMessage} from '../src/store/chat-message';
import type {Comparison} from './harness';

export const message = (i: number, threadType: LiveChatMessage['threadType']): LiveChatMessage => ({
  msgId: `${threadType === 'USER' ? 71 : 72}00${i}`,
  cliMsgId: `17410${i}`,
  threadId: `48211${i % 20}`,
  threadType,
  groupName: `Xe ghép Hà Nội - Nội Bài ${i % 20}`,
  senderId: `5530${i % 90}`,
  senderName: `Anh Ba ${i % 90}`,
  text: `${i % 12}h đón Cầu Giấy đi Nội Bài, xe 7 chỗ ${250 + i}k, alo 09123456${i % 90}`,
  timestampMs: 1_741_000_000_000 + i * 1000,
  msgType: 'webchat',
  reactions: {'👍': 1},
});

const list = mergeChatMessages(
  [],
  [
    ...Array.from({length: 300}, (_, i) => message(i, 'GROUP')),
    ...Array.from({length: 150}, (_, i) => message(i * 2, 'USER')),
  ],
);
const next = message(1000, 'GROUP');

export default [
  {
    what: 'merge one message into a full chat list (300 and 150)',
    run: () => mergeChatMessages(list, [next]),
    against: 'JSON.stringify of the list',
    other: () => JSON.stringify(list),
    atMost: 0.5,
  },
] satisfies Comparison[];
