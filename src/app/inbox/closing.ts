import {readRides} from '../../core/text/read-offers';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import type {RideCard} from '../../pipeline/ride-card';
import {isPoster, isPostOf, isSameOffer} from '../../pipeline/ride-posts';
import {isCancelled, isClosed, isConfirmedTaken, isTakenByOther, lastSeenAtMs} from '../../pipeline/ride-state';
import {namesAlone, readFate} from '../../pipeline/ride-talk';
import {isMine} from '../../store/ride-record';
import {postIdsOf} from '../rides';
import type {InboxDeps} from '.';
import {type AnswerKind, CANCEL, CLAIM, CONFIRM} from './answer-kinds';
import {type AnsweredPost, findMeantPost, listNamedRides, readFirstOffer, readOffered, saidIn} from './answered-post';
import {type NamedMessage, sentAtMs} from './records';
import type {Topic} from './topic';

export type Closing = ReturnType<typeof createClosing>;

/** Ends the rides that an answer in their group speaks of. */
export function createClosing(deps: InboxDeps, keepForLater: (answer: NamedMessage) => void) {
  const {groups, zalo, rides} = deps;
  const isHis = (card: RideCard) => isMine(rides.statusOf(card.id));

  function closeAnswered(kind: AnswerKind, answer: NamedMessage, topic: Topic | undefined) {
    const isToAnother = answer.mentions.length > 0 && !answer.isMentioningSelf;
    if (!topic && kind === CANCEL && isToAnother) return; // That one has had his ride for long.
    const post = topic?.post ?? findMeantPost(deps, answer, kind === CLAIM);
    if (!post) return;
    // The customer of a ride that the driver has waits for him, whatever others write of their own rides.
    const mayClose = (card: RideCard) => !isPostedSince(card, answer) && (!isHis(card) || isPoster(answer, card));
    const isSettled = (card: RideCard) =>
      isCancelled(card) || (kind !== CANCEL && isConfirmedTaken(card)) || (kind === CLAIM && isTakenByOther(card));
    const cards = rides.listWithDismissed().filter(mayClose);
    const answered = listAnswered(post, cards, answer).filter(card => topic || !isSettled(card));
    if (topic && !answered.some(post.names)) keepForLater(answer);

    const isToOther = topic?.asked !== undefined && (namesAlone(topic.words) || !readFate(topic.words));
    const named = listNamedRides(post, saidIn(answer), topic?.asked);
    if (named.length > 0) {
      // "9h em đi" below two rides of that hour takes the one that the driver doesn't have.
      const isMeant = (card: RideCard) => kind === CANCEL || named.length === 1 || !isHis(card);
      const gone = answered.filter(card => isMeant(card) && !rides.leaveOtherRides(card, named));
      for (const card of gone) closeCard(card, kind, answer, isToOther);
      return;
    }
    // He has several rides of one list, and the answer names none: he has to ask which.
    const own = answered.filter(isHis);
    const unclear = own.length > 1 ? own : [];
    if (unclear.length > 0) rides.followDirectMessage(answer, answer.receivedAtMs);
    // Its poster may have added rides to it since: these are left.
    const offered = readRides(post.text, post.timestampMs);
    const isLatest = (card: RideCard) => postIdsOf(card.zaloQuoteRef).some(id => post.ids.includes(id));
    const leavesOthers = (card: RideCard) =>
      card.alternateMatches && !isLatest(card) && rides.leaveOtherRides(card, offered);
    const gone = answered.filter(card => !unclear.includes(card) && !leavesOthers(card));
    if (topic && gone.length === answered.length - unclear.length) rides.recordTakenMessageId(...post.ids);
    for (const card of gone) closeCard(card, kind, answer, isToOther);
  }

  function closeCard(card: RideCard, kind: AnswerKind, answer: NamedMessage, isToOther = false) {
    rides.recordTakenMessageId(card.id, ...postIdsOf(card.zaloQuoteRef)); // Ends an answer that waits, too.
    const mark = kind === CLAIM && isPoster(answer, card) ? CONFIRM : kind; // He says "ok" to a driver.
    if (kind !== CANCEL && isHis(card) && !isToOther) return; // "Ok a" below her own post is for him.
    const marks = mark(answer.senderName, card);
    if (kind !== CANCEL && isHis(card)) rides.loseToOther(card, marks);
    else rides.closeRide(card.id, marks);
  }

  /** The history brings answers late. Where both are known, the messenger's clock tells which came first. */
  function isPostedSince(card: RideCard, answer: NamedMessage): boolean {
    const {timestampMs} = card.zaloQuoteRef ?? {};
    return timestampMs ? timestampMs > sentAtMs(answer) : lastSeenAtMs(card) > answer.receivedAtMs;
  }

  /** The cards of the ride whose post is answered. Its poster may have offered it again, and in other groups. */
  function listAnswered(post: AnsweredPost, cards: readonly RideCard[], answer: NamedMessage): RideCard[] {
    const named = cards.filter(post.names);
    // Another card of its ride may show other terms, by which it is known from the first post alone.
    const offered = [...readOffered(post, answer), ...named.flatMap(readFirstOffer)];
    const isOffered = (card: RideCard) =>
      isPoster(post, card) && (isPostOf(post, card) || offered.some(ride => isSameOffer(ride, card)));
    /** Ten minutes after he took a ride the same words offer the next one. */
    const isNext = ({sentAcceptAtMs = Infinity}: RideCard) =>
      zalo.phoneTimeOf(post.timestampMs) - sentAcceptAtMs > DEFAULT_REPOST_DEDUP_MS;
    const isWatched = groups.isFromWatchedGroup(answer);
    const again = cards.filter(card => isWatched && isOffered(card) && !isNext(card));
    const meant = named.length > 0 ? named : again;
    // Once a ride has its driver, the same words offer the next one.
    const isStanding = (card: RideCard) => !isClosed(card) && !isHis(card);
    return meant.some(isStanding) ? [...new Set([...meant, ...again.filter(isStanding)])] : meant;
  }

  return {closeAnswered, closeCard};
}
