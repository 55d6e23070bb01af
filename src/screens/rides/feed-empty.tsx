/*
 * Chooses what stands in the place of an empty ride list, from the open tab, the state of the
 * watch and the connection. FeedEmpty goes through the cases in a fixed order: the accepted tab, a
 * working watch that has cards, fullscreen, then Cockpit or Welcome by the connection to Zalo.
 * Cockpit leaves the choice of the one thing to do next to NextStep. Nothing is stored here; the
 * buttons call the handlers or onChooseTab, and new props bring the next picture.
 */
import {View} from 'react-native';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {EmptyState} from '../../ui/empty-state';
import {withHaptic} from '../../ui/haptics';
import {BoltIcon, PelmorBrandIcon, ZaloIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {Pressable} from '../../ui/pressable';
import {ink, RADIUS, SPACE, type Tone, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {Feed, FeedTab} from './feed-cards';
import type {RidesHandlers, RidesProps} from './props';

interface FeedEmptyProps
  extends Pick<
      RidesProps,
      | 'isMonitoring'
      | 'isDeviceOnline'
      | 'zaloDirectConnected'
      | 'zaloDirectReconnecting'
      | 'activeGroupCount'
      | 'activeRouteCount'
      | 'focusFullscreen'
      | 'handlers'
    >,
    Pick<Feed, 'expiredHiddenCount' | 'acceptedCount'> {
  feedTab: FeedTab;
  /**
   * Where this is false, even a working watch skips the short notice and gets the fuller screens
   * further down.
   */
  hasCards: boolean;
  onChooseTab: (tab: FeedTab) => void;
}

/** In place of the list: why there is no ride, and what the driver can do about it. */
export function FeedEmpty(props: FeedEmptyProps) {
  const {feedTab, hasCards, expiredHiddenCount, acceptedCount, onChooseTab, handlers} = props;
  // Answered before anything else, so the state of the watch or the connection does not matter on
  // this tab.
  if (feedTab === 'ACCEPTED') {
    return (
      <EmptyState
        title="Chưa nhận cuốc nào"
        line="Cuốc đã chốt sẽ tự động lưu lại ngay tại đây."
        actions={[{label: 'Xem cuốc đang chờ', onPress: () => onChooseTab('PENDING')}]}
      />
    );
  }
  // Covers the switch and the two counts, but not the connection, which hasLine adds in the next
  // test.
  const isWatching = props.isMonitoring && props.activeGroupCount > 0 && props.activeRouteCount > 0;
  if (hasCards && isWatching && hasLine(props)) {
    // Only one of the two is offered: the accepted rides if there are some, with 2 reading "Xem 2
    // cuốc đã nhận", and the history otherwise.
    const toAccepted = {label: `Xem ${acceptedCount} cuốc đã nhận`, onPress: () => onChooseTab('ACCEPTED')};
    const toHistory = {label: 'Mở lịch sử cuốc', onPress: handlers.onOpenHistory};
    return (
      <EmptyState
        title="Không có cuốc đang chờ"
        line={
          expiredHiddenCount > 0
            ? `Có ${expiredHiddenCount} cuốc cũ đã tự ẩn.`
            : 'Cuốc mới khớp tuyến sẽ xuất hiện ngay tại đây.'
        }
        actions={[acceptedCount > 0 ? toAccepted : toHistory]}
      />
    );
  }
  // Stands before the test of the connection, so a driver in fullscreen keeps the way out of it
  // even when Zalo is not connected.
  if (props.focusFullscreen) return <Focused {...props} />;
  // While Zalo is reconnecting the driver stays on the Cockpit, which reports the lost connection.
  // Welcome, with its request to connect, is for when it is neither connected nor trying to be.
  return props.zaloDirectConnected || props.zaloDirectReconnecting ? (
    <Cockpit {...props} />
  ) : (
    <Welcome handlers={handlers} />
  );
}

/** Without a network the messenger still counts as connected. */
const hasLine = ({isDeviceOnline, zaloDirectConnected}: FeedEmptyProps) => isDeviceOnline && zaloDirectConnected;

/**
 * Shared by the fullscreen notice and NextStep, so a paused watch is explained in the same words
 * in both.
 */
const SWITCH_ON = 'Bật canh cuốc để Pelmor tự lọc chuyến và báo loa ngay khi có khách.';

/**
 * Leaving fullscreen is offered in both states. When the watch is paused, switching it on comes
 * first as the main button.
 */
function Focused({isMonitoring, handlers}: FeedEmptyProps) {
  const leave = {label: 'Thoát toàn màn hình', onPress: handlers.onToggleFocusFullscreen};
  return isMonitoring ? (
    <EmptyState
      title="Đang canh cuốc toàn màn hình"
      line="Chuyến mới khớp bộ lọc sẽ xuất hiện ngay tại đây."
      actions={[leave]}
    />
  ) : (
    <EmptyState
      title="Đã tạm dừng canh cuốc"
      line={SWITCH_ON}
      actions={[{label: 'Bật ngay', look: 'primary', onPress: handlers.onToggleMonitoring}, leave]}
    />
  );
}

/** Connected and waiting: the state of the watch, and the next step to take. */
function Cockpit(props: FeedEmptyProps) {
  const {activeGroupCount, activeRouteCount, handlers} = props;
  const styles = useStyles();
  // In wide landscape the two figures are left out here and the card stands alone.
  const hasFiguresBeside = useIsLandscapeWide();
  return (
    <View style={styles.page}>
      {!hasFiguresBeside && (
        <View style={styles.figures}>
          <Figure title="Nhóm Zalo" value={`${activeGroupCount} nhóm`} onPress={handlers.onOpenZaloGroups} />
          <Figure title="Tuyến canh" value={`${activeRouteCount} đang bật`} onPress={handlers.onOpenFilters} />
        </View>
      )}
      <Card style={styles.card}>
        <NextStep {...props} />
      </Card>
    </View>
  );
}

/**
 * The label joins both texts, so a screen reader says "Nhóm Zalo, 5 nhóm" for the whole area. The
 * Pressable lies inside the card and carries the padding, which makes the space around the texts
 * react to a press too.
 */
function Figure({title, value, onPress}: {title: string; value: string; onPress: () => void}) {
  const styles = useStyles();
  return (
    <Card style={styles.figure}>
      <Pressable
        role="button"
        aria-label={`${title}, ${value}`}
        onPress={withHaptic(onPress)}
        style={({pressed}) => [styles.figureArea, pressed && styles.pressed]}
      >
        <Txt kind="note" tone="soft" lines={1}>
          {title}
        </Txt>
        <Txt kind="figure" lines={1}>
          {value}
        </Txt>
      </Pressable>
    </Card>
  );
}

/**
 * One step at a time, and the order decides which. With the watch on, a missing route is asked for
 * before a missing group. With it off, neither is mentioned and switching on comes first; what is
 * lacking shows up after that.
 */
function NextStep(props: FeedEmptyProps) {
  const {isMonitoring, isDeviceOnline, activeGroupCount, activeRouteCount, handlers} = props;
  if (isMonitoring && activeRouteCount === 0) {
    return (
      <>
        <Words
          title="Chưa có tuyến canh nào đang bật"
          line="Tạo tuyến đường bạn thường chạy để Pelmor tự lọc và báo loa ngay khi có khách."
        />
        <Lead label="Tạo tuyến canh đầu tiên" onPress={handlers.onCreateFirstFilter} />
      </>
    );
  }
  if (isMonitoring && activeGroupCount === 0) {
    return (
      <>
        <Words
          title="Chưa chọn nhóm Zalo để canh"
          line="Bật các nhóm tài xế bạn đang tham gia để nhận cuốc xe ngay lập tức."
        />
        <Lead label="Chọn nhóm Zalo" onPress={handlers.onOpenZaloGroups} />
      </>
    );
  }
  // Made once for the two branches that use it, the paused watch and the ready one. Without a
  // connection it is not offered.
  const sample = <Button icon={BoltIcon} label="Thử 1 cuốc mẫu" onPress={handlers.onTestSimulateRide} />;
  if (!isMonitoring) {
    return (
      <>
        <Status tone="quiet" text="Tạm dừng" />
        <Words title="Đã tạm dừng canh cuốc" line={SWITCH_ON} />
        <Lead label="Bật ngay" aria-label="Bật canh cuốc ngay" onPress={handlers.onToggleMonitoring} />
        {sample}
      </>
    );
  }
  // From here on the watch is on and both counts are above zero, so this never reads "0 nhóm" or
  // "0 tuyến". With 5 and 3 it is "5 nhóm · 3 tuyến".
  const watched = `${activeGroupCount} nhóm · ${activeRouteCount} tuyến`;
  // In the branch without a line the network is looked at first: with the device offline it says
  // "Mất mạng", whatever the state of Zalo.
  return hasLine(props) ? (
    <>
      <Status tone="good" text="Sẵn sàng đón khách" />
      <Words
        title={`Đang trực ${watched}`}
        line="Chuyến mới khớp tuyến sẽ tự hiện tại đây và đọc loa rõ nét để bạn kịp chốt."
      />
      {sample}
    </>
  ) : (
    <>
      <Status tone="caution" text={isDeviceOnline ? 'Mất nối Zalo' : 'Mất mạng'} />
      <Words title="Chưa nhận được cuốc mới" line={`Có kết nối lại là Pelmor tự canh tiếp ${watched}.`} />
    </>
  );
}

function Status({tone, text}: {tone: Tone; text: string}) {
  // The hooks, including the one in the condition below, run before the early return, so their
  // order stays the same when the phone is turned.
  const {colors} = useTheme();
  const styles = useStyles();
  if (useIsLandscapeWide()) return null; // There the button below it needs the room, and the header says the same.
  return (
    <View style={styles.status}>
      <View style={[styles.dot, {backgroundColor: ink(tone, colors)}]} />
      <Txt kind="tag" tone={tone}>
        {text}
      </Txt>
    </View>
  );
}

const Words = ({title, line}: {title: string; line: string}) => (
  <View style={useStyles().words}>
    <Txt kind="route">{title}</Txt>
    <Txt tone="soft">{line}</Txt>
  </View>
);

/**
 * The aria-label is for a button whose visible text says too little by itself: "Bật ngay" is read
 * out as "Bật canh cuốc ngay".
 */
interface LeadProps {
  label: string;
  'aria-label'?: string;
  onPress: () => void;
}

const Lead = (props: LeadProps) => <Button big look="primary" {...props} />;

/**
 * The sample ride can be tried here as well, before Zalo is connected, through the same handler
 * that NextStep uses.
 */
function Welcome({handlers}: {handlers: RidesHandlers}) {
  const {colors} = useTheme();
  const styles = useStyles();
  // In wide landscape the greeting becomes a row: a smaller halo, with the words beside it and no
  // longer centred.
  const isLow = useIsLandscapeWide();
  return (
    <View style={styles.page}>
      <Card style={styles.card}>
        <View style={[styles.greeting, isLow && styles.low]}>
          <View style={[styles.halo, isLow && styles.small]}>
            <PelmorBrandIcon size={isLow ? 26 : 44} color={colors.gold} accentColor={colors.textPrimary} />
          </View>
          <View style={[styles.words, isLow && styles.beside]}>
            <Txt kind="title" style={!isLow && styles.centred}>
              Kết nối Zalo để bắt đầu
            </Txt>
            <Txt tone="soft" style={!isLow && styles.centred}>
              Quét mã QR siêu tốc, không cần mật khẩu
            </Txt>
          </View>
        </View>
        <Button big look="primary" icon={ZaloIcon} label="Kết nối Zalo ngay" onPress={handlers.onOpenZaloConnect} />
      </Card>
      <Button look="accent" label="Thử 1 cuốc mẫu" onPress={handlers.onTestSimulateRide} style={styles.link} />
    </View>
  );
}

/**
 * Shared by the components above. Entries such as low, small and beside are laid over a base entry
 * and replace only what they name: low turns the greeting into a row and takes away its top
 * padding, but its items stay centred.
 */
const useStyles = themed(colors => ({
  page: {gap: SPACE.md},
  figures: {flexDirection: 'row', gap: SPACE.md},
  figure: {flex: 1},
  figureArea: {padding: SPACE.md},
  pressed: {backgroundColor: colors.surfacePressed},
  card: {gap: SPACE.lg, padding: SPACE.lg},
  words: {gap: SPACE.xs},
  status: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  dot: {width: 8, height: 8, borderRadius: RADIUS.pill},
  greeting: {alignItems: 'center', gap: SPACE.lg, paddingTop: SPACE.md},
  low: {flexDirection: 'row', gap: SPACE.md, paddingTop: 0},
  beside: {flex: 1},
  halo: {
    width: 84,
    height: 84,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.pill,
    backgroundColor: colors.goldSoft,
  },
  small: {width: 48, height: 48},
  centred: {textAlign: 'center'},
  link: {alignSelf: 'center', paddingHorizontal: SPACE.xl},
}));
