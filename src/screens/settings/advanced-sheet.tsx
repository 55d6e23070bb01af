/*
 * Lays out the advanced settings: vehicle and parcel filter, card gestures and car speaker, then
 * the rows that replay the first guide or wipe the phone's data. The sheet keeps no copy of a
 * setting; a row shows the value from props and sends a change to the handlers. The driver's other
 * names are the exception: they are edited as one text held by the caller, and reach the settings
 * only when he presses save.
 */
import {StyleSheet, View} from 'react-native';
import {Card} from '../../ui/card';
import {ChoiceRow} from '../../ui/choice-row';
import {hapticSuccess, withHaptic} from '../../ui/haptics';
import {ChevronRightIcon} from '../../ui/icons';
import {ListRow, SwitchRow} from '../../ui/list-row';
import {Section} from '../../ui/section';
import {TextField} from '../../ui/text-field';
import {SPACE, useTheme} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import type {SettingsSheetProps} from './props';
import {ANY_SIZE, CAR_SIZES} from './seat-choices';
import {SettingsSheet} from './settings-sheet';
import type {Typed} from './use-typed';

interface AdvancedSheetProps extends SettingsSheetProps {
  /** The driver's other names, as they are being typed. */
  aliases: Typed;
  /**
   * Replays the first guide; the row adds a haptic to the press.
   */
  onRestart: () => void;
  /**
   * Gets the press as it is; the sheet itself deletes nothing.
   */
  onWipe: () => void;
}

/** What the driver sets once. */
export function AdvancedSheet(props: AdvancedSheetProps) {
  // Taken apart here rather than in the signature, because Aliases is given props as a whole.
  const {driverProfile, uiSettings, handlers, onRestart, onWipe, onClose} = props;
  const {colors} = useTheme();
  // These reach the settings in two ways: swipeRightToAccept goes out as a patch with one key,
  // while the other three have handlers of their own, given straight to their rows. A new row
  // needs the handler that belongs to its setting.
  const {swapCardActionButtons, swipeRightToAccept, autoLockBookedSlot, audioOutputRoute} = uiSettings;
  // ANY_SIZE is appended after the real sizes, so "any" stands last in the row.
  return (
    <SettingsSheet title="Nâng cao" closeLabel="Đóng cài đặt nâng cao" onClose={onClose}>
      <Section label="XE CỦA TÔI & LỌC NHANH">
        <Card>
          <ChoiceRow
            label="Số chỗ xe"
            options={[...CAR_SIZES, ANY_SIZE]}
            value={driverProfile.vehicleSeats}
            line="Ưu tiên lọc các cuốc phù hợp với loại xe của bạn"
            onChange={vehicleSeats => handlers.onUpdateDriverProfile({vehicleSeats})}
          />
          <SwitchRow
            title="Bỏ qua tin gửi hàng (chỉ chở khách)"
            line="Tự động bỏ qua tin gửi đồ, gửi hàng hoặc giao bưu kiện"
            value={driverProfile.excludeParcels}
            onValueChange={handlers.onToggleExcludeParcel}
          />
        </Card>
      </Section>
      <Section label="THAO TÁC & LOA XE">
        <Card>
          <SwitchRow
            title="Đổi vị trí nút Bỏ qua / Nhận chuyến"
            line="Đưa nút Nhận chuyến sang bên trái cho thuận tay"
            value={swapCardActionButtons}
            onValueChange={handlers.onToggleSwapCardActionButtons}
          />
          <SwitchRow
            title="Vuốt phải để nhận cuốc ngay"
            line="Mặc định tắt để tránh vuốt nhầm khi đi đường xóc"
            value={swipeRightToAccept}
            onValueChange={isOn => handlers.onUpdateUiSettings({swipeRightToAccept: isOn})}
          />
          <SwitchRow
            title="Tự khoá khung giờ khi đã nhận cuốc"
            line="Tự đánh dấu bận sau khi chốt cuốc để tránh trùng giờ"
            value={autoLockBookedSlot}
            onValueChange={handlers.onToggleAutoLockBookedSlot}
          />
          <Aliases {...props} />
          <ChoiceRow
            label="Kênh loa Bluetooth trên xe"
            options={ROUTES}
            value={audioOutputRoute}
            line="Nếu loa Bluetooth xe bị tắt tiếng khi mở đài FM, chọn Loa giải trí."
            onChange={handlers.onChangeAudioOutputRoute}
          />
        </Card>
      </Section>
      <Section label="HỆ THỐNG">
        <Card>
          <ListRow
            title="Xem lại hướng dẫn ban đầu"
            right={<ChevronRightIcon color={colors.textMuted} />}
            onPress={withHaptic(onRestart)}
          />
          <ListRow tone="bad" title="Xoá dữ liệu máy" onPress={onWipe} />
        </Card>
      </Section>
    </SettingsSheet>
  );
}

/**
 * Takes the sheet's props whole but uses just the typed text and the handlers. Typing changes only
 * aliases.typed; until save runs, the stored names stay as they were.
 */
function Aliases({aliases, handlers}: AdvancedSheetProps) {
  const {showToast} = useOverlayToast();
  const save = () => {
    // Trimming must come before the filter, so that a part made of blanks becomes empty and drops
    // out. "anh Nam, , bác Nam" splits into three parts, leaves two names, and the toast says 2. A
    // name typed twice is kept twice.
    const names = aliases.typed.split(',').map(name => name.trim());
    const driverMentionAliases = names.filter(Boolean);
    // Carries the full list and not an addition to it: a name removed from the text is missing
    // from the patch, and an empty text sends an empty list.
    handlers.onUpdateUiSettings({driverMentionAliases});
    hapticSuccess();
    showToast(`✓ Đã lưu ${driverMentionAliases.length} biệt danh.`, 'success');
  };
  // The label is written twice on purpose: the visible one is hidden from screen readers, and the
  // field's own is hidden from the eye but read aloud. Change both together.
  return (
    <View style={styles.aliases}>
      <View>
        <Txt kind="label" aria-hidden>
          Biệt danh gọi tên
        </Txt>
        <Txt kind="note" tone="soft">
          Nhận biết khi nhóm gọi tên hoặc @nhắc tên bạn
        </Txt>
      </View>
      <TextField
        hidesLabel
        label="Biệt danh gọi tên"
        placeholder="Vd: anh Nam, bác Nam"
        value={aliases.typed}
        onChangeText={aliases.type}
        action={{label: 'Lưu', onPress: save}}
      />
    </View>
  );
}

/**
 * The keys are the values of audioOutputRoute, so a label can be reworded freely but a key cannot.
 * "as const" keeps them as literal types, which lets the compiler check them against the setting.
 * Standing below the component is fine, as the list is read only at render, after the module has
 * loaded.
 */
const ROUTES = [
  {key: 'navigation', label: 'Dẫn đường'},
  {key: 'media', label: 'Loa giải trí'},
  {key: 'alarm_speaker', label: 'Báo thức ưu tiên'},
] as const;

const styles = StyleSheet.create({
  aliases: {gap: SPACE.sm, paddingVertical: 10, paddingHorizontal: SPACE.lg},
});
