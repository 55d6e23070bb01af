import {Vibration} from 'react-native';

export const hapticLight = () => vibrate(10);
export const hapticMedium = () => vibrate(22);
export const hapticSuccess = () => vibrate([0, 14, 45, 22]);
export const hapticWarning = () => vibrate([0, 28, 55, 28]);

/** For a control that does not vibrate by itself. */
export const withHaptic = (act?: () => void) => () => {
  hapticLight();
  act?.();
};

/** Milliseconds, or a pattern of waiting and vibrating in turns. */
function vibrate(pattern: number | number[]) {
  try {
    Vibration.vibrate(pattern);
  } catch {
    // A phone that cannot vibrate works without.
  }
}
