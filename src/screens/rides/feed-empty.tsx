import {Pressable, View} from 'react-native';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {EmptyState} from '../../ui/empty-state';
import {withHaptic} from '../../ui/haptics';
import {BoltIcon, PelmorBrandIcon, ZaloIcon} from '../../ui/icons';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {Feed, FeedTab} from './feed-cards';
import type {RidesHandlers, RidesProps} from './props';

interface FeedEmptyProps
  extends Pick<
      RidesProps,
      'isMonitoring' | 'zaloDirectConnected' | 'activeGroupCount' | 'activeRouteCount' | 'focusFullscreen' | 'handlers'
    >,
    Pick<Feed, 'expiredHiddenCount' | 'acceptedCount'> {
  feedTab: FeedTab;
  hasCards: boolean;
  onChooseTab: (tab: FeedTab) => void;
}

/** In place of the list: why there is no ride, and what the driver can do about it. */
export function FeedEmpty(props: FeedEmptyProps) {
  const {feedTab, hasCards, expiredHiddenCount, acceptedCount, onChooseTab, handlers} = props;
  if (feedTab === 'ACCEPTED') {
    return (
      <EmptyState
        title="Chưa nhận cuốc nào"
        line="Cuốc đã chốt sẽ tự động lưu lại ngay tại đây."
        actions={[{label: 'Xem cuốc đang chờ', onPress: () => onChooseTab('PENDING')}]}
      />
    );
  }
  if (hasCards) {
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
  if (props.focusFullscreen) return <Focused {...props} />;
  return props.zaloDirectConnected ? <Cockpit {...props} /> : <Welcome handlers={handlers} />;
}

const SWITCH_ON = 'Bật canh cuốc để Pelmor tự lọc chuyến và báo loa ngay khi có khách.';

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
  return (
    <View style={styles.page}>
      <View style={styles.figures}>
        <Figure title="Nhóm Zalo" value={`${activeGroupCount} nhóm`} onPress={handlers.onOpenZaloGroups} />
        <Figure title="Tuyến canh" value={`${activeRouteCount} đang bật`} onPress={handlers.onOpenFilters} />
      </View>
      <Card style={styles.card}>
        <NextStep {...props} />
      </Card>
    </View>
  );
}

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

function NextStep({isMonitoring, activeGroupCount, activeRouteCount, handlers}: FeedEmptyProps) {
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
  return (
    <>
      <Status isReady={isMonitoring} />
      {isMonitoring ? (
        <Words
          title={`Đang trực ${activeGroupCount} nhóm · ${activeRouteCount} tuyến`}
          line="Chuyến mới khớp tuyến sẽ tự hiện tại đây và đọc loa rõ nét để bạn kịp chốt."
        />
      ) : (
        <>
          <Words title="Đã tạm dừng canh cuốc" line={SWITCH_ON} />
          <Lead label="Bật ngay" aria-label="Bật canh cuốc ngay" onPress={handlers.onToggleMonitoring} />
        </>
      )}
      <Button icon={BoltIcon} label="Thử 1 cuốc mẫu" onPress={handlers.onTestSimulateRide} />
    </>
  );
}

function Status({isReady}: {isReady: boolean}) {
  const {colors} = useTheme();
  const styles = useStyles();
  return (
    <View style={styles.status}>
      <View style={[styles.dot, {backgroundColor: isReady ? colors.emerald : colors.textMuted}]} />
      <Txt kind="tag" tone={isReady ? 'good' : 'quiet'}>
        {isReady ? 'Sẵn sàng đón khách' : 'Tạm dừng'}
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

interface LeadProps {
  label: string;
  'aria-label'?: string;
  onPress: () => void;
}

const Lead = (props: LeadProps) => <Button big look="primary" {...props} />;

function Welcome({handlers}: {handlers: RidesHandlers}) {
  const {colors} = useTheme();
  const styles = useStyles();
  return (
    <View style={styles.page}>
      <Card style={[styles.card, styles.welcome]}>
        <View style={styles.halo}>
          <PelmorBrandIcon size={44} color={colors.gold} accentColor={colors.textPrimary} />
        </View>
        <Txt kind="title" style={styles.centred}>
          Kết nối Zalo để bắt đầu
        </Txt>
        <Txt tone="soft" style={styles.centred}>
          Quét mã QR siêu tốc, không cần mật khẩu
        </Txt>
        <Button
          big
          look="primary"
          icon={ZaloIcon}
          label="Kết nối Zalo ngay"
          onPress={handlers.onOpenZaloConnect}
          style={styles.connect}
        />
      </Card>
      <Button look="accent" label="Thử 1 cuốc mẫu" onPress={handlers.onTestSimulateRide} style={styles.link} />
    </View>
  );
}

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
  welcome: {alignItems: 'center', gap: SPACE.sm, paddingVertical: 28},
  halo: {
    width: 84,
    height: 84,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: SPACE.sm,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.goldSoft,
  },
  centred: {textAlign: 'center'},
  connect: {alignSelf: 'stretch', marginTop: SPACE.md},
  link: {alignSelf: 'center', paddingHorizontal: SPACE.xl},
}));
