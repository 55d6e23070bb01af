/*
 * Joins the driving map to the app. The props mix raw traffic state with values that the traffic
 * part works out when asked, such as the car's position and the speed limit, and add the road
 * being driven and the rides still to pick up. What the driver does on the map goes back through
 * handlers to the traffic, corridor and ride parts.
 */
import {useState} from 'react';
import {DrivingMapScreen} from '../../screens/traffic/driving-map-screen';
import type {DrivingMapHandlers, DrivingMapProps} from '../../screens/traffic/props';
import type {App} from '../compose';
import {useApp} from './use-app';

export function MapTab({app}: {app: App}) {
  const [handlers] = useState(() => createHandlers(app));
  return <DrivingMapScreen {...useApp(app, pickMap)} handlers={handlers} />;
}

function pickMap({saved, traffic, rides}: App): Omit<DrivingMapProps, 'handlers'> {
  const {status, nearbyZones, roadName, votes, headingUp, is3D} = traffic.state.getState();
  const {trafficSettings, uiSettings, liveCorridor} = saved.getState();
  // Power saving overrules the 3D view: with is3D and powerSaverMode both true the screen gets
  // false. The choice itself is left alone in the traffic state, so 3D returns once power saving
  // is off.
  const {powerSaverMode} = uiSettings;
  return {
    car: traffic.carPosition(),
    speedKmh: status.lastSpeedKmh,
    gpsRunning: status.gpsRunning,
    gpsStale: Boolean(status.gpsStale),
    locationServiceEnabled: status.locationServiceEnabled,
    hudVisible: status.hudVisible,
    overlayPermissionGranted: status.overlayPermissionGranted,

    nearbyZones,
    shownZones: traffic.shownZones(),
    speedLimitKmh: traffic.speedLimitKmh(),
    roadName,
    votes,
    corridorLine: liveCorridor?.corridor.points ?? NO_LINE,
    activeAcceptedRides: rides.ridesToPickUp(),

    trafficSettings,
    voiceWarningsEnabled: traffic.isVoiceOn(),
    powerSaverMode,
    headingUp,
    is3D: is3D && !powerSaverMode,
  };
}

/**
 * Shared, so that the line keeps its identity while no corridor is live. It may stand below
 * pickMap because that runs only after the module has loaded.
 */
const NO_LINE: DrivingMapProps['corridorLine'] = [];

/**
 * GPS is started through traffic but stopped through corridor, which warns a driver with a live
 * corridor by a toast; without a corridor no toast comes. Binding onStopGps to traffic would
 * bypass that method.
 */
const createHandlers = ({traffic, corridor, rides}: App): DrivingMapHandlers => ({
  onRequestLocationAndStart: traffic.handleRequestLocationAndStart,
  onStopGps: corridor.stopGps,
  onToggleVoiceWarnings: traffic.toggleVoiceWarnings,
  onToggleHud: () => void traffic.handleToggleFloatingHud(),
  onOpenOverlaySettings: traffic.openOverlaySettings,
  onOpenExternalMaps: traffic.openExternalMaps,
  onReportCommunityAlert: traffic.handleReportCommunityAlert,
  onVoteZone: traffic.handleVoteTrafficZone,
  onChangeCategoryFilter: traffic.changeCategoryFilter,
  onUpdateTrafficSettings: traffic.handleUpdateTrafficSettings,
  onToggleAutoHudOnNavigate: traffic.handleToggleAutoHudOnNavigate,
  onTestTrafficVoice: traffic.testTrafficVoiceWarning,
  onSetCameraMode: traffic.setCameraMode,
  onRecenterMap: traffic.recenterMap,
  onZoomMap: traffic.zoomMap,
  onCompleteRide: rides.handleCompleteRide,
  onCallPhone: phone => void rides.handleCallPhone(phone),
  onOpenMaps: rides.handleOpenFullRouteMaps,
});
