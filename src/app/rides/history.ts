import {MINUTE_MS, startOfDayAfter} from '../../core/pickup-time';
import {leavesAtMs} from '../../ride/one-car';
import type {RideCard} from '../../ride/ride-card';
import {isCancelled, isExpired, isGone} from '../../ride/ride-state';
import type {AppState} from '../../store/app-state';
import {lastPostedAtMs, type RideHistoryPatch, updateRideHistoryItem} from '../../store/ride-history';
import {computeDailyRideStats, computePeriodRideStats} from '../../store/ride-income';
import type {RideRecord} from '../../store/ride-record';
import {remembered} from '../base/remembered';
import type {RideTools} from './ride-tools';

interface HistoryTools extends RideTools {
  /** Lets the cards know how their offers are quoted. */
  findOffers(): void;
}

/** What the driver corrects in his ride book, and its figures. Each stays the same object until it changes. */
export function createHistory({outside: {toast}, saved, clock, list, waiting, findOffers}: HistoryTools) {
  const rides = () => saved.getState().rideHistory;
  const now = () => clock.state.getState().nowTickMs;
  /** The figures of a day change with its rides, at midnight, and where nobody answers the app. */
  const lately = () => now() - (now() % (10 * MINUTE_MS));

  const dailyStats = remembered(computeDailyRideStats);
  const todayStats = remembered((history: readonly RideRecord[], nowMs: number) =>
    computePeriodRideStats(history, 'today', nowMs),
  );
  const pendingCount = remembered(
    ({rideHistory, pinnedCardIds, uiSettings}: AppState, nowMs: number) =>
      rideHistory.filter(
        ride =>
          ride.status === 'PENDING' &&
          !isGone(ride) &&
          (pinnedCardIds.includes(ride.id) || !isExpired(lastPostedAtMs(ride), nowMs, uiSettings.cardExpireMinutes)),
      ).length,
  );
  const acceptedRides = remembered(listAccepted);

  const isGiven = (card: RideCard) => !list.isAskedInVain(card);
  const pickGiven = remembered((all: readonly RideCard[], count: number) => (count > 0 ? all.filter(isGiven) : all));
  /**
   * Those that the driver is to drive: day by day, as he is on his way to the first one, and of each day the newest first.
   * Dispatchers delete an offer as soon as it has its driver.
   */
  const activeAcceptedRides = () => acceptedRides(list.cards(), rides(), startOfDayAfter(now(), 0));

  return {
    updateHistoryItem(id: string, patch: RideHistoryPatch) {
      const change = (history: RideRecord[]) => updateRideHistoryItem(history, id, patch);
      if (patch.status === 'COMPLETED') list.dropRide(id);
      list.changeHistory(change);
      const ride = list.findRecord(id);
      if (!ride) return;
      if ('priceVnd' in patch || 'commissionVnd' in patch) list.changeRide(id, {card: card => agree(card, ride)});
      if (patch.status === 'ACCEPTED' && !list.findCard(id)) {
        list.bringBack(ride);
        findOffers();
      }
    },
    deleteHistoryItem(id: string) {
      if (!id.trim()) return;
      waiting.callOff(id.trim());
      list.strikeOut(id.trim());
      toast('✓ Đã xoá cuốc khỏi lịch sử.');
    },

    dailyStats: () => dailyStats(rides(), lately()),
    todayStats: () => todayStats(rides(), lately()),
    /** Those that the driver can still take. */
    pendingRideBadgeCount: () => pendingCount(saved.getState(), now()),
    activeAcceptedRides,
    /** Of them those whom he picks up: nobody may wait where the app has got no answer, unless there is nothing else. */
    ridesToPickUp() {
      const all = activeAcceptedRides();
      return pickGiven(all, all.filter(isGiven).length); // Of the same rides the app waits for fewer and fewer.
    },
  };
}

/** The terms that the driver knows better than the offer. */
const agree = (card: RideCard, {priceVnd, commissionVnd}: RideRecord): RideCard => ({
  ...card,
  match: {...card.match, segment: {...card.match.segment, priceVnd, commissionVnd: commissionVnd ?? null}},
});

function listAccepted(cards: readonly RideCard[], rides: readonly RideRecord[], today: number): readonly RideCard[] {
  const dayOf = (card: RideCard) => {
    const atMs = leavesAtMs(card);
    return Math.max(today, atMs === undefined ? (card.match.segment.departureDayMs ?? 0) : startOfDayAfter(atMs, 0));
  };
  const accepted = new Set(rides.flatMap(({id, status}) => (status === 'ACCEPTED' ? [id] : [])));
  return cards
    .filter(card => accepted.has(card.id) && !isCancelled(card))
    .sort((a, b) => dayOf(a) - dayOf(b) || b.message.receivedAtMs - a.message.receivedAtMs);
}
