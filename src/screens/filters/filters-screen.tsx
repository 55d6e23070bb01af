import {memo, useMemo, useState} from 'react';
import {useWindowDimensions, View} from 'react-native';
import {SAMPLE_TEST_MESSAGES} from '../../core/filters/sample-messages';
import type {End} from '../../model/filters/filter-draft';
import type {SampleGroup} from '../../ride/sample-report';
import {MAX_FILTERS} from '../../store/route-filters';
import {Button, IconButton} from '../../ui/button';
import {hapticLight, withHaptic} from '../../ui/haptics';
import {MoreVerticalIcon} from '../../ui/icons';
import {useOneModal} from '../../ui/one-modal';
import {SegmentedControl} from '../../ui/segmented-control';
import {TabScreenHeader} from '../../ui/tab-screen-header';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {listActiveSlots} from './busy-hours';
import {ClusterStore} from './cluster-store';
import {FilterEditor} from './filter-editor';
import {FilterList} from './filter-list';
import {GlobalSettings} from './global-settings';
import {FilterGroupPicker, SampleGroupPicker} from './group-picker';
import {MessageTester, type Sample} from './message-tester';
import type {FiltersProps} from './props';
import {SmartRoad} from './smart-road';

type Mode = 'smart' | 'manual';

/** Opened out of the editor or the tester, which comes back after it. */
type InnerSheet = {kind: 'clusters'; end: End} | {kind: 'groups'};

/** Which rides the driver wants: along the road that he is driving, or by the routes that he has written down. */
export const VisualRouteBuilderScreen = memo(function VisualRouteBuilderScreen(props: FiltersProps) {
  const {filters, draft, groups, liveCorridor, locationClusters, handlers} = props;
  const styles = useStyles();
  const isBroad = useWindowDimensions().width >= 680;
  const [mode, setMode] = useState<Mode>('smart');
  const [sheet, setSheet] = useState<'settings' | 'tester' | null>(null);
  const [inner, setInner] = useState<InnerSheet | null>(null);
  const shown = useOneModal(inner?.kind ?? (draft ? 'editor' : sheet));
  const [open] = useState(() => ({
    clusters: (end: End) => setInner({kind: 'clusters', end}),
    groups: () => setInner({kind: 'groups'}),
  }));
  const closeInner = () => setInner(null);

  const [search, setSearch] = useState('');
  const [keyword, setKeyword] = useState('');
  const [sample, setSample] = useState<Sample>({text: SAMPLE_TEST_MESSAGES[0]?.text ?? '', group: null});
  const groupNames = useMemo(() => new Map(groups.map(({id, name}) => [id, name])), [groups]);

  return (
    <View style={styles.screen}>
      <Header {...props} mode={mode} onOpenSettings={() => setSheet('settings')} />
      <View style={[styles.modes, isBroad && styles.broad]}>
        <SegmentedControl<Mode>
          options={[
            {key: 'smart', label: liveCorridor ? 'Chạy tuyến · Bật' : 'Thông minh (GPS)'},
            {key: 'manual', label: `Thủ công (${filters.length})`},
          ]}
          value={mode}
          onChange={chosen => {
            hapticLight();
            setMode(chosen);
          }}
        />
      </View>
      <View style={[styles.body, isBroad && styles.broad]}>
        {mode === 'smart' ? (
          <SmartRoad
            liveCorridor={liveCorridor}
            progress={props.liveCorridorProgress}
            isPermitted={props.locationPermissionGranted}
            isLocationOn={props.locationServiceEnabled}
            handlers={handlers}
          />
        ) : (
          <FilterList
            filters={filters}
            disabledFilterIds={props.disabledFilterIds}
            locationClusters={locationClusters}
            groupNames={groupNames}
            search={search}
            onSearch={setSearch}
            handlers={handlers}
          />
        )}
      </View>

      {shown === 'settings' && (
        <GlobalSettings
          {...props}
          typed={keyword}
          onType={setKeyword}
          onClose={() => setSheet(null)}
          onOpenTester={() => setSheet('tester')}
        />
      )}
      {draft && (
        <FilterEditor
          key={draft.opened.id}
          {...props}
          draft={draft}
          visible={shown === 'editor'}
          onOpenClusters={open.clusters}
          onOpenGroups={open.groups}
        />
      )}
      {shown === 'tester' && (
        <MessageTester
          {...props}
          sample={sample}
          onChange={setSample}
          onOpenGroups={open.groups}
          onOpenFilter={filter => {
            setSheet(null);
            handlers.openEditor(filter);
          }}
          onClose={() => setSheet(null)}
        />
      )}
      {shown === 'clusters' && inner?.kind === 'clusters' && draft && (
        <ClusterStore
          end={inner.end}
          chosenIds={draft.form[inner.end].clusterIds}
          filters={filters}
          locationClusters={locationClusters}
          handlers={handlers}
          onClose={closeInner}
        />
      )}
      {shown === 'groups' &&
        (draft ? (
          <FilterGroupPicker
            groups={groups}
            chosenIds={draft.form.enabledGroupIds}
            handlers={handlers}
            onClose={closeInner}
          />
        ) : (
          <SampleGroupPicker
            groups={groups}
            chosen={sample.group}
            onChoose={(group: SampleGroup | null) => setSample({...sample, group})}
            onClose={closeInner}
          />
        ))}
    </View>
  );
});

interface HeaderProps extends FiltersProps {
  mode: Mode;
  onOpenSettings: () => void;
}

function Header({
  mode,
  filters,
  liveCorridor,
  driverProfile,
  globalRejectKeywords,
  bookedSlots,
  handlers,
  onOpenSettings,
}: HeaderProps) {
  const styles = useStyles();
  const {width, fontScale} = useWindowDimensions();
  const hasRoom = width >= 425 * fontScale; // Beside the buttons, in one line.
  const isFull = filters.length >= MAX_FILTERS;
  const isAnythingSet =
    driverProfile.vehicleSeats !== 0 || globalRejectKeywords.length > 0 || listActiveSlots(bookedSlots).length > 0;
  const road = liveCorridor?.corridor;
  return (
    <TabScreenHeader
      title="Bộ lọc"
      subtitle={
        mode === 'manual'
          ? `${filters.length}/${MAX_FILTERS} tuyến`
          : road
            ? `${road.originName} → ${road.destName}`
            : hasRoom
              ? 'Chạy tuyến thông minh theo GPS'
              : 'Lọc theo GPS'
      }
      right={
        <>
          {mode === 'smart' ? (
            <Button
              small
              look="accent"
              label={road ? 'Sửa tuyến' : '+ Chạy tuyến'}
              aria-label="Thiết lập tuyến thông minh"
              onPress={handlers.openSmartCorridorSheet}
            />
          ) : (
            // The button still answers, and says why there can be no more.
            <Button
              small
              look={isFull ? 'neutral' : 'accent'}
              tone={isFull ? 'quiet' : 'accent'}
              label="+ Thêm"
              aria-label="Thêm bộ lọc mới"
              aria-disabled={isFull}
              onPress={() => handlers.openNewFilterEditor()}
            />
          )}
          <View>
            <IconButton icon={MoreVerticalIcon} label="Cài đặt lọc chung" onPress={withHaptic(onOpenSettings)} />
            {isAnythingSet && <View style={styles.dot} />}
          </View>
        </>
      }
    />
  );
}

const useStyles = themed(colors => ({
  screen: {flex: 1},
  modes: {paddingTop: SPACE.md, paddingHorizontal: SPACE.lg},
  body: {flex: 1},
  broad: {width: '100%', maxWidth: 740, alignSelf: 'center'},
  dot: {
    position: 'absolute',
    top: 0,
    right: 0,
    width: 10,
    height: 10,
    borderWidth: 1,
    borderColor: colors.bg,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.gold,
    pointerEvents: 'none',
  },
}));
