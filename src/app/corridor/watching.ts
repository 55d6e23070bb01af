import type {CorridorPlace} from '../../core/geo/corridor-geometry';
import {resolveDetourCheckMode} from '../../core/geo/detour-check';
import type {GeoPoint} from '../../core/geo/geo-math';
import {MINUTE_MS} from '../../core/pickup-time';
import type {RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import {lookupCorridorPlaceViaServer, verifyCorridorRoadDetour} from '../../server/road-questions';
import {remembered} from '../base/remembered';
import type {CorridorTools} from './corridor-tools';
import {hasLeftRoad} from './road-end';

const MAX_LEARNED = 50;
const MAX_ASKED = 200;
/** Who has stood for so long may sit at home, or at a table. */
const MEAL_MS = 30 * MINUTE_MS;

/** What each offer is measured by. */
export function createWatching({saved, server, traffic, state}: CorridorTools) {
  /** Found by the server for names that the phone did not know, newest first. */
  let learned: readonly CorridorPlace[] = [];
  const asked = new Set<string>();

  /** The offer at hand does not wait for the answer: it serves the next ones. */
  async function onUnknownPlaceQuery(query: string, near: GeoPoint) {
    const key = query.trim().toLowerCase();
    if (!key || asked.has(key)) return;
    asked.add(key);
    if (asked.size > MAX_ASKED) asked.clear();
    const place = await lookupCorridorPlaceViaServer({serverBaseUrl: server.baseUrl(), query, near});
    if (place && !learned.some(({id}) => id === place.id)) learned = [place, ...learned].slice(0, MAX_LEARNED);
  }

  // The places themselves stay the same objects: the index of the road is kept by them.
  const joinPlaces = remembered((pinned: readonly CorridorPlace[] = [], others: typeof learned) => [
    ...pinned,
    ...others,
  ]);

  return {
    getLiveCorridor() {
      const {liveCorridor, customCorridorPlaces} = saved.getState();
      if (!liveCorridor) return null;
      const {corridor, maxCorridorWidthKm, maxBacktrackKm, maxDetourKm, allowUnknownLocation} = liveCorridor;
      const {skipPassedModes, minPriceVnd, autoAccept} = liveCorridor;
      const detourCheckMode = resolveDetourCheckMode(liveCorridor);
      const verifyDetourViaServer = detourCheckMode !== 'off';
      const isCarLost = traffic.followedCar() === null;
      const {traveledKm = 0} = state.getState().liveCorridorProgress ?? {};
      const now = Date.now();
      const mayBeHome = hasLeftRoad(liveCorridor.movedAtMs ?? now, traveledKm, now, MEAL_MS);
      return {
        corridor,
        vehicle: traffic.carPosition(),
        isCarLost,
        config: {
          maxCorridorWidthKm,
          maxBacktrackKm,
          maxDetourKm,
          detourCheckMode,
          verifyDetourViaServer,
          allowUnknownLocation,
        },
        ...(skipPassedModes && {skipPassedModes}),
        ...(minPriceVnd && {minPriceVnd}),
        autoAccept: autoAccept && !isCarLost && !mayBeHome, // GPS may be stopped while an answer waits.
        customPlaces: joinPlaces(customCorridorPlaces, learned),
        onUnknownPlaceQuery,
      };
    },

    /** Nothing when the server does not answer in time. */
    verifyCorridorDetour: trip => verifyCorridorRoadDetour({...trip, serverBaseUrl: server.baseUrl()}),
  } satisfies Pick<RidePipelineHooks, 'getLiveCorridor' | 'verifyCorridorDetour'>;
}
