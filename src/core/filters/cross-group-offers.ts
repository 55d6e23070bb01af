import {pruneMap, setNewest} from '../../base/newest-last';
import {
  computeOfferFingerprint,
  type FingerprintedOffer,
  type OfferFingerprint,
  resolveOfferGroupKey,
} from './offer-fingerprint';

export interface TrackedOffer extends FingerprintedOffer {
  /** The id of the ride's card. */
  offerId: string;
  groupId: string;
  groupName: string;
  priceVnd: number | null;
  receivedAtMs: number;
}

/** What one ride pays in the groups that it stands in. */
export interface OfferComparison {
  fingerprint: OfferFingerprint;
  /** The offers of the other groups. */
  relatedOffers: TrackedOffer[];
  bestOffer: TrackedOffer;
  isBestPrice: boolean;
  /** How much more the best other group pays. */
  betterOfferDeltaVnd: number;
  /** How much more this group pays than the best other one. */
  priceAdvantageVnd: number;
  groupCount: number;
}

/** The latest offer of each group, by group key. */
type Bucket = Map<string, TrackedOffer>;

/** Finds the rides that stand in several groups. */
export class CrossGroupOfferTracker {
  /** The least recently recorded first. */
  private readonly buckets = new Map<OfferFingerprint, Bucket>();
  private readonly windowMs: number;
  private readonly maxFingerprints: number;

  constructor({windowMs = 600_000, maxFingerprints = 500}: {windowMs?: number; maxFingerprints?: number} = {}) {
    this.windowMs = Math.max(1000, windowMs);
    this.maxFingerprints = Math.max(10, maxFingerprints);
  }

  recordOffer(offer: TrackedOffer): OfferComparison {
    const fingerprint = computeOfferFingerprint(offer);
    if (fingerprint === null) return buildComparison(null, offer, [offer]);

    const bucket: Bucket = this.buckets.get(fingerprint) ?? new Map();
    this.drop(fingerprint, bucket, other => Math.abs(other.receivedAtMs - offer.receivedAtMs) > this.windowMs);
    bucket.set(resolveOfferGroupKey(offer), offer);
    setNewest(this.buckets, fingerprint, bucket);
    pruneMap(this.buckets, this.maxFingerprints);
    return buildComparison(fingerprint, offer, [...bucket.values()]);
  }

  /** Whether there was such an offer. */
  removeOffer(offerId: string): boolean {
    return this.dropEverywhere(offer => offer.offerId === offerId) > 0;
  }

  /** The comparison as the group that pays best sees it. */
  recomputeFingerprint(fingerprint: OfferFingerprint, nowMs?: number): OfferComparison | null {
    const offers = this.getOffersForFingerprint(fingerprint, nowMs);
    const [first] = offers;
    return first ? buildComparison(fingerprint, findBest(first, offers), offers) : null;
  }

  /** Without a time, also offers that are too old by now. */
  getOffersForFingerprint(fingerprint: OfferFingerprint, nowMs = Number.NEGATIVE_INFINITY): TrackedOffer[] {
    const bucket = this.buckets.get(fingerprint);
    if (!bucket) return [];
    this.drop(fingerprint, bucket, this.isOver(nowMs));
    return [...bucket.values()];
  }

  /** Gives how many offers were too old. */
  prune(nowMs: number): number {
    return this.dropEverywhere(this.isOver(nowMs));
  }

  clear(): void {
    this.buckets.clear();
  }

  get size(): number {
    return this.buckets.size;
  }

  private isOver(nowMs: number) {
    return (offer: TrackedOffer) => offer.receivedAtMs < nowMs - this.windowMs;
  }

  private dropEverywhere(isUnwanted: (offer: TrackedOffer) => boolean): number {
    let dropped = 0;
    for (const [fingerprint, bucket] of this.buckets) dropped += this.drop(fingerprint, bucket, isUnwanted);
    return dropped;
  }

  private drop(fingerprint: OfferFingerprint, bucket: Bucket, isUnwanted: (offer: TrackedOffer) => boolean): number {
    const unwanted = [...bucket].filter(([, offer]) => isUnwanted(offer));
    for (const [groupKey] of unwanted) bucket.delete(groupKey);
    if (bucket.size === 0) this.buckets.delete(fingerprint);
    return unwanted.length;
  }
}

/** The offers are those of all groups, the compared one among them. */
function buildComparison(
  fingerprint: OfferFingerprint,
  offer: TrackedOffer,
  offers: readonly TrackedOffer[],
): OfferComparison {
  const relatedOffers = offers.filter(other => other !== offer);
  const bestOffer = findBest(offer, relatedOffers);
  const price = priceOf(offer);
  const otherPrice = Math.max(UNPRICED, ...relatedOffers.map(priceOf));
  return {
    fingerprint,
    relatedOffers,
    bestOffer,
    isBestPrice: bestOffer === offer,
    betterOfferDeltaVnd: price === UNPRICED ? 0 : Math.max(0, otherPrice - price),
    priceAdvantageVnd: otherPrice > 0 ? Math.max(0, price - otherPrice) : 0,
    groupCount: offers.length,
  };
}

/** Of equal prices the first. */
const findBest = (first: TrackedOffer, others: readonly TrackedOffer[]) =>
  others.reduce((best, other) => (priceOf(other) > priceOf(best) ? other : best), first);

const UNPRICED = -1;
const priceOf = (offer: TrackedOffer) => offer.priceVnd ?? UNPRICED;
