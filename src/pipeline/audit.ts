import type {FilterMatch} from '../core/filters/judge-offer';
import {formatRejectReasonVi} from '../core/filters/reject-reasons';
import type {AuditEntry, AuditOutcome, FilterVerdict} from './pipeline-hooks';
import type {EvaluatedRun} from './ride-evaluation';

/** What each filter says of a message. A ride that the road refuses has still passed its filter. */
export function buildFilterVerdicts({keptMatches, matches, rejections, floorVnd}: EvaluatedRun): FilterVerdict[] {
  const verdicts = new Map<string, FilterVerdict>();
  const add = (judged: readonly FilterMatch[], passed: boolean, explain: (match: FilterMatch) => string) => {
    for (const match of judged) {
      const {filterId, filterName} = match;
      if (!verdicts.has(filterId)) verdicts.set(filterId, {filterId, filterName, passed, reasonVi: explain(match)});
    }
  };
  add(keptMatches, true, tellReason);
  add(matches, false, () => `Giá thấp hơn giá sàn của nhóm (${inThousands(floorVnd)} nghìn)`);
  add(rejections, false, tellReason);
  return [...verdicts.values()];
}

const tellReason = ({rejectReason}: FilterMatch) => formatRejectReasonVi(rejectReason);

/** Why nothing of a message is shown. */
export function explainNoMatch(run: EvaluatedRun, roadReasonVi?: string): Pick<AuditEntry, 'outcome' | 'summaryVi'> {
  for (const [outcome, explain] of EXPLANATIONS) {
    const summaryVi = explain(run, roadReasonVi);
    if (summaryVi) return {outcome, summaryVi};
  }
  const [first] = run.rejections;
  const reasonVi = first ? tellReason(first) : 'Không khớp tuyến canh me nào';
  return {outcome: 'REJECTED', summaryVi: `Không khớp tuyến nào: ${reasonVi}.`};
}

/** The first that has something to say. */
const EXPLANATIONS: readonly [
  AuditOutcome,
  (run: EvaluatedRun, roadReasonVi: string | undefined) => string | false | undefined,
][] = [
  ['CORRIDOR_SKIPPED', (_, roadReasonVi) => roadReasonVi],
  [
    'FLOOR_PRICE',
    ({matches, floorVnd}) =>
      matches.length > 0 && `Giá cuốc thấp hơn mức sàn của nhóm (${inThousands(floorVnd)} nghìn).`,
  ],
  [
    'NOISE',
    ({segments}) =>
      segments.length > 0 &&
      segments.every(({isNoiseOrTaken}) => isNoiseOrTaken) &&
      'Tin trò chuyện hoặc cuốc đã có người nhận.',
  ],
  [
    'BLOCKED_SENDER',
    ({rejections}) =>
      rejections.length > 0 &&
      rejections.every(({rejectReason}) => rejectReason === 'BLOCKED_SENDER') &&
      'Người gửi đang nằm trong danh sách chặn.',
  ],
  ['REJECTED', ({filters}) => filters.length === 0 && 'Chưa có tuyến canh me nào đang bật.'],
];

const inThousands = (priceVnd: number) => Math.round(priceVnd / 1000);
