import {positive} from '../../base/guards';
import {withoutUndefined} from '../../base/without-undefined';
import type {RouteFilter} from '../../core/filters/route-filter';
import type {LocationCluster} from '../../core/places/clusters';
import {getDefaultLocationDictionary} from '../../core/places/location-dictionary';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
import {MAX_FILTERS} from '../../store/route-filters';
import {type FilterDraft, type FilterForm, readForm} from './filter-draft';
import {nameByEnds} from './filter-names';
import {parseDriverPriceInputToVnd} from './price-text';
import {areTermListsEqual, listTerms} from './terms';
import {listPlaces} from './typed-places';

/** The filter that the draft stands for, with all that was typed but not yet added. */
export function writeFilter(draft: FilterDraft, clusters: readonly LocationCluster[]): RouteFilter {
  const {opened, isNew} = draft;
  const form = splitWay(draft.form);
  const shown = readForm(opened);
  const {wildcardPattern} = opened;
  const ends = resolveSavedRouteEndpoints({
    editingFilter: {...opened, mode: 'visual'}, // A filter for words keeps its ends too.
    editingIsNew: isNew,
    finalOriginTerms: listPlaces(form.origin),
    finalDestTerms: listPlaces(form.dest),
    initialOriginDisplayTerms: isNew ? [] : shown.origin.terms,
    initialDestDisplayTerms: isNew ? [] : shown.dest.terms,
  });
  const isPriceUntouched = form.priceText === shown.priceText;
  const written = withoutUndefined<RouteFields>({
    ...opened,
    ...keepPlaces(ends, draft.placeIds),
    originClusterIds: filledList(form.origin.clusterIds),
    destClusterIds: filledList(form.dest.clusterIds),
    minPriceVnd: positive(isPriceUntouched ? opened.minPriceVnd : parseDriverPriceInputToVnd(form.priceText)),
    allowWaypoints: true,
    antiReverseEnabled: true,
    timeWindows: filledList(form.timeWindows),
    enabledGroupIds: filledList(form.enabledGroupIds),
    wildcardPattern: opened.mode === 'advanced' ? wildcardPattern?.trim() : undefined,
    replyTemplate: form.replyTemplate.trim() || 'ok',
    rejectKeywords: filledList(listTerms(form.reject)),
    autoAccept: form.autoAccept,
    autoAcceptMaxCount: form.autoAccept ? form.autoAcceptMaxCount : null,
    freeCommissionOnly: form.freeCommissionOnly || undefined,
  }) as RouteFilter;
  return {...written, name: chooseName(draft, written, clusters)};
}

/** A new driver types his whole way into the first field, "Hà Đông đi Nội Bài": as one place hardly a post would have it. */
function splitWay(form: FilterForm): FilterForm {
  const {origin, dest} = form;
  const [way = '', ...others] = listTerms(origin);
  const isAlone = [...others, ...origin.clusterIds, ...listTerms(dest), ...dest.clusterIds].length === 0;
  const {originId, destId} = parseTripSegment(way);
  if (!isAlone || !originId || !destId || originId === destId) return form; // "Bà Rịa - Vũng Tàu" is one place.
  const {byId} = getDefaultLocationDictionary();
  const hasAirport = [originId, destId].some(id => byId.get(id)?.kind === 'airport');
  // "nội bài hà đông" is a way too, but "hà đông thanh xuân" are two places to start from.
  const [from, to, ...more] = WAY.exec(way)?.slice(1) ?? (hasAirport ? listPlaces(origin) : []);
  if (!from || !to || more.length > 0) return form;
  return {...form, origin: {...origin, terms: [from], typed: ''}, dest: {...dest, terms: [to], typed: ''}};
}
const WAY =
  /^(?:t[ừu] +)?([^<]+?)(?: +(?:[đd]i|v[ềe]|ra|l[êe]n|xu[ốo]ng|v[àa]o|sang|[đd][ếe]n|t[ớo]i|-) +| *(?:[-=]+>|→) *)(.+)$/i;

type RouteFields = {[K in keyof RouteFilter]: RouteFilter[K] | undefined};

/** A name of the driver's own stays until the ends are others. */
function chooseName(
  {opened, isNew, autoName}: FilterDraft,
  written: RouteFilter,
  clusters: readonly LocationCluster[],
): string {
  const now = nameByEnds(written, clusters);
  const ownName = isNew ? '' : opened.name.trim();
  return (ownName !== autoName && now === autoName && ownName) || now;
}

/** Evaluation takes a list for a condition, also an empty one. */
export const filledList = <T>(list: readonly T[] = []): T[] | undefined => (list.length > 0 ? [...list] : undefined);

type SavedEnds = Pick<RouteFilter, 'originIds' | 'destIds'> & Pick<RouteFields, 'originTerms' | 'destTerms'>;

interface EditedEnds {
  editingFilter: RouteFilter;
  editingIsNew: boolean;
  finalOriginTerms: readonly string[];
  finalDestTerms: readonly string[];
  initialOriginDisplayTerms: readonly string[];
  initialDestDisplayTerms: readonly string[];
}

/** A filter for places of the dictionary stays one while the driver changes neither end. */
export function resolveSavedRouteEndpoints(edited: EditedEnds): SavedEnds {
  const {editingFilter, editingIsNew, finalOriginTerms, finalDestTerms} = edited;
  const {mode, originIds, destIds, originTerms = [], destTerms = []} = editingFilter;
  if (mode !== 'visual') return {originIds: [], destIds: []};
  const keeps = (ids: string[], terms: string[], now: readonly string[], before: readonly string[]) =>
    !editingIsNew && ids.length > 0 && terms.length === 0 && areTermListsEqual(now, before);
  const keepsOrigin = keeps(originIds, originTerms, finalOriginTerms, edited.initialOriginDisplayTerms);
  const keepsDest = keeps(destIds, destTerms, finalDestTerms, edited.initialDestDisplayTerms);
  if (keepsOrigin && keepsDest) return {originIds, destIds};
  return {
    originIds: [],
    destIds: [],
    originTerms: filledList(finalOriginTerms),
    destTerms: filledList(finalDestTerms),
  };
}

/** Nobody posts "Quảng Ninh / Hạ Long": what the app has named so is looked for by all names of the place. */
function keepPlaces(ends: SavedEnds, placeIds: readonly string[]): SavedEnds {
  const {byId} = getDefaultLocationDictionary();
  const idsByName = new Map(placeIds.map(id => [(byId.get(id)?.name ?? id).toLowerCase(), id]));
  const findId = (term: string) => idsByName.get(term.trim().toLowerCase());
  const split = (ids: string[], terms: readonly string[] = []) => ({
    ids: [...new Set([...ids, ...terms.flatMap(term => findId(term) ?? [])])],
    terms: filledList(terms.filter(term => !findId(term))),
  });
  const [origin, dest] = [split(ends.originIds, ends.originTerms), split(ends.destIds, ends.destTerms)];
  return {originIds: origin.ids, destIds: dest.ids, originTerms: origin.terms, destTerms: dest.terms};
}

interface FilterToSave {
  editingIsNew: boolean;
  existingFilterCount: number;
  mode: RouteFilter['mode'];
  wildcardPattern?: string | undefined;
}

/** Why the filter cannot be stored, or null. */
export function validateRouteFilterBeforeSave(filter: FilterToSave): string | null {
  if (filter.editingIsNew && filter.existingFilterCount >= MAX_FILTERS) {
    return 'Đã đạt tối đa 50 bộ lọc tuyến. Hãy xoá bớt bộ lọc cũ trước khi thêm mới.';
  }
  if (filter.mode === 'advanced' && !filter.wildcardPattern?.trim()) {
    return 'Vui lòng nhập mẫu từ khoá trước khi lưu (vd: Times City * Nội Bài).';
  }
  return null;
}
