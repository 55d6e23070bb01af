/*
 * Draws a trip's price on one line in the fare tone, as a price or, if asked, as a figure.
 */
import type {TripSegment} from '../../core/text/trip-segment';
import {Txt} from '../../ui/txt';
import {describePrice} from './ride-facts';

/** Nothing for a trip without a price. */
export function Fare({trip, kind = 'price'}: {trip: TripSegment; kind?: 'price' | 'figure'}) {
  const price = describePrice(trip);
  return (
    price && (
      <Txt kind={kind} tone="fare" lines={1}>
        {price}
      </Txt>
    )
  );
}
