import type {AppState} from './app-state';
import {type CustomReplyTemplate, normalizeCustomReplyTemplates} from './reply-templates';

/** Stores the driver's templates. Whoever had chosen one that is gone follows the next general choice. */
export function withReplyTemplates(before: AppState, templates: readonly CustomReplyTemplate[]): AppState {
  const state = {...before, customReplyTemplates: normalizeCustomReplyTemplates(templates)};
  // Changed now: else the account's older copy of the rule would bring the choice back.
  return withoutLostChoices(state, {updatedAtMs: Date.now()});
}

/** The driver's own templates stay on the phone where he wrote them: another one would answer with the bare word. */
export function withoutLostChoices(state: AppState, mark = {}): AppState {
  const {customReplyTemplates, groupRules, uiSettings} = state;
  const known = new Set(customReplyTemplates.map(({id}) => id));
  const isLost = (id?: string | null) => Boolean(id && !id.startsWith('sys_') && !known.has(id));
  return {
    ...state,
    ...(groupRules.some(({replyTemplateId}) => isLost(replyTemplateId)) && {
      groupRules: groupRules.map(rule => {
        const {replyTemplateId, ...others} = rule;
        return isLost(replyTemplateId) ? {...others, ...mark} : rule;
      }),
    }),
    ...(isLost(uiSettings.defaultReplyTemplateId) && {
      uiSettings: {...uiSettings, defaultReplyTemplateId: 'sys_none'},
    }),
  };
}
