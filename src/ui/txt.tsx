import {StyleSheet, Text, type TextProps} from 'react-native';
import {ink, type Tone, themed} from './theme';

interface TxtProps extends Omit<TextProps, 'numberOfLines'> {
  kind?: TextKind;
  /** The driver's own text size, for the few texts that follow it. */
  scale?: number | undefined;
  tone?: Tone;
  /** What does not fit into so many lines ends in an ellipsis. */
  lines?: number | undefined;
}

/** Every text of the app is drawn by this: no other file names a text size. */
export function Txt({kind = 'body', scale, tone = 'plain', lines, style, ...rest}: TxtProps) {
  const colors = useInks();
  return (
    <Text
      maxFontSizeMultiplier={kind === 'tab' ? 1.1 : MAX_FONT_SCALE}
      {...rest}
      numberOfLines={lines}
      style={[textStyle(kind, scale), colors[tone], style]}
    />
  );
}

/** How far the phone's own font size may enlarge a text, on top of the driver's. */
export const MAX_FONT_SCALE = 1.3;

export function textStyle(kind: TextKind, scale?: number) {
  const style = KINDS[kind];
  if (scale === undefined) return style;
  return {...style, fontSize: Math.round(style.fontSize * scale), lineHeight: Math.round(style.lineHeight * scale)};
}

type TextKind = keyof typeof KINDS;

const KINDS = StyleSheet.create({
  title: {fontSize: 20, lineHeight: 27, fontWeight: '700'},
  label: {fontSize: 16, lineHeight: 22, fontWeight: '600'},
  body: {fontSize: 16, lineHeight: 23},
  tag: {fontSize: 14, lineHeight: 20, fontWeight: '600'},
  note: {fontSize: 14, lineHeight: 20},
  route: {fontSize: 17, lineHeight: 23, fontWeight: '700'},
  figure: {fontSize: 16, lineHeight: 22, fontWeight: '700', fontVariant: ['tabular-nums']},
  price: {fontSize: 21, lineHeight: 28, fontWeight: '700', fontVariant: ['tabular-nums']},
  cardPrice: {fontSize: 22, lineHeight: 26, fontWeight: '700', fontVariant: ['tabular-nums']},
  cardText: {fontSize: 17, lineHeight: 24.5},
  tab: {fontSize: 13, lineHeight: 17, fontWeight: '500'},
  emoji: {fontSize: 24, lineHeight: 30},
  next: {fontSize: 28, lineHeight: 34, fontWeight: '700', letterSpacing: -0.3, fontVariant: ['tabular-nums']},
  sum: {fontSize: 40, lineHeight: 46, fontWeight: '700', letterSpacing: -0.8, fontVariant: ['tabular-nums']},
  speed: {fontSize: 56, lineHeight: 66, fontWeight: '700', letterSpacing: -1.5, fontVariant: ['tabular-nums']},
});

const useInks = themed(colors => {
  const color = (tone: Tone) => ({color: ink(tone, colors)});
  return {
    plain: color('plain'),
    soft: color('soft'),
    quiet: color('quiet'),
    accent: color('accent'),
    good: color('good'),
    fare: color('fare'),
    bad: color('bad'),
    warning: color('warning'),
    caution: color('caution'),
    onSolid: color('onSolid'),
  };
});
