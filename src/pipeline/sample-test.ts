/*
 * Runs a typed text through the gates and the evaluation of the pipeline and turns the outcome
 * into one row per filter. The text is wrapped in a made-up message, openRun joins it with hooks
 * and filters, and evaluateRide gives the matches that are kept. A muted group is evaluated all
 * the same, so its segments still show.
 */
import {formatVndCompact} from '../base/figures';
import {remember} from '../base/remember';
import type {FilterMatch} from '../core/filters/judge-offer';
import {formatRejectReasonVi} from '../core/filters/reject-reasons';
import type {RouteFilter} from '../core/filters/route-filter';
import type {RideSourceMessage} from '../core/ride-source';
import type {SampleGroup, SampleTestFilterRow, SampleTestResult} from '../ride/sample-report';
import {findVerdicts} from './audit';
import {firstClosedGate, openRun} from './group-gates';
import type {RidePipelineHooks} from './pipeline-hooks';
import {evaluateRide} from './ride-evaluation';

/** Judges a text as the pipeline would if it came from that group now. Without a group none plays a part. */
export function testSampleMessage(hooks: RidePipelineHooks, text: string, group: SampleGroup | null): SampleTestResult {
  const nowMs = Date.now();
  const received: RideSourceMessage = {
    id: 'tester-preview',
    dedupeKey: 'tester-preview|1|test',
    sourceKind: 'clean-android-nls',
    groupId: group?.id ?? 'tester-group',
    groupName: group?.name ?? '',
    senderId: 'tester-user',
    senderName: 'Khách thử',
    text,
    receivedAtMs: nowMs,
    sentAtMs: nowMs,
  };
  // Read once, so that the run and the rows speak of the same filters. The opened copies keep
  // their ids, by which the rows find their verdicts.
  const filters = hooks.getFilters();
  const run = openRun(hooks, received, {filters: group ? filters : filters.map(openToEveryGroup)});
  // Without a group no gate is asked, since the made-up id would fail a list of watched groups.
  const isGroupMuted = group !== null && firstClosedGate(run) !== undefined;
  const evaluated = evaluateRide(run);
  const {segments, keptMatches, floorVnd} = evaluated;

  // The order counts: a muted group outweighs any verdict, and what matched but was not kept fell
  // below the floor, say 300_000.
  const describe = (verdict: FilterMatch | undefined): Omit<SampleTestFilterRow, 'filter'> => {
    if (isGroupMuted) return {passed: false, detailText: 'Nhóm này đang tắt theo dõi.'};
    if (!verdict) return {passed: false, detailText: 'Không có chặng phù hợp.'};
    if (!verdict.matched) return {passed: false, detailText: formatRejectReasonVi(verdict.rejectReason)};
    if (keptMatches.includes(verdict)) return {passed: true, detailText: verdict.reasons.join(' · ')};
    return {passed: false, detailText: `Giá cuốc thấp hơn mức sàn của nhóm (${formatVndCompact(floorVnd)}).`};
  };
  const verdicts = findVerdicts(evaluated);
  return {
    segments,
    bestMatch: (!isGroupMuted && keptMatches[0]) || null,
    isGroupMuted,
    selectedGroupLabel: group?.name ?? 'Tất cả nhóm',
    filterRows: filters.map(filter => ({filter, ...describe(verdicts.get(filter.id))})),
  };
}

/** The same copy for each letter that the driver types: it is compiled once. */
const openToEveryGroup = remember(
  new WeakMap<RouteFilter, RouteFilter>(),
  ({enabledGroupIds, ...filter}): RouteFilter => filter,
);
