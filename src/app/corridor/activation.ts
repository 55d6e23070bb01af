import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import type {RouteCorridor} from '../../core/geo/corridor-geometry';
import {MINUTE_MS} from '../../core/pickup-time';
import type {CorridorWay, LiveCorridorActivation} from '../../model/corridor/activation';
import {
  type CorridorRoutes,
  fetchSmartRouteCorridor,
  fetchSmartRouteCorridorAlternatives,
  withOwnPlaces,
} from '../../server/road-routes';
import type {PersistedLiveCorridor} from '../../store/live-corridor';
import {forgetRoad} from '../filters/quick-accept';
import type {CorridorTools} from './corridor-tools';

type FoundRoad = RouteCorridor & Pick<CorridorRoutes, 'fromLocalCache'>;

/** Sets out on a road, and leaves it. */
export function createActivation({outside: {toast}, saved, life, server, traffic, state}: CorridorTools) {
  const {getCachedCorridorRoute, putCachedCorridorRoute} = saved.disk;
  let isActivating = false;
  /** The driver has stopped while the road was being found. */
  let isCalledOff = false;

  const describeRequest = ({originName, destName, origin, dest, maxCorridorWidthKm}: CorridorWay) => ({
    originName,
    destName,
    origin,
    dest,
    maxCorridorWidthKm,
    customPlaces: saved.getState().customCorridorPlaces,
    serverBaseUrl: server.baseUrl(),
  });

  /** A straight line is no choice of the driver's: the phone may remember the real road. */
  async function findRoad(wanted: LiveCorridorActivation): Promise<FoundRoad> {
    const {prebuiltCorridor: chosen, originName, destName} = wanted;
    if (chosen && chosen.points.length > 1 && chosen.source !== 'offline-straight') {
      putCachedCorridorRoute(chosen);
      return {...chosen, originName, destName};
    }
    const put = (road: RouteCorridor) => {
      if (!life.over) putCachedCorridorRoute(road); // The phone may have been emptied meanwhile.
    };
    const localCache = {get: getCachedCorridorRoute, put};
    return fetchSmartRouteCorridor({...describeRequest(wanted), localCache});
  }

  function changeRoad(liveCorridor: PersistedLiveCorridor | null, drivenRoad: PersistedLiveCorridor | null = null) {
    state.setState({drivenRoad});
    saved.change(before => ({...before, liveCorridor, uiSettings: forgetRoad(before.uiSettings)}));
  }

  /** Gives the road with the places that are known beside it. */
  function setOut(road: RouteCorridor, wanted: LiveCorridorActivation): RouteCorridor {
    const {maxCorridorWidthKm, maxBacktrackKm, skipPassedModes, maxDetourKm} = wanted;
    const {detourCheckMode, minPriceVnd, autoAccept} = wanted;
    const corridor = withOwnPlaces(road, saved.getState().customCorridorPlaces, maxCorridorWidthKm);
    const liveCorridor = {
      corridor,
      maxCorridorWidthKm,
      maxBacktrackKm,
      skipPassedModes,
      maxDetourKm,
      detourCheckMode,
      verifyDetourViaServer: detourCheckMode !== 'off',
      ...(minPriceVnd && {minPriceVnd}),
      autoAccept,
      allowUnknownLocation: true,
      movedAtMs: Date.now(),
    };
    changeRoad(liveCorridor);
    return corridor;
  }

  return {
    /** True once the app follows the road; otherwise the driver has been told why not. */
    async handleActivateLiveCorridor(wanted: LiveCorridorActivation): Promise<boolean> {
      if (isActivating) return false;
      isActivating = true;
      isCalledOff = false;
      try {
        if (!(await traffic.ensureSmartCorridorGps()) || life.over) return false;
        state.setState({liveCorridorBusy: true});
        const {fromLocalCache, ...road} = await findRoad(wanted);
        if (life.over || isCalledOff) return false;
        toast(describeRoad(setOut(road, wanted), fromLocalCache));
        return true;
      } catch (error) {
        if (!life.over) toast(toDriverFriendlyErrorVi(error, FAILED), 'error');
        return false;
      } finally {
        isActivating = false;
        if (!life.over) state.setState({liveCorridorBusy: false});
      }
    },

    handleDeactivateLiveCorridor() {
      isCalledOff = true;
      changeRoad(null);
      toast('Đã dừng chế độ bắt cuốc theo tuyến đang chạy.');
    },

    /** The driver need not stop a road that he has driven: his filters find the rides home. */
    finishRoad: () => changeRoad(null, saved.getState().liveCorridor),

    /** Often enough to know after a restart how long the car has stood. */
    noteMove(now: number) {
      const road = saved.getState().liveCorridor;
      if (road && Math.abs(now - (road.movedAtMs ?? 0)) > NOTE_MS)
        saved.change(before => ({...before, liveCorridor: {...road, movedAtMs: now}}));
    },

    /** Always asked anew: the phone remembers only the road that was driven last. */
    async fetchCorridorAlternatives(way: CorridorWay): Promise<readonly RouteCorridor[]> {
      return (await fetchSmartRouteCorridorAlternatives({...describeRequest(way), skipLocalCache: true})).routes;
    },
  };
}

const NOTE_MS = 10 * MINUTE_MS;

const FAILED = 'Không bật được chế độ chạy tuyến lúc này, vui lòng thử lại.';

function describeRoad(road: RouteCorridor, isRemembered = false): string {
  const {originName, destName, totalKm, viaSummary, source, places = []} = road;
  const facts = [
    // First, as a long toast is cut off: a road that is only a straight line finds other customers.
    isRemembered ? 'từ bộ nhớ máy (0 ms)' : source === 'offline-straight' ? 'ngoại tuyến' : 'đường thực tế',
    `${totalKm} km`,
    viaSummary,
    places.length > 0 && `${places.length} điểm đường/làng`,
  ];
  return `✓ Đã bật chạy tuyến ${originName} → ${destName} (${facts.filter(Boolean).join(' · ')}).`;
}
