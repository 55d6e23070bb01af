import {finite, positive} from '../base/guards';
import {isMine, isRecalled, isUnanswered, type RideRecord, SAMPLE_GROUP_ID} from './ride-record';

export interface RideStats {
  /** Completed ones included, as in the sums. */
  acceptedCount: number;
  completedCount: number;
  grossVnd: number;
  commissionVnd: number;
  netVnd: number;
}

export const EMPTY_RIDE_STATS: RideStats = {
  acceptedCount: 0,
  completedCount: 0,
  grossVnd: 0,
  commissionVnd: 0,
  netVnd: 0,
};

/** What the rides that count have brought. */
export function computeFilteredRideStats(rides: readonly RideRecord[]): RideStats {
  const counted = rides.filter(isCounted);
  const grossVnd = sum(counted.map(ride => ride.priceVnd));
  const commissionVnd = sum(counted.map(ride => ride.commissionVnd));
  return {
    acceptedCount: counted.length,
    completedCount: counted.filter(ride => ride.status === 'COMPLETED').length,
    grossVnd,
    commissionVnd,
    netVnd: grossVnd - commissionVnd,
  };
}

/** It is the driver's, nobody has called it off, and he has surely driven it. */
export const isCounted = (ride: RideRecord): boolean => mayCount(ride) && !isRecalled(ride) && !isUnanswered(ride);

/** Where its offer was deleted, or nobody has answered the app, he may have driven it all the same: then he marks it. */
export const mayCount = (ride: RideRecord): boolean => isMine(ride.status) && isReal(ride);

const isReal = ({cancelled, groupId}: RideRecord) => !cancelled && groupId !== SAMPLE_GROUP_ID;

/** The first instant of "today", or of so many times 24 hours; any other period is all time. */
export const computePeriodCutoffMs = (period: string, nowMs: number): number =>
  period === 'today' ? new Date(nowMs).setHours(0, 0, 0, 0) : nowMs - (DAYS.get(period) ?? Infinity) * 86_400_000;

const DAYS = new Map([
  ['7d', 7],
  ['30d', 30],
]);

export interface PeriodRideStats extends RideStats {
  /** Offers that the driver let pass included. */
  totalCount: number;
}

/** Of the rides received in the period. */
export function computePeriodRideStats(rides: readonly RideRecord[], period: string, nowMs?: number): PeriodRideStats {
  const start = computePeriodCutoffMs(period, finite(nowMs) ?? Date.now());
  const received = rides.filter(ride => ride.receivedAtMs >= start);
  return {
    totalCount: received.filter(ride => isReal(ride) && !isRecalled(ride)).length,
    ...computeFilteredRideStats(received),
  };
}

export interface DailyRideStats {
  matchedToday: number;
  acceptedToday: number;
  estimatedAcceptedVnd: number;
}

export function computeDailyRideStats(rides: readonly RideRecord[], nowMs?: number): DailyRideStats {
  const today = computePeriodRideStats(rides, 'today', nowMs);
  return {
    matchedToday: today.totalCount,
    acceptedToday: today.acceptedCount,
    estimatedAcceptedVnd: today.grossVnd,
  };
}

const sum = (amounts: unknown[]) => amounts.reduce<number>((total, amount) => total + (positive(amount) ?? 0), 0);
