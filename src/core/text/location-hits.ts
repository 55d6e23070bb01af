/** One place that an offer names. */
export interface LocationHit {
  locationId: string;
  canonicalName: string;
  /** The words that name it, as in the ride form. */
  matchedAlias: string;
  startIndex: number;
  /** Just past the last character. */
  endIndex: number;
}
