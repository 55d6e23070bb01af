/*
 * Holds the logic behind the screen where a driver builds route filters. The tap functions take a
 * `RouteBuilderState` and return the next one without changing the old: opening clears the
 * selection, the origin is chosen first, and the destination then saves the filter. Other
 * functions turn a saved filter round, take a deleted cluster out of it, or search the dictionary
 * for places. After a ride, `buildReverseReturnSuggestion` compares the saved filters with the way
 * back and proposes to switch one on or to create one.
 */
import {minuteOfDay, wrapMinute} from '../../base/minute-of-day';
import {withoutUndefined} from '../../base/without-undefined';
import type {LocationCluster} from '../places/clusters';
import {getDefaultLocationDictionary, type LocationEntry} from '../places/location-dictionary';
import {stripVietnameseDiacritics} from '../text/ride-text';
import {buildVisualRouteFilter} from './build-visual-route-filter';
import {type FilterEnd, readFilterEndpoints} from './filter-endpoints';
import type {RouteFilter, TimeWindow} from './route-filter';

export interface RouteBuilderState {
  screen: 'FILTERS_LIST' | 'VISUAL_ROUTE_BUILDER';
  selectedOriginId: string | null;
  selectedDestId: string | null;
  /** The newest first. */
  savedFilters: RouteFilter[];
}

export const createInitialRouteBuilderState = (savedFilters: RouteFilter[] = []): RouteBuilderState => ({
  screen: 'FILTERS_LIST',
  ...NOTHING_SELECTED,
  savedFilters,
});

export const tapOpenRouteBuilder = (state: RouteBuilderState): RouteBuilderState => ({
  ...state,
  screen: 'VISUAL_ROUTE_BUILDER',
  ...NOTHING_SELECTED,
});

export const tapCancelRouteBuilder = (state: RouteBuilderState): RouteBuilderState => ({
  ...state,
  screen: 'FILTERS_LIST',
  ...NOTHING_SELECTED,
});

/**
 * Spread after `...state` when the builder opens or closes, so that it overrides what was
 * selected. In front of it the old selection would survive.
 */
const NOTHING_SELECTED = {selectedOriginId: null, selectedDestId: null};

export const tapSelectOriginChip = (state: RouteBuilderState, originId: string): RouteBuilderState => ({
  ...state,
  selectedOriginId: originId,
});

/** The second tap saves the filter; without the first there is none to save. */
export function tapSelectDestChipAndSave(state: RouteBuilderState, destId: string): RouteBuilderState {
  const {selectedOriginId: originId, savedFilters} = state;
  if (!originId) return state;
  // The time keeps ids apart where the count can't: after a filter is deleted, the next one gets a
  // number that was used before.
  const id = `route_${originId}_${destId}_${Date.now()}_${savedFilters.length + 1}`;
  return {
    ...state,
    screen: 'FILTERS_LIST',
    selectedDestId: destId,
    savedFilters: [buildVisualRouteFilter({id, originId, destId}), ...savedFilters],
  };
}

/**
 * Replaces by id and keeps the place in the list. A filter that isn't saved yet is not added.
 */
export const updateRouteFilterInState = (state: RouteBuilderState, filter: RouteFilter): RouteBuilderState => ({
  ...state,
  savedFilters: state.savedFilters.map(saved => (saved.id === filter.id ? filter : saved)),
});

export const deleteRouteFilterFromState = (state: RouteBuilderState, filterId: string): RouteBuilderState => ({
  ...state,
  savedFilters: state.savedFilters.filter(({id}) => id !== filterId),
});

export function swapRouteFilterDirection(filter: RouteFilter): RouteFilter {
  // The six lists are taken out so that `rest` holds no old end. Were a list left in it, one that
  // has no counterpart on the other side would stay where it was and the filter would have it at
  // both ends.
  const {originIds, originTerms, originClusterIds, destIds, destTerms, destClusterIds, ...rest} = filter;
  // Only the first id gives the name. An end made of typed terms or clusters gets the general
  // word, and a name that the driver chose is replaced.
  const nameOf = ([id]: string[], whenNone: string) => (id ? namePlace(id) : whenNone);
  return {
    ...rest,
    name: `${nameOf(destIds, 'Điểm đón')} → ${nameOf(originIds, 'Điểm đến')}`,
    originIds: destIds,
    destIds: originIds,
    ...withoutUndefined({
      originTerms: destTerms,
      destTerms: originTerms,
      originClusterIds: destClusterIds,
      destClusterIds: originClusterIds,
    }),
  };
}

/**
 * An id that the dictionary doesn't know is shown as it is.
 */
const namePlace = (id: string) => getDefaultLocationDictionary().byId.get(id)?.name ?? id;

export interface FilterWithoutCluster {
  filter: RouteFilter;
  /** The filter took rides by itself, and no longer does. */
  disarmedAutoAccept: boolean;
  /**
   * Nothing but the cluster is left to filter by, or less: the returned filter keeps its `enabled`
   * as it was, so the caller has to act on this flag.
   */
  shouldDisableFilter: boolean;
}

/** A filter that loses one of its ends would take far more rides than the driver meant: never by itself. */
export function stripDeletedClusterFromFilter(filter: RouteFilter, clusterId: string): FilterWithoutCluster {
  const {originClusterIds, destClusterIds, ...rest} = filter;
  const [originLeft, destLeft] = [originClusterIds, destClusterIds].map(ids => ids?.filter(id => id !== clusterId));
  // Spreading 0 or undefined adds nothing, so a list that became empty is left out rather than
  // kept as an empty one.
  const stripped: RouteFilter = {
    ...rest,
    ...(originLeft?.length && {originClusterIds: originLeft}),
    ...(destLeft?.length && {destClusterIds: destLeft}),
  };
  const shouldDisableFilter = !hasOrigin(stripped) && !hasDest(stripped) && !stripped.wildcardPattern?.trim();
  // Compares each end before and after. With origin clusters "gone" and "kept" the origin survives
  // and nothing changes; with "gone" alone it is lost, and a filter to ha_noi would take rides
  // from anywhere. An end that was open before isn't lost.
  const lostEnd =
    shouldDisableFilter || hasOrigin(stripped) !== hasOrigin(filter) || hasDest(stripped) !== hasDest(filter);
  // `autoAccept` is set to false even if it was never on, but the driver is told of a change only
  // if it was true.
  return {
    filter: lostEnd ? {...stripped, autoAccept: false} : stripped,
    disarmedAutoAccept: lostEnd && filter.autoAccept === true,
    shouldDisableFilter,
  };
}

const hasOrigin = ({originIds, originTerms, originClusterIds}: RouteFilter) =>
  hasAny(originIds, originTerms, originClusterIds);
const hasDest = ({destIds, destTerms, destClusterIds}: RouteFilter) => hasAny(destIds, destTerms, destClusterIds);
/**
 * An absent list and an empty one both count as nothing. `some` returns a real boolean, which the
 * comparison of ends before and after relies on.
 */
const hasAny = (...lists: (string[] | undefined)[]) => lists.some(list => list?.length);

/** By name, alias or id, however the driver writes it; before he writes, the places that drivers name most. */
export function searchLocations(query: string): LocationEntry[] {
  const {entries, byId} = getDefaultLocationDictionary();
  // Query and dictionary go through the same folding, so "SÂN BAY nội bài" finds noi_bai. Blanks
  // alone count as no query.
  const wanted = stripVietnameseDiacritics(query).trim();
  if (wanted) {
    return entries.filter(({id, name, aliases}) =>
      [name, id, ...aliases].some(written => stripVietnameseDiacritics(written).includes(wanted)),
    );
  }
  // An id without an entry in the dictionary is dropped here instead of leaving a gap in the list.
  const hubs = QUICK_HUB_LOCATIONS.flatMap(id => byId.get(id) ?? []);
  // A Set keeps the first of equal entries, so the hubs stay in front and don't appear again
  // further down.
  return [...new Set([...hubs, ...entries])];
}

/** The next two hours. */
export function buildDefaultCustomTimeWindow(now = new Date()): TimeWindow {
  const startMinute = minuteOfDay(now);
  // Late in the evening the end is smaller than the start: 23:50 gives 1430 and 110. Such a window
  // runs past midnight.
  return {startMinute, endMinute: wrapMinute(startMinute + 120)};
}

/** The label is what the driver is asked. */
export type ReturnTripSuggestion =
  | {mode: 'ENABLE_EXISTING'; existingFilterId: string; label: string}
  | {mode: 'CREATE_NEW'; draftFilter: RouteFilter; label: string};

/** After a ride was taken: to watch for one that brings the driver back. Null when he already does. */
export function buildReverseReturnSuggestion(
  rideOriginId: string,
  rideDestId: string,
  rideOriginName: string,
  rideDestName: string,
  savedFilters: readonly RouteFilter[],
  disabledFilterIds: readonly string[] = [],
  clusters?: readonly LocationCluster[],
): ReturnTripSuggestion | null {
  const [originId, destId] = [rideDestId.trim(), rideOriginId.trim()]; // of the way back
  if (!originId || !destId || originId === destId) return null;

  const dictionary = getDefaultLocationDictionary();
  // An end without places doesn't count as watching, although it would let the ride through: a
  // filter open at one end never stands in for the way back. A wider area does count.
  const liesIn = (id: string, {ids}: FilterEnd) => ids.length > 0 && dictionary.matchesTarget(id, ids);
  const watching = savedFilters.filter(filter => {
    const {origin, dest} = readFilterEndpoints(filter, dictionary, clusters);
    return filter.mode === 'visual' && liesIn(originId, origin) && liesIn(destId, dest);
  });
  // One filter that is on suffices, so this looks at all of them before one that is off is
  // proposed. An absent `enabled` means on.
  if (watching.some(({id, enabled}) => enabled !== false && !disabledFilterIds.includes(id))) return null;

  // The names that the ride itself used come first, as "Phố cổ" for ha_noi; the dictionary fills
  // in for a blank one.
  const name = `${rideDestName.trim() || namePlace(originId)} → ${rideOriginName.trim() || namePlace(destId)}`;
  const label = `Bật canh chiều về ${name}`;
  // Whatever is left here is switched off, and the first in the saved order is taken.
  const [existing] = watching;
  if (existing) return {mode: 'ENABLE_EXISTING', existingFilterId: existing.id, label};
  const id = `route_return_${originId}_${destId}_${Date.now()}`;
  return {mode: 'CREATE_NEW', draftFilter: buildVisualRouteFilter({id, name, originId, destId}), label};
}

/**
 * The order counts: `searchLocations` shows these first, in this order, while nothing is typed.
 */
export const QUICK_HUB_LOCATIONS: readonly string[] = [
  'noi_bai',
  'ha_noi',
  'hai_phong',
  'quang_ninh',
  'ninh_binh',
  'bac_ninh',
  'hai_duong',
  'tan_son_nhat',
  'tp_hcm',
  'vung_tau',
  'da_lat',
  'can_tho',
  'da_nang',
  'hoi_an',
  'hue',
];

/**
 * The first preset has no `value`, which stands for any price; code that reads it must expect
 * undefined.
 */
export const QUICK_PRICE_PRESETS: readonly {label: string; value?: number}[] = [
  {label: 'Mọi giá'},
  {label: '150k', value: 150_000},
  {label: '200k', value: 200_000},
  {label: '250k', value: 250_000},
  {label: '300k', value: 300_000},
  {label: '500k', value: 500_000},
  {label: '1tr', value: 1_000_000},
];

export const QUICK_REPLY_PRESETS: readonly string[] = ['ok', 'ok ạ', 'nhận', 'chốt'];
