/*
 * Draws the fields for fare, commission and note of the ride being edited. The form keeps no
 * state: it shows the texts of `edit.typed`, and each change goes through `actions.type` and comes
 * back as a new `edit`. Amounts are worked out only for the preview beside the fare.
 */
import {View} from 'react-native';
import {groupThousands} from '../../base/figures';
import {Chip} from '../../ui/chip';
import {withHaptic} from '../../ui/haptics';
import {TextField} from '../../ui/text-field';
import {SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {BookActions} from './book-actions';
import {previewPriceVnd, QUICK_COMMISSION_CHIPS_K, type RideEdit} from './ride-edit';

interface RideEditorProps {
  edit: RideEdit;
  actions: BookActions;
}

/** The money and the note of one ride. It is saved by the buttons of the sheet. */
export function RideEditor({edit, actions}: RideEditorProps) {
  const styles = useStyles();
  const {price, commission, note} = edit.typed;
  // Goes through the same patch as saving, so the driver sees what will be stored: typing "350"
  // shows 350,000. An untouched text shows the stored fare.
  const priceVnd = previewPriceVnd(edit);
  return (
    <View style={styles.editor}>
      <TextField
        label="Giá cước (VNĐ hoặc nghìn đ)"
        aside={priceVnd === null ? <NoPrice /> : `= ${groupThousands(priceVnd)} đ`}
        value={price}
        onChangeText={text => actions.type({price: onlyDigits(text)})}
        inputMode="numeric"
        maxLength={10}
        placeholder="VD: 350 hoặc 350000"
      />
      <View style={styles.commission}>
        <Txt kind="tag" tone="soft" aria-hidden>
          {COMMISSION}
        </Txt>
        <View role="radiogroup" aria-label={COMMISSION} style={styles.chips}>
          {QUICK_COMMISSION_CHIPS_K.map(thousands => {
            // No commission is an empty text, so the 0k chip clears the field; it counts as chosen
            // for "" and for a typed "0". Chips and field share one text: 30 shows in both, while
            // 45 leaves every chip unchosen.
            const text = thousands === 0 ? '' : String(thousands);
            return (
              <Chip
                key={thousands}
                label={`${thousands}k`}
                chosen={commission === text || commission === String(thousands)}
                onPress={withHaptic(() => actions.type({commission: text}))}
                style={styles.chip}
              />
            );
          })}
        </View>
        <TextField
          hidesLabel
          label={COMMISSION}
          value={commission}
          onChangeText={text => actions.type({commission: onlyDigits(text)})}
          inputMode="numeric"
          placeholder="Hoặc nhập phế khác (VD: 50 = 50k)"
        />
      </View>
      <TextField
        label="Ghi chú ngắn"
        value={note}
        onChangeText={text => actions.type({note: text})}
        maxLength={200}
        placeholder="VD: Đã thu tiền mặt, khách gửi thêm 20k..."
      />
    </View>
  );
}

/**
 * Names both the group of chips and the field below them. The visible heading is hidden from
 * screen readers, which would otherwise read it once more.
 */
const COMMISSION = 'Phế / Hoa hồng (nghìn đồng)';

/**
 * `inputMode` merely picks a keyboard, and pasted text can hold anything: "350.000" becomes
 * "350000".
 */
const onlyDigits = (text: string) => text.replace(/\D/g, '');

/**
 * Shown when the fare would be saved as null, as with an empty text or "0".
 */
const NoPrice = () => (
  <Txt kind="note" tone="quiet">
    Chưa ghi giá
  </Txt>
);

/**
 * Made from the theme's colors, since the line above the editor takes its color from there.
 */
const useStyles = themed(colors => ({
  editor: {gap: SPACE.md, marginTop: SPACE.sm, paddingTop: SPACE.md, borderTopWidth: 1, borderColor: colors.hairline},
  commission: {gap: 6},
  chips: {flexDirection: 'row', flexWrap: 'wrap', gap: 6},
  chip: {flexGrow: 1, paddingHorizontal: SPACE.sm},
}));
