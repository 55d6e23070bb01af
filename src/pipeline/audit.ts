/*
 * Turns an evaluated run into what the audit tells: a verdict for each filter judged, or one
 * outcome with a Vietnamese summary when nothing is shown. Verdicts are first reduced to one per
 * filter, then worded. The summary reads the run itself and stops at the first cause that holds.
 */
import type {FilterMatch} from '../core/filters/judge-offer';
import {formatRejectReasonVi} from '../core/filters/reject-reasons';
import type {AuditEntry, FilterVerdict} from './pipeline-hooks';
import type {EvaluatedRun} from './ride-evaluation';

/** The best that each filter says of a message, by its id. A ride that the road refuses has still passed its filter. */
export function findVerdicts({keptMatches, matches, rejections}: EvaluatedRun): ReadonlyMap<string, FilterMatch> {
  const verdicts = new Map<string, FilterMatch>();
  for (const judged of [keptMatches, matches, rejections])
    for (const verdict of judged) if (!verdicts.has(verdict.filterId)) verdicts.set(verdict.filterId, verdict);
  return verdicts;
}

export const buildFilterVerdicts = (run: EvaluatedRun): FilterVerdict[] =>
  [...findVerdicts(run).values()].map(verdict => {
    const {filterId, filterName, matched, rejectReason} = verdict;
    // Compares by identity, so findVerdicts must hand on the run's own objects: a copy of a kept
    // match would be reported as too cheap.
    const passed = run.keptMatches.includes(verdict);
    const isTooCheap = matched && !passed;
    const reasonVi = isTooCheap
      ? `Giá thấp hơn giá sàn của nhóm (${inThousands(run.floorVnd)} nghìn)`
      : formatRejectReasonVi(rejectReason);
    return {filterId, filterName, passed, reasonVi};
  });

/** Why nothing of a message is shown: the first reason counts. */
export function explainNoMatch(
  {matches, segments, rejections, filters, floorVnd}: EvaluatedRun,
  roadReasonVi?: string,
): Pick<AuditEntry, 'outcome' | 'summaryVi'> {
  // Must come before the price check, as a ride that the road refuses may still be in matches.
  if (roadReasonVi) return {outcome: 'CORRIDOR_SKIPPED', summaryVi: roadReasonVi};
  if (matches.length > 0) {
    const summaryVi = `Giá cuốc thấp hơn mức sàn của nhóm (${inThousands(floorVnd)} nghìn).`;
    return {outcome: 'FLOOR_PRICE', summaryVi};
  }
  // Without the length check, every would call a message with no segments noise.
  if (segments.length > 0 && segments.every(({isNoiseOrTaken}) => isNoiseOrTaken))
    return {outcome: 'NOISE', summaryVi: 'Tin trò chuyện hoặc cuốc đã có người nhận.'};
  if (filters.length === 0) return {outcome: 'REJECTED', summaryVi: 'Chưa có tuyến canh me nào đang bật.'};
  const [first] = rejections;
  // A single rejection for another reason leads on to REJECTED, worded by the first one.
  if (first && rejections.every(({rejectReason}) => rejectReason === 'BLOCKED_SENDER'))
    return {outcome: 'BLOCKED_SENDER', summaryVi: 'Người gửi đang nằm trong danh sách chặn.'};
  const reasonVi = first ? formatRejectReasonVi(first.rejectReason) : 'Không khớp tuyến canh me nào';
  return {outcome: 'REJECTED', summaryVi: `Không khớp tuyến nào: ${reasonVi}.`};
}

/**
 * Rounds to the nearest thousand: 249,600 gives 250.
 */
const inThousands = (priceVnd: number) => Math.round(priceVnd / 1000);
