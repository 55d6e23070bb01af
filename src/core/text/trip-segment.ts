import type {NoiseReasonCode} from './is-it-a-ride/noise';
import type {ExcludedVehicle, FuelType} from './people-and-cars/vehicles';
import type {LocationHit} from './places/location-hits';
import type {UrgencyLabel} from './time/urgency';

/** One ride offer, as understood. Never changed after it was made; a missing flag is false, a missing number not stated. */
export interface TripSegment {
  /** The offer as typed. */
  rawSegment: string;
  /** Its ride form. */
  normalizedText: string;
  originId: string | null;
  destId: string | null;
  /** The place that the offer names, where the dictionary knows the one around it, "Kiến An" of Hải Phòng, or none. */
  originSpot?: string;
  destSpot?: string;
  /** The ends that only the map of all communes knows: other places may be called so, and people. */
  endsOnMap?: string[];
  waypointIds: string[];
  hasWaypointStop: boolean;
  allLocationIds: string[];
  /** In text order; their offsets index normalizedText. */
  locationHits: LocationHit[];
  priceVnd: number | null;
  allPricesVnd: number[];
  /** Typed with this offer. One that a list tells for all its rides stands with the last of them, or with none. */
  phoneNumbers: string[];
  commissionVnd: number | null;
  distanceKm: number | null;
  /** The distance comes from the two places, not from the text. */
  distanceEstimated: boolean;
  pricePerKmVnd: number | null;
  departureMinute: number | null;
  departureEndMinute?: number;
  departureIsBeforeHour?: true;
  /** The first moment of the day that the offer names, where that is not its own. */
  departureDayMs?: number;
  /** Within it the offer leaves that names a part of the day, and no hour: "chiều nay". */
  departurePart?: {fromMs: number; toMs: number};
  waitHours: number | null;
  isImmediate: boolean;
  isRoundTrip: boolean;
  /** How many of them a round trip takes: "2n1đ". */
  nights?: number;
  passengerCount?: number;
  /** The smallest car that is accepted. */
  seatCount: number | null;
  acceptedSeatCounts?: number[];
  /** The whole car is hired. */
  isCharter?: true;
  isBackSeatCharter?: true;
  isSharedSeat: boolean;
  isParcelOrDelivery: boolean;
  isDocumentParcel?: true;
  urgencyLabel?: UrgencyLabel;
  urgencyMaxWaitMinutes?: number;
  isFullExpressway?: true;
  isBankTransfer?: true;
  isEmptyCarPost: boolean;
  excludedVehicles?: ExcludedVehicle[];
  requiredFuelType: FuelType | null;
  excludedFuelType: FuelType | null;
  isTruckOrPickup: boolean;
  isFreeCommission: boolean;
  isDirectNoConsolidate: boolean;
  isNoiseOrTaken: boolean;
  noiseReason: NoiseReasonCode | null;
}
