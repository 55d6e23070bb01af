/*
 * Draws a small pressable label that serves as a radio button, a checkbox or a plain action. The
 * kind decides the role that is read aloud and whether there is a tick mark; being chosen decides
 * the colours. A second line turns the pill into a box with tighter gaps and smaller corners.
 */
import {isValidElement} from 'react';
import {type StyleProp, View, type ViewStyle} from 'react-native';
import type {LeadIcon} from './lead';
import {Pressable, type PressableProps} from './pressable';
import {ink, RADIUS, themed, useTheme} from './theme';
import {TickMark} from './tick-mark';
import {Txt} from './txt';

interface ChipProps extends Omit<PressableProps, 'children' | 'style'> {
  /**
   * Either a finished element, drawn as it is, or a component that is given its size and the
   * colour of the label.
   */
  icon?: LeadIcon;
  label: string;
  /** Below the label; the chip is then a box. */
  line?: string;
  chosen?: boolean;
  /** One of several, any of several, or an action. */
  kind?: 'one' | 'many' | 'action';
  style?: StyleProp<ViewStyle>;
}

/** A choice in a word or two. The mark keeps its room, so that no neighbour moves under the thumb. */
export function Chip({icon: Icon, label, line, chosen = false, kind = 'one', style, ...rest}: ChipProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  // An action has no checked state, so it gets neither the mark nor aria-checked. It can still
  // wear the chosen colours.
  const choice = kind !== 'action';
  const tone = chosen ? 'accent' : 'plain';
  return (
    <Pressable
      {...rest}
      role={ROLES[kind]}
      {...(choice && {'aria-checked': chosen})}
      style={({pressed}) => [
        styles.chip,
        line !== undefined && styles.box,
        chosen && styles.chosen,
        style,
        pressed && styles.pressed,
      ]}
    >
      {choice && <TickMark ticked={chosen} size={20} />}
      {isValidElement(Icon) ? Icon : Icon && <Icon size={18} color={ink(tone, colors)} />}
      <View style={styles.words}>
        <Txt kind="tag" tone={tone} lines={line === undefined ? 2 : 1}>
          {label}
        </Txt>
        {line !== undefined && (
          <Txt kind="note" tone="soft" lines={2}>
            {line}
          </Txt>
        )}
      </View>
    </Pressable>
  );
}

/**
 * Keyed by kind, so a new kind needs its role here.
 */
const ROLES = {one: 'radio', many: 'checkbox', action: 'button'} as const;

/**
 * Later styles override earlier ones: the box replaces the pill's radius, and the pressed ground
 * covers even the chosen one.
 */
const useStyles = themed(colors => ({
  chip: {
    maxWidth: '100%',
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.surface,
  },
  chosen: {borderColor: colors.gold, backgroundColor: colors.goldSoft},
  pressed: {backgroundColor: colors.surfacePressed},
  box: {minHeight: 56, gap: 6, paddingVertical: 6, paddingLeft: 12, paddingRight: 8, borderRadius: RADIUS.md},
  words: {flexShrink: 1},
}));
