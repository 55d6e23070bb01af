/*
 * Pins the short texts that the chat screens show for a message, a file and the time of a
 * conversation. Each case feeds fixed input to a formatter and compares the whole string, so a
 * change of wording or rounding shows up here.
 */
import {expect, test} from 'vitest';
import {type LiveChatMessage, sanitizeLiveChatMessage} from '../../store/chat-message';
import {formatFileExtensionBadge, formatFileSize, formatMediaDuration} from './media-labels';
import {summarizeMessagePreview} from './message-preview';
import {formatThreadTime} from './thread-time';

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
  // The fields of the row are spread last, so a row may override any default, as the one with
  // threadType 'USER' adds to them.
  const message = sanitizeLiveChatMessage({msgId: '1', threadId: 'g', senderName: 'Ba', ...fields});
  // If the sanitizer gives nothing, that empty result reaches expect and the case fails.
  expect(message && summarizeMessagePreview(message)).toBe(preview);
});

test('durations, sizes and kinds of files', () => {
  // 400 ms still shows as one second, and an hour stays in minutes.
  expect([400, 65_000, 3_600_000, 0, undefined].map(formatMediaDuration)).toEqual(['0:01', '1:05', '60:00', '', '']);
  // 1536 bytes are 1.5 KB and show as 2; one byte below 1 MB is still told in KB.
  const sizes = [1, 1024, 1536, 1_048_575, 1_048_576, 0].map(formatFileSize);
  expect(sizes).toEqual(['1 B', '1 KB', '2 KB', '1024 KB', '1.0 MB', '']);
  const badge = (fileName: string, extension?: string) =>
    formatFileExtensionBadge({url: 'https://f.example', fileName, ...(extension && {extension})});
  expect(badge('x', '.pdf')).toBe('PDF');
  // An extension of eight letters is passed over for the one in the file name.
  expect(badge('bao-gia.final.docx', 'x'.repeat(8))).toBe('DOCX');
  expect(['.env', 'a.', 'x.abcdefg'].map(name => badge(name))).toEqual(['TỆP', 'TỆP', 'TỆP']);
});

test('the time of a conversation is told by the calendar', () => {
  // Months count from 0, so this is 2 March, 00:05 local time. Six minutes earlier is 23:59 on 1
  // March, which is already yesterday.
  const now = new Date(2026, 2, 2, 0, 5).getTime();
  const at = (minutesAgo: number) => formatThreadTime(now - minutesAgo * 60_000, now);
  expect([0, 6, 24 * 60 + 6].map(at)).toEqual(['00:05', 'Hôm qua', '28/02']);
  // The second value lies beyond the last moment that a Date can hold.
  expect([0, Number.MAX_SAFE_INTEGER].map(time => formatThreadTime(time, now))).toEqual(['', '']);
});
