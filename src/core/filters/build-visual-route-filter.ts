import {DEFAULT_VN_LOCATION_CLUSTERS} from '../places/clusters';
import {getDefaultLocationDictionary, type LocationDictionary} from '../places/location-dictionary';
import {readTexts} from './filter-endpoints';
import {ANY_PLACE_LABEL} from './labels';
import type {RouteFilter} from './route-filter';

/** What a place filter is made of; the rest has defaults. */
export interface VisualRouteFilterInput
  extends Pick<RouteFilter, 'id'>,
    Partial<
      Omit<RouteFilter, 'id' | 'mode' | 'originIds' | 'destIds' | 'wildcardPattern' | 'priorityBoost' | 'enabled'>
    > {
  originId?: string;
  destId?: string;
}

export function buildVisualRouteFilter(
  {originId, destId, originTerms, destTerms, originClusterIds, destClusterIds, ...given}: VisualRouteFilterInput,
  dictionary: LocationDictionary = getDefaultLocationDictionary(),
): RouteFilter {
  const origin = {ids: readTexts([originId]), terms: readTexts(originTerms), clusterIds: readTexts(originClusterIds)};
  const dest = {ids: readTexts([destId]), terms: readTexts(destTerms), clusterIds: readTexts(destClusterIds)};
  const [originLabel, destLabel] = [origin, dest].map(end => labelEnd(end, dictionary));
  const routeName = `${originLabel ?? ANY_PLACE_LABEL} → ${destLabel ?? ANY_PLACE_LABEL}`;
  return {
    ...given,
    name: given.name ?? (originLabel || destLabel ? routeName : 'Mọi cuốc xe'),
    mode: 'visual',
    originIds: [...origin.ids],
    destIds: [...dest.ids],
    ...(origin.terms.length > 0 && {originTerms: [...origin.terms]}),
    ...(dest.terms.length > 0 && {destTerms: [...dest.terms]}),
    ...(origin.clusterIds.length > 0 && {originClusterIds: [...origin.clusterIds]}),
    ...(dest.clusterIds.length > 0 && {destClusterIds: [...dest.clusterIds]}),
    allowWaypoints: given.allowWaypoints ?? true,
    rejectKeywords: given.rejectKeywords ?? [],
    antiReverseEnabled: given.antiReverseEnabled ?? true,
    autoAccept: given.autoAccept ?? false,
    replyTemplate: given.replyTemplate ?? DEFAULT_REPLY,
  };
}

/** Counts as no reply of the filter's own: the driver's usual one is sent. */
const DEFAULT_REPLY = 'Nhận ạ';

/** By the first thing that names the end. */
function labelEnd(
  {ids, terms, clusterIds}: {ids: readonly string[]; terms: readonly string[]; clusterIds: readonly string[]},
  dictionary: LocationDictionary,
): string | undefined {
  const [id, term, clusterId] = [ids[0], terms[0], clusterIds[0]];
  if (id) return dictionary.byId.get(id)?.name ?? id;
  return term ?? DEFAULT_VN_LOCATION_CLUSTERS.find(cluster => cluster.id === clusterId)?.name ?? clusterId;
}
