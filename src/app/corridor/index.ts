import {createStore} from 'zustand/vanilla';
import {shallow} from 'zustand/vanilla/shallow';
import {getVnOldAddressAtlas} from '../../core/geo/address-atlas';
import {measureProgress} from '../../model/corridor/progress';
import {remembered} from '../base/remembered';
import {follow, type Readable, watch} from '../base/watch';
import type {Remove} from '../outside';
import {createActivation} from './activation';
import type {CorridorDeps, CorridorState} from './corridor-tools';
import {createGps} from './gps';
import {createOwnPlaces} from './own-places';
import {createRoadEnd, hasLeftRoad} from './road-end';
import {createWatching} from './watching';

export type Corridor = ReturnType<typeof createCorridor>;

const SAMPLE_MS = 3500;
/** Whoever is slower may carry the phone about. */
const DRIVING_KMH = 15;

/** The road that the driver is driving: which rides along it he wants, and how far he has come. */
export function createCorridor(deps: CorridorDeps) {
  const {saved, life, nav, traffic} = deps;
  const liveCorridor = () => saved.getState().liveCorridor;
  const state = createStore<CorridorState>(() => ({
    liveCorridorBusy: false,
    currentGpsPosition: null,
    liveCorridorProgress: null,
    drivenRoad: null,
  }));
  const tools = {...deps, state};
  const {finishRoad, noteMove, ...activation} = createActivation(tools);

  const measure = remembered(measureProgress);
  /** What the screens show of the car. They need not hear of each fix, and of a standing car nothing. */
  function sample() {
    const car = traffic.carPosition();
    const position = car && {lat: car.lat, lng: car.lng};
    const before = state.getState();
    const currentGpsPosition = keep(before.currentGpsPosition, position);
    const corridor = liveCorridor()?.corridor;
    const progress = corridor ? measure(corridor, currentGpsPosition) : null;
    const now = {...before, currentGpsPosition, liveCorridorProgress: keep(before.liveCorridorProgress, progress)};
    if (!shallow(before, now)) state.setState(now);
  }
  sample();

  const isDriven = createRoadEnd();
  /** Since his road has ended the driver has switched off that the app answers for him, or another one holds the phone. */
  let isByHand = false;

  function watchRoad() {
    sample();
    const {liveCorridorProgress: progress} = state.getState();
    const road = liveCorridor();
    if (!road || !progress) return;
    const now = Date.now();
    const car = traffic.state.getState().status.gpsStale ? null : traffic.followedCar();
    // First what was: the car may be on its way to another day's work.
    const isOver =
      hasLeftRoad(road.movedAtMs ?? now, progress.traveledKm, now) ||
      (car && isDriven(road.corridor, progress.traveledKm, now));
    if (isOver) {
      finishRoad();
      isByHand = false;
    } else if (car && car.speedKmh > DRIVING_KMH) noteMove(now);
  }

  /** For who has only rested on the road that the app took for driven. */
  async function resume() {
    const {drivenRoad} = state.getState();
    if (!drivenRoad) return;
    const {corridor, skipPassedModes = ['highway'], ...rules} = drivenRoad;
    const autoAccept = rules.autoAccept && !isByHand;
    const road = {...corridor, ...rules, autoAccept, skipPassedModes, prebuiltCorridor: corridor};
    await activation.handleActivateLiveCorridor(road);
  }

  const isShown = () => {
    const {activeTab, corridorSheetVisible} = nav.state.getState();
    return Boolean(liveCorridor()) || activeTab === 'routes' || corridorSheetVisible;
  };
  let stopSampling: Remove = () => {};
  function followCar(isWanted: boolean) {
    stopSampling();
    if (!isWanted) return;
    stopSampling = life.every(SAMPLE_MS, watchRoad);
    watchRoad();
  }

  /** On a road the app must know where the car is: else customers behind it would seem to lie ahead. */
  const canFollow = () => {
    const {locationPermissionGranted, locationServiceEnabled} = traffic.state.getState().status;
    return Boolean(liveCorridor()) && locationPermissionGranted && locationServiceEnabled;
  };
  const startGps = (isPossible: boolean) => {
    if (isPossible && !traffic.state.getState().status.gpsRunning) traffic.startGps({isForRoad: true});
  };
  const needsGps = () => Boolean(liveCorridor()) || nav.state.getState().corridorSheetVisible;

  return {
    state: state as Readable<CorridorState>,
    start() {
      life.add(follow([saved, nav.state], isShown, followCar));
      life.add(follow([saved], () => liveCorridor()?.corridor, sample));
      const followSwitch = (switchedOff: unknown) => {
        isByHand = switchedOff !== null;
      };
      const followDriver = () => {
        isByHand = true;
      };
      life.add(watch(saved, ({uiSettings}) => uiSettings.quickAutoAcceptSnapshot, followSwitch));
      life.add(watch(saved, ({acceptsAs}) => acceptsAs, followDriver)); // Heard last: with the driver his switch goes, too.
      life.add(follow([saved, traffic.state], canFollow, startGps));
      life.add(follow([saved, nav.state], needsGps, isNeeded => isNeeded || traffic.stopGpsForRoad()));
      // The first offer would have to wait for it.
      if (liveCorridor()) life.after(500, getVnOldAddressAtlas);
    },
    ...activation,
    handleResumeLiveCorridor: resume,
    ...createGps(tools),
    ...createOwnPlaces(tools),
    ...createWatching(tools),
  };
}

/** What came before, where nothing in it has changed. */
const keep = <T>(before: T, now: T): T => (shallow(before, now) ? before : now);
