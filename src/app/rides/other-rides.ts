import {withoutUndefined} from '../../base/without-undefined';
import type {FilterMatch} from '../../core/filters/judge-offer';
import type {TripSegment} from '../../core/text/trip-segment';
import {type RideCard, withMatch} from '../../pipeline/ride-card';
import {buildSelectedMatchHistoryPatch} from './card';
import type {RideTools} from './ride-tools';

/** Of several rides in one message some are gone: the card shows the others. False: there is no other for the driver. */
export const createLeaveOtherRides =
  ({list, waiting}: RideTools) =>
  (card: RideCard, gone: readonly TripSegment[]): boolean => {
    const {alternateMatches: others = []} = card;
    const isLeft = ({segment}: FilterMatch) => !gone.some(ride => isSameTrip(ride, segment));
    const [match, ...rest] = [card.match, ...others].filter(isLeft);
    if (!match) return false;
    const alternateMatches = rest.length > 0 ? rest : undefined;
    if (match === card.match) {
      if (rest.length < others.length)
        list.changeRide(card.id, {card: one => withoutUndefined({...one, alternateMatches})});
      return true;
    }
    waiting.abortPendingAutoAcceptForIds(card.id);
    const next = withoutUndefined({...withMatch(card, match), alternateMatches});
    const offer = buildSelectedMatchHistoryPatch(next);
    list.changeRide(card.id, {card: () => next, record: ride => withoutUndefined({...ride, ...offer})});
    return true;
  };

const isSameTrip = (one: TripSegment, other: TripSegment) =>
  one.originId === other.originId && one.destId === other.destId && one.departureMinute === other.departureMinute;
