/*
 * Draws a small rounded label, where one tone picks both the tinted ground and the ink of icon and
 * text.
 */
import type {ComponentType} from 'react';
import {View} from 'react-native';
import type {IconProps} from './icons';
import {ink, themed, useTheme} from './theme';
import {Txt} from './txt';

interface TagProps {
  label: string;
  icon?: ComponentType<IconProps>;
  /**
   * Each tone has to be known in two places: as a style of the same name below, which
   * `styles[tone]` looks up for the ground, and as a tone of the theme, for the ink.
   */
  tone?: 'soft' | 'good' | 'accent';
}

/** A fact in a word or two. It is not pressed: what is pressed is a `Chip`. */
export function Tag({label, icon: Icon, tone = 'soft'}: TagProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  return (
    <View style={[styles.tag, styles[tone]]}>
      {Icon && <Icon size={14} color={ink(tone, colors)} />}
      <Txt kind="tag" tone={tone} lines={1} style={styles.label}>
        {label}
      </Txt>
    </View>
  );
}

const useStyles = themed(colors => ({
  tag: {
    minHeight: 24,
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 8,
    borderRadius: 8,
  },
  soft: {backgroundColor: colors.skySoft},
  good: {backgroundColor: colors.emeraldSoft},
  accent: {backgroundColor: colors.goldSoft},
  label: {flexShrink: 1},
}));
