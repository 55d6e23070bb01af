import {wordRide} from '../../pipeline/ride-announcer';
import type {RideCard} from '../../ride/ride-card';
import {findRideInMaps} from '../../ride/ride-ends';
import {posterIdOf} from '../../ride/ride-posts';
import {phoneOf} from '../../ride/ride-state';
import {canWriteTo} from '../../store/blocked-senders';
import type {RideTools} from './ride-tools';

/** What else the driver does with a ride: write to its poster, look at its way, hear it again. */
export function createContact({outside: {toast}, saved, device, speech, traffic, zalo, chat, list}: RideTools) {
  return {
    async handleOpenDmWithPoster(card: RideCard) {
      const answered = card.zaloQuoteRef && chat.findMessage(card.zaloQuoteRef); // Several may offer one ride.
      const id = answered?.senderId ?? posterIdOf(card);
      const name = (answered ?? card.message).senderName.trim() || id || 'Người đăng cuốc';
      const [phone] = card.phoneNumbers;
      if (canWriteTo(id) && zalo.status.getState().zaloDirectConnected) {
        chat.openDirectChat(id, name);
        toast(`Đang mở tin riêng với ${name}.`);
      } else if (phone) {
        await device.handleOpenZaloChat(phone);
      } else {
        toast('Chưa có Zalo hay SĐT của người đăng cuốc này.', 'warning');
      }
    },

    /** Whoever is called about a ride of the driver's settles it with him there: nobody writes it down as well. */
    async handleCallPhone(phone: string) {
      const called = list.cards().filter(card => list.isToDrive(card) && phoneOf(card) === phone);
      for (const {id} of called) list.markRide(id, {isPosterHeard: true});
      await device.handleCallPhone(phone);
    },

    /** From pickup to destination; with one end known, from the car to there. */
    handleOpenFullRouteMaps(card: RideCard) {
      const {pickup, dropoff} = findRideInMaps(card);
      traffic.openMaps(dropoff ?? pickup ?? card.match.filterName, dropoff && pickup);
    },

    replayCardSpeech({message, match, corridorMatch, spokenText}: RideCard) {
      const {originId, destId} = match.segment;
      const isKnown = originId || destId || corridorMatch?.pickupPlace;
      const {ttsSpeechStyle} = saved.getState().uiSettings;
      const text =
        spokenText && !isKnown
          ? spokenText
          : wordRide({message, match, verdict: corridorMatch}, ttsSpeechStyle, match.filterName);
      speech.say(text, {interrupt: true});
    },
  };
}
