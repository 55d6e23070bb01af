/*
 * Turns a post into the type and content of a message, and a stored message into the record that a
 * reader or a quote gets. Making a voice note or a photo also stores a file in chats and puts its
 * link into the content. A sticker carries just its code, and its picture is stored when the link
 * is asked for.
 */
import {getClientMessageType} from '../../src/base/client-message-type';
import {extractMessageText} from '../../src/zalo/messages/incoming-message';
import {FIELD, MESSAGE_TYPE} from '../../src/zalo/wire/wire-names';
import {makeVoiceNote, voiceNoteMs} from '../voice-note';
import type {Chats, Message} from './chats';

/** What somebody posts: one of these. */
export interface Post {
  text?: string;
  /** What the recording says. */
  voice?: string;
  /** What the picture shows, in words. */
  photo?: string;
  /** An emoji. */
  sticker?: string;
  place?: {lat: number; lng: number; title?: string; address?: string};
}

type Content = Pick<Message, 'type' | 'content'>;

/**
 * The first filled field wins, in the order voice, photo, sticker, place, text, so a photo with
 * text goes out without the text. An empty string counts as not filled, and a post with nothing in
 * it becomes an empty text message.
 */
export function makeContent({text = '', voice, photo, sticker, place}: Post, chats: Chats): Content {
  if (voice) {
    // The number of kept files names the new one: with four files stored it is 4.wav, and the next
    // voice note is 5.wav.
    const link = chats.keepFile(`${chats.files.size}.wav`, 'audio/wav', makeVoiceNote(voice));
    return voiceContent(link, voiceNoteMs(voice));
  }
  if (photo) {
    const link = chats.keepFile(`${chats.files.size}.svg`, 'image/svg+xml', draw(photo, 48, '#31465c'));
    return photoContent({link, width: 800, height: 600});
  }
  if (sticker) {
    // Takes the first code point, so 😀 gives 128512, and stickerLink turns that number back into
    // the emoji. The rest of an emoji made of several code points is dropped.
    const content = {id: sticker.codePointAt(0), [FIELD.category]: 1, [FIELD.type]: 7};
    return {type: MESSAGE_TYPE.sticker, content};
  }
  if (place) {
    const {lat, lng, title, address} = place;
    // Travels as JSON text inside the content, as durations and picture sizes do.
    const point = JSON.stringify({lat, lng});
    const content = {[FIELD.title]: title, [FIELD.firstAddress]: address, [FIELD.nestedParameters]: point};
    return {type: MESSAGE_TYPE.location, content};
  }
  return {type: MESSAGE_TYPE.plainText, content: text};
}

export function voiceContent(link: unknown, durationMs: unknown): Content {
  const parameters = JSON.stringify({[FIELD.duration]: durationMs});
  return {type: MESSAGE_TYPE.voice, content: {[FIELD.link]: link, [FIELD.nestedParameters]: parameters}};
}

export function photoContent(photo: {link: unknown; width?: unknown; height?: unknown; caption?: unknown}): Content {
  const {link, width, height, caption} = photo;
  // JSON.stringify leaves out undefined values, so a photo without a known size gets an empty
  // object here.
  const parameters = JSON.stringify({[FIELD.firstWidth]: width, [FIELD.firstHeight]: height});
  return {
    type: MESSAGE_TYPE.photo,
    content: {
      [FIELD.title]: caption,
      [FIELD.link]: link,
      [FIELD.thumbnail]: link,
      [FIELD.nestedParameters]: parameters,
    },
  };
}

/** Stickers are emojis, by their code. */
export const stickerLink = (id: number, chats: Chats): string =>
  chats.keepFile(`sticker-${id}.svg`, 'image/svg+xml', draw(String.fromCodePoint(id), 400, 'none'));

/**
 * The ampersand has to be replaced first; the other way round, the one in &lt; would be escaped
 * again and the picture would show &lt; in place of the sign.
 */
const draw = (words: string, size: number, background: string) =>
  Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="800" height="600" viewBox="0 0 800 600">
<rect width="800" height="600" fill="${background}"/>
<text x="400" y="300" fill="#fff" font-family="sans-serif" font-size="${size}" text-anchor="middle"
 dominant-baseline="central">${words.replace(/&/g, '&amp;').replace(/</g, '&lt;')}</text>
</svg>`);

/** A message as it is sent to one of those who may read it. */
export const rawMessage = (message: Message, reader: string, chats: Chats) => ({
  [FIELD.messageId]: message.id,
  [FIELD.clientMessageId]: message.clientId,
  [FIELD.sender]: message.from === reader ? '0' : message.from,
  [FIELD.senderDisplayName]: chats.accounts.get(message.from)?.name,
  [FIELD.recipient]: message.to,
  [FIELD.messageType]: message.type,
  [FIELD.content]: message.content,
  [FIELD.mentions]: message.mentions,
  [FIELD.quote]: message.quote,
  ts: String(message.sentAtMs),
  ttl: message.ttl,
});

/** A message as it stands in an answer to it. */
export const quoteOf = (message: Message, chats: Chats) => ({
  [FIELD.ownerId]: message.from,
  [FIELD.displayName]: chats.accounts.get(message.from)?.name,
  [FIELD.globalMessageId]: message.id,
  [FIELD.clientMessageId]: message.clientId,
  [FIELD.clientMessageType]: getClientMessageType(message.type),
  ts: message.sentAtMs,
  msg: textOf(message),
  ttl: message.ttl,
});

export const textOf = ({type, content}: Message): string => extractMessageText(type, content);
