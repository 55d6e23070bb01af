import {positive} from '../base/guards';
import {normalizeGroupName} from '../core/filters/offer-fingerprint';
import type {RideSourceMessage} from '../core/ride-source';
import {areTwoGroups, isNumericGroupId} from '../core/same-group';
import {isGroupListed, isGroupNamedIn, keptByGroup} from '../store/group-lists';
import {findMatchingGroupRule, type GroupRule} from '../store/group-rules';
import {SAMPLE_GROUP_ID} from '../store/ride-record';
import type {AuditOutcome, HandleMessageOptions, RidePipelineHooks} from './pipeline-hooks';

/** One message on its way through the pipeline. */
export interface MessageRun {
  readonly hooks: RidePipelineHooks;
  readonly received: RideSourceMessage;
  readonly options: HandleMessageOptions;
  /** The moment to judge at. */
  readonly nowMs: number;
  /** All ids of the group; its rides are judged by the second field. */
  readonly groupIds: readonly string[];
  readonly groupId: string;
}

interface Gate {
  outcome: AuditOutcome;
  /** For the driver. */
  summaryVi: string;
  closes(run: MessageRun): boolean;
}

/** Nothing when the driver wants the rides of this group, as of now. */
export const firstClosedGate = (run: MessageRun): Gate | undefined => GATES.find(gate => gate.closes(run));

const GATES: readonly Gate[] = [
  {
    outcome: 'UNWATCHED_GROUP',
    summaryVi: 'Nhóm chưa được tích chọn theo dõi.',
    closes({hooks, received, groupIds}) {
      const isAlwaysWatched =
        received.sourceKind === 'internal-dispatch' || received.groupId.trim() === SAMPLE_GROUP_ID;
      const watched = isAlwaysWatched ? undefined : hooks.getWatchedGroupIds?.();
      return watched !== undefined && !isGroupListed(watched, [received.groupName, ...groupIds]);
    },
  },
  {
    outcome: 'BLOCKED_GROUP',
    summaryVi: 'Nhóm đang nằm trong danh sách chặn.',
    closes: ({hooks, received}) => isGroupNamedIn(hooks.getBlockedGroupNames?.(), received),
  },
  {
    outcome: 'MUTED_GROUP',
    summaryVi: 'Nhóm đang ở chế độ tắt thông báo.',
    closes: ({hooks, received}) => findGroupRule(hooks, received)?.mode === 'MUTED',
  },
];

/** How the driver treats a group, as of now. */
export function findGroupRule(
  hooks: RidePipelineHooks,
  group: Pick<RideSourceMessage, 'groupId' | 'groupName'>,
): GroupRule | null {
  const rules = hooks.getGroupRules?.();
  return hooks.getGroupRule?.(group.groupName, group.groupId) ?? (rules ? findRuleIn(rules, group) : null);
}

const findRuleIn = keptByGroup((rules: readonly GroupRule[], {groupName, groupId}) =>
  findMatchingGroupRule(rules, groupName, groupId),
);

/** Begins the way of a message. */
export function openRun(
  hooks: RidePipelineHooks,
  received: RideSourceMessage,
  options: HandleMessageOptions = {},
): MessageRun {
  const ids = collectGroupIdAliases(received, hooks.getGroupRules?.(), hooks.resolveGroupAliases?.(received));
  const groupIds = ids.filter(id => !areTwoGroups(id, received.groupId.trim())); // Most are found by name, which another group may share.
  const nowMs = options.nowMs ?? positive(received.receivedAtMs) ?? Date.now();
  return {hooks, received, options, nowMs, groupIds, groupId: chooseGroupId(received.groupId, groupIds)};
}

/** The messenger's own id of the group where it is known. */
function chooseGroupId(id: string, groupIds: readonly string[]): string {
  if (isNumericGroupId(id) || groupIds.length < 2) return id;
  const others = groupIds.filter(other => other !== id);
  return others.find(isNumericGroupId) ?? others[0] ?? id;
}

/** The message's own id comes first. */
export const collectGroupIdAliases = (
  message: Pick<RideSourceMessage, 'groupId' | 'groupName'>,
  rules: readonly GroupRule[] | undefined,
  otherIds: readonly string[] = [],
): string[] => {
  const ids = [message.groupId, ...otherIds, ...(rules ? findIdsByName(rules, message) : [])].map(id => id.trim());
  return [...new Set(ids)].filter(id => id !== '');
};

const findIdsByName = keptByGroup((rules: readonly GroupRule[], {groupName}) => {
  const name = normalizeGroupName(groupName);
  const namesakes = name ? rules.filter(rule => normalizeGroupName(rule.groupName) === name) : [];
  return namesakes.flatMap(({groupId}) => groupId ?? []);
});
