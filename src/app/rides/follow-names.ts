/*
 * Writes a name that the messenger tells later into the cards and the ride history, for a group or
 * for a sender. Only a name that still counts as weak is replaced, so a proper one stays.
 */
import {isWeakDisplayName} from '../../store/chat-message';
import {isWeakThreadName} from '../base/names';
import type {ZaloEvents} from '../zalo';
import {changeSome} from './ride-list';
import type {RideTools} from './ride-tools';

/** The messenger may tell the name of a group or a poster after their rides. */
export function followNames({life, zalo, list}: RideTools) {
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
        // Where nothing was renamed, the message is the same object, and the card must stay the
        // same one too.
        return message === card.message ? card : {...card, message};
      }),
    );
    list.changeHistory(rides => changeSome(rides, nameOne));
  }
  life.add(zalo.on('named', rename));
}
