import {useLayoutEffect, useRef, useState} from 'react';
import {type Animated, PanResponder} from 'react-native';

interface Swipe {
  /** How far what is swiped has moved. */
  offset: Animated.Value;
  /** Whether a finger that has gone so far to the side swipes. */
  starts(dx: number): boolean;
  moves(dx: number): void;
  /** 0: it does nothing. */
  ends(dx: number): void;
}

/** What follows a finger to the side, made once: it asks for the newest props whenever the finger moves. */
export function useSwipe<Props>(props: Props, createSwipe: (latest: () => Props) => Swipe) {
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });
  const [swipe] = useState(() => follow(createSwipe(() => latest.current)));
  return swipe;
}

function follow({offset, starts, moves, ends}: Swipe) {
  /** The way to where the swipe was recognised. The system counts from there, and on a slow phone that may be half of it. */
  let before = {dx: 0, dy: 0};
  const {panHandlers} = PanResponder.create({
    onMoveShouldSetPanResponder(_, {dx, dy}) {
      before = {dx, dy};
      return isSideways(dx, dy) && starts(dx);
    },
    onPanResponderMove: (_, {dx}) => moves(dx),
    onPanResponderRelease(_, {dx, dy}) {
      const [wholeDx, wholeDy] = [before.dx + dx, before.dy + dy];
      ends(isSideways(wholeDx, wholeDy) ? wholeDx : 0);
    },
    onPanResponderTerminate: () => ends(0),
  });
  return {offset, panHandlers};
}

/** A finger that goes less far to the side is scrolling. */
const isSideways = (dx: number, dy: number) => Math.abs(dx) > 2 * Math.abs(dy);
