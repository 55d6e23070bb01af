/*
 * Records offers in a tracker and checks the price comparisons it returns and which offers it
 * still holds afterwards. By default the helper's offers share one route and departure, so they
 * land in the same ride and differ by group and price. Each test builds its own tracker because
 * results depend on what was recorded before, and in what order.
 */
import {expect, test} from 'vitest';
import {CrossGroupOfferTracker, type TrackedOffer} from './cross-group-offers';

const offer = (group: string, priceVnd: number | null, fields: Partial<TrackedOffer> = {}): TrackedOffer => ({
  offerId: `${group}${priceVnd}`,
  groupId: group,
  groupName: '',
  priceVnd,
  originId: 'noi_bai',
  destId: 'ha_noi',
  departureMinute: 480,
  receivedAtMs: 0,
  ...fields,
});
/**
 * The key under which the helper's default offers are stored; a changed default route must be
 * changed here too.
 */
const ROUTE = 'noi_bai>ha_noi@32';

test('each group sees how its price compares with the best other one', () => {
  const tracker = new CrossGroupOfferTracker();
  const [a, b, unpriced] = [offer('a', 300_000), offer('b', 350_000), offer('c', null)];
  expect(tracker.recordOffer(a)).toMatchObject({fingerprint: ROUTE, bestOffer: a, isBestPrice: true, groupCount: 1});
  expect(tracker.recordOffer(b)).toEqual({
    fingerprint: ROUTE,
    relatedOffers: [a],
    bestOffer: b,
    isBestPrice: true,
    betterOfferDeltaVnd: 0,
    priceAdvantageVnd: 50_000,
    groupCount: 2,
  });
  expect(tracker.recordOffer(a)).toMatchObject({bestOffer: b, isBestPrice: false, betterOfferDeltaVnd: 50_000});
  // Recording a again kept its place in the map, so it still precedes b. An unpriced offer counts
  // as -1 inside, and the zero difference keeps that number from leaking out as 350,001.
  expect(tracker.recordOffer(unpriced)).toMatchObject({
    relatedOffers: [a, b],
    bestOffer: b,
    isBestPrice: false,
    betterOfferDeltaVnd: 0,
    priceAdvantageVnd: 0,
    groupCount: 3,
  });
  expect(tracker.recomputeFingerprint(ROUTE)).toMatchObject({bestOffer: b, priceAdvantageVnd: 50_000, groupCount: 3});
});

// The search for the best starts from the offer being recorded and moves only to a strictly higher
// price, so a tie goes to that offer.
test('equal prices are each the best, and beside unpriced offers there is no advantage', () => {
  const tracker = new CrossGroupOfferTracker();
  tracker.recordOffer(offer('a', null));
  const b = offer('b', 300_000);
  expect(tracker.recordOffer(b)).toMatchObject({bestOffer: b, isBestPrice: true, priceAdvantageVnd: 0});
  const c = offer('c', 300_000);
  expect(tracker.recordOffer(c)).toMatchObject({bestOffer: c, isBestPrice: true, priceAdvantageVnd: 0});
});

test('an offer that cannot be told from others is compared with none and not kept', () => {
  const tracker = new CrossGroupOfferTracker();
  const vague = offer('a', 300_000, {destId: null});
  tracker.recordOffer(vague);
  expect(tracker.recordOffer(vague)).toMatchObject({fingerprint: null, relatedOffers: [], groupCount: 1});
  expect(tracker.size).toBe(0);
});

test('a newer offer of a group takes the place of the older one; old offers are forgotten', () => {
  const tracker = new CrossGroupOfferTracker();
  const [a, b] = [offer('a', 1, {receivedAtMs: 600_000}), offer('b', 2)];
  for (const one of [offer('a', 3), b, a]) tracker.recordOffer(one);
  // The window is 600,000 ms and its edge still counts: b, received at 0, survives at 600,000 and
  // goes one millisecond later. That read deletes b for good.
  expect(tracker.getOffersForFingerprint(ROUTE, 600_000)).toEqual([a, b]);
  expect(tracker.getOffersForFingerprint(ROUTE, 600_001)).toEqual([a]);
  // Recording also clears by distance in time: a is 600,001 ms older than c, so c stands alone.
  expect(tracker.recordOffer(offer('c', 4, {receivedAtMs: 1_200_001}))).toMatchObject({groupCount: 1});
  expect(tracker.prune(1_800_002)).toBe(1);
  expect([tracker.size, tracker.recomputeFingerprint(ROUTE)]).toEqual([0, null]);
});

test('a removed offer leaves every ride and every group that it stands in', () => {
  const tracker = new CrossGroupOfferTracker();
  const twice = {offerId: 'x'};
  const kept = offer('c', 3);
  for (const one of [offer('a', 1, twice), offer('b', 2, twice), kept]) tracker.recordOffer(one);
  tracker.recordOffer(offer('a', 1, {...twice, departureMinute: 900}));
  // One call removes all three copies of x, so the second call finds nothing.
  expect([tracker.removeOffer('x'), tracker.removeOffer('x')]).toEqual([true, false]);
  expect([tracker.size, tracker.getOffersForFingerprint(ROUTE)]).toEqual([1, [kept]]);
});

test('the ride that was recorded longest ago makes room for a new one', () => {
  const tracker = new CrossGroupOfferTracker({maxFingerprints: 10});
  const ride = (n: number) => offer('a', 1, {destId: `d${n}`});
  // Recording ride 0 again makes it the newest, which leaves ride 1 as the oldest when ride 10
  // exceeds the limit of ten.
  for (const n of [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 0, 10]) tracker.recordOffer(ride(n));
  const isKept = (n: number) => tracker.getOffersForFingerprint(`noi_bai>d${n}@32`).length === 1;
  expect([0, 1, 2, 10].map(isKept)).toEqual([true, false, true, true]);
});
