import {createContext, type ReactNode, useContext, useEffect, useId, useState} from 'react';
import {StatusBar, StyleSheet, View} from 'react-native';
import {useStore} from 'zustand';
import {createStore} from 'zustand/vanilla';
import {finite, positive} from '../base/guards';
import {AlertTriangleIcon, CheckCircleIcon, CloseIcon} from './icons';
import {useSafeInsets} from './insets';
import {Pressable} from './pressable';
import {RADIUS, SPACE, themed, useTheme} from './theme';
import {inferToastTone, type ToastTone} from './toast-tone';
import {Txt} from './txt';

export {inferToastTone, type ToastTone};

export const TOAST_DEDUPE_WINDOW_MS = 1600;
export const TOAST_DEFAULT_DURATION_MS = 3800;

export interface OverlayToast {
  id: number;
  message: string;
  tone: ToastTone;
}

export type Toasts = ReturnType<typeof createToasts>;

/** The app's one toast, made outside React: the app speaks before anything is drawn. */
export function createToasts() {
  /** Open modals, and below them panes: the last one lies on top and shows the toast. */
  const state = createStore<{toast: OverlayToast | null; layers: string[]}>(() => ({toast: null, layers: []}));
  let accepted = {message: '', tone: '', atMs: 0};
  let lastId = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function dismissToast() {
    clearTimeout(timer);
    state.setState({toast: null});
  }

  /** Whoever reports a failure or a refusal passes the tone: the wording alone gives it away only sometimes. */
  function showToast(text: string, tone: ToastTone = inferToastTone(text), durationMs?: number) {
    const message = text.trim();
    const atMs = Date.now();
    const again = accepted.message === message && accepted.tone === tone;
    if (!message || (again && Math.abs(atMs - accepted.atMs) < TOAST_DEDUPE_WINDOW_MS)) return;
    accepted = {message, tone, atMs};
    clearTimeout(timer);
    state.setState({toast: {id: ++lastId, message, tone}});
    timer = setTimeout(dismissToast, positive(durationMs) ?? TOAST_DEFAULT_DURATION_MS);
  }

  function openLayer(id: string, isPane: boolean) {
    state.setState(({layers}) => ({layers: isPane ? [id, ...layers] : [...layers, id]}));
    return () => state.setState(({layers}) => ({layers: layers.filter(open => open !== id)}));
  }

  return {
    /** The toast as it is now. Only the banner is redrawn with it. */
    get toast() {
      return state.getState().toast;
    },
    showToast,
    dismissToast,
    openLayer,
    state,
  };
}

// What speaks outside any provider is not heard.
const Service = createContext<Toasts>({...createToasts(), showToast() {}, dismissToast() {}});

/** Everything inside shares one toast: that of the given service, or one of its own. */
export function OverlayToastProvider({toasts, children}: {toasts?: Toasts; children: ReactNode}) {
  const [own] = useState(createToasts);
  const service = toasts ?? own;
  useEffect(() => service.dismissToast, [service]);
  return <Service value={service}>{children}</Service>;
}

export const useOverlayToast = (): Pick<Toasts, 'toast' | 'showToast' | 'dismissToast'> => useContext(Service);

interface BannerProps {
  /** For a modal, which hides the shell's banner. */
  insideModal?: boolean;
  /** For a pane below buttons that must stay in reach, such as the way back. */
  insidePane?: boolean;
  /** Shown in place of the shared toast. */
  overrideToast?: {message: string; tone?: ToastTone};
  onDismissOverride?: () => void;
}

/** Draws the toast over the screen or modal that it stands in, unless another modal lies above. */
export function OverlayToastBanner({
  insideModal = false,
  insidePane = false,
  overrideToast,
  onDismissOverride,
}: BannerProps) {
  const service = useContext(Service);
  const id = useId();
  const isOwn = insideModal || insidePane;
  useEffect(() => (isOwn ? service.openLayer(id, insidePane) : undefined), [isOwn, insidePane, service, id]);
  const onTop = useStore(service.state, ({layers}) => layers.at(-1) === (isOwn ? id : undefined));
  const shared = useStore(service.state, ({toast}) => toast);
  const shown = overrideToast ?? (onTop ? shared : null);
  if (!shown?.message) return null;
  return (
    <Banner
      insideModal={insideModal}
      insidePane={insidePane}
      message={shown.message}
      tone={shown.tone ?? inferToastTone(shown.message)}
      onPress={(overrideToast && onDismissOverride) ?? service.dismissToast}
    />
  );
}

interface ToastProps {
  insideModal: boolean;
  insidePane: boolean;
  message: string;
  tone: ToastTone;
  onPress: () => void;
}

function Banner({insideModal, insidePane, message, tone, onPress}: ToastProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const {top, left, right} = useSafeInsets();
  const below = Math.max(top, Math.ceil(finite(StatusBar.currentHeight) ?? 36), 38) + 12;
  const {hue, Icon} = LOOKS[tone];
  return (
    <View
      style={[
        styles.layer,
        insidePane
          ? styles.inPane
          : {paddingTop: insideModal ? below : Math.max(below, 52), paddingLeft: left + 14, paddingRight: right + 14},
      ]}
    >
      <Pressable
        role="alert"
        aria-label={`${message}. Chạm để đóng thông báo`}
        aria-live="assertive"
        onPress={onPress}
        style={({pressed}) => [styles.banner, {borderColor: colors[`${hue}Border`], opacity: pressed ? 0.88 : 1}]}
      >
        <View style={[styles.badge, {backgroundColor: colors[`${hue}Soft`]}]}>
          <Icon size={20} color={colors[hue]} />
        </View>
        <Txt lines={2} adjustsFontSizeToFit minimumFontScale={0.86} style={styles.message}>
          {message}
        </Txt>
        <CloseIcon size={16} color={colors.textMuted} />
      </Pressable>
    </View>
  );
}

const LOOKS = {
  success: {hue: 'emerald', Icon: CheckCircleIcon},
  warning: {hue: 'amber', Icon: AlertTriangleIcon},
  error: {hue: 'rose', Icon: CloseIcon},
} as const;

const useStyles = themed((colors, isLight) => ({
  // Cards with a shadow would otherwise be drawn over it.
  layer: {...StyleSheet.absoluteFill, zIndex: 100, elevation: 24, alignItems: 'center', pointerEvents: 'box-none'},
  inPane: {padding: SPACE.sm},
  banner: {
    width: '100%',
    maxWidth: 520,
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingVertical: 9,
    paddingHorizontal: SPACE.md,
    borderWidth: 1,
    borderRadius: RADIUS.lg,
    backgroundColor: isLight ? colors.surface : colors.surfaceElevated,
    boxShadow: '0 6px 20px rgba(0, 0, 0, 0.16)',
  },
  badge: {width: 34, height: 34, borderRadius: RADIUS.pill, alignItems: 'center', justifyContent: 'center'},
  message: {flex: 1},
}));
