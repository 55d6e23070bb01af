import type {
  ChatContactCard,
  ChatFileAttachment,
  ChatLocation,
  ChatSticker,
  ChatVideo,
  LiveChatMessage,
} from './chat-message';

export type MediaKind = NonNullable<LiveChatMessage['mediaKind']>;

/** A new kind of message needs a row in every table by kind, or they do not compile. */
interface Media extends Record<MediaKind, object> {
  voice: {transcript: string | undefined};
  location: {location: ChatLocation};
  contact: {contact: ChatContactCard};
  video: {video: ChatVideo};
  file: {file: ChatFileAttachment};
  sticker: {sticker: ChatSticker};
  photo: object;
  /** The messenger may speak of a medium and not send it along. */
  text: {missing: MediaKind | undefined};
}

export type MediumKind = keyof Media;

/** What a message brings. With one kind given, the argument of that kind's row in a table. */
export type Medium<K extends MediumKind = MediumKind> = {[P in K]: {kind: P} & Media[P]}[K];

/** Only here do the fields of a message tell its kind. */
export function mediumOf(message: LiveChatMessage): Medium {
  const {location, contactCard: contact, video, fileAttachment: file, sticker} = message;
  if (message.isVoiceNote) return {kind: 'voice', transcript: message.voiceTranscript};
  if (location) return {kind: 'location', location};
  if (contact) return {kind: 'contact', contact};
  if (video) return {kind: 'video', video};
  if (file) return {kind: 'file', file};
  if (sticker) return {kind: 'sticker', sticker};
  if (message.photoUrl || message.photoThumbUrl) return {kind: 'photo'};
  return {kind: 'text', missing: message.mediaKind};
}
