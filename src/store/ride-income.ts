import {finite, positive} from '../base/guards';
import type {RideRecord} from './ride-record';

export interface PeriodRideStats {
  totalCount: number;
  /** Completed ones included, as in the sums. */
  acceptedCount: number;
  completedCount: number;
  grossVnd: number;
  commissionVnd: number;
  netVnd: number;
}

/** Rides received in "today", "7d" or "30d"; any other period is all time. Recalled and cancelled ones never count. */
export function computePeriodRideStats(rides: readonly RideRecord[], period: string, nowMs?: number): PeriodRideStats {
  const start = startOf(period, finite(nowMs) ?? Date.now());
  const counted = rides.filter(ride => ride.receivedAtMs >= start && !ride.recalled && !ride.cancelled);
  const accepted = counted.filter(ride => ride.status === 'ACCEPTED' || ride.status === 'COMPLETED');
  const grossVnd = sum(accepted.map(ride => ride.priceVnd));
  const commissionVnd = sum(accepted.map(ride => ride.commissionVnd));
  return {
    totalCount: counted.length,
    acceptedCount: accepted.length,
    completedCount: accepted.filter(ride => ride.status === 'COMPLETED').length,
    grossVnd,
    commissionVnd,
    netVnd: grossVnd - commissionVnd,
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

const DAYS = new Map([
  ['7d', 7],
  ['30d', 30],
]);

const startOf = (period: string, nowMs: number) =>
  period === 'today' ? new Date(nowMs).setHours(0, 0, 0, 0) : nowMs - (DAYS.get(period) ?? Infinity) * 86_400_000;

const sum = (amounts: unknown[]) => amounts.reduce<number>((total, amount) => total + (positive(amount) ?? 0), 0);
