/*
 * Draws the bar about the driver's road in two forms. CorridorBar is for a road being driven: it
 * first checks permission, location service and GPS, and shows a warning with one button if any of
 * them is lacking, else the road with its progress. DrivenRoadBar is for a road that has ended and
 * offers three ways to go on. Neither keeps state; every press goes to a handler from the props.
 */
import {View} from 'react-native';
import {describeProgress} from '../../model/corridor/progress';
import {Button} from '../../ui/button';
import {AlertTriangleIcon, CheckCircleIcon, RouteIcon} from '../../ui/icons';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {LiveCorridorView, RidesHandlers, RidesProps} from './props';

interface CorridorBarProps
  extends Pick<RidesProps, 'locationPermissionGranted' | 'locationServiceEnabled' | 'gpsRunning' | 'handlers'> {
  /**
   * Required, so a caller must have a live corridor before it can draw this bar.
   */
  liveCorridor: LiveCorridorView;
}

/** The road that is being driven, or what the phone lacks to follow it. */
export function CorridorBar({
  liveCorridor,
  locationPermissionGranted,
  locationServiceEnabled,
  gpsRunning,
  handlers,
}: CorridorBarProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const {onEditCorridor, onEnsureSmartCorridorGps: ensureGps, onOpenLocationSettings: openSettings} = handlers;
  // One lacking condition is enough to put the warning in place of the road.
  if (!locationPermissionGranted || !locationServiceEnabled || !gpsRunning) {
    // Permission comes first: without it the text and the button ask for that, even if the service
    // is off too. With permission but the service off, the button opens the location settings.
    // With both there and GPS merely stopped, it calls ensureGps, as it does for a missing
    // permission.
    const isSwitchedOff = locationPermissionGranted && !locationServiceEnabled;
    return (
      <View style={[styles.bar, styles.warning]}>
        <AlertTriangleIcon size={20} color={colors.amber} />
        <View style={styles.texts}>
          <Txt kind="tag">Bộ lọc tuyến thông minh thiếu định vị (GPS)</Txt>
          <Txt kind="note" tone="warning" lines={3}>
            {isSwitchedOff
              ? 'Điện thoại đang tắt GPS — hãy bật định vị để tiếp tục lọc cuốc theo tuyến.'
              : locationPermissionGranted
                ? 'Định vị đang dừng — hãy bật lại để app biết khách nào còn ở phía trước.'
                : 'Cần cấp quyền Vị trí và bật GPS để bộ lọc tuyến thông minh hoạt động.'}
          </Txt>
        </View>
        <Button
          label={locationPermissionGranted ? 'Bật GPS' : 'Cấp quyền'}
          onPress={isSwitchedOff ? openSettings : ensureGps}
          style={styles.chip}
        />
      </View>
    );
  }
  // From here on permission, service and GPS are all in place.
  const {originName, destName} = liveCorridor.corridor;
  return (
    <View style={styles.bar}>
      <RouteIcon size={20} color={colors.emerald} />
      <View style={styles.texts}>
        <Txt kind="tag" lines={1} ellipsizeMode="middle">
          Đang chạy: {originName} → {destName}
        </Txt>
        <Txt kind="note" tone="good" lines={1} style={styles.figures}>
          {describeRoad(liveCorridor)}
        </Txt>
      </View>
      <Button look="good" label="Sửa" onPress={onEditCorridor} style={styles.chip} />
    </View>
  );
}

/** That the road has ended: from here on other rides are offered. */
export function DrivenRoadBar({
  road,
  handlers,
}: {
  /**
   * Null is ruled out by the type, so the caller decides whether there is an ended road to show.
   */
  road: NonNullable<RidesProps['drivenRoad']>;
  handlers: RidesHandlers;
}) {
  const {colors} = useTheme();
  const styles = useStyles();
  // "Chiều về" calls the same onEditCorridor as "Sửa" on the other bar, so a change to that
  // handler reaches both.
  return (
    <View style={[styles.bar, styles.driven]}>
      <CheckCircleIcon size={20} color={colors.emerald} />
      <View style={styles.words}>
        <Txt kind="tag" lines={2}>
          Đã kết thúc tuyến: {road.originName} → {road.destName}
        </Txt>
        <Txt kind="note" tone="soft" lines={2}>
          Cuốc mới chọn theo bộ lọc của bạn
        </Txt>
      </View>
      <View style={styles.choice}>
        <Button label="Dừng" onPress={handlers.onStopCorridor} style={styles.choose} />
        <Button label="Chạy tiếp" onPress={handlers.onResumeCorridor} style={styles.choose} />
        <Button look="good" label="Chiều về" onPress={handlers.onEditCorridor} style={styles.choose} />
      </View>
    </View>
  );
}

/**
 * Until there is progress, the total length stands in for it: 120 km with a width of 5 reads "Tổng
 * 120 km · Lệch ≤ 5 km".
 */
function describeRoad({corridor, maxCorridorWidthKm, progress}: LiveCorridorView): string {
  const way = progress ? describeProgress(progress) : `Tổng ${corridor.totalKm} km`;
  return `${way} · Lệch ≤ ${maxCorridorWidthKm} km`;
}

/**
 * The entries driven and warning are laid over bar and win where both set a value, so they change
 * its colours and keep its spacing. The minimum height of 44 keeps the buttons easy to hit.
 */
const useStyles = themed(colors => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    padding: 5,
    paddingLeft: SPACE.md,
    borderWidth: 1,
    borderColor: colors.emeraldBorder,
    borderRadius: RADIUS.md,
    backgroundColor: colors.emeraldSoft,
  },
  driven: {flexWrap: 'wrap', borderColor: colors.border, backgroundColor: colors.surface},
  warning: {borderColor: colors.amberBorder, backgroundColor: colors.amberSoft},
  texts: {flex: 1},
  // On a narrow phone the buttons stand below.
  words: {flexGrow: 1, flexShrink: 1, flexBasis: 220},
  choice: {flexGrow: 1, flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  choose: {flexGrow: 1, minHeight: 44},
  figures: {fontVariant: ['tabular-nums']},
  chip: {minHeight: 44},
}));
