/*
 * Keeps a short queue of rides on the floating display current and brings the driver's taps there
 * back into the app. A change in the rides, the saved state or the clock schedules one push, which
 * picks, sorts and describes the offers anew. Taps on accept and dismiss go to the handlers passed
 * in. Nothing is followed until start is called.
 */
import {shallow} from 'zustand/vanilla/shallow';
import {formatVndCompact} from '../../base/figures';
import type {HudRideQueueEntry} from '../../device/traffic-hud-module';
import {describeDeparture} from '../../model/rides/departure';
import type {RideCard} from '../../ride/ride-card';
import {resolveMatchHeadline} from '../../ride/ride-ends';
import {lastSeenAtMs} from '../../ride/ride-state';
import type {AppState} from '../../store/app-state';
import {follow} from '../base/watch';
import {isUrgent} from './card';
import type {RideTools} from './ride-tools';

const MAX_SHOWN = 5;

interface Buttons {
  handleAcceptCard(card: RideCard): Promise<void>;
  handleDismissCard(cardId: string): void;
}

/** The rides on the display that floats over the driver's maps. */
export function createFloating({outside: {hudAdapter}, saved, life, nav, clock, list}: RideTools, buttons: Buttons) {
  function pushHudRideQueue() {
    const pinned = new Set(saved.getState().pinnedCardIds);
    // Pinned rides come first, then those seen last: the pinned flags subtract to 1, 0 or -1, and
    // only at 0 does the time decide. The cut to MAX_SHOWN comes after sorting, or a pinned ride
    // could fall off.
    const offered = list
      .cards()
      .filter(card => isForMaps(card) && list.isOffered(card) && !list.findBooked(card.match))
      .sort((a, b) => Number(pinned.has(b.id)) - Number(pinned.has(a.id)) || lastSeenAtMs(b) - lastSeenAtMs(a));
    hudAdapter.updateHudRideQueue(offered.slice(0, MAX_SHOWN).map(card => describe(card, saved.getState())));
  }

  /** Once for all changes of one step. */
  let isDue = false;
  function pushSoon() {
    if (isDue) return;
    isDue = true;
    void Promise.resolve().then(() => {
      isDue = false;
      // The push waits for a microtask, and life may be over by then.
      if (!life.over) pushHudRideQueue();
    });
  }

  // The clock tick is among them, so the queue is sent again as time passes, even if no ride
  // changes.
  const readInputs = () => {
    const {rideHistory, pinnedCardIds, groupRules, uiSettings} = saved.getState();
    return [list.cards(), rideHistory, pinnedCardIds, groupRules, uiSettings, clock.state.getState().nowTickMs];
  };

  return {
    start() {
      life.add(follow([list.state, saved, clock.state], readInputs, pushSoon, shallow));
      life.add(
        hudAdapter.addHudAcceptListener(rideId => {
          const card = list.findCard(rideId);
          if (card) void buttons.handleAcceptCard(card);
        }),
      );
      life.add(hudAdapter.addHudDismissListener(buttons.handleDismissCard));
      life.add(hudAdapter.addHudOpenAppListener(() => nav.openTab('canh-me')));
    },
  };
}

/**
 * A card without a corridor match passes: only an explicit REJECTED_PASSED keeps it out.
 */
const isForMaps = (card: RideCard) =>
  !card.silent && !card.senderBlocked && card.corridorMatch?.status !== 'REJECTED_PASSED';

function describe(card: RideCard, state: AppState): HudRideQueueEntry {
  const {match, message} = card;
  const {priceVnd, isFreeCommission} = match.segment;
  const timeLabel = describeDeparture(match.segment, message.receivedAtMs);
  const routeLabel = resolveMatchHeadline(match).title;
  // No price and a price of 0 both give an empty label, which leaves priceLabel out of the entry
  // and the price out of its summary.
  const priceLabel = priceVnd ? formatVndCompact(priceVnd) : '';
  return {
    rideId: card.id,
    summary: priceLabel ? `${routeLabel} • ${priceLabel}` : routeLabel,
    ...(timeLabel && {timeLabel}),
    ...(priceLabel && {priceLabel}),
    priceVnd,
    isFreeFee: isFreeCommission,
    routeLabel,
    groupName: message.groupName,
    urgent: isUrgent(card, state),
    receivedAtMs: message.receivedAtMs,
  };
}
