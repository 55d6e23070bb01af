import {remember} from '../../base/remember';
import type {RideCard} from '../../pipeline/ride-card';
import {isPostOf} from '../../pipeline/ride-posts';
import {type BlockedSender, isMadeUpSenderId} from '../../store/blocked-senders';
import type {RideRecord} from '../../store/ride-record';
import type {ZaloRealtimeMessage} from '../../zalo';
import {remembered} from '../base/remembered';
import {hydrateCardFromRecord} from './card';
import type {RideTools} from './ride-tools';

/** Whoever was blocked for an offer out of a notification is known by his name, until the messenger brings that post. */
export function identifyBlockedPosters({life, saved, groups, zalo}: RideTools) {
  const listNamed = remembered((senders: readonly BlockedSender[]) =>
    senders.filter(({blockedZaloId}) => isMadeUpSenderId(blockedZaloId)),
  );
  function compare(message: ZaloRealtimeMessage) {
    const {blockedSenders, rideHistory} = saved.getState();
    for (const sender of listNamed(blockedSenders)) {
      const offers = rideHistory.filter(({senderId}) => senderId === sender.blockedZaloId);
      const isHis = offers.some(ride => isPostOf(message, toCard(ride)));
      if (isHis) groups.identifyBlockedSender(sender, message.senderId);
    }
  }
  life.add(zalo.on('message', compare));
  life.add(zalo.on('history', page => page.forEach(compare)));
}

/** Every message of the messenger is compared with the same few lines. */
const toCard = remember(new WeakMap<RideRecord, RideCard>(), hydrateCardFromRecord);
