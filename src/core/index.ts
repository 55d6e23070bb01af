/** What other rooms may use. */
export const CORE_VERSION = '0.1.0';

export {DEFAULT_VN_LOCATION_CLUSTERS, type LocationCluster, resolveLocationClusterTerms} from './places/clusters';
export {
  getDefaultLocationDictionary,
  type LocationDictionary,
  type LocationEntry,
} from './places/location-dictionary';
export type {LocationHit} from './text/location-hits';
export type {NoiseReasonCode} from './text/noise';
export {classifyPricePerKmTier, parseTripSegment} from './text/parse-trip-segment';
export {normalizeRideText, stripVietnameseDiacritics} from './text/ride-text';
export {normalizeVietnameseRideText} from './text/speech-transcript';
export {splitTripMessage} from './text/split-trip-message';
export type {TripSegment} from './text/trip-segment';
export type {UrgencyLabel} from './text/urgency';
export type {ExcludedVehicle, FuelType} from './text/vehicles';
