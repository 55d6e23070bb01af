import {pruneMap, setNewest} from '../../base/newest-last';
import {computeHaversineMeters, type RoadgraphEvaluation, type RoadgraphZone} from '../../core/geo/nearby-zones';
import {evaluateOwnRoad} from '../../core/geo/own-road';
import type {ZoneKind} from '../../core/traffic/zone-kinds';
import {mergeOfflineZones} from '../../device/offline-zones';
import type {CommunityReportResult, ZoneVote, ZoneVoteResult} from '../../server/cloud-records';
import {sanitizeCachedRoadgraphZones} from '../../store/road-zone-cache';
import type {CarPosition, Position} from './position';
import type {TrafficTools} from './traffic-tools';

const RADIUS_M = 15_000;
const MAX_VOTES = 300;

/** What lies around the car, and what drivers tell each other of it. */
export function createZones(
  {outside: {hudAdapter}, saved, server, life, state}: TrafficTools,
  {carPosition, followedCar}: Position,
  hearEvaluation: (evaluation: RoadgraphEvaluation, car: CarPosition) => void,
  hearOwnReport: (zoneId: string) => void,
) {
  /** Counts the evaluations, the server's and the phone's own: only the one that began last is taken. */
  let newest = 0;
  let isEvaluating = false;
  /** What the server told last. */
  let serverZones: readonly RoadgraphZone[] = [];
  /** Drivers have voted them away, whoever still tells of them. */
  const gone = new Set<string>();

  function apply(evaluation: RoadgraphEvaluation, car: CarPosition) {
    const {zones, currentRoadSpeedLimit, currentRoadName} = evaluation;
    state.setState({nearbyZones: zones, roadLimitKmh: currentRoadSpeedLimit, roadName: currentRoadName});
    hearEvaluation(evaluation, car);
  }

  const seeFrom = ({lat, lng, bearingDeg, speedKmh}: CarPosition, zones: readonly RoadgraphZone[]) =>
    evaluateOwnRoad(
      gone.size > 0 ? zones.filter(({id}) => !gone.has(id)) : zones,
      lat,
      lng,
      bearingDeg,
      speedKmh,
      RADIUS_M,
    );

  /** By what the server, the last days and the phone itself know, in this order. */
  function judgeRoad(car: CarPosition, phoneZones: readonly RoadgraphZone[]) {
    const remembered = mergeOfflineZones(phoneZones, saved.disk.loadRoadgraphNear(car.lat, car.lng));
    apply(seeFrom(car, mergeOfflineZones(remembered, serverZones)), car);
  }

  async function evaluateLocalOfflineRoadgraph(car: CarPosition) {
    if (isEvaluating) return; // A slow phone would never come to an end.
    isEvaluating = true;
    const own = ++newest;
    const phoneZones = await hudAdapter.getOfflineZonesNearAsync(car.lat, car.lng, RADIUS_M, 120);
    isEvaluating = false;
    if (!life.over && own === newest) judgeRoad(car, phoneZones);
  }

  async function refreshNearbyTraffic(car: CarPosition) {
    const own = ++newest;
    const {lat, lng, bearingDeg, speedKmh} = car;
    const answer = await server.cloudClient().fetchRoadgraphZones(lat, lng, bearingDeg, speedKmh, RADIUS_M);
    if (life.over) return;
    const zones = sanitizeCachedRoadgraphZones(answer.zones);
    const isUsable = answer.zones.length > 0 ? zones.length > 0 : answer.totalDatabaseCount > 0;
    if (isUsable) {
      forgetEnded(car, zones);
      serverZones = zones;
      saved.disk.saveRoadgraphCell(lat, lng, zones);
    }
    if (own !== newest) return;
    if (!isUsable) return evaluateLocalOfflineRoadgraph(car);
    const {currentRoadSpeedLimit, currentRoadName} = answer;
    apply({...seeFrom(car, zones), currentRoadSpeedLimit, currentRoadName}, car);
  }

  /** What drivers reported, and others have voted away meanwhile: the server tells of it no more. */
  function forgetEnded(car: CarPosition, told: readonly RoadgraphZone[]) {
    const distanceTo = (zone: RoadgraphZone) => computeHaversineMeters(car.lat, car.lng, zone.lat, zone.lng);
    const ids = new Set(told.map(({id}) => id));
    const reachM = told.length > 0 ? Math.max(...told.map(distanceTo)) : RADIUS_M;
    for (const zone of saved.disk.loadRoadgraphNear(car.lat, car.lng)) {
      if (!zone.verified && !ids.has(zone.id) && distanceTo(zone) < reachM) saved.disk.expireRoadgraphZone(zone.id);
    }
  }

  /** The next evaluation, too, shall know what the server has just told. */
  function changeZone(zoneId: string, change: Partial<RoadgraphZone>) {
    const {nearbyZones} = state.getState();
    const changed = nearbyZones.flatMap(zone => (zone.id === zoneId ? [{...zone, ...change}] : []));
    serverZones = mergeOfflineZones(serverZones, changed);
    state.setState({nearbyZones: nearbyZones.map(zone => changed.find(({id}) => id === zone.id) ?? zone)});
  }

  function dropZone(zoneId: string) {
    gone.add(zoneId);
    saved.disk.expireRoadgraphZone(zoneId);
    const zone = state.getState().nearbyZones.find(({id}) => id === zoneId);
    // The phone's own database would bring it back after a restart.
    if (zone) void hudAdapter.saveLocalOfflineZoneAsync({...zone, expiresAtMs: Date.now()});
    state.setState(({nearbyZones}) => ({nearbyZones: nearbyZones.filter(({id}) => id !== zoneId)}));
  }

  return {
    judgeRoad,
    evaluateLocalOfflineRoadgraph,
    refreshNearbyTraffic,
    /** Whatever is under way comes too late. */
    dropEvaluations: () => void newest++,

    /** Tells the drivers behind what is here. */
    async handleReportCommunityAlert(kind: ZoneKind): Promise<CommunityReportResult> {
      const car = followedCar();
      if (!car) {
        return {ok: false, message: 'Chưa có tín hiệu GPS hợp lệ, hãy bật định vị rồi báo lại.'};
      }
      const {roadName, roadLimitKmh} = state.getState();
      const result = await server.cloudClient().reportCommunityAlert({
        kind,
        lat: car.lat,
        lng: car.lng,
        bearingDeg: car.bearingDeg,
        roadName: roadName ?? undefined,
        speedLimitKmh: roadLimitKmh ?? undefined,
        deviceId: saved.getState().deviceId,
        authToken: server.token(),
      });
      if (result.zoneId) hearOwnReport(result.zoneId);
      if (result.ok && !life.over) void refreshNearbyTraffic(carPosition() ?? car);
      return result;
    },

    async handleVoteTrafficZone(zoneId: string, vote: ZoneVote): Promise<ZoneVoteResult> {
      const result = await server.cloudClient().voteTrafficZone(zoneId, vote, saved.getState().deviceId);
      if (!result.ok || life.over) return result;
      const votes = new Map(state.getState().votes);
      setNewest(votes, zoneId, vote);
      pruneMap(votes, MAX_VOTES);
      state.setState({votes});
      const {expired, confirmedCount, dismissCount} = result;
      if (expired) dropZone(zoneId);
      else {
        changeZone(zoneId, {
          ...(confirmedCount !== undefined && {confirmedCount}),
          ...(dismissCount !== undefined && {dismissCount}),
        });
      }
      return result;
    },
  };
}
