/*
 * Shows one picture over the whole window, fitted without cropping, and closes on a tap on the
 * picture, on the button below it or through the modal itself. All three ways call the same
 * callback, so the parent alone decides whether the viewer stands.
 */
import {Image, Pressable, View} from 'react-native';
import {Button} from '../../ui/button';
import {useSafeInsets} from '../../ui/insets';
import {OverlayModal} from '../../ui/overlay-modal';
import {SPACE, themed} from '../../ui/theme';

/** The photo of an offer as large as the window. */
export function PhotoViewer({url, onClose}: {url: string; onClose: () => void}) {
  const styles = useStyles();
  // The larger value wins at top and bottom: an inset of 24 gives 32 above, while none still
  // leaves 20.
  const {top, bottom, left, right} = useSafeInsets();
  return (
    <OverlayModal title="Ảnh cuốc xe" onClose={onClose}>
      <View
        style={[
          styles.backdrop,
          {
            paddingTop: Math.max(20, top + 8),
            paddingBottom: Math.max(18, bottom + 10),
            paddingLeft: left,
            paddingRight: right,
          },
        ]}
      >
        <Pressable role="button" aria-label="Đóng ảnh phóng to" onPress={onClose} style={styles.photo}>
          <Image source={{uri: url}} resizeMode="contain" style={styles.photo} />
        </Pressable>
        <Button label="Đóng" onPress={onClose} style={styles.close} />
      </View>
    </OverlayModal>
  );
}

const useStyles = themed(colors => ({
  backdrop: {flex: 1, gap: SPACE.md, backgroundColor: colors.overlayBackdrop},
  photo: {flex: 1},
  close: {alignSelf: 'center', minWidth: 160},
}));
