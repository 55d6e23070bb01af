/*
 * Lists the filtered rides under a header that scrolls with them and holds the sums, the search
 * field and the status chips. Filters and draft belong to the owner: the header sends partial
 * changes up, and the new list comes back down as props. When an editor opens, its row is scrolled
 * to the top, and until it closes the list is held still and keeps its rows attached. An empty
 * list tells a history without rides apart from filters that match nothing.
 */
import {useEffect, useEffectEvent, useRef, useState} from 'react';
import {type FlatList, StyleSheet, useWindowDimensions, View} from 'react-native';
import type {RideStats} from '../../store/ride-income';
import type {RideRecord} from '../../store/ride-record';
import {Chip} from '../../ui/chip';
import {EmptyState} from '../../ui/empty-state';
import {withHaptic} from '../../ui/haptics';
import {HistoryIcon, SearchIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {LongList} from '../../ui/long-list';
import {RowGap} from '../../ui/row-gap';
import {TextField} from '../../ui/text-field';
import {SPACE} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import type {BookActions} from './book-actions';
import {HISTORY_STATUS_FILTER_OPTIONS, type HistoryFilters, isFiltered, NO_FILTERS} from './list-rides';
import type {RideEdit} from './ride-edit';
import {RideLine} from './ride-line';
import {RideSums} from './ride-sums';

interface RideListProps {
  /**
   * Already filtered. Its order is the order of the rows, and the scrolling counts its index in
   * it.
   */
  listed: readonly RideRecord[];
  /** Of the listed rides. */
  stats: RideStats;
  /** Also rides that are not listed. */
  hasHistory: boolean;
  filters: HistoryFilters;
  /**
   * Gets only the fields that change; the owner merges them into the others.
   */
  onFilter: (change: Partial<HistoryFilters>) => void;
  /** It can be taken no more. */
  isOver: (ride: RideRecord) => boolean;
  /**
   * One draft for the whole list, so at most one ride has its editor open. It is matched to its
   * row by id, not by place.
   */
  edit: RideEdit | null;
  actions: BookActions;
}

/** The sums, and below them the rides that they are made of. */
export function RideList({listed, stats, hasHistory, filters, onFilter, isOver, edit, actions}: RideListProps) {
  const isWide = useIsLandscapeWide();
  // Read once here and handed to the rows, instead of each row watching the window.
  const isNarrow = useWindowDimensions().width < 390;
  // Kept only to leave the rows and the header attached while the driver types a search.
  const [searchFocused, setSearchFocused] = useState(false);
  const list = useRef<FlatList<RideRecord>>(null);
  // With the third ride in the editor the index is 2. It is -1 without an editor, and also when
  // the edited ride has dropped out of the filtered list; then nothing scrolls.
  useScrollTo(list, edit ? listed.findIndex(({id}) => id === edit.id) : -1, edit?.id);
  return (
    <LongList
      ref={list}
      data={listed}
      keyExtractor={getId}
      renderItem={({item: ride}) => (
        <RideLine
          ride={ride}
          isOver={isOver(ride)}
          edit={edit?.id === ride.id ? edit : undefined}
          isNarrow={isNarrow}
          actions={actions}
        />
      )}
      ItemSeparatorComponent={RowGap}
      ListHeaderComponent={
        <View style={[styles.head, isWide && styles.wideHead]}>
          <View style={isWide && styles.half}>
            <RideSums stats={stats} foundCount={isFiltered(filters) ? listed.length : undefined} />
          </View>
          <View style={[styles.find, isWide && styles.half]}>
            <TextField
              icon={SearchIcon}
              label="Tìm theo tuyến, nhóm, SĐT, ghi chú..."
              value={filters.searchQuery}
              onChangeText={searchQuery => onFilter({searchQuery})}
              onClear={() => onFilter({searchQuery: ''})}
              clearLabel="Xoá từ tìm kiếm"
              returnKeyType="search"
              onFocus={() => setSearchFocused(true)}
              onBlur={() => setSearchFocused(false)}
            />
            <StatusChips count={listed.length} filters={filters} onFilter={onFilter} />
          </View>
        </View>
      }
      ListEmptyComponent={hasHistory ? <NothingFound onFilter={onFilter} /> : <NoHistory />}
      initialNumToRender={12}
      removeClippedSubviews={!edit && !searchFocused} // A field in a detached row loses its text.
      maintainVisibleContentPosition={edit ? HOLD : FOLLOW}
      onScrollToIndexFailed={stay}
      contentContainerStyle={styles.rides}
    />
  );
}

/**
 * The count is that of all listed rides, after period, status and search together, and not one for
 * each status. A chip sends the status alone, so the search and the period stay.
 */
function StatusChips({count, filters, onFilter}: Pick<RideListProps, 'filters' | 'onFilter'> & {count: number}) {
  return (
    <View style={styles.states}>
      <View role="radiogroup" aria-label="Trạng thái" style={styles.chips}>
        {HISTORY_STATUS_FILTER_OPTIONS.map(({key, label}) => (
          <Chip
            key={key}
            label={label}
            chosen={key === filters.statusFilter}
            onPress={withHaptic(() => onFilter({statusFilter: key}))}
            style={styles.chip}
          />
        ))}
      </View>
      <Txt kind="note" tone="soft" style={styles.count}>
        {count} cuốc
      </Txt>
    </View>
  );
}

/**
 * Offers no button, since with no rides at all clearing the filters would bring nothing.
 */
const NoHistory = () => (
  <EmptyState
    icon={HistoryIcon}
    title="Chưa có lịch sử cuốc xe"
    line="Các cuốc xe bạn nhận sẽ được tự động lưu và tổng hợp doanh thu tại đây."
  />
);

function NothingFound({onFilter}: Pick<RideListProps, 'onFilter'>) {
  const {showToast} = useOverlayToast();
  const resetHistoryFilters = () => {
    // The owner spreads this over the current filters, so each field that NO_FILTERS carries is
    // replaced at once, in a single change.
    onFilter(NO_FILTERS);
    showToast('Đã xoá bộ lọc lịch sử', 'success');
  };
  return (
    <EmptyState
      icon={HistoryIcon}
      title="Không tìm thấy cuốc phù hợp"
      line="Không có cuốc xe nào khớp với bộ lọc hoặc khoảng thời gian đang chọn."
      actions={[{label: 'Xoá bộ lọc', 'aria-label': 'Xoá bộ lọc lịch sử', onPress: resetHistoryFilters}]}
    />
  );
}

/** Brings a ride to the top when its editor has opened, so that the keyboard leaves all of it in view. */
function useScrollTo(list: {current: FlatList<RideRecord> | null}, index: number, id: string | undefined) {
  // Reads the index when the timer fires, not when it was set. If a new ride comes in above during
  // the wait and moves the edited one from 2 to 3, the list still goes to the right row. A plain
  // closure would keep the 2.
  const scroll = useEffectEvent(() => {
    if (index >= 0) list.current?.scrollToIndex({index, viewOffset: SPACE.sm});
  });
  // Depends on the id alone: later changes of the index, by new rides or another filter, must not
  // pull the list back while the driver is typing.
  useEffect(() => {
    if (id === undefined) return;
    const timer = setTimeout(scroll, 60); // The list first has to learn where its rows stand now.
    // Runs when another ride is opened, the editor closes or the list goes away, so a waiting
    // scroll does not come too late.
    return () => clearTimeout(timer);
  }, [id]);
}

/** The row is in view anyway: it was touched. */
const stay = () => {};

/** A new ride moves nothing of what the driver has scrolled to. */
const HOLD = {minIndexForVisible: 0};
/**
 * Without an editor a driver who is within 40 of the top is carried up to a new ride. HOLD lacks
 * this threshold, so an arriving ride does not pull the list away from the open editor.
 */
const FOLLOW = {...HOLD, autoscrollToTopThreshold: 40};

/**
 * Keys by id instead of index, so that a ride inserted above does not hand the state of one row to
 * another.
 */
const getId = ({id}: RideRecord) => id;

/**
 * The growing content fills the height of the sheet even with few rows, which gives the empty
 * state room. The automatic margin pushes the count to the right end of its line.
 */
const styles = StyleSheet.create({
  rides: {flexGrow: 1, paddingTop: SPACE.xs, paddingHorizontal: SPACE.lg, paddingBottom: SPACE.lg},
  head: {gap: SPACE.md, paddingBottom: SPACE.md},
  wideHead: {flexDirection: 'row'},
  half: {flex: 1},
  find: {gap: SPACE.sm},
  states: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.sm},
  chips: {flexDirection: 'row', flexWrap: 'wrap', maxWidth: '100%', gap: 6},
  chip: {gap: 6, paddingHorizontal: 9},
  count: {marginLeft: 'auto'},
});
