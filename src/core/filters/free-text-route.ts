/** Whether an offer's text runs along a route whose ends are named in free text. */
export interface FreeTextRouteMatch {
  matched: boolean;
  /** The places are there, but the ride goes the other way. */
  reversed: boolean;
  /** Absent on a match. */
  reason?: 'ROUTE_MISMATCH' | 'REVERSE_ROUTE_VETO';
  /** The terms that decided, as the driver wrote them. */
  matchedOriginTerm?: string;
  matchedDestTerm?: string;
}

/** A term, found in a text. */
export interface FreeTextTermHit {
  /** As the driver wrote it. */
  rawTerm: string;
  start: number;
  /** Just past the last character. */
  end: number;
}

export declare function matchFreeTextRoute(
  postText: string,
  originTerms: readonly string[],
  destTerms: readonly string[],
  antiReverseEnabled?: boolean,
): FreeTextRouteMatch;
