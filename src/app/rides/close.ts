import type {SharedMarks} from '../../pipeline/ride-card';
import {sayRide} from '../../pipeline/ride-ends';
import {isCancelled, isPassedOn} from '../../pipeline/ride-state';
import {DRIVER_NAME} from './own-rides';
import type {RideTools} from './ride-tools';

export type CloseRide = ReturnType<typeof createClose>;

/** Nobody can take the ride any more. */
export function createClose({outside: {toast}, speech, filters, list}: RideTools) {
  /** The driver may be on his way to the customer. */
  function tellLost(id: string, word: (ride: string) => string) {
    const ride = list.findRecord(id);
    if (!ride || isCancelled(ride) || !(ride.status === 'ACCEPTED' || isPassedOn(ride))) return;
    if (list.loseAutoAnswer(id)) filters.giveBackAutoAccept(ride.filterId);
    const text = word(sayRide(ride));
    toast(text, 'warning');
    speech.tell(text);
  }

  return (id: string, marks: SharedMarks, {isGivenAway = false} = {}): void => {
    const {cancelledByName = POSTER, confirmedTakenByName = POSTER} = marks;
    if (marks.cancelled && cancelledByName !== DRIVER_NAME)
      tellLost(id, place => `${cancelledByName} báo huỷ cuốc${place}.`);
    if (isGivenAway) tellLost(id, place => `${confirmedTakenByName} đã giao cho tài xế khác cuốc${place}.`);
    list.markRide(id, marks);
  };
}

const POSTER = 'Người đăng';
