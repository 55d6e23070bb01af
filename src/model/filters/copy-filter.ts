/*
 * Makes the filter for the opposite direction out of an existing one, and looks for one that
 * watches that direction already. Both tasks first ask hasWayBack, so the ends are turned round
 * just where a way back can be found; elsewhere the copy keeps its direction. Ends are compared by
 * the names they show, clusters included. The filter passed in is not changed.
 */
import {withoutUndefined} from '../../base/without-undefined';
import {swapRouteFilterDirection} from '../../core/filters/route-builder';
import type {RouteFilter} from '../../core/filters/route-filter';
import type {LocationCluster} from '../../core/places/clusters';
import {listEndNames, listEnds, nameByEnds} from './filter-names';
import {areTermListsEqual} from './terms';
import {filledList} from './write-filter';

/** The filter for the way back, or the same once more. A copy never takes rides by itself. */
export function copyFilter(filter: RouteFilter, id: string, clusters: readonly LocationCluster[]): RouteFilter {
  const isWayBack = hasWayBack(filter, clusters);
  const sides = isWayBack ? swapRouteFilterDirection(filter) : filter;
  // The fixed fields come after the spread and so win over those of the source. An empty list is
  // dropped, because evaluation would take it for a condition.
  const copy = {
    ...withoutUndefined({
      ...sides,
      originTerms: filledList(sides.originTerms),
      destTerms: filledList(sides.destTerms),
      originClusterIds: filledList(sides.originClusterIds),
      destClusterIds: filledList(sides.destClusterIds),
      enabledGroupIds: filledList(sides.enabledGroupIds),
      rejectKeywords: filledList(sides.rejectKeywords),
      timeWindows: filledList(sides.timeWindows),
    }),
    id,
    allowWaypoints: true,
    antiReverseEnabled: true,
    autoAccept: false,
    autoAcceptMaxCount: null,
  };
  const name = nameByEnds(copy, clusters);
  // A plain copy of "Đi làm" becomes "Đi làm (bản sao)"; a blank name is replaced by the one made
  // from the ends.
  return {...copy, name: isWayBack ? name : `${filter.name.trim() || name} (bản sao)`};
}

/** The filter that watches the way back already. */
export function findWayBack(
  filter: RouteFilter,
  filters: readonly RouteFilter[],
  clusters: readonly LocationCluster[],
): RouteFilter | undefined {
  if (!hasWayBack(filter, clusters)) return undefined;
  const there = listEndNames(filter, clusters);
  return filters.find(other => {
    const {origin, dest} = listEndNames(other, clusters);
    // Compared crosswise, and in order: "A, B" does not match "B, A".
    return other.mode === 'visual' && areTermListsEqual(origin, there.dest) && areTermListsEqual(dest, there.origin);
  });
}

/** A route that is the same in both directions has none. */
export function hasWayBack(filter: RouteFilter, clusters: readonly LocationCluster[]): boolean {
  const {mode, originIds, destIds, originClusterIds = [], destClusterIds = []} = filter;
  const names = listEndNames(filter, clusters);
  const ends = listEnds(filter);
  const isSymmetric =
    areTermListsEqual(ends.origin, ends.dest) &&
    areTermListsEqual(originClusterIds, destClusterIds) &&
    areTermListsEqual(originIds, destIds);
  // One named end is enough: a filter from Hà Nội to anywhere has one from anywhere to Hà Nội as
  // its way back.
  return mode === 'visual' && names.origin.length + names.dest.length > 0 && !isSymmetric;
}
