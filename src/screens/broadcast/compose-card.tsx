/*
 * Lets the driver write what the groups read and, apart from it, what the taker gets. Both texts
 * belong to the parent: typing, pasting and price chips go out through the handlers and come back
 * as props, while masking goes through onChangeForm. What becomes of the numbers in the ride
 * arrives ready in preview; those in the handoff are looked up here. One dictation serves both
 * fields, so each button and banner compares its target with its own field.
 */
import {type Ref, useMemo} from 'react';
import {type TextInput, View} from 'react-native';
import {createBroadcastSession, hasSeveralCustomers} from '../../model/broadcast/broadcast-session';
import type {DictationTarget, DictationView} from '../../model/broadcast/draft-text';
import {
  type BroadcastPhonePreview,
  closeNumberGaps,
  listPhones,
  redactPhonePreview,
} from '../../model/broadcast/phone-mask';
import {Button, IconButton} from '../../ui/button';
import {Card} from '../../ui/card';
import {Chip} from '../../ui/chip';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {hapticLight, hapticWarning, withHaptic} from '../../ui/haptics';
import {AlertTriangleIcon, CheckCircleIcon, CloseIcon, CopyIcon, FileIcon, MicIcon} from '../../ui/icons';
import {SwitchRow} from '../../ui/list-row';
import {useRecordingClock} from '../../ui/recording-clock';
import {Section} from '../../ui/section';
import {TextField} from '../../ui/text-field';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import type {ChangeForm} from './form';
import {addPriceNote, QUICK_PRICE_CHIPS} from './price-notes';
import type {BroadcastHandlers, BroadcastProps} from './props';

interface ComposeCardProps extends Pick<BroadcastProps, 'draftText' | 'handoffContent' | 'autoAssign' | 'dictation'> {
  /**
   * Goes to the field of the ride, not to that of the handoff.
   */
  ref: Ref<TextInput>;
  /**
   * Also says where the masking switch stands, though a change of it goes through onChangeForm.
   */
  preview: BroadcastPhonePreview;
  onChangeForm: ChangeForm;
  onSaveDraft: () => void;
  handlers: BroadcastHandlers;
}

/** Two cards, because there are two readers: the groups, and the one who takes the ride. */
export function ComposeCard(props: ComposeCardProps) {
  const {ref, draftText, handoffContent, autoAssign, dictation, preview, onChangeForm, onSaveDraft, handlers} = props;
  const styles = useStyles();
  const ask = useAsk();
  const {showToast} = useOverlayToast();
  const hasPhones = preview.extractedPhones.length > 0;
  // Empty means that no number was found. Both the green note and lacksPhone rely on that, so at
  // most one of the two notes is shown.
  const handoffPhones = useMemo(() => listPhones(handoffContent).map(redactPhonePreview).join(' · '), [handoffContent]);
  /** Each taker out of a list also gets to read his ride, with the number that stands there. */
  const lacksPhone = useMemo(
    () =>
      handoffContent.trim() !== '' &&
      handoffPhones === '' &&
      !hasSeveralCustomers(createBroadcastSession({text: closeNumberGaps(draftText), targetGroupIds: []})),
    [draftText, handoffContent, handoffPhones],
  );

  // Nothing is touched until the driver has said yes. The warning haptic and the toast tell of the
  // loss itself, not of the question.
  async function handleConfirmClearText() {
    const isSure = await confirmLoss(ask, {
      title: 'Xoá nội dung đang soạn?',
      message: 'Toàn bộ nội dung cuốc xe vừa nhập sẽ bị xoá.',
      lose: 'Xoá nội dung',
    });
    if (!isSure) return;
    hapticWarning();
    handlers.replaceRide('');
    showToast('Đã xoá nội dung đang soạn.', 'warning');
  }

  // Puts the clipboard in place of the whole ride text. Blanks count as an empty clipboard, so
  // pasting them cannot wipe out what is written.
  function handlePasteClipboard() {
    const text = handlers.readClipboard().trim();
    if (!text) {
      hapticWarning();
      showToast('Chưa có nội dung nào được sao chép để dán.', 'warning');
      return;
    }
    // The button has its own haptic switched off, because only here is it known which one fits: a
    // warning for an empty clipboard, a light one for a paste.
    hapticLight();
    handlers.replaceRide(text);
    showToast('Đã dán nội dung từ bộ nhớ máy.', 'success');
  }

  // The action to clear is offered only while the text holds more than blanks. The price chips
  // pass a function instead of a text, so that two quick taps both count, each adding to the
  // latest text. The line below the masking switch has three cases: no number found, numbers
  // masked, and numbers that the groups will see.
  return (
    <Section
      label="Nội dung cuốc cần bắn"
      action={
        draftText.trim()
          ? {label: 'Xoá nội dung', tone: 'bad', onPress: () => void handleConfirmClearText()}
          : undefined
      }
    >
      <Card>
        <View style={styles.part}>
          <DictationBanner dictation={dictation} target="ride" handlers={handlers} />
          <TextField
            ref={ref}
            bare
            multiline
            label="Nội dung cuốc cần bắn"
            placeholder="VD: 14h30 4 chỗ Cầu Giấy -> Nội Bài 280k"
            value={draftText}
            onChangeText={handlers.changeDraftText}
          />
          <View style={styles.tools}>
            <DictateButton dictation={dictation} target="ride" handlers={handlers} />
            <Button
              look="plain"
              tone="accent"
              icon={CopyIcon}
              label="Dán"
              aria-label="Dán nội dung từ bộ nhớ máy"
              haptic={false}
              onPress={handlePasteClipboard}
            />
            <Button
              look="plain"
              tone="accent"
              icon={FileIcon}
              label="Lưu nháp"
              aria-label="Lưu vào kho nháp cuốc"
              haptic={false}
              onPress={onSaveDraft}
            />
          </View>
          <View style={styles.chips}>
            {QUICK_PRICE_CHIPS.map(note => (
              <Chip
                key={note}
                kind="action"
                label={note}
                style={styles.chip}
                onPress={withHaptic(() => handlers.changeDraftText(text => addPriceNote(text, note)))}
              />
            ))}
          </View>
        </View>
        <SwitchRow
          title="Tự ẩn SĐT khách khi bắn"
          accessibilityLabel="Tự ẩn số điện thoại khách"
          line={
            !hasPhones
              ? 'Tránh lộ số khách lên nhóm; giao SĐT qua tin riêng khi chốt tài xế'
              : preview.maskPhone
                ? preview.summaryText
                : 'Đang tắt chế độ ẩn SĐT — số điện thoại sẽ gửi trực tiếp lên nhóm'
          }
          value={preview.maskPhone}
          onValueChange={maskPhone => onChangeForm({maskPhone})}
        />
        {hasPhones && <PhonesBox preview={preview} />}
      </Card>
      <Card style={styles.second}>
        <View style={styles.part}>
          <DictationBanner dictation={dictation} target="handoff" handlers={handlers} />
          <TextField
            bare
            multiline
            hidesLabel={false}
            label="Nội dung giao cuốc (phải có SĐT khách)"
            aside={<DictateButton dictation={dictation} target="handoff" handlers={handlers} />}
            placeholder="VD: Anh Nam 0912345678, đón 68 Duy Tân"
            value={handoffContent}
            onChangeText={handlers.changeHandoffContent}
          />
          {handoffPhones !== '' && (
            <Txt kind="note" tone="good">
              ✓ Đã nhận diện SĐT giao khách: {handoffPhones}
            </Txt>
          )}
          {lacksPhone && (
            <Txt kind="note" tone="warning">
              Chưa có SĐT khách: người nhận chỉ đọc đúng nội dung này.
            </Txt>
          )}
        </View>
        <SwitchRow
          title="Tự động giao cuốc"
          line={
            autoAssign
              ? 'Người đầu tiên nhắn “ok” sẽ được trả lời “ok ib” và tự động gửi riêng Nội dung giao cuốc'
              : 'Chỉ báo loa & trả lời “ok ib” — bạn tự bấm giao cuốc thủ công ở mục Đang chuyển'
          }
          value={autoAssign}
          onValueChange={handlers.changeAutoAssign}
        />
      </Card>
    </Section>
  );
}

/** Whether the groups will read the customer's number. */
function PhonesBox({preview}: {preview: BroadcastPhonePreview}) {
  const {colors, isLight} = useTheme();
  const styles = useStyles();
  // isPublicExposureWarning alone turns the whole box: the role, by which a screen reader treats
  // it as urgent or not, the icon, the colours and both texts. When the numbers are kept, the
  // second text quotes the masked message.
  const {extractedPhones, redactedPhones, maskedText, isPublicExposureWarning} = preview;
  // The redacted form is used in both cases, even where the box warns that the full numbers will
  // be public.
  const [count, phones] = [extractedPhones.length, redactedPhones.join(', ')];
  return (
    <View
      role={isPublicExposureWarning ? 'alert' : 'status'}
      style={[styles.box, isPublicExposureWarning ? styles.exposed : styles.kept]}
    >
      {isPublicExposureWarning ? (
        <AlertTriangleIcon size={20} color={colors.amber} />
      ) : (
        <CheckCircleIcon size={20} color={colors.emerald} />
      )}
      <View style={styles.grow}>
        <Txt kind="tag" tone={!isPublicExposureWarning ? 'good' : isLight ? 'bad' : 'warning'}>
          {isPublicExposureWarning
            ? 'Cảnh báo: SĐT khách sẽ hiển thị công khai trên nhóm'
            : `Đã bảo vệ ${count} SĐT (${phones})`}
        </Txt>
        <Txt kind="note" lines={3}>
          {isPublicExposureWarning
            ? `Phát hiện ${count} SĐT (${phones}) sẽ hiện rõ trong tin nhắn nhóm.`
            : `Tin sẽ gửi lên nhóm: ${maskedText}`}
        </Txt>
      </View>
    </View>
  );
}

interface DictationProps {
  /**
   * Null when there is no dictation. There is one for both fields, so it may belong to the other
   * one.
   */
  dictation: DictationView | null;
  target: DictationTarget;
  handlers: BroadcastHandlers;
}

/**
 * Part of the spoken labels: both buttons show the same "Nói", and a screen reader could not tell
 * them apart otherwise.
 */
const FIELDS = {ride: 'nội dung cuốc', handoff: 'nội dung giao cuốc'};

/**
 * One button with three looks: ready, listening with a running clock, and busy while speech
 * becomes text. If the dictation belongs to the other field, own is null and the button looks
 * ready. It can be pressed while the other field listens, but is disabled while that one is being
 * transcribed.
 */
function DictateButton({dictation, target, handlers}: DictationProps) {
  const own = dictation?.target === target ? dictation : null;
  const isListening = own?.phase === 'listening';
  // Shared by both buttons below. "as const" keeps the look a literal instead of a mere string.
  const toggle = {
    look: 'plain',
    icon: MicIcon,
    disabled: dictation?.phase === 'transcribing' && !own,
    haptic: false,
    // Start and stop are the same call, and the target says for which field. Only a stop gets its
    // haptic here.
    onPress() {
      if (isListening) hapticLight();
      handlers.toggleDictation(target);
    },
  } as const;
  if (isListening) return <StopButton {...toggle} startedAtMs={own.startedAtMs} field={FIELDS[target]} />;
  return (
    <Button
      {...toggle}
      tone="accent"
      busy={own !== null}
      label={own ? 'Đang dịch...' : 'Nói'}
      aria-label={`Nói để điền ${FIELDS[target]}`}
    />
  );
}

/**
 * Button's own props without the label, which StopButton makes from the clock.
 */
interface StopButtonProps extends Omit<Parameters<typeof Button>[0], 'label'> {
  startedAtMs: number;
  field: string;
}

/**
 * A component of its own because the clock is a hook: DictateButton may not call it under a
 * condition, and this way it runs only while somebody speaks. The props after the spread win over
 * those handed in.
 */
const StopButton = ({startedAtMs, field, ...button}: StopButtonProps) => (
  <Button
    {...button}
    tone="bad"
    label={`Xong (${useRecordingClock(startedAtMs)})`}
    aria-label={`Dừng nói để điền ${field}`}
    aria-selected
  />
);

/**
 * Stands above the field that is being filled, and only while listening; the transcribing that
 * follows shows on the button alone. The early return also keeps the clock in Listening from
 * running.
 */
function DictationBanner({dictation, target, handlers}: DictationProps) {
  if (dictation?.target !== target || dictation.phase !== 'listening') return null;
  return <Listening startedAtMs={dictation.startedAtMs} onCancel={handlers.cancelDictation} />;
}

/**
 * The cross cancels the dictation, whereas "Xong" on the button ends it and fills in the words.
 * The dot is hidden from screen readers, as the text beside it says the same.
 */
function Listening({startedAtMs, onCancel}: {startedAtMs: number; onCancel: () => void}) {
  const styles = useStyles();
  return (
    <View style={styles.listening}>
      <View aria-hidden style={styles.live} />
      <Txt kind="note" lines={2} style={styles.grow}>
        Đang thu giọng nói ({useRecordingClock(startedAtMs)}) — bấm Xong để điền chữ
      </Txt>
      <IconButton bare icon={CloseIcon} label="Huỷ ghi giọng nói" onPress={withHaptic(onCancel)} />
    </View>
  );
}

/**
 * The chips share one line and grow or shrink to fill it, while the tools may wrap on to a second.
 */
const useStyles = themed(colors => ({
  second: {marginTop: SPACE.xs},
  part: {gap: SPACE.sm, paddingTop: SPACE.md, paddingHorizontal: SPACE.lg},
  tools: {flexDirection: 'row', flexWrap: 'wrap', columnGap: SPACE.md, rowGap: SPACE.sm, marginLeft: -SPACE.xs},
  chips: {flexDirection: 'row', gap: 6},
  chip: {flexGrow: 1, flexShrink: 1, justifyContent: 'center', paddingHorizontal: 4},
  grow: {flex: 1},
  box: {flexDirection: 'row', gap: SPACE.sm, paddingVertical: SPACE.md, paddingHorizontal: SPACE.lg},
  kept: {backgroundColor: colors.emeraldSoft},
  exposed: {backgroundColor: colors.amberSoft},
  listening: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    paddingLeft: SPACE.md,
    borderRadius: RADIUS.md,
    backgroundColor: colors.emeraldSoft,
  },
  live: {width: 10, height: 10, borderRadius: RADIUS.pill, backgroundColor: colors.emerald},
}));
