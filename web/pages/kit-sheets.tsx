/*
 * Offers two buttons, each opening a different sample sheet: one with cards, an icon and a footer,
 * the other tall and wide with a button beside its title. One state value says which sheet is
 * mounted, so both can't be open together, and closing sets it to null. The switches are held on
 * and ignore presses. Saving in the first sheet plays out a refusal: it sets a flag that puts an
 * error on the sheet and leaves it open.
 */
import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {Avatar} from '../../src/ui/avatar';
import {Button} from '../../src/ui/button';
import {Card} from '../../src/ui/card';
import {SwitchRow} from '../../src/ui/list-row';
import {Sheet} from '../../src/ui/sheet';
import {SPACE} from '../../src/ui/theme';

const nothing = () => {};

/** What a sheet can have beside its title and its footer. */
export function Sheets() {
  // A sheet exists only while its name is here; null unmounts it, along with any state it keeps
  // inside.
  const [open, setOpen] = useState<'cards' | 'full' | null>(null);
  // Kept here and not in the sheet, so it outlives closing: once saving was refused, the cards
  // sheet opens again with its error until this component unmounts.
  const [isRefused, setIsRefused] = useState(false);
  const close = () => setOpen(null);
  return (
    <View style={styles.line}>
      <Button label="Bảng thẻ" onPress={() => setOpen('cards')} style={styles.share} />
      <Button label="Bảng đủ cao" onPress={() => setOpen('full')} style={styles.share} />
      {open === 'cards' && (
        <Sheet
          ground="page"
          icon={<Avatar name="Sân bay Nội Bài" />}
          title="Sân bay Nội Bài ✈️ Hà Nội 24/7"
          line="Cài đặt riêng cho nhóm này"
          onClose={close}
          closeLabel="Đóng cài đặt nhóm"
          error={isRefused ? 'Chưa lưu được, hãy thử lại khi có mạng.' : undefined}
          footer={
            <>
              <Button label="Huỷ" onPress={close} style={styles.share} />
              <Button big look="primary" label="Lưu lại" onPress={() => setIsRefused(true)} style={styles.share} />
            </>
          }
        >
          <View style={styles.cards}>
            {['Nhận thông báo', 'Ưu tiên đọc loa', 'Ghim nhóm lên đầu'].map(title => (
              <Card key={title}>
                <SwitchRow title={title} value onValueChange={nothing} />
              </Card>
            ))}
          </View>
        </Sheet>
      )}
      {open === 'full' && (
        <Sheet
          fills
          maxWidth={840}
          title="Lịch sử & Đối soát"
          line="2 cuốc đã nhận · 1 hoàn thành"
          aside={<Button small label="Chia sẻ" />}
          onClose={close}
          closeLabel="Đóng lịch sử"
        >
          <SwitchRow title="Chỉ cuốc đã nhận" value onValueChange={nothing} />
        </Sheet>
      )}
    </View>
  );
}

/**
 * The same share style gives the two opening buttons, and likewise the two footer buttons, equal
 * widths in their row.
 */
const styles = StyleSheet.create({
  line: {flexDirection: 'row', gap: SPACE.md},
  share: {flex: 1},
  cards: {gap: SPACE.md, padding: SPACE.lg, paddingTop: SPACE.sm},
});
