import {
  boolean,
  clamp,
  finite,
  type Guard,
  isRecord,
  map,
  oneOf,
  rawText,
  record,
  rounded,
  roundedAbove0,
  text,
} from '../base/guards';
import {nameKey} from '../base/name-key';
import {uniqueTexts} from './text-lists';

const replyMethod = oneOf('instant', 'delayed', 'after_all');
const replyDelaySec = map(rounded, clamp(10, 600));
/** Null, as some backups hold it: the choice made for all groups. */
const replyTemplateId: Guard<string | null | undefined> = text();

const readFields = record(
  {
    groupId: text(),
    /** Also the keyword by which the rule finds groups. */
    groupName: rawText(),
    /** The rides of a VIP group come first, those of a muted one not at all. */
    mode: oneOf('NORMAL', 'VIP', 'MUTED'),
    /** Goes before the choice of the matching filter. */
    autoAccept: boolean,
    replyTemplate: text(),
    /** The same text, where older versions look for it. */
    customReplyTemplate: text(),
    replyTemplateId,
    /** Of automatic answers: at once, after replyDelaySec, or only to messages that address everyone. */
    replyMethod,
    replyDelaySec,
    pinned: boolean,
    minPriceVnd: roundedAbove0,
    updatedAtMs: finite,
  },
  'groupName',
  'mode',
);

/** How the driver treats one of his groups. */
export type GroupRule = NonNullable<ReturnType<typeof readFields>>;

/** Null clears a field of the rule; a field that is not given leaves the rule's as it is. */
type Changes<T> = {[K in keyof T]?: T[K] | null};
type NamedChanges = Changes<GroupRule> & Pick<GroupRule, 'groupName'>;

export type GroupRulePatch = Changes<Omit<GroupRule, 'groupId' | 'groupName' | 'customReplyTemplate' | 'updatedAtMs'>>;

export const readGroupRule = (stored: unknown) =>
  readFields(isRecord(stored) && givesTemplate(stored) ? {...stored, ...underBothNames(stored)} : stored);

export const upsertGroupRule = (rules: GroupRule[], rule: NamedChanges & Pick<GroupRule, 'mode'>): GroupRule[] =>
  change(rules, rule);

/** One change for many groups. The ids are looked up by group name. */
export function bulkApplyGroupRules(
  rules: GroupRule[],
  groupNames: readonly string[],
  patch: GroupRulePatch,
  groupIds?: ReadonlyMap<string, string>,
): GroupRule[] {
  const updatedAtMs = Date.now();
  return uniqueTexts()(groupNames).reduce(
    (changed, groupName) =>
      change(changed, {...patch, groupName, groupId: groupIds?.get(groupName) ?? null, updatedAtMs}),
    rules,
  );
}

/** The rule of a group: by its id, else by its name, else the first whose name occurs in the group's. */
export function findMatchingGroupRule(
  rules: readonly GroupRule[],
  groupName: string,
  groupId?: string,
): GroupRule | null {
  const [name, id] = [nameKey(groupName), groupId?.trim()];
  return (
    (id && rules.find(rule => rule.groupId?.trim() === id)) ||
    (name && rules.find(rule => nameKey(rule.groupName) === name)) ||
    rules.find(rule => matchesGroupKeyword(name, rule.groupName)) ||
    null
  );
}

/** Whether the keyword stands in the name as whole words. Case does not count, accents do. */
export function matchesGroupKeyword(groupName: string, keyword: string): boolean {
  const [name, word] = [nameKey(groupName), nameKey(keyword)];
  if (!word) return false;
  for (let at = name.indexOf(word); at >= 0; at = name.indexOf(word, at + 1)) {
    if (!IN_WORD.test(name.charAt(at - 1)) && !IN_WORD.test(name.charAt(at + word.length))) return true;
  }
  return false;
}

const IN_WORD = /[\p{L}\p{Nd}]/u;

function change(rules: GroupRule[], patch: NamedChanges): GroupRule[] {
  const [name, id] = [nameKey(patch.groupName), patch.groupId?.trim()];
  const old = rules.find(rule => nameKey(rule.groupName) === name || (id && rule.groupId === id));
  const changed = readFields({
    ...old,
    ...patch,
    groupId: id || old?.groupId,
    groupName: patch.groupName.trim() || undefined,
    mode: patch.mode ?? old?.mode ?? 'NORMAL',
    ...underBothNames(givesTemplate(patch) ? patch : old),
    replyMethod: replyMethod(patch.replyMethod) ?? old?.replyMethod,
    replyDelaySec: replyDelaySec(patch.replyDelaySec) ?? old?.replyDelaySec,
    pinned: 'pinned' in patch ? Boolean(patch.pinned) : old?.pinned,
    updatedAtMs: patch.updatedAtMs ?? Date.now(),
  });
  if (!changed) return rules; // a blank name
  return old ? rules.map(rule => (rule === old ? changed : rule)) : [changed, ...rules];
}

const givesTemplate = (rule: object) => 'replyTemplate' in rule || 'customReplyTemplate' in rule;

function underBothNames(rule: {replyTemplate?: unknown; customReplyTemplate?: unknown} = {}) {
  const template = rawText()(rule.replyTemplate) ?? rule.customReplyTemplate;
  return {replyTemplate: template, customReplyTemplate: template};
}
