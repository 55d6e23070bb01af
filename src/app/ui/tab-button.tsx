/*
 * Draws one entry of the tab list as a button, in a bar or in a rail, with a number for what waits
 * or a dot for what runs. The entry's own functions are read through useApp, so a store change
 * redraws the button only if its number or its state differs. A press goes to nav, and the result
 * comes back from the parent as isActive.
 */
import {View} from 'react-native';
import {capCount} from '../../ui/count';
import {hapticLight} from '../../ui/haptics';
import {Pressable} from '../../ui/pressable';
import {RADIUS, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {App} from '../compose';
import type {TabEntry} from './tabs';
import {useApp} from './use-app';

interface TabButtonProps {
  app: App;
  tab: TabEntry;
  isActive: boolean;
  /**
   * In a rail the mark of the open tab runs down the left edge, in a bar along the top. isLow has
   * an effect only in a rail.
   */
  isInRail: boolean;
  /** The window leaves little room in height. */
  isLow: boolean;
}

export function TabButton({
  app,
  tab: {key, label, icon: Icon, count, isOn = never},
  isActive,
  isInRail,
  isLow,
}: TabButtonProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  // useApp keeps the function it was given first. A mounted button must therefore stay with its
  // tab: given another entry, it would show the new label with the old count.
  const waiting = useApp(app, count);
  // The hook stands before the && so that it runs at each drawing; behind it, it would be skipped
  // whenever something waits, and React needs the same hooks every time. With 3 waiting the number
  // hides the dot, with 0 a running feature shows it.
  const hasDot = useApp(app, isOn) && waiting === 0;
  return (
    <Pressable
      role="tab"
      aria-selected={isActive}
      aria-label={label}
      aria-valuetext={waiting > 0 ? capCount(waiting) : undefined}
      onPress={() => {
        // The open tab gives no vibration and is not opened again.
        if (isActive) return;
        hapticLight();
        app.nav.openTab(key);
      }}
      style={({pressed}) => [
        styles.tab,
        isInRail ? styles.inRail : styles.inBar,
        isInRail && isLow && styles.low,
        pressed && styles.pressed,
      ]}
    >
      {isActive && <View style={[styles.mark, isInRail ? styles.markAside : styles.markAbove]} />}
      <View>
        <Icon size={22} color={isActive ? colors.gold : colors.textMuted} />
        {waiting > 0 && (
          <View style={styles.badge}>
            <Txt kind="tag" tone="onSolid" lines={1} style={styles.count}>
              {capCount(waiting)}
            </Txt>
          </View>
        )}
        {hasDot && <View style={styles.dot} />}
      </View>
      <Txt
        kind="tab"
        tone={isActive ? 'accent' : 'quiet'}
        lines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.9}
        style={isActive && styles.open}
      >
        {label}
      </Txt>
    </Pressable>
  );
}

/**
 * Stands in for a missing isOn, so that the hook has something to call for tabs that cannot run.
 */
const never = () => false;

/**
 * The order in the button's style list counts: low comes after inRail and lowers its minHeight
 * from 66 to 54.
 */
const useStyles = themed(colors => ({
  tab: {alignItems: 'center', justifyContent: 'center', gap: 2},
  // By its own label: six equal widths would cut the longest.
  inBar: {flexGrow: 1, flexShrink: 1, minWidth: 44, minHeight: 60, paddingTop: 5},
  inRail: {minHeight: 66},
  low: {minHeight: 54},
  pressed: {backgroundColor: colors.surfacePressed},
  mark: {position: 'absolute', borderRadius: RADIUS.pill, backgroundColor: colors.gold},
  markAbove: {top: 0, width: 28, height: 3},
  markAside: {left: 0, top: 8, width: 3, height: 28},
  open: {fontWeight: '700'},
  badge: {
    position: 'absolute',
    left: 14,
    top: -4,
    minWidth: 20,
    alignItems: 'center',
    paddingHorizontal: 5,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.rose,
  },
  dot: {
    position: 'absolute',
    left: 17,
    top: -2,
    width: 8,
    height: 8,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.emerald,
  },
  count: {fontVariant: ['tabular-nums']},
}));
