import {positive} from '../../base/guards';
import {withoutUndefined} from '../../base/without-undefined';
import type {CrossGroupOfferTracker, TrackedOffer} from '../../core/filters/cross-group-offers';
import {
  computeOfferFingerprint,
  type OfferFingerprint,
  resolveOfferGroupKey,
} from '../../core/filters/offer-fingerprint';
import type {CrossGroupBadge, RideCard} from '../../pipeline/ride-card';
import {isReplySent, lastSeenAtMs} from '../../pipeline/ride-state';

/** A ride is new, or pays something else now: its card and those of the same ride tell which group pays best. */
export function applyCrossGroupOfferComparison(
  cards: RideCard[],
  card: RideCard,
  isPending: (card: RideCard) => boolean,
  tracker: CrossGroupOfferTracker,
): RideCard[] {
  if (isReplySent(card.replyResult) || card.senderBlocked) return cards;
  const {groupId, groupName} = card.message;
  const {originId, destId, departureMinute, priceVnd} = card.match.segment;
  const receivedAtMs = lastSeenAtMs(card);
  const {fingerprint, groupCount, bestOffer} = tracker.recordOffer({
    offerId: card.id,
    groupId,
    groupName,
    priceVnd,
    originId,
    destId,
    departureMinute,
    phoneNumbers: card.phoneNumbers,
    receivedAtMs,
  });
  const isOwn = ({id}: RideCard) => id === card.id;
  if (fingerprint === null || groupCount < 2)
    return cards.map(one => (isOwn(one) ? clearCardCrossGroupBadges(one) : one));

  const offers = tracker.getOffersForFingerprint(fingerprint, receivedAtMs);
  const isCompared = (one: RideCard) =>
    !one.recalled && !one.senderBlocked && getCardOfferFingerprint(one) === fingerprint && isPending(one);
  return cards.map(one => (isOwn(one) || isCompared(one) ? withBadge(one, offers, bestOffer) : one));
}

/** After some rides were recalled or left the screen: the others are compared with what is left. */
export function recomputeCrossGroupBadgesAfterRemoval(
  cards: readonly RideCard[],
  removedIds: ReadonlySet<string>,
  tracker: CrossGroupOfferTracker,
  {drops}: {drops: boolean},
): RideCard[] {
  const removed = cards.filter(({id}) => removedIds.has(id));
  const fingerprints = new Set(removed.map(getCardOfferFingerprint).filter(fingerprint => fingerprint !== null));
  const nowMs = Date.now();
  return cards.flatMap(card => {
    if (removedIds.has(card.id)) return drops ? [] : clearCardCrossGroupBadges(card);
    const fingerprint = fingerprints.size > 0 ? getCardOfferFingerprint(card) : null;
    if (fingerprint === null || !fingerprints.has(fingerprint)) return card;
    const [first, ...others] = tracker
      .getOffersForFingerprint(fingerprint, nowMs)
      .filter(({offerId}) => !removedIds.has(offerId));
    if (!first || others.length === 0 || card.recalled || card.senderBlocked) return clearCardCrossGroupBadges(card);
    const best = others.reduce((one, other) => (priceOf(other) > priceOf(one) ? other : one), first);
    return withBadge(card, [first, ...others], best);
  });
}

/** All posts of one ride have one, whichever group they stand in. */
function getCardOfferFingerprint({match, phoneNumbers}: RideCard): OfferFingerprint {
  const {originId, destId, departureMinute} = match.segment;
  return computeOfferFingerprint({originId, destId, departureMinute, phoneNumbers});
}

function withBadge(card: RideCard, offers: readonly TrackedOffer[], best: TrackedOffer): RideCard {
  const ownGroup = resolveOfferGroupKey(card.message);
  const others = offers.filter(offer => offer.offerId !== card.id && resolveOfferGroupKey(offer) !== ownGroup);
  const otherPrice = Math.max(UNPRICED, ...others.map(priceOf));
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

export const clearCardCrossGroupBadges = (card: RideCard): RideCard =>
  card.crossGroupCount === undefined ? card : withoutUndefined({...card, ...NO_BADGE});

const NO_BADGE: Record<keyof CrossGroupBadge, undefined> = {
  crossGroupCount: undefined,
  bestOfferGroupName: undefined,
  bestOfferPriceVnd: undefined,
  betterOfferDeltaVnd: undefined,
  priceAdvantageVnd: undefined,
};
