import {parseTripSegment} from './parse-trip-segment';

/** Somebody looks for a driver: the text names a fare, or both ends of the way. */
export function isOffer(text: string): boolean {
  const {isNoiseOrTaken, priceVnd, originId, destId} = parseTripSegment(text);
  return !isNoiseOrTaken && (priceVnd !== null || (originId !== null && destId !== null));
}
