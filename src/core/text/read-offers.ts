import {parseTripSegment} from './parse-trip-segment';
import {splitTripMessage} from './split-trip-message';
import type {TripSegment} from './trip-segment';

/** All rides of a message, in its order, those included that are gone. */
export const readRides = (text: string): TripSegment[] => splitTripMessage(text).map(offer => parseTripSegment(offer));

/** The rides for which a message seeks a driver: each names a fare, or both ends of the way. */
export const readOffers = (text: string): TripSegment[] =>
  readRides(text).filter(
    ({isNoiseOrTaken, priceVnd, originId, destId}) =>
      !isNoiseOrTaken && (priceVnd !== null || (originId !== null && destId !== null)),
  );
