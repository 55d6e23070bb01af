import type {Stop} from '../next-customer';
import type {TakenRide} from './shared-car';

/** One of the driver's saved filters: which rides he wants, and what to answer. An absent field is no constraint. */
export interface RouteFilter {
  id: string;
  name: string;
  /** Visual filters judge the two ends of a ride, advanced ones its words. */
  mode: 'visual' | 'advanced';
  originIds: string[];
  destIds: string[];
  originTerms?: string[];
  destTerms?: string[];
  originClusterIds?: string[];
  destClusterIds?: string[];
  /** True: an end passed on the way satisfies the filter. False: no stops at all. */
  allowWaypoints?: boolean;
  rejectKeywords?: string[];
  minPriceVnd?: number;
  maxPriceVnd?: number;
  allowUnpriced?: boolean;
  minPricePerKmVnd?: number;
  /** When the driver is free. */
  timeWindows?: TimeWindow[];
  antiReverseEnabled?: boolean;
  autoAccept?: boolean;
  autoAcceptMaxCount?: number | null;
  replyTemplate: string;
  /** Ids or names. */
  enabledGroupIds?: string[];
  blockedSenderIds?: string[];
  blockedSenderNames?: string[];
  allowedVehicleSeats?: number[];
  maxVehicleSeats?: number;
  excludeParcels?: boolean;
  tripKindFilter?: TripKindFilter | null;
  freeCommissionOnly?: boolean;
  wildcardPattern?: string;
  priorityBoost?: number;
  /** Not read when judging: only active filters are judged. */
  enabled?: boolean;
}

export type TripKindFilter = 'all' | 'charter_only' | 'shared_only' | 'parcel_only' | 'round_trip_only';

/** Minutes of the day, both ends included; past midnight when the start is after the end. */
export interface TimeWindow {
  startMinute: number;
  endMinute: number;
}

/** A ride that the driver already took. */
export interface BookedSlot extends TimeWindow {
  label?: string;
  /** The card whose acceptance took the slot. */
  cardId?: string;
  expiresAtMs?: number | null;
  /** It stands for the day that ends with it, and for no other before. */
  isOfOneDay?: boolean;
  /** Where it is known: beside a shared ride there is room for others. */
  ride?: TakenRide | undefined;
  /** Where that ride sets the driver free: he may take somebody who leaves after it. */
  end?: Stop | undefined;
}
