/*
 * Holds the two colour sets and decides which one is drawn. `ThemeProvider` turns the mode and the
 * clock into "light" or "dark" and hands a theme object down by context. Components read it with
 * `useTheme`, or through a hook made by `themed`, which turns the colours into a style sheet and
 * keeps it for each theme. In "auto", a timer and the return to the foreground only prompt another
 * look at the hour.
 */
import {createContext, type ReactNode, useContext, useMemo, useSyncExternalStore} from 'react';
import {AppState, StyleSheet} from 'react-native';

export type ThemeMode = 'light' | 'dark' | 'auto';
/**
 * The light set defines the keys. The dark set has this type, so a colour added to one must be
 * added to the other.
 */
export type ThemeColors = Record<keyof typeof LIGHT_COLORS, string>;

export interface AppTheme {
  colors: ThemeColors;
  isLight: boolean;
  themeMode: ThemeMode;
  resolvedTheme: 'light' | 'dark';
}

/** The theme around the calling component. */
export const useTheme = () => useContext(Theme);

/** Gives everything inside the driver's theme; "auto" turns dark at 18:00 and light at 6:00 while the app is open. */
export function ThemeProvider({themeMode = 'auto', children}: {themeMode?: ThemeMode; children: ReactNode}) {
  // The snapshot is a plain string, so a check at 10:05 that finds "light" again redraws nothing.
  // Both subscribe functions stand outside the component and keep their identity; one made during
  // the draw would be subscribed anew each time.
  const resolvedTheme = useSyncExternalStore(themeMode === 'auto' ? watchHour : watchNothing, () =>
    resolveThemeMode(themeMode),
  );
  // Every reader of the context is redrawn when this object is replaced, so it stays the same
  // until the mode or the resolved theme changes.
  const theme = useMemo(() => createTheme(themeMode, resolvedTheme), [themeMode, resolvedTheme]);
  return <Theme value={theme}>{children}</Theme>;
}

/**
 * `check` makes React read the snapshot again. The interval counts from the moment of subscribing,
 * not from the full minute: begun at 17:00:40, it finds the dark theme at about 18:00:40.
 */
function watchHour(check: () => void) {
  const timer = setInterval(check, 60_000);
  // Timers rest while the phone sleeps.
  const foreground = AppState.addEventListener('change', state => {
    if (state === 'active') check();
  });
  return () => {
    clearInterval(timer);
    foreground.remove();
  };
}

/**
 * React calls what a subscribe function returns when it unsubscribes, so even this one must return
 * a function.
 */
const watchNothing = () => () => {};

/**
 * Goes by the device's local hour and ignores the minutes: 17:59 has hour 17 and is light, 18:00
 * is dark, and so is 5:59. A fixed mode never looks at the clock.
 */
export function resolveThemeMode(mode: ThemeMode, now = new Date()): 'light' | 'dark' {
  if (mode !== 'auto') return mode === 'light' ? 'light' : 'dark';
  const hour = now.getHours();
  return hour >= 6 && hour < 18 ? 'light' : 'dark';
}

function createTheme(themeMode: ThemeMode, resolvedTheme: 'light' | 'dark'): AppTheme {
  return {colors: getThemeColors(resolvedTheme), isLight: resolvedTheme === 'light', themeMode, resolvedTheme};
}

/**
 * Returns the constant itself and not a copy. `ink` depends on that, as it tells the themes apart
 * by comparing with `LIGHT_COLORS`; a copied light set would get the dark inks.
 */
export const getThemeColors = (resolvedTheme: 'light' | 'dark'): ThemeColors =>
  resolvedTheme === 'light' ? LIGHT_COLORS : DARK_COLORS;

/** Makes the hook that gives a component its styles. Each theme's sheet is built once, when it is first drawn. */
export function themed<S extends StyleSheet.NamedStyles<S>>(
  build: (colors: ThemeColors, isLight: boolean) => S & StyleSheet.NamedStyles<S>,
) {
  // One store for each call of `themed`, shared by all components that use its hook. It is keyed
  // by the resolved theme alone, so `build` may depend on nothing but its arguments: a value that
  // changes later would not reach a sheet already made.
  const made: Partial<Record<'light' | 'dark', S>> = {};
  return (): S => {
    const {colors, resolvedTheme} = useTheme();
    made[resolvedTheme] ??= StyleSheet.create(build(colors, resolvedTheme === 'light'));
    return made[resolvedTheme];
  };
}

/** The colour of a tone's text and icons, strong enough on raised and tinted grounds too. */
export const ink = (tone: Tone, colors: ThemeColors): string =>
  colors[INKS[tone][colors === LIGHT_COLORS ? 'light' : 'dark']];

export type Tone = keyof typeof INKS;

/**
 * Names colour keys, not colours, and `as const` keeps them exact enough to index a colour set.
 * `accent`, for example, leads to `goldDark`, #6E5018, in the light theme and to `gold`, #D4AF6A,
 * in the dark one.
 */
const INKS = {
  plain: {light: 'textPrimary', dark: 'textPrimary'},
  soft: {light: 'textSecondary', dark: 'textSecondary'},
  quiet: {light: 'textMuted', dark: 'textMuted'},
  accent: {light: 'goldDark', dark: 'gold'},
  good: {light: 'emeraldDark', dark: 'emerald'},
  fare: {light: 'emerald', dark: 'emerald'}, // Large and bold, and never on a tint.
  bad: {light: 'roseDark', dark: 'rose'},
  warning: {light: 'textPrimary', dark: 'amberLight'}, // Amber on its own tint is too weak by day: the icon has it.
  caution: {light: 'amber', dark: 'amberLight'}, // The same on a plain card, where amber is strong enough.
  onSolid: {light: 'primaryCtaText', dark: 'primaryCtaText'},
} as const;

/** The shadow of a card. In the dark theme its colour and border alone set it apart. */
export const getCardElevation = (isLight: boolean) => ({
  shadowColor: isLight ? '#161513' : '#000000',
  shadowOffset: {width: 0, height: isLight ? 4 : 0},
  shadowOpacity: isLight ? 0.05 : 0,
  shadowRadius: isLight ? 12 : 0,
  elevation: isLight ? 2 : 0,
});

export const RADIUS = {sm: 10, md: 12, lg: 18, xl: 22, pill: 999};
export const SPACE = {xs: 4, sm: 8, md: 12, lg: 16, xl: 20};

/**
 * Go by the values, not by the names: `violet` is the same colour as `gold`, and `sky` the same as
 * `textSecondary`. The toast banner puts some keys together from a hue and `Soft` or `Border`, so
 * a search for `amberSoft` does not show every use.
 */
export const LIGHT_COLORS = {
  bg: '#F6F4EF',
  bgAlt: '#EFECE4',
  surface: '#FFFFFF',
  surfaceElevated: '#EDEAE2',
  surfaceMuted: '#E5E1D8',
  surfacePressed: '#DAD5CA',
  border: 'rgba(22, 21, 19, 0.08)',
  borderStrong: 'rgba(22, 21, 19, 0.16)',
  borderAccent: 'rgba(140, 104, 35, 0.34)',
  hairline: 'rgba(22, 21, 19, 0.08)',
  textPrimary: '#161513',
  textSecondary: '#524F49',
  textMuted: '#5E5A52',
  gold: '#8C6823',
  goldDark: '#6E5018',
  goldSoft: 'rgba(140, 104, 35, 0.10)',
  goldBorder: 'rgba(140, 104, 35, 0.28)',
  primaryCta: '#8C6823',
  primaryCtaPressed: '#6E5018',
  primaryCtaText: '#FFFFFF',
  emerald: '#147A52',
  emeraldDark: '#0F5E3F',
  emeraldSoft: 'rgba(20, 122, 82, 0.10)',
  emeraldBorder: 'rgba(20, 122, 82, 0.26)',
  sky: '#524F49',
  skyDark: '#383530',
  skySoft: 'rgba(22, 21, 19, 0.06)',
  skyBorder: 'rgba(22, 21, 19, 0.14)',
  amber: '#B45309',
  amberLight: '#D97706',
  amberSoft: 'rgba(180, 83, 9, 0.12)',
  amberBorder: 'rgba(180, 83, 9, 0.34)',
  rose: '#B8293D',
  roseDark: '#961E30',
  roseSoft: 'rgba(184, 41, 61, 0.10)',
  roseBorder: 'rgba(184, 41, 61, 0.26)',
  violet: '#8C6823',
  violetSoft: 'rgba(140, 104, 35, 0.10)',
  violetBorder: 'rgba(140, 104, 35, 0.26)',
  blackCardBg: '#FFFDF9',
  blackCardBorder: 'rgba(140, 104, 35, 0.24)',
  blackCardText: '#1C1A17',
  blackCardSubtext: '#5E5A52',
  blackCardGold: '#8C6823',
  blackCardEmerald: '#147A52',
  blackCardRose: '#B8293D',
  overlayBackdrop: 'rgba(22, 21, 19, 0.56)',
  ownBubble: '#ECE3D0',
  signRed: '#C62F42',
  white: '#FFFFFF',
};

/**
 * `primaryCtaText` turns from white to near black here, because the gold beneath it is much
 * lighter than by day. `signRed` and `white` are the same in both sets.
 */
export const DARK_COLORS: ThemeColors = {
  bg: '#0A0A0C',
  bgAlt: '#101013',
  surface: '#141417',
  surfaceElevated: '#1E1E22',
  surfaceMuted: '#25252A',
  surfacePressed: '#2C2C32',
  border: 'rgba(245, 242, 235, 0.08)',
  borderStrong: 'rgba(245, 242, 235, 0.16)',
  borderAccent: 'rgba(212, 175, 106, 0.38)',
  hairline: 'rgba(245, 242, 235, 0.08)',
  textPrimary: '#F5F2EB',
  textSecondary: '#A19E97',
  textMuted: '#8A867E',
  gold: '#D4AF6A',
  goldDark: '#B8934E',
  goldSoft: 'rgba(212, 175, 106, 0.13)',
  goldBorder: 'rgba(212, 175, 106, 0.34)',
  primaryCta: '#D4AF6A',
  primaryCtaPressed: '#B8934E',
  primaryCtaText: '#12100B',
  emerald: '#2FB37F',
  emeraldDark: '#239468',
  emeraldSoft: 'rgba(47, 179, 127, 0.12)',
  emeraldBorder: 'rgba(47, 179, 127, 0.30)',
  sky: '#C7C2B8',
  skyDark: '#9A948A',
  skySoft: 'rgba(245, 242, 235, 0.08)',
  skyBorder: 'rgba(245, 242, 235, 0.16)',
  amber: '#D97706',
  amberLight: '#F59E0B',
  amberSoft: 'rgba(217, 119, 6, 0.16)',
  amberBorder: 'rgba(217, 119, 6, 0.40)',
  rose: '#E5616F',
  roseDark: '#C44553',
  roseSoft: 'rgba(229, 97, 111, 0.12)',
  roseBorder: 'rgba(229, 97, 111, 0.30)',
  violet: '#D4AF6A',
  violetSoft: 'rgba(212, 175, 106, 0.12)',
  violetBorder: 'rgba(212, 175, 106, 0.30)',
  blackCardBg: '#141417',
  blackCardBorder: 'rgba(212, 175, 106, 0.42)',
  blackCardText: '#F5F2EB',
  blackCardSubtext: '#A19E97',
  blackCardGold: '#D4AF6A',
  blackCardEmerald: '#2FB37F',
  blackCardRose: '#E5616F',
  overlayBackdrop: 'rgba(5, 5, 7, 0.78)',
  ownBubble: '#1F1B14',
  signRed: '#C62F42',
  white: '#FFFFFF',
};

// What is drawn outside any provider is dark.
const Theme = createContext(createTheme('auto', 'dark'));
