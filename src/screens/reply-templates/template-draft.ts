import {
  MAX_CUSTOM_REPLY_TEMPLATES,
  renderSmartReply,
  SAMPLE_OFFER,
  validateCustomReplyTemplateContent,
} from '../../ride/smart-reply';
import type {CustomReplyTemplate} from '../../store/reply-templates';

export const MAX_NAME = 60;
export const MAX_CONTENT = 200;

/** A template as the driver is writing it. */
export interface TemplateDraft {
  /** Of the template that it will replace. */
  editingId: string | null;
  name: string;
  content: string;
}

export const NEW_TEMPLATE: TemplateDraft = {editingId: null, name: '', content: ''};

type Templates = readonly CustomReplyTemplate[];

/** None for a new one, and for one that was deleted meanwhile. */
export const findEdited = ({editingId}: TemplateDraft, templates: Templates) =>
  templates.find(({id}) => id === editingId);

export function hasChanged(draft: TemplateDraft, templates: Templates): boolean {
  const {name, content} = findEdited(draft, templates) ?? NEW_TEMPLATE;
  return draft.name.trim() !== name.trim() || draft.content.trim() !== content.trim();
}

/** Null where the content would get too long. */
export function insertToken(content: string, token: string): string | null {
  const longer = `${content.trimEnd()} ${token}`.trimStart();
  return longer.length > MAX_CONTENT ? null : longer;
}

/** What the sample offer would be answered with. */
export const previewDraft = (content: string, baseReplyText: string): string =>
  renderSmartReply({
    ...SAMPLE_OFFER,
    baseReplyText,
    globalTemplateId: 'draft',
    customTemplates: [{id: 'draft', name: '', content}],
  });

type Saved =
  | {templates: CustomReplyTemplate[]; newId?: string}
  /** Why it cannot be saved. */
  | {error: string};

export function saveDraft(draft: TemplateDraft, templates: Templates): Saved {
  const error = validateCustomReplyTemplateContent(draft.content);
  if (error) return {error};
  const content = draft.content.trim().slice(0, MAX_CONTENT);
  const name = (draft.name.trim() || content.slice(0, 32)).slice(0, MAX_NAME);
  const edited = findEdited(draft, templates);
  if (edited) return {templates: templates.map(one => (one === edited ? {...one, name, content} : one))};
  if (templates.length >= MAX_CUSTOM_REPLY_TEMPLATES) return {error: 'Tối đa 20 mẫu tự tạo.'};
  const newId = `custom_tpl_${Date.now()}`;
  return {templates: [...templates, {id: newId, name, content}], newId};
}
