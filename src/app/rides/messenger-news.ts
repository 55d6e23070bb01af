import type {RideCard} from '../../pipeline/ride-card';
import {isWeakDisplayName} from '../../store/chat-message';
import {isWeakThreadName} from '../base/names';
import type {ZaloEvents} from '../zalo';
import {rideIdOf} from './card';
import {recomputeCrossGroupBadgesAfterRemoval} from './group-comparison';
import {changeSome} from './ride-list';
import type {RideTools} from './ride-tools';

/** What the messenger tells of offers that are rides already: a recall, a name, the end of the line. */
export function createMessengerNews({life, zalo, chat, list, waiting}: RideTools) {
  /** A ride that was posted again stands by its latest post. */
  function followRecall({msgId, threadId}: ZaloEvents['recalled']) {
    const isRecalled = ({id, zaloQuoteRef, message}: RideCard) =>
      chat.isMessageRecalled(
        zaloQuoteRef ?? (id === rideIdOf(threadId, msgId) ? {msgId, senderId: message.senderId} : {}),
      );
    const ids = new Set(list.cards().flatMap(card => (!card.recalled && isRecalled(card) ? [card.id] : [])));
    if (ids.size === 0) return;
    for (const id of ids) list.tracker.removeOffer(id);
    waiting.abortPendingAutoAcceptForIds(...ids);
    const recall = <Ride extends {id: string; recalled?: boolean}>(ride: Ride) =>
      ids.has(ride.id) ? {...ride, recalled: true} : ride;
    const cards = list.cards().map(recall<RideCard>);
    list.setCards(recomputeCrossGroupBadgesAfterRemoval(cards, ids, list.tracker, {drops: false}));
    list.changeHistory(rides => rides.map(recall));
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

  return {
    start() {
      life.add(zalo.on('recalled', followRecall));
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
