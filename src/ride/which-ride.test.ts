/*
 * Reads posts with several rides and checks what sayWhichRide adds to a bare answer so that it
 * means the first ride alone.
 */
import {expect, test} from 'vitest';
import type {FilterMatch} from '../core/filters/judge-offer';
import {readRides} from '../core/text/read-offers';
import {sayWhichRide} from './which-ride';

test.each<[post: string, answer: string, base?: string]>([
  ['5h Kiến An đi HN 700k\n5h Thái Bình đi HN 600k', 'ok Kiến An'],
  ['5h Kiến An đi HN 700k\n5h Lê Chân đi HN 600k', 'ok Kiến An'],
  ['5h Kiến An đi HN 700k\n6h Kiến An đi HN 600k', 'ok 5h'],
  ['5h Linh Đàm đi NB 250k\n5h Times City đi NB 250k', 'ok Linh Đàm'], // Both are Hoàng Mai.
  ['8h Hà Nội - Ninh Bình 700k\n17h Ninh Bình - Hà Nội 700k', 'ok em 8h', 'ok em'],
])('below a list, the answer names the place as its poster did: %j', (post, answer, base = 'ok') => {
  const rides = readRides(post);
  const [segment] = rides;
  // Only these two fields of the match are read, which is why the cast will do.
  expect(sayWhichRide(base, {segment, segmentIndex: 0} as FilterMatch, rides)).toBe(answer);
});
