/** What other rooms may use. */
export const CORE_VERSION = '0.1.0';

export {buildVisualRouteFilter, type VisualRouteFilterInput} from './filters/build-visual-route-filter';
export {
  hasScheduleConflict,
  isMinuteInWindow,
  isSenderBlocked,
  matchesEnabledGroup,
  matchesNormalizedKeyword,
} from './filters/conditions';
export {CrossGroupOfferTracker, type OfferComparison, type TrackedOffer} from './filters/cross-group-offers';
export {
  type FilterEvaluationContext,
  type FilterMatch,
  processIncomingTripMessage,
  type TripEvaluationResult,
} from './filters/evaluate-message';
export {MessageDeduplicator} from './filters/message-deduplicator';
export {computeOfferFingerprint, normalizeGroupName, type OfferFingerprint} from './filters/offer-fingerprint';
export type {FilterRejectReason} from './filters/reject-reasons';
export {type ReplyRouteContext, renderReplyTemplate} from './filters/reply-template';
export type {BookedSlot, RouteFilter, TimeWindow, TripKindFilter} from './filters/route-filter';
export {SAMPLE_TEST_MESSAGES} from './filters/sample-messages';
export {instantiateTemplatePack, ROUTE_TEMPLATE_PACKS} from './filters/template-packs';
export {
  type GeoPlace,
  getVnOldAddressAtlas,
  type PlaceQuery,
  type PlaceSpan,
  type VnOldAddressAtlas,
} from './geo/address-atlas';
export {buildRouteCorridor, type RouteCorridorInput} from './geo/build-route-corridor';
export {type CorridorCandidateChoice, disambiguateCandidateOnCorridor} from './geo/choose-corridor-place';
export {
  type CorridorPlace,
  type CorridorProjection,
  type CorridorSource,
  type CustomCorridorPlace,
  isVehicleOnMotorwaySegment,
  type MotorwaySegment,
  projectPointOntoCorridor,
  type RouteCorridor,
} from './geo/corridor-geometry';
export {collectCorridorPlaces} from './geo/corridor-places';
export {
  type CorridorTripEvaluation,
  type CorridorTripInput,
  type CorridorTripStatus,
  type CorridorVehicle,
  DEFAULT_LIVE_CORRIDOR_CONFIG,
  evaluateCorridorTrip,
  type LiveCorridorConfig,
} from './geo/corridor-trip';
export {
  applyRoadDetourVerification,
  type DetourCheckMode,
  type RoadDetourFigures,
  resolveDetourCheckMode,
  shouldRunStage2RoadDetourCheck,
} from './geo/detour-check';
export {angularDiffDeg, computeBearingDeg, type GeoPoint, haversineDistanceKm} from './geo/geo-math';
export {normalizeVnGeoText} from './geo/geo-text';
export {CONTEXT_VN_ABBREVIATIONS} from './geo/geo-words';
export {type FolkLandmark, getVnFolkLandmarks} from './geo/landmarks';
export {
  computeHaversineMeters,
  computeOfflineNearbyZones,
  type NearbyRoadgraphZone,
  type RoadgraphEvaluation,
  type RoadgraphZone,
} from './geo/nearby-zones';
export {splitOriginDestPhrases, type TripPhrases} from './geo/trip-phrases';
export {DEFAULT_VN_LOCATION_CLUSTERS, type LocationCluster, resolveLocationClusterTerms} from './places/clusters';
export {
  getDefaultLocationDictionary,
  type LocationDictionary,
  type LocationEntry,
} from './places/location-dictionary';
export type {
  ReplyCommand,
  ReplyResult,
  RideSource,
  RideSourceCapabilities,
  RideSourceGroup,
  RideSourceKind,
  RideSourceMessage,
  RideSourceStatus,
} from './ride-source';
export type {LocationHit} from './text/location-hits';
export type {NoiseReasonCode} from './text/noise';
export {classifyPricePerKmTier, parseTripSegment} from './text/parse-trip-segment';
export {normalizeRideText, stripVietnameseDiacritics} from './text/ride-text';
export {normalizeVietnameseRideText} from './text/speech-transcript';
export {splitTripMessage} from './text/split-trip-message';
export type {TripSegment} from './text/trip-segment';
export type {UrgencyLabel} from './text/urgency';
export type {ExcludedVehicle, FuelType} from './text/vehicles';
