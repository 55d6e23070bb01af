import {MINUTE_MS} from '../../core/pickup-time';
import {readOffers, readWords} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {findDescribedRides, mayMeanHour, mayMeanRide} from '../../pipeline/named-ride';
import {type RideCard, withMatch} from '../../pipeline/ride-card';
import {isPoster, isPostOf} from '../../pipeline/ride-posts';
import {isClosed} from '../../pipeline/ride-state';
import {givesRide, givesRideBack, mayAskForRide, picksRide, takesRide} from '../../pipeline/ride-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import {isSameTrip, matchesOf} from '../rides';
import type {InboxDeps} from '.';
import {type AnsweredPost, describePost, findMeantPost, listNamedRides, readQuote, withoutNames} from './answered-post';
import {type NamedMessage, sentAtMs} from './records';

const MAX_SPOKEN = 50;

/** What the driver himself says to an offer, in the messenger or in the app's chat: he takes it, or gives it back. */
export function createOwnAnswers({zalo, chat, rides}: InboxDeps, keepForLater: (answer: NamedMessage) => void) {
  const isUndecided = ({id}: RideCard) => rides.statusOf(id) === 'PENDING';
  /** What he has written to offers without taking them yet: he may ask first, and their posters answer. The newest last. */
  let spoken: readonly {message: NamedMessage; post: AnsweredPost}[] = [];
  /** What was written in the same chat, the newest first. */
  function listBefore(message: NamedMessage) {
    const {threadId, msgId} = message;
    const isBefore = (other: LiveChatMessage) =>
      other.threadId === threadId && other.msgId !== msgId && other.timestampMs <= sentAtMs(message);
    return chat.state.getState().chatMessages.filter(isBefore);
  }

  /** He has answered in the messenger itself, or the app has and was not told that it arrived. */
  function followOwnAnswer(message: NamedMessage, isAgreed = false) {
    const quote = readQuote(message);
    const given = findGivenBack(message, quote);
    if (given) {
      rides.noteGivenBack(given);
      return;
    }
    const post = quote ?? findSpokenOf(message);
    if (!post) return;
    const cards = rides.listWithDismissed().filter(card => quote || (isUndecided(card) && !isClosed(card)));
    const ofPost = cards.filter(post.names);
    const known = ofPost.length > 0 ? ofPost : cards.filter(one => isUndecided(one) && isPostOf(post, one)).slice(0, 1);
    if (quote && known.length === 0) keepForLater(message);
    const card = findNamed(known, post, message);
    const text = withoutNames(message);
    const isPicked = quote && picksRide(text) && listNamedRides(quote, message).length > 0;
    if (!(isAgreed || takesRide(text) || isPicked || (card && quote && message.text.endsWith(card.match.replyText)))) {
      spoken = [...spoken, {message, post}].slice(-MAX_SPOKEN);
      return;
    }
    if (card) rides.takeOwnAnswer(card, message);
    else if (quote) rides.recordTakenMessageId(...quote.ids);
    const unshown = known.length === 0 && findUnshown(message);
    if (unshown) void rides.takeUnshown(unshown, message);
  }

  /** "Ok em" of the poster to "em gần đó ạ" gives the driver the ride. True: it was that. */
  function hearAgreed(answer: NamedMessage): boolean {
    const {mentions, isMentioningSelf, senderId} = answer;
    const quoted = readQuote(answer);
    const isToOther = !quoted && mentions.length > 0 && !isMentioningSelf;
    if (isToOther || spoken.length === 0) return false;
    const last = listBefore(answer).find(({outgoing}) => outgoing || !isMentioningSelf);
    const {ids = []} = quoted ?? (last ? describePost(last) : {});
    const said = spoken.find(({message}) => describePost(message).ids.some(id => ids.includes(id)));
    const words = withoutNames(answer);
    if (said?.post.senderId !== senderId || !givesRide(words) || !mayAskForRide(said.message.text)) return false;
    spoken = spoken.filter(one => one !== said);
    followOwnAnswer(said.message, true);
    return true;
  }

  /**
   * Without a quote he speaks to an offer right below it, and to that of which he has spoken with the last one to write.
   * Else it may be for anybody.
   */
  function findSpokenOf(message: NamedMessage): AnsweredPost | undefined {
    const [last] = listBefore(message);
    if (message.threadType !== 'GROUP' || !last) return undefined;
    const post = findMeantPost({chat, rides}, message, true);
    if (post && describePost(last).ids.some(id => post.ids.includes(id))) return post;
    const isOfThem = (one: (typeof spoken)[number]) =>
      one.message.threadId === message.threadId &&
      one.post.senderId === last.senderId &&
      sentAtMs(message) - sentAtMs(one.message) <= DEFAULT_REPOST_DEDUP_MS;
    return spoken.findLast(isOfThem)?.post;
  }

  /** The one ride that he takes just now, though none of his filters has shown it to him. Talk has no fare. */
  function findUnshown({threadType, quote, timestampMs}: NamedMessage): LiveChatMessage | undefined {
    if (threadType !== 'GROUP' || !quote || Date.now() - zalo.phoneTimeOf(timestampMs) > MINUTE_MS) return undefined;
    const post = chat.findMessage({msgId: quote.globalMsgId, cliMsgId: quote.cliMsgId});
    if (!post || post.outgoing || post.recalled) return undefined;
    const [ride, ...others] = readOffers(post.text, post.timestampMs);
    const isRide = ride && ride.priceVnd !== null && (ride.originId ?? ride.destId) !== null;
    return isRide && others.length === 0 ? post : undefined;
  }

  /** The card of the post. Of a list it has the ride that his answer names, which may be none that he is shown. */
  function findNamed(cards: readonly RideCard[], post: AnsweredPost, message: NamedMessage): RideCard | undefined {
    const named = listNamedRides(post, message);
    for (const card of cards.filter(isUndecided)) {
      const match = matchesOf(card).find(({segment}) => named.some(ride => isSameTrip(ride, segment)));
      if (match) return withMatch(card, match);
    }
    return cards.find(card => !isUndecided(card)) ?? (named.length > 0 ? undefined : cards[0]);
  }

  /** His customer waits for him: in doubt the ride stays his. */
  function findGivenBack(message: NamedMessage, quote: AnsweredPost | undefined): RideCard | undefined {
    const {threadType, threadId} = message;
    const text = withoutNames(message);
    if (!givesRideBack(text, true)) return undefined;
    const {departureMinute: minute} = readWords(text);
    const isMeant = ({match}: RideCard) => minute === null || mayMeanHour(minute, match.segment);
    const atHour = rides.activeAcceptedRides().filter(isMeant);
    const segments = atHour.map(({match}) => match.segment);
    const named = findDescribedRides(text, segments, sentAtMs(message));
    const own = atHour.filter(({match: {segment}}) => named.length === 0 || named.includes(segment));
    const isOnly = (cards: RideCard[]) => (cards.length === 1 ? cards[0] : undefined);
    if (quote) {
      const quoted = own.find(quote.takes) ?? isOnly(own.filter(card => quote.names(card) || isPostOf(quote, card)));
      if (quoted) return quoted;
    }
    if (!givesRideBack(text, false)) return undefined;
    const isOfThread = (card: RideCard) =>
      threadType === 'USER'
        ? isPoster({senderId: threadId, senderName: ''}, card)
        : (card.sentAcceptThreadId ?? card.message.groupId) === threadId;
    const card = isOnly(own.filter(isOfThread));
    return card && isSpokenOf(card, message, quote) ? card : undefined;
  }

  /** Whether the ride is the last that was spoken of, since he took it. */
  function isSpokenOf(card: RideCard, message: NamedMessage, quote: AnsweredPost | undefined): boolean {
    const isLater = (other: LiveChatMessage) =>
      zalo.phoneTimeOf(other.timestampMs) > (card.sentAcceptAtMs ?? 0) && !describePost(other).takes(card);
    const talk = listBefore(message).filter(isLater);
    const answered = quote ?? talk.find(({outgoing}) => !outgoing);
    const isElsewhere = talk.some(({outgoing, text}) => outgoing && (takesRide(text) || readOffers(text).length > 0));
    return !isElsewhere && (!answered || (isPoster(answered, card) && mayBeAbout(answered.text, card)));
  }

  return {followOwnAnswer, hearAgreed};
}

/** "Em chạy thêm cuốc này không" offers another one. */
const mayBeAbout = (text: string, {match: {segment}}: RideCard) =>
  readOffers(text).length === 0 && mayMeanRide(text, segment) && !/\bthem\b/.test(foldWords(text));
