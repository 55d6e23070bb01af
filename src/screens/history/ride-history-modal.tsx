/*
 * Shows the ride history in a sheet: the filters pick rides from the history, the picked rides are
 * summed, and both results go to the list and to the shared report. The filters live in the outer
 * component, while the moment of opening and the draft of the editor live in the inner one, which
 * is mounted only while the sheet is visible. What the driver does to a ride goes out through one
 * actions object, built from the handlers, the dialog, the toast and the setter of the draft.
 */
import {type Dispatch, memo, type SetStateAction, useMemo, useState} from 'react';
import {StyleSheet, useWindowDimensions} from 'react-native';
import {isExpired} from '../../ride/ride-state';
import {lastPostedAtMs} from '../../store/ride-history';
import {computeFilteredRideStats} from '../../store/ride-income';
import type {RideRecord} from '../../store/ride-record';
import {Button, IconButton} from '../../ui/button';
import {useAsk} from '../../ui/dialog';
import {hapticLight} from '../../ui/haptics';
import {ShareIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {SegmentedControl} from '../../ui/segmented-control';
import {Sheet} from '../../ui/sheet';
import {RADIUS, SPACE} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {createBookActions} from './book-actions';
import {HISTORY_PERIOD_OPTIONS, type HistoryFilters, isFiltered, listRides, NO_FILTERS} from './list-rides';
import type {RideHistoryProps} from './props';
import {buildReconciliationReport} from './reconciliation-report';
import type {RideEdit} from './ride-edit';
import {RideList} from './ride-list';

/** What the driver earned, and with whom. It opens again with the filters that he left, and without an editor. */
export const RideHistoryModal = memo(function RideHistoryModal({visible, ...book}: RideHistoryProps) {
  // Kept out of OpenBook, whose state is dropped as soon as visible turns false. The period starts
  // at today, whatever NO_FILTERS carries.
  const [filters, setFilters] = useState<HistoryFilters>({...NO_FILTERS, historyPeriod: 'today'});
  return visible && <OpenBook {...book} filters={filters} setFilters={setFilters} />;
});

interface OpenBookProps extends Omit<RideHistoryProps, 'visible'> {
  filters: HistoryFilters;
  setFilters: Dispatch<SetStateAction<HistoryFilters>>;
}

function OpenBook({history, cardExpireMinutes, handlers, filters, setFilters}: OpenBookProps) {
  const isWide = useIsLandscapeWide();
  const isNarrow = useWindowDimensions().width < 390;
  // React calls the passed function once, at mounting. The list and the expiry check share this
  // moment, so time alone moves no ride out of its period or past its expiry while the sheet is
  // open; the next opening takes a fresh one.
  const [openedAtMs] = useState(Date.now);
  const [edit, setEdit] = useState<RideEdit | null>(null);
  const ask = useAsk();
  const {showToast} = useOverlayToast();
  // The object stays the same until a handler, ask or showToast changes, so the memoized rows that
  // receive it are not drawn again for each key typed in the search. The setter of a state never
  // changes and needs no place among the dependencies.
  const actions = useMemo(() => createBookActions({handlers, ask, showToast, setEdit}), [handlers, ask, showToast]);

  const listed = useMemo(() => listRides(history, filters, openedAtMs), [history, filters, openedAtMs]);
  // This function is new at each render, which does no harm to the memoized rows: they get its
  // true or false, not the function.
  const isOver = (ride: RideRecord) => isExpired(lastPostedAtMs(ride), openedAtMs, cardExpireMinutes);
  const stats = useMemo(() => computeFilteredRideStats(listed), [listed]);
  const {historyPeriod, statusFilter, searchQuery} = filters;
  const filterActive = isFiltered(filters);
  // Merges into the newest filters instead of those of this render, so two changes in quick
  // succession both survive, and a new status keeps the period and the search.
  const change = (some: Partial<HistoryFilters>) => setFilters(before => ({...before, ...some}));
  const {acceptedCount, completedCount} = stats;

  // Takes the same list and sums that are on the screen, so the report follows the active filters.
  const shareReconciliationReport = () =>
    actions.shareReport(buildReconciliationReport(historyPeriod, statusFilter, searchQuery, listed, stats));

  // Made once and put in one of two places: beside the title on a wide screen, above the list
  // otherwise.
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
  // Serves both forms of the button: below a width of 390 an icon that takes the spoken label as
  // its label, else a button with a shorter visible text.
  const share = {'aria-label': 'Chia sẻ báo cáo đối soát', onPress: shareReconciliationReport};
  return (
    <Sheet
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
      backdropLabel="Đóng cửa sổ lịch sử"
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
      <RideList
        listed={listed}
        stats={stats}
        hasHistory={history.length > 0}
        filters={filters}
        onFilter={change}
        isOver={isOver}
        edit={edit}
        actions={actions}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  period: {marginHorizontal: SPACE.lg, marginBottom: SPACE.sm},
  periodInHead: {width: 340},
  share: {paddingHorizontal: SPACE.lg, borderColor: 'transparent', borderRadius: RADIUS.pill},
  cancel: {flex: 1},
  save: {flex: 1.7},
});
