/*
 * Turns the ends, time windows and rejection codes of a filter into Vietnamese text. The names of
 * the ends are built up in steps: listEnds joins terms and place names, listEndNames puts the
 * clusters in front, and nameByEnds makes a title of both sides. Other code compares these lists
 * and titles to tell whether an end has changed, so a different order or wording here also affects
 * which names and places are kept on saving.
 */
import {formatMinuteHHMM} from '../../base/figures';
import {remember} from '../../base/remember';
import type {RouteFilter, TimeWindow} from '../../core/filters/route-filter';
import type {LocationCluster} from '../../core/places/clusters';
import {getDefaultLocationDictionary, type LocationDictionary} from '../../core/places/location-dictionary';
import {appendUniqueTerms} from './terms';

export function buildAutoFilterName(
  mode: RouteFilter['mode'],
  originNames: readonly string[],
  destNames: readonly string[],
  wildcardPattern = '',
): string {
  if (mode === 'advanced') {
    // Trimmed before it is cut, so that leading blanks do not use up the 28 characters.
    const pattern = wildcardPattern.trim();
    return pattern ? `Từ khoá: ${pattern.slice(0, 28)}` : 'Tuyến theo từ khoá';
  }
  const [origin, dest] = [originNames, destNames].map(nameSide);
  if (origin && dest) return `${origin} → ${dest}`;
  if (origin) return `Đón ${origin}`;
  return dest ? `Đi ${dest}` : 'Mọi cuốc';
}

/**
 * Three names "A, B, C" read "A, B…". No names give an empty text, which the caller takes for an
 * open end.
 */
const nameSide = (names: readonly string[]) => names.slice(0, 2).join(', ') + (names.length > 2 ? '…' : '');

/** By where its rides start and end. */
export function nameByEnds(filter: RouteFilter, clusters: readonly LocationCluster[]): string {
  const {origin, dest} = listEndNames(filter, clusters);
  return buildAutoFilterName(filter.mode, origin, dest, filter.wildcardPattern);
}

/** The clusters of each end, then its terms and places. */
export function listEndNames(filter: RouteFilter, clusters: readonly LocationCluster[]): FilterEnds {
  const {origin, dest} = listEnds(filter);
  return {
    origin: [...resolveClusterNames(filter.originClusterIds, clusters), ...origin],
    dest: [...resolveClusterNames(filter.destClusterIds, clusters), ...dest],
  };
}

interface FilterEnds {
  origin: readonly string[];
  dest: readonly string[];
}

/** The terms of each end, then the names of its places. */
export const listEnds = remember(new WeakMap<RouteFilter, FilterEnds>(), (filter): FilterEnds => {
  const dictionary = getDefaultLocationDictionary();
  const shown = resolveFilterDisplayTerms(filter, dictionary);
  // Asked again without terms, this gives the names of the places even where the end has terms.
  // With the term "phố cổ" and the place Hà Nội the end reads "phố cổ", "Hà Nội"; a name that
  // stands among the terms already is not added twice.
  const places = resolveFilterDisplayTerms({originIds: filter.originIds, destIds: filter.destIds}, dictionary);
  const join = (terms: readonly string[], names: readonly string[]) => names.reduce(appendUniqueTerms, terms);
  return {
    origin: join(shown.originTerms, places.originTerms),
    dest: join(shown.destTerms, places.destTerms),
  };
});

type Ends = Pick<RouteFilter, 'originIds' | 'destIds' | 'originTerms' | 'destTerms'>;

/** The places of an end only where it has no terms. */
export function resolveFilterDisplayTerms(
  {originIds, destIds, originTerms, destTerms}: Ends,
  {byId}: LocationDictionary,
): {originTerms: string[]; destTerms: string[]} {
  // An id that the dictionary lacks stands for itself. A list with nothing but blank terms still
  // counts as terms, so it shows nothing instead of the places.
  const show = (terms: readonly string[] = [], ids: readonly string[]) =>
    (terms.length > 0 ? terms.map(term => term.trim()) : ids.map(id => byId.get(id)?.name ?? id)).filter(Boolean);
  return {originTerms: show(originTerms, originIds), destTerms: show(destTerms, destIds)};
}

/** Clusters that no longer exist have no name. */
export function resolveClusterNames(
  clusterIds: readonly string[] = [],
  clusters: readonly LocationCluster[],
): string[] {
  const named = clusters.filter(({id, name}) => id.trim() && name.trim());
  const names = new Map(named.map(({id, name}) => [id.trim(), name.trim()]));
  // The order is that of the ids, not of the clusters. An unknown id yields an empty list, which
  // flatMap removes.
  return clusterIds.flatMap(id => names.get(id.trim()) ?? []);
}

export function formatTimeWindowsSummary(timeWindows: readonly TimeWindow[] = []): string {
  if (timeWindows.length === 0) return 'Cả ngày';
  const [first, second] = timeWindows.map(
    ({startMinute, endMinute}) => `${formatMinuteHHMM(startMinute)}–${formatMinuteHHMM(endMinute)}`,
  );
  // Two windows are written out and the others counted: five end in " (+3)".
  const more = timeWindows.length > 2 ? ` (+${timeWindows.length - 2})` : '';
  // With a single window the second is undefined and must go before the join, or a stray comma
  // would follow.
  return [first, second].filter(Boolean).join(', ') + more;
}

/** Tells in a text, in place of each code, why an offer is no ride for anybody. */
export const formatRejectionReasonVi = (text: string): string =>
  text.replace(/\w+/g, word => NOISE_TEXTS.get(word) ?? word);

/**
 * A Map finds no inherited keys, so a word like "constructor" in a message stays as it is. Several
 * codes share one text, so the text cannot be turned back into its code.
 */
const NOISE_TEXTS: ReadonlyMap<string, string> = new Map([
  ['ALREADY_TAKEN', 'Đã có xe nhận'],
  ['ALREADY_CLOSED_WEAK', 'Đã có xe nhận'],
  ['CANCELLED', 'Khách đã huỷ'],
  ['SPAM_OR_CHATTER', 'Tin quảng cáo / tán gẫu'],
  ['TRAFFIC_OR_ALERT', 'Tin cảnh báo giao thông'],
  ['TRAFFIC_ALERT_OR_CHATTER', 'Tin cảnh báo giao thông'],
  ['EMPTY_CAR_POST', 'Tin không phải cuốc xe'],
  ['UNKNOWN', 'Tin không phải cuốc xe'],
]);
