import {attemptAsync} from '../../base/attempt';
import {isAwaited} from '../../ride/one-car';
import {isMessengerId} from '../../store/chat-message';
import type {ZaloRealtimeMessage} from '../../zalo';
import {type IsFirst, idOf} from '../base/handled';
import {isWeakThreadName} from '../base/names';
import {toQuoteRef} from '../rides';
import {type Dropped, MISSED_MS} from '../zalo';
import type {InboxDeps} from '.';
import {createNaming, findPostTime, type NamedMessage, sayClaim, toChatMessage, toRideMessage} from './records';
import type {Talk} from './talk';

/** Talk counts for so long: the driver may have taken a ride in the messenger, or lost one, while this app was closed. */
const TALK_MS = 30 * 60_000;

/** What was written while the line was down: it is shown, and no offer is said or answered. */
export function createReplay(deps: InboxDeps, isFirst: IsFirst, talk: Talk) {
  const {life, zalo, chat, rides, broadcast} = deps;
  const nameMessage = createNaming(deps);
  const postedAtMs = (message: NamedMessage) => findPostTime(message, zalo);
  const {processGroupLifecycleMessage, hearPrivately, followOwnWords, catchUp} = talk;
  /** Counts the logins: what was written to one is nothing to the next. */
  let login = 0;

  /** A page begins with its oldest message. */
  function takeHistory(page: readonly ZaloRealtimeMessage[]) {
    const now = Date.now();
    const knownIds = new Set(chat.state.getState().chatMessages.flatMap(({msgId, cliMsgId}) => [msgId, cliMsgId]));
    const names = findDirectNames(page);
    const messages = page.map(message => nameMessage(message, names.get(message.threadId)));
    const isKnown = (message: NamedMessage) => knownIds.has(idOf(message));
    for (const message of messages) {
      if (!message.isSelf && chat.wasMissed(message) && !isKnown(message)) chat.countUnread(message);
    }
    chat.mergeSyncedChatMessages(
      messages.map(message => toChatMessage(message, message.hasVoiceNote ? 'idle' : undefined)),
    );

    const takenAtMs = findTakenSince(now);
    const isNew = (message: NamedMessage) =>
      now - postedAtMs(message) <= TALK_MS || (mayBeNews(message) && postedAtMs(message) >= takenAtMs);
    const isMissed = (message: NamedMessage) =>
      (message.threadType === 'USER' || sayClaim(message, message.text) !== '') &&
      isNew(message) &&
      idOf(message) !== '' &&
      !isKnown(message);
    void zalo.noteReading(replay(messages.filter(isMissed)));
  }

  /** Whether an old message may be for the driver. What he wrote in groups hours ago is no news. */
  const mayBeNews = (message: NamedMessage) =>
    message.threadType === 'USER' || (!message.isSelf && (message.quote !== undefined || message.isMentioningSelf));

  /** What is said to a ride that the driver still has to drive counts, however late the app reads it. */
  function findTakenSince(nowMs: number): number {
    const ahead = rides.activeAcceptedRides().filter(card => isAwaited(card, nowMs));
    return Math.min(...ahead.map(({sentAcceptAtMs = Infinity}) => sentAcceptAtMs));
  }

  /** A new line does not end the replay: the chat knows the messages by then, and nobody would read them again. */
  async function replay(messages: readonly NamedMessage[]) {
    const own = login;
    const isOver = () => life.over || login !== own;
    for (const one of messages) {
      if (isOver()) return;
      if (!isFirst(one) || chat.isMessageRecalled(one)) continue;
      const receivedAtMs = postedAtMs(one);
      const message = {...one, receivedAtMs};
      const isPrivate = message.threadType === 'USER';
      // Until the groups are read, too, nobody knows which rides the driver has.
      if (isPrivate) zalo.whenCaughtUp(() => isOver() || hearPrivately(message));
      if (message.isSelf) {
        followOwnWords(message);
        continue;
      }
      const claim = sayClaim(message, message.text);
      // A driver who has waited for longer has another ride by now.
      if (claim && Date.now() - receivedAtMs <= TALK_MS) broadcast.takeClaim(message, claim, receivedAtMs);
      if (isPrivate || !message.text.trim() || processGroupLifecycleMessage(message)) continue;
      const offer = toRideMessage(message);
      if (!offer) continue;
      const options = {zaloQuoteRef: toQuoteRef(message), silent: true};
      if (Date.now() - receivedAtMs > MISSED_MS) rides.notePost?.(offer, options);
      else await attemptAsync(() => rides.pipeline.handleMessage(offer, options), null);
    }
    catchUp(messages);
  }

  /** The app has heard all that came before the newest message of the last line. */
  function readWhatWasMissed() {
    const {chatMessages} = chat.state.getState();
    const {timestampMs = Infinity} = chatMessages.find(one => !one.isSelfSent && isMessengerId(one.msgId)) ?? {};
    zalo.readBackTo(Math.max(zalo.phoneTimeOf(timestampMs), findTakenSince(Date.now())));
  }

  return {
    readWhatWasMissed,
    takeHistory,
    followDrop(kind: Dropped) {
      if (kind === 'logged-out') login++;
    },
  };
}

/** The other person tells his name in what he writes; else it may stand with the thread. */
function findDirectNames(page: readonly ZaloRealtimeMessage[]): ReadonlyMap<string, string> {
  const names = new Map<string, string>();
  for (const {threadType, threadId, isSelf, senderName, groupName} of page) {
    if (threadType !== 'USER') continue;
    if (!isSelf && !isWeakThreadName(senderName, threadId)) names.set(threadId, senderName);
    else if (groupName && !isWeakThreadName(groupName, threadId) && !names.has(threadId))
      names.set(threadId, groupName);
  }
  return names;
}
