import {createStore} from 'zustand/vanilla';
import {positive} from '../../base/guards';
import {namePlace} from '../../core/filters/labels';
import {buildReverseReturnSuggestion, type ReturnTripSuggestion} from '../../core/filters/route-builder';
import type {RouteFilter} from '../../core/filters/route-filter';
import type {LocationCluster} from '../../core/places/clusters';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
import type {AppState} from '../../store/app-state';
import {normalizeLocationClusters} from '../../store/driver-places';
import {normalizeGlobalRejectKeywords} from '../../store/text-lists';
import type {Base} from '../base';
import {remembered} from '../base/remembered';
import type {Readable} from '../base/watch';
import type {Nav} from '../nav';
import {createQuota, withoutCount} from './quota';
import {type AcceptedRide, createSlots} from './slots';

export type Filters = ReturnType<typeof createFilters>;

interface FiltersState {
  /** What a new filter begins with. */
  prefillDraft: PrefillDraft | null;
  /** Asks the driver whether to watch for a ride back. */
  returnTripSuggestion: ReturnTripSuggestion | null;
}

export interface PrefillDraft {
  key: number;
  originText: string;
  destText: string;
  minPriceVnd: number | null;
}

const MAX_FILTERS = 50;

/** The rides that the driver wants, and how many of them the app may still take for him. */
export function createFilters(base: Base & {nav: Nav}) {
  const {saved, nav} = base;
  const {toast} = base.outside;
  const state = createStore<FiltersState>(() => ({prefillDraft: null, returnTripSuggestion: null}));

  const activeFilters = remembered((filters: readonly RouteFilter[], disabledIds: readonly string[]) =>
    filters.filter(({id}) => !disabledIds.includes(id)),
  );

  /** A filter with another quota, or none, begins to count anew. */
  function storeFilter(filter: RouteFilter, place: (filters: RouteFilter[]) => RouteFilter[]) {
    saved.change(before => {
      const old = before.filters.find(({id}) => id === filter.id);
      const countsAnew = !filter.autoAccept || (old && old.autoAcceptMaxCount !== filter.autoAcceptMaxCount);
      const counts = before.autoAcceptAcceptedCounts;
      const filters = old ? before.filters.map(one => (one === old ? filter : one)) : place(before.filters);
      return {
        ...before,
        filters,
        disabledFilterIds: before.disabledFilterIds.filter(disabled => filters.some(({id}) => id === disabled)),
        autoAcceptAcceptedCounts: countsAnew ? withoutCount(counts, filter.id) : counts,
      };
    });
  }

  return {
    state: state as Readable<FiltersState>,
    activeFilters: () => activeFilters(saved.getState().filters, saved.getState().disabledFilterIds),
    ...createQuota(base),
    ...createSlots(base),

    saveRouteFilter(filter: RouteFilter) {
      const {filters} = saved.getState();
      if (filters.length >= MAX_FILTERS && !filters.some(({id}) => id === filter.id)) {
        toast('Đã đạt tối đa 50 bộ lọc tuyến. Hãy xoá bớt trước khi thêm mới.', 'warning');
        return;
      }
      storeFilter(filter, others => [filter, ...others]);
      toast('✓ Đã lưu bộ lọc tuyến.');
    },
    handleUpdateFilter(filter: RouteFilter) {
      storeFilter(filter, others => others);
      toast(`Đã lưu tuyến “${filter.name}”.`);
    },
    handleDeleteFilter(filterId: string) {
      saved.change(before => ({
        ...before,
        filters: before.filters.filter(({id}) => id !== filterId),
        disabledFilterIds: before.disabledFilterIds.filter(id => id !== filterId),
        autoAcceptAcceptedCounts: withoutCount(before.autoAcceptAcceptedCounts, filterId),
      }));
      toast('Đã xoá bộ lọc tuyến.');
    },
    handleToggleFilterEnabled: (filterId: string) =>
      saved.change(before => {
        const others = before.disabledFilterIds.filter(id => id !== filterId);
        const isOff = others.length < before.disabledFilterIds.length;
        return {...before, disabledFilterIds: isOff ? others : [...others, filterId]};
      }),
    handleUpdateGlobalRejectKeywords: (keywords: readonly string[]) =>
      saved.change(before => ({...before, globalRejectKeywords: normalizeGlobalRejectKeywords(keywords)})),
    saveLocationClusters: (clusters: readonly LocationCluster[]) =>
      saved.change(before => ({...before, locationClusters: normalizeLocationClusters(clusters)})),

    /** Opens a new filter for rides like the one in the text. */
    handleCreateFilterFromMessage(text: string) {
      if (!text.trim()) return;
      const {originId, destId, priceVnd} = parseTripSegment(text.trim());
      state.setState({
        prefillDraft: {
          key: Date.now(),
          originText: namePlace(originId) ?? '',
          destText: namePlace(destId) ?? '',
          minPriceVnd: positive(priceVnd) ?? null,
        },
      });
      nav.openFiltersTab();
    },
    onConsumePrefillDraft: () => state.setState({prefillDraft: null}),

    /** After a ride was accepted. */
    maybeSuggestReturnTrip({match: {segment}}: AcceptedRide) {
      const {originId, destId} = segment;
      if (!originId || !destId) return;
      const {filters, disabledFilterIds} = saved.getState();
      const suggestion = buildReverseReturnSuggestion(
        originId,
        destId,
        namePlace(originId) ?? '',
        namePlace(destId) ?? '',
        filters,
        disabledFilterIds,
      );
      if (suggestion) state.setState({returnTripSuggestion: suggestion});
    },
    handleAcceptReturnTrip() {
      const suggestion = state.getState().returnTripSuggestion;
      if (!suggestion) return;
      saved.change(before => withReturnTrip(before, suggestion));
      state.setState({returnTripSuggestion: null});
      toast(`✓ Đã bật canh chiều về ${suggestion.label.replace(/^Bật canh chiều về\s*/i, '')}!`);
    },
    dismissReturnTrip: () => state.setState({returnTripSuggestion: null}),
  };
}

function withReturnTrip(state: AppState, suggestion: ReturnTripSuggestion): AppState {
  const isNew = suggestion.mode === 'CREATE_NEW';
  const filterId = isNew ? suggestion.draftFilter.id : suggestion.existingFilterId;
  return {
    ...state,
    filters: isNew ? [suggestion.draftFilter, ...state.filters] : state.filters,
    disabledFilterIds: state.disabledFilterIds.filter(id => id !== filterId),
  };
}
