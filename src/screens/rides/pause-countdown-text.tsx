/*
 * Draws the time left of a pause as running text.
 */
import {StyleSheet, Text} from 'react-native';
import {formatMinutesSeconds} from '../../base/figures';
import {useNow} from '../../ui/use-now';

interface PauseCountdownTextProps {
  pausedUntilMs: number;
  prefix?: string;
}

/** "Tạm nghỉ 04:59", each second anew until the pause is over. */
export function PauseCountdownText({pausedUntilMs, prefix = 'Tạm nghỉ '}: PauseCountdownTextProps) {
  // Rounded up and never below zero: 298,200 ms left count as 299 seconds, and an end already past
  // gives 0.
  const secondsLeft = Math.max(0, Math.ceil((pausedUntilMs - useNow(1000, pausedUntilMs)) / 1000));
  return <Text style={styles.figures}>{prefix + formatMinutesSeconds(secondsLeft).padStart(5, '0')}</Text>;
}

/**
 * Digits of equal width keep the text from shifting as it counts.
 */
const styles = StyleSheet.create({figures: {fontVariant: ['tabular-nums']}});
