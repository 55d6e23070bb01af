/*
 * Plays the pull to refresh of a phone: dragging down opens a strip with a spinner above the list,
 * and letting go far enough down calls `onRefresh`. The listeners sit on the parent element, so
 * this must be a direct child of the element that scrolls.
 */
import {useEffect, useEffectEvent, useRef, useState} from 'react';
import type {RefreshControlProps} from 'react-native';
import {ActivityIndicator} from 'react-native-web';

const FAR_ENOUGH_PX = 56;

/** A list that stands at its top is pulled down, by a finger or the mouse. */
export function RefreshControl({refreshing, onRefresh, colors: [color] = []}: RefreshControlProps) {
  const place = useRef<HTMLDivElement>(null);
  const [pulledPx, setPulledPx] = useState(0);
  // The listeners are attached only once; as an effect event this still sees the latest `pulledPx`
  // and `onRefresh`.
  const letGo = useEffectEvent(() => {
    if (pulledPx >= FAR_ENOUGH_PX) onRefresh?.();
    setPulledPx(0);
  });
  useEffect(() => {
    const list = place.current?.parentElement;
    const listening = new AbortController();
    let fromY: number | undefined;
    const on = (names: string[], act: (y: number) => void) => {
      for (const name of names) {
        const hear = (event: Event) => act(event instanceof MouseEvent ? event.clientY : yOfFinger(event));
        list?.addEventListener(name, hear, {passive: true, signal: listening.signal});
      }
    };
    on(['touchstart', 'mousedown'], y => {
      // Undefined means that no pull is under way, so a drag that begins further down the list
      // stays an ordinary scroll.
      fromY = list?.scrollTop === 0 ? y : undefined;
    });
    on(['touchmove', 'mousemove'], y => {
      // The strip follows at half the way, within 0 and 80: a drag of 112 px gives 56, just enough
      // to refresh, and one of 200 px gives 80.
      if (fromY !== undefined) setPulledPx(Math.max(0, Math.min((y - fromY) / 2, 80)));
    });
    on(['touchend', 'touchcancel', 'mouseup', 'mouseleave'], () => {
      fromY = undefined;
      letGo();
    });
    return () => listening.abort();
  }, []);
  const height = refreshing ? FAR_ENOUGH_PX : pulledPx;
  return (
    <div ref={place} style={{display: 'flex', justifyContent: 'center', alignItems: 'center', height, flexShrink: 0}}>
      {height > 0 && <ActivityIndicator aria-hidden color={color} animating={refreshing} hidesWhenStopped={false} />}
    </div>
  );
}

/**
 * After the last finger is lifted `touches` is empty, hence the 0; the handler for the end ignores
 * it.
 */
const yOfFinger = (event: Event) => (event instanceof TouchEvent ? event.touches[0]?.clientY : undefined) ?? 0;
