/*
 * Adds and removes the places that the driver has pinned. A change is first written to the saved
 * state, and in the same step the corridor of a running road is rebuilt with the new list. Only
 * then is it sent to the server, without waiting for the answer, and the toast follows at once.
 */
import type {CustomCorridorPlace} from '../../core/geo/corridor-geometry';
import type {CustomCorridorPlaceDraft} from '../../model/corridor/activation';
import {deleteCustomCorridorPlaceFromServer, syncCustomCorridorPlaceToServer} from '../../server/road-questions';
import {PINNED_ID, withOwnPlaces} from '../../server/road-routes';
import type {CorridorTools} from './corridor-tools';

const MAX_PLACES = 120;

/** The places that the driver pins because only drivers know them. */
export function createOwnPlaces({outside: {toast}, saved, server}: CorridorTools) {
  const access = () => ({serverBaseUrl: server.baseUrl(), authToken: server.token()});

  /** The list and the running road change as one. */
  function changePlaces(customCorridorPlaces: CustomCorridorPlace[]) {
    // Both come from the one state handed in here. Without a running road only the list is
    // replaced.
    saved.change(before => {
      const live = before.liveCorridor;
      if (!live) return {...before, customCorridorPlaces};
      const corridor = withOwnPlaces(live.corridor, customCorridorPlaces, live.maxCorridorWidthKm);
      return {...before, customCorridorPlaces, liveCorridor: {...live, corridor}};
    });
  }
  const places = () => saved.getState().customCorridorPlaces ?? [];

  return {
    handleAddCustomCorridorPlace(draft: CustomCorridorPlaceDraft) {
      const createdAtMs = Date.now();
      // Keeps apart two pins of the same millisecond. A short fraction is filled up: 0.5 is '0.i'
      // in base 36 and gives 'i000'.
      const chance = Math.random().toString(36).slice(2, 6).padEnd(4, '0');
      const place = {...draft, id: `${PINNED_ID}${createdAtMs}_${chance}`, createdAtMs};
      changePlaces([place, ...places()].slice(0, MAX_PLACES));
      void syncCustomCorridorPlaceToServer({...access(), place});
      toast(`✓ Đã ghim điểm "${place.name}" vào bộ nhớ tuyến.`);
    },

    handleDeleteCustomCorridorPlace(placeId: string) {
      // An unknown id leaves the saved state and the corridor untouched, but the deletion is still
      // sent.
      if (places().some(({id}) => id === placeId)) changePlaces(places().filter(({id}) => id !== placeId));
      void deleteCustomCorridorPlaceFromServer({...access(), id: placeId});
      toast('Đã xoá điểm dân gian đã ghim.');
    },
  };
}
