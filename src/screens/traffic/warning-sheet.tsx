/*
 * A sheet of controls for the driver's warnings, which holds no copy of the settings. Each control
 * shows a value from the props and reports a change at once through a handler, so there is nothing
 * to save on closing. Warning distance, tolerance, voice categories and school zones all go
 * through update, which sends the complete settings. The camera angle and the floating speed panel
 * have handlers of their own.
 */
import {StyleSheet, View} from 'react-native';
import type {TrafficSettings} from '../../store/driver-settings';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {ChoiceRow} from '../../ui/choice-row';
import {LayersIcon, SchoolIcon, VolumeIcon} from '../../ui/icons';
import {SwitchRow} from '../../ui/list-row';
import {Section} from '../../ui/section';
import {Sheet} from '../../ui/sheet';
import {SPACE} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import type {DrivingMapProps} from './props';

/** How the app warns. Every change holds at once. */
export function WarningSheet({onClose, ...props}: DrivingMapProps & {onClose: () => void}) {
  const {trafficSettings: settings, powerSaverMode, headingUp, is3D, handlers} = props;
  // Two of these may be missing, and they fall to opposite sides: without a value the school zone
  // switch shows on, while the one for the floating panel shows off.
  const {warningDistanceM, overspeedToleranceKmh, voiceCategories, schoolZoneEnabled, autoHudOnNavigate} = settings;
  const {showToast} = useOverlayToast();
  // The handler gets the complete settings, not just the change. The change is spread last so that
  // it wins over the old value, and a missing voiceCadence is filled in with 'standard' on the
  // way. The spread is shallow: whoever changes one voice category must pass the others along, or
  // they would be lost. Choosing 400 m, for example, sends all settings as they were but with
  // warningDistanceM 400.
  const update = (change: Partial<TrafficSettings>) =>
    handlers.onUpdateTrafficSettings({...settings, voiceCadence: settings.voiceCadence ?? 'standard', ...change});

  // While the battery saver is on, a press only brings up the reason and the chosen mode stays as
  // it is. Otherwise the angle is flipped from is3D, and headingUp is handed back unchanged
  // because the handler sets both together.
  function handleToggle3D() {
    if (powerSaverMode) showToast('Đang bật Tiết kiệm pin — bản đồ tự dùng chế độ 2D nhẹ.', 'warning');
    else handlers.onSetCameraMode(headingUp, !is3D);
  }

  return (
    <Sheet
      title="Cài đặt cảnh báo"
      line="Khoảng cách nhắc trước, ngưỡng vượt tốc độ và cảnh báo theo từng loại."
      ground="page"
      height={0.9}
      closeLabel="Đóng"
      backdropLabel="Đóng cài đặt cảnh báo"
      onClose={onClose}
      footer={
        <Button
          look="accent"
          icon={VolumeIcon}
          label="Thử loa cảnh báo"
          onPress={handlers.onTestTrafficVoice}
          style={styles.test}
        />
      }
    >
      <View style={styles.content}>
        <Section label="Khoảng cách báo trước">
          <Card>
            <ChoiceRow
              hidesLabel
              label="Khoảng cách báo trước"
              options={DISTANCES}
              value={warningDistanceM}
              onChange={warningDistanceM => update({warningDistanceM})}
            />
          </Card>
        </Section>
        <Section label="Ngưỡng vượt tốc độ">
          <Card>
            <ChoiceRow
              hidesLabel
              label="Ngưỡng vượt tốc độ"
              options={TOLERANCES}
              value={overspeedToleranceKmh}
              onChange={overspeedToleranceKmh => update({overspeedToleranceKmh})}
            />
          </Card>
        </Section>
        <Section label="Giọng đọc theo loại">
          <Card>
            {CATEGORIES.map(({key, title, line}) => (
              <SwitchRow
                key={key}
                title={title}
                line={line}
                value={voiceCategories[key]}
                onValueChange={isOn => update({voiceCategories: {...voiceCategories, [key]: isOn}})}
              />
            ))}
            <SwitchRow
              icon={SchoolIcon}
              title="Khu vực trường học"
              line="Nhắc giảm tốc khi đi qua cổng trường học phía trước"
              accessibilityLabel="Cảnh báo khu vực trường học"
              value={schoolZoneEnabled !== false}
              onValueChange={isOn => update({schoolZoneEnabled: isOn})}
            />
          </Card>
        </Section>
        <Section label="Hiển thị & âm thanh">
          <Card>
            <SwitchRow
              icon={LayersIcon}
              title="Góc nhìn bản đồ 3D"
              line={describeAngle(powerSaverMode, is3D)}
              accessibilityLabel="Chuyển góc nhìn bản đồ 3D và 2D"
              value={is3D}
              onValueChange={handleToggle3D}
            />
            <SwitchRow
              title="Tự bật bảng tốc độ nổi khi mở Google Maps"
              line="Hiện bảng tốc độ nổi và cảnh báo camera trên màn hình dẫn đường"
              value={autoHudOnNavigate ?? false}
              onValueChange={handlers.onToggleAutoHudOnNavigate}
            />
          </Card>
        </Section>
      </View>
    </Sheet>
  );
}

/**
 * The battery saver is asked first, because it outweighs the chosen mode: with it on, the line
 * speaks of the flat map even where is3D is still true.
 */
function describeAngle(powerSaverMode: boolean, is3D: boolean): string {
  if (powerSaverMode) return 'Đang bật Tiết kiệm pin — tự dùng chế độ 2D nhẹ';
  return is3D ? 'Góc nghiêng 3D theo hướng xe chạy' : 'Bản đồ phẳng 2D dễ quan sát toàn tuyến';
}

/**
 * The keys are the metres themselves, so a choice can go into the settings without being
 * converted. "as const" keeps them as the four literal values in the types, where a plain array
 * would widen them to number.
 */
const DISTANCES = ([200, 400, 600, 800] as const).map(key => ({key, label: `${key}m`}));
/**
 * Kilometres per hour above the limit. 0 is a choice like the others and reads "+0 km/h".
 */
const TOLERANCES = ([0, 5, 10] as const).map(key => ({key, label: `+${key} km/h`}));

/**
 * Each entry becomes a switch, in this order. The key both reads and writes its place in
 * voiceCategories, so it must match a name there. "as const" lets the compiler check that.
 */
const CATEGORIES = [
  {key: 'camera', title: 'Camera phạt nguội', line: 'Nhắc trước camera cố định và camera đèn đỏ'},
  {key: 'speed', title: 'Biển tốc độ', line: 'Đọc giới hạn tốc độ mới và khu dân cư'},
  {key: 'toll', title: 'Trạm thu phí', line: 'Nhắc giảm tốc trước trạm thu phí không dừng'},
  {key: 'community', title: 'Cảnh báo cộng đồng', line: 'Chốt kiểm tra, đo tốc độ lưu động, tai nạn'},
] as const;

/**
 * The zero at the bottom overrides the general padding for that side alone.
 */
const styles = StyleSheet.create({
  content: {padding: SPACE.lg, paddingTop: SPACE.sm, paddingBottom: 0},
  test: {flex: 1},
});
