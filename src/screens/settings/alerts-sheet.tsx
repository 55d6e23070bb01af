/*
 * Lays out the settings for alerts, the reading voice, the text size of ride cards and the rest at
 * night. Values come in through props and changes go out through handlers; nothing is stored in
 * the sheet. Speed, volume and text size may hold numbers that are not among the choices, so the
 * rows mark the nearest one without writing it back. Quiet hours are always sent as a whole
 * object, unlike the audio and interface settings, which go out as patches.
 */
import {View} from 'react-native';
import {formatMinuteHHMM} from '../../base/figures';
import {wrapMinute} from '../../base/minute-of-day';
import type {QuietHours} from '../../store/driver-settings';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {ChoiceRow} from '../../ui/choice-row';
import {PlayIcon} from '../../ui/icons';
import {SwitchRow} from '../../ui/list-row';
import {Section} from '../../ui/section';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {SettingsSheetProps} from './props';
import {SettingsSheet} from './settings-sheet';
import type {VoiceTest} from './use-voice-test';
import {
  CHIME_LINES,
  CHIME_MODES,
  findNearestGainDb,
  findNearestRate,
  findNearestTextScale,
  GAINS,
  RATES,
  TEXT_SCALES,
  VOICES,
} from './voice-choices';

interface AlertsSheetProps extends SettingsSheetProps {
  /**
   * Run by the caller. The sheet starts a test and shows whether it is playing or has failed.
   */
  voiceTest: VoiceTest;
}

/** How a ride reaches the driver without a look at the phone. */
export const AlertsSheet = (props: AlertsSheetProps) => (
  <SettingsSheet title="Thông báo & Loa đọc" closeLabel="Đóng thông báo và loa đọc" onClose={props.onClose}>
    <Section label="CẢNH BÁO CUỐC">
      <Alerts {...props} />
    </Section>
    <Section label="GIỌNG ĐỌC & ÂM LƯỢNG">
      <Voice {...props} />
    </Section>
    <Section label="HIỂN THỊ & GIỜ NGHỈ">
      <Card>
        <CardTextSize {...props} />
        <NightRest {...props} />
      </Card>
    </Section>
  </SettingsSheet>
);

function Alerts({audioSettings, handlers}: AlertsSheetProps) {
  // chimeMode also picks the explaining line from CHIME_LINES, so a new mode needs an entry there
  // as well as in CHIME_MODES.
  const {chimeMode, ttsEnabled, keepAwakeEnabled, vibrateEnabled} = audioSettings;
  const {onUpdateAudioSettings} = handlers;
  return (
    <Card>
      <ChoiceRow
        label="Kêu chuông"
        options={CHIME_MODES}
        value={chimeMode}
        line={CHIME_LINES[chimeMode]}
        onChange={mode => {
          // The choice is reported before its preview is asked for.
          handlers.onChangeChimeMode(mode);
          // "off" has nothing to preview. "vip" passes true and so asks for its own sound; the
          // remaining modes pass false.
          if (mode !== 'off') handlers.onPreviewChime(mode === 'vip');
        }}
      />
      <SwitchRow
        title="Đọc to cuốc"
        line="Tự động đọc điểm đón, điểm đến & giá"
        value={ttsEnabled}
        onValueChange={isOn => onUpdateAudioSettings({ttsEnabled: isOn})}
      />
      <SwitchRow
        title="Giữ sáng màn"
        line="Không tắt màn hình khi đang canh cuốc"
        value={keepAwakeEnabled}
        onValueChange={isOn => onUpdateAudioSettings({keepAwakeEnabled: isOn})}
      />
      <SwitchRow
        title="Rung báo cuốc"
        line="Rung nhẹ khi có cuốc khớp bộ lọc"
        value={vibrateEnabled}
        onValueChange={isOn => onUpdateAudioSettings({vibrateEnabled: isOn})}
      />
    </Card>
  );
}

function Voice({audioSettings, voiceTest, handlers}: AlertsSheetProps) {
  const styles = useStyles();
  // The stored rate and gain are matched to the nearest choice only for display. A value between
  // two choices therefore stays as it is until the driver picks one.
  const {kokoroVoiceId, ttsRate, ttsGainDb} = audioSettings;
  const {onUpdateAudioSettings} = handlers;
  // The test button shows itself busy while isPlaying is true. The failure text sits right below
  // it and has the alert role, so that a screen reader announces it without the driver having to
  // find it.
  return (
    <Card>
      <ChoiceRow
        label="Giọng đọc"
        options={VOICES}
        value={kokoroVoiceId}
        onChange={voice => onUpdateAudioSettings({kokoroVoiceId: voice})}
      />
      <ChoiceRow
        label="Tốc độ đọc"
        options={RATES}
        value={findNearestRate(ttsRate)}
        onChange={rate => onUpdateAudioSettings({ttsRate: rate})}
      />
      <ChoiceRow
        label="Âm lượng loa"
        options={GAINS}
        value={findNearestGainDb(ttsGainDb)}
        onChange={gainDb => onUpdateAudioSettings({ttsGainDb: gainDb})}
      />
      <View style={styles.test}>
        <Button
          look="accent"
          icon={PlayIcon}
          label={voiceTest.isPlaying ? 'Đang nghe thử...' : 'Nghe thử loa'}
          busy={voiceTest.isPlaying}
          onPress={voiceTest.handleTestSpeaker}
        />
        {voiceTest.hasFailed && (
          <Txt kind="note" tone="caution" role="alert">
            Chưa phát được giọng đọc — hãy kiểm tra âm lượng loa máy.
          </Txt>
        )}
      </View>
    </Card>
  );
}

function CardTextSize({uiSettings: {textScale}, handlers}: AlertsSheetProps) {
  const styles = useStyles();
  // The row marks the nearest choice, but the preview is drawn with the stored textScale itself,
  // so it shows the size now in force even when that lies between two choices. Its ride is a fixed
  // sample.
  return (
    <>
      <ChoiceRow
        label="Cỡ chữ thẻ cuốc"
        options={TEXT_SCALES}
        value={findNearestTextScale(textScale)}
        onChange={scale => handlers.onUpdateUiSettings({textScale: scale})}
      />
      <View style={styles.preview}>
        <View style={styles.previewHead}>
          <Txt kind="note" tone="soft" lines={1} style={styles.grows}>
            Xem trước thẻ cuốc
          </Txt>
          <Txt kind="cardPrice" scale={textScale} tone="fare">
            280k
          </Txt>
        </View>
        <Txt kind="route" scale={textScale}>
          Nội Bài → Cầu Giấy
        </Txt>
        <Txt kind="cardText" scale={textScale} tone="soft">
          4 chỗ · 08:30 · Nhóm Sân Bay
        </Txt>
      </View>
    </>
  );
}

function NightRest({uiSettings: {quietHours}, handlers}: AlertsSheetProps) {
  const styles = useStyles();
  const {enabled, startMinute, endMinute} = quietHours;
  // The handler takes complete quiet hours, so the patch is laid over the current ones:
  // change({startMinute: 1320}) keeps enabled and endMinute. The patch must be spread last, or the
  // old value would win.
  const change = (patch: Partial<QuietHours>) => handlers.onChangeQuietHours({...quietHours, ...patch});
  // Switching the rest off hides the two hours but does not reset them, as only enabled changes.
  // Switching it on again brings back the same times.
  return (
    <>
      <SwitchRow
        title="Giờ nghỉ đêm"
        line={
          enabled
            ? `Tắt tiếng từ ${formatMinuteHHMM(startMinute)} đến ${formatMinuteHHMM(endMinute)}`
            : 'Tự im lặng trong khung giờ nghỉ ngơi'
        }
        value={enabled}
        onValueChange={isOn => change({enabled: isOn})}
      />
      {enabled && (
        <View style={styles.hours}>
          <Hour
            label="Bắt đầu"
            name="giờ bắt đầu nghỉ đêm"
            minute={startMinute}
            onChange={minute => change({startMinute: minute})}
          />
          <Hour
            label="Kết thúc"
            name="giờ kết thúc nghỉ đêm"
            minute={endMinute}
            onChange={minute => change({endMinute: minute})}
          />
        </View>
      )}
    </>
  );
}

/**
 * One row with a time and two buttons that move it by an hour. It holds no state: the shown time
 * comes from minute, and the owner decides what to do with the new one.
 */
interface HourProps {
  label: string;
  /** Read aloud with what each button does. */
  name: string;
  /**
   * Minutes since midnight: 510 is 08:30.
   */
  minute: number;
  /**
   * Receives the resulting minute, not the step.
   */
  onChange: (minute: number) => void;
}

function Hour({label, name, minute, onChange}: HourProps) {
  const styles = useStyles();
  // The sum can leave the day, so it is wrapped: 23:30 is 1410, and 60 more makes 1470, which
  // becomes 30, or 00:30. Start and end are stepped apart from each other, so the start may be the
  // later of the two, as in a rest that runs past midnight.
  const step = (minutes: number) => onChange(wrapMinute(minute + minutes));
  return (
    <View style={styles.hour}>
      <Txt style={styles.grows}>{label}</Txt>
      <Button small haptic={false} label="−1g" aria-label={`Giảm ${name} 1 tiếng`} onPress={() => step(-60)} />
      <Txt kind="figure" style={styles.time}>
        {formatMinuteHHMM(minute)}
      </Txt>
      <Button small haptic={false} label="+1g" aria-label={`Tăng ${name} 1 tiếng`} onPress={() => step(60)} />
    </View>
  );
}

/**
 * The fixed width of time keeps the buttons on both sides from moving as the digits change. grows
 * takes up the free space in a row and so pushes what follows it to the right edge.
 */
const useStyles = themed(colors => ({
  test: {gap: SPACE.sm, padding: SPACE.lg, paddingTop: SPACE.sm},
  preview: {
    marginHorizontal: SPACE.lg,
    marginBottom: SPACE.sm,
    padding: SPACE.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    borderRadius: RADIUS.md,
  },
  previewHead: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  grows: {flex: 1},
  hours: {gap: SPACE.sm, paddingHorizontal: SPACE.lg, paddingBottom: SPACE.md},
  hour: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  time: {width: 56, textAlign: 'center'},
}));
