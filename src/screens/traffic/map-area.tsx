/*
 * Lays the driving picture out with a pill, toasts and round buttons floating over it. MapArea
 * measures itself and the pill, then hands both sizes and the range to RoadPicture; while GPS is
 * off or the car is not found, NoMap stands there instead. Only the range is kept here as state.
 * Heading and 3-D come in as props and change through the handlers, so a press on the crosshair
 * shows once the parent draws again.
 */
import {useState} from 'react';
import {ActivityIndicator, View} from 'react-native';
import {clamp} from '../../base/guards';
import type {NearbyRoadgraphZone} from '../../core/geo/nearby-zones';
import {isSchoolZone} from '../../core/traffic/zone-kinds';
import {IconButton} from '../../ui/button';
import {withHaptic} from '../../ui/haptics';
import {AlertTriangleIcon, CrosshairIcon, MinusIcon, NavigateIcon, PlusIcon, SchoolIcon} from '../../ui/icons';
import {getCardElevation, RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {OverlayToastBanner} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import {HudButton} from './hud-button';
import type {DrivingMapProps} from './props';
import {RoadPicture} from './road-picture';

interface MapAreaProps extends DrivingMapProps {
  /**
   * Goes to the pill alone; MapArea takes it out of the props that it spreads into the picture.
   */
  leadZone: NearbyRoadgraphZone | undefined;
  isWide: boolean;
}

/**
 * Metres ahead at the start, and the mark for "not zoomed": isFollowing compares with it exactly.
 */
const RANGE_M = 3000;

/** The road around the car, and what moves the picture. */
export function MapArea({leadZone, isWide, ...props}: MapAreaProps) {
  const {car, gpsRunning, headingUp, is3D, handlers} = props;
  const {isLight} = useTheme();
  const styles = useStyles();
  // Zero until the first layout. RoadPicture waits for a height above 0, and so is never asked to
  // draw into an empty area.
  const [size, setSize] = useState({width: 0, height: 0});
  const [pill, setPill] = useState({width: 0, height: 0});
  const [rangeM, setRangeM] = useState(RANGE_M);
  const hasRoom = size.height >= 200;
  // Does not ask for GPS, so the button may stand below NoMap too. In a narrow layout it is
  // missing at a height of 180, on the left at 230 and on the right at 300.
  const hasHudButton = hasRoom && !isWide;
  const isLow = size.height < 260; // The buttons of the map take the whole right side.
  const round = [styles.round, getCardElevation(isLight)];

  // Any zoom step away from the starting range ends this, even with the heading still up.
  const isFollowing = headingUp && rangeM === RANGE_M;
  // Three cases. North up: turn to the heading. Heading up but zoomed: only reset the range and
  // recentre. Heading up at the starting range: turn to north. isFollowing keeps its value from
  // this drawing, so resetting the range first does not disturb the choice.
  function handleRecenterAndFollow() {
    setRangeM(RANGE_M);
    if (isFollowing || !headingUp) handlers.onSetCameraMode(!headingUp, is3D);
    handlers.onRecenterMap();
  }
  // Half the range makes things twice as large. The bounds are a quarter and four times RANGE_M,
  // so the steps are 750, 1500, 3000, 6000 and 12 000, and zooming back lands on 3000 exactly.
  // With bounds off this row, isFollowing could stay false until the next recentring.
  const zoom = (step: 1 | -1) => {
    setRangeM(clamp(750, 12_000)(step > 0 ? rangeM / 2 : rangeM * 2));
    handlers.onZoomMap(step);
  };

  return (
    <View style={styles.area} onLayout={({nativeEvent: {layout}}) => setSize(layout)}>
      {gpsRunning && car ? (
        size.height > 0 && <RoadPicture {...props} {...size} pill={pill} car={car} rangeM={rangeM} />
      ) : (
        <NoMap {...props} isShort={size.height < 380} hasHudButton={hasHudButton} />
      )}
      <View
        onLayout={({nativeEvent: {layout}}) => setPill(layout)}
        style={[styles.pills, {maxWidth: size.width - SPACE.md - 68}]}
      >
        <Pill {...props} leadZone={leadZone} />
      </View>
      <View style={styles.told}>
        <OverlayToastBanner insidePane />
      </View>
      {hasRoom && gpsRunning && car && (
        <View style={styles.buttons}>
          <IconButton
            icon={CrosshairIcon}
            tone={headingUp ? 'accent' : 'plain'}
            label={isFollowing ? 'Xoay bản đồ theo hướng bắc' : 'Về vị trí xe và xoay theo hướng chạy'}
            onPress={withHaptic(handleRecenterAndFollow)}
            style={round}
          />
          <IconButton icon={PlusIcon} label="Phóng to bản đồ" onPress={withHaptic(() => zoom(1))} style={round} />
          <IconButton icon={MinusIcon} label="Thu nhỏ bản đồ" onPress={withHaptic(() => zoom(-1))} style={round} />
        </View>
      )}
      {hasHudButton && (
        <View style={[styles.hud, isLow ? styles.left : styles.right]}>
          <HudButton {...props} />
        </View>
      )}
    </View>
  );
}

/** What the driver must know before all else. */
function Pill({leadZone, ...props}: Omit<MapAreaProps, 'isWide'>) {
  const {gpsRunning, gpsStale, locationServiceEnabled, roadName, trafficSettings} = props;
  const {colors} = useTheme();
  const styles = useStyles();
  // NoMap already tells what to do while GPS is off.
  if (!gpsRunning) return null;
  // The order is the priority: a lost signal hides the school warning, and that hides the road
  // name. A school zone 400 m away with a warning distance of 300 m still leaves the road name
  // standing.
  const [Icon, text] = gpsStale
    ? [AlertTriangleIcon, locationServiceEnabled ? 'Đang chờ tín hiệu định vị (hầm/mái che)' : LOCATION_OFF]
    : leadZone && isSchoolZone(leadZone) && leadZone.distanceM <= trafficSettings.warningDistanceM
      ? [SchoolIcon, 'Khu vực trường học • Giảm tốc']
      : [undefined, roadName];
  // The road name may be null, and then there is no empty pill.
  if (!text) return null;
  return (
    <View role="status" style={styles.pill}>
      {Icon && <Icon size={18} color={colors.gold} />}
      <Txt kind="tag" tone={Icon ? 'accent' : 'plain'} lines={gpsStale ? 2 : 1} style={styles.pillText}>
        {text}
      </Txt>
    </View>
  );
}

const LOCATION_OFF = 'Điện thoại đang tắt GPS — hãy bật lại định vị';

/** In place of the map, as long as nobody knows where the car is. */
function NoMap({is3D, gpsRunning, isShort, hasHudButton}: DrivingMapProps & {isShort: boolean; hasHudButton: boolean}) {
  // When the area is lower than 380 the disc is left out, and the two texts have the room to
  // themselves.
  const {colors} = useTheme();
  const styles = useStyles();
  return (
    <View style={[styles.empty, hasHudButton && styles.aboveHud]}>
      {!isShort && (
        <View style={styles.disc}>
          {gpsRunning ? (
            <ActivityIndicator aria-hidden size={32} color={colors.gold} />
          ) : (
            <NavigateIcon size={36} color={colors.gold} />
          )}
        </View>
      )}
      <Txt kind="title" style={styles.centered}>
        {`Bản đồ lái xe ${is3D ? '3D' : '2D'} toàn quốc`}
      </Txt>
      <Txt tone="soft" style={styles.centered}>
        {gpsRunning ? 'Đang định vị vị trí xe của bạn...' : START_HINT}
      </Txt>
    </View>
  );
}

/**
 * MapDetails shows the same hint when there are no zones nearby.
 */
export const START_HINT = 'Bấm “Bật định vị” để tải camera phạt nguội, trạm thu phí và biển tốc độ phía trước.';

/**
 * The 44 in aboveHud is the minHeight of HudButton, and the rest repeats the bottom offset of hud
 * plus a gap. Change them together, or the centred texts may run under the button.
 */
const useStyles = themed((colors, isLight) => ({
  area: {flex: 1, overflow: 'hidden', backgroundColor: isLight ? colors.surfaceElevated : colors.bgAlt},
  pills: {position: 'absolute', top: SPACE.md, left: SPACE.md},
  pill: {
    maxWidth: '100%',
    minHeight: 36,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingVertical: 6,
    paddingHorizontal: SPACE.md,
    borderRadius: RADIUS.lg,
    backgroundColor: isLight ? colors.surface : colors.surfaceElevated,
  },
  pillText: {flexShrink: 1},
  told: {position: 'absolute', top: SPACE.sm, left: 0, right: 56, pointerEvents: 'box-none'}, // Beside the round buttons.
  buttons: {position: 'absolute', top: SPACE.md, right: SPACE.md, gap: SPACE.sm},
  round: {
    borderWidth: isLight ? 0 : 1,
    borderColor: colors.borderStrong,
    backgroundColor: isLight ? colors.surface : colors.surfaceElevated,
  },
  // The dock's round corners lie over the map.
  hud: {position: 'absolute', bottom: SPACE.md + RADIUS.xl},
  left: {left: SPACE.md},
  right: {right: SPACE.md},
  empty: {flex: 1, alignItems: 'center', justifyContent: 'center', gap: SPACE.sm, padding: SPACE.xl},
  aboveHud: {paddingTop: SPACE.md, paddingBottom: SPACE.md + RADIUS.xl + 44 + SPACE.sm},
  disc: {
    width: 76,
    height: 76,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: SPACE.sm,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.surfaceMuted,
  },
  centered: {textAlign: 'center'},
}));
