import type {RideSource, RideSourceMessage} from '../../core/ride-source';
import {wordsOf} from '../../pipeline/ride-posts';
import type {LiveChatMessage} from '../../store/chat-message';
import {watch} from '../base/watch';
import type {RideTools} from './ride-tools';

/** While the line is up, it has brought by then what a notification tells of. */
const LINE_MS = 3000;
/** So far apart the two copies of one post come at most. */
const COPIES_MS = 15_000;
/** If it can be had again, it is there by then. */
const RETURN_MS = 8000;
/** Back on the net, the phone shows within this time what it has missed. */
const CATCH_UP_MS = 60_000;

type Source = Pick<RideSource, 'onMessage' | 'start' | 'stop' | 'sendReply'>;

/**
 * A notification tells neither how old its post is nor who has taken the ride since: what the phone missed off the net
 * comes in one go. The app's own line knows that, so it goes first. A notification counts where the line doesn't bring its
 * words, or doesn't come back.
 */
export function preferLine(source: Source, {life, zalo, chat}: Pick<RideTools, 'life' | 'zalo' | 'chat'>): Source {
  let lostAtMs = Infinity;
  let [catchesUpFromMs, catchesUpUntilMs] = [Infinity, 0];
  const missedSinceMs = () => (Date.now() < catchesUpUntilMs ? catchesUpFromMs : Infinity);
  const isUp = () => zalo.state.getState().telemetry.wsConnected;
  const mayReturn = () => !isUp() && Date.now() - lostAtMs > COPIES_MS;

  function hear(message: RideSourceMessage, tell: () => void) {
    const isAwaited = mayReturn();
    if (isAwaited) zalo.probeZaloConnection();
    const decide = () => {
      if (isAwaited && !isUp()) lostAtMs = Infinity; // The notifications are all that the driver has.
      if (!isKnown(message)) tell();
    };
    if (isAwaited || isUp()) life.after(isAwaited ? RETURN_MS : LINE_MS, decide);
    else decide();
  }

  function followLine(isBack: boolean) {
    if (isBack) [catchesUpFromMs, catchesUpUntilMs] = [Math.min(lostAtMs, missedSinceMs()), Date.now() + CATCH_UP_MS];
    lostAtMs = isBack ? Infinity : Date.now();
  }

  /** The same words may soon offer the next ride. */
  function isKnown(message: RideSourceMessage): boolean {
    const sinceMs = Math.min(missedSinceMs(), Date.now() - COPIES_MS);
    const isCopy = (one: LiveChatMessage) =>
      zalo.phoneTimeOf(one.timestampMs) >= sinceMs && wordsOf(one) === wordsOf(message);
    return chat.state.getState().chatMessages.some(isCopy);
  }

  return {
    start: () => source.start(),
    stop: () => source.stop(),
    sendReply: command => source.sendReply(command),
    onMessage(handler) {
      const stopFollowing = watch(zalo.state, isUp, followLine);
      const stopHearing = source.onMessage(message => hear(message, () => handler(message)));
      return () => {
        stopFollowing();
        stopHearing();
      };
    },
  };
}
