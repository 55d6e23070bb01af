import {rounded} from '../../base/guards';
import type {RouteFilter} from '../../core/filters/route-filter';
import type {Base} from '../base';

/** How many rides a filter may still accept by itself. Those that are just being accepted count. */
export function createQuota({saved, outside: {toast}}: Base) {
  /** By filter id. */
  const autoAcceptReservations = new Map<string, number>();
  /** The filters that have taken their last ride, as that left them. What the driver changes himself stays. */
  const spent = new Map<string, RouteFilter>();
  const findFilter = (filterId: string) => saved.getState().filters.find(({id}) => id === filterId);

  /** After a wait the caller's own place must not count against him. */
  function canAutoAcceptFilter(filterId: string, excludeOwnReservation = false): boolean {
    const limit = readLimit(findFilter(filterId));
    const accepted = saved.getState().autoAcceptAcceptedCounts[filterId] ?? 0;
    const running = (autoAcceptReservations.get(filterId) ?? 0) - (excludeOwnReservation ? 1 : 0);
    return limit === undefined || accepted + Math.max(0, running) < limit;
  }

  /** A place of the quota is free again. */
  const giveBackAutoAccept = (filterId: string) =>
    saved.change(before => {
      const counts = before.autoAcceptAcceptedCounts;
      const accepted = counts[filterId];
      if (accepted === undefined) return before;
      const others = withoutCount(counts, filterId);
      return {
        ...before,
        autoAcceptAcceptedCounts: accepted > 1 ? {...others, [filterId]: accepted - 1} : others,
      };
    });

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
      const off = {...filter, autoAccept: false};
      spent.set(filterId, off);
      saved.change(before => ({
        ...before,
        filters: before.filters.map(one => (one === filter ? off : one)),
        autoAcceptAcceptedCounts: withoutCount(before.autoAcceptAcceptedCounts, filterId),
      }));
      toast(`Bộ lọc "${filter.name}" đã tự nhận đủ ${limit} cuốc — đã tự tắt tự nhận để tránh trùng lịch.`);
    },
    /** The driver has taken an automatic acceptance back. */
    giveBackAutoAccept,
    /** Its poster has taken the ride from him: the filter looks for another. True: it had stopped, and begins again. */
    replaceAutoAccept(filterId: string): boolean {
      const {filters, uiSettings} = saved.getState();
      const filter = filters.find(one => one === spent.get(filterId));
      const isByHand = uiSettings.quickAutoAcceptSnapshot !== null;
      if (!filter || isByHand) {
        giveBackAutoAccept(filterId);
        return false;
      }
      const accepted = (readLimit(filter) ?? 1) - 1;
      saved.change(before => ({
        ...before,
        filters: before.filters.map(one => (one === filter ? {...one, autoAccept: true} : one)),
        autoAcceptAcceptedCounts: {...before.autoAcceptAcceptedCounts, ...(accepted > 0 && {[filterId]: accepted})},
      }));
      return true;
    },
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
