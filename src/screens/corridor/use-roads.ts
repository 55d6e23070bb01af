/*
 * Turns the two places and the width of the form into a fetch of roads, and keeps the answer
 * beside the driver's choice. The inputs are folded into one string, and each change of it starts
 * a new wait of 320 ms before the roads are asked for. The choice begins as the running road and
 * outlives an empty or failed answer.
 */
import {useEffect, useEffectEvent, useState} from 'react';
import type {RouteCorridor} from '../../core/geo/corridor-geometry';
import {areSame, type CorridorForm, keepRoad} from './corridor-form';
import type {LiveCorridorSheetHandlers} from './props';

export interface Roads {
  /** At most two. */
  routes: readonly RouteCorridor[];
  chosen: RouteCorridor | null;
  isLoading: boolean;
}

/** The roads between the two places that the driver has chosen, fetched once he has stopped changing them. */
export function useRoads(
  {from: {place: from}, to: {place: to}, maxCorridorWidthKm}: CorridorForm,
  running: RouteCorridor | null,
  fetchRoads: LiveCorridorSheetHandlers['onFetchRouteAlternatives'],
) {
  const [roads, setRoads] = useState<Roads>({routes: [], chosen: running, isLoading: false});
  const hasWay = from && to && !areSame(from, to);
  // A string, because the effect compares by value: new place objects with the same coordinates
  // fetch nothing anew.
  const way = hasWay ? [from.lat, from.lng, to.lat, to.lng, maxCorridorWidthKm].join() : null;

  const ask = useEffectEvent(async () => {
    if (!from || !to) return [];
    const {name: originName, ...origin} = from;
    const {name: destName, ...dest} = to;
    try {
      return await fetchRoads({originName, destName, origin, dest, maxCorridorWidthKm});
    } catch {
      return []; // The road is found when the driver sets out.
    }
  });

  useEffect(() => {
    if (way === null) {
      setRoads(before => ({...before, routes: [], isLoading: false}));
      return undefined;
    }
    setRoads(before => ({...before, isLoading: true}));
    // Clearing the timer stops only a wait; the answer to a request already under way is dropped
    // by this flag.
    let isNewest = true;
    const timer = setTimeout(async () => {
      const routes = (await ask()).slice(0, 2);
      if (!isNewest) return;
      // Reads the choice from the state, so a tap made during the fetch counts.
      setRoads(({chosen}) => ({
        routes,
        chosen: routes.length > 0 ? keepRoad(routes, chosen) : chosen,
        isLoading: false,
      }));
    }, 320);
    return () => {
      isNewest = false;
      clearTimeout(timer);
    };
  }, [way]);

  const chooseRoad = (chosen: RouteCorridor) => setRoads(before => ({...before, chosen}));
  return [roads, chooseRoad] as const;
}
