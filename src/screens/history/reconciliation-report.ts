/*
 * Writes the listed rides as plain text for sharing: the filters in use, the totals, then one
 * numbered line per ride. The totals come ready-made in `listedStats` while the lines are made
 * from `listedRecords`, so the caller must take both from the same list.
 */
import {formatVndCompact, formatVndFullVi} from '../../base/figures';
import {positive} from '../../base/guards';
import {isCounted, type RideStats} from '../../store/ride-income';
import type {RideRecord} from '../../store/ride-record';
import type {HistoryPeriod, HistoryStatusFilter} from './list-rides';
import {formatRecordTimestamp, getPeriodTitleVi, shortenText} from './ride-words';

/**
 * The first twenty are kept and called the latest, so the records must come newest first.
 */
const MAX_DETAILED = 20;

/** What the driver sends to those with whom he settles. */
export function buildReconciliationReport(
  historyPeriod: HistoryPeriod,
  statusFilter: HistoryStatusFilter,
  searchQuery: string,
  listedRecords: readonly RideRecord[],
  listedStats: RideStats,
): {title: string; message: string} {
  const period = getPeriodTitleVi(historyPeriod);
  const search = searchQuery.trim();
  // What is not filtered by is an empty text here and drops out when the heading is joined,
  // leaving no stray dot.
  const filters = [STATUS_WORDS[statusFilter], search && `Lọc: "${search}"`];
  const {acceptedCount, completedCount, grossVnd, commissionVnd, netVnd} = listedStats;
  const lines = [
    `ĐỐI SOÁT PELMOR (${[period, ...filters].filter(Boolean).join(' · ')})`,
    `• Số cuốc đã nhận: ${acceptedCount} (Hoàn thành: ${completedCount})`,
    `• Tổng thu: ${formatVndFullVi(grossVnd)}`,
    `• Tổng phế: ${formatVndFullVi(commissionVnd)}`,
    `• Thực nhận: ${formatVndFullVi(netVnd)}`,
    ...listDetails(listedRecords.filter(isCounted)),
  ];
  return {title: `Đối soát Pelmor - ${period}`, message: lines.join('\n')};
}

const STATUS_WORDS = {ALL: '', ACCEPTED: 'Đã nhận', COMPLETED: 'Hoàn thành'};

function listDetails(rides: readonly RideRecord[]): string[] {
  // Without counted rides the heading goes too, and the report ends with the net amount.
  if (rides.length === 0) return [];
  // With 23 rides this is 3: the heading says 20/23 and a last line names the 3 others. With 20 it
  // is 0, and both are left out.
  const rest = rides.length - MAX_DETAILED;
  return [
    '',
    rest > 0 ? `Chi tiết (${MAX_DETAILED}/${rides.length} cuốc gần nhất):` : 'Chi tiết cuốc:',
    ...rides.slice(0, MAX_DETAILED).map((ride, index) => `${index + 1}. ${describe(ride)}`),
    ...(rest > 0 ? [`... và ${rest} cuốc khác.`] : []),
  ];
}

function describe({receivedAtMs, originName, destName, text, priceVnd, commissionVnd, note}: RideRecord): string {
  // One place name alone makes no route; the shortened message stands in for it.
  const route = originName && destName ? `${originName} → ${destName}` : shortenText(text);
  const price = positive(priceVnd) ? formatVndCompact(priceVnd) : 'Chưa rõ giá';
  // A missing commission is passed over in silence, whereas a missing price is spelled out.
  const commission = positive(commissionVnd) ? ` (phế ${formatVndCompact(commissionVnd)})` : '';
  return `[${formatRecordTimestamp(receivedAtMs)}] ${route} — ${price}${commission}${note ? ` · ${note}` : ''}`;
}
