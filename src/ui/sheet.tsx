import {type ReactNode, useEffect, useState} from 'react';
import {Animated, Easing, KeyboardAvoidingView, Pressable, StyleSheet, useWindowDimensions, View} from 'react-native';
import {IconButton} from './button';
import {CloseIcon} from './icons';
import {useSafeInsets} from './insets';
import {OverlayModal} from './overlay-modal';
import {RADIUS, SPACE, themed} from './theme';
import {OverlayToastBanner} from './toast';
import {Txt} from './txt';
import {VisibleScrollView} from './visible-scroll-view';

interface SheetProps {
  title: string;
  onClose: () => void;
  closeLabel: string;
  /** The share of the window's height that it takes at most. */
  height?: number;
  /** Buttons that stay in view below what scrolls. */
  footer?: ReactNode;
  /** False where the title stands in what scrolls, and a button of the footer closes the sheet. */
  hasHead?: boolean;
  /** False for a long list, which scrolls by itself. */
  scrolls?: boolean;
  children: ReactNode;
}

/** Rises over the screen, and over what was opened before it. Closed it holds nothing, as on the phone. */
export const Sheet = ({visible, ...sheet}: SheetProps & {visible: boolean}) => visible && <OpenSheet {...sheet} />;

function OpenSheet({
  title,
  onClose,
  closeLabel,
  height = 0.88,
  footer,
  hasHead = true,
  scrolls = true,
  children,
}: SheetProps) {
  const styles = useStyles();
  const {top, bottom, left, right} = useSafeInsets();
  const maxHeight = useWindowDimensions().height * height;
  const translateY = useRise();
  return (
    <OverlayModal title={title} onClose={onClose}>
      <KeyboardAvoidingView
        behavior="padding"
        style={[styles.backdrop, {paddingTop: top + 8, paddingLeft: left, paddingRight: right}]}
      >
        <Pressable
          role="button"
          aria-label={closeLabel}
          tabIndex={-1}
          onPress={onClose}
          style={StyleSheet.absoluteFill}
        />
        <Animated.View
          style={[styles.sheet, {maxHeight, paddingBottom: Math.max(20, bottom + 12), transform: [{translateY}]}]}
        >
          <View style={[styles.handle, !hasHead && styles.apart]} />
          {hasHead && (
            <View style={styles.head}>
              <Txt kind="title" role="heading" lines={2} style={styles.title}>
                {title}
              </Txt>
              <IconButton icon={CloseIcon} label={closeLabel} onPress={onClose} />
            </View>
          )}
          {scrolls ? <VisibleScrollView inSheet>{children}</VisibleScrollView> : children}
          {footer && <View style={styles.footer}>{footer}</View>}
        </Animated.View>
        <OverlayToastBanner insideModal />
      </KeyboardAvoidingView>
    </OverlayModal>
  );
}

/** From a little below to its place, while the modal fades in. */
function useRise() {
  const [offset] = useState(() => new Animated.Value(240));
  useEffect(() => {
    Animated.timing(offset, {
      toValue: 0,
      duration: 220,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: true,
    }).start();
  }, [offset]);
  return offset;
}

const useStyles = themed(colors => ({
  backdrop: {flex: 1, justifyContent: 'flex-end', backgroundColor: colors.overlayBackdrop},
  sheet: {
    flexShrink: 1,
    width: '100%',
    maxWidth: 640,
    alignSelf: 'center',
    borderTopLeftRadius: RADIUS.xl,
    borderTopRightRadius: RADIUS.xl,
    backgroundColor: colors.surface,
  },
  handle: {
    width: 40,
    height: 4,
    alignSelf: 'center',
    marginTop: 8,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.borderStrong,
  },
  apart: {marginBottom: 8},
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.md,
    paddingVertical: SPACE.sm,
    paddingHorizontal: SPACE.lg,
  },
  title: {flex: 1},
  footer: {
    flexDirection: 'row',
    gap: SPACE.md,
    paddingTop: SPACE.md,
    paddingHorizontal: SPACE.lg,
    borderTopWidth: 1,
    borderColor: colors.hairline,
  },
}));
