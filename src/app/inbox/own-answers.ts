import {MINUTE_MS} from '../../core/pickup-time';
import {readOffers} from '../../core/text/read-offers';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {findNamedOffer} from '../../pipeline/named-ride';
import {type RideCard, withMatch} from '../../pipeline/ride-card';
import {isPoster, isPostOf} from '../../pipeline/ride-posts';
import {givesRide, givesRideBack, mayAskForRide, picksRide, takesRide} from '../../pipeline/ride-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import {isSameTrip, matchesOf} from '../rides';
import type {InboxDeps} from '.';
import {
  type AnsweredPost,
  describePost,
  findMeantPost,
  listBefore,
  listNamedRides,
  offersOf,
  readQuote,
  saidIn,
  withoutNames,
} from './answered-post';
import {findMeantRide, saysYesAlone} from './poster-talk';
import type {NamedMessage} from './records';

/** What the driver himself says to an offer, in the messenger or in the app's chat: he takes it, or gives it back. */
export function createOwnAnswers({zalo, chat, rides}: InboxDeps, keepForLater: (answer: NamedMessage) => void) {
  const isUndecided = ({id}: RideCard) => rides.statusOf(id) === 'PENDING';

  /** He has answered in the messenger itself, or the app has and was not told that it arrived. */
  function followOwnAnswer(message: NamedMessage) {
    const quote = readQuote(message);
    const said = {...message, ...saidIn(message), quoteMsgId: message.quote?.globalMsgId};
    const given = findGivenBack(said, quote);
    if (given) {
      rides.noteGivenBack(given);
      return;
    }
    if (!quote && rides.takeEcho(message)) return;
    const post = quote ?? findPostOf(said);
    if (!post) return;
    const cards = listCards(post);
    if (quote && cards.length === 0) keepForLater(message);
    const isPicked = quote && picksRide(said.text) && listNamedRides(post, said).length > 0;
    const isOfApp = quote && cards.some(({match}) => message.text.endsWith(match.replyText));
    if (takesRide(said.text) || isPicked || isOfApp) take(post, cards, said);
  }

  /** "Ok em" of the poster to "em gần đó ạ" gives the driver the ride. True: it was that. */
  function hearAgreed(answer: NamedMessage): boolean {
    const {quote, mentions, isMentioningSelf, senderId} = answer;
    if ((!quote && mentions.length > 0 && !isMentioningSelf) || !givesRide(withoutNames(answer))) return false;
    const before = listBefore(chat, answer, DEFAULT_REPOST_DEDUP_MS);
    const last = isMentioningSelf ? before.find(({outgoing}) => outgoing) : before[0];
    const said = quote ? chat.findMessage({msgId: quote.globalMsgId}) : last;
    const mayAsk = said?.outgoing && mayAskForRide(said.text);
    const asking = {...answer, text: said?.text ?? '', mentions: []};
    const post = mayAsk ? (findPostOf(said) ?? findMeantPost({chat, rides}, asking, false)) : undefined;
    if (!said || post?.senderId !== senderId || rides.activeAcceptedRides().some(post.names)) return false;
    take(post, listCards(post), said);
    return true;
  }

  /** Without a quote he speaks to an offer right below it, and to that of which its poster has just written to him. */
  function findPostOf(said: Said): AnsweredPost | undefined {
    const [last, ...before] = listBefore(chat, said, DEFAULT_REPOST_DEDUP_MS);
    const quoted = said.quoteMsgId ? chat.findMessage({msgId: said.quoteMsgId}) : undefined;
    const offer = quoted ?? (last && findNamedOffer(said.text, [last], offersOf));
    if (offer && offersOf(offer).length > 0) return describePost(offer);
    const own = last?.outgoing ? undefined : before.find(({outgoing}) => outgoing);
    const post = own && findPostOf(own);
    return post?.senderId === last?.senderId ? post : undefined;
  }

  function listCards(post: AnsweredPost): RideCard[] {
    const cards = rides.listWithDismissed();
    const ofPost = cards.filter(post.names);
    return ofPost.length > 0 ? ofPost : cards.filter(one => isUndecided(one) && isPostOf(post, one)).slice(0, 1);
  }

  function take(post: AnsweredPost, cards: readonly RideCard[], said: Said) {
    const card = findNamed(cards, post, said);
    if (card) rides.takeOwnAnswer(card, said);
    const unshown = said.quoteMsgId && cards.length === 0 && findUnshown(post, said);
    if (unshown) void rides.takeUnshown(unshown, said);
  }

  /** The one ride that he takes just now, though none of his filters has shown it to him. Talk has no fare. */
  function findUnshown({ids}: AnsweredPost, {timestampMs}: Said): LiveChatMessage | undefined {
    if (Date.now() - zalo.phoneTimeOf(timestampMs) > MINUTE_MS) return undefined;
    const post = chat.state.getState().chatMessages.find(one => describePost(one).ids.some(id => ids.includes(id)));
    if (!post || post.outgoing || post.recalled) return undefined;
    const [ride, ...others] = readOffers(post.text, post.timestampMs);
    const isRide = ride && ride.priceVnd !== null && (ride.originId ?? ride.destId) !== null;
    return isRide && others.length === 0 ? post : undefined;
  }

  /** The card of the post. Of a list it has the ride that his answer names, which may be none that he is shown. */
  function findNamed(cards: readonly RideCard[], post: AnsweredPost, said: Said): RideCard | undefined {
    const named = listNamedRides(post, said);
    for (const card of cards.filter(isUndecided)) {
      const match = matchesOf(card).find(({segment}) => named.some(ride => isSameTrip(ride, segment)));
      if (match) return withMatch(card, match);
    }
    return cards.find(card => !isUndecided(card)) ?? (named.length > 0 ? undefined : cards[0]);
  }

  /** His customer waits for him: in doubt the ride stays his. */
  function findGivenBack(said: Said, quote: AnsweredPost | undefined): RideCard | undefined {
    if (!givesRideBack(said.text)) return undefined;
    const own = rides.activeAcceptedRides();
    const answered = quote && own.find(quote.takes);
    const isMeant = (card: RideCard) =>
      quote ? quote.names(card) || isPostOf(quote, card) : isLastSpokenOf(card, said);
    const cards = answered ? [answered] : own.filter(isMeant);
    return findMeantRide(cards, cards, said);
  }

  /** Since he has taken the ride, nobody but its poster has written there, and he no more than his yes. */
  function isLastSpokenOf(card: RideCard, said: Said): boolean {
    const isOfThread =
      said.threadType === 'USER'
        ? isPoster({senderId: said.threadId, senderName: ''}, card)
        : (card.sentAcceptThreadId ?? card.message.groupId) === said.threadId;
    const isLater = (other: LiveChatMessage) =>
      zalo.phoneTimeOf(other.timestampMs) > (card.sentAcceptAtMs ?? 0) && !describePost(other).takes(card);
    return (
      isOfThread &&
      listBefore(chat, said, DEFAULT_REPOST_DEDUP_MS)
        .filter(isLater)
        .every(other => isPoster(other, card) && saysYesAlone(other.text))
    );
  }

  return {followOwnAnswer, hearAgreed};
}

type Said = Pick<LiveChatMessage, 'threadId' | 'threadType' | 'msgId' | 'cliMsgId' | 'text' | 'timestampMs'> & {
  quoteMsgId?: string | undefined;
};
