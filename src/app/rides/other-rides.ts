import {withoutUndefined} from '../../base/without-undefined';
import type {FilterMatch} from '../../core/filters/judge-offer';
import {isSameWay} from '../../core/text/places/other-spots';
import {nameSameHour, readOffers, readRides} from '../../core/text/read-offers';
import {readNamedDay} from '../../core/text/time/departure-day';
import type {TripSegment} from '../../core/text/trip-segment';
import type {RidePipelineController} from '../../pipeline/ride-pipeline-controller';
import {writeMovedHour} from '../../ride/moved-hour';
import {type RideCard, withMatch} from '../../ride/ride-card';
import {formatSpokenDayVi} from '../../ride/spoken-times';
import {changeOffer} from './change-offer';
import {clearCardCrossGroupBadges} from './group-comparison';
import type {RideList} from './ride-list';
import type {RideTools} from './ride-tools';

/** The card with these rides of its message alone; undefined: there are none. */
export function withMatches<Card extends RideCard>(card: Card, [match, ...rest]: readonly FilterMatch[]) {
  const alternateMatches = rest.length > 0 ? rest : undefined;
  return match && withoutUndefined({...withMatch(card, match), alternateMatches});
}

export const matchesOf = ({match, alternateMatches = []}: Pick<RideCard, 'match' | 'alternateMatches'>) => [
  match,
  ...alternateMatches,
];

/** The driver has one ride of a message. The others that he can drive as well stay on offer, on a card of their own. */
export function offerOthers(list: RideList, card: RideCard, taken: FilterMatch) {
  const others = matchesOf(card).filter(({segmentIndex}) => segmentIndex !== taken.segmentIndex);
  const isFree = (match: FilterMatch) => !list.findBooked(match);
  const left = withMatches(card, others.filter(isFree));
  if (!left) return;
  const id = `${card.id}+${left.match.segmentIndex}`;
  list.addBelow(card.id, {...clearCardCrossGroupBadges(left), id, spokenText: null});
}

/** Of several rides in one message some are gone: the card shows the others. False: there is no other for the driver. */
export const createLeaveOtherRides =
  ({list, waiting}: RideTools) =>
  (card: RideCard, gone: readonly TripSegment[]): boolean => {
    const isLeft = ({segment}: FilterMatch) => !gone.some(ride => isSameTrip(ride, segment));
    if (!isLeft(card.match)) waiting.callOff(card.id);
    return showOnly(list, card, isLeft);
  };

/** False, and nothing changes, where the card has no such ride. */
export function showOnly(list: RideList, card: RideCard, isLeft: (match: FilterMatch) => boolean): boolean {
  const rides = matchesOf(card);
  const left = rides.filter(isLeft);
  if (left.length === rides.length) return true; // As of most: a copy of each would take long.
  const next = withMatches(card, left);
  if (!next) return false;
  changeOffer(list, card, next);
  return true;
}

/** After a restart: gives the cards back the other rides that they offered, where the driver still wants them. */
export function restoreOtherRides(list: RideList, pipeline: RidePipelineController) {
  // Only what the driver sees: to read all lists takes a start long.
  for (const card of list.cards().filter(one => list.isOffered(one) && !one.alternateMatches)) {
    const {segmentIndexes = []} = list.findRecord(card.id) ?? {};
    if (segmentIndexes.length < 2) continue;
    const all = withMatches(card, [card.match, ...pipeline.readOtherRides(card, segmentIndexes)]);
    if (all) changeOffer(list, card, all);
  }
}

/** Whether both are one ride of the same poster's: the way and the hour tell her customers apart. */
export const isSameTrip = (one: TripSegment, other: TripSegment) =>
  isSameWay(one, other) && nameSameHour(one, other) && one.departureDayMs === other.departureDayMs;

/**
 * The words in which a card's ride is offered to others, at the hour to which it was moved since. `isAlone`: out of a list,
 * with its day: "Thứ bảy: 6h Hà Đông - Nam Định 180k".
 */
export function tellAgain({message: {text, receivedAtMs}, match}: RideCard, isAlone: boolean): string {
  const {segment, segmentIndex} = match;
  const ride = readRides(text, receivedAtMs)[segmentIndex];
  if (!ride || !isSameWay(ride, segment)) return text; // Of an older line the place is not known.
  const isOfList = readOffers(text).length > 1;
  const offer = isOfList ? ride.rawSegment : text;
  const told = nameSameHour(ride, segment) ? offer : writeMovedHour(offer, segment, receivedAtMs);
  if (!isOfList || !isAlone) return text.replace(offer, () => told);
  const day = readNamedDay(told, receivedAtMs) === undefined && formatSpokenDayVi(segment.departureDayMs);
  return day ? `${day.charAt(0).toUpperCase()}${day.slice(1)}: ${told}` : told;
}
