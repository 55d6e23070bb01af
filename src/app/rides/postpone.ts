/*
 * Moves a ride to the pickup time that a message names; where none can be read, nothing changes.
 * The card and the stored record get the same minute and day, so that they agree. Only if the
 * record is the driver's own is he told, on screen and aloud.
 */
import {minuteOfDay} from '../../base/minute-of-day';
import {withoutUndefined} from '../../base/without-undefined';
import {startOfDay} from '../../core/pickup-time';
import {describeDeparture} from '../../model/rides/departure';
import {readMovedPickup} from '../../ride/moved-pickup';
import type {RideCard} from '../../ride/ride-card';
import {sayRide} from '../../ride/ride-ends';
import {isHis} from '../../ride/ride-state';
import {formatSpokenDepartureVi} from '../../ride/spoken-times';
import type {RideTools} from './ride-tools';

/** A flight is late, or a customer leaves at another time than was offered: the driver's hours and his reminder follow. */
export const createPostpone =
  ({outside: {toast}, speech, list}: RideTools) =>
  (ride: RideCard, text: string): void => {
    const atMs = readMovedPickup(text, ride);
    if (atMs === undefined) return;
    const his = list.findRecord(ride.id);
    const moved = {departureMinute: minuteOfDay(atMs), departureDayMs: startOfDay(atMs)};
    const move = ({match, ...card}: RideCard): RideCard => {
      // The old end of the departure window goes: a ride for 6h to 7h, moved to 9h, would
      // otherwise end before it starts.
      const segment = withoutUndefined({...match.segment, ...moved, departureEndMinute: undefined});
      return {...card, match: {...match, segment}};
    };
    if (his && isHis(his, his.status)) {
      const hadHour = his.departureMinute !== null; // Some posters tell it only now.
      const before = hadHour ? `${describeDeparture(his, his.receivedAtMs)} dời sang ` : '';
      toast(`⏰ Giờ đón ${before}${describeDeparture(moved, atMs)}`);
      speech.tell(`Cuốc${sayRide(his)} ${hadHour ? 'dời sang' : 'đón'} ${formatSpokenDepartureVi(moved)}`, ride.id);
    }
    // Comes after the messages, which name the old hour from the record. Rides that are not his
    // move too, silently.
    list.changeRide(ride.id, {card: move, record: record => ({...record, ...moved})});
  };
