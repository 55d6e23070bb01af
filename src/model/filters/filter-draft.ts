import {boolean, isRecord, keepNull, listOf, rawText, record, roundedAbove0, text} from '../../base/guards';
import {readTimeWindows} from '../../core/filters/conditions';
import type {RouteFilter, TimeWindow} from '../../core/filters/route-filter';
import type {LocationCluster} from '../../core/places/clusters';
import {isDefaultReply} from '../../ride/smart-reply';
import {isNamedFilter, normalizePersistedRouteFilter} from '../../store/route-filters';
import {listEnds, nameByEnds} from './filter-names';
import {formatMinPriceInput} from './price-text';
import {listTerms, type TermsForm} from './terms';
import {listPlaces} from './typed-places';

/** The filter that the driver is writing. */
export interface FilterDraft {
  /** As stored when the editor opened, or what a new filter begins with. */
  opened: RouteFilter;
  isNew: boolean;
  /** By its ends when the editor opened: a filter with another one has got its name from the driver. */
  autoName: string;
  form: FilterForm;
  /** Places that the app itself has named in the form: a chip that reads like one of them is that place. */
  placeIds: readonly string[];
}

export interface FilterForm {
  origin: EndForm;
  dest: EndForm;
  reject: TermsForm;
  priceText: string;
  autoAccept: boolean;
  /** Null: as many as there come. */
  autoAcceptMaxCount: number | null;
  timeWindows: readonly TimeWindow[];
  freeCommissionOnly: boolean;
  /** None: every group. */
  enabledGroupIds: readonly string[];
  replyTemplate: string;
}

export interface EndForm extends TermsForm {
  clusterIds: readonly string[];
}

export type End = 'origin' | 'dest';

export const openDraft = (
  opened: RouteFilter,
  isNew: boolean,
  clusters: readonly LocationCluster[] = [],
): FilterDraft => ({
  opened,
  isNew,
  autoName: nameByEnds(opened, clusters),
  form: readForm(opened),
  placeIds: [...opened.originIds, ...opened.destIds],
});

/** What the editor shows of a filter before anything is touched. */
export function readForm(filter: RouteFilter): FilterForm {
  const {origin, dest} = listEnds(filter);
  const {replyTemplate = ''} = filter;
  return {
    origin: {terms: origin, typed: '', clusterIds: readTerms(filter.originClusterIds)},
    dest: {terms: dest, typed: '', clusterIds: readTerms(filter.destClusterIds)},
    reject: {terms: readTerms(filter.rejectKeywords), typed: ''},
    priceText: formatMinPriceInput(filter.minPriceVnd),
    autoAccept: filter.autoAccept === true,
    autoAcceptMaxCount: filter.autoAcceptMaxCount ?? null,
    timeWindows: filter.timeWindows ?? [],
    freeCommissionOnly: filter.freeCommissionOnly === true,
    enabledGroupIds: filter.enabledGroupIds ?? [],
    replyTemplate: isDefaultReply(replyTemplate) ? '' : replyTemplate, // The group would not get it.
  };
}

export const isDraftDirty = ({opened, form}: FilterDraft) => JSON.stringify(form) !== JSON.stringify(readForm(opened));

/** Without one, automatic acceptance would take every ride there is. */
export const hasPlace = ({origin, dest}: Pick<FilterForm, End>, isCluster: (id: string) => boolean = () => true) =>
  [origin, dest].some(end => end.clusterIds.some(isCluster) || listPlaces(end).length > 0);

/** The way back. */
export const swapEnds = (form: FilterForm): FilterForm => {
  const [origin, dest] = [form.dest, form.origin].map(end => ({...end, terms: listTerms(end), typed: ''}));
  return origin && dest ? {...form, origin, dest} : form;
};

const readTerms = listOf(text());
const readTyped = {terms: readTerms, typed: rawText()};
const readEnd = record({...readTyped, clusterIds: readTerms}, 'typed');
const FORM_FIELDS = {
  origin: readEnd,
  dest: readEnd,
  reject: record(readTyped, 'typed'),
  priceText: rawText(),
  autoAccept: boolean,
  autoAcceptMaxCount: keepNull(roundedAbove0),
  timeWindows: readTimeWindows,
  freeCommissionOnly: boolean,
  enabledGroupIds: readTerms,
  replyTemplate: rawText(),
};
const readWholeForm = record(FORM_FIELDS, ...(Object.keys(FORM_FIELDS) as (keyof typeof FORM_FIELDS)[]));

/** What was stored when the app ended; null unless all of it is there. */
export function readFilterDraft(stored: unknown): FilterDraft | null {
  if (!isRecord(stored) || !isNamedFilter(stored.opened)) return null;
  const form = readWholeForm(stored.form);
  return form
    ? {
        opened: normalizePersistedRouteFilter(stored.opened),
        isNew: stored.isNew === true,
        autoName: text()(stored.autoName) ?? '',
        form,
        placeIds: readTerms(stored.placeIds),
      }
    : null;
}
