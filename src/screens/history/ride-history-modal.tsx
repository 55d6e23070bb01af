import {type Dispatch, memo, type ReactNode, type SetStateAction, useEffect, useMemo, useRef, useState} from 'react';
import {FlatList, Share, useWindowDimensions, View} from 'react-native';
import {attemptAsync} from '../../base/attempt';
import {computeFilteredRideStats} from '../../store/ride-income';
import type {RideRecord} from '../../store/ride-record';
import {Button, IconButton} from '../../ui/button';
import {Chip} from '../../ui/chip';
import {useAsk} from '../../ui/dialog';
import {EmptyState} from '../../ui/empty-state';
import {hapticLight, hapticMedium, withHaptic} from '../../ui/haptics';
import {HistoryIcon, SearchIcon, ShareIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {SegmentedControl} from '../../ui/segmented-control';
import {Sheet} from '../../ui/sheet';
import {TextField} from '../../ui/text-field';
import {SPACE, themed} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import {drawScroller} from '../../ui/visible-scroll-view';
import {
  HISTORY_PERIOD_OPTIONS,
  HISTORY_STATUS_FILTER_OPTIONS,
  type HistoryFilters,
  isFiltered,
  listRides,
} from './list-rides';
import type {RideHistoryProps} from './props';
import {buildReconciliationReport} from './reconciliation-report';
import {createBookActions} from './ride-actions';
import type {RideEdit} from './ride-edit';
import {RideLine} from './ride-line';
import {RideSums} from './ride-sums';

/** What the driver earned, and with whom. It opens again with the filters that he left, and without an editor. */
export const RideHistoryModal = memo(function RideHistoryModal({visible, ...book}: RideHistoryProps) {
  const [filters, setFilters] = useState(FIRST);
  return visible && <OpenBook {...book} filters={filters} setFilters={setFilters} />;
});

const FIRST: HistoryFilters = {historyPeriod: 'today', statusFilter: 'ALL', searchQuery: ''};

interface OpenBookProps extends Omit<RideHistoryProps, 'visible'> {
  filters: HistoryFilters;
  setFilters: Dispatch<SetStateAction<HistoryFilters>>;
}

function OpenBook({history, handlers, filters, setFilters}: OpenBookProps) {
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const isNarrow = useWindowDimensions().width < 390;
  const [openedAtMs] = useState(Date.now);
  const [searchFocused, setSearchFocused] = useState(false);
  const [edit, setEdit] = useState<RideEdit | null>(null);
  const ask = useAsk();
  const {showToast} = useOverlayToast();
  const actions = useMemo(() => createBookActions({handlers, ask, showToast, setEdit}), [handlers, ask, showToast]);

  const listed = useMemo(() => listRides(history, filters, openedAtMs), [history, filters, openedAtMs]);
  const stats = useMemo(() => computeFilteredRideStats(listed), [listed]);
  const {historyPeriod, statusFilter, searchQuery} = filters;
  const filterActive = isFiltered(filters);
  const change = (some: Partial<HistoryFilters>) => setFilters(before => ({...before, ...some}));
  const {acceptedCount, completedCount} = stats;

  const list = useRef<FlatList<RideRecord>>(null);
  const editedIndex = edit ? listed.findIndex(({id}) => id === edit.id) : -1;
  useScrollTo(list, edit?.id, editedIndex);

  async function shareReconciliationReport() {
    hapticMedium();
    const report = buildReconciliationReport(historyPeriod, statusFilter, searchQuery, listed, stats);
    await attemptAsync(() => Share.share(report), null); // He sees himself that nothing was sent.
  }

  const period = (
    <SegmentedControl
      options={HISTORY_PERIOD_OPTIONS}
      value={historyPeriod}
      onChange={key => {
        hapticLight();
        change({historyPeriod: key});
      }}
      style={isWide ? styles.periodInHead : styles.period}
    />
  );
  const share = {'aria-label': 'Chia sẻ báo cáo đối soát', onPress: () => void shareReconciliationReport()};
  return (
    <Sheet
      visible
      fills
      ground="page"
      height={0.94}
      maxWidth={840}
      title="Lịch sử & Đối soát"
      line={
        filterActive
          ? `Đang lọc: ${listed.length} cuốc · ${acceptedCount} đã nhận`
          : `${acceptedCount} cuốc đã nhận · ${completedCount} hoàn thành`
      }
      aside={
        // In the holder the editor's buttons need the room.
        !(isWide && edit) && (
          <>
            {isWide && period}
            {isNarrow ? (
              <IconButton icon={ShareIcon} label={share['aria-label']} onPress={share.onPress} />
            ) : (
              <Button small haptic={false} label="Chia sẻ" {...share} style={styles.share} />
            )}
          </>
        )
      }
      onClose={() => void actions.requestClose(edit)}
      closeLabel="Đóng"
      scrolls={false}
      footer={
        edit && (
          <>
            <Button label="Huỷ" onPress={actions.closeEditor} style={styles.cancel} />
            <Button
              look="primary"
              haptic={false}
              label="Lưu đối soát"
              onPress={() => actions.saveRecordEdits(edit)}
              style={styles.save}
            />
          </>
        )
      }
    >
      {!isWide && period}
      <FlatList
        ref={list}
        data={listed}
        keyExtractor={getId}
        renderItem={({item: ride}) => (
          <RideLine ride={ride} edit={edit?.id === ride.id ? edit : undefined} isNarrow={isNarrow} actions={actions} />
        )}
        renderScrollComponent={drawScroller}
        ListHeaderComponent={
          <View style={[styles.head, isWide && styles.wideHead]}>
            <View style={isWide && styles.half}>
              <RideSums stats={stats} foundCount={filterActive ? listed.length : undefined} />
            </View>
            <View style={[styles.find, isWide && styles.half]}>
              <TextField
                icon={SearchIcon}
                label="Tìm theo tuyến, nhóm, SĐT, ghi chú..."
                value={searchQuery}
                onChangeText={text => change({searchQuery: text})}
                onClear={() => change({searchQuery: ''})}
                clearLabel="Xoá từ tìm kiếm"
                returnKeyType="search"
                onFocus={() => setSearchFocused(true)}
                onBlur={() => setSearchFocused(false)}
              />
              <View style={styles.states}>
                <View role="radiogroup" aria-label="Trạng thái" style={styles.chips}>
                  {HISTORY_STATUS_FILTER_OPTIONS.map(({key, label}) => (
                    <Chip
                      key={key}
                      label={label}
                      chosen={key === statusFilter}
                      onPress={withHaptic(() => change({statusFilter: key}))}
                      style={styles.chip}
                    />
                  ))}
                </View>
                <Txt kind="note" tone="soft" style={styles.count}>
                  {listed.length} cuốc
                </Txt>
              </View>
            </View>
          </View>
        }
        ListEmptyComponent={
          <NoRides
            hasHistory={history.length > 0}
            onReset={() => {
              change({...FIRST, historyPeriod: 'all'});
              showToast('Đã xoá bộ lọc lịch sử', 'success');
            }}
          />
        }
        initialNumToRender={12}
        maxToRenderPerBatch={12}
        windowSize={7}
        removeClippedSubviews={!edit && !searchFocused} // A field in a detached row loses its text.
        maintainVisibleContentPosition={edit ? HOLD : FOLLOW}
        contentContainerStyle={styles.rides}
      />
    </Sheet>
  );
}

function NoRides({hasHistory, onReset}: {hasHistory: boolean; onReset: () => void}): ReactNode {
  if (!hasHistory) {
    return (
      <EmptyState
        icon={HistoryIcon}
        title="Chưa có lịch sử cuốc xe"
        line="Các cuốc xe bạn nhận sẽ được tự động lưu và tổng hợp doanh thu tại đây."
      />
    );
  }
  return (
    <EmptyState
      icon={HistoryIcon}
      title="Không tìm thấy cuốc phù hợp"
      line="Không có cuốc xe nào khớp với bộ lọc hoặc khoảng thời gian đang chọn."
      actions={[{label: 'Xoá bộ lọc', 'aria-label': 'Xoá bộ lọc lịch sử', onPress: onReset}]}
    />
  );
}

/** Brings a ride to the top when its editor has opened, so that the keyboard leaves all of it in view. */
function useScrollTo(list: {current: FlatList<RideRecord> | null}, id: string | undefined, index: number) {
  const place = useRef(index);
  place.current = index;
  useEffect(() => {
    if (id === undefined) return;
    // The list first has to learn where its rows stand now.
    const timer = setTimeout(() => {
      if (place.current >= 0) list.current?.scrollToIndex({index: place.current, viewOffset: SPACE.sm});
    }, 60);
    return () => clearTimeout(timer);
  }, [id, list]);
}

/** A new ride moves nothing of what the driver has scrolled to. */
const HOLD = {minIndexForVisible: 0};
const FOLLOW = {...HOLD, autoscrollToTopThreshold: 40};

const getId = ({id}: RideRecord) => id;

const useStyles = themed(() => ({
  period: {marginHorizontal: SPACE.lg, marginBottom: SPACE.sm},
  periodInHead: {width: 340},
  share: {paddingHorizontal: SPACE.lg, borderColor: 'transparent', borderRadius: 999},
  cancel: {flex: 1},
  save: {flex: 1.7},
  rides: {flexGrow: 1, gap: SPACE.md, paddingTop: SPACE.xs, paddingHorizontal: SPACE.lg, paddingBottom: SPACE.lg},
  head: {gap: SPACE.md},
  wideHead: {flexDirection: 'row'},
  half: {flex: 1},
  find: {gap: SPACE.sm},
  states: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: SPACE.sm,
  },
  chips: {flexDirection: 'row', gap: 6},
  chip: {gap: 6, paddingHorizontal: 9},
  count: {marginLeft: 'auto'},
}));
