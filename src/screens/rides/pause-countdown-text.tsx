import {useEffect, useState} from 'react';
import {StyleSheet, Text} from 'react-native';

interface PauseCountdownTextProps {
  pausedUntilMs: number;
  prefix?: string;
}

/** "Tạm nghỉ 04:59", each second anew until the pause is over. */
export function PauseCountdownText({pausedUntilMs, prefix = 'Tạm nghỉ '}: PauseCountdownTextProps) {
  const [nowMs, setNow] = useState(Date.now);
  const secondsLeft = Math.max(0, Math.ceil((pausedUntilMs - nowMs) / 1000));
  const isOver = secondsLeft === 0;
  useEffect(() => {
    if (isOver) return;
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, [isOver]);
  const clock = [Math.floor(secondsLeft / 60), secondsLeft % 60].map(part => String(part).padStart(2, '0'));
  return <Text style={styles.figures}>{prefix + clock.join(':')}</Text>;
}

const styles = StyleSheet.create({figures: {fontVariant: ['tabular-nums']}});
