import {normalizeRideText} from '../text/ride-text';

/** Of terms with one ride form the first, trimmed. Leaves out those whose ride form is unwanted. */
export function uniqueTerms(terms: readonly string[], unwanted?: ReadonlySet<string>): string[] {
  const kept = new Map<string, string>();
  for (const term of terms.map(written => written.trim())) {
    const ride = normalizeRideText(term);
    if (ride && !unwanted?.has(ride) && !kept.has(ride)) kept.set(ride, term);
  }
  return [...kept.values()];
}
