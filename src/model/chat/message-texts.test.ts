/*
 * Covers the three places where a message's words appear: the list preview, the search and the
 * text below a medium. Messages are built from a few fields and sanitized first, so the medium is
 * derived from the same shape that the app stores.
 */
import {expect, test} from 'vitest';
import {type LiveChatMessage, sanitizeLiveChatMessage} from '../../store/chat-message';
import type {AlbumPhotoEntry} from './conversation';
import {searchMessages, summarizeMessagePreview, textBelowMedium} from './message-texts';

/**
 * The cast hides a refused message from the compiler, so the fields given here must pass the
 * sanitizer.
 */
const make = (fields: Partial<LiveChatMessage>) =>
  sanitizeLiveChatMessage({msgId: '1', threadId: 'g', senderName: 'Ba', ...fields}) as LiveChatMessage;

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
  expect(summarizeMessagePreview(make(fields))).toBe(preview);
});

// Each row hides the words in another field: transcript, title, address, phone, file name, caption
// or text. The last two show that accents may be missing on either side.
test.each<[string, Partial<LiveChatMessage>]>([
  ['nội bài', {text: 'NB', isVoiceNote: true, voiceTranscript: 'Đi Nội Bài'}],
  ['sảnh e', {location: {lat: 21, lng: 105, title: 'Sảnh E'}}],
  ['phố huế', {location: {lat: 21, lng: 105, title: 'Nhà', address: '9 Phố Huế'}}],
  ['0900', {contactCard: {name: 'Lan', phone: '0900000103'}}],
  ['gia.docx', {fileAttachment: {url: 'https://f.example/1', fileName: 'Gia.docx'}}],
  ['xe đây', {photoUrl: 'https://p.example/1', text: 'Xe đây'}],
  ['my dinh ', {text: 'Đón Mỹ Đình 8h'}],
  ['Mỹ Đình', {text: 'don my dinh 8h'}],
])('the search for "%s" finds %j', (typed, fields) => {
  // The first message is a decoy: its group is called "Sân bay Nội Bài", and a search for "nội
  // bài" must still pass it by, as group names are not searched.
  const messages = [make({text: 'Ok anh', groupName: 'Sân bay Nội Bài'}), make(fields)];
  expect(searchMessages(messages, typed)).toEqual([messages[1]]);
});

const PHOTO = {url: 'https://p.example/1'};

// A placeholder is dropped below a medium that is really shown, but kept when the message brings
// none, or the row would be empty. In an album the first caption found among the photos fills in
// for a message without its own. Voice gives nothing even with a text, while a location keeps its
// text.
test.each<[Partial<LiveChatMessage>, albumPhotos: AlbumPhotoEntry[], string | undefined]>([
  [{photoUrl: PHOTO.url, text: '[Ảnh]'}, [PHOTO], undefined],
  [{photoUrl: PHOTO.url, text: '[Ảnh]'}, [PHOTO, {...PHOTO, caption: 'xe đây'}], 'xe đây'],
  [{sticker: {id: 1, catId: 1}, text: '[Nhãn dán]'}, [], undefined],
  [{isVoiceNote: true, text: 'NB 350k'}, [], undefined],
  [{location: {lat: 21, lng: 105}, text: 'Đón ở đây'}, [], 'Đón ở đây'],
  [{text: '[Ảnh]'}, [], '[Ảnh]'],
])('below the medium of %j with the photos %j stands "%s"', (fields, albumPhotos, text) => {
  expect(textBelowMedium({kind: 'message', id: '1', msg: make(fields), albumPhotos})).toBe(text);
});
