import {useNow} from '../../ui/use-now';

/** The seconds until the next round. Alone in its component, so that nothing else is drawn anew with them. */
export const Countdown = ({nextSendAtMs}: {nextSendAtMs: number}) =>
  Math.max(0, Math.ceil((nextSendAtMs - useNow(1000)) / 1000));
