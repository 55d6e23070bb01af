/*
 * Draws the input area of a conversation as a stack: the quote, mention suggestions, the chosen
 * photo, the attach menu and the dictation bar, each only when it applies, above one bottom bar.
 * That bottom bar is a running recording, a recording still waiting to be sent, or the row with
 * the text field. Apart from the focus of the field and the recording clock, what is drawn comes
 * from the props, and touches go back through `handlers`, so nothing here sends or stores a
 * message itself. The `busy` set names the work under way, such as 'photo' or 'voice', and the
 * buttons read it to show progress or to refuse a press.
 */
import {useState} from 'react';
import {Image, ScrollView, TextInput, View} from 'react-native';
import type {ChatMember, PendingPhoto} from '../../model/chat/composer-state';
import {canTagSender} from '../../model/chat/mentions';
import {wordsOf} from '../../model/chat/message-texts';
import {Avatar} from '../../ui/avatar';
import {Button, IconButton} from '../../ui/button';
import {Chip} from '../../ui/chip';
import {withHaptic} from '../../ui/haptics';
import {CloseIcon, ImageIcon, MapPinIcon, MicIcon, PlusIcon, SendIcon, SpeechToTextIcon} from '../../ui/icons';
import {formatRecordingClock, useRecordingClock} from '../../ui/recording-clock';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {MAX_FONT_SCALE, Txt, textStyle} from '../../ui/txt';
import type {ComposerProps, ConversationHandlers} from './conversation-props';
import {formatFileSize} from './media-labels';
import {DictationBar, RecordingBar} from './voice-bars';

/** Below the messages of a conversation: what the driver is about to say, and all that he can say it with. */
export function Composer(props: ComposerProps) {
  const {thread, voice, unsentVoice, busy, mentionSuggestions, pendingPhoto, handlers} = props;
  const styles = useStyles();
  // Recordings are kept per conversation, so one left in another thread does not appear here. Only
  // the first is offered. The empty array covers both a null thread and a thread without an entry,
  // since destructuring null or undefined would throw.
  const [unsent] = (thread && unsentVoice.get(thread.threadId)) ?? [];
  // The order of the last choice matters: a running recording hides a waiting one, and a waiting
  // one hides the text row, so the driver has to send or drop it before he can type again. The
  // dictation bar also stays while 'dictation' is busy, which covers the time after voice.mode has
  // left 'stt' and the speech is still being turned into text.
  return (
    <View style={styles.area}>
      <Quote {...props} />
      {mentionSuggestions.length > 0 && <Suggestions members={mentionSuggestions} handlers={handlers} />}
      {pendingPhoto && <Photo photo={pendingPhoto} handlers={handlers} />}
      {props.attachMenuOpen && <AttachMenu {...props} />}
      {(voice.mode === 'stt' || busy.has('dictation')) && (
        <DictationBar startedAtMs={voice.startedAtMs} isTranscribing={busy.has('dictation')} handlers={handlers} />
      )}
      {voice.mode === 'voice_message' ? (
        <LiveRecording startedAtMs={voice.startedAtMs} isSending={busy.has('voice')} handlers={handlers} />
      ) : unsent ? (
        <RecordingBar
          clock={formatRecordingClock(unsent.durationMs ?? 0)}
          isLive={false}
          isSending={busy.has('voice')}
          handlers={handlers}
        />
      ) : (
        <Row {...props} />
      )}
    </View>
  );
}

/**
 * A component of its own because useRecordingClock is a hook and may not be called inside a
 * condition. Mounted only during a recording, it keeps the clock's updates to this bar, and the
 * rest of the composer is not drawn again for them.
 */
function LiveRecording({
  startedAtMs,
  ...bar
}: {
  startedAtMs: number;
  isSending: boolean;
  handlers: ConversationHandlers;
}) {
  return <RecordingBar {...bar} isLive clock={useRecordingClock(startedAtMs)} />;
}

/**
 * The text field with its two inner buttons, and beside it either the send button or the quick
 * buttons. Typed text stays in the parent: each change goes out through handleChatInputChange and
 * comes back as composerText.
 */
function Row(props: ComposerProps) {
  const {thread, composerText, pendingPhoto, attachMenuOpen, voice, busy, handlers} = props;
  const {colors} = useTheme();
  const styles = useStyles();
  const [isFocused, setFocused] = useState(false);
  const isDictating = voice.mode === 'stt';
  const isTranscribing = busy.has('dictation');
  // Spaces and line breaks alone do not count as text. With '  ' in the field and no photo, the
  // quick buttons stay and there is no send button.
  const hasText = composerText.trim() !== '';
  // With a photo chosen, sending means sending the photo and the text is its caption, so progress
  // is read from 'photo' and not from 'text'.
  const isSending = busy.has(pendingPhoto ? 'photo' : 'text');
  // A chosen photo is enough to bring up the send button, even without a caption. Sending needs a
  // thread, though the driver may already type before he has chosen one. The row aligns its
  // children at the bottom, so the buttons stay beside the last line as the field grows.
  return (
    <View style={styles.row}>
      <View style={[styles.field, isFocused && styles.focused]}>
        <IconButton
          bare
          icon={SpeechToTextIcon}
          tone={isDictating ? 'accent' : 'soft'}
          label={isDictating ? 'Dừng nói để chuyển thành chữ' : 'Nói thành văn bản'}
          aria-selected={isDictating}
          busy={isTranscribing}
          disabled={busy.has('voice')}
          onPress={isDictating ? withHaptic(handlers.handleToggleDictation) : handlers.handleToggleDictation}
        />
        <TextInput
          maxFontSizeMultiplier={MAX_FONT_SCALE}
          multiline
          aria-label="Tin nhắn"
          placeholder={pendingPhoto ? 'Nhập chú thích ảnh...' : thread ? 'Tin nhắn' : 'Chọn nhóm để nhắn...'}
          placeholderTextColor={colors.textMuted}
          selectionColor={colors.gold}
          value={composerText}
          onChangeText={handlers.handleChatInputChange}
          onFocus={() => {
            setFocused(true);
            // Typing and the attach menu exclude each other here, which leaves the room above the
            // keyboard to the messages.
            handlers.setAttachMenuOpen(false);
          }}
          onBlur={() => setFocused(false)}
          style={[textStyle('body'), styles.input]}
        />
        <IconButton
          bare
          icon={attachMenuOpen ? CloseIcon : PlusIcon}
          tone={attachMenuOpen ? 'accent' : 'soft'}
          label={attachMenuOpen ? 'Đóng tùy chọn' : 'Mở tùy chọn'}
          aria-expanded={attachMenuOpen}
          onPress={withHaptic(() => handlers.setAttachMenuOpen(!attachMenuOpen))}
        />
      </View>
      {hasText || pendingPhoto ? (
        <IconButton
          look={isDictating ? 'neutral' : 'primary'}
          icon={SendIcon}
          label={pendingPhoto ? 'Gửi ảnh' : 'Gửi tin nhắn'}
          busy={isSending}
          disabled={!thread}
          onPress={handlers.handleSendChat}
          style={styles.round}
        />
      ) : (
        <QuickButtons {...props} />
      )}
    </View>
  );
}

/**
 * Stands in the place of the send button while there is nothing to send. Both buttons need a
 * thread. A voice message cannot start while a dictation is being transcribed, nor a new pick
 * while a photo is being sent.
 */
function QuickButtons({thread, busy, handlers}: ComposerProps) {
  const styles = useStyles();
  return (
    <>
      <IconButton
        icon={MicIcon}
        label="Gửi tin nhắn thoại"
        busy={busy.has('voice')}
        disabled={!thread || busy.has('dictation')}
        onPress={handlers.handleStartVoiceMessage}
        style={styles.round}
      />
      <IconButton
        icon={ImageIcon}
        label="Chọn ảnh gửi nhanh"
        busy={busy.has('picking')}
        disabled={!thread || busy.has('photo')}
        onPress={() => {
          // The attach menu offers the same choice of a photo, so it is closed before the picker
          // opens.
          handlers.setAttachMenuOpen(false);
          handlers.handlePickPhoto();
        }}
        style={styles.round}
      />
    </>
  );
}

function Quote({quoteTarget, tagQuotedSender, handlers}: ComposerProps) {
  const styles = useStyles();
  // This check has to follow useStyles: hooks must run in the same order on each drawing, whether
  // or not there is a quote.
  if (!quoteTarget) return null;
  const {senderName} = quoteTarget;
  // When wordsOf finds no words in the quoted message, the line calls it a voice message. The chip
  // for naming the sender appears only where canTagSender allows it, and its tick mirrors
  // tagQuotedSender.
  return (
    <View style={styles.quote}>
      <View style={styles.line}>
        <View style={styles.mark} />
        <View style={styles.texts}>
          <Txt kind="tag" lines={1}>
            Trích dẫn {senderName}
          </Txt>
          <Txt kind="note" tone="soft" lines={1}>
            {wordsOf(quoteTarget) || 'Tin nhắn thoại'}
          </Txt>
        </View>
        <IconButton bare icon={CloseIcon} label="Huỷ trích dẫn" onPress={() => handlers.setQuoteTarget(null)} />
      </View>
      {canTagSender(quoteTarget) && (
        <Chip
          kind="action"
          chosen={tagQuotedSender}
          aria-selected={tagQuotedSender}
          label={`${tagQuotedSender ? '✓ ' : ''}@Nhắc tên ${senderName}`}
          onPress={withHaptic(handlers.toggleTagQuotedSender)}
          style={styles.tag}
        />
      )}
    </View>
  );
}

function Suggestions({members, handlers}: {members: readonly ChatMember[]; handlers: ConversationHandlers}) {
  const styles = useStyles();
  // With 'handled', a tap on a chip counts at once while the keyboard is up. By default the first
  // tap would only close the keyboard, and the driver would have to tap the name again.
  return (
    <ScrollView
      horizontal
      keyboardShouldPersistTaps="handled"
      showsHorizontalScrollIndicator={false}
      style={styles.suggestions}
      contentContainerStyle={styles.members}
    >
      {members.map(member => (
        <Chip
          key={member.uid}
          kind="action"
          icon={<Avatar name={member.displayName} size={28} />}
          label={member.displayName}
          onPress={() => handlers.pickMention(member)}
        />
      ))}
    </ScrollView>
  );
}

function Photo({photo, handlers}: {photo: PendingPhoto; handlers: ConversationHandlers}) {
  const styles = useStyles();
  // An unknown size of 0 gives an empty string, and the line below the title is then left out.
  const size = formatFileSize(photo.byteLength);
  // The picture is drawn straight from its base64 data, without a file or a download. A photo
  // without a MIME type is shown as JPEG.
  return (
    <View style={styles.line}>
      <Image
        accessibilityLabel="Ảnh đã chọn"
        source={{uri: `data:${photo.mimeType ?? 'image/jpeg'};base64,${photo.base64}`}}
        resizeMode="cover"
        style={styles.photo}
      />
      <View style={styles.texts}>
        <Txt kind="tag" lines={1}>
          Ảnh đã chọn
        </Txt>
        {size !== '' && (
          <Txt kind="note" tone="soft" lines={1}>
            {size}
          </Txt>
        )}
      </View>
      <IconButton bare icon={CloseIcon} label="Huỷ ảnh đính kèm" onPress={handlers.dropPhoto} />
    </View>
  );
}

/**
 * Only a group has others to mention, so the @ button is missing in a private chat and when no
 * thread is chosen. The labels of the other two buttons change while their work runs.
 */
function AttachMenu({thread, busy, handlers}: ComposerProps) {
  const styles = useStyles();
  const isPicking = busy.has('picking');
  const isLocating = busy.has('location');
  return (
    <View style={styles.line}>
      <Button
        small
        icon={ImageIcon}
        label={isPicking ? 'Đang chọn...' : 'Gửi ảnh'}
        disabled={isPicking || busy.has('photo')}
        onPress={handlers.handlePickPhoto}
        style={styles.share}
      />
      <Button
        small
        icon={MapPinIcon}
        label={isLocating ? 'Đang gửi...' : 'Gửi vị trí'}
        busy={isLocating}
        disabled={!thread}
        onPress={handlers.handleSendCurrentLocation}
        style={styles.share}
      />
      {thread?.threadType === 'GROUP' && (
        <Button small label="@Nhắc tên" onPress={handlers.handleInsertAtSign} style={styles.share} />
      )}
    </View>
  );
}

/**
 * Some of these numbers depend on each other. The input's 46 and two borders of 1 make the field's
 * 48, and the radius of 24 is half of that, so a single line has fully round ends. The input grows
 * up to 128 and then scrolls. The suggestions cancel the side padding of the area with a negative
 * margin and put it back inside, so chips scroll to the edge of the screen.
 */
const useStyles = themed(colors => ({
  area: {
    gap: SPACE.sm,
    paddingVertical: SPACE.sm,
    paddingHorizontal: SPACE.md,
    borderTopWidth: 1,
    borderColor: colors.hairline,
    backgroundColor: colors.surface,
  },
  row: {flexDirection: 'row', alignItems: 'flex-end', gap: 6},
  field: {
    flex: 1,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'flex-end',
    borderWidth: 1,
    borderColor: colors.borderStrong,
    borderRadius: 24,
  },
  focused: {borderColor: colors.gold},
  input: {flex: 1, minWidth: 0, minHeight: 46, maxHeight: 128, paddingVertical: 11.5, color: colors.textPrimary},
  round: {width: 48, height: 48},
  line: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  texts: {flex: 1},
  quote: {gap: SPACE.sm},
  mark: {width: 3, alignSelf: 'stretch', borderRadius: 2, backgroundColor: colors.gold},
  tag: {alignSelf: 'flex-start', maxWidth: '100%'},
  suggestions: {flexGrow: 0, marginHorizontal: -SPACE.md},
  members: {gap: SPACE.sm, paddingHorizontal: SPACE.md},
  photo: {width: 56, height: 56, borderRadius: RADIUS.sm, backgroundColor: colors.surfaceMuted},
  share: {flex: 1, paddingHorizontal: SPACE.xs},
}));
