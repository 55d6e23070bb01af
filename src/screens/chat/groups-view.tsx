/*
 * Draws the screen on which the driver picks the groups he follows: a title bar, a search with
 * filters, the list of rows and a closing button. Search text, filter and the open filter bar
 * belong to the parent; the search part sends patches, which `change` merges into that state. The
 * list order comes from a remembered steady listing, whereas ticks and status texts are worked out
 * afresh as rows are drawn. On a wide landscape screen the search and the closing part stand
 * beside the list, otherwise above and below it.
 */
import {useState} from 'react';
import {useWindowDimensions, View} from 'react-native';
import type {ChatGroup} from '../../model/chat/group-settings';
import {findRuleOf} from '../../store/group-rules';
import {Button, IconButton} from '../../ui/button';
import {EmptyState} from '../../ui/empty-state';
import {hapticLight, hapticSuccess, withHaptic} from '../../ui/haptics';
import {ArrowLeftIcon, RefreshIcon, SearchIcon, SettingsGearIcon, SlidersIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {LongList} from '../../ui/long-list';
import {SegmentedControl} from '../../ui/segmented-control';
import {ShimmerBox} from '../../ui/shimmer-box';
import {TextField} from '../../ui/text-field';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {OverlayToastBanner} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import {useBack} from '../../ui/use-back';
import {GroupRow} from './group-row';
import {
  createSteadyRows,
  describeGroupStatus,
  type GroupFilter,
  type GroupSearch,
  isGroupWatched,
  keyOfGroup,
} from './group-rows';
import type {GroupsProps, MessengerHandlers} from './props';

/** Stays while the driver looks at something else in the tab. */
interface GroupsViewState extends GroupSearch {
  /**
   * What the driver last asked for; the bar also shows without it while a filter other than ALL is
   * on.
   */
  groupFilterBarOpen: boolean;
}

export const FIRST_GROUPS_VIEW: GroupsViewState = {groupSearch: '', groupFilter: 'ALL', groupFilterBarOpen: false};

interface GroupsViewProps extends GroupsProps {
  state: GroupsViewState;
  /**
   * Takes the whole next state, not a patch.
   */
  onChangeState: (state: GroupsViewState) => void;
  handlers: MessengerHandlers;
}

/** Which of the account's groups the driver hears. There may be hundreds, and most of them begin alike. */
export function GroupsView(props: GroupsViewProps) {
  const {knownGroups, selectedGroupIds, groupRules, isLoadingGroups, handlers} = props;
  const {groupSearch, groupFilter, groupFilterBarOpen} = props.state;
  // Patches start from the state of this render, so fields that change together belong in one
  // call; of two calls in a row, the second would bring back the old value of the first.
  const change = (patch: Partial<GroupsViewState>) => props.onChangeState({...props.state, ...patch});
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const isBroad = useWindowDimensions().width >= 600;
  // React runs `createSteadyRows` once for the initial value and keeps the function it returns,
  // with its memory of the last listing. Calling `createSteadyRows` during each render would lose
  // that memory and let rows jump. A remounted view starts with a fresh order.
  const [listRows] = useState(createSteadyRows);
  // The facts come as a function so that they are gathered only for a fresh listing; while search
  // and groups stay the same, a tick costs no new sorting.
  const rows = listRows(knownGroups, {groupSearch, groupFilter}, () => ({
    isWatched: group => isGroupWatched(selectedGroupIds, group),
    findRule: group => findRuleOf(groupRules, group),
    lastMessageTimes: handlers.lastMessageTimes(),
  }));

  // One press undoes one step. With the filter bar open and 'da nang' typed, the first closes the
  // bar, the second clears the text, and the third leaves for the inbox. The chosen filter is not
  // reset, and a search of blanks counts as none.
  useBack(() => {
    if (groupFilterBarOpen) change({groupFilterBarOpen: false});
    else if (groupSearch.trim()) change({groupSearch: ''});
    else handlers.openInbox();
    return true;
  });

  const search = <Search {...props} rows={rows} onChange={change} />;
  const list = (
    <LongList
      data={rows}
      keyExtractor={keyOfGroup}
      renderItem={({item: group}) => {
        // Read at drawing time and not taken from the listing, so a tick shows at once though the
        // row keeps its place.
        const isOn = isGroupWatched(selectedGroupIds, group);
        const rule = findRuleOf(groupRules, group);
        return (
          <GroupRow
            group={group}
            isOn={isOn}
            isVip={rule?.mode === 'VIP'}
            isMuted={rule?.mode === 'MUTED'}
            line={describeGroupStatus(isOn, rule, props)}
            handlers={handlers}
          />
        );
      }}
      ListEmptyComponent={isLoadingGroups ? <Placeholders /> : <NoGroups onScanGroups={handlers.onScanGroups} />}
      removeClippedSubviews
      contentContainerStyle={[styles.rows, isWide && styles.rowsBeside, rows.length === 0 && styles.empty]}
    />
  );
  const done = <Done {...props} />;
  // Below 600 the narrow layout takes the full width; from 600 on its column is centred and capped
  // at 720.
  return (
    <View style={styles.screen}>
      <Bar {...props} />
      {isWide ? (
        <View style={styles.columns}>
          {list}
          <View style={styles.aside}>
            <View style={styles.part}>{search}</View>
            <View style={styles.part}>{done}</View>
          </View>
        </View>
      ) : (
        <>
          <View style={[styles.column, isBroad && styles.broad]}>
            <View style={styles.head}>{search}</View>
            {list}
          </View>
          <View style={styles.foot}>{done}</View>
        </>
      )}
    </View>
  );
}

function Bar({watchedGroups, knownGroups, isLoadingGroups, handlers}: GroupsViewProps) {
  const styles = useStyles();
  return (
    <View style={styles.bar}>
      <IconButton bare icon={ArrowLeftIcon} label="Quay lại Tin nhắn" onPress={withHaptic(handlers.openInbox)} />
      <View style={styles.title}>
        <OverlayToastBanner insidePane>
          <Txt kind="title" role="heading" lines={1}>
            Chọn nhóm ({watchedGroups.length}/{knownGroups.length})
          </Txt>
        </OverlayToastBanner>
      </View>
      <IconButton
        bare
        icon={RefreshIcon}
        label="Cập nhật danh sách nhóm"
        busy={isLoadingGroups}
        onPress={withHaptic(handlers.onScanGroups)}
      />
    </View>
  );
}

interface SearchProps extends GroupsViewProps {
  /** What it has found. */
  rows: readonly ChatGroup[];
  onChange: (patch: Partial<GroupsViewState>) => void;
}

/** Finds groups by name or by how the driver treats them, and ticks all that it has found. */
function Search({state, rows, watchedGroups, selectedGroupIds, onChange, handlers}: SearchProps) {
  const {groupSearch, groupFilter, groupFilterBarOpen} = state;
  const styles = useStyles();
  const isFiltered = groupFilter !== 'ALL';
  const isNarrowed = isFiltered || groupSearch.trim() !== '';
  // An active filter keeps the bar in sight even when it was closed, so rows are not held back
  // without a visible cause.
  const showsFilters = groupFilterBarOpen || isFiltered;
  // `every` is true for an empty list, hence the check of the length.
  const areAllOn = rows.length > 0 && rows.every(group => isGroupWatched(selectedGroupIds, group));
  // Ticking all concerns the rows found. Unticking passes these rows only when the list is
  // narrowed and all of them are ticked; otherwise it passes undefined and leaves the extent to
  // the handler. Three found and all ticked gives those three, whereas two ticked of three gives
  // undefined.
  return (
    <>
      <View style={styles.search}>
        <View style={styles.field}>
          <TextField
            label="Tìm tên nhóm..."
            icon={SearchIcon}
            value={groupSearch}
            onChangeText={text => onChange({groupSearch: text})}
            onClear={() => onChange({groupSearch: ''})}
            clearLabel="Xoá từ khoá tìm nhóm"
          />
        </View>
        <View>
          <IconButton
            icon={SlidersIcon}
            label="Lọc danh sách nhóm"
            aria-expanded={showsFilters}
            tone={showsFilters ? 'accent' : 'plain'}
            style={styles.filterButton}
            onPress={withHaptic(() => onChange({groupFilterBarOpen: !groupFilterBarOpen}))}
          />
          {isFiltered && <View style={styles.dot} />}
        </View>
      </View>
      {rows.length > 0 && (
        <View style={styles.tools}>
          {!areAllOn && (
            <Button look="plain" tone="accent" label="Chọn tất cả" onPress={() => handlers.watchGroups(rows)} />
          )}
          {(areAllOn || watchedGroups.length > 0) && (
            <Button
              look="plain"
              tone="bad"
              label="Bỏ chọn hết"
              onPress={() => handlers.unwatchAll(areAllOn && isNarrowed ? rows : undefined)}
            />
          )}
        </View>
      )}
      {showsFilters && (
        <SegmentedControl
          options={FILTERS}
          value={groupFilter}
          onChange={filter => {
            hapticLight();
            onChange({groupFilter: filter});
          }}
        />
      )}
    </>
  );
}

/** How many are ticked, and the way back to their messages. */
function Done({watchedGroups, handlers}: GroupsViewProps) {
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const count = watchedGroups.length;
  // False when nothing is ticked, which React draws as nothing. On a wide screen it stands on its
  // own under the count, otherwise beside it.
  const settings = count > 0 && (
    <Button
      look={isWide ? 'neutral' : 'plain'}
      tone="plain"
      icon={SettingsGearIcon}
      label="Cấu hình"
      onPress={() => handlers.openSheet({kind: 'groups', groups: watchedGroups})}
    />
  );
  return (
    <>
      <View style={styles.summary}>
        <Txt kind="note" tone="soft" style={[styles.told, isWide && styles.center]}>
          {count > 0 ? `Đã chọn ${count} nhóm hiển thị` : 'Tích vào ô chọn các nhóm muốn hiển thị'}
        </Txt>
        {!isWide && settings}
      </View>
      {isWide && settings}
      <Button
        big
        look={count > 0 ? 'primary' : 'neutral'}
        label={count > 0 ? `Xong · Hiển thị ${count} nhóm` : 'Quay lại Tin nhắn'}
        haptic={false}
        onPress={() => {
          // The button's own haptic is off, as this one replaces it.
          hapticSuccess();
          handlers.openInbox();
        }}
      />
    </>
  );
}

/**
 * Segments stand in this order. A filter missing here would still compile, unlike in the record
 * that applies the filters.
 */
const FILTERS: readonly {key: GroupFilter; label: string}[] = [
  {key: 'ALL', label: 'Tất cả'},
  {key: 'WATCHED', label: 'Đã chọn'},
  {key: 'UNWATCHED', label: 'Chưa chọn'},
  {key: 'VIP', label: 'VIP'},
];

/**
 * Also appears when a search or filter matches nothing, not just before the first load.
 */
const NoGroups = ({onScanGroups}: Pick<MessengerHandlers, 'onScanGroups'>) => (
  <EmptyState
    title="Chưa có nhóm phù hợp"
    line="Chạm nút tải lại ở góc trên phải để đồng bộ danh sách nhóm Zalo của bạn."
    actions={[{label: 'Tải danh sách nhóm', onPress: onScanGroups}]}
  />
);

/**
 * Six rows stand in while groups load and none can be shown; with rows present the list stays as
 * it is.
 */
function Placeholders() {
  const styles = useStyles();
  return ['1', '2', '3', '4', '5', '6'].map(key => (
    <View key={key} style={styles.fake}>
      <ShimmerBox style={styles.fakeCircle} />
      <View style={styles.fakeTexts}>
        <ShimmerBox style={styles.fakeName} />
        <ShimmerBox style={styles.fakeLine} />
      </View>
    </View>
  ));
}

/**
 * `aside` needs no left padding because the rows beside it already keep a right margin, and
 * `fakeCircle` has the size 36 of a real row's avatar.
 */
const useStyles = themed(colors => ({
  screen: {flex: 1},
  bar: {
    zIndex: 1,
    minHeight: 58,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.xs,
    paddingHorizontal: SPACE.xs,
    borderBottomWidth: 1,
    borderColor: colors.hairline,
  },
  title: {flex: 1},

  column: {flex: 1},
  broad: {width: '100%', maxWidth: 720, alignSelf: 'center'},
  head: {gap: SPACE.sm, padding: SPACE.md, paddingTop: SPACE.sm, paddingBottom: SPACE.sm},
  search: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  field: {flex: 1},
  filterButton: {width: 48, height: 48},
  dot: {
    position: 'absolute',
    top: 8,
    right: 8,
    width: 8,
    height: 8,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.gold,
  },
  tools: {flexDirection: 'row', justifyContent: 'space-between'},

  rows: {
    marginHorizontal: SPACE.md,
    overflow: 'hidden',
    borderRadius: RADIUS.lg,
    backgroundColor: colors.surface,
  },
  empty: {flexGrow: 1},
  rowsBeside: {marginVertical: SPACE.md, marginRight: SPACE.md},

  foot: {
    gap: SPACE.sm,
    paddingVertical: SPACE.sm,
    paddingHorizontal: SPACE.lg,
    borderTopWidth: 1,
    borderColor: colors.hairline,
    backgroundColor: colors.surface,
  },
  summary: {flexDirection: 'row', alignItems: 'center', gap: SPACE.md},
  told: {flex: 1},
  center: {textAlign: 'center'},

  columns: {flex: 1, flexDirection: 'row'},
  aside: {width: 304, justifyContent: 'space-between', padding: SPACE.md, paddingLeft: 0},
  part: {gap: SPACE.sm},

  fake: {minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: SPACE.md, paddingHorizontal: SPACE.lg},
  fakeCircle: {width: 36, height: 36, borderRadius: RADIUS.pill},
  fakeTexts: {flex: 1, gap: 6},
  fakeName: {width: '70%', height: 16},
  fakeLine: {width: '40%', height: 12},
}));
