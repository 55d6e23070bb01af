import {type ReplyRouteContext, renderReplyTemplate} from '../core/filters/reply-template';
import {extractMessageRideCode} from '../core/ride-code';
import {type CustomReplyTemplate, MAX_CUSTOM_REPLY_TEMPLATES} from '../store/reply-templates';
import {extractFullNameInitial, extractGivenName, extractGivenNameInitial} from './poster-name';

type Text = string | null | undefined;

/** The driver's choices, from the one that counts most, and the offer that is answered. */
interface SmartReplyRequest {
  baseReplyText?: Text;
  groupTemplateId?: Text;
  /** A text of the group's own, where its rule names no template. */
  groupLegacyTemplate?: Text;
  globalTemplateId?: Text;
  filterReplyTemplate?: Text;
  customTemplates?: readonly CustomReplyTemplate[] | undefined;
  senderName?: string | undefined;
  messageText?: string | undefined;
  routeCtx?: ReplyRouteContext | undefined;
}

export const DEFAULT_BASE_REPLY_TEXT = 'ok';
export {MAX_CUSTOM_REPLY_TEMPLATES};

/** What accepts a ride in the group; never empty. */
export function renderSmartReply(request: SmartReplyRequest): string {
  const groupId = request.groupTemplateId?.trim();
  if (groupId) return renderById(groupId, request);
  const groupText = request.groupLegacyTemplate?.trim();
  if (groupText) return renderCustomTemplateString(groupText, request);
  const globalId = request.globalTemplateId?.trim() || 'sys_none';
  if (globalId !== 'sys_none') return renderById(globalId, request);
  const filterText = request.filterReplyTemplate?.trim();
  if (filterText && !isDefaultReply(filterText)) return renderCustomTemplateString(filterText, request);
  return baseOf(request);
}

export const isSystemReplyTemplateId = (id: string): boolean => SYSTEM_CONTENTS.has(id);

/** The driver's own templates stay on the phone where he wrote them: on another one he has chosen nothing. */
export function knownTemplateId(id: Text, customTemplates: readonly CustomReplyTemplate[] = []): string | null {
  const chosen = id?.trim() ?? '';
  return isSystemReplyTemplateId(chosen) || customTemplates.some(template => template.id === chosen) ? chosen : null;
}

/** The system's own replies, written as the driver writes his templates. */
const SYSTEM_CONTENTS: ReadonlyMap<string, string> = new Map([
  ['sys_none', '{ok}'],
  ['sys_fullname_initial', '{ok} {ho_dau}'],
  ['sys_givenname_initial', '{ok} {ten_dau}'],
  ['sys_message_code', '{ok} {ma_so}'],
  ['sys_poster_name', '{ok} {ten}'],
]);

/** What the tokens of templates stand for. */
const TOKENS = new Map<string, (request: SmartReplyRequest) => string>([
  ['{ok}', baseOf],
  ['{ten}', ({senderName}) => extractGivenName(senderName)],
  ['{ma_so}', ({messageText}) => extractMessageRideCode(messageText)],
  ['{ho_dau}', ({senderName}) => extractFullNameInitial(senderName)],
  ['{ten_dau}', ({senderName}) => extractGivenNameInitial(senderName)],
]);

function baseOf({baseReplyText}: SmartReplyRequest): string {
  return baseReplyText?.trim() || DEFAULT_BASE_REPLY_TEXT;
}

function renderById(id: string, request: SmartReplyRequest): string {
  const custom = request.customTemplates?.find(template => template.id === id);
  return renderCustomTemplateString(SYSTEM_CONTENTS.get(id) ?? custom?.content.trim() ?? '', request);
}

function renderCustomTemplateString(content: string, request: SmartReplyRequest): string {
  const text = content.replace(/\{\w+\}/g, token => TOKENS.get(token.toLowerCase())?.(request) ?? token);
  const reply = request.routeCtx ? renderReplyTemplate(text, request.routeCtx) : text;
  return reply.replace(/[ \t]{2,}/g, ' ').trim() || baseOf(request);
}

/** What new filters are made with: no choice of the driver's. */
export const isDefaultReply = (text: string): boolean =>
  text.toLowerCase() === 'ok' || ['Nhận cuốc nhé anh/chị!', 'Nhận nhé', 'Nhận ạ'].includes(text);

/** Gives what is wrong with a template that the driver typed, or null. */
export function validateCustomReplyTemplateContent(content: string): string | null {
  if (!content.trim()) return 'Vui lòng nhập nội dung câu trả lời.';
  if (/[{}]/.test(content.replace(IN_BRACES, ''))) {
    return 'Dấu ngoặc nhọn { } bị thiếu hoặc lệch. Hãy chạm các nút gợi ý bên dưới để chèn đúng.';
  }
  const isKnown = (content.match(IN_BRACES) ?? []).every(token => TOKENS.has(token.toLowerCase()));
  return isKnown ? null : 'Mã tự điền không hợp lệ. Hãy chỉ dùng các nút gợi ý bên dưới.';
}

const IN_BRACES = /\{[^{}]*\}/g;

const SAMPLE_FULL_NAME = 'Trần Văn Nam';
const SAMPLE_NAME = 'Trần Nam';
const SAMPLE_MESSAGE = '#88 Nội Bài về Cầu Giấy 280k';

/** What the settings show an answer to. */
export const SAMPLE_OFFER = {senderName: SAMPLE_FULL_NAME, messageText: SAMPLE_MESSAGE};

/** The system's replies as the driver chooses among them. */
export const SYSTEM_REPLY_TEMPLATES = [
  {
    id: 'sys_fullname_initial',
    title: 'Chữ đầu của họ tên',
    description: 'Lấy chữ cái đầu tiên trong tên hiển thị người đăng',
    sampleContextLabel: `VD: ${SAMPLE_FULL_NAME}`,
    sampleSenderName: SAMPLE_FULL_NAME,
    sampleMessageText: '88. Nội Bài về Cầu Giấy 280k',
  },
  {
    id: 'sys_givenname_initial',
    title: 'Chữ đầu của tên',
    description: 'Lấy chữ cái đầu của tên gọi người đăng',
    sampleContextLabel: `VD: ${SAMPLE_FULL_NAME}`,
    sampleSenderName: SAMPLE_FULL_NAME,
    sampleMessageText: '88. Nội Bài về Cầu Giấy 280k',
  },
  {
    id: 'sys_message_code',
    title: 'Mã số trong tin',
    description: 'Tự động lấy mã cuốc trong nội dung tin nhắn',
    sampleContextLabel: 'VD: "#88 Nội Bài về Cầu Giấy..."',
    sampleSenderName: SAMPLE_NAME,
    sampleMessageText: SAMPLE_MESSAGE,
  },
  {
    id: 'sys_poster_name',
    title: 'Tên người đăng cuốc',
    description: 'Ghép tên gọi của người đăng cuốc',
    sampleContextLabel: `VD: ${SAMPLE_NAME}`,
    sampleSenderName: SAMPLE_NAME,
    sampleMessageText: 'Nội Bài về Cầu Giấy 280k',
  },
] as const;

/** The buttons of the template editor, with what each gives for the sample offer. */
export const CUSTOM_REPLY_TEMPLATE_TOKENS = [
  {token: '{ok}', label: 'Từ mặc định', friendlyLabel: '+ Từ mặc định (ok)', example: 'ok'},
  {token: '{ten}', label: 'Tên người đăng', friendlyLabel: '+ Tên người đăng (nam)', example: 'nam'},
  {token: '{ma_so}', label: 'Mã số cuốc', friendlyLabel: '+ Mã số cuốc (88)', example: '88'},
  {token: '{ho_dau}', label: 'Chữ đầu họ', friendlyLabel: '+ Chữ đầu họ (t)', example: 't'},
  {token: '{ten_dau}', label: 'Chữ đầu tên', friendlyLabel: '+ Chữ đầu tên (n)', example: 'n'},
] as const;

/** The reply that a choice would give, for a sample offer. */
export function previewTemplateForUi(
  templateId: string,
  baseReplyText: Text,
  customTemplates: readonly CustomReplyTemplate[] = [],
): string {
  const sample = SYSTEM_REPLY_TEMPLATES.find(({id}) => id === templateId);
  return renderSmartReply({
    baseReplyText,
    globalTemplateId: templateId,
    customTemplates,
    senderName: sample?.sampleSenderName ?? SAMPLE_NAME,
    messageText: sample?.sampleMessageText ?? SAMPLE_MESSAGE,
  });
}

/** Names a choice in one line. The templates and the base text may come in either order. */
export function describeReplyTemplateLabel(
  templateId: Text,
  templatesOrBase?: readonly CustomReplyTemplate[] | Text,
  baseOrTemplates?: readonly CustomReplyTemplate[] | Text,
  scope: 'global' | 'group' = 'global',
  inheritedTemplateId?: Text,
): string {
  const given = [templatesOrBase, baseOrTemplates];
  const baseReplyText = given.find(one => typeof one === 'string');
  const customTemplates = given.find(one => typeof one === 'object' && one !== null) ?? [];
  const onlyBase = `“${baseOf({baseReplyText})}”`;

  const describe = (id: string) => {
    if (id === 'sys_none') return `Chỉ gửi ${onlyBase}`;
    const system = SYSTEM_REPLY_TEMPLATES.find(template => template.id === id);
    if (system) return `${system.title} (${previewTemplateForUi(id, baseReplyText, customTemplates)})`;
    const custom = customTemplates.find(template => template.id === id);
    return custom && (custom.name.trim() || custom.content.trim());
  };
  const own = describe(templateId?.trim() ?? '');
  if (own) return own;
  if (scope === 'global') return `Mặc định (${onlyBase})`;
  return `Theo cài đặt chung · ${describe(inheritedTemplateId?.trim() ?? '') || describe('sys_none')}`;
}
