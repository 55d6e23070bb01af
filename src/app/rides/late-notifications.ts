import type {RideSource, RideSourceMessage} from '../../core/ride-source';
import {wordsOf} from '../../ride/ride-posts';
import type {LiveChatMessage} from '../../store/chat-message';
import {watch} from '../base/watch';
import type {RideTools} from './ride-tools';

/** While the line is up, it has brought by then what a notification tells of. */
const LINE_MS = 3000;
/** Where the line was heard of so lately there was no dead spot, and a notification is as new as it looks. */
const FRESH_MS = 15_000;
/** If the line can be had again, it is there by then: a login that was sent into a dead spot hangs first. */
const RETURN_MS = 30_000;
/** Back on the net, the phone shows within this time what it has missed. */
const CATCH_UP_MS = 60_000;
/** For so long a dead spot may go unnoticed. Later the same words may offer the next ride. */
const COPIES_MS = 90_000;

type Source = Pick<RideSource, 'onMessage' | 'start' | 'stop' | 'sendReply'>;

/**
 * A notification tells neither how old its post is nor who has taken the ride since: what the phone missed off the net
 * comes in one go. The app's own line knows that, so it goes first. A notification counts where the line doesn't bring its
 * words, or doesn't come back.
 */
export function preferLine(source: Source, {life, zalo, chat}: Pick<RideTools, 'life' | 'zalo' | 'chat'>): Source {
  /** When a line that is lost was heard of last, until another one has brought what was missed. */
  let heardAtMs = Infinity;
  let catchesUpUntilMs = 0;
  const isUp = () => zalo.state.getState().telemetry.wsConnected;
  const isAwaited = () => zalo.status.getState().hasLinkedSession && Date.now() - heardAtMs > FRESH_MS;

  function followLine(isBack: boolean) {
    if (!isBack) heardAtMs = Math.min(heardAtMs, zalo.client()?.getTelemetry().lastFrameAtMs ?? Date.now());
  }

  function takeHistory() {
    if (isAwaited()) catchesUpUntilMs = Date.now() + CATCH_UP_MS;
    heardAtMs = Infinity;
  }

  function hear(message: RideSourceMessage, tell: () => void) {
    const mustWait = isAwaited();
    if (mustWait) zalo.probeZaloConnection();
    const decide = () => {
      if (mustWait && isAwaited()) heardAtMs = Infinity; // The notifications are all that the driver has.
      if (!isKnown(message)) tell();
    };
    if (mustWait || isUp()) life.after(mustWait ? RETURN_MS : LINE_MS, decide);
    else decide();
  }

  /** What the line has not brought after an outage is older than all that it has. */
  function isKnown(message: RideSourceMessage): boolean {
    if (isUp() && Date.now() < catchesUpUntilMs) return true;
    const isCopy = (one: LiveChatMessage) =>
      Date.now() - zalo.phoneTimeOf(one.timestampMs) < COPIES_MS && wordsOf(one) === wordsOf(message);
    return chat.state.getState().chatMessages.some(isCopy);
  }

  return {
    start: () => source.start(),
    stop: () => source.stop(),
    sendReply: command => source.sendReply(command),
    onMessage(handler) {
      const stops = [
        watch(zalo.state, isUp, followLine),
        zalo.on('history', takeHistory),
        source.onMessage(message => hear(message, () => handler(message))),
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
