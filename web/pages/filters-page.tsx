/*
 * Shows the real filters' tab over an app that keeps its values in memory and is filled with
 * made-up groups, clusters and filters. makeApp does this once, in a fixed order: the groups are
 * discovered, then the saved state refers to them, and only then may an editor open, as it looks
 * for its filter by id. The address sets how much there is.
 */
import {useState} from 'react';
import {ROADS} from '../../peers/server/roads';
import {createApp} from '../../src/app/compose';
import {createPhone} from '../../src/app/phone';
import {FiltersTab} from '../../src/app/ui/filters-tab';
import type {RouteFilter} from '../../src/core/filters/route-filter';
import {buildRouteCorridor} from '../../src/core/geo/build-route-corridor';
import type {LocationCluster} from '../../src/core/places/clusters';
import {getDefaultLocationDictionary} from '../../src/core/places/location-dictionary';
import {nameByEnds} from '../../src/model/filters/filter-names';
import {createMemoryKeyValueBackend} from '../../src/store/key-value';
import {createDialogs, useAsk} from '../../src/ui/dialog';
import {createToasts, useOverlayToast} from '../../src/ui/toast';
import {shows} from '../scene';
import {SampleScreen} from './sample-page';

/**
 * The comma after T is needed in a TSX file, where a bare <T> would be read as a tag.
 */
const times = <T,>(count: number, make: (i: number) => T) => Array.from({length: count}, (_, i) => make(i));

/**
 * The tab of the filters as a driver of many years has it. In the address, `show` names what else there is to see:
 * `none`, `few` groups and filters, `new` and `saved` for an open editor, `road`.
 */
export function FiltersPage() {
  const {showToast} = useOverlayToast();
  const ask = useAsk();
  // The function form makes the app at the first render only; a new app at each one would lose
  // what was changed in the tab.
  const [app] = useState(() => makeApp(showToast, ask));
  return (
    <SampleScreen>
      <FiltersTab app={app} />
    </SampleScreen>
  );
}

/** The app itself, which never starts: it connects to nothing and remembers nothing. */
function makeApp(toast: ReturnType<typeof useOverlayToast>['showToast'], ask: ReturnType<typeof useAsk>) {
  const phone = createPhone(createToasts(), createDialogs());
  const {get: kvGet, set: kvSet, remove: kvRemove} = createMemoryKeyValueBackend();
  // The order counts: what follows the spread replaces the phone's own store, toast and questions
  // with those in memory and on this page.
  const app = createApp({...phone, nativeAdapter: {...phone.nativeAdapter, kvGet, kvSet, kvRemove}, toast, ask});
  const isNew = shows('none');
  // 300 groups from four names: the first four stay plain and later ones get their number, so 5
  // becomes `An Phú 5`. `none` goes before `few`. The ids begin with 730184000, and the sample
  // filters refer to the first three.
  const groups = times(isNew ? 0 : shows('few') ? 4 : 300, i => ({
    groupId: `73018400${i}`,
    groupName: `${GROUP_NAMES[i % GROUP_NAMES.length]}${i < GROUP_NAMES.length ? '' : ` ${i}`}`,
    preview: '',
    unread: false,
  }));
  // The five written filters and 45 made ones, or the five alone with `few`.
  const filters = [...FILTERS, ...times(shows('few') ? 0 : 45, makeFilter)];
  const clusters = times(shows('few') ? 3 : 24, makeCluster);
  app.groups.addDiscovered(groups);
  // Leaves out just the plain `An Phú`; `An Phú 5` and its like stay selected. Names are made from
  // the ends here because a filter such as f2 starts in a cluster, whose name is known only from
  // the list of clusters.
  app.saved.change(state => ({
    ...state,
    selectedZaloGroupIds: groups.filter(({groupName}) => groupName !== 'An Phú').map(({groupId}) => groupId),
    filters: isNew ? [] : filters.map(one => ({...one, name: nameByEnds(one, clusters)})),
    disabledFilterIds: ['f3'],
    locationClusters: isNew ? [] : clusters,
    globalRejectKeywords: isNew ? [] : ['gửi đồ', 'xe máy', 'ghép 1 ghế'],
    driverProfile: {...state.driverProfile, vehicleSeats: isNew ? 0 : 7},
    liveCorridor: shows('road') ? makeRoad() : null,
  }));
  // After the saved state, since f2 must be there before its editor opens. The page does not wait
  // for the opening.
  if (shows('new')) void app.filters.openNewFilterEditor();
  if (shows('saved')) void app.filters.openEditor({id: 'f2'});
  return app;
}

const GROUP_NAMES = [
  'Sân bay Nội Bài 24/7',
  'An Phú',
  'Xe ghép Hà Nội - Hải Phòng',
  'Hội lái xe ghép Hải Dương – Hà Nội – Sân bay Nội Bài uy tín giá tốt',
];

/**
 * A whole filter with plain values, of which `more` replaces some. The empty name is filled in by
 * makeApp.
 */
const filter = (id: string, more: Partial<RouteFilter>): RouteFilter => ({
  id,
  name: '',
  mode: 'visual',
  originIds: [],
  destIds: [],
  allowWaypoints: true,
  antiReverseEnabled: true,
  autoAccept: false,
  replyTemplate: 'ok',
  ...more,
});

/**
 * f2 allows two groups: `An Phú`, which is not selected, and `left`, which no group here has as
 * its id. f3 is the disabled one. f4 has a pattern and no ends.
 */
const FILTERS = [
  filter('f0', {
    originIds: ['noi_bai'],
    destIds: ['ha_noi'],
    minPriceVnd: 250_000,
    enabledGroupIds: ['730184000', '730184001', '730184002'],
  }),
  filter('f1', {
    originIds: ['ha_noi'],
    destIds: ['hai_phong'],
    minPriceVnd: 700_000,
    freeCommissionOnly: true,
    timeWindows: [
      {startMinute: 360, endMinute: 480},
      {startMinute: 990, endMinute: 1140},
      {startMinute: 1260, endMinute: 1380},
    ],
  }),
  filter('f2', {
    originClusterIds: ['c0'],
    originTerms: ['Times City'],
    destIds: ['noi_bai'],
    minPriceVnd: 250_000,
    autoAccept: true,
    autoAcceptMaxCount: 2,
    rejectKeywords: ['gửi đồ', 'xe máy'],
    timeWindows: [{startMinute: 300, endMinute: 1320}],
    enabledGroupIds: ['730184001', 'left'],
  }),
  filter('f3', {originIds: ['ha_noi'], destIds: ['nam_dinh'], timeWindows: [{startMinute: 1080, endMinute: 1410}]}),
  filter('f4', {mode: 'advanced', wildcardPattern: 'Times City * Nội Bài', minPriceVnd: 280_000}),
];

/**
 * Takes its start from the dictionary by turns, beginning again when the entries run out; an empty
 * dictionary gives an empty id. Prices rise by 10,000, from 200,000 to 640,000 for the 45th.
 */
function makeFilter(i: number): RouteFilter {
  const {entries} = getDefaultLocationDictionary();
  return filter(`more_${i}`, {
    originIds: [entries[i % entries.length]?.id ?? ''],
    destTerms: [`Khu đô thị số ${i + 1}`],
    minPriceVnd: 200_000 + i * 10_000,
  });
}

/**
 * Five terms and up to five more: `c0` has five, `c5` ten, `c6` five again.
 */
const makeCluster = (i: number): LocationCluster => ({
  id: `c${i}`,
  name: i === 0 ? 'Tây Hà Nội' : `Khu hay chạy số ${i + 1}`,
  terms: ['Mỹ Đình', 'Cầu Giấy', 'Hà Đông', 'Nhổn', 'Hoài Đức', ...times(i % 6, n => `Phường ${n + 1}`)],
});

/**
 * The ends are the first and last point of the road's own line, so they lie exactly on it. Without
 * a road or points it throws, which only `road` in the address can bring about.
 */
function makeRoad() {
  const points = ROADS[0]?.line.points ?? [];
  const [origin, dest] = [points[0], points.at(-1)];
  if (!origin || !dest) throw new Error('The local server has no road');
  return {
    corridor: buildRouteCorridor({originName: 'Hà Nội', destName: 'Hải Phòng', origin, dest, polyline: points}),
    maxCorridorWidthKm: 5,
    maxBacktrackKm: 0.5,
    maxDetourKm: 10,
    minPriceVnd: 200_000,
    autoAccept: false,
    allowUnknownLocation: true,
    detourCheckMode: 'always' as const,
    verifyDetourViaServer: true,
  };
}
