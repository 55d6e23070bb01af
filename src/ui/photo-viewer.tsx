/*
 * Shows one of several photos over the whole window, inside an `OverlayModal`. The viewer keeps no
 * index of its own: the caller passes it in `album`, is asked for another through `onTurn`, and
 * the photo changes when the new index comes back. Without an album the first photo is shown, with
 * a closing button below it. `Photo` measures the room and the loaded image to fit the one into
 * the other, so that taps beside the image reach the backdrop.
 */
import {useState} from 'react';
import {Image, StyleSheet, View} from 'react-native';
import {Button} from './button';
import {useSafeInsets} from './insets';
import {useIsLandscapeWide} from './layout';
import {OverlayModal} from './overlay-modal';
import {Pressable} from './pressable';
import {DARK_COLORS, RADIUS, SPACE, themed} from './theme';
import {OverlayToastBanner} from './toast';
import {Txt} from './txt';

interface PhotoViewerProps {
  /** Read aloud when it opens. */
  title: string;
  /**
   * The order is that of turning; an empty list draws the frame without an image.
   */
  photos: readonly ViewerPhoto[];
  /** Which of an album's photos is shown, and who is asked for another one. */
  album?: {index: number; onTurn: (index: number) => void};
  onClose: () => void;
  closeLabel: string;
}

interface ViewerPhoto {
  url: string;
  /**
   * Stands in when `url` is empty.
   */
  thumbUrl?: string | undefined;
  caption?: string | undefined;
}

/** Photos as large as the window, one at a time. A tap beside the photo closes it; where there is no album, one on it too. */
export function PhotoViewer({title, photos, album, onClose, closeLabel}: PhotoViewerProps) {
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const {top, bottom, left, right} = useSafeInsets();
  const last = photos.length - 1;
  // Keeps the index within the list, which may have become shorter: of 5 photos, index 7 shows the
  // one at 4. For an empty list `last` is -1 and the index becomes 0, where no photo is found and
  // the empty `url` takes over.
  const index = Math.max(0, Math.min(album?.index ?? 0, last));
  const {url, thumbUrl, caption} = photos[index] ?? {url: ''};
  const uri = url || thumbUrl;
  // The modal reaches under the system's bars, so the insets count here. With an album, a top
  // inset of 40 gives 52, and one of 0 gives the minimum of 38.
  const margins = album
    ? {paddingTop: Math.max(38, top + 12), paddingBottom: Math.max(22, bottom + 14)}
    : {paddingTop: Math.max(20, top + 8), paddingBottom: Math.max(18, bottom + 10)};
  // Stands in the top bar of a wide window, else in a row of its own below the photo, where the
  // two buttons share the width. Each is disabled at its end of the album, so `onTurn` is not
  // asked for an index outside the list.
  const turns = album && last > 0 && (
    <View style={styles.bar}>
      <Button
        label="‹ Ảnh trước"
        disabled={index === 0}
        onPress={() => album.onTurn(index - 1)}
        style={!isWide && styles.share}
      />
      <Button
        label="Ảnh sau ›"
        disabled={index === last}
        onPress={() => album.onTurn(index + 1)}
        style={!isWide && styles.share}
      />
    </View>
  );
  // The closing ground comes first and so lies under everything else; what is drawn over it must
  // let taps through where it is empty. The key on `Photo` makes a new one for each address, or
  // the next photo would start with the proportions of the last.
  return (
    <OverlayModal title={title} onClose={onClose}>
      <View style={[styles.backdrop, margins, {paddingLeft: left, paddingRight: right}]}>
        <Pressable role="button" aria-label={closeLabel} onPress={onClose} style={StyleSheet.absoluteFill} />
        {album && (
          <View style={styles.bar}>
            <View style={styles.counter}>
              <Txt kind="figure">
                {index + 1} / {photos.length}
              </Txt>
            </View>
            {isWide && turns /* The window has no height for a second row. */}
            <Button label="Đóng" onPress={onClose} />
          </View>
        )}
        <OverlayToastBanner insideModal />
        <Photo key={uri} uri={uri} closes={!album} />
        {caption && (
          <View style={styles.caption}>
            <Txt lines={3}>{caption}</Txt>
          </View>
        )}
        {!isWide && turns}
        {!album && <Button label="Đóng" onPress={onClose} style={styles.close} />}
      </View>
    </OverlayModal>
  );
}

/** Takes no more room than the photo itself once its size is known: what is beside it belongs to the backdrop. */
function Photo({uri, closes}: {uri: string | undefined; closes: boolean}) {
  const styles = useStyles();
  const [ratio, setRatio] = useState<number>();
  const [room, setRoom] = useState({width: 0, height: 0});
  // The largest width that fits both ways: in a room of 400 by 600, a ratio of 1.5 gives 400 and a
  // ratio of 0.5 gives 300. Until the image has loaded and the room is measured this is undefined
  // or 0, and the image fills the whole room.
  const width = ratio && Math.min(room.width, room.height * ratio);
  return (
    <View onLayout={event => setRoom(event.nativeEvent.layout)} style={[styles.place, closes && styles.untouched]}>
      {uri && (
        <Image
          source={{uri}}
          resizeMode="contain"
          onLoad={({nativeEvent: {source}}) => setRatio(source.width / source.height || undefined)}
          style={width ? {width, aspectRatio: ratio} : styles.whole}
        />
      )}
    </View>
  );
}

/**
 * `box-none` lets taps between the children fall through to the ground below, and `none` does so
 * for the photo itself.
 */
const useStyles = themed(colors => ({
  backdrop: {flex: 1, gap: SPACE.md, backgroundColor: DARK_COLORS.bg},
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: SPACE.md,
    marginHorizontal: SPACE.lg,
    pointerEvents: 'box-none',
  },
  counter: {
    paddingVertical: 6,
    paddingHorizontal: SPACE.md,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.surface,
  },
  place: {flex: 1, alignItems: 'center', justifyContent: 'center', pointerEvents: 'box-none'},
  untouched: {pointerEvents: 'none'},
  whole: {width: '100%', height: '100%'},
  caption: {
    alignSelf: 'center',
    maxWidth: 640,
    marginHorizontal: SPACE.lg,
    padding: SPACE.md,
    borderRadius: RADIUS.md,
    backgroundColor: colors.surface,
  },
  share: {flex: 1},
  close: {alignSelf: 'center', minWidth: 160},
}));
