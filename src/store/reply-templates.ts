/*
 * Reads the quick replies that a driver can send and tidies a reply once its places are filled in.
 * Stored lists go through the guards: the ready-made replies fall back on the defaults below,
 * while the driver's own may be an empty list. The names in braces are filled in elsewhere;
 * sanitizeRenderedQuickReply then takes out what is left of them.
 */
import {filled, listOf, map, or, record, text} from '../base/guards';

const readTemplate = record({id: text(), name: text(), content: text()}, 'content');

const readReplyTemplates = listOf(
  (stored, position, place) => {
    // Only the content is required. The stored fields are spread last, so a stored id or name wins
    // over the one made from the place in the list.
    const template = readTemplate(stored);
    return template && {id: `tpl_${position}`, name: `Mẫu ${place}`, ...template};
  },
  {key: template => template.id},
);

/** A quick reply; the places, price, time and seats of the ride are filled in. */
export type ReplyTemplate = ReturnType<typeof readReplyTemplates>[number];

export const DEFAULT_REPLY_TEMPLATES: ReplyTemplate[] = [
  {
    id: 'tpl-fast',
    name: 'Nhận nhanh gọn',
    content: 'Nhận cuốc {diem_don} → {diem_den} {gia} ạ!',
  },
  {
    id: 'tpl-airport-nearby',
    name: 'Xe gần sảnh / điểm đón',
    content: 'Xe {so_cho} em đang gần {diem_don}, đón {gio} đi {diem_den} giá {gia} nhé anh/chị!',
  },
  {
    id: 'tpl-confirm-time',
    name: 'Chốt giờ chuẩn',
    content: 'Chốt em chạy {diem_don} → {diem_den} lúc {gio} ({so_cho}), em nhắn riêng xin sđt khách ạ!',
  },
  {
    id: 'tpl-polite',
    name: 'Lịch sự chuyên nghiệp',
    content: 'Em nhận cuốc {diem_don} đi {diem_den} {gia} ạ, xe sạch chạy êm đón đúng giờ {gio}!',
  },
];

/**
 * A stored list without one usable reply counts as none, so the defaults come back.
 */
export const normalizeReplyTemplates = or(filled(readReplyTemplates), DEFAULT_REPLY_TEMPLATES);

export const MAX_CUSTOM_REPLY_TEMPLATES = 20;

/** The driver's own way of accepting a ride. */
export const normalizeCustomReplyTemplates = listOf(
  map(record({id: text(), name: text(60), content: text(200)}, 'id', 'content'), template => ({
    name: template.content.slice(0, 32),
    ...template,
  })),
  {max: MAX_CUSTOM_REPLY_TEMPLATES, key: template => template.id},
);
export type CustomReplyTemplate = ReturnType<typeof normalizeCustomReplyTemplates>[number];

/** Takes what could not be filled in out of a reply. */
export function sanitizeRenderedQuickReply(
  reply: string,
  {fallbackText = 'Em nhận cuốc ạ!', stripDanglingArrow = false} = {},
): string {
  // The order matters: "lúc {gio} ({so_cho}), em" first loses its names, and only then are the
  // brackets empty and can go. What is left, "lúc  , em", becomes "lúc, em" in tidyLine.
  const filledIn = reply
    .replace(/\{[^{}]*\}/g, '')
    .replace(/[{}]/g, '')
    .replace(/\(\s*\)/g, '');
  const parts = stripDanglingArrow ? filledIn.split('→').map(part => part.trim()) : [filledIn];
  // Each line is tidied by itself, so that line breaks stay; lines left empty are dropped.
  const lines = parts.join(' ').split('\n').map(tidyLine);
  return lines.filter(Boolean).join('\n') || fallbackText;
}

/**
 * Runs of blanks must shrink to one, as a name taken out leaves a blank on either side.
 */
const tidyLine = (line: string) =>
  line
    .replace(/[ \t]{2,}/g, ' ')
    .replace(/(?<!\s)\s+(?=[,.;!?])/g, '')
    .trim();
