import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useStore} from 'zustand';
import {createStore} from 'zustand/vanilla';

const shield = createStore(() => ({raised: 0}));

/** Other things have come under the thumb: for a moment a tap is the second one of a double tap, and not meant for them. */
export const raiseTapShield = () => shield.setState(({raised}) => ({raised: raised + 1}));

/** Raises it whenever this value changes, which moves or replaces what can be pressed. */
export function useTapShield(value: unknown) {
  const before = useRef(value);
  useEffect(() => {
    if (before.current !== value) raiseTapShield();
    before.current = value;
  }, [value]);
}

/** Takes those taps. Stands over the frame, and over each modal. */
export function TapShield() {
  const raised = useStore(shield, state => state.raised);
  const [lowered, setLowered] = useState(raised);
  useEffect(() => {
    const timer = setTimeout(() => setLowered(raised), 500);
    return () => clearTimeout(timer);
  }, [raised]);
  return raised !== lowered && <View onStartShouldSetResponder={takeTap} style={StyleSheet.absoluteFill} />;
}

const takeTap = () => true;
