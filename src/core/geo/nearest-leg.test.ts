/*
 * Checks the search over a whole line against a plain one: each leg is searched as a line of its
 * own, and the closest of these must be what the whole line yields.
 */
import {expect, test} from 'vitest';
import {findNearestSpot} from './nearest-leg';

test('no leg of a long winding line is overlooked', () => {
  const line = Array.from({length: 300}, (_, i) => ({
    lat: 21 + Math.sin(i / 20) / 5,
    lng: 105.5 + Math.cos(i / 50) / 3 + i / 700,
  }));
  const legs = line.slice(1).map((_, i) => line.slice(i, i + 2));
  const around = Array.from({length: 100}, (_, i) => ({lat: 20.5 + (i % 17) / 16, lng: 105 + (i % 19) / 12}));
  for (const point of [...around, ...line]) {
    const each = legs.map(leg => findNearestSpot(point, leg)?.squaredKm ?? Infinity);
    // A point of the line ends one leg and starts the next, so two legs may be equally close;
    // indexOf takes the first, as the search does by its strict comparison.
    const squaredKm = Math.min(...each);
    expect(findNearestSpot(point, line)).toMatchObject({leg: {index: each.indexOf(squaredKm)}, squaredKm});
  }
});
