import {hasStood} from '../../ui/has-stood';

export type AcceptGuard = ReturnType<typeof createAcceptGuard>;

/**
 * When a ride is accepted or a new one comes, another ride lies under the same thumb: the second tap of a double tap
 * would accept that one too.
 */
export function createAcceptGuard() {
  let places: Place[] = [];
  const hasSettled = ({sinceMs, restMs}: Place) => hasStood(sinceMs, restMs);
  return {
    /** The rides that can be accepted now, as they stand, and how long one that is new there takes no press. */
    place(ids: readonly string[], restMs?: number) {
      const nowMs = Date.now();
      const moved = ids.findIndex((id, index) => places[index]?.id !== id); // And all below it.
      places = ids.map(
        (id, index) => (moved < 0 || index < moved ? places[index] : null) ?? {id, sinceMs: nowMs, restMs},
      );
    },
    /** What stands above or below them came or went. */
    unsettle() {
      const sinceMs = Date.now();
      places = places.map(place => ({id: place.id, sinceMs, restMs: hasSettled(place) ? undefined : place.restMs}));
    },
    hasSettled: (id: string) => places.some(place => place.id === id && hasSettled(place)),
  };
}

interface Place {
  id: string;
  sinceMs: number;
  /** For how long it takes no press, where that is more than the usual moment. */
  restMs: number | undefined;
}
