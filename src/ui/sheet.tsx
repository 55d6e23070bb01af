import {type ReactNode, useEffect, useState} from 'react';
import {Animated, Easing, KeyboardAvoidingView, StyleSheet, useWindowDimensions, View} from 'react-native';
import {IconButton} from './button';
import {CloseIcon} from './icons';
import {useSafeInsets} from './insets';
import {Lead, type LeadIcon} from './lead';
import {OverlayModal} from './overlay-modal';
import {Pressable} from './pressable';
import {RADIUS, SPACE, themed} from './theme';
import {OverlayToastBanner} from './toast';
import {Txt} from './txt';
import {VisibleScrollView} from './visible-scroll-view';

interface SheetProps {
  title: string;
  /** Before the title. */
  icon?: LeadIcon | undefined;
  /** Below the title. */
  line?: string | undefined;
  /** Beside the closing button. */
  aside?: ReactNode;
  onClose: () => void;
  closeLabel: string;
  /** Of the ground beside the sheet, which closes it as well. */
  backdropLabel?: string;
  /** The page's own ground, for a sheet that is made of cards. */
  ground?: 'page';
  /** The share of the window's height that it takes at most. */
  height?: number;
  /** Takes all of that height whatever it holds, so that a list which gets shorter moves nothing. */
  fills?: boolean;
  maxWidth?: number;
  /** Buttons that stay in view: below what scrolls, or beside the title where the window is low. */
  footer?: ReactNode;
  /** What keeps the footer's buttons from doing their work. */
  error?: string | undefined;
  /** False where the title stands in what scrolls, and a button of the footer closes the sheet. */
  hasHead?: boolean;
  /** False for a long list, which scrolls by itself. */
  scrolls?: boolean;
  children: ReactNode;
}

/** Rises over the screen, and over what was opened before it. */
export function Sheet({
  title,
  onClose,
  closeLabel,
  backdropLabel = closeLabel,
  ground,
  hasHead = true,
  height,
  fills = false,
  maxWidth,
  footer,
  error,
  scrolls = true,
  children,
  ...head
}: SheetProps) {
  const styles = useStyles();
  const {top, bottom, left, right} = useSafeInsets();
  const window = useWindowDimensions();
  // In a low window a footer of its own would leave hardly a line of the content in view.
  const isLow = hasHead && window.height < 480;
  const full = window.height * (isLow ? 0.98 : (height ?? 0.88));
  const paddingBottom = isLow ? bottom : Math.max(20, bottom + 12);
  const reachesEdge = scrolls && (isLow || !footer); // The room at the bottom scrolls too, or the content seems cut off.
  const {translateY, hasRisen} = useRise();
  const fault = error && (
    <Txt kind="note" tone="bad" role="alert" style={isLow && styles.fault}>
      {error}
    </Txt>
  );
  return (
    <OverlayModal title={title} onClose={onClose}>
      <KeyboardAvoidingView
        behavior="padding"
        style={[
          styles.backdrop,
          !hasRisen && styles.rising,
          {paddingTop: top + 8, paddingLeft: left, paddingRight: right},
        ]}
      >
        <Pressable
          role="button"
          aria-label={backdropLabel}
          tabIndex={-1}
          onPress={onClose}
          style={StyleSheet.absoluteFill}
        />
        <Animated.View
          style={[
            styles.sheet,
            ground && styles.page,
            {
              maxWidth: maxWidth ?? (isLow ? 760 : 640),
              maxHeight: full,
              paddingBottom: reachesEdge ? 0 : paddingBottom,
              transform: [{translateY}],
            },
            fills && {height: full},
          ]}
        >
          <View style={[styles.handle, !hasHead && styles.apart]} />
          {!hasHead && <OverlayToastBanner insideModal />}
          {hasHead && (
            <Head {...head} title={title} onClose={onClose} closeLabel={closeLabel} footer={isLow && footer} />
          )}
          {isLow && fault}
          {scrolls ? (
            <VisibleScrollView inSheet={!fills} contentContainerStyle={reachesEdge && {paddingBottom}}>
              {children}
            </VisibleScrollView>
          ) : (
            children
          )}
          {!isLow && (footer || fault) && (
            <View style={styles.footer}>
              {fault}
              {footer && <View style={styles.buttons}>{footer}</View>}
            </View>
          )}
        </Animated.View>
      </KeyboardAvoidingView>
    </OverlayModal>
  );
}

type HeadProps = Pick<SheetProps, 'title' | 'icon' | 'line' | 'aside' | 'onClose' | 'closeLabel' | 'footer'>;

function Head({title, icon, line, aside, onClose, closeLabel, footer}: HeadProps) {
  const styles = useStyles();
  return (
    <View style={styles.head}>
      <View style={styles.grows}>
        <OverlayToastBanner insideModal>
          <View style={styles.title}>
            {icon && <Lead icon={icon} />}
            <View style={styles.grows}>
              <Txt kind="title" role="heading" lines={2}>
                {title}
              </Txt>
              {line !== undefined && (
                <Txt kind="note" tone="soft" lines={2}>
                  {line}
                </Txt>
              )}
            </View>
          </View>
        </OverlayToastBanner>
      </View>
      {aside}
      {footer && <View style={[styles.buttons, styles.inHead]}>{footer}</View>}
      <IconButton icon={CloseIcon} label={closeLabel} onPress={onClose} />
    </View>
  );
}

/** From a little below to its place, while the modal fades in. */
function useRise() {
  const [translateY] = useState(() => new Animated.Value(240));
  const [hasRisen, setRisen] = useState(false);
  useEffect(() => {
    Animated.timing(translateY, {
      toValue: 0,
      duration: 220,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: true,
    }).start(() => setRisen(true));
  }, [translateY]);
  return {translateY, hasRisen};
}

const useStyles = themed((colors, isLight) => ({
  backdrop: {flex: 1, justifyContent: 'flex-end', backgroundColor: colors.overlayBackdrop},
  rising: {pointerEvents: 'box-only'}, // Nobody can aim at what moves.
  sheet: {
    flexShrink: 1,
    width: '100%',
    alignSelf: 'center',
    borderTopLeftRadius: RADIUS.xl,
    borderTopRightRadius: RADIUS.xl,
    backgroundColor: colors.surface,
  },
  // At night the grounds of page and sheet are so close that a line has to tell them apart.
  page: isLight
    ? {backgroundColor: colors.bg}
    : {backgroundColor: colors.bgAlt, borderTopWidth: 1, borderColor: colors.borderStrong},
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
    zIndex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.md,
    paddingVertical: SPACE.sm,
    paddingHorizontal: SPACE.lg,
  },
  title: {flexDirection: 'row', alignItems: 'center', gap: SPACE.md},
  grows: {flex: 1},
  fault: {paddingBottom: SPACE.sm, paddingHorizontal: SPACE.lg},
  buttons: {flexDirection: 'row', gap: SPACE.md},
  inHead: {width: 340},
  footer: {
    gap: SPACE.sm,
    paddingTop: SPACE.md,
    paddingHorizontal: SPACE.lg,
    borderTopWidth: 1,
    borderColor: colors.hairline,
  },
}));
