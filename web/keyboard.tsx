import {useEffect, useLayoutEffect, useRef, useState} from 'react';
import type {KeyboardAvoidingViewProps, KeyboardEventName, KeyboardMetrics} from 'react-native';
import {DeviceEventEmitter, View, Keyboard as WebKeyboard} from 'react-native-web';
import {scene} from './scene';

export const Keyboard = {
  ...WebKeyboard,
  addListener: (event: KeyboardEventName, act: (event: {endCoordinates: KeyboardMetrics}) => void) =>
    DeviceEventEmitter.addListener(event, act),
};

/** Keeps as much room at its bottom as the keyboard covers of it. */
export function KeyboardAvoidingView({behavior: _, style, ...rest}: KeyboardAvoidingViewProps) {
  const bottom = useRef(0);
  const [paddingBottom, setPadding] = useState(0);
  useEffect(() => {
    const subscriptions = [
      Keyboard.addListener('keyboardDidShow', ({endCoordinates}) =>
        setPadding(Math.max(0, bottom.current - endCoordinates.screenY)),
      ),
      Keyboard.addListener('keyboardDidHide', () => setPadding(0)),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);
  useLayoutEffect(() => {
    // A list of Android's keeps its field in view when it gets lower.
    if (paddingBottom > 0) document.activeElement?.scrollIntoView({block: 'nearest'});
  }, [paddingBottom]);
  return (
    <View
      {...rest}
      onLayout={({nativeEvent: {layout}}) => {
        bottom.current = layout.y + layout.height;
      }}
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
    const endCoordinates: KeyboardMetrics = {screenX: 0, screenY, width: innerWidth, height: covered};
    DeviceEventEmitter.emit(isWanted ? 'keyboardDidShow' : 'keyboardDidHide', {endCoordinates});
  }
  // After the tap that moves the focus, or the tap would miss its button.
  for (const event of ['focusin', 'focusout']) addEventListener(event, () => setTimeout(follow, 200));
}

const height = Number(scene().get('keyboard'));
if (height > 0) playKeyboard(height);
