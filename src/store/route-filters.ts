import {
  boolean,
  countsOf,
  filled,
  ifList,
  isRecord,
  keepNull,
  mend,
  oneOf,
  rawText,
  roundedAbove0,
} from '../base/guards';
import {readTimeWindows} from '../core/filters/conditions';
import type {RouteFilter} from '../core/filters/route-filter';
import {uniqueTexts, writtenTexts} from './text-lists';

export const normalizeRouteFilterTerms = filled(uniqueTexts());

/** Without an id and a name a stored entry is no filter. Its other fields are taken at their word. */
export const isNamedFilter = (stored: unknown): stored is RouteFilter =>
  isRecord(stored) && typeof stored.id === 'string' && typeof stored.name === 'string';

/** How many rides each filter has accepted by itself, by filter id. */
export const normalizeAutoAcceptAcceptedCounts = countsOf(200);

export const MAX_FILTERS = 50;

/** The clusters at both ends of a filter. */
export const listClusterIds = ({originClusterIds = [], destClusterIds = []}: RouteFilter): string[] => [
  ...originClusterIds,
  ...destClusterIds,
];

export const createDefaultFilters = (): RouteFilter[] => [];

/** Drops what could be misread, or would keep the filter from being opened. Other fields stay as they were stored. */
export const normalizePersistedRouteFilter = mend<RouteFilter>({
  originIds: writtenTexts,
  destIds: writtenTexts,
  originTerms: normalizeRouteFilterTerms,
  destTerms: normalizeRouteFilterTerms,
  originClusterIds: normalizeRouteFilterTerms,
  destClusterIds: normalizeRouteFilterTerms,
  autoAcceptMaxCount: keepNull(roundedAbove0),
  tripKindFilter: oneOf('all', 'charter_only', 'shared_only', 'parcel_only', 'round_trip_only', null),
  freeCommissionOnly: boolean,
  timeWindows: ifList(readTimeWindows),
  enabledGroupIds: ifList(ids => ids as string[]), // None is left out: an empty list lets every group in.
  wildcardPattern: rawText(),
  replyTemplate: rawText(),
});
