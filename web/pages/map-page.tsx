/*
 * Feeds the driving map screen from a road and zones of the local server instead of a live
 * position. On mount the car is put at one spot on the road, and its zones, speed limit and road
 * name are worked out once. Each render then combines that result with the page's own state and
 * the words in the address to form the screen's props. The handlers write to that state, so
 * settings, votes, camera and GPS buttons have a visible effect, while actions that would leave
 * the page only show a toast.
 */
import {useMemo, useState} from 'react';
import {getSpeedLimitKmh, ROADS, spotAt, stretchAt} from '../../peers/server/roads';
import {makeZones} from '../../peers/server/zones';
import {evaluateOwnRoad} from '../../src/core/geo/own-road';
import {findLeadZone, findSpeedLimit, listShownZones} from '../../src/core/traffic/lead-zone';
import {fromMapCategoryFilter, toMapCategoryFilter} from '../../src/core/traffic/zone-kinds';
import {DrivingMapScreen} from '../../src/screens/traffic/driving-map-screen';
import type {DrivingMapHandlers, DrivingMapProps, ZoneVote} from '../../src/screens/traffic/props';
import {DEFAULT_TRAFFIC_SETTINGS, type TrafficSettings} from '../../src/store/driver-settings';
import {useOverlayToast} from '../../src/ui/toast';
import {scene, shows} from '../scene';
import {makeCard} from './rides-page';
import {SampleScreen} from './sample-page';

/**
 * May be undefined when the list is empty; drive checks that before anything is drawn.
 */
const road = ROADS[0];

/** Half a kilometre before the school, or wherever the address says. */
function findKm(zones: ReturnType<typeof makeZones>): number {
  // Takes precedence over the zones, and is used as it stands: km=3 puts the car at 3. An absent
  // or empty value falls through to the search below.
  const given = scene().get('km');
  if (given) return Number(given);
  const kind = shows('school') ? 'school_zone' : 'speed_camera';
  // The prefix keeps zones of other roads out, since their distances would be measured along
  // another line.
  const zone = zones.find(({id, kind: own}) => own === kind && id.startsWith(`${road?.id}-`));
  // The last dash-separated piece of the zone id is its kilometre: an id ending in -12 gives 12 -
  // 0.526 = 11.474. Without a matching zone the car stands at 1 - 0.526 = 0.474.
  return Number(zone?.id.split('-').at(-1) ?? 1) - 0.526;
}

/**
 * The driving map in each of its states. In the address, `km` says how far the car has come, and `show` what else there
 * is to see: `off`, `waiting`, `stale` (with `unlocated`: location is switched off), `fast`, `school`, `hidden`, `trip`,
 * `corridor`, `floating`, `flat`, `north`, `saving` power, and `failing` reports.
 */
export function MapPage() {
  const {showToast} = useOverlayToast();
  // Later spreads win over the defaults. The tolerance of 5 under fast is less than the 8.4 by
  // which the car then exceeds the limit.
  const [settings, setSettings] = useState<TrafficSettings>({
    ...DEFAULT_TRAFFIC_SETTINGS,
    ...(shows('fast') && {overspeedToleranceKmh: 5}),
    ...(shows('hidden') && {mapCategories: {camera: false, speed: false, toll: false, community: false}}),
  });
  const [gpsRunning, setGpsRunning] = useState(!shows('off'));
  const [voiceWarningsEnabled, setVoice] = useState(true);
  const [hudVisible, setHudVisible] = useState(shows('floating'));
  const [votes, setVotes] = useState<ReadonlyMap<string, ZoneVote>>(new Map());
  const [rides, setRides] = useState(() =>
    shows('trip') ? [makeCard({text: 'Cầu Giấy đi Nội Bài 320k 8h30 0912345678'}, 0)] : [],
  );
  const [camera, setCamera] = useState({headingUp: !shows('north'), is3D: !shows('flat')});

  // Computed once per mount, so the car stays put while state changes. A new km in the address
  // takes effect only when the page mounts again.
  const {car, evaluation, limitKmh, roadName} = useMemo(drive, []);
  // Stopping the GPS by hand leaves the car on the map unless the address says off. Under off, a
  // successful start brings the car in; under waiting it stays lost whatever is pressed.
  const isLost = shows('waiting') || (!gpsRunning && shows('off'));
  const nearbyZones = isLost ? [] : evaluation.zones;
  // Only an explicit false hides school zones; an unset schoolZoneEnabled counts as on.
  const shownZones = useMemo(
    () =>
      listShownZones(nearbyZones, toMapCategoryFilter(settings.mapCategories), settings.schoolZoneEnabled !== false),
    [nearbyZones, settings],
  );

  // State is changed through updater functions or plain values, never read from the closure, so
  // the handlers can stay the same object across renders.
  const handlers = useMemo((): DrivingMapHandlers => {
    // Waits 700 ms before answering, long enough to see the screen while a report or vote is
    // pending.
    const answer = async () => {
      await new Promise(resolve => setTimeout(resolve, 700));
      return shows('failing') ? {ok: false, message: 'Hệ thống đang bận, vui lòng thử lại sau ít phút.'} : {ok: true};
    };
    return {
      async onRequestLocationAndStart() {
        // Under failing the start is refused: gpsRunning goes to false and the caller is told so.
        setGpsRunning(!shows('failing'));
        return !shows('failing');
      },
      onStopGps: () => setGpsRunning(false),
      onToggleVoiceWarnings: () => setVoice(on => !on),
      onToggleHud: () => setHudVisible(on => !on),
      onOpenOverlaySettings: () => showToast('Mở cài đặt hiển thị nổi'),
      onOpenExternalMaps: () => showToast('Google Maps'),
      onReportCommunityAlert: answer,
      async onVoteZone(zoneId, vote) {
        const result = await answer();
        // A refused vote leaves the map untouched. The Map is copied because React would not
        // redraw for the same one changed in place.
        if (result.ok) setVotes(before => new Map(before).set(zoneId, vote));
        return result;
      },
      onChangeCategoryFilter: filter =>
        setSettings(before => ({...before, mapCategories: fromMapCategoryFilter(filter)})),
      onUpdateTrafficSettings: setSettings,
      onToggleAutoHudOnNavigate: autoHudOnNavigate => setSettings(before => ({...before, autoHudOnNavigate})),
      onTestTrafficVoice: () => showToast('Thử loa'),
      onSetCameraMode: (headingUp, is3D) => setCamera({headingUp, is3D}),
      onRecenterMap() {},
      onZoomMap() {},
      onCompleteRide: () => setRides([]),
      onCallPhone: phone => showToast(`Gọi ${phone}`),
      onOpenMaps: () => showToast('Bản đồ'),
    };
  }, [showToast]);

  // With a limit of 50 the car drives at 48, or at 58.4 under fast. The lead zone is sought among
  // the shown zones, so hiding categories can also change the speed limit displayed. Power saving
  // forces the flat view but leaves the camera state as it was.
  const props: DrivingMapProps = {
    car: isLost ? null : car,
    speedKmh: isLost ? 0 : shows('fast') ? limitKmh + 8.4 : limitKmh - 2,
    gpsRunning,
    gpsStale: shows('stale'),
    locationServiceEnabled: !shows('unlocated'),
    hudVisible,
    overlayPermissionGranted: true,
    nearbyZones,
    shownZones,
    speedLimitKmh: isLost
      ? null
      : findSpeedLimit(evaluation.currentRoadSpeedLimit, findLeadZone(shownZones), settings.warningDistanceM),
    roadName: isLost ? null : roadName,
    votes,
    corridorLine: shows('corridor') ? (road?.line.points ?? []) : [],
    activeAcceptedRides: rides,
    trafficSettings: settings,
    voiceWarningsEnabled,
    powerSaverMode: shows('saving'),
    headingUp: camera.headingUp,
    is3D: camera.is3D && !shows('saving'),
    handlers,
  };
  return (
    <SampleScreen>
      <DrivingMapScreen {...props} />
    </SampleScreen>
  );
}

/** Along the first road of the local server, among its zones. */
function drive() {
  // Also narrows road to a defined value for the calls below.
  if (!road) throw new Error('The local server has no road');
  const zones = makeZones(Date.now());
  const km = findKm(zones);
  const car = spotAt(road, km);
  const limitKmh = getSpeedLimitKmh(road, km);
  const evaluation = evaluateOwnRoad(zones, car.lat, car.lng, car.bearingDeg, limitKmh);
  return {car, evaluation, limitKmh, roadName: stretchAt(road, km).name};
}
