/*
 * Lists the driver's own places and lets him add or delete them. The draft of a new place lives
 * here, while the sheet above decides whether the form is unfolded, which field is active and what
 * error is shown. Saving runs the draft through checkPin, which gives either an error for the
 * sheet or a place for the add handler. The list itself comes from props, so it changes only when
 * the owner passes a new one.
 */
import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {Button, IconButton} from '../../ui/button';
import {hapticLight, hapticMedium, withHaptic} from '../../ui/haptics';
import {CloseIcon, CrosshairIcon, MapPinIcon} from '../../ui/icons';
import {ListRow} from '../../ui/list-row';
import {TextField} from '../../ui/text-field';
import {SPACE, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {checkPin, EMPTY_PIN, pinHere} from './corridor-form';
import {PlaceField, type PlaceFieldProps} from './place-field';
import type {LiveCorridorSheetProps} from './props';

interface OwnPlacesCardProps extends Pick<LiveCorridorSheetProps, 'customCorridorPlaces' | 'handlers'> {
  isFormOpen: boolean;
  /**
   * Only asks for the change; the owner flips isFormOpen.
   */
  onToggleForm: () => void;
  /** Of the field that asks for a place nearby. */
  spotField: Pick<PlaceFieldProps, 'isActive' | 'onActivate' | 'findNear' | 'reveal'>;
  /**
   * Called without a message, it clears the error that the sheet shows.
   */
  onError: (error?: string) => void;
}

/** The places that only drivers have names for. */
export function OwnPlacesCard({
  customCorridorPlaces: places,
  handlers,
  isFormOpen,
  onToggleForm,
  spotField,
  onError,
}: OwnPlacesCardProps) {
  const {colors} = useTheme();
  // Folding the form keeps the draft, since the card stays mounted. Closing the sheet discards it,
  // though the sheet remembers that the form was unfolded.
  const [pin, setPin] = useState(EMPTY_PIN);

  function takeGps() {
    const car = handlers.carPosition();
    if (!car) {
      onError('Chưa có tín hiệu GPS — hãy chọn xã/huyện gần điểm này.');
      return;
    }
    // Only the spot is replaced; name and aliases typed so far stay.
    setPin({...pin, spot: pinHere(car)});
    // The spot is settled, so its suggestions need not stay open.
    spotField.onActivate(false);
    onError();
  }

  function handleSaveCustomPin() {
    // With an empty spot checkPin takes the car's position, if there is one; a typed spot that no
    // search finds is an error instead. Aliases are split at commas, semicolons and line breaks,
    // and those of one character are dropped: "ong tuong, x, nga 3" gives "ong tuong" and "nga 3".
    const {value: draft, error} = checkPin(pin, handlers.carPosition());
    // Runs before the early return, so that a failed check shows its message and a passed one
    // clears the last.
    onError(error);
    if (!draft) return;
    // The button's own haptic is off, so a draft that fails the check gives no such feedback.
    hapticMedium();
    handlers.onAddCustomCorridorPlace(draft);
    // Empties name, aliases and spot together. The form stays unfolded, ready for the next place.
    setPin(EMPTY_PIN);
    spotField.onActivate(false);
  }

  return (
    <View>
      <ListRow
        title={`Điểm dân gian / Điểm hay đón của bạn (${places.length})`}
        line="Ghim tên ngã tư, cây xăng, tên đường địa phương để app nhận diện ngay trên RAM"
        right={
          <Txt kind="tag" tone="accent">
            {isFormOpen ? 'Thu gọn' : '+ Thêm điểm'}
          </Txt>
        }
        aria-expanded={isFormOpen}
        onPress={withHaptic(onToggleForm)}
      />
      {isFormOpen && (
        <View style={styles.form}>
          <TextField
            hidesLabel
            label="Tên điểm"
            placeholder="Tên điểm (vd: Cây xăng Phúc Khánh, Ngã 3 Ông Tượng...)"
            value={pin.name}
            onChangeText={name => setPin({...pin, name})}
          />
          <TextField
            hidesLabel
            label="Tên gọi tắt"
            placeholder="Tên gọi tắt cách nhau dấu phẩy (tùy chọn, vd: ong tuong, nga 3)"
            value={pin.aliases}
            onChangeText={aliases => setPin({...pin, aliases})}
          />
          <PlaceField
            {...spotField}
            label="Gắn tọa độ cho điểm"
            aside={
              <Button look="plain" tone="accent" icon={CrosshairIcon} label="Lấy GPS hiện tại" onPress={takeGps} />
            }
            placeholder="Hoặc gõ xã/huyện gần điểm này để gắn vị trí..."
            suggestions={5}
            entry={pin.spot}
            onChange={spot => setPin({...pin, spot})}
          />
          <Button haptic={false} look="accent" label="+ Ghim điểm vào bộ nhớ tuyến" onPress={handleSaveCustomPin} />
        </View>
      )}
      {places.map(({id, name, contextName}) => (
        <View key={id} style={styles.place}>
          <MapPinIcon size={20} color={colors.textMuted} />
          <View style={styles.names}>
            <Txt kind="tag" lines={1} style={styles.name}>
              {name}
            </Txt>
            {!!contextName && (
              <Txt kind="note" tone="soft" lines={1} style={styles.context}>
                ({contextName})
              </Txt>
            )}
          </View>
          <IconButton
            bare
            icon={CloseIcon}
            tone="quiet"
            label={`Xoá điểm ${name}`}
            onPress={() => {
              hapticLight();
              // Deletes by id, since two places may bear the same name.
              handlers.onDeleteCustomCorridorPlace(id);
            }}
          />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  place: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    paddingLeft: SPACE.lg,
    paddingRight: SPACE.sm,
  },
  names: {flex: 1, flexDirection: 'row', gap: SPACE.xs},
  name: {flexShrink: 1},
  // The name is what the driver knows it by.
  context: {flexShrink: 4},
  form: {gap: SPACE.md, paddingVertical: SPACE.sm, paddingHorizontal: SPACE.lg},
});
