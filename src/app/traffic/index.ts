import {createStore} from 'zustand/vanilla';
import {attempt} from '../../base/attempt';
import {NO_STATUS} from '../../screens/traffic/traffic-hud';
import type {Readable} from '../base/watch';
import {createPosition} from './position';
import type {TrafficDeps, TrafficState} from './traffic-tools';

export type {CarPosition} from './position';

export type Traffic = ReturnType<typeof createTraffic>;

/** Where the car is, and what lies ahead of it. */
export function createTraffic(deps: TrafficDeps) {
  const state = createStore<TrafficState>(() => ({
    status: attempt(deps.outside.hudAdapter.getStatus, NO_STATUS),
    roadName: null,
  }));
  const position = createPosition({...deps, state});
  return {
    state: state as Readable<TrafficState>,
    start: position.start,
    carPosition: position.carPosition,
    refreshStatus: position.refreshStatus,
    startGps: position.startGps,
    stopGps: position.stopGps,
    ensureSmartCorridorGps: position.ensureSmartCorridorGps,
    openLocationSettings: position.openLocationSettings,
    openMaps: position.openMaps,
  };
}
