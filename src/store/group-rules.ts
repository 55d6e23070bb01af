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
import {remember} from '../base/remember';
import {areTwoGroups, type GroupKey, groupNameWords, isNumericGroupId, isSameGroup} from '../core/same-group';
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
    /** The text of `replyTemplate` once more: a stored rule may have it under either name. */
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
  change(rules, [rule]);

/** One change for many groups. */
export function changeGroupRules(rules: GroupRule[], groups: readonly GroupKey[], patch: GroupRulePatch): GroupRule[] {
  const updatedAtMs = Date.now();
  const changes = groups.map(({groupId = null, groupName}) => ({...patch, groupName, groupId, updatedAtMs}));
  return change(rules, changes);
}

/** The ids are looked up by group name. */
export const bulkApplyGroupRules = (
  rules: GroupRule[],
  groupNames: readonly string[],
  patch: GroupRulePatch,
  groupIds?: ReadonlyMap<string, string>,
): GroupRule[] => {
  const groups = uniqueTexts()(groupNames).map(groupName => ({groupName, groupId: groupIds?.get(groupName) ?? ''}));
  return changeGroupRules(rules, groups, patch);
};

/** What the driver has changed since the others were written stays. */
export const mergeGroupRules = (
  rules: GroupRule[],
  others: readonly (NamedChanges & Pick<GroupRule, 'mode'>)[],
): GroupRule[] => change(rules, others, {keepsNewer: true});

/**
 * How the driver treats a group. One that the messenger knows by an id has a rule of its own or none: a rule for
 * "Xe ghép" says nothing of "Xe ghép Hà Nội". Notifications only name their group, so there the name may hold the rule's.
 */
export const findRuleOf = (rules: readonly GroupRule[], {groupId = '', groupName}: GroupKey): GroupRule | null =>
  isNumericGroupId(groupId)
    ? (findOwnRule(rules, {groupId, groupName}) ?? null)
    : findMatchingGroupRule(rules, groupName, groupId);

/** The rule of a group: by its id, else by its name, else the first whose name occurs in the group's. */
export function findMatchingGroupRule(rules: readonly GroupRule[], groupName: string, groupId = ''): GroupRule | null {
  const isKeyword = (rule: GroupRule) =>
    matchesGroupKeyword(groupName, rule.groupName) && !areTwoGroups(rule.groupId ?? '', groupId);
  return findOwnRule(rules, {groupId, groupName}) ?? rules.find(isKeyword) ?? null;
}

/** By its id, else by its name. */
export function findOwnRule(rules: readonly GroupRule[], group: GroupKey): GroupRule | undefined {
  const index = indexRules(rules);
  for (const key of keysOf(group)) {
    const own = [...(index.get(key) ?? [])].find(rule => isSameGroup(rule, group));
    if (own) return own;
  }
  return undefined;
}

/** Every row and every message asks for its group. */
const indexRules = remember(new WeakMap<readonly GroupRule[], ReadonlyMap<string, ReadonlySet<GroupRule>>>(), rules => {
  const index = new Map<string, Set<GroupRule>>();
  for (const rule of rules) enter(index, rule, rule);
  return index;
});

function enter<T>(index: Map<string, Set<T>>, group: GroupKey, entry: T) {
  for (const key of keysOf(group)) index.set(key, (index.get(key) ?? new Set()).add(entry));
}

const keysOf = ({groupId = '', groupName}: GroupKey) =>
  [groupId.trim(), groupNameWords(groupName)].filter(key => key !== '');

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

/** One after the other. New rules go first; where nothing changes, the list stays the same object. */
function change(rules: GroupRule[], patches: readonly NamedChanges[], {keepsNewer = false} = {}): GroupRule[] {
  const places = rules.map((rule, at): Place => ({at, rule}));
  const added: Place[] = [];
  const index = new Map<string, Set<Place>>();
  for (const place of places) enter(index, place.rule, place);

  let hasChanged = false;
  for (const patch of patches) {
    const group = {groupId: patch.groupId ?? '', groupName: patch.groupName};
    const [old] = keysOf(group)
      .flatMap(key => [...(index.get(key) ?? [])])
      .filter(({rule}) => isSameGroup(rule, group))
      .sort((one, other) => one.at - other.at);
    if (keepsNewer && old?.rule.updatedAtMs && patch.updatedAtMs && old.rule.updatedAtMs > patch.updatedAtMs) continue;
    const rule = changeRule(old?.rule, patch);
    if (!rule) continue; // a blank name
    hasChanged = true;
    const place = old ?? {at: -1 - added.length, rule};
    if (!old) added.push(place);
    place.rule = rule;
    enter(index, rule, place);
  }
  return hasChanged ? [...added.reverse(), ...places].map(({rule}) => rule) : rules;
}

/** To look for each rule in the whole list would take hundreds of groups long. */
interface Place {
  /** In the list. */
  at: number;
  rule: GroupRule;
}

function changeRule(old: GroupRule | undefined, patch: NamedChanges) {
  return readFields({
    ...old,
    ...patch,
    groupId: patch.groupId?.trim() || old?.groupId,
    groupName: patch.groupName.trim() || undefined,
    mode: patch.mode ?? old?.mode ?? 'NORMAL',
    ...underBothNames(givesTemplate(patch) ? patch : old),
    replyMethod: replyMethod(patch.replyMethod) ?? old?.replyMethod,
    replyDelaySec: replyDelaySec(patch.replyDelaySec) ?? old?.replyDelaySec,
    pinned: 'pinned' in patch ? Boolean(patch.pinned) : old?.pinned,
    updatedAtMs: patch.updatedAtMs ?? Date.now(),
  });
}

const givesTemplate = (rule: object) => 'replyTemplate' in rule || 'customReplyTemplate' in rule;

function underBothNames(rule: {replyTemplate?: unknown; customReplyTemplate?: unknown} = {}) {
  const template = rawText()(rule.replyTemplate) ?? rule.customReplyTemplate;
  return {replyTemplate: template, customReplyTemplate: template};
}
