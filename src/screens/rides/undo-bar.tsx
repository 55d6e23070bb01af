/*
 * Keeps the last dismissed ride for a few seconds and draws the bar that offers to bring it back.
 * The hook only holds the card and its timer; restoring it is left to the caller, who passes that
 * to the bar and clears the offer with null.
 */
import {useEffect, useState} from 'react';
import {View} from 'react-native';
import type {RideCard} from '../../ride/ride-card';
import {Button} from '../../ui/button';
import {UndoIcon} from '../../ui/icons';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';

/** The ride that was dismissed last, for as long as the driver can take it back. */
export function useUndoOffer() {
  const [pendingUndoDismiss, offerUndo] = useState<RideCard | null>(null);
  useEffect(() => {
    // Without an offer no timer is started, so clearing it ends the cycle.
    if (!pendingUndoDismiss) return;
    const timer = setTimeout(() => offerUndo(null), 4000);
    // A second dismissal replaces the first: the old timer is cleared and the new ride gets its
    // full 4 seconds. Without this the first timer would cut the second offer short.
    return () => clearTimeout(timer);
  }, [pendingUndoDismiss]);
  // The setter keeps its identity across renders, so it can stand in dependency lists without
  // causing new work.
  return [pendingUndoDismiss, offerUndo] as const;
}

export function UndoBar({undoLastDismiss}: {undoLastDismiss: () => void}) {
  const styles = useStyles();
  return (
    <View style={styles.bar}>
      <Txt kind="label" role="status" lines={2} style={styles.text}>
        Đã bỏ qua cuốc
      </Txt>
      <Button
        look="accent"
        icon={UndoIcon}
        label="Hoàn tác"
        aria-label="Hoàn tác bỏ qua cuốc"
        onPress={undoLastDismiss}
      />
    </View>
  );
}

/**
 * A minimum height and not a fixed one, as the text may take two lines.
 */
const useStyles = themed((colors, isLight) => ({
  bar: {
    position: 'absolute',
    left: 14,
    right: 14,
    bottom: 14,
    minHeight: 54,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.md,
    paddingLeft: SPACE.lg,
    paddingRight: 5,
    borderWidth: 1,
    borderColor: colors.goldBorder,
    borderRadius: RADIUS.lg,
    backgroundColor: isLight ? colors.surface : colors.surfaceElevated,
    boxShadow: '0 6px 20px rgba(0, 0, 0, 0.16)',
  },
  text: {flex: 1},
}));
