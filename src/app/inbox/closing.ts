import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import type {RideCard} from '../../pipeline/ride-card';
import {isPoster, isPostOf, isSameOffer} from '../../pipeline/ride-posts';
import {isClosed, lastSeenAtMs} from '../../pipeline/ride-state';
import {namesAlone, readFate} from '../../pipeline/ride-talk';
import {isMine} from '../../store/ride-record';
import {postIdsOf} from '../rides';
import type {InboxDeps} from '.';
import {type AnswerKind, CANCEL, CLAIM, CONFIRM} from './answer-kinds';
import {type AnsweredPost, findMeantPost, listNamedRides, readFirstOffer, readOffered, saidIn} from './answered-post';
import {type NamedMessage, sentAtMs} from './records';
import type {Topic} from './topic';

/** The phone and the messenger may date one post so far apart. */
const CLOCKS_APART_MS = 60_000;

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
    const cards = rides.listWithDismissed().filter(card => !isPostedSince(card, answer) && mayClose(card, answer));
    const canChange = (card: RideCard) =>
      kind.mayMean(card) && (kind.closesAny || rides.statusOf(card.id) === 'PENDING');
    const answered = listAnswered(post, cards, answer).filter(card => topic || canChange(card));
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
    if (topic) rides.recordTakenMessageId(...post.ids);
    for (const card of answered) if (!unclear.includes(card)) closeCard(card, kind, answer, isToOther);
  }

  function closeCard(card: RideCard, kind: AnswerKind, answer: NamedMessage, isToOther = false) {
    rides.recordTakenMessageId(card.id, ...postIdsOf(card.zaloQuoteRef)); // Ends an answer that waits, too.
    const {mark} = kind === CLAIM && isPoster(answer, card) ? CONFIRM : kind; // He says "ok" to a driver.
    if (kind !== CANCEL && isHis(card) && !isToOther) return; // "Ok a" below her own post is for him.
    const marks = mark(answer.senderName, card);
    if (kind !== CANCEL && isHis(card)) rides.loseToOther(card, marks);
    else rides.closeRide(card.id, marks);
  }

  /** The history brings answers late. Where both are known, the messenger's clock tells which came first. */
  function isPostedSince(card: RideCard, answer: NamedMessage): boolean {
    const {zaloQuoteRef: {timestampMs} = {}, sentAcceptAtMs = Infinity} = card;
    // What is said to the driver's own ride counts, though it may look for another driver by now.
    if (isHis(card) && answer.receivedAtMs > sentAcceptAtMs) return false;
    return timestampMs ? timestampMs > sentAtMs(answer) : lastSeenAtMs(card) > answer.receivedAtMs;
  }

  /** The customer of a ride that the driver has waits for him, whatever others write of their own rides. */
  const mayClose = (card: RideCard, answer: NamedMessage) =>
    isHis(card) ? isPoster(answer, card) : !(card.recalled && rides.statusOf(card.id) === 'PENDING');

  /** The cards of the ride whose post is answered. Its poster may have offered it again, and in other groups. */
  function listAnswered(post: AnsweredPost, cards: readonly RideCard[], answer: NamedMessage): RideCard[] {
    const quotedAtMs = zalo.phoneTimeOf(post.timestampMs) + CLOCKS_APART_MS;
    const isWatched = groups.isFromWatchedGroup(answer);
    // An older card of its ride may show other terms, by which it is known from the earlier or later posts alone.
    const named = cards.filter(post.names);
    const offered = [...readOffered(post, answer), ...named, ...named.flatMap(readFirstOffer)];
    const isOffered = (card: RideCard) => isPostOf(post, card) || offered.some(ride => isSameOffer(ride, card));
    /** The same words offer the next one ten minutes after he took a ride, or after the last post of a closed one. */
    const isNext = (card: RideCard) => {
      const lastAtMs = isHis(card) ? card.sentAcceptAtMs : isClosed(card) ? lastSeenAtMs(card) : undefined;
      return zalo.phoneTimeOf(post.timestampMs) - (lastAtMs ?? Infinity) > DEFAULT_REPOST_DEDUP_MS;
    };
    const posted = cards.filter(card => isWatched && isOffered(card) && !isNext(card));
    /** Its poster had taken the ride back, and the driver has taken it anew. */
    const isReplaced = ({recalled}: RideCard) =>
      recalled === true && posted.some(card => isHis(card) && !isClosed(card));
    const offers = posted.filter(card => !isReplaced(card));
    const listKnown = (atMs: number) => offers.filter(({message}) => message.receivedAtMs < atMs);
    // The first posts of a ride may have been none for the driver: his hour was taken, or the app was closed.
    const known = [listKnown(quotedAtMs), listKnown(quotedAtMs + DEFAULT_REPOST_DEDUP_MS)];
    const isOpen = (card: RideCard) => isHis(card) || !isClosed(card);
    // A ride that was closed and offered anew stands by its new card.
    const ways = [named, ...known.map(found => found.filter(isOpen)), ...known];
    const meant = ways.find(found => found.length > 0) ?? [];
    // Once a ride has its driver, the same words offer the next one.
    const isStanding = (card: RideCard) => !isClosed(card) && !isHis(card);
    return meant.some(isStanding) ? [...new Set([...meant, ...offers.filter(isStanding)])] : meant;
  }

  return {closeAnswered, closeCard};
}
