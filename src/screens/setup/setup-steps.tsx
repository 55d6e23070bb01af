/*
 * Draws the pages of the first setup: the choice of vehicle and theme, the battery setting, the
 * notification permission, and a closing page that counts down. The pages hold no answers
 * themselves: they render what the props say and pass presses on to handlers, so a task turns to
 * done when its owner hands down a new value. A shared heading and a shared task card give them
 * one look, and both switch to the done colours by a flag.
 */
import {type ComponentType, type ReactNode, useEffect, useEffectEvent, useState} from 'react';
import {View} from 'react-native';
import {Button} from '../../ui/button';
import {Chip} from '../../ui/chip';
import {hapticSuccess, withHaptic} from '../../ui/haptics';
import {
  BatteryIcon,
  BellIcon,
  CheckCircleIcon,
  type IconProps,
  PelmorBrandIcon,
  SettingsGearIcon,
} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {useBusy} from '../../ui/use-busy';
import {getOemBatteryGuide} from '../settings/battery-guides';
import {ANY_SIZE, CAR_SIZES, chosenSize} from '../settings/seat-choices';
import {ThemeChoice} from '../settings/theme-choice';
import type {SetupProps} from './props';

/**
 * The chosen seats travel apart from the stored ones, so that a choice can be shown before it is
 * saved.
 */
interface VehicleStepProps extends SetupProps {
  /** Saved with the next step. */
  seats: SetupProps['vehicleSeats'];
  onChangeSeats: (seats: SetupProps['vehicleSeats']) => void;
}

/**
 * The two choices here take different ways: the seats go to the owner's draft, while the theme
 * goes straight to its handler and does not wait for the next step.
 */
export function VehicleStep({seats, onChangeSeats, themeMode, handlers}: VehicleStepProps) {
  const styles = useStyles();
  return (
    <>
      <Head
        icon={PelmorBrandIcon}
        title="Thiết lập nhanh Pelmor"
        line="Luôn đồng hành cùng tài xế trên mọi hành trình"
      />
      <View style={styles.block}>
        <Txt kind="label" aria-hidden>
          Loại xe của bạn
        </Txt>
        <View role="radiogroup" aria-label="Loại xe của bạn" style={styles.vehicles}>
          {[...CAR_SIZES, ANY_SIZE].map(({key, label}) => (
            <Chip
              key={key}
              label={label}
              chosen={key === chosenSize(seats)}
              onPress={withHaptic(() => onChangeSeats(key))}
              style={styles.vehicle}
            />
          ))}
        </View>
      </View>
      <ThemeChoice
        isFlush
        themeMode={themeMode}
        onChangeThemeMode={handlers.onChangeThemeMode}
        line="Tự động: Sáng ban ngày (6h–18h), Tối ban đêm"
      />
    </>
  );
}

/** What the driver does on the phone's own pages arrives when he comes back. */
export function BatteryStep({batteryIgnored, oemFamily, handlers}: SetupProps) {
  const styles = useStyles();
  // The default label stands in when the guide names none. The text of each step also serves as
  // its list key, so the steps of one guide have to differ from each other.
  const {hasOemAutoStart, autoStartLabel = 'Mở Tự khởi chạy của hãng', steps} = getOemBatteryGuide(oemFamily);
  return (
    <>
      <Head
        icon={ChargedIcon}
        isDone={batteryIgnored}
        title="Chạy nền ổn định"
        line="Giữ Pelmor hoạt động liên tục khi tắt màn hình hoặc mở bản đồ."
      />
      <Task
        isDone={batteryIgnored}
        title={batteryIgnored ? 'Đã bật chạy nền không giới hạn pin ✓' : 'Cho phép chạy nền không giới hạn pin'}
        line={
          batteryIgnored
            ? 'Android sẽ không tự tắt Pelmor khi bạn khóa màn hình.'
            : 'Các bước thao tác có thể khác nhau tùy từng hãng điện thoại:'
        }
      >
        {!batteryIgnored && (
          <>
            <View style={styles.guide}>
              {steps.map(step => (
                <Txt key={step}>{step}</Txt>
              ))}
            </View>
            <Button
              look="primary"
              icon={BatteryIcon}
              label="Mở cài đặt pin (Không hạn chế)"
              onPress={handlers.onOpenBatterySetup}
            />
          </>
        )}
        {hasOemAutoStart && (
          <Button icon={SettingsGearIcon} label={autoStartLabel} onPress={handlers.onOpenOemAutoStart} />
        )}
      </Task>
    </>
  );
}

/**
 * Defined outside the step, so that its identity stays the same between renders and the icon is
 * not mounted anew. The props are spread last and could replace the fill; the heading passes just
 * size and colour, so 0.85 stands.
 */
const ChargedIcon = (props: IconProps) => <BatteryIcon fillRatio={0.85} {...props} />;

/**
 * The answer of the permission dialog is not kept here. The card changes when the granted prop
 * does, so the owner has to refresh that prop after a yes.
 */
export function NotificationStep({postNotificationsGranted: isGranted, handlers}: SetupProps) {
  // Null while nothing runs. The same value changes the label and marks the button busy until the
  // request has settled.
  const [asking, run] = useBusy<'ask'>();
  async function handleRequestNotifPermission() {
    // A refusal passes without a haptic, and the button stays for another try.
    if (await handlers.onRequestPostNotifications()) hapticSuccess();
  }
  return (
    <>
      <Head
        icon={BellIcon}
        isDone={isGranted}
        title="Cho phép bật thông báo"
        line="Hiển thị trạng thái canh cuốc và báo ngay khi có chuyến phù hợp."
      />
      <Task
        isDone={isGranted}
        title={isGranted ? 'Đã cho phép ứng dụng bật thông báo ✓' : 'Chưa cho phép ứng dụng bật thông báo'}
        line={
          isGranted
            ? 'Pelmor đã sẵn sàng báo cuốc mới ngay lập tức kể cả khi tắt màn hình.'
            : 'Bấm nút bên dưới và chọn “Cho phép” để không bỏ lỡ cuốc mới.'
        }
      >
        {!isGranted && (
          <Button
            look="primary"
            icon={BellIcon}
            label={asking ? 'Đang mở hộp thoại quyền...' : 'Cho phép bật thông báo'}
            busy={asking !== null}
            onPress={() => void run('ask', handleRequestNotifPermission)}
          />
        )}
      </Task>
    </>
  );
}

/** Ends by itself, for a driver who does not touch it. */
export function DoneStep({onEnd}: {onEnd: () => void}) {
  // Counts 3, 2, 1, 0 with one second between, so the end comes about three seconds after the page
  // appears.
  const [secondsLeft, setSecondsLeft] = useState(3);
  // Calls the newest callback without making it a dependency. An owner that passes a new function
  // on each render would otherwise restart the running second each time.
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    // At zero no further timer is set and the state stays as it is, so the countdown rests here.
    if (secondsLeft === 0) {
      end();
      return;
    }
    const timer = setTimeout(() => setSecondsLeft(secondsLeft - 1), 1000);
    // Leaving the page early clears the pending second, so the callback does not fire after the
    // driver has gone on by himself.
    return () => clearTimeout(timer);
  }, [secondsLeft]);
  return (
    <>
      <Head
        isDone
        icon={CheckCircleIcon}
        title="Thiết lập thành công!"
        line="Pelmor đã sẵn sàng đồng hành cùng bạn trên mọi cung đường."
      />
      <Txt kind="tag" tone="accent" style={useStyles().centred}>
        {secondsLeft > 0
          ? `Tự động vào màn hình Canh cuốc sau ${secondsLeft} giây...`
          : 'Đang mở màn hình Canh cuốc...'}
      </Txt>
    </>
  );
}

interface HeadProps {
  /**
   * The component and not a finished element, because the heading decides on size and colour, and
   * may put the check mark in its place.
   */
  icon: ComponentType<IconProps>;
  isDone?: boolean;
  title: string;
  line: string;
}

/** In the holder the icon stands beside the title. */
function Head({icon, isDone = false, title, line}: HeadProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const Icon = isDone ? CheckCircleIcon : icon;
  // The brand icon is drawn 1.4 times as large: 53.2 instead of 38 in the disc of 76, or 33.6
  // instead of 24 in the small disc of 48. It is told by identity, so a wrapped version of it
  // would get the plain size.
  const size = (isWide ? 24 : 38) * (icon === PelmorBrandIcon ? 1.4 : 1);
  // Beside the icon the text keeps its natural alignment; false in a style list is ignored.
  const text = !isWide && styles.centred;
  return (
    <View style={[styles.head, isWide && styles.beside]}>
      <View style={[styles.disc, isDone && styles.done, isWide && styles.small]}>
        <Icon size={size} color={isDone ? colors.emerald : colors.gold} />
      </View>
      <View style={[styles.texts, isWide && styles.grows]}>
        <Txt kind="title" role="heading" style={text}>
          {title}
        </Txt>
        <Txt tone="soft" style={text}>
          {line}
        </Txt>
      </View>
    </View>
  );
}

/**
 * A card with its state in words and colour, and below it what is left to do. Children that come
 * to false draw nothing, so a finished task may shrink to its two lines of text.
 */
function Task({isDone, title, line, children}: {isDone: boolean; title: string; line: string; children: ReactNode}) {
  const styles = useStyles();
  return (
    <View style={[styles.task, isDone && styles.done]}>
      <View>
        <Txt kind="label" tone={isDone ? 'good' : 'plain'}>
          {title}
        </Txt>
        <Txt kind="note" tone="soft">
          {line}
        </Txt>
      </View>
      {children}
    </View>
  );
}

/**
 * Where styles are listed together the later one wins, so the small size and the done colour have
 * to follow the disc, and the done colour the task. Three vehicles at 31.5% take 94.5% of a row
 * and leave 5.5% for the two gaps between them; a fourth wraps to the next row.
 */
const useStyles = themed(colors => ({
  head: {alignItems: 'center', gap: SPACE.md},
  beside: {flexDirection: 'row'},
  disc: {
    width: 76,
    height: 76,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.pill,
    backgroundColor: colors.goldSoft,
  },
  small: {width: 48, height: 48},
  done: {backgroundColor: colors.emeraldSoft},
  texts: {gap: 2},
  grows: {flex: 1},
  centred: {textAlign: 'center'},
  block: {gap: SPACE.sm},
  guide: {gap: SPACE.xs},
  vehicles: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  vehicle: {minWidth: '31.5%', minHeight: 52},
  task: {gap: SPACE.md, padding: SPACE.md, borderRadius: RADIUS.lg, backgroundColor: colors.bg},
}));
