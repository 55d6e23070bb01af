import type {AppState} from './app-state';
import {type CustomReplyTemplate, normalizeCustomReplyTemplates} from './reply-templates';

/** Stores the driver's templates. A group that had chosen one that is gone follows the general choice again. */
export function withReplyTemplates(before: AppState, templates: readonly CustomReplyTemplate[]): AppState {
  const customReplyTemplates = normalizeCustomReplyTemplates(templates);
  const state = {...before, customReplyTemplates};
  const kept = new Set(customReplyTemplates.map(({id}) => id));
  const deleted = new Set(before.customReplyTemplates.map(({id}) => id).filter(id => !kept.has(id)));
  if (deleted.size === 0) return state;

  const {groupRules, uiSettings} = before;
  return {
    ...state,
    groupRules: groupRules.map(rule => {
      const {replyTemplateId, ...others} = rule;
      // Changed now: else the account's older copy of the rule would bring the choice back.
      return deleted.has(replyTemplateId ?? '') ? {...others, updatedAtMs: Date.now()} : rule;
    }),
    ...(deleted.has(uiSettings.defaultReplyTemplateId) && {
      uiSettings: {...uiSettings, defaultReplyTemplateId: 'sys_none'},
    }),
  };
}
