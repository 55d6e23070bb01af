import {formatMinuteHHMM} from '../../base/figures';
import {withoutUndefined} from '../../base/without-undefined';
import {readLaterPickup} from '../../pipeline/later-pickup';
import type {RideCard} from '../../pipeline/ride-card';
import {isMine} from '../../store/ride-record';
import type {RideTools} from './ride-tools';

/** A flight is late, and its customer leaves later than he was offered: the driver's hours and his reminder go with him. */
export const createPostpone =
  ({outside: {toast}, list}: RideTools) =>
  (ride: RideCard, text: string): void => {
    const later = readLaterPickup(text, ride);
    if (!later) return;
    const putOff = ({match, ...card}: RideCard): RideCard => {
      const segment = withoutUndefined({...match.segment, ...later, departureEndMinute: undefined});
      return {...card, match: {...match, segment}};
    };
    list.changeRide(ride.id, {card: putOff, record: record => ({...record, ...later})});
    if (isMine(list.statusOf(ride.id))) toast(`⏰ Giờ đón dời sang ${formatMinuteHHMM(later.departureMinute)}`);
  };
