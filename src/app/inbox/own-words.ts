import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import {readOffers} from '../../core/text/read-offers';
import {findCustomerPhone} from '../../model/rides/told-numbers';
import {type RideCard, withMatch} from '../../ride/ride-card';
import {isPoster} from '../../ride/ride-posts';
import {isClosed, isGone} from '../../ride/ride-state';
import {agrees, bids, callsAll, declines, saysOk, wantsRide} from '../../ride/ride-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import {quotable} from '../base/quotable';
import {isSameTrip, matchesOf, NOT_TAKEN, toQuoteRef} from '../rides';
import type {InboxDeps} from '.';
import {listNamed, listOffers, type Meaning, type MeantOffer, type Post, type Words, withoutNames} from './meant-offer';
import {type NamedMessage, sentAtMs, toRideMessage} from './records';

type Answer = Post & Pick<LiveChatMessage, 'threadType'>;
type Marks = Parameters<InboxDeps['rides']['markRide']>[1];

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
    if (isOfApp || (wantsRide(said.text) && !bids(said.text))) take(post, cards, said);
  }

  /** The poster gives her ride to whom she answers with a yes, and in private by the customer's number. True: to the driver. */
  function hearYes(talk: NamedMessage, {post, asked}: Partial<MeantOffer> = {}): boolean {
    if (!asked?.outgoing || post?.senderId !== talk.senderId) return false;
    const cards = listCards(post, talk);
    const text = withoutNames(talk);
    // Nothing else is a yes to "còn không chị?", below her quoted post, or to words that she quotes: "xong rồi em" is a no.
    const isToWords = asked.quoteMsgId !== undefined || talk.quote?.ownerId === zalo.ownId();
    const isOk = isToWords && saysOk(text) && !declines(asked.text);
    const isPrivate = talk.threadType === 'USER';
    const isYes = (isOk || givesToTaker(asked, talk)) && (isPrivate || !cards.some(isGone));
    const customerPhone = findCustomerPhone(text);
    /** The number may be that of a ride which he has from her already. */
    const isOld = (card: RideCard) => isPoster(talk, card) && (card.customerPhone ?? customerPhone) === customerPhone;
    if (!isYes && (!isPrivate || !customerPhone || rides.activeAcceptedRides().some(isOld))) return false;
    take(post, cards, asked, {text, timestampMs: sentAtMs(talk)}, {...NOT_TAKEN, customerPhone});
    return true;
  }

  /** Of a list the driver takes the ride that he names, or its poster. It may be on none of his cards. */
  function take(post: Post, cards: readonly RideCard[], answer: Answer, yes: Words = answer, marks: Marks = {}) {
    const isUndecided = ({id}: RideCard) => rides.statusOf(id) === 'PENDING';
    const named = listNamed(post, answer, yes);
    const findNamed = (card: RideCard) => {
      const match = matchesOf(card).find(({segment}) => named.some(one => isSameTrip(one, segment)));
      return match && isUndecided(card) ? [withMatch(card, match)] : [];
    };
    const [card = cards.find(one => !isUndecided(one) || named.length === 0)] = cards.flatMap(findNamed);
    const isNew = card && isUndecided(card);
    if (card) rides.takeOwnAnswer(card, answer);
    if (isNew && !isUndecided(card)) rides.markRide(card.id, marks);
    if (cards.length === 0) void takeUnshown(post, answer, marks);
  }

  /** A ride that no filter has shown to the driver gets its card now, as he is busy at its hour. What has no fare is talk. */
  async function takeUnshown({msgId, cliMsgId}: Post, answer: Answer, marks: Marks) {
    const post = chat.findMessage({msgId, cliMsgId});
    if (!post || post.outgoing || post.recalled) return;
    const [ride, ...others] = listOffers(post.text);
    if (!ride?.priceVnd || others.length > 0) return;
    const heard = {hasVoiceNote: false, isMentioningSelf: false, mentions: [], isSelf: false, decodeLatencyMs: 0};
    const message = {...quotable(post), ...heard, receivedAtMs: zalo.phoneTimeOf(post.timestampMs)};
    const offer = toRideMessage(message);
    const zaloQuoteRef = toQuoteRef(message);
    const options = {filters: [ANY_RIDE], isTaken: true, skipDefaultAutoReply: true, silent: true, zaloQuoteRef};
    const card = offer && (await rides.pipeline.handleMessage({...offer, dedupeKey: `${offer.id}|own`}, options));
    // Somebody else may have offered the same ride, which has its card.
    if (!card) return;
    const {targetCardId: id = card.id} = card.reconcileOutcome ?? {};
    rides.takeOwnAnswer({...card, id}, answer);
    rides.markRide(id, marks);
  }

  return {follow, hearYes};
}

/** Whether a poster says yes to somebody who takes her ride, or tells him whom to call. */
export function givesToTaker(asked: Pick<Post, 'text'>, talk: NamedMessage): boolean {
  const words = withoutNames(talk);
  const isToAll = !talk.quote && callsAll(words);
  return wantsRide(asked.text) && !isToAll && (agrees(words) || findCustomerPhone(words) !== undefined);
}

const ANY_RIDE = buildVisualRouteFilter({id: 'own', name: 'Bạn tự nhận'});
