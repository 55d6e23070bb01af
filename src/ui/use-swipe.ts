import {useLayoutEffect, useRef, useState} from 'react';

/** What follows the finger, made once: it asks for the newest props whenever the finger moves. */
export function useSwipe<Props, Swipe>(props: Props, createSwipe: (latest: () => Props) => Swipe): Swipe {
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });
  const [swipe] = useState(() => createSwipe(() => latest.current));
  return swipe;
}

/** A finger that goes less far to the side is scrolling. */
export const isSideways = (dx: number, dy: number) => Math.abs(dx) > 2 * Math.abs(dy);
