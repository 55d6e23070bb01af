import {useLayoutEffect, useState, useSyncExternalStore} from 'react';
import type {KeyboardAvoidingViewProps, KeyboardEventName, KeyboardMetrics} from 'react-native';
import {DeviceEventEmitter, View, Keyboard as WebKeyboard} from 'react-native-web';
import {scene} from './scene';

export const Keyboard = {
  ...WebKeyboard,
  addListener: (event: KeyboardEventName, act: (event: {endCoordinates: KeyboardMetrics}) => void) =>
    DeviceEventEmitter.addListener(event, act),
};

/** The upper edge of the played keyboard. */
let keyboardTop = Infinity;

function watchKeyboard(tell: () => void) {
  const names = ['keyboardDidShow', 'keyboardDidHide'] as const;
  const subscriptions = names.map(name => Keyboard.addListener(name, tell));
  return () => {
    for (const subscription of subscriptions) subscription.remove();
  };
}

/** Keeps as much room at its bottom as the keyboard covers of it. It may rise before the view has been measured. */
export function KeyboardAvoidingView({behavior: _, style, ...rest}: KeyboardAvoidingViewProps) {
  const [bottom, setBottom] = useState(0);
  const top = useSyncExternalStore(watchKeyboard, () => keyboardTop);
  const paddingBottom = Math.max(0, bottom - top);
  useLayoutEffect(() => {
    // A list of Android's keeps its field in view when it gets lower.
    if (paddingBottom > 0) document.activeElement?.scrollIntoView({block: 'nearest'});
  }, [paddingBottom]);
  return (
    <View
      {...rest}
      onLayout={({nativeEvent: {layout}}) => setBottom(layout.y + layout.height)}
      style={[style, {paddingBottom}]}
    />
  );
}

/** Lies over the window, which does not shrink for it, while a field has the focus. */
function playKeyboard(height: number) {
  const keyboard = document.createElement('div');
  keyboard.style.cssText = `position: fixed; inset: auto 0 0; height: ${height}px; z-index: 10000; background: gray`;
  keyboard.onmousedown = event => event.preventDefault(); // The field keeps the focus.

  function follow() {
    const isWanted = document.activeElement?.matches('textarea, input:not([type=checkbox])') ?? false;
    if (isWanted === keyboard.isConnected) return;
    if (isWanted) document.body.append(keyboard);
    else keyboard.remove();
    const [covered, screenY] = isWanted ? [height, innerHeight - height] : [0, innerHeight];
    keyboardTop = isWanted ? screenY : Infinity;
    const endCoordinates: KeyboardMetrics = {screenX: 0, screenY, width: innerWidth, height: covered};
    DeviceEventEmitter.emit(isWanted ? 'keyboardDidShow' : 'keyboardDidHide', {endCoordinates});
  }
  // After the tap that moves the focus, or the tap would miss its button.
  for (const event of ['focusin', 'focusout']) addEventListener(event, () => setTimeout(follow, 200));
}

const height = Number(scene().get('keyboard'));
if (height > 0) playKeyboard(height);
