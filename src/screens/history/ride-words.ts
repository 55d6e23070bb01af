import {formatDayMonth, formatTimeOfDay, isDaysAgo} from '../../base/day-texts';
import {formatAmount} from '../../base/figures';
import {positive} from '../../base/guards';
import {isRecalled, type RideRecord} from '../../store/ride-record';
import type {Tone} from '../../ui/theme';
import type {HistoryPeriod} from './list-rides';

/** For a sum, which may be nothing or less: "600k", "-1,5tr", "0đ". */
export function formatVndShortVi(vnd: number): string {
  if (!Number.isFinite(vnd) || vnd === 0) return '0đ';
  return (vnd < 0 ? '-' : '') + formatAmount(Math.abs(vnd));
}

/** "08:05" for a time of today, else "03/01 21:40". */
export function formatRecordTimestamp(ms: number): string {
  if (!positive(ms)) return '--:--';
  const at = new Date(ms);
  return isDaysAgo(at, 0, Date.now()) ? formatTimeOfDay(at) : `${formatDayMonth(at)} ${formatTimeOfDay(at)}`;
}

/** What became of the ride: the first that holds. An offer that nobody has settled waits until it is too old. */
export function resolveRecordStatusBadge(record: RideRecord, isOver: boolean): {label: string; tone: Tone} {
  const [, label, tone] = BADGES.find(([holds]) => holds(record)) ?? (isOver ? EXPIRED : WAITING);
  return {label, tone};
}

type Badge = [holds: (record: RideRecord) => boolean | undefined, label: string, tone: Tone];

const WAITING: Badge = [() => true, 'Đang chờ', 'quiet'];
const EXPIRED: Badge = [({status}) => status === 'EXPIRED', 'Hết hạn', 'quiet'];

const BADGES: Badge[] = [
  [isRecalled, 'Đã thu hồi', 'bad'],
  [({cancelled}) => cancelled, 'Đã huỷ', 'bad'],
  [({status}) => status === 'COMPLETED', 'Hoàn thành', 'good'],
  [({status}) => status === 'ACCEPTED', 'Đã nhận', 'accent'],
  [({confirmedTaken}) => confirmedTaken, 'Đã chốt', 'quiet'],
  [({status}) => status === 'DISMISSED', 'Đã bỏ qua', 'quiet'],
  EXPIRED,
];

export const getPeriodTitleVi = (period: HistoryPeriod): string => PERIOD_TITLES[period];

const PERIOD_TITLES = {
  today: 'Hôm nay',
  '7d': '7 ngày gần nhất',
  '30d': '30 ngày gần nhất',
  all: 'Toàn bộ lịch sử',
};

/** Where a ride is named in a line. */
export const shortenText = (text: string, end = '') => {
  const words = text.replace(/\s+/g, ' ');
  return words.length > MAX_NAME ? words.slice(0, MAX_NAME) + end : words;
};

const MAX_NAME = 48;

export function nameRide({originName = '', destName = '', text, groupName}: RideRecord): string {
  const [origin, dest] = [originName.trim(), destName.trim()];
  return origin && dest ? `${origin} → ${dest}` : shortenText(text.trim(), '…') || groupName.trim() || 'cuốc này';
}
