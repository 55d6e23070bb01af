import type {Clock} from '../clock';
import type {Chats} from './chats';
import {messages} from './group-messages.json';

const ALREADY_POSTED = 40;

/**
 * Thirty people write in the groups, at the pace at which it was recorded, and begin again at the end.
 * Gives a function that sends them home.
 */
export function playEvening(chats: Chats, clock: Clock): () => void {
  const history = messages.slice(0, ALREADY_POSTED);
  let sentAtMs = clock.now() - history.reduce((sum, {afterMs}) => sum + afterMs, 0);
  for (const {group, from, text, afterMs} of history) {
    sentAtMs += afterMs;
    chats.post({from, to: group, content: text, sentAtMs});
  }

  let cancel = () => {};
  const playOn = (index: number) => {
    const message = messages[index];
    if (!message) return playOn(0);
    cancel = clock.after(message.afterMs, () => {
      chats.post({from: message.from, to: message.group, content: message.text});
      playOn(index + 1);
    });
  };
  playOn(ALREADY_POSTED);
  return () => cancel();
}
