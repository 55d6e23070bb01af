import {foldSearchText} from '../../core/text/ride-text';
import {type MediaKind, type Medium, type MediumKind, mediumOf} from '../../store/chat-medium';
import type {LiveChatMessage} from '../../store/chat-message';
import type {ChatMessageItem} from './conversation';

/** Words that stand in a message's text for what it shows. */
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
export const MEDIA_NAMES: Record<MediaKind, string | undefined> = {
  photo: 'Hình ảnh',
  video: 'Video đính kèm',
  file: 'Tệp đính kèm',
  sticker: 'Nhãn dán',
  voice: undefined,
  location: undefined,
  contact: undefined,
};

interface Texts<K extends MediumKind> {
  /** In the list of conversations. */
  preview: (medium: Medium<K>, message: LiveChatMessage) => string;
  /** What the search finds beside the message's own text. */
  searched: (medium: Medium<K>) => readonly (string | undefined)[];
  /** What the row writes below the medium. What only stands for it is not said again. */
  below: (item: ChatMessageItem) => string | undefined;
}

const nothing = () => [];
const wholeText = ({msg}: ChatMessageItem) => msg.text;
const captionOnly = ({msg}: ChatMessageItem) => readCaption(msg);

const TEXTS: {[K in MediumKind]: Texts<K>} = {
  voice: {
    preview: ({transcript}) => transcript?.trim() || 'Tin nhắn thoại',
    searched: ({transcript}) => [transcript],
    below: () => undefined,
  },
  location: {
    preview: ({location: {title, address}}) => title?.trim() || address?.trim() || 'Vị trí đã ghim',
    searched: ({location: {title, address}}) => [title, address],
    below: wholeText,
  },
  contact: {
    preview: ({contact}) => `Danh thiếp: ${contact.name}`,
    searched: ({contact: {name, phone}}) => [name, phone],
    below: wholeText,
  },
  video: {preview: () => 'Video', searched: nothing, below: captionOnly},
  file: {
    preview: ({file}) => file.fileName || 'Tệp đính kèm',
    searched: ({file}) => [file.fileName],
    below: captionOnly,
  },
  sticker: {preview: () => 'Nhãn dán', searched: nothing, below: captionOnly},
  photo: {
    preview: (_, message) => readCaption(message) ?? 'Hình ảnh',
    searched: nothing,
    below: ({msg, albumPhotos}) =>
      albumPhotos.length > 0 ? (readCaption(msg) ?? albumPhotos.find(({caption}) => caption)?.caption) : msg.text,
  },
  text: {
    preview: ({missing}, {text}) => text.trim() || (missing && MEDIA_NAMES[missing]) || 'Tin nhắn mới',
    searched: nothing,
    below: wholeText,
  },
};

/** One line for the list of conversations. */
export function summarizeMessagePreview(message: LiveChatMessage): string {
  const {recalled, outgoing, threadType} = message;
  if (recalled) return 'Tin nhắn đã thu hồi';
  const sender = outgoing ? 'Bạn' : threadType === 'USER' ? '' : message.senderName.trim();
  const preview = previewOf(mediumOf(message), message);
  return sender ? `${sender}: ${preview}` : preview;
}

const previewOf = <K extends MediumKind>(medium: Medium<K>, message: LiveChatMessage) =>
  TEXTS[medium.kind].preview(medium, message);

/** For what the driver types in a hurry: "my dinh" finds "Mỹ Đình". */
export function searchMessages(messages: readonly LiveChatMessage[], typed: string): readonly LiveChatMessage[] {
  const query = foldSearchText(typed);
  const has = (text = '') => foldSearchText(text).includes(query);
  return query === '' ? messages : messages.filter(message => listSearched(message).some(text => has(text)));
}

const listSearched = (message: LiveChatMessage) => [message.text, message.senderName, ...searchedOf(mediumOf(message))];

const searchedOf = <K extends MediumKind>(medium: Medium<K>) => TEXTS[medium.kind].searched(medium);

export const textBelowMedium = (item: ChatMessageItem): string | undefined =>
  TEXTS[mediumOf(item.msg).kind].below(item);

/** What somebody wrote or said. */
export const wordsOf = ({voiceTranscript, text}: LiveChatMessage): string => voiceTranscript || text;

/** What somebody wrote or said, and not a text that only stands for a medium. */
export function readCaption(message: LiveChatMessage): string | undefined {
  const caption = wordsOf(message).trim();
  return caption && !MEDIA_PLACEHOLDER_TEXTS.has(caption) ? caption : undefined;
}
