/*
 * Turns the facts on a ride card into short tags, in a fixed order, for those facts that apply.
 */
import {formatAmount} from '../../base/figures';
import type {RideCard} from '../../ride/ride-card';

/** What speaks for an offer or against it: first its own words, then what other groups pay. */
export function buildDetailExtraTags(card: RideCard): string[] {
  const {match, alsoInGroups = [], bumpCount = 0} = card;
  // An entry that does not apply is false, undefined or 0, not a string. A bumpCount of 1 gives
  // the plain words, 3 gives "Bắn lại ×3".
  const tags = [
    (match.segment.isFreeCommission || card.isFreeCommission) && 'Miễn phế',
    match.segment.isDirectNoConsolidate && 'Không om',
    card.isParcelOrDelivery && 'Gửi đồ',
    comparePrice(card),
    alsoInGroups.length > 0 && `+${alsoInGroups.length} nhóm khác`,
    bumpCount > 0 && (bumpCount > 1 ? `Bắn lại ×${bumpCount}` : 'Bắn lại'),
  ];
  return tags.filter(tag => typeof tag === 'string');
}

/**
 * A better offer elsewhere hides this card's own advantage, which in turn needs more than one
 * group to compare.
 */
function comparePrice({betterOfferDeltaVnd, bestOfferGroupName, priceAdvantageVnd, crossGroupCount = 0}: RideCard) {
  if (betterOfferDeltaVnd) return `Nhóm ${bestOfferGroupName || 'khác'} cao hơn +${formatAmount(betterOfferDeltaVnd)}`;
  return priceAdvantageVnd && crossGroupCount > 1 && `Giá tốt nhất +${formatAmount(priceAdvantageVnd)}`;
}
