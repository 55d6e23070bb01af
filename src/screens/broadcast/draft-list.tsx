/*
 * Lists the saved drafts, each of which can be used again or deleted. It keeps no copy of the
 * list: a deletion hands the shortened list to onSaveDrafts, and the rows change when the parent
 * passes new drafts down. Reuse is left wholly to the parent through onReuse.
 */
import {memo} from 'react';
import {View} from 'react-native';
import type {BroadcastDraft} from '../../store/broadcast-records';
import {Button, IconButton} from '../../ui/button';
import {Card} from '../../ui/card';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {hapticWarning, withHaptic} from '../../ui/haptics';
import {TrashIcon} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {Section} from '../../ui/section';
import {SPACE, themed} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import type {BroadcastHandlers} from './props';

interface DraftListProps extends Pick<BroadcastHandlers, 'onSaveDrafts'> {
  drafts: readonly BroadcastDraft[];
  /**
   * Called from two places in a row, the texts and the button beside them, with the whole draft.
   */
  onReuse: (draft: BroadcastDraft) => void;
}

/**
 * The memo compares props by identity, so a changed list has to arrive as a new array; one altered
 * in place would not be drawn.
 */
export const DraftList = memo(function DraftList({drafts, onReuse, onSaveDrafts}: DraftListProps) {
  const styles = useStyles();
  const ask = useAsk();
  const {showToast} = useOverlayToast();

  async function deleteDraft({id, title}: BroadcastDraft) {
    const isSure = await confirmLoss(ask, {
      title: 'Xoá bản nháp này?',
      message: `Bản nháp “${title}” sẽ bị xoá khỏi kho nháp.`,
      lose: 'Xoá',
    });
    // Nothing has been touched up to here, so a refusal leaves the drafts as they were.
    if (!isSure) return;
    hapticWarning();
    // The handler takes the full list that is to remain, not the id to remove. The filter builds a
    // new array and leaves the prop alone.
    onSaveDrafts(drafts.filter(draft => draft.id !== id));
    showToast('Đã xoá bản nháp.', 'warning');
  }

  return (
    <Section label={`Kho nháp cuốc (${drafts.length})`}>
      <Card>
        {drafts.length === 0 && (
          <Txt kind="note" tone="soft" style={styles.hint}>
            Chưa có nháp nào. Ở mục Bắn cuốc, bấm “+ Lưu nháp” để lưu lại các cuốc thường bắn.
          </Txt>
        )}
        {drafts.map(draft => (
          <View key={draft.id} style={styles.row}>
            <Pressable
              role="button"
              onPress={withHaptic(() => onReuse(draft))}
              style={({pressed}) => [styles.texts, pressed && styles.pressed]}
            >
              <Txt kind="label" lines={1}>
                {draft.title}
              </Txt>
              <Txt kind="note" tone="soft" lines={2}>
                {draft.text}
              </Txt>
            </Pressable>
            <Button look="plain" tone="accent" label="Dùng lại" onPress={() => onReuse(draft)} />
            <IconButton
              bare
              icon={TrashIcon}
              tone="bad"
              label={`Xoá nháp ${draft.title}`}
              onPress={withHaptic(() => void deleteDraft(draft))}
            />
          </View>
        ))}
      </Card>
    </Section>
  );
});

/**
 * The texts take the width that the two buttons leave, and their minimum height keeps a row easy
 * to hit even when the draft is short.
 */
const useStyles = themed(colors => ({
  hint: {padding: SPACE.lg},
  row: {flexDirection: 'row', alignItems: 'center', paddingRight: SPACE.sm},
  texts: {flex: 1, minHeight: 64, justifyContent: 'center', paddingVertical: SPACE.sm, paddingHorizontal: SPACE.lg},
  pressed: {backgroundColor: colors.surfacePressed},
}));
