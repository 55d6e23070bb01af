import {isClosed} from '../../pipeline/ride-state';
import {isWeakDisplayName} from '../../store/chat-message';
import {isWeakThreadName} from '../base/names';
import type {ZaloEvents} from '../zalo';
import {postsOf, rideIdOf} from './card';
import {changeSome} from './ride-list';
import type {RideTools} from './ride-tools';

/** What the messenger tells of rides: a name, an answer to an older post, the end of the line. */
export function createMessengerNews({life, zalo, chat, list, waiting}: RideTools) {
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
