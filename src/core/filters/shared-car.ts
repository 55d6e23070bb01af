import {estimateRoadDistanceKm} from '../places/location-dictionary';
import {staysInCity} from '../text/places/ways-in-city';
import type {TripSegment} from '../text/trip-segment';

/** What is known of a ride that the driver has, also after a restart. */
export type TakenRide = Pick<TripSegment, 'isParcelOrDelivery'> & SoldSeats;
type SoldSeats = Pick<TripSegment, 'isSharedSeat' | 'isCharter' | 'seatCount' | 'passengerCount' | 'normalizedText'> &
  Pick<TripSegment, 'originId' | 'destId' | 'isRoundTrip' | 'pricePerKmVnd'>;

/** Whether the offered customer or parcel can come along with the one that the driver has. */
export const fitsBeside = (taken: TakenRide, offer: TripSegment): boolean =>
  (taken.isParcelOrDelivery || sellsSeats(taken)) && leavesRoom(offer) && !leadsElsewhere(taken, offer);

/** Whether others may ride along: several seats for one price are no whole car, nor is "khách 250k" for 130 km. */
export const sellsSeats = (ride: SoldSeats): boolean =>
  ride.isSharedSeat ||
  (!ride.isCharter && ride.seatCount === null && (/\b[2-4] ghe\b/.test(ride.normalizedText) || paysForSeat(ride)));

/**
 * Whose car waits and drives him back pays less for a kilometre. Where a post counts its customers, each mostly pays for his
 * seat, and two or three together as much as others for a cheap car. Within a city nobody sells single seats.
 */
const paysForSeat = ({originId, destId, isRoundTrip, pricePerKmVnd, passengerCount}: SoldSeats): boolean =>
  !isRoundTrip &&
  pricePerKmVnd !== null &&
  pricePerKmVnd < (passengerCount ? 6100 : 5000) &&
  !staysInCity(originId, destId);

/** Who only counts his passengers has not hired the car either. */
const leavesRoom = (offer: TripSegment): boolean =>
  offer.isParcelOrDelivery ||
  sellsSeats(offer) ||
  (offer.passengerCount !== undefined && !offer.isCharter && offer.seatCount === null);

/** Back to where the taken ride begins, or away from where it ends. Unknown places lead nowhere else. */
const leadsElsewhere = (taken: TakenRide, {originId, destId}: TripSegment): boolean =>
  isFarther(originId, destId, taken.originId) || isFarther(destId, originId, taken.destId);

function isFarther(id: string | null, otherId: string | null, fromId: string | null): boolean {
  if (!id || !otherId || !fromId) return false;
  const kmTo = (placeId: string) => estimateRoadDistanceKm(fromId, placeId) ?? 0;
  return kmTo(id) > kmTo(otherId);
}
