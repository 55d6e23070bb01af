/*
 * One button whose look and action hang on two separate props: hudVisible chooses label, icon and
 * colours, overlayPermissionGranted chooses what a press does. Without the permission a press
 * leads to the overlay settings and toggles nothing. It keeps no state of its own, so the look
 * changes only when the parent passes a new hudVisible.
 */
import {Button} from '../../ui/button';
import {CheckCircleIcon} from '../../ui/icons';
import {getCardElevation, RADIUS, themed, useTheme} from '../../ui/theme';
import type {DrivingMapProps} from './props';

/** Lets speed and warnings float over the driver's maps. */
export function HudButton({hudVisible, overlayPermissionGranted, handlers}: DrivingMapProps) {
  const {isLight} = useTheme();
  const styles = useStyles();
  return (
    <Button
      icon={hudVisible ? CheckCircleIcon : undefined}
      label={hudVisible ? 'Đang nổi' : 'Bảng nổi'}
      aria-label={hudVisible ? 'Đang bật bảng tốc độ nổi' : 'Bật bảng tốc độ nổi'}
      onPress={overlayPermissionGranted ? handlers.onToggleHud : handlers.onOpenOverlaySettings}
      style={[styles.button, hudVisible ? styles.on : styles.off, getCardElevation(isLight)]}
      {...(hudVisible && {look: 'good'})}
    />
  );
}

const useStyles = themed((colors, isLight) => ({
  button: {minHeight: 44, paddingHorizontal: 16, borderRadius: RADIUS.pill},
  off: {borderColor: isLight ? 'transparent' : colors.borderStrong, backgroundColor: colors.surface},
  // The green is a tint, and the map shall not shine through.
  on: {backgroundColor: isLight ? '#E3EFE9' : '#15251F'},
}));
