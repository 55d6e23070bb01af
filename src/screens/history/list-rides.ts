import {finite} from '../../base/guards';
import {remember} from '../../base/remember';
import {stripVietnameseDiacritics} from '../../core/text/ride-text';
import {computePeriodCutoffMs} from '../../store/ride-income';
import type {RideRecord} from '../../store/ride-record';

export type HistoryPeriod = 'today' | '7d' | '30d' | 'all';
export type HistoryStatusFilter = 'ALL' | 'ACCEPTED' | 'COMPLETED';

/** Which rides the driver looks at. */
export interface HistoryFilters {
  historyPeriod: HistoryPeriod;
  statusFilter: HistoryStatusFilter;
  searchQuery: string;
}

export const NO_FILTERS: HistoryFilters = {historyPeriod: 'all', statusFilter: 'ALL', searchQuery: ''};

export const HISTORY_PERIOD_OPTIONS = [
  {key: 'today', label: 'Hôm nay'},
  {key: '7d', label: '7 ngày'},
  {key: '30d', label: '30 ngày'},
  {key: 'all', label: 'Tất cả'},
] as const satisfies readonly {key: HistoryPeriod; label: string}[];

export const HISTORY_STATUS_FILTER_OPTIONS = [
  {key: 'ALL', label: 'Tất cả'},
  {key: 'ACCEPTED', label: 'Đã nhận'},
  {key: 'COMPLETED', label: 'Hoàn thành'},
] as const satisfies readonly {key: HistoryStatusFilter; label: string}[];

/** The newest first. A period counts back from when the book was opened. */
export function listRides(
  history: readonly RideRecord[],
  {historyPeriod, statusFilter, searchQuery}: HistoryFilters,
  openedAtMs: number,
): RideRecord[] {
  const cutoffMs = computePeriodCutoffMs(historyPeriod, openedAtMs);
  const wanted = stripVietnameseDiacritics(searchQuery.trim());
  /** "+84 912 345 678": a ride has its numbers as "0912345678", each behind a blank. */
  const phone = /^(?:0|\+84)[\d\s.-]+$/.test(wanted) ? ` ${wanted.replace('+84', '0').replace(/\D/g, '')}` : wanted;
  return history
    .filter(
      ride =>
        (finite(ride.receivedAtMs) ?? Number.NaN) >= cutoffMs &&
        (statusFilter === 'ALL' || ride.status === statusFilter) &&
        (wanted === '' || [wanted, phone].some(typed => wordsOf(ride).text.includes(typed))),
    )
    .sort((a, b) => b.receivedAtMs - a.receivedAtMs);
}

/** The period is no filter: one is always chosen. */
export const isFiltered = ({statusFilter, searchQuery}: HistoryFilters) =>
  statusFilter !== 'ALL' || searchQuery.trim() !== '';

/** All that a ride can be found by. Each letter that is typed asks for it of every ride. */
const wordsOf = remember(new WeakMap<RideRecord, {text: string}>(), ride => {
  const {text, groupName, filterName, originName, destName, senderName, note, customerPhone, phoneNumbers = []} = ride;
  const words = [text, groupName, filterName, originName, destName, senderName, note, customerPhone, ...phoneNumbers];
  return {text: stripVietnameseDiacritics(words.join(' '))};
});
