import {boolean, countsOf, filled, isRecord, listOf, mend, oneOf, only, rawText, rounded} from '../base/guards';
import type {RouteFilter} from '../core/filters/route-filter';
import {uniqueTexts} from './text-lists';

export const normalizeRouteFilterTerms = filled(uniqueTexts());

/** Without an id and a name a stored entry is no filter. Its other fields are taken at their word. */
export const isNamedFilter = (stored: unknown): stored is RouteFilter =>
  isRecord(stored) && typeof stored.id === 'string' && typeof stored.name === 'string';

/** How many rides each filter has accepted by itself, by filter id. */
export const normalizeAutoAcceptAcceptedCounts = countsOf(200);

export const createDefaultFilters = (): RouteFilter[] => [];

const placeIds = listOf(only(rawText(), id => id.trim() !== ''));
const acceptLimit = only(rounded, count => count > 0);

/** Drops what evaluation could misread; fields that are not named here stay as they were stored. */
export const normalizePersistedRouteFilter = mend<RouteFilter>({
  originIds: placeIds,
  destIds: placeIds,
  originTerms: normalizeRouteFilterTerms,
  destTerms: normalizeRouteFilterTerms,
  originClusterIds: normalizeRouteFilterTerms,
  destClusterIds: normalizeRouteFilterTerms,
  autoAcceptMaxCount: (value: unknown) => (value === null ? null : acceptLimit(value)),
  tripKindFilter: oneOf('all', 'charter_only', 'shared_only', 'parcel_only', 'round_trip_only', null),
  freeCommissionOnly: boolean,
});
