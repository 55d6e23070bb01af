import {StyleSheet, View} from 'react-native';
import {nameKey} from '../../base/name-key';
import {appendUniqueTerms} from '../../model/filters/terms';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {Chip} from '../../ui/chip';
import {ChoiceRow} from '../../ui/choice-row';
import {useAsk} from '../../ui/dialog';
import {hapticLight, withHaptic} from '../../ui/haptics';
import {ChevronRightIcon, SearchIcon} from '../../ui/icons';
import {ListRow} from '../../ui/list-row';
import {Section} from '../../ui/section';
import {Sheet} from '../../ui/sheet';
import {SPACE, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {ANY_SIZE, CAR_SIZES, chosenSize} from '../settings/seat-choices';
import {listActiveSlots, makeBusyHours} from './busy-hours';
import type {FiltersProps} from './props';
import {TermChips, TermField} from './term-field';

interface GlobalSettingsProps
  extends Pick<FiltersProps, 'driverProfile' | 'globalRejectKeywords' | 'bookedSlots' | 'handlers'> {
  /** The keyword that is being typed; it outlives the sheet. */
  typed: string;
  onType: (text: string) => void;
  onClose: () => void;
  onOpenTester: () => void;
}

/** What holds for every filter at once. */
export function GlobalSettings({
  driverProfile: {vehicleSeats},
  globalRejectKeywords: keywords,
  bookedSlots,
  handlers,
  typed,
  onType,
  onClose,
  onOpenTester,
}: GlobalSettingsProps) {
  const {colors} = useTheme();
  const ask = useAsk();
  const slots = listActiveSlots(bookedSlots);

  function addTyped() {
    const added = appendUniqueTerms(keywords, typed);
    if (added === keywords) return;
    hapticLight();
    handlers.onUpdateGlobalRejectKeywords(added);
    onType('');
  }
  async function requestClose() {
    const word = typed.trim();
    if (!word) return onClose();
    const chosen = await ask({
      title: 'Chưa thêm từ khoá đang gõ?',
      message: `Bạn đang nhập “${word}” nhưng chưa bấm "+ Thêm".`,
      buttons: [{label: 'Ở lại'}, {label: 'Bỏ & đóng', look: 'danger'}, {label: 'Thêm & đóng'}],
    });
    if (!chosen) return;
    if (chosen === 1) onType('');
    else addTyped();
    onClose();
  }

  return (
    <Sheet
      title="Cài đặt lọc chung"
      closeLabel="Đóng cài đặt lọc chung"
      ground="page"
      height={0.9}
      onClose={() => void requestClose()}
    >
      <View style={styles.sections}>
        <Section label="Số chỗ xe">
          <Card style={styles.card}>
            <ChoiceRow
              label="Số chỗ xe"
              hidesLabel
              options={[ANY_SIZE, ...CAR_SIZES]}
              value={chosenSize(vehicleSeats)}
              onChange={seats => handlers.onUpdateDriverProfile({vehicleSeats: seats})}
              style={styles.bare}
            />
          </Card>
        </Section>
        <Section label="Từ khoá bỏ qua chung">
          <Card style={styles.card}>
            <TermField
              label="Từ khoá bỏ qua chung"
              hidesLabel
              placeholder="Thêm từ khoá cần bỏ qua..."
              typed={typed}
              onType={onType}
              addLabel="Thêm từ khoá bỏ qua chung"
              onAdd={addTyped}
            />
            <TermChips
              terms={keywords}
              removeLabel={keyword => `Bỏ từ khoá ${keyword}`}
              onRemove={keyword => {
                hapticLight();
                handlers.onUpdateGlobalRejectKeywords(keywords.filter(other => nameKey(other) !== nameKey(keyword)));
              }}
            />
            <Txt kind="note" tone="soft">
              Gõ các từ muốn bỏ qua ở mọi tuyến (cách nhau bằng dấu phẩy). Ví dụ: gửi đồ, chuyển hàng, xe máy, ghép 1
              ghế, 16 chỗ...
            </Txt>
          </Card>
        </Section>
        <Section label="Khung giờ bận">
          <Card style={styles.card}>
            <View style={styles.row}>
              {([1, 2] as const).map(hours => (
                <Button
                  key={hours}
                  label={`+ Bận ${hours} giờ tới`}
                  onPress={() => handlers.onAddBookedSlot(makeBusyHours(hours))}
                  style={styles.share}
                />
              ))}
            </View>
            {slots.length > 0 && (
              <View style={styles.chips}>
                {slots.map(({index, label}) => (
                  <Chip
                    key={index}
                    kind="action"
                    chosen
                    label={`${label} ×`}
                    onPress={withHaptic(() => handlers.onRemoveBookedSlot(index))}
                  />
                ))}
              </View>
            )}
          </Card>
        </Section>
        <Section label="Tiện ích">
          <Card>
            <ListRow
              icon={SearchIcon}
              title="Kiểm tra tin mẫu"
              line="Dán tin nhắn Zalo để xem có khớp tuyến nào không"
              right={<ChevronRightIcon color={colors.textSecondary} />}
              onPress={withHaptic(onOpenTester)}
            />
          </Card>
        </Section>
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  sections: {paddingTop: SPACE.sm, paddingHorizontal: SPACE.lg},
  card: {gap: SPACE.md, padding: SPACE.md},
  bare: {paddingVertical: 0, paddingHorizontal: 0},
  row: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  share: {flexGrow: 1},
  chips: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
});
