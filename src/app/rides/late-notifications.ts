import type {RideSource} from '../../core/ride-source';
import {COPIES_MS} from '../../pipeline/direct-copies';
import {watch} from '../base/watch';
import type {RideTools} from './ride-tools';

/** Back on the net, the phone shows within this time what it has missed. */
const CATCH_UP_MS = 60_000;
/** If the line can be had again, it is there by then. */
const RETURN_MS = 8000;

type Source = Pick<RideSource, 'onMessage' | 'start' | 'stop' | 'sendReply'>;

/**
 * What the phone missed off the net comes as notifications in one go, and none of them tells how old its post is. The app's
 * own line does, and who has taken the ride since: after an outage its history goes first. Where the line doesn't come
 * back, the notifications are all that the driver has.
 */
export function preferLine(source: Source, {life, zalo}: Pick<RideTools, 'life' | 'zalo'>): Source {
  /** Null: the line is up, or never was. */
  let lostAtMs: number | null = null;
  let catchesUpUntilMs = 0;
  /** The line doesn't come back. */
  let isGivenUp = false;
  let held: (() => void)[] = [];

  const isLongGone = () => lostAtMs !== null && Date.now() - lostAtMs > COPIES_MS;

  function followLine(isUp: boolean) {
    if (isLongGone()) catchesUpUntilMs = Date.now() + CATCH_UP_MS;
    lostAtMs = isUp ? null : Date.now();
    isGivenUp = false;
    held = [];
  }

  function giveUp() {
    if (!isLongGone()) return;
    isGivenUp = true;
    for (const tell of held.splice(0)) tell();
  }

  function hear(tell: () => void) {
    if (lostAtMs === null && Date.now() < catchesUpUntilMs) return; // New posts come through the line as well.
    if (isGivenUp || !isLongGone()) {
      tell();
    } else if (held.push(tell) === 1) {
      zalo.probeZaloConnection();
      life.after(RETURN_MS, giveUp);
    }
  }

  return {
    start: () => source.start(),
    stop: () => source.stop(),
    sendReply: command => source.sendReply(command),
    onMessage(handler) {
      const stopFollowing = watch(zalo.state, ({telemetry}) => telemetry.wsConnected, followLine);
      const stopHearing = source.onMessage(message => hear(() => handler(message)));
      return () => {
        stopFollowing();
        stopHearing();
      };
    },
  };
}
