/*
 * Turns a message into the single line of the conversation list. The summary settles recall and
 * the sender's prefix, then hands over to a chain of checks in which the first medium present
 * decides the words. Placeholder texts are filtered out only for photos, through the caption
 * reader.
 */
import type {LiveChatMessage} from '../../store/chat-message';

/** They stand in a message's text for what it shows. */
export const MEDIA_PLACEHOLDER_TEXTS: ReadonlySet<string> = new Set([
  '[Ảnh]',
  '[Hình ảnh]',
  '[Nhãn dán]',
  '[Video]',
  '[Tệp đính kèm]',
  '[Vị trí]',
  '[Ảnh động]',
]);

/** For a medium that the message names and does not bring. */
export const MEDIA_NAMES: Partial<Record<NonNullable<LiveChatMessage['mediaKind']>, string>> = {
  photo: 'Hình ảnh',
  video: 'Video đính kèm',
  file: 'Tệp đính kèm',
  sticker: 'Nhãn dán',
};

/** One line for the list of conversations. */
export function summarizeMessagePreview(message: LiveChatMessage): string {
  const {recalled, outgoing, threadType} = message;
  if (recalled) return 'Tin nhắn đã thu hồi';
  // In a one-to-one chat the other side gets no prefix, nor does a group sender whose name is
  // blank.
  const sender = outgoing ? 'Bạn' : threadType === 'USER' ? '' : message.senderName.trim();
  return sender ? `${sender}: ${describe(message)}` : describe(message);
}

/**
 * The order matters: a message with both a location and a photo is told as the location.
 */
function describe(message: LiveChatMessage): string {
  const {isVoiceNote, voiceTranscript, location, contactCard, video, fileAttachment, sticker, mediaKind} = message;
  const text = message.text.trim();
  if (isVoiceNote) return voiceTranscript?.trim() || 'Tin nhắn thoại';
  if (location) return location.title?.trim() || location.address?.trim() || 'Vị trí đã ghim';
  if (contactCard) return `Danh thiếp: ${contactCard.name}`;
  if (video) return 'Video';
  if (fileAttachment) return fileAttachment.fileName || 'Tệp đính kèm';
  if (sticker) return 'Nhãn dán';
  if (message.photoUrl || message.photoThumbUrl) return readCaption(message) ?? 'Hình ảnh';
  // Without any medium a placeholder such as "[Ảnh]" is shown as it stands.
  return text || (mediaKind && MEDIA_NAMES[mediaKind]) || 'Tin nhắn mới';
}

/** What somebody wrote to his photo. */
export function readCaption({text}: LiveChatMessage): string | undefined {
  const caption = text.trim();
  // Only an exact match counts as a placeholder; "[Ảnh] xe đây" stays a caption.
  return caption && !MEDIA_PLACEHOLDER_TEXTS.has(caption) ? caption : undefined;
}
