/*
 * A variant of the socket that hands group messages to the client as plain JSON text. It inherits
 * opening, closing and faults, and replaces only how news is told and the sending of the key.
 */
import {parseRecord} from '../../src/zalo/wire/raw-values';
import {FIELD, MESSAGE_TYPE} from '../../src/zalo/wire/wire-names';
import type {News} from './chats';
import {textOf} from './contents';
import {Socket} from './socket';

/** The web page's own: without seals and history, it brings what others write in the groups. */
export class TextSocket extends Socket {
  override tell(news: News): void {
    const {uid} = this.session;
    // Reactions, uploads and recalls are passed over.
    if (news.kind !== 'message' || news.message.recalls || !this.chats.canRead(news.message, uid)) return;
    const {id, from, to, thread, sentAtMs, type, content, mentions = []} = news.message;
    if (thread !== 'GROUP' || from === uid) return;
    const text = JSON.stringify({
      msgId: id,
      sentAtMs,
      groupId: to,
      groupName: this.chats.rooms.get(to)?.name,
      senderId: from,
      senderName: this.chats.accounts.get(from)?.name,
      content: textOf(news.message),
      isMention: mentions.some(mention => mention.uid === uid || mention.type === 1),
      msgType: type,
      voiceAudioUrl: type === MESSAGE_TYPE.voice ? parseRecord(content)?.[FIELD.link] : undefined,
    });
    // Goes through `later` like the frames, so nothing arrives after the close; a client without a
    // text callback is skipped.
    this.later(() => this.callbacks.onTextFrame?.(text));
  }

  /**
   * No key is ever made here, so `tell` must not wait for one as the parent does.
   */
  protected override sendKey(): void {}
}
