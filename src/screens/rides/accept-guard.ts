import {hasStood} from '../../ui/has-stood';

export type AcceptGuard = ReturnType<typeof createAcceptGuard>;

/**
 * When a ride is accepted or a new one comes, another ride lies under the same thumb: the second tap of a double tap
 * would accept that one too.
 */
export function createAcceptGuard() {
  let places: {id: string; sinceMs: number}[] = [];
  return {
    /** The rides that can be accepted now, as they stand. */
    place(ids: readonly string[]) {
      const nowMs = Date.now();
      const moved = ids.findIndex((id, index) => places[index]?.id !== id); // And all below it.
      places = ids.map((id, index) => (moved < 0 || index < moved ? places[index] : null) ?? {id, sinceMs: nowMs});
    },
    /** What stands above or below them came or went. */
    unsettle() {
      const sinceMs = Date.now();
      places = places.map(({id}) => ({id, sinceMs}));
    },
    hasSettled: (id: string) => places.some(place => place.id === id && hasStood(place.sinceMs)),
  };
}
