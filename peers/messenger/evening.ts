import {readOffers} from '../../src/core/text/read-offers';
import type {Clock} from '../clock';
import {type Chats, DRIVER, type Message} from './chats';
import {quoteOf} from './contents';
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
  const stopListening = chats.listen(news => {
    if (news.kind === 'message' && news.message.from === DRIVER.id) takeRide(news.message, chats, clock);
  });
  return () => {
    cancel();
    stopListening();
  };
}

/** Somebody in the group wants the ride that the driver passes on. */
function takeRide(offer: Message, chats: Chats, clock: Clock) {
  const members = [...(chats.rooms.get(offer.to)?.members ?? [])].filter(id => id !== DRIVER.id);
  const taker = members[Math.floor(Math.random() * members.length)];
  if (!taker || typeof offer.content !== 'string' || readOffers(offer.content).length === 0) return;
  clock.after(8000 + Math.random() * 16_000, () => {
    if (chats.messages.includes(offer) && !offer.isRecalled)
      chats.post({from: taker, to: offer.to, content: 'ok', quote: quoteOf(offer, chats)});
  });
}
