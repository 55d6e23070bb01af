/*
 * Couples a text field to a list of matching places. The parent owns the text and the chosen
 * place; the matches are kept here and searched anew on focus and on each change of text. Typing
 * reports an entry without a place, and pressing a match reports one with its coordinates and
 * closes the list.
 */
import {type ComponentProps, useEffect, useEffectEvent, useRef, useState} from 'react';
import {View} from 'react-native';
import type {GeoPlace} from '../../core/geo/address-atlas';
import type {GeoPoint} from '../../core/geo/geo-math';
import {hapticLight} from '../../ui/haptics';
import {MapPinIcon} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {TextField} from '../../ui/text-field';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {type PlaceEntry, suggestPlaces} from './corridor-form';

type FieldProps = Pick<ComponentProps<typeof TextField>, 'label' | 'placeholder' | 'action' | 'aside'>;

export interface PlaceFieldProps extends FieldProps {
  entry: PlaceEntry;
  onChange: (entry: PlaceEntry) => void;
  /** The driver is in it: no other one makes suggestions. */
  isActive: boolean;
  onActivate: (isActive: boolean) => void;
  /**
   * An upper limit: suggestPlaces drops repeated names after the search, so fewer may appear.
   */
  suggestions?: number;
  /** Of equally good places the nearer ones come first. */
  findNear: () => GeoPoint | null;
  /** Brings it to where its suggestions have room. */
  reveal: (field: View | null) => void;
}

/** Finds a place by what the driver types. */
export function PlaceField({
  entry,
  onChange,
  isActive,
  onActivate,
  suggestions = 6,
  findNear,
  reveal,
  ...field
}: PlaceFieldProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const view = useRef<View>(null);
  const [places, setPlaces] = useState<readonly GeoPlace[]>([]);
  // The matches are kept when another field becomes active; this only hides them.
  const isOpen = isActive && places.length > 0;
  const show = useEffectEvent(() => reveal(view.current));
  // Runs when the list opens, not when its matches change, so the sheet does not scroll at every
  // letter.
  useEffect(() => {
    if (isOpen) show();
  }, [isOpen]);

  function suggest(text: string) {
    onActivate(true);
    // The position is asked for at each search, so the order follows the car or the start as it is
    // then.
    setPlaces(suggestPlaces(text, suggestions, findNear()));
  }
  function choose({fullName, lat, lng}: GeoPlace) {
    hapticLight();
    onChange({text: fullName, place: {name: fullName, lat, lng}});
    onActivate(false);
  }
  return (
    <View ref={view}>
      <TextField
        {...field}
        value={entry.text}
        autoCorrect={false}
        onFocus={() => suggest(entry.text)}
        onChangeText={text => {
          // The old place must go with the old text: findPlace prefers a chosen place to the text,
          // and would otherwise return the former one.
          onChange({text, place: null});
          // Gets the new text directly, because entry.text still holds the old one in this render.
          suggest(text);
        }}
      />
      {isOpen && (
        <View style={styles.places}>
          {places.map(place => (
            <Pressable
              key={place.id}
              role="button"
              onPress={() => choose(place)}
              style={({pressed}) => [styles.place, pressed && styles.pressed]}
            >
              <MapPinIcon size={20} color={colors.textMuted} />
              <Txt lines={1} style={styles.name}>
                {place.fullName}
              </Txt>
            </Pressable>
          ))}
        </View>
      )}
    </View>
  );
}

const useStyles = themed(colors => ({
  places: {paddingTop: SPACE.xs},
  place: {height: 48, flexDirection: 'row', alignItems: 'center', gap: SPACE.sm, borderRadius: RADIUS.sm},
  pressed: {backgroundColor: colors.surfacePressed},
  name: {flex: 1},
}));
