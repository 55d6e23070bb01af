import {formatVndCompact} from '../base/figures';
import {remember} from '../base/remember';
import type {FilterMatch} from '../core/filters/judge-offer';
import {formatRejectReasonVi} from '../core/filters/reject-reasons';
import type {RouteFilter} from '../core/filters/route-filter';
import type {RideSourceMessage} from '../core/ride-source';
import type {TripSegment} from '../core/text/trip-segment';
import {firstClosedGate, type MessageRun, readGroupIds} from './group-gates';
import type {RidePipelineHooks} from './pipeline-hooks';
import {evaluateRide} from './ride-evaluation';

/** What would become of a message that nobody has posted. */
export interface SampleTestResult {
  /** Its offers, in its order. */
  segments: readonly TripSegment[];
  bestMatch: FilterMatch | null;
  /** Whatever the group posts is not heard. */
  isGroupMuted: boolean;
  selectedGroupLabel: string;
  /** In the order of the filters. */
  filterRows: readonly SampleTestFilterRow[];
}

export interface SampleTestFilterRow {
  filter: RouteFilter;
  passed: boolean;
  /** For the driver. */
  detailText: string;
}

export interface SampleGroup {
  id: string;
  name: string;
}

/** Judges a text as the pipeline would if it came from that group now. Without a group none plays a part. */
export function testSampleMessage(hooks: RidePipelineHooks, text: string, group: SampleGroup | null): SampleTestResult {
  const nowMs = Date.now();
  const {id: groupId, name: groupName} = group ?? ANY_GROUP;
  const received: RideSourceMessage = {
    id: 'tester-preview',
    dedupeKey: 'tester-preview|1|test',
    sourceKind: 'clean-android-nls',
    groupId,
    groupName,
    senderId: 'tester-user',
    senderName: 'Khách thử',
    text,
    receivedAtMs: nowMs,
    sentAtMs: nowMs,
  };
  const asked = group ? hooks : withoutGroups(hooks);
  const run: MessageRun = {
    hooks: asked,
    received,
    options: {},
    nowMs,
    ...readGroupIds(asked, received),
    isRepeat: () => false,
    isCurrent: () => true,
  };
  const isGroupMuted = group !== null && firstClosedGate(run) !== undefined;
  const {segments, matches, rejections, keptMatches, floorVnd} = evaluateRide(run);

  const verdicts = new Map<string, FilterMatch>();
  for (const verdict of [...keptMatches, ...matches, ...rejections]) {
    if (!verdicts.has(verdict.filterId)) verdicts.set(verdict.filterId, verdict);
  }
  const kept = new Set(keptMatches);
  const describe = (verdict: FilterMatch | undefined): Omit<SampleTestFilterRow, 'filter'> => {
    if (isGroupMuted) return {passed: false, detailText: 'Nhóm này đang tắt theo dõi.'};
    if (!verdict) return {passed: false, detailText: 'Không có chặng phù hợp.'};
    if (!verdict.matched) return {passed: false, detailText: formatRejectReasonVi(verdict.rejectReason)};
    if (kept.has(verdict)) return {passed: true, detailText: verdict.reasons.join(' · ')};
    return {passed: false, detailText: `Giá cuốc thấp hơn mức sàn của nhóm (${formatVndCompact(floorVnd)}).`};
  };
  return {
    segments,
    bestMatch: (!isGroupMuted && keptMatches[0]) || null,
    isGroupMuted,
    selectedGroupLabel: groupName,
    filterRows: hooks.getFilters().map(filter => ({filter, ...describe(verdicts.get(filter.id))})),
  };
}

const ANY_GROUP: SampleGroup = {id: 'tester-group', name: 'Tất cả nhóm'};

function withoutGroups({
  getGroupRule,
  getGroupRules,
  getGroupMinPriceVnd,
  getPreferredGroupNames,
  resolveGroupAliases,
  ...hooks
}: RidePipelineHooks): RidePipelineHooks {
  return {...hooks, getFilters: () => openToAll(hooks.getFilters())};
}

/** The same copies for each letter that the driver types: they are compiled once. */
const openToAll = remember(new WeakMap<readonly RouteFilter[], readonly RouteFilter[]>(), filters =>
  filters.map(filter => openToEveryGroup(filter)),
);

const openToEveryGroup = remember(
  new WeakMap<RouteFilter, RouteFilter>(),
  ({enabledGroupIds, ...filter}): RouteFilter => filter,
);
