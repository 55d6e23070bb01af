/*
 * Offers four kinds of report, each sent with one tap. The tap goes through run, which marks the
 * kind as being sent, to handleSubmitCommunityReport and on to send, which always answers with a
 * text and whether it worked. Success closes the sheet; failure leaves it open with the text
 * inside, ready for another try. While something is being sent, the options are disabled and the
 * sheet does not close.
 */
import {type ComponentType, useState} from 'react';
import {View} from 'react-native';
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import type {ZoneKind} from '../../core/traffic/zone-kinds';
import {hapticSuccess, withHaptic} from '../../ui/haptics';
import {AlertTriangleIcon, BoltIcon, type IconProps} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {Sheet} from '../../ui/sheet';
import {getCardElevation, RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {useBusy} from '../../ui/use-busy';
import type {DrivingMapHandlers} from './props';
import {resolveReportFeedback} from './report-feedback';

interface ReportSheetProps {
  isWide: boolean;
  /**
   * Only for the line under the title; the report itself carries nothing but its kind.
   */
  roadName: string | null;
  onReport: DrivingMapHandlers['onReportCommunityAlert'];
  /** What came of it, in words. */
  onTold: (text: string, tone: 'good' | 'bad') => void;
  /**
   * Called by the driver's closing and after a report that was taken.
   */
  onClose: () => void;
}

/** Hit without aiming: what is on the road here. */
export function ReportSheet({isWide, roadName, onReport, onTold, onClose}: ReportSheetProps) {
  const styles = useStyles();
  // The kind on its way, or null. It locks all options, not just the one that was hit.
  const [sending, run] = useBusy<ZoneKind>();
  const [error, setError] = useState<string>();

  async function handleSubmitCommunityReport({kind, title}: ReportOption) {
    // Without this the old error would stand there during the next try.
    setError(undefined);
    const outcome = await send(kind, title, onReport);
    // Told in both cases, and before the sheet closes; a failure is thus shown twice, as a notice
    // and in the sheet.
    onTold(outcome.text, outcome.isSent ? 'good' : 'bad');
    // Returns before onClose, so the driver can hit the same option again.
    if (!outcome.isSent) return setError(outcome.text);
    hapticSuccess();
    onClose();
  }

  // A wish to close is dropped while a report is on its way, so its error still finds the sheet
  // open.
  return (
    <Sheet
      title="Báo điểm cảnh báo"
      line={roadName ? `Tại ${roadName}` : 'Chia sẻ cho tài xế chạy phía sau'}
      ground="page"
      height={0.9}
      closeLabel="Đóng"
      backdropLabel="Đóng bảng báo điểm cảnh báo"
      onClose={() => sending || onClose()}
      error={error}
    >
      <View style={[styles.options, isWide && styles.twoByTwo]}>
        {OPTIONS.map(option => (
          <Option
            key={option.kind}
            option={option}
            sending={sending}
            isWide={isWide}
            onPress={withHaptic(() => void run(option.kind, () => handleSubmitCommunityReport(option)))}
          />
        ))}
      </View>
    </Sheet>
  );
}

/**
 * Success hangs on ok alone, the words on the whole result: ok with deduplicated and no message
 * closes the sheet and tells that the confirmation was added to a known point.
 */
async function send(kind: ZoneKind, title: string, onReport: ReportSheetProps['onReport']) {
  try {
    // Awaited inside the try, so that a rejection becomes a text as well.
    const result = await onReport(kind);
    return {isSent: result.ok, text: resolveReportFeedback(result, title)};
  } catch (error) {
    return {
      isSent: false,
      text: toDriverFriendlyErrorVi(error, 'Chưa gửi được báo điểm, vui lòng thử lại sau ít giây.'),
    };
  }
}

interface OptionProps {
  option: ReportOption;
  /**
   * Null when nothing is being sent; Option tests for null to enable itself.
   */
  sending: string | null;
  isWide: boolean;
  onPress: () => void;
}

function Option({option: {kind, title, line, Icon}, sending, isWide, onPress}: OptionProps) {
  const {colors, isLight} = useTheme();
  const styles = useStyles();
  // True while this very report is on its way, not after it. With 'accident' being sent, that row
  // keeps its full strength and changes its line, while the other three fade to 0.45.
  const isSent = sending === kind;
  return (
    <Pressable
      role="button"
      aria-busy={isSent}
      disabled={sending !== null}
      onPress={onPress}
      style={({pressed}) => [
        styles.option,
        isWide && styles.half,
        getCardElevation(isLight),
        sending !== null && !isSent && styles.waiting,
        pressed && styles.pressed,
      ]}
    >
      <View style={styles.disc}>
        <Icon size={24} color={colors.gold} />
      </View>
      <View style={styles.texts}>
        <Txt kind="route" lines={1}>
          {title}
        </Txt>
        <Txt kind="note" tone="soft" lines={2}>
          {isSent ? 'Đang gửi xác nhận...' : line}
        </Txt>
      </View>
    </Pressable>
  );
}

/**
 * The kind is also the list key and the mark of what is being sent, so it must not occur twice in
 * OPTIONS. The title is used again in lower case within the thanks: "Tai nạn / Ùn tắc" becomes
 * "tai nạn / ùn tắc".
 */
interface ReportOption {
  kind: ZoneKind;
  title: string;
  line: string;
  Icon: ComponentType<IconProps>;
}

/**
 * Shown in this order, two by two on a wide screen.
 */
const OPTIONS: readonly ReportOption[] = [
  {
    kind: 'speed_camera',
    title: 'Camera phạt nguội',
    line: 'Camera cố định theo dõi tốc độ hoặc đèn đỏ',
    Icon: BoltIcon,
  },
  {
    kind: 'police_checkpoint',
    title: 'Chốt CSGT',
    line: 'Chốt kiểm tra giao thông phía trước',
    Icon: AlertTriangleIcon,
  },
  {
    kind: 'mobile_speed_trap',
    title: 'Bắn tốc độ lưu động',
    line: 'Điểm đo tốc độ lưu động trên tuyến',
    Icon: AlertTriangleIcon,
  },
  {
    kind: 'accident',
    title: 'Tai nạn / Ùn tắc',
    line: 'Sự cố giao thông cần giảm tốc và chú ý',
    Icon: AlertTriangleIcon,
  },
];

/**
 * At 45% two options share a row and flexGrow widens them to fill it. The border is drawn in the
 * dark theme only.
 */
const useStyles = themed((colors, isLight) => ({
  options: {gap: SPACE.md, padding: SPACE.lg, paddingTop: SPACE.sm},
  twoByTwo: {flexDirection: 'row', flexWrap: 'wrap'},
  option: {
    minHeight: 80,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.md,
    paddingHorizontal: SPACE.lg,
    borderWidth: isLight ? 0 : 1,
    borderColor: colors.hairline,
    borderRadius: RADIUS.lg,
    backgroundColor: colors.surface,
  },
  half: {flexGrow: 1, width: '45%'},
  waiting: {opacity: 0.45},
  pressed: {backgroundColor: colors.surfacePressed},
  disc: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.pill,
    backgroundColor: colors.goldSoft,
  },
  texts: {flex: 1},
}));
