import type {WebSocket} from 'ws';
import {ZALO_PACKAGE} from '../../src/device/notification-source';
import {hearFrames} from '../page-frames';
import {type Chats, DRIVER, type Message} from './chats';
import {textOf} from './contents';

/** Reports the messages of the driver's groups as his phone shows them; {dedupeKey, text} answers one in its group. */
export function notifyPhone(phone: WebSocket, chats: Chats): void {
  const stop = chats.listen(news => {
    if (news.kind !== 'message' || !isNotified(news.message)) return;
    const {id, from, to, sentAtMs} = news.message;
    const groupName = chats.rooms.get(to)?.name;
    const notification = {
      packageName: ZALO_PACKAGE,
      groupId: `nls_${groupName}`, // Notifications do not tell the messenger's own id.
      groupName,
      senderName: chats.accounts.get(from)?.name,
      text: textOf(news.message) || '[Tin nhắn thoại]',
      receivedAtMs: sentAtMs,
      postTimeMs: sentAtMs,
      canDirectReply: true,
      dedupeKey: id,
    };
    phone.send(JSON.stringify(notification));
  });
  phone.on('close', stop);
  hearFrames(phone, data => {
    const {dedupeKey, text} = JSON.parse(String(data));
    const answered = chats.messages.find(({id}) => id === dedupeKey);
    if (answered) chats.post({from: DRIVER.id, to: answered.to, content: text});
  });
}

const isNotified = ({thread, from, recalls}: Message) => thread === 'GROUP' && from !== DRIVER.id && !recalls;
