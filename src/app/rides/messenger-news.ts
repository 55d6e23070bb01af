import {isSameGroup} from '../../core/same-group';
import {COPIES_MS} from '../../pipeline/direct-copies';
import {groupsOf, type RideCard} from '../../pipeline/ride-card';
import {isPoster} from '../../pipeline/ride-posts';
import {isClosed} from '../../pipeline/ride-state';
import {isWeakDisplayName} from '../../store/chat-message';
import {isWeakThreadName} from '../base/names';
import type {ZaloEvents} from '../zalo';
import {answerIdsOf, postIdsOf, postsOf, rideIdOf} from './card';
import type {CloseRide} from './close';
import {recomputeCrossGroupBadgesAfterRemoval} from './group-comparison';
import {quoteRefFinder} from './quote-ref';
import {quoteInstead} from './reposts';
import {changeSome} from './ride-list';
import type {RideTools} from './ride-tools';

interface NewsTools extends RideTools {
  closeRide: CloseRide;
  giveBack(card: RideCard): void;
}

/** What the messenger tells of offers that are rides already: a recall, a name, the end of the line. */
export function createMessengerNews(tools: NewsTools) {
  const {life, zalo, chat, list, waiting, closeRide, giveBack} = tools;

  /** The driver has taken his "ok" back in the chat or in the messenger itself. */
  function followOwnRecall(recall: ZaloEvents['recalled']) {
    const ids = recall.isSelf ? postIdsOf(recall) : [];
    const isTakenBack = (card: RideCard) =>
      list.statusOf(card.id) === 'ACCEPTED' && answerIdsOf(card).some(id => ids.includes(id));
    for (const card of list.cards().filter(isTakenBack)) giveBack(card);
  }

  /** A ride stands until all its posts are gone, and a notification may have told of a later one than these. */
  function followRecall(recall: ZaloEvents['recalled']) {
    const {msgId, cliMsgId, threadId, timestampMs: recalledAtMs} = recall;
    const goneId = rideIdOf(threadId, msgId);
    const isInGroup = (card: RideCard) => {
      const group = {groupId: threadId, groupName: chat.findExistingThreadName(threadId) ?? ''};
      return groupsOf(card).some(one => isSameGroup(one, group));
    };
    /**
     * The post that a notification has told of never came through the line: its poster has deleted it meanwhile. What he
     * deletes right after he has posted again are the older ones.
     */
    const isNotified = (card: RideCard) =>
      card.postedSinceMs !== undefined &&
      zalo.phoneTimeOf(recalledAtMs) - card.postedSinceMs > COPIES_MS &&
      isPoster({...recall, senderName: ''}, card) &&
      isInGroup(card) &&
      chat.findMessage({msgId}) === undefined;
    /** Only the messenger's own id is safe: anybody may send a message with the other one. */
    const isQuoted = ({id, zaloQuoteRef: ref, lastBumpedAtMs, message: {senderId}}: RideCard) =>
      ref
        ? [msgId, cliMsgId].some(one => one !== '' && [ref.msgId, ref.cliMsgId].includes(one)) &&
          chat.isMessageRecalled(ref)
        : id === goneId && !lastBumpedAtMs && chat.isMessageRecalled({msgId, senderId});
    const isNoted = ({posts = []}: RideCard) => posts.some(({id, isGone}) => id === goneId && !isGone);
    const isDriven = ({id}: RideCard) => list.statusOf(id) === 'COMPLETED'; // It keeps its money.
    // Each new line tells of it once more.
    const isNews = (card: RideCard) => !card.recalled && (isNoted(card) || isQuoted(card) || isNotified(card));
    const recalled = list.cards().filter(card => isNews(card) && !isDriven(card));
    if (recalled.length === 0) return;
    const findLatestPost = quoteRefFinder(chat.state.getState().chatMessages, recalled, list.cards());
    const ids = new Set<string>();
    for (const card of recalled) {
      const posts = card.posts?.map(post => (post.id === goneId ? {...post, isGone: true as const} : post));
      const zaloQuoteRef = isQuoted(card) ? findLatestPost(card) : card.zaloQuoteRef;
      const latestAtMs = zalo.phoneTimeOf((zaloQuoteRef ?? card.zaloQuoteRef)?.timestampMs ?? 0);
      // The one that the notification told of.
      const isKnown = isNotified(card) || latestAtMs > (card.postedSinceMs ?? 0) - COPIES_MS;
      // Another driver has answered the post that is left, before the later ones came.
      const isTaken = list.statusOf(card.id) === 'PENDING' && waiting.isTaken(postIdsOf(zaloQuoteRef));
      const isPosted = !isTaken && (zaloQuoteRef !== undefined || posts?.some(({isGone}) => !isGone));
      if (!isPosted && (isKnown || !card.postedSinceMs)) {
        ids.add(card.id);
        continue;
      }
      if (!zaloQuoteRef) list.changeRide(card.id, {card: ({zaloQuoteRef: _, ...one}) => one});
      else if (zaloQuoteRef !== card.zaloQuoteRef || isNotified(card)) quoteInstead(list, card, zaloQuoteRef);
      list.markRide(card.id, {posts});
      if (isKnown) list.setPostedSince(card, undefined);
    }
    if (ids.size === 0) return;
    waiting.abortPendingAutoAcceptForIds(...ids);
    for (const id of ids) {
      list.offerTracker.removeOffer(id);
      closeRide(id, {recalled: true});
      list.changeRide(id, {card: card => ({...card, recalledAtMs})});
    }
    list.setCards(recomputeCrossGroupBadgesAfterRemoval(list.cards(), ids, list.offerTracker, {drops: false}));
  }

  function rename({kind, id, name}: ZaloEvents['named']) {
    const nameOne = <Named extends {groupId: string; groupName: string; senderId?: string; senderName: string}>(
      one: Named,
    ): Named => {
      if (kind === 'GROUP') {
        return one.groupId === id && isWeakThreadName(one.groupName, id) ? {...one, groupName: name} : one;
      }
      return one.senderId === id && isWeakDisplayName(one.senderName, id) ? {...one, senderName: name} : one;
    };
    list.setCards(
      changeSome(list.cards(), card => {
        const message = nameOne(card.message);
        return message === card.message ? card : {...card, message};
      }),
    );
    list.changeHistory(rides => changeSome(rides, nameOne));
  }

  /**
   * A ride that was posted again stays open when somebody has answered an older post. Once the posts after his answer are
   * deleted it is gone, also after a restart.
   */
  function dropPosts(ids: readonly string[], answeredAtMs: number) {
    for (const card of list.cards()) {
      const posts = postsOf(card);
      const taken = posts.findIndex(({id}) => ids.includes(id));
      if (taken < 0 || isClosed(card) || list.statusOf(card.id) !== 'PENDING') continue;
      const {chatMessages} = chat.state.getState();
      const known = chatMessages.filter(({timestampMs}) => timestampMs <= answeredAtMs);
      const gone = new Set([
        ...posts.slice(taken).map(({id}) => id),
        ...known.map(({threadId, msgId}) => rideIdOf(threadId, msgId)),
      ]);
      list.markRide(card.id, {
        posts: posts.map(post => (gone.has(post.id) ? {...post, isGone: true as const} : post)),
      });
    }
  }

  return {
    dropPosts,
    start() {
      life.add(zalo.on('recalled', followRecall));
      life.add(zalo.on('recalled', followOwnRecall));
      life.add(zalo.on('named', rename));
      life.add(
        zalo.on('dropped', kind => {
          waiting.abortAllPendingAutoAccepts();
          if (kind === 'logged-out') waiting.forgetTaken();
        }),
      );
    },
  };
}
