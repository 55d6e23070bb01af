import {createContext, type ReactNode, useContext, useEffect, useId, useState} from 'react';
import {View} from 'react-native';
import {useStore} from 'zustand';
import {createStore} from 'zustand/vanilla';
import {positive} from '../base/guards';
import {AlertTriangleIcon, CheckCircleIcon, ChevronRightIcon, CloseIcon} from './icons';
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
  /** What a press does beside closing it. */
  act?: (() => void) | undefined;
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
  function showToast(text: string, tone: ToastTone = inferToastTone(text), durationMs?: number, act?: () => void) {
    const message = text.trim();
    const atMs = Date.now();
    const again = accepted.message === message && accepted.tone === tone;
    if (!message || (again && Math.abs(atMs - accepted.atMs) < TOAST_DEDUPE_WINDOW_MS)) return;
    accepted = {message, tone, atMs};
    clearTimeout(timer);
    state.setState({toast: {id: ++lastId, message, tone, act}});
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
  /** For a pane that has buttons of its own below it, such as the field in which the driver answers. */
  insidePane?: boolean;
  /** Shown in place of the shared toast. */
  overrideToast?: Pick<OverlayToast, 'message' | 'act'> & {tone?: ToastTone};
  onDismissOverride?: () => void;
  /** Gives way to the toast, as the title of a sheet does. */
  children?: ReactNode;
}

/**
 * The toast, in the screen or modal that shows it, unless another modal lies above. It lies over nothing that the driver
 * may press next: where it stands, the layout has room for it, and nothing else may move when it comes. So it stands
 * below a list, above one that begins at its lower end, and in place of the title of a sheet.
 */
export function OverlayToastBanner({
  insideModal = false,
  insidePane = false,
  overrideToast,
  onDismissOverride,
  children,
}: BannerProps) {
  const service = useContext(Service);
  const styles = useStyles();
  const id = useId();
  const isOwn = insideModal || insidePane;
  useEffect(() => (isOwn ? service.openLayer(id, insidePane) : undefined), [isOwn, insidePane, service, id]);
  const onTop = useStore(service.state, ({layers}) => layers.at(-1) === (isOwn ? id : undefined));
  const shared = useStore(service.state, ({toast}) => toast);
  const shown = overrideToast ?? (onTop ? shared : null);
  const banner = shown?.message ? (
    <Banner
      message={shown.message}
      tone={shown.tone ?? inferToastTone(shown.message)}
      isInTitle={children !== undefined}
      leads={shown.act !== undefined}
      onPress={() => {
        ((overrideToast && onDismissOverride) ?? service.dismissToast)();
        shown.act?.();
      }}
    />
  ) : null;
  if (children === undefined) return banner && !isOwn ? <BelowList>{banner}</BelowList> : banner;
  return (
    <View style={styles.title}>
      <View style={banner && styles.hidden}>{children}</View>
      {banner}
    </View>
  );
}

/** At first the list keeps its room, and the toast takes no tap: one that was under way meant what lies there. */
function BelowList({children}: {children: ReactNode}) {
  const styles = useStyles();
  const [hasLanded, setLanded] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLanded(true), 500);
    return () => clearTimeout(timer);
  }, []);
  return (
    <View style={!hasLanded && styles.end}>
      <View style={!hasLanded && styles.afloat}>{children}</View>
    </View>
  );
}

interface ToastProps {
  message: string;
  tone: ToastTone;
  isInTitle: boolean;
  leads: boolean;
  onPress: () => void;
}

function Banner({message, tone, isInTitle, leads, onPress}: ToastProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const {hue, Icon} = LOOKS[tone];
  const End = leads ? ChevronRightIcon : CloseIcon;
  return (
    <Pressable
      role="alert"
      aria-label={`${message}. ${leads ? 'Chạm để mở' : 'Chạm để đóng thông báo'}`}
      aria-live="assertive"
      onPress={onPress}
      style={({pressed}) => [
        styles.banner,
        isInTitle ? styles.inTitle : styles.apart,
        {borderColor: colors[`${hue}Border`], opacity: pressed ? 0.88 : 1},
      ]}
    >
      <View style={[styles.badge, {backgroundColor: colors[`${hue}Soft`]}]}>
        <Icon size={18} color={colors[hue]} />
      </View>
      <Txt kind="note" style={styles.message}>
        {message}
      </Txt>
      {!isInTitle && <End size={16} color={colors.textMuted} /> /* Beside the title stands that of the sheet. */}
    </Pressable>
  );
}

const LOOKS = {
  success: {hue: 'emerald', Icon: CheckCircleIcon},
  warning: {hue: 'amber', Icon: AlertTriangleIcon},
  error: {hue: 'rose', Icon: CloseIcon},
} as const;

const useStyles = themed((colors, isLight) => ({
  banner: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    borderWidth: 1,
    borderRadius: RADIUS.md,
    backgroundColor: isLight ? colors.surface : colors.surfaceElevated,
  },
  // As low as a thumb allows: on a small phone the button that takes the next ride stands right above it.
  apart: {
    maxWidth: 520,
    marginVertical: 2,
    marginHorizontal: SPACE.md,
    paddingVertical: 2,
    paddingHorizontal: SPACE.md,
  },
  end: {height: 0, zIndex: 1, pointerEvents: 'none'},
  afloat: {position: 'absolute', left: 0, right: 0, bottom: 0, pointerEvents: 'none'},
  badge: {width: 28, height: 28, borderRadius: RADIUS.pill, alignItems: 'center', justifyContent: 'center'},
  message: {flex: 1},
  title: {justifyContent: 'center'},
  hidden: {opacity: 0},
  // However large its letters are, it pushes nothing down: the row of the title has a `zIndex`, and lets it reach over.
  inTitle: {
    position: 'absolute',
    left: 0,
    right: 0,
    marginBottom: 6, // More room is above the title than below.
    paddingVertical: 2,
    paddingHorizontal: SPACE.sm,
  },
}));
