import {View} from 'react-native';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {withHaptic} from '../../ui/haptics';
import {ChevronDownIcon, ChevronUpIcon, RefreshIcon} from '../../ui/icons';
import {SwitchRow} from '../../ui/list-row';
import {Pressable} from '../../ui/pressable';
import {Section} from '../../ui/section';
import {SPACE, type Tone, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {getOemBatteryGuide} from './battery-guides';
import type {SettingsSheetProps} from './props';
import {SettingsSheet} from './settings-sheet';
import type {Rebind} from './use-rebind';

interface PowerSheetProps extends SettingsSheetProps {
  rebind: Rebind;
  isGuideOpen: boolean;
  onToggleGuide: () => void;
}

/** What keeps the app listening while the phone is locked. */
export const PowerSheet = (props: PowerSheetProps) => (
  <SettingsSheet title="Chạy nền ổn định" closeLabel="Đóng chạy nền ổn định" onClose={props.onClose}>
    <Section label="QUYỀN & TRẠNG THÁI CHẠY NỀN">
      <State {...props} />
    </Section>
    <Section label="TIẾT KIỆM PIN">
      <Card>
        <SwitchRow
          title="Tiết kiệm pin"
          line="Khi bật: tắt giữ sáng màn hình và giảm dịch tin thoại tự động để đỡ hao pin"
          value={props.uiSettings.powerSaverMode}
          onValueChange={props.handlers.onChangePowerSaverMode}
        />
      </Card>
    </Section>
    <Section label="HƯỚNG DẪN THEO DÒNG MÁY">
      <Guide {...props} />
    </Section>
  </SettingsSheet>
);

function State(props: PowerSheetProps) {
  const {zaloConnected, fgsRunning, postNotificationsGranted, batteryIgnored, oemFamily, rebind, handlers} = props;
  const styles = useStyles();
  const {hasOemAutoStart, autoStartLabel = 'Mở cài đặt tự khởi chạy của hãng'} = getOemBatteryGuide(oemFamily);
  return (
    <Card style={styles.state}>
      <View>
        <Line label="Kết nối Zalo trực tiếp" isGood={zaloConnected} good="Đã kết nối ✓" bad="Chưa kết nối" />
        <Line
          label="Giữ app chạy khi tắt màn hình"
          isGood={fgsRunning}
          good="Đang chạy ✓"
          bad="Tạm tắt"
          badTone="quiet"
        />
        <Line label="Hiển thị thông báo" isGood={postNotificationsGranted} good="Đã cấp ✓" bad="Chưa cấp">
          {!postNotificationsGranted && (
            <Button small look="accent" label="Cấp ngay" onPress={handlers.onRequestPostNotifications} />
          )}
        </Line>
        <Line label="Không giới hạn pin" isGood={batteryIgnored} good="Đã bật ✓" bad="Cần bạn cho phép" />
      </View>
      {!batteryIgnored && (
        <View style={styles.reasons}>
          <Txt kind="tag">Tại sao cần bật “Không giới hạn pin”?</Txt>
          {REASONS.map(reason => (
            <Txt key={reason} kind="note" tone="soft">
              {reason}
            </Txt>
          ))}
        </View>
      )}
      <Button
        look={batteryIgnored ? 'neutral' : 'primary'}
        label="Cho phép chạy nền không giới hạn pin"
        onPress={handlers.onOpenBatterySettings}
      />
      {hasOemAutoStart && <Button label={autoStartLabel} onPress={handlers.onOpenOemAutoStart} />}
      <View style={styles.buttons}>
        <Button
          haptic={false}
          label={zaloConnected ? 'Mở Zalo' : 'Liên kết Zalo'}
          onPress={() => {
            props.onClose();
            handlers.onOpenZaloTab();
          }}
          style={styles.grows}
        />
        <Button
          haptic={false}
          icon={RefreshIcon}
          label={REBIND_LABELS[rebind.phase]}
          busy={rebind.phase === 'busy'}
          onPress={rebind.handleRebindConnection}
          style={styles.grows}
        />
      </View>
    </Card>
  );
}

const REASONS = [
  '• Android không cho ứng dụng tự bật quyền này mà cần bạn xác nhận 1 lần.',
  '• Giúp Pelmor không bị hệ thống tự đóng khi tắt màn hình hoặc đang dùng Google Maps.',
  '• Đảm bảo nhận tin Zalo & đọc kèo tức thì, không trễ nhịp.',
];

const REBIND_LABELS = {idle: 'Làm mới kết nối', busy: 'Đang làm mới...', done: 'Đã làm mới ✓'};

interface LineProps {
  label: string;
  isGood: boolean;
  good: string;
  bad: string;
  badTone?: Tone;
  /** What mends it. */
  children?: React.ReactNode;
}

function Line({label, isGood, good, bad, badTone = 'accent', children}: LineProps) {
  const styles = useStyles();
  return (
    <View style={styles.line}>
      <Txt kind="note" style={styles.share}>
        {label}
      </Txt>
      <Txt kind="tag" tone={isGood ? 'good' : badTone}>
        {isGood ? good : bad}
      </Txt>
      {children}
    </View>
  );
}

function Guide({oemFamily, isGuideOpen, onToggleGuide}: PowerSheetProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const {displayName, steps} = getOemBatteryGuide(oemFamily);
  const Chevron = isGuideOpen ? ChevronUpIcon : ChevronDownIcon;
  return (
    <Card>
      <Pressable
        role="button"
        aria-expanded={isGuideOpen}
        onPress={withHaptic(onToggleGuide)}
        style={({pressed}) => [styles.guideHead, pressed && styles.pressed]}
      >
        <View style={styles.share}>
          <Txt kind="label">Giữ ứng dụng không bị tắt nền</Txt>
          <Txt kind="note" tone="soft" lines={1}>
            {displayName}
          </Txt>
        </View>
        <Chevron size={20} color={colors.textMuted} />
      </Pressable>
      {isGuideOpen && (
        <View style={styles.steps}>
          {steps.map(step => (
            <Txt key={step}>{step}</Txt>
          ))}
        </View>
      )}
    </Card>
  );
}

const useStyles = themed(colors => ({
  state: {gap: SPACE.md, padding: SPACE.lg, paddingTop: SPACE.sm},
  line: {minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  share: {flex: 1},
  reasons: {gap: SPACE.xs},
  buttons: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  grows: {flexGrow: 1},
  guideHead: {flexDirection: 'row', alignItems: 'center', gap: SPACE.md, padding: SPACE.lg, paddingVertical: SPACE.md},
  pressed: {backgroundColor: colors.surfacePressed},
  steps: {gap: SPACE.sm, paddingHorizontal: SPACE.lg, paddingBottom: SPACE.lg},
}));
