/*
 * Shows the road that the app follows by GPS, or a card that invites the driver to set one up.
 * Permission and the location switch together select an entry of TEXTS, which decides whether a
 * warning stands on top and what the set-up button says. A running road keeps its card while
 * location is missing; the warning then merely changes its words. Progress arrives from outside
 * and may be null, so the card falls back to the plain length of the road. Nothing is stored here:
 * each press goes to a handler.
 */
import {memo} from 'react';
import {View} from 'react-native';
import {formatVndCompact} from '../../base/figures';
import {positive} from '../../base/guards';
import {describeProgress} from '../../model/corridor/progress';
import type {PersistedLiveCorridor} from '../../store/live-corridor';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {hapticMedium} from '../../ui/haptics';
import {AlertTriangleIcon, RouteIcon} from '../../ui/icons';
import {Tag} from '../../ui/tag';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import {readModes} from '../corridor/corridor-form';
import type {FiltersHandlers, FiltersProps} from './props';

interface SmartRoadProps {
  liveCorridor: PersistedLiveCorridor | null;
  progress: FiltersProps['liveCorridorProgress'];
  isPermitted: boolean;
  isLocationOn: boolean;
  /**
   * The memo around SmartRoad compares props by identity, so it spares drawings only while this
   * stays the same object.
   */
  handlers: FiltersHandlers;
}

/** The road that the driver is driving, or the way to one. */
export const SmartRoad = memo(function SmartRoad({
  liveCorridor,
  progress,
  isPermitted,
  isLocationOn,
  handlers,
}: SmartRoadProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  // A missing permission outranks a switched-off GPS: with both, the texts are those of "denied",
  // and the warning's button asks for the permission before the settings matter. Only "ready" has
  // no gps texts, which is what leaves the warning out. The set-up button calls the same handler
  // in all three states; just its label differs.
  const {gps, setUp} = TEXTS[isPermitted ? (isLocationOn ? 'ready' : 'off') : 'denied'];
  return (
    <VisibleScrollView contentContainerStyle={styles.cards}>
      {gps && (
        <GpsWarning
          {...(liveCorridor ? gps.running : gps.none)}
          button={gps.button}
          onPress={isPermitted ? handlers.onOpenLocationSettings : handlers.onEnsureSmartCorridorGps}
        />
      )}
      {liveCorridor ? (
        <RunningRoad live={liveCorridor} progress={progress} handlers={handlers} />
      ) : (
        <Card style={[styles.card, styles.none]}>
          <RouteIcon size={32} color={colors.gold} />
          <Txt kind="title" role="heading" style={styles.center}>
            Bộ lọc thông minh (Chạy tuyến GPS)
          </Txt>
          <Txt tone="soft" style={styles.center}>
            Chọn điểm đi (A) và điểm đến (E). Pelmor tự theo dõi vị trí GPS để bắt cuốc tiện đường phía trước và tự bỏ
            qua các điểm đã đi qua sau lưng.
          </Txt>
          <Button big look="primary" label={setUp} onPress={handlers.openSmartCorridorSheet} style={styles.setUp} />
        </Card>
      )}
    </VisibleScrollView>
  );
});

/**
 * The title is the same whether the permission or the GPS is missing; the text below it tells
 * which.
 */
const RUNNING_TITLE = 'Bộ lọc tuyến thông minh cần quyền và bật định vị';

/** What keeps the phone from following the car, with a road running and without one. */
const TEXTS = {
  ready: {gps: undefined, setUp: 'Thiết lập tuyến thông minh'},
  denied: {
    gps: {
      button: 'Cấp quyền vị trí',
      running: {
        title: RUNNING_TITLE,
        text: 'Bạn đã thu hồi quyền Vị trí. Bộ lọc tuyến thông minh cần được cấp quyền và bật định vị để theo dõi xe và lọc cuốc phía trước.',
      },
      none: {
        title: 'Chưa cấp quyền Vị trí (GPS)',
        text: 'Cần cấp quyền truy cập Vị trí và bật định vị trước khi tạo bộ lọc tuyến thông minh (GPS).',
      },
    },
    setUp: 'Cấp quyền vị trí để tạo tuyến',
  },
  off: {
    gps: {
      button: 'Bật định vị (GPS)',
      running: {
        title: RUNNING_TITLE,
        text: 'Điện thoại đang tắt định vị (GPS). Hãy bật lại định vị để chế độ bộ lọc tuyến thông minh tiếp tục hoạt động.',
      },
      none: {
        title: 'Định vị (GPS) trên máy đang tắt',
        text: 'Hãy bật dịch vụ Vị trí (GPS) trên điện thoại trước khi tạo bộ lọc tuyến thông minh.',
      },
    },
    setUp: 'Bật định vị (GPS) để tạo tuyến',
  },
};

/**
 * The title and the text depend on whether a road is running, but the button does not, so it is
 * passed apart from them.
 */
function GpsWarning({
  title,
  text,
  button,
  onPress,
}: Record<'title' | 'text' | 'button', string> & {onPress: () => void}) {
  const {colors} = useTheme();
  const styles = useStyles();
  return (
    <View role="alert" style={styles.warning}>
      <View style={styles.head}>
        <AlertTriangleIcon size={22} color={colors.amber} />
        <Txt kind="label" style={styles.words}>
          {title}
        </Txt>
      </View>
      <Txt kind="note">{text}</Txt>
      <Button
        label={button}
        haptic={false}
        onPress={() => {
          // The button is told haptic={false}, so this medium haptic takes the place of its own.
          hapticMedium();
          onPress();
        }}
      />
    </View>
  );
}

interface RunningRoadProps extends Pick<SmartRoadProps, 'progress' | 'handlers'> {
  live: PersistedLiveCorridor;
}

function RunningRoad({live, progress, handlers}: RunningRoadProps) {
  const styles = useStyles();
  // This length belongs to the stored road and is shown only until there is progress, which brings
  // a total of its own.
  const {originName, destName, totalKm} = live.corridor;
  // The share of the road behind the car, used as the flex of the green part, while the grey part
  // gets the rest: 30 of 120 km give 0.25 and 0.75. A total of zero counts as nothing driven,
  // which avoids a division by zero. The cap at 1 keeps the grey part from going negative when
  // more is driven than the total, as 130 of 120 km would.
  const driven = progress && progress.totalKm > 0 ? Math.min(1, progress.traveledKm / progress.totalKm) : 0;
  return (
    <Card style={styles.card}>
      <Txt kind="title" role="heading" lines={2}>
        {originName} → {destName}
      </Txt>
      <Txt kind="label" tone="good">
        {progress ? describeProgress(progress) : `Tổng chiều dài ${totalKm} km`}
      </Txt>
      {progress && (
        <View aria-hidden style={styles.line}>
          <View style={styles.start} />
          <View style={[styles.driven, {flex: driven}]} />
          <View style={styles.car}>
            <View style={styles.hub} />
          </View>
          <View style={[styles.ahead, {flex: 1 - driven}]} />
          <View style={styles.end} />
        </View>
      )}
      <View style={styles.tags}>
        {describeRules(live).map(rule => (
          <Tag key={rule} label={rule} />
        ))}
      </View>
      <View style={styles.buttons}>
        <Button
          look="danger"
          label="Dừng tuyến"
          haptic={false}
          onPress={() => {
            // Felt before the road is stopped, since the handler may take this card off the
            // screen.
            hapticMedium();
            handlers.onDeactivateLiveCorridor();
          }}
          style={styles.stop}
        />
        <Button label="Chỉnh sửa tuyến" onPress={handlers.openSmartCorridorSheet} style={styles.edit} />
      </View>
    </Card>
  );
}

/** Which rides along the road the driver wants. */
export function describeRules(live: PersistedLiveCorridor): string[] {
  // The tags keep a fixed order: width, modes, price, places. RunningRoad uses each text as its
  // React key, so no two rules may read the same.
  const {maxCorridorWidthKm, minPriceVnd, corridor} = live;
  // A road stored without places counts as having none and gets no tag for them.
  const places = corridor.places?.length ?? 0;
  // The width is always told; price and places add a tag only when they are above zero. A minimum
  // of 1,500,000 reads "Giá ≥ 1,5tr". The modes come from readModes, which can yield both: a road
  // that names highway and national gets two tags.
  return [
    `Bán kính ≤ ${maxCorridorWidthKm} km`,
    ...readModes(live).map(mode => (mode === 'highway' ? 'Cao tốc (bỏ ngay)' : 'Quốc lộ (quay đầu < 3km)')),
    ...(positive(minPriceVnd) ? [`Giá ≥ ${formatVndCompact(minPriceVnd)}`] : []),
    ...(places > 0 ? [`${places} điểm đường/làng trên RAM`] : []),
  ];
}

/**
 * In the line of progress the start, the car and the end have fixed widths, 48 in all, and the
 * driven and ahead parts share what is left by their flex. Giving either of those a width would
 * upset the proportion. The line is as high as the car, its tallest part.
 */
const useStyles = themed(colors => ({
  cards: {gap: SPACE.md, padding: SPACE.lg, paddingTop: SPACE.md},
  card: {gap: SPACE.sm, padding: SPACE.lg},
  none: {alignItems: 'center', gap: SPACE.md},
  center: {textAlign: 'center'},
  setUp: {alignSelf: 'stretch'},
  warning: {
    gap: SPACE.sm,
    padding: SPACE.lg,
    borderWidth: 1,
    borderColor: colors.amberBorder,
    borderRadius: RADIUS.lg,
    backgroundColor: colors.amberSoft,
  },
  head: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  words: {flex: 1},
  line: {height: 24, flexDirection: 'row', alignItems: 'center', marginVertical: SPACE.xs},
  start: {width: 12, height: 12, borderRadius: RADIUS.pill, backgroundColor: colors.emerald},
  driven: {height: 4, backgroundColor: colors.emerald},
  ahead: {height: 4, backgroundColor: colors.surfaceMuted},
  car: {
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.pill,
    backgroundColor: colors.emerald,
  },
  hub: {width: 8, height: 8, borderRadius: RADIUS.pill, backgroundColor: colors.surface},
  end: {width: 12, height: 12, borderWidth: 3, borderColor: colors.textSecondary, borderRadius: 3},
  tags: {flexDirection: 'row', flexWrap: 'wrap', gap: 6, marginTop: SPACE.xs},
  buttons: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.md, marginTop: SPACE.sm},
  stop: {flexGrow: 1},
  edit: {flexGrow: 2},
}));
