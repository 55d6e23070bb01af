/*
 * Draws one pressable line that tells how many rides are hidden by age and opens the history.
 */
import {StyleSheet} from 'react-native';
import {withHaptic} from '../../ui/haptics';
import {Pressable} from '../../ui/pressable';
import {SPACE} from '../../ui/theme';
import {Txt} from '../../ui/txt';

interface HiddenRidesProps {
  count: number;
  minutes: number;
  onOpenHistory: () => void;
}

/** Below the offers: how many are too old to be shown. */
export function HiddenRides({count, minutes, onOpenHistory}: HiddenRidesProps) {
  // The accented words have no press handler of their own: the whole line is the button, so a tap
  // beside them works too.
  return (
    <Pressable role="button" onPress={withHaptic(onOpenHistory)} style={styles.hidden}>
      <Txt kind="note" tone="quiet">
        Đã ẩn {count} cuốc cũ hơn {minutes} phút
        {' · '}
        <Txt kind="tag" tone="accent">
          Xem lịch sử
        </Txt>
      </Txt>
    </Pressable>
  );
}

/**
 * The minimum height gives a finger enough room, though the text is small.
 */
const styles = StyleSheet.create({
  hidden: {minHeight: 44, marginTop: SPACE.md, alignItems: 'center', justifyContent: 'center'},
});
