/*
 * Compares what different groups pay for the same ride and writes the result as a badge on the
 * cards. Offers are matched by a fingerprint of their terms and kept in a tracker, which the list
 * shares with these functions. A new or repriced card is recorded there first and then compared;
 * after a removal the remaining cards of the same fingerprint are compared again. Cards are never
 * changed in place: a new badge means a new card object.
 */
import {positive} from '../../base/guards';
import {pick} from '../../base/pick';
import {withoutUndefined} from '../../base/without-undefined';
import type {CrossGroupOfferTracker, TrackedOffer} from '../../core/filters/cross-group-offers';
import {
  computeOfferFingerprint,
  type OfferFingerprint,
  resolveOfferGroupKey,
} from '../../core/filters/offer-fingerprint';
import type {CrossGroupBadge, RideCard} from '../../ride/ride-card';
import {isReplySent, lastSeenAtMs} from '../../ride/ride-state';
import {MAX_RIDE_HISTORY} from '../../store/ride-history';
import type {RideRecord} from '../../store/ride-record';
import type {RideList} from './ride-list';

/** For a ride that is new, or pays something else now. Each card keeps its place. */
export function compareGroups(list: RideList, card: RideCard, cards = list.cards()): void {
  const others = cards.filter(({id}) => id !== card.id);
  const compared = applyCrossGroupOfferComparison(others, card, list.cardStatuses(), list.offerTracker);
  // The comparison puts the card first and may cut the list, so its results are looked up by id
  // and laid over the old order. A card that was cut off stays as it was.
  const byId = new Map(compared.map(one => [one.id, one]));
  list.setCards(cards.map(one => byId.get(one.id) ?? one));
}

/**
 * A ride is new, or pays something else now: its card, which comes first, and those of the same ride tell which group pays
 * best. The statuses are those of the history, by card.
 */
export function applyCrossGroupOfferComparison(
  others: readonly RideCard[],
  card: RideCard,
  statuses: ReadonlyMap<string, RideRecord['status']>,
  tracker: CrossGroupOfferTracker,
): RideCard[] {
  const putFirst = (first: RideCard, rest = others) => [first, ...rest].slice(0, MAX_RIDE_HISTORY);
  // Such a card is not recorded in the tracker, and the badges of the others stay as they are.
  if (isReplySent(card.replyResult) || card.senderBlocked) return putFirst(card);
  const receivedAtMs = lastSeenAtMs(card);
  const {fingerprint, groupCount, bestOffer} = tracker.recordOffer({
    offerId: card.id,
    ...pick(card.message, ['groupId', 'groupName']),
    ...termsOf(card),
    receivedAtMs,
  });
  // Without a fingerprint, or with one group alone, there is nothing to compare, and a badge from
  // earlier has to go.
  if (fingerprint === null || groupCount < 2) return putFirst(clearCardCrossGroupBadges(card));

  const offers = tracker.getOffersForFingerprint(fingerprint, receivedAtMs);
  // A card that has no line in the history yet counts as pending.
  const isPending = ({id}: RideCard) => (statuses.get(id) ?? 'PENDING') === 'PENDING';
  const isCompared = (one: RideCard) =>
    !one.recalled && !one.senderBlocked && getCardOfferFingerprint(one) === fingerprint && isPending(one);
  const compare = (one: RideCard) => withBadge(one, offers, bestOffer);
  return putFirst(
    compare(card),
    others.map(one => (isCompared(one) ? compare(one) : one)),
  );
}

/** After some rides were recalled or left the screen: the others are compared with what is left. */
export function recomputeCrossGroupBadgesAfterRemoval(
  cards: readonly RideCard[],
  removedIds: ReadonlySet<string>,
  tracker: CrossGroupOfferTracker,
  nowMs = Date.now(),
  dropsRemoved = false,
): RideCard[] {
  const removed = cards.filter(({id}) => removedIds.has(id));
  // Removed cards without a fingerprint are left out, so they cause no new comparison.
  const fingerprints = new Set(removed.map(getCardOfferFingerprint).filter(fingerprint => fingerprint !== null));
  return cards.flatMap(card => {
    if (removedIds.has(card.id)) return dropsRemoved ? [] : clearCardCrossGroupBadges(card);
    const fingerprint = fingerprints.size > 0 ? getCardOfferFingerprint(card) : null;
    if (fingerprint === null || !fingerprints.has(fingerprint)) return card;
    // The tracker may still hold the removed offers, so they are filtered out here before the best
    // one is chosen.
    const [first, ...others] = tracker
      .getOffersForFingerprint(fingerprint, nowMs)
      .filter(({offerId}) => !removedIds.has(offerId));
    if (!first || others.length === 0 || card.recalled || card.senderBlocked) return clearCardCrossGroupBadges(card);
    // On equal prices the earlier offer stays best. Of 300000, unknown and 350000 the last wins,
    // as unknown counts as -1.
    const best = others.reduce((one, other) => (priceOf(other) > priceOf(one) ? other : one), first);
    return withBadge(card, [first, ...others], best);
  });
}

/** All posts of one ride have one, whichever group they stand in. */
export const getCardOfferFingerprint = (card: RideCard): OfferFingerprint => computeOfferFingerprint(termsOf(card));

const termsOf = ({phoneNumbers, match: {segment}}: RideCard) => ({
  ...pick(segment, ['originId', 'destId', 'departureMinute', 'priceVnd']),
  phoneNumbers,
});

/**
 * Tells how the card's price stands against other groups. At 300000 against 350000 elsewhere, with
 * that one the best, betterOfferDeltaVnd is 50000; at 350000 against 300000, priceAdvantageVnd is
 * 50000 instead.
 */
function withBadge(card: RideCard, offers: readonly TrackedOffer[], best: TrackedOffer): RideCard {
  const ownGroup = resolveOfferGroupKey(card.message);
  const others = offers.filter(offer => offer.offerId !== card.id && resolveOfferGroupKey(offer) !== ownGroup);
  // With no offer from another group this is -1, which is neither above a real price nor above 0,
  // so both differences stay undefined.
  const otherPrice = Math.max(UNPRICED, ...others.map(priceOf));
  // Any comparison with NaN is false, so a card without a price is never told of a better offer.
  const price = card.match.segment.priceVnd ?? Number.NaN;
  return withoutUndefined({
    ...card,
    crossGroupCount: offers.length,
    bestOfferGroupName: best.groupName,
    bestOfferPriceVnd: best.priceVnd ?? undefined,
    betterOfferDeltaVnd: otherPrice > price ? positive(priceOf(best) - price) : undefined,
    priceAdvantageVnd: otherPrice > 0 ? positive(price - otherPrice) : undefined,
  });
}

const UNPRICED = -1;
const priceOf = (offer: TrackedOffer) => offer.priceVnd ?? UNPRICED;

/**
 * A card that has none of the badge fields comes back as the same object.
 */
export const clearCardCrossGroupBadges = (card: RideCard): RideCard =>
  Object.keys(NO_BADGE).some(field => field in card) ? withoutUndefined({...card, ...NO_BADGE}) : card;

/**
 * The Record type demands every field of CrossGroupBadge, so a field added there must be listed
 * here too before this compiles.
 */
const NO_BADGE: Record<keyof CrossGroupBadge, undefined> = {
  crossGroupCount: undefined,
  bestOfferGroupName: undefined,
  bestOfferPriceVnd: undefined,
  betterOfferDeltaVnd: undefined,
  priceAdvantageVnd: undefined,
};
