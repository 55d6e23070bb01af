import {remember} from '../../base/remember';
import {normalizeRideText} from '../text/ride-text';

/** Of terms with one ride form the first, trimmed. Leaves out those whose ride form is unwanted. */
export function uniqueTerms(terms: readonly string[], unwanted?: ReadonlySet<string>): string[] {
  const kept = new Map<string, string>();
  for (const term of terms.map(written => written.trim())) {
    const {ride} = foldTerm(term);
    if (ride && !unwanted?.has(ride) && !kept.has(ride)) kept.set(ride, term);
  }
  return [...kept.values()];
}

/** The ride form of a term. Filters and clusters name the same places over and over; posts have no business here. */
export const foldTerm = remember(new Map<string, {ride: string}>(), term => ({ride: normalizeRideText(term)}));
