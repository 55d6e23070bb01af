import {createStore} from 'zustand/vanilla';
import {positive} from '../../base/guards';
import {toggle} from '../../base/toggle';
import {type FilterEnd, readFilterEndpoints} from '../../core/filters/filter-endpoints';
import type {FilterMatch} from '../../core/filters/judge-offer';
import {buildReverseReturnSuggestion, type ReturnTripSuggestion} from '../../core/filters/route-builder';
import type {RouteFilter} from '../../core/filters/route-filter';
import {clustersOf} from '../../core/places/clusters';
import {getDefaultLocationDictionary} from '../../core/places/location-dictionary';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
import {copyFilter, findWayBack} from '../../model/filters/copy-filter';
import type {AppState} from '../../store/app-state';
import {MAX_FILTERS} from '../../store/route-filters';
import {normalizeGlobalRejectKeywords} from '../../store/text-lists';
import type {Ask} from '../../ui/dialog';
import {hasStood} from '../../ui/has-stood';
import type {Base} from '../base';
import {remembered} from '../base/remembered';
import type {Readable} from '../base/watch';
import type {Clock} from '../clock';
import type {Nav} from '../nav';
import type {Speech} from '../speech';
import type {Zalo} from '../zalo';
import {createClusters} from './clusters';
import {createEditor, type EditorState, NO_DRAFT, newFilterId} from './editor';
import {createQuickAccept} from './quick-accept';
import {createQuota, withoutCount} from './quota';
import {createSlots} from './slots';

export type Filters = ReturnType<typeof createFilters>;

interface FiltersState extends EditorState {
  /** Asks the driver whether to watch for a ride back. */
  returnTripSuggestion: ReturnTripSuggestion | null;
}

export interface FiltersDeps extends Base {
  nav: Nav;
  clock: Clock;
  speech: Speech;
  zalo: Zalo;
}

/** The rides that the driver wants, and how many of them the app may still take for him. */
export function createFilters({outside, ...others}: FiltersDeps) {
  const base = {...others, outside: {...outside, ask: askOnce(outside.ask)}};
  const {saved, nav} = base;
  const {toast} = base.outside;
  const state = createStore<FiltersState>(() => ({...NO_DRAFT, returnTripSuggestion: null}));

  const activeFilters = remembered((filters: readonly RouteFilter[], disabledIds: readonly string[]) =>
    filters.filter(({id}) => !disabledIds.includes(id)),
  );

  let copiedAtMs = 0;
  /** Of the filter for which a new driver has come here from his rides. */
  let firstId: string | undefined;

  /** Whether there are as many filters as there may be, which the driver is then told. */
  function isFull(): boolean {
    const {filters} = saved.getState();
    if (filters.length < MAX_FILTERS) return false;
    toast('Đã đạt tối đa 50 bộ lọc tuyến. Hãy xoá bớt trước khi thêm mới.', 'warning');
    return true;
  }

  /** A filter with another quota, or none, begins to count anew. */
  function storeFilter(filter: RouteFilter) {
    saved.change(before => {
      const old = before.filters.find(({id}) => id === filter.id);
      const countsAnew = !filter.autoAccept || (old && old.autoAcceptMaxCount !== filter.autoAcceptMaxCount);
      const counts = before.autoAcceptAcceptedCounts;
      const filters = old ? before.filters.map(one => (one === old ? filter : one)) : [filter, ...before.filters];
      return {
        ...before,
        filters,
        disabledFilterIds: before.disabledFilterIds.filter(disabled => filters.some(({id}) => id === disabled)),
        autoAcceptAcceptedCounts: countsAnew ? withoutCount(counts, filter.id) : counts,
      };
    });
  }

  /** False: refused, and the driver has been told. */
  function saveRouteFilter(filter: RouteFilter): boolean {
    const isNew = !saved.getState().filters.some(({id}) => id === filter.id);
    if (isNew && isFull()) return false;
    storeFilter(filter);
    toast('✓ Đã lưu bộ lọc tuyến.');
    return true;
  }

  function handleDeleteFilter(filterId: string) {
    saved.change(before => ({
      ...before,
      filters: before.filters.filter(({id}) => id !== filterId),
      disabledFilterIds: before.disabledFilterIds.filter(id => id !== filterId),
      autoAcceptAcceptedCounts: withoutCount(before.autoAcceptAcceptedCounts, filterId),
    }));
    const suggestion = state.getState().returnTripSuggestion;
    if (suggestion?.mode === 'ENABLE_EXISTING' && suggestion.existingFilterId === filterId) dismissReturnTrip();
    toast('Đã xoá bộ lọc tuyến.');
  }

  const handleToggleFilterEnabled = (filterId: string) =>
    saved.change(before => ({...before, disabledFilterIds: toggle(before.disabledFilterIds, filterId)}));

  /** False: it was on already. */
  function switchOn({id, name}: RouteFilter): boolean {
    const isOff = saved.getState().disabledFilterIds.includes(id);
    if (isOff) handleToggleFilterEnabled(id);
    toast(isOff ? `✓ Đã bật canh chiều về ${name}!` : `Bạn đang canh chiều về ${name} rồi.`);
    return isOff;
  }

  const dismissReturnTrip = () => state.setState({returnTripSuggestion: null});

  const {startEditor, ...editor} = createEditor(base, state, {saveRouteFilter, handleDeleteFilter});

  const listActive = () => activeFilters(saved.getState().filters, saved.getState().disabledFilterIds);
  const {startQuickAccept, ...quickAccept} = createQuickAccept(base, {activeFilters: listActive});

  return {
    state: state as Readable<FiltersState>,
    start() {
      startEditor();
      startQuickAccept();
    },
    activeFilters: listActive,
    ...createQuota(base),
    ...quickAccept,
    ...createSlots(base),
    ...editor,
    ...createClusters(base, state, editor),

    saveRouteFilter,
    handleDeleteFilter,
    /** The filter for the way back, or the same once more where there is none. */
    handleFilterQuickAction(filter: RouteFilter): boolean {
      if (!hasStood(copiedAtMs)) return false; // A double tap makes one.
      const {filters, locationClusters} = saved.getState();
      const wayBack = findWayBack(filter, filters, locationClusters);
      if (wayBack) return switchOn(wayBack);
      if (isFull()) return false;
      copiedAtMs = Date.now();
      return saveRouteFilter(copyFilter(filter, newFilterId(filters), locationClusters));
    },
    handleToggleFilterEnabled,
    handleUpdateGlobalRejectKeywords: (keywords: readonly string[]) =>
      saved.change(before => ({...before, globalRejectKeywords: normalizeGlobalRejectKeywords(keywords)})),

    /** Whoever has no filter yet begins with it at once, and is back at his rides when it is saved. */
    async openFirstFilter() {
      nav.openFiltersTab();
      if (saved.getState().filters.length > 0) return;
      if (!state.getState().draft) await editor.openNewFilterEditor();
      firstId = state.getState().draft?.opened.id;
    },
    async handleSaveEditor(): Promise<boolean> {
      const id = state.getState().draft?.opened.id;
      const isStored = await editor.handleSaveEditor();
      if (isStored && id === firstId) {
        firstId = undefined; // Later the driver comes to change it, and stays.
        nav.openTab('canh-me');
      }
      return isStored;
    },
    /** Opens a new filter for rides like the one in the text. */
    handleCreateFilterFromMessage(text: string) {
      if (!text.trim()) return;
      const {originId, destId, priceVnd} = parseTripSegment(text.trim());
      nav.openFiltersTab();
      void editor.openNewFilterEditor({originId, destId, minPriceVnd: positive(priceVnd)});
    },

    /** After a ride was accepted: for all rides back between the ends of the filter that found it. */
    maybeSuggestReturnTrip({match: {segment, filterId}}: {match: Pick<FilterMatch, 'segment' | 'filterId'>}) {
      const {originId, destId} = segment;
      if (!originId || !destId) return;
      const {filters, disabledFilterIds, locationClusters} = saved.getState();
      const clusters = clustersOf(locationClusters);
      const suggest = (from: string, to: string) =>
        buildReverseReturnSuggestion(from, to, '', '', filters, disabledFilterIds, clusters);

      const ofRide = suggest(originId, destId);
      const filter = filters.find(({id}) => id === filterId);
      const ends = filter && readFilterEndpoints(filter, undefined, clusters);
      const ofFilter = ends && suggest(findAround(originId, ends.origin), findAround(destId, ends.dest));
      const suggestion = (ofRide?.mode === 'CREATE_NEW' && ofFilter) || ofRide;
      if (suggestion) state.setState({returnTripSuggestion: suggestion});
    },
    handleAcceptReturnTrip() {
      const suggestion = state.getState().returnTripSuggestion;
      if (!suggestion || (suggestion.mode === 'CREATE_NEW' && isFull())) return;
      saved.change(before => withReturnTrip(before, suggestion));
      dismissReturnTrip();
      toast(`✓ Đã bật canh chiều về ${suggestion.label.replace(/^Bật canh chiều về\s*/i, '')}!`);
    },
    dismissReturnTrip,
  };
}

/** The place of a filter in which a ride begins or ends. */
const findAround = (placeId: string, {ids}: FilterEnd) =>
  ids.find(id => getDefaultLocationDictionary().matchesTarget(placeId, [id])) ?? placeId;

/** Whoever taps twice is asked once. */
function askOnce(ask: Ask): Ask {
  let isAsking = false;
  return async question => {
    if (isAsking) return null;
    isAsking = true;
    return ask(question).finally(() => {
      isAsking = false;
    });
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
