import {expect, test} from 'vitest';
import {MEDIA_PLACEHOLDER_TEXTS} from '../../model/chat/message-texts';
import {type MediaKind, mediumOf} from '../../store/chat-medium';
import {mapZaloMsgTypeToCliType, sanitizeLiveChatMessage} from '../../store/chat-message';
import {getMediaPlaceholder, isRealtimeMessage, parseRawRealtimeMessage} from '../../zalo/messages/incoming-message';
import {FIELD, MESSAGE_TYPE} from '../../zalo/wire/wire-names';
import {toChatMessage} from './records';

const LINK = {[FIELD.link]: 'https://files.example/1'};

/** One message of each kind, as the messenger sends it. */
const SAMPLES: Record<MediaKind, [msgType: string, content: object]> = {
  photo: [MESSAGE_TYPE.photo, LINK],
  voice: [MESSAGE_TYPE.voice, LINK],
  location: [MESSAGE_TYPE.location, {lat: 21, lng: 105.8}],
  contact: [MESSAGE_TYPE.mixedCard, {[FIELD.title]: 'Ba', tel: '0901234567'}],
  video: [MESSAGE_TYPE.video, LINK],
  file: [MESSAGE_TYPE.file, LINK],
  sticker: [MESSAGE_TYPE.sticker, {id: 21}],
};

test.each(Object.entries(SAMPLES))(
  'a %s is still one when stored, and when it is answered',
  (kind, [type, content]) => {
    const message = parseRawRealtimeMessage(
      {[FIELD.messageId]: '7', [FIELD.messageType]: type, [FIELD.content]: content},
      {threadType: 'USER', ownUid: '1', receivedAtMs: 2000, decodeLatencyMs: 0},
    );
    if (!isRealtimeMessage(message)) throw new Error('A recall');
    const stored = sanitizeLiveChatMessage(toChatMessage({...message, groupName: 'Ba'}, undefined));
    expect(stored && mediumOf(stored).kind).toBe(kind);
    expect(mapZaloMsgTypeToCliType(stored?.msgType)).toBeGreaterThan(1); // That of a text.
  },
);

test('a text that only stands for a medium is never shown as its caption', () => {
  const texts = Object.values(MESSAGE_TYPE).map(getMediaPlaceholder).filter(Boolean);
  expect(texts.filter(text => !MEDIA_PLACEHOLDER_TEXTS.has(text))).toEqual([]);
});
