/*
 * Lays out the driving screen: the cockpit on top, the map below it, and the controls either in a
 * column beside the map or in a dock that unfolds over its lower part. The screen owns the layout,
 * the open sheet and one feedback message; reports, votes and other controls tell their outcome
 * through the same function. The lead zone and the verdict on speeding are worked out here once
 * per render and handed down, so that cockpit and map agree.
 */
import {useState} from 'react';
import {useWindowDimensions, View} from 'react-native';
import {findLeadZone, isTooFast} from '../../core/traffic/lead-zone';
import {hapticLight} from '../../ui/haptics';
import {Notice} from '../../ui/notice';
import {Pressable} from '../../ui/pressable';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {useTransientMessage} from '../../ui/transient-message';
import {useBack} from '../../ui/use-back';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import {Cockpit} from './cockpit';
import {MapArea} from './map-area';
import {MapDetails} from './map-details';
import {PrimaryControls} from './primary-controls';
import type {DrivingMapProps, FeedbackTone} from './props';
import {ReportSheet} from './report-sheet';
import {TripBar} from './trip-bar';
import {WarningSheet} from './warning-sheet';

/** What the driver sees from the holder: his speed, the road ahead, and what waits on it. */
export function DrivingMapScreen(props: DrivingMapProps) {
  const {shownZones, speedKmh, speedLimitKmh, trafficSettings, gpsRunning, gpsStale, handlers} = props;
  const styles = useStyles();
  const {width, height} = useWindowDimensions();
  // A phone on its side is wide, and so is an upright tablet of 800 by 1280; an upright phone of
  // 390 by 844 is not.
  const isWide = width > height || width >= 720;
  const isNarrow = width < 390;
  // Has no effect in the wide layout, where the details are open anyway, but is kept, so that
  // turning the phone back finds the dock as it was.
  const [expanded, setExpanded] = useState(false);
  const [sheet, setSheet] = useState<'report' | 'settings' | null>(null);
  const {message, showMessage} = useTransientMessage(4000);
  const [tone, setTone] = useState<FeedbackTone>('good');
  // One place for all feedback: a later text replaces the earlier one and brings its own tone. The
  // tone outlives the message, but is read just while there is one.
  const showReportFeedback = (text: string, tone: FeedbackTone) => {
    setTone(tone);
    showMessage(text);
  };
  const toggleDetails = () => setExpanded(!expanded);
  // True says that the press was used up. That is so when there was an unfolded dock to close;
  // otherwise the screen leaves the press alone.
  useBack(() => {
    if (!expanded || isWide) return false;
    hapticLight();
    setExpanded(false);
    return true;
  });

  // Chosen from the shown zones and not from all nearby ones, so the cockpit does not announce a
  // zone that the map leaves out.
  const leadZone = findLeadZone(shownZones);
  // Without a fresh position the speed may be an old one, so it must not raise the alarm.
  const isFast = gpsRunning && !gpsStale && isTooFast(speedKmh, speedLimitKmh, trafficSettings.overspeedToleranceKmh);
  const closeSheet = () => setSheet(null);
  // Built once and placed in whichever layout applies. An undefined flag, as opposed to false,
  // tells the controls that there is nothing to unfold.
  const primary = (
    <PrimaryControls
      {...props}
      isNarrow={isNarrow}
      expanded={isWide ? undefined : expanded}
      onToggleDetails={toggleDetails}
      onOpenReport={() => setSheet('report')}
      onTold={showReportFeedback}
    />
  );
  // False without a message, so that the wide layout can leave out the padded box around it as
  // well.
  const feedback = message !== null && <Notice text={message} tone={tone} />;
  // While the dock is folded this element is not placed in the tree, so any state inside the
  // details is lost on folding and starts anew on unfolding.
  const details = (
    <MapDetails
      {...props}
      hasIcons={!isWide && !isNarrow}
      onOpenSettings={() => setSheet('settings')}
      onTold={showReportFeedback}
    />
  );

  // The map's wrapper keeps its place in the tree in each layout, so turning the phone or
  // unfolding the dock changes its style and does not mount the map anew. The sheets stand outside
  // the switch of layouts for the same reason.
  return (
    <View style={styles.screen}>
      <Cockpit {...props} leadZone={leadZone} isTooFast={isFast} isWide={isWide} isNarrow={isNarrow} />
      <View style={[styles.body, isWide && styles.columns]}>
        <View style={isWide ? styles.mapAside : expanded ? styles.lowMap : styles.map}>
          <MapArea {...props} leadZone={leadZone} isWide={isWide} />
        </View>
        {isWide ? (
          <View style={styles.aside}>
            {feedback && <View style={styles.told}>{feedback}</View>}
            <VisibleScrollView contentContainerStyle={styles.asideContent}>
              <TripBar {...props} />
              {primary}
              <View style={styles.line} />
              {details}
            </VisibleScrollView>
          </View>
        ) : (
          <View style={[styles.dock, expanded && styles.expanded]}>
            <Pressable
              role="button"
              aria-label={expanded ? 'Thu gọn bảng chi tiết bản đồ' : 'Mở rộng bảng chi tiết bản đồ'}
              onPress={toggleDetails}
              style={styles.grip}
            >
              <View style={styles.handle} />
            </Pressable>
            <TripBar {...props} />
            {feedback}
            {primary}
            {expanded && (
              <VisibleScrollView inSheet contentContainerStyle={styles.details} containerStyle={styles.scroller}>
                {details}
              </VisibleScrollView>
            )}
          </View>
        )}
      </View>
      {sheet === 'report' && (
        <ReportSheet
          isWide={isWide}
          roadName={props.roadName}
          onReport={handlers.onReportCommunityAlert}
          onTold={showReportFeedback}
          onClose={closeSheet}
        />
      )}
      {sheet === 'settings' && <WarningSheet {...props} onClose={closeSheet} />}
    </View>
  );
}

/**
 * The numbers of the dock belong together. The grip starts 20 above its edge and is 44 high, so it
 * reaches 24 into it, exactly the top padding, and covers none of the content; the handle, 30 down
 * the grip, lies 10 below the edge. The scroller cancels the dock's right padding and its content
 * adds it again, so that the scroll area runs to the edge while the text keeps its margin.
 */
const useStyles = themed((colors, isLight) => ({
  screen: {flex: 1, backgroundColor: colors.bg},
  body: {flex: 1},
  columns: {flexDirection: 'row'},
  // Its lower edge lies under the round corners of the dock.
  map: {flex: 1, minHeight: 220, marginBottom: -RADIUS.xl},
  lowMap: {flex: 1, minHeight: 110, marginBottom: -RADIUS.xl},
  mapAside: {flex: 1.35},
  aside: {flex: 1, backgroundColor: colors.surface},
  asideContent: {gap: SPACE.md, padding: SPACE.md},
  told: {padding: SPACE.md, paddingBottom: 0},
  line: {height: 1, backgroundColor: colors.hairline},
  dock: {
    gap: SPACE.md,
    paddingTop: 24,
    paddingBottom: SPACE.md,
    paddingHorizontal: SPACE.lg,
    borderTopLeftRadius: RADIUS.xl,
    borderTopRightRadius: RADIUS.xl,
    backgroundColor: colors.surface,
    boxShadow: isLight ? '0 -2px 14px rgba(22, 21, 19, 0.08)' : undefined,
  },
  expanded: {maxHeight: '72%', paddingBottom: 0},
  // As large as a thumb, half of it over the map.
  grip: {position: 'absolute', top: -20, alignSelf: 'center', width: 120, height: 44, alignItems: 'center'},
  handle: {width: 40, height: 4, marginTop: 30, borderRadius: RADIUS.pill, backgroundColor: colors.borderStrong},
  scroller: {marginRight: -SPACE.lg},
  details: {paddingRight: SPACE.lg, paddingBottom: SPACE.md},
}));
