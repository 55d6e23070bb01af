import type {GeoPoint} from '../../core/geo/geo-math';
import type {NearbyRoadgraphZone} from '../../core/geo/nearby-zones';
import type {MapCategoryFilter, ZoneKind} from '../../core/traffic/zone-kinds';
import type {RideCard} from '../../ride/ride-card';
import type {TrafficSettings} from '../../store/driver-settings';

export interface CarOnMap extends GeoPoint {
  bearingDeg: number;
}

export type ZoneVote = 'confirm' | 'dismiss';

/** All that the driving map shows. */
export interface DrivingMapProps {
  /** Null until it is found. */
  car: CarOnMap | null;
  speedKmh: number;
  gpsRunning: boolean;
  /** No fresh fix comes in. */
  gpsStale: boolean;
  /** For all apps, in the phone's settings. */
  locationServiceEnabled: boolean;
  /** The floating display is there, and may be. */
  hudVisible: boolean;
  overlayPermissionGranted: boolean;

  nearbyZones: readonly NearbyRoadgraphZone[];
  /** Those that the driver wants to see. */
  shownZones: readonly NearbyRoadgraphZone[];
  speedLimitKmh: number | null;
  roadName: string | null;
  /** What the driver said of a zone. */
  votes: ReadonlyMap<string, ZoneVote>;
  /** The road that he has told the app to follow; empty without one. */
  corridorLine: readonly GeoPoint[];
  /** The newest first. */
  activeAcceptedRides: readonly RideCard[];

  trafficSettings: TrafficSettings;
  voiceWarningsEnabled: boolean;
  powerSaverMode: boolean;
  headingUp: boolean;
  /** Never while power is saved. */
  is3D: boolean;

  /** The same object from one drawing to the next. */
  handlers: DrivingMapHandlers;
}

/** What came of a report or a vote; the message is for the driver. */
export interface Outcome {
  ok: boolean;
  message?: string;
  deduplicated?: boolean;
}

/** How a short notice on the map is meant. */
export type FeedbackTone = 'good' | 'bad';

export interface DrivingMapHandlers {
  /** False when the phone may not tell where the car is. */
  onRequestLocationAndStart(): Promise<boolean>;
  onStopGps(): void;
  onToggleVoiceWarnings(): void;
  onToggleHud(): void;
  onOpenOverlaySettings(): void;
  onOpenExternalMaps(): void;
  onReportCommunityAlert(kind: ZoneKind): Promise<Outcome>;
  onVoteZone(zoneId: string, vote: ZoneVote): Promise<Outcome>;
  onChangeCategoryFilter(filter: MapCategoryFilter): void;
  onUpdateTrafficSettings(settings: TrafficSettings): void;
  onToggleAutoHudOnNavigate(isOn: boolean): void;
  onTestTrafficVoice(): void;
  onSetCameraMode(headingUp: boolean, is3D: boolean): void;
  onRecenterMap(): void;
  onZoomMap(step: 1 | -1): void;
  onCompleteRide(card: RideCard): void;
  onCallPhone(phone: string): void;
  onOpenMaps(card: RideCard): void;
}
