/*
 * Pins the line that the conversation list shows, one message field at a time, on top of a minimal
 * message from "Ba" that went through the sanitizer.
 */
import {expect, test} from 'vitest';
import {type LiveChatMessage, sanitizeLiveChatMessage} from '../../store/chat-message';
import {summarizeMessagePreview} from './message-preview';

// Where fields compete the rows fix the winner: recalled beats the sender's prefix, a location
// beats a photo.
test.each<[Partial<LiveChatMessage>, string]>([
  [{recalled: true, outgoing: true}, 'Tin nhắn đã thu hồi'],
  [{text: ' Nội Bài '}, 'Ba: Nội Bài'],
  [{text: 'ok', threadType: 'USER'}, 'ok'],
  [{outgoing: true, photoUrl: 'https://p.example/1', text: '[Ảnh động]'}, 'Bạn: Hình ảnh'],
  [{outgoing: true, photoUrl: 'https://p.example/1', text: ' xe đây '}, 'Bạn: xe đây'],
  [{isVoiceNote: true}, 'Ba: Tin nhắn thoại'],
  [{location: {lat: 21, lng: 105}, photoUrl: 'https://p.example/1'}, 'Ba: Vị trí đã ghim'],
  [{contactCard: {name: 'Lan'}}, 'Ba: Danh thiếp: Lan'],
  [{mediaKind: 'video'}, 'Ba: Video đính kèm'],
  [{}, 'Ba: Tin nhắn mới'],
])('the list tells %j as "%s"', (fields, preview) => {
  const message = sanitizeLiveChatMessage({msgId: '1', threadId: 'g', senderName: 'Ba', ...fields});
  // A message that the sanitizer refuses fails here, as it equals no preview.
  expect(message && summarizeMessagePreview(message)).toBe(preview);
});
