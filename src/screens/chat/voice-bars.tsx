import {ActivityIndicator, View} from 'react-native';
import {Button, IconButton} from '../../ui/button';
import {withHaptic} from '../../ui/haptics';
import {CloseIcon, SendIcon, TrashIcon} from '../../ui/icons';
import {useRecordingClock} from '../../ui/recording-clock';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {ConversationHandlers} from './conversation-props';

interface RecordingBarProps {
  clock: string;
  /** The voice note is being recorded now, and not waiting for a second try. */
  isLive: boolean;
  isSending: boolean;
  handlers: ConversationHandlers;
}

/** Pressed without a look: what drops it and what sends it are as far apart as can be. */
export function RecordingBar({clock, isLive, isSending, handlers}: RecordingBarProps) {
  const styles = useStyles();
  return (
    <View style={styles.bar}>
      <Button
        big
        look="danger"
        icon={TrashIcon}
        label="Huỷ"
        aria-label="Huỷ ghi âm thoại"
        onPress={handlers.handleCancelVoiceCapture}
      />
      <View style={styles.clock}>
        {isLive && <View aria-hidden style={styles.live} />}
        <Txt kind="figure" lines={1} adjustsFontSizeToFit minimumFontScale={0.8}>
          Tin thoại · {clock}
        </Txt>
      </View>
      <IconButton
        look="primary"
        icon={SendIcon}
        label="Gửi tin nhắn thoại"
        busy={isSending}
        onPress={withHaptic(handlers.handleStopAndSendVoice)}
        style={styles.send}
      />
    </View>
  );
}

interface DictationBarProps {
  startedAtMs: number;
  isTranscribing: boolean;
  handlers: ConversationHandlers;
}

/** Stands above the field, into which the words will come. */
export function DictationBar({startedAtMs, isTranscribing, handlers}: DictationBarProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const clock = useRecordingClock(startedAtMs);
  if (isTranscribing) {
    return (
      <View style={styles.bar}>
        <ActivityIndicator aria-hidden size={20} color={colors.gold} />
        <Txt kind="note" lines={1} style={styles.told}>
          Đang chuyển giọng nói thành chữ...
        </Txt>
      </View>
    );
  }
  return (
    <View style={styles.bar}>
      <IconButton
        icon={CloseIcon}
        label="Huỷ nhập bằng giọng nói"
        onPress={withHaptic(handlers.handleCancelVoiceCapture)}
      />
      <View aria-hidden style={styles.live} />
      <Txt kind="note" lines={2} style={styles.told}>
        Đang thu giọng nói ({clock}) — bấm Xong để điền chữ
      </Txt>
      <Button
        look="primary"
        label="Xong"
        aria-label="Dừng nghe và điền chữ vào ô nhập"
        onPress={handlers.handleToggleDictation}
      />
    </View>
  );
}

const useStyles = themed(colors => ({
  bar: {minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: SPACE.md},
  clock: {flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: SPACE.sm},
  live: {width: 10, height: 10, borderRadius: RADIUS.pill, backgroundColor: colors.emerald},
  send: {width: 64, height: 52, borderRadius: RADIUS.md},
  told: {flex: 1},
}));
