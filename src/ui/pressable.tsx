import {useId} from 'react';
import {type GestureResponderEvent, type PressableProps, Pressable as SystemPressable} from 'react-native';
import {hasStood} from './has-stood';

export type {PressableProps};

/**
 * Whatever takes taps in this app. A tap within half a second of the last one, at the same spot, does nothing when
 * another control lies there by then: it is the second tap of a double tap, and meant what was there before.
 *
 * A control that stays while its ride changes needs the ride's id as its `key`, or that of a view around it: else it is
 * the same control to this rule, and a double tap ends two rides.
 *
 * The phone's responder system and the page's clicks both end in `onPress`, with the place of the finger.
 */
export function Pressable({onPress, ...props}: PressableProps) {
  const {'aria-label': label, 'aria-expanded': isExpanded} = props;
  const control = [useId(), label, isExpanded].join(); // Called something else, it does something else.
  return <SystemPressable {...props} onPress={onPress && (event => isMeantFor(control, event) && onPress(event))} />;
}

let last = {control: '', pageX: 0, pageY: 0, atMs: 0};

function isMeantFor(control: string, {nativeEvent: {pageX, pageY}}: GestureResponderEvent): boolean {
  if (!pageX) return true; // A screen reader or a keyboard presses without a place.
  const isNear = Math.hypot(pageX - last.pageX, pageY - last.pageY) < THUMB;
  if (isNear && control !== last.control && !hasStood(last.atMs)) return false;
  const tap = {control, pageX, pageY, atMs: Date.now()};
  last = tap;
  setTimeout(() => {
    tap.atMs = Date.now(); // What it did has been drawn, which a cheap phone takes its time for.
  });
  return true;
}

/** How far apart the taps of one thumb may be; the middles of two controls are further apart. */
const THUMB = 24;
