/*
 * Puts a saved filter into the short texts of its row, and finds filters by what the driver types.
 * Group ids are turned into names through a map handed in by the caller, and ids missing from it
 * are passed over. The conditions are described from one table, which serves saved filters and the
 * form in the editor alike.
 */
import {formatVndCompact} from '../../base/figures';
import {positive} from '../../base/guards';
import type {RouteFilter} from '../../core/filters/route-filter';
import {type LocationCluster, resolveLocationClusterTerms} from '../../core/places/clusters';
import {foldSearchText} from '../../core/text/ride-text';
import {hasWayBack} from '../../model/filters/copy-filter';
import type {FilterForm} from '../../model/filters/filter-draft';
import {formatTimeWindowsSummary, listEndNames, nameByEnds} from '../../model/filters/filter-names';
import {listClusterIds} from '../../store/route-filters';

/** The texts of a filter's row. What there is nothing to say of is empty. */
interface FilterTexts {
  title: string;
  price: string;
  hasPrice: boolean;
  autoAccept: string;
  /**
   * True in the advanced mode, whatever else the filter holds.
   */
  isForWords: boolean;
  conditions: string;
  groups: string;
  hasWayBack: boolean;
}

type GroupNames = ReadonlyMap<string, string>;

export function describeFilter(
  filter: RouteFilter,
  clusters: readonly LocationCluster[],
  groupNames: GroupNames,
): FilterTexts {
  const {name, mode, minPriceVnd, autoAccept, autoAcceptMaxCount} = filter;
  const hasPrice = positive(minPriceVnd) !== undefined;
  // Without a positive limit the text says only that rides are taken automatically, with no
  // number.
  const most = positive(autoAcceptMaxCount);
  return {
    title: name.trim() || nameByEnds(filter, clusters),
    price: hasPrice ? `Từ ${formatVndCompact(minPriceVnd)}` : 'Mọi giá',
    hasPrice,
    autoAccept: autoAccept ? `Tự nhận${most ? ` · ${most} cuốc` : ''}` : '',
    isForWords: mode === 'advanced',
    conditions: describeConditions(filter).join(' · '),
    groups: describeGroups(filter.enabledGroupIds, groupNames),
    hasWayBack: hasWayBack(filter, clusters),
  };
}

/** The fields of the editor that the row of a filter tells in another way, or not at all. Each other one is a condition. */
type ToldApart = keyof Pick<
  FilterForm,
  'origin' | 'dest' | 'reject' | 'priceText' | 'autoAccept' | 'autoAcceptMaxCount' | 'enabledGroupIds' | 'replyTemplate'
>;
/**
 * A field added to the form lands here unless it is named in ToldApart, and CONDITIONS then does
 * not compile until it has a text for it.
 */
type Condition = Exclude<keyof FilterForm, ToldApart>;
type Conditions = {readonly [C in Condition]?: RouteFilter[C] | FilterForm[C]};

/**
 * The order of the entries is the order of the texts. The defaults stand in for fields that a
 * saved filter may lack, and a false result is dropped by describeConditions.
 */
const CONDITIONS: Record<Condition, (filter: Conditions) => string | false> = {
  timeWindows: ({timeWindows = []}) => timeWindows.length > 0 && formatTimeWindowsSummary(timeWindows),
  freeCommissionOnly: ({freeCommissionOnly = false}) => freeCommissionOnly && 'Miễn phế',
};

/** Of a saved filter, or of one that the driver is writing. */
export const describeConditions = (filter: Conditions): string[] =>
  Object.values(CONDITIONS).flatMap(describe => describe(filter) || []);

function describeGroups(ids: readonly string[] = [], groupNames: GroupNames): string {
  const names = ids.flatMap(id => groupNames.get(id) ?? []);
  // With no name known, only the number is told: two unknown ids give "2 nhóm". As soon as one
  // name is known, unknown ids are neither named nor counted.
  if (names.length === 0) return ids.length > 0 ? `${ids.length} nhóm` : '';
  return joinFirstTwo(names);
}

/** "Xe ghép, An Phú +1". */
export const joinFirstTwo = (names: readonly string[]) =>
  names.slice(0, 2).join(', ') + (names.length > 2 ? ` +${names.length - 2}` : '');

/** Those in which the text stands anywhere, however it is written. */
export function findFilters(
  query: string,
  filters: readonly RouteFilter[],
  clusters: readonly LocationCluster[],
  groupNames: GroupNames,
): readonly RouteFilter[] {
  const wanted = foldSearchText(query);
  // A query that folds to nothing filters nothing: the same array goes back.
  if (!wanted) return filters;
  return filters.filter(filter => {
    const {name, wildcardPattern = '', enabledGroupIds = []} = filter;
    const {origin, dest} = listEndNames(filter, clusters);
    const terms = resolveLocationClusterTerms(listClusterIds(filter), clusters);
    const groups = enabledGroupIds.flatMap(id => groupNames.get(id) ?? []);
    // Each text is folded like the query, so both sides are compared in one spelling. The query
    // has to stand within a single text; it cannot run from one into the next.
    return [name, wildcardPattern, ...origin, ...dest, ...terms, ...groups].some(text =>
      foldSearchText(text).includes(wanted),
    );
  });
}
