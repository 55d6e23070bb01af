import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import {readOffers, readWords} from '../../core/text/read-offers';
import {type RideCard, withMatch} from '../../ride/ride-card';
import {isClosed} from '../../ride/ride-state';
import {asks, saysYes, takesRide} from '../../ride/ride-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import {quotable} from '../base/quotable';
import {isSameTrip, matchesOf, toQuoteRef} from '../rides';
import type {InboxDeps} from '.';
import {listNamed, listOffers, type Meaning, type MeantOffer, type Post, withoutNames} from './meant-offer';
import {type NamedMessage, toRideMessage} from './records';

type Answer = Post & Pick<LiveChatMessage, 'threadType'>;

/** What the driver writes in the messenger, or in the app's chat: he takes a ride, which the app must not answer again. */
export function createOwnWords(
  {zalo, chat, rides}: InboxDeps,
  {findMeant, listCards}: Meaning,
  keepForLater: (said: NamedMessage) => void,
) {
  function follow(message: NamedMessage) {
    const {text, quote, threadType} = message;
    if (threadType === 'GROUP' && readOffers(text).length > 0) rides.notePassedOn(text);
    if (!quote) rides.takeEcho(message);
    const {post, asked} = (quote && findMeant(message)) ?? {};
    if (!post) return;
    const said = {...message, text: withoutNames(message)};
    const cards = listCards(post, message);
    // By "ok em" the driver leaves the ride to another one, and his "ok chị" may answer the poster's "hết rồi em".
    if (asked && (asked.senderId !== post.senderId || cards.some(isClosed))) return;
    if (cards.length === 0) keepForLater(message);
    const isOfApp = cards.some(({match}) => said.text.trim() === match.replyText);
    if (isOfApp || isYes(said.text)) take(post, cards, said);
  }

  /** The driver's "ok" without a quote may mean anything, until a poster says yes right below it. True: she does. */
  function hearYes(talk: NamedMessage, {post, asked}: MeantOffer): boolean {
    const isToHim = asked?.outgoing && post.senderId === talk.senderId;
    if (!isToHim || !saysYes(talk.text) || !takesRide(asked.text)) return false;
    take(post, listCards(post, talk), asked);
    return true;
  }

  /** Of a list the driver takes the ride that he names, which may be on none of his cards. */
  function take(post: Post, cards: readonly RideCard[], answer: Answer) {
    const isUndecided = ({id}: RideCard) => rides.statusOf(id) === 'PENDING';
    const named = listNamed(post, answer);
    const findNamed = (card: RideCard) => {
      const match = matchesOf(card).find(({segment}) => named.some(one => isSameTrip(one, segment)));
      return match && isUndecided(card) ? [withMatch(card, match)] : [];
    };
    const [card = cards.find(one => !isUndecided(one) || named.length === 0)] = cards.flatMap(findNamed);
    if (card) rides.takeOwnAnswer(card, answer);
    if (cards.length === 0) void takeUnshown(post, answer);
  }

  /** A ride that no filter has shown to the driver gets its card now, as he is busy at its hour. What has no fare is talk. */
  async function takeUnshown({msgId, cliMsgId}: Post, answer: Answer) {
    const post = chat.findMessage({msgId, cliMsgId});
    if (!post || post.outgoing || post.recalled) return;
    const [ride, ...others] = listOffers(post.text);
    if (!ride?.priceVnd || others.length > 0) return;
    const heard = {hasVoiceNote: false, isMentioningSelf: false, mentions: [], isSelf: false, decodeLatencyMs: 0};
    const message = {...quotable(post), ...heard, receivedAtMs: zalo.phoneTimeOf(post.timestampMs)};
    const offer = toRideMessage(message);
    const options = {filters: [ANY_RIDE], skipDefaultAutoReply: true, silent: true, zaloQuoteRef: toQuoteRef(message)};
    const card = offer && (await rides.pipeline.handleMessage({...offer, dedupeKey: `${offer.id}|own`}, options));
    // Somebody else may have offered the same ride, which has its card.
    if (card) rides.takeOwnAnswer({...card, id: card.reconcileOutcome?.targetCardId ?? card.id}, answer);
  }

  return {follow, hearYes};
}

/** "Ok khách 6h chủ nhật" */
function isYes(text: string): boolean {
  const beginning = text.trim().split(/\s+/).slice(0, 2).join(' ');
  return takesRide(beginning) && !asks(text) && readWords(text).priceVnd === null;
}

const ANY_RIDE = buildVisualRouteFilter({id: 'own', name: 'Bạn tự nhận'});
