/*
 * Times how offers are judged by many filters, and supplies the filters and the sample message to
 * other benchmarks. judge gives each text a new ending, so the reading of a text is paid for in
 * every call, while the filters of one call can share it. The rows compare 50 filters with one,
 * new filters with known ones, and hostile posts with an ordinary one.
 */
import {type FilterEvaluationContext, processIncomingTripMessage} from '../src/core/filters/evaluate-message';
import type {RouteFilter} from '../src/core/filters/route-filter';
import {DEFAULT_VN_LOCATION_CLUSTERS} from '../src/core/places/clusters';
import {getDefaultLocationDictionary} from '../src/core/places/location-dictionary';
import {type Comparison, renew} from './harness';
import {offers, ordinaryPost} from './offers.bench';

/** Hà Nội to Hải Phòng, and for each filter further places, names and areas. */
export const filters = getDefaultLocationDictionary()
  .entries.slice(0, 50)
  .map(({id, name}, i): RouteFilter => {
    // Goes round the clusters again when there are fewer of them than filters.
    const clusterIds = [DEFAULT_VN_LOCATION_CLUSTERS[i % DEFAULT_VN_LOCATION_CLUSTERS.length]?.id ?? ''];
    return {
      id: `filter_${i}`,
      name,
      mode: 'visual',
      originIds: ['ha_noi', id],
      destIds: ['hai_phong'],
      originTerms: [`Phố ${i}`],
      destTerms: [`Chợ ${i}`],
      originClusterIds: clusterIds,
      destClusterIds: clusterIds,
      antiReverseEnabled: true,
      replyTemplate: 'ok',
    };
  });

/** What most drivers have. */
const placeFilters = filters.map(({originTerms, destTerms, originClusterIds, destClusterIds, ...places}) => places);

/**
 * Never set back, so no term comes twice: the first call makes P1 to P50 with C1 to C50, the next
 * starts at P51. The origin term raises it and the destination term reads it afterwards, so both
 * carry the same number.
 */
let newNames = 0;

/** What a name means is worked out once, whichever filter has it. */
const makeNewFilters = () =>
  filters.map(filter => ({...filter, originTerms: [`P${++newNames} Phố Mới`], destTerms: [`C${newNames} Chợ Mới`]}));

const context: FilterEvaluationContext = {nowMs: 0};
/**
 * message is declared further down. That works because judge is first called when the module has
 * loaded.
 */
const judge = (text: string, by: RouteFilter[]) =>
  processIncomingTripMessage({...message, text: renew(text)}, by, context);
const judgeAll = (by: RouteFilter[]) => offers.map(offer => judge(offer, by));
export const message = {
  id: 'm1',
  dedupeKey: 'm1',
  sourceKind: 'zalo-web',
  groupId: '7301840029175530861',
  groupName: 'Xe ghép',
  senderId: '5120037640091200101',
  senderName: 'Lan',
  receivedAtMs: 0,
  sentAtMs: 0,
} as const;

/**
 * Both are 3000 signs long: 500 times three signs twice, and 500 times six.
 */
const hostilePosts = ['hp '.repeat(500) + 'hn '.repeat(500), 'hn di '.repeat(500)];

export default [
  {
    what: 'judge all offers by 50 filters',
    // If each filter read the text for itself, the ratio would approach 50; the target holds only
    // when most of the work is shared.
    run: () => judgeAll(filters),
    against: 'by one',
    other: () => judgeAll(filters.slice(0, 1)),
    atMost: 2.7,
  },
  {
    what: 'the same, filters that name places only',
    run: () => judgeAll(placeFilters),
    against: 'by one',
    other: () => judgeAll(placeFilters.slice(0, 1)),
    atMost: 2.9,
  },
  {
    what: 'judge one offer by 50 filters never seen before',
    run: () => judge(offers[0] ?? '', makeNewFilters()),
    against: 'all offers by known ones',
    other: () => judgeAll(filters),
    atMost: 1.6,
  },
  ...hostilePosts.map(post => ({
    what: `judge "${post.slice(0, 9)}...${post.slice(-9, -1)}" by them`,
    run: () => judge(post, filters),
    against: 'an ordinary post of that length',
    other: () => judge(ordinaryPost, filters),
    atMost: 10,
  })),
] satisfies Comparison[];
