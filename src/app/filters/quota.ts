import {rounded} from '../../base/guards';
import type {RouteFilter} from '../../core/filters/route-filter';
import type {Base} from '../base';

/** How many rides a filter may still accept by itself. Those that are just being accepted count. */
export function createQuota({saved, outside: {toast}}: Base) {
  /** By filter id. */
  const autoAcceptReservations = new Map<string, number>();
  const findFilter = (filterId: string) => saved.getState().filters.find(({id}) => id === filterId);

  /** After a wait the caller's own place must not count against him. */
  function canAutoAcceptFilter(filterId: string, excludeOwnReservation = false): boolean {
    const limit = readLimit(findFilter(filterId));
    const accepted = saved.getState().autoAcceptAcceptedCounts[filterId] ?? 0;
    const running = (autoAcceptReservations.get(filterId) ?? 0) - (excludeOwnReservation ? 1 : 0);
    return limit === undefined || accepted + Math.max(0, running) < limit;
  }

  return {
    canAutoAcceptFilter,
    /** Whoever gets a place gives it back when his attempt has ended, however it ended. */
    tryReserveAutoAcceptSlot(filterId: string): boolean {
      const isFree = canAutoAcceptFilter(filterId);
      if (isFree) autoAcceptReservations.set(filterId, (autoAcceptReservations.get(filterId) ?? 0) + 1);
      return isFree;
    },
    releaseAutoAcceptSlot(filterId: string) {
      const left = (autoAcceptReservations.get(filterId) ?? 0) - 1;
      if (left > 0) autoAcceptReservations.set(filterId, left);
      else autoAcceptReservations.delete(filterId);
    },

    /** The last ride of its quota switches the filter's automatic acceptance off. */
    recordAutoAcceptSuccess(filterId: string) {
      const filter = findFilter(filterId);
      const limit = readLimit(filter);
      if (!filter || limit === undefined) return;
      const accepted = (saved.getState().autoAcceptAcceptedCounts[filterId] ?? 0) + 1;
      if (accepted < limit) {
        saved.change(before => ({
          ...before,
          autoAcceptAcceptedCounts: {...before.autoAcceptAcceptedCounts, [filterId]: accepted},
        }));
        return;
      }
      saved.change(before => ({
        ...before,
        filters: before.filters.map(one => (one === filter ? {...one, autoAccept: false} : one)),
        autoAcceptAcceptedCounts: withoutCount(before.autoAcceptAcceptedCounts, filterId),
      }));
      toast(`Bộ lọc "${filter.name}" đã tự nhận đủ ${limit} cuốc — đã tự tắt tự nhận để tránh trùng lịch.`);
    },
    /** A place of the quota is free again: the driver, or its poster, has taken the ride back. */
    giveBackAutoAccept: (filterId: string) =>
      saved.change(before => {
        const counts = before.autoAcceptAcceptedCounts;
        const accepted = counts[filterId];
        if (accepted === undefined) return before; // A filter that has stopped waits for the driver.
        const others = withoutCount(counts, filterId);
        return {
          ...before,
          autoAcceptAcceptedCounts: accepted > 1 ? {...others, [filterId]: accepted - 1} : others,
        };
      }),
  };
}

/** Undefined: as many as there come. */
function readLimit(filter: RouteFilter | undefined): number | undefined {
  const limit = rounded(filter?.autoAcceptMaxCount) ?? 0;
  return limit > 0 ? limit : undefined;
}

export function withoutCount(counts: Record<string, number>, filterId: string): Record<string, number> {
  const {[filterId]: _, ...others} = counts;
  return others;
}
