/*
 * Lets the driver choose groups by the set: those of the last broadcast or a saved preset.
 * Applying one replaces the whole selection through changeSelectedGroupIds, and a preset also sets
 * masking and schedule in the form. Saving goes the other way: currentSet, already put together by
 * the parent, gets a name and an id and joins the presets. The form's presetName carries the state
 * of the name field, where null means closed and an empty string means open but blank.
 */
import {memo, type ReactNode} from 'react';
import {View} from 'react-native';
import {type BroadcastPreset, MAX_BROADCAST_PRESETS} from '../../store/broadcast-records';
import {IconButton} from '../../ui/button';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {hapticLight, hapticMedium, hapticSuccess, hapticWarning} from '../../ui/haptics';
import {CloseIcon, HistoryIcon, PlusIcon} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {Section} from '../../ui/section';
import {TextField} from '../../ui/text-field';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import type {ChangeForm, Form} from './form';
import {listedIds, readSchedule} from './group-choice';
import type {BroadcastProps} from './props';

interface GroupSetsProps extends Pick<BroadcastProps, 'groups' | 'presets' | 'handlers'>, Pick<Form, 'presetName'> {
  /** Those of the last broadcast that are still listed. */
  lastGroupIds: readonly string[];
  /** As it would be saved now. */
  currentSet: Omit<BroadcastPreset, 'id' | 'name'>;
  /** The ride's text holds a customer's number. */
  hasPhones: boolean;
  onChangeForm: ChangeForm;
}

export const GroupSets = memo(function GroupSets(props: GroupSetsProps) {
  const {groups, presets, lastGroupIds, currentSet, hasPhones, presetName, onChangeForm, handlers} = props;
  const {changeSelectedGroupIds, onSavePresets} = handlers;
  const {colors} = useTheme();
  const styles = useStyles();
  const ask = useAsk();
  const {showToast} = useOverlayToast();

  function handleApplyLastBroadcastGroups() {
    hapticMedium();
    // Ignores the ids chosen so far, so this replaces and does not add. The ids are already
    // narrowed to listed groups, and the pill is not drawn when there are none.
    changeSelectedGroupIds(() => lastGroupIds);
    showToast(`✓ Đã chọn lại ${lastGroupIds.length} nhóm vừa bắn.`, 'success');
  }

  function applyPreset(preset: BroadcastPreset) {
    // Only the selection is narrowed. The stored preset keeps its ids, so a group that is listed
    // again later counts again.
    const groupIds = listedIds(preset.groupIds, groups);
    // Leaves before anything changes; otherwise an outdated set would empty the driver's present
    // selection.
    if (groupIds.length === 0) {
      hapticWarning();
      showToast(`Các nhóm trong bộ “${preset.name}” hiện không có trong danh sách nhóm Zalo.`, 'warning');
      return;
    }
    hapticMedium();
    changeSelectedGroupIds(() => groupIds);
    // The driver does not see the number from here: no set may begin to show it to the groups.
    const maskPhone = preset.maskPhoneDefault || (hasPhones && currentSet.maskPhoneDefault);
    // If the ride holds a number and masking is on, a set saved without masking still gives true;
    // with no number in the ride it gives false. The schedule is brought into the offered range,
    // so 1 round becomes 2. Whether the ride repeats at all is not touched.
    onChangeForm({maskPhone, ...readSchedule(preset)});
    // A set of 5 ids with 3 still listed reports 2 skipped.
    const skipped = preset.groupIds.length - groupIds.length;
    const rest = skipped > 0 ? `, bỏ qua ${skipped} nhóm cũ` : '';
    showToast(`✓ Đã chọn bộ nhóm “${preset.name}” (${groupIds.length} nhóm${rest}).`, 'success');
  }

  async function deletePreset(preset: BroadcastPreset) {
    const isSure = await confirmLoss(ask, {
      title: 'Xoá bộ nhóm này?',
      message: `Bộ nhóm “${preset.name}” sẽ bị xoá khỏi danh sách đã lưu.`,
      lose: 'Xoá',
    });
    if (!isSure) return;
    hapticWarning();
    // Goes by id, since nothing keeps two sets from having the same name. The groups chosen at the
    // moment stay chosen.
    onSavePresets(presets.filter(({id}) => id !== preset.id));
    showToast(`Đã xoá bộ nhóm “${preset.name}”.`, 'warning');
  }

  // Serves both the keyboard's done key and the button in the field.
  function handleSaveNewPreset() {
    // A name of blanks alone ends up empty and is refused like no name at all; a longer one is cut
    // to 60 characters.
    const typed = presetName?.trim().slice(0, 60) ?? '';
    // If both name and groups are missing, the driver hears of the name first. The field stays
    // open with what he typed, because presetName is not reset on this way out.
    if (!typed || currentSet.groupIds.length === 0) {
      hapticWarning();
      const missing = typed
        ? 'Hãy chọn ít nhất 1 nhóm trước khi lưu bộ nhóm.'
        : 'Hãy nhập tên bộ nhóm (VD: Nhóm Nội Bài sáng).';
      showToast(missing, 'warning');
      return;
    }
    const preset = {...currentSet, id: `bp_${Date.now()}`, name: typed};
    // The newest set stands first, and the cap cuts from the end, so a full list loses its last
    // set.
    onSavePresets([preset, ...presets].slice(0, MAX_BROADCAST_PRESETS));
    hapticSuccess();
    // Null closes the field; an empty string would leave it open for another name.
    onChangeForm({presetName: null});
    showToast(`✓ Đã lưu bộ nhóm “${typed}”.`, 'success');
  }

  return (
    <Section
      label="Bộ nhóm hay bắn"
      action={
        presetName === null
          ? {icon: PlusIcon, label: 'Lưu bộ nhóm', onPress: () => onChangeForm({presetName: ''})}
          : {label: 'Đóng', onPress: () => onChangeForm({presetName: null})}
      }
    >
      {presetName !== null && (
        <TextField
          autoFocus
          hidesLabel
          label="Tên bộ nhóm"
          placeholder="Tên bộ nhóm (VD: Nhóm Nội Bài)"
          returnKeyType="done"
          value={presetName}
          onChangeText={text => onChangeForm({presetName: text})}
          onSubmitEditing={handleSaveNewPreset}
          action={{label: 'Lưu', onPress: handleSaveNewPreset}}
        />
      )}
      {lastGroupIds.length + presets.length > 0 && (
        <View style={styles.sets}>
          {lastGroupIds.length > 0 && (
            <SetPill
              icon={<HistoryIcon size={20} color={colors.gold} />}
              name="Dùng nhóm vừa bắn"
              count={lastGroupIds.length}
              onPress={handleApplyLastBroadcastGroups}
            />
          )}
          {presets.map(preset => (
            <SetPill
              key={preset.id}
              name={preset.name}
              count={listedIds(preset.groupIds, groups).length}
              onPress={() => applyPreset(preset)}
              onDelete={() => void deletePreset(preset)}
            />
          ))}
        </View>
      )}
      {presets.length === 0 && (
        <Txt kind="note" tone="soft">
          Chọn các nhóm bên dưới rồi bấm “Lưu bộ nhóm” để chọn lại chỉ với 1 chạm.
        </Txt>
      )}
    </Section>
  );
});

interface SetPillProps {
  icon?: ReactNode;
  name: string;
  /**
   * Of a preset, the groups that are listed now. It may be 0: the pill is still drawn, and a press
   * on it explains why nothing is chosen.
   */
  count: number;
  onPress: () => void;
  /**
   * Left out for the groups of the last broadcast, which are no saved set; the pill then has no
   * cross.
   */
  onDelete?: () => void;
}

/**
 * The cross stands beside the pressable area, not inside it, so deleting a set does not also apply
 * it. Without a cross the area brings its own padding on the right.
 */
function SetPill({icon, name, count, onPress, onDelete}: SetPillProps) {
  const styles = useStyles();
  return (
    <View style={styles.pill}>
      <Pressable
        role="button"
        onPress={onPress}
        style={({pressed}) => [styles.set, !onDelete && styles.alone, pressed && styles.pressed]}
      >
        {icon}
        <Txt kind="tag" lines={1} style={styles.name}>
          {name}
        </Txt>
        <Txt kind="note" tone="soft">
          {count} nhóm
        </Txt>
      </Pressable>
      {onDelete && (
        <IconButton
          bare
          icon={CloseIcon}
          tone="quiet"
          label={`Xoá bộ nhóm ${name}`}
          onPress={() => {
            hapticLight();
            onDelete();
          }}
        />
      )}
    </View>
  );
}

/**
 * A long name shrinks and is cut to one line, as the pill may not grow wider than its row. The
 * hidden overflow keeps the pressed colour within the round corners.
 */
const useStyles = themed(colors => ({
  sets: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  pill: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    overflow: 'hidden',
    borderWidth: 1,
    borderColor: colors.borderStrong,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.surface,
  },
  set: {flexShrink: 1, minHeight: 46, flexDirection: 'row', alignItems: 'center', gap: 6, paddingLeft: 14},
  alone: {paddingRight: 14},
  pressed: {backgroundColor: colors.surfacePressed},
  name: {flexShrink: 1},
}));
