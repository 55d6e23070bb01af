/*
 * Judges one ride offer against one driver filter and gives either a scored match with a reply
 * text or the first reason to refuse. The offer passes through an ordered list of checks, and the
 * route check among them also hands over the base score, the veto and the terms that the match is
 * built from. When nothing refuses, bonuses are added and the sum is held between 0 and 100.
 * Blocked senders, keyword finders and the current moment must be worked out beforehand and passed
 * in as context, since one message may hold many offers.
 */
import {formatMinuteHHMM} from '../../base/figures';
import {clamp, finite} from '../../base/guards';
import {minuteOfDay} from '../../base/minute-of-day';
import {reachesMs} from '../next-customer';
import {DAY_MS, pickupAtMs} from '../pickup-time';
import type {LocationCluster} from '../places/clusters';
import type {LocationDictionary} from '../places/location-dictionary';
import type {RideSourceMessage} from '../ride-source';
import type {ExcludedVehicle, FuelType} from '../text/people-and-cars/vehicles';
import type {TripSegment} from '../text/trip-segment';
import {hasScheduleConflict, isMinuteInWindow} from './conditions';
import {readFilterEndpoints} from './filter-endpoints';
import {judgeRoute, NO_VETO, type RouteMatch} from './judge-route';
import {formatLocationLabel} from './labels';
import {type FilterRejectReason, type Refusal, refuse} from './reject-reasons';
import {renderReplyTemplate} from './reply-template';
import type {ReverseRouteVeto} from './reverse-route';
import type {BookedSlot, RouteFilter, TimeWindow, TripKindFilter} from './route-filter';
import {fitsBeside} from './shared-car';

/** What all filters share. An absent field is no constraint. */
export interface FilterEvaluationContext {
  dict?: LocationDictionary;
  locationClusters?: readonly LocationCluster[];
  globalBlockedSenderIds?: readonly string[];
  globalBlockedSenderNames?: readonly string[];
  globalRejectKeywords?: readonly string[];
  /** The rides that the driver already took. */
  bookedSlots?: readonly BookedSlot[];
  /** Ids or names of groups whose offers rank higher. */
  preferredGroupIds?: readonly string[];
  /** The driver's car. */
  allowedVehicleSeats?: readonly number[];
  maxVehicleSeats?: number;
  driverCarModel?: string;
  driverFuelType?: FuelType;
  excludeParcels?: boolean;
  /** The moment to judge at. */
  nowMs?: number;
}

/** What one filter says of one offer. */
export interface FilterMatch {
  matched: boolean;
  filterId: string;
  filterName: string;
  /** 0 to 100. */
  score: number;
  segmentIndex: number;
  segment: TripSegment;
  veto: ReverseRouteVeto;
  rejectReason: FilterRejectReason;
  /** The ride may be accepted without asking the driver. */
  autoAccept: boolean;
  /** In doubt the driver decides, whatever he has set for the group. */
  isUnsure?: boolean | undefined;
  replyText: string;
  /** For the driver: all that speaks for the offer, or the one thing against it. */
  reasons: string[];
  /** Those of the filter's terms that the offer holds. Only on a match. */
  matchedFreeTextOrigin?: string | null;
  matchedFreeTextDest?: string | null;
}

/** A filter whose lists are lists, whatever a pasted backup held. */
export interface SoundFilter extends RouteFilter {
  findRejectKeyword: KeywordFinder;
  timeWindows: TimeWindow[];
  allowedVehicleSeats: number[];
  /**
   * 0 sets no limit, just as an empty list of seats sets none.
   */
  maxVehicleSeats: number;
}

/** What is asked only once for all offers of a message, of which there may be hundreds. */
export interface MessageContext extends FilterEvaluationContext {
  message: RideSourceMessage;
  /** The filters that block the sender. */
  blockedBy: ReadonlySet<SoundFilter>;
  /** The filters for other groups. */
  leftOutBy: ReadonlySet<SoundFilter>;
  isPreferredGroup: boolean;
  findRejectKeyword: KeywordFinder;
  allowedVehicleSeats: readonly number[];
  maxVehicleSeats: number;
  dict: LocationDictionary;
  nowMs: number;
}

type KeywordFinder = (normalizedText: string, typed: string) => string | undefined;

/**
 * Stops at the first refusal, so what comes later may count on the earlier checks: the bonuses,
 * for one, are reckoned only after the hours were found free.
 */
export function evaluateSegmentAgainstFilter(
  segment: TripSegment,
  segmentIndex: number,
  filter: SoundFilter,
  context: MessageContext,
): FilterMatch {
  const {id: filterId, name: filterName} = filter;
  let route: RouteMatch = {baseScore: 0, line: '', veto: NO_VETO};
  for (const check of CHECKS) {
    const found = check(segment, filter, context);
    // A refusal has a rejectReason, a route match has none, and false or undefined means no
    // objection. A refusal without a veto of its own reports that of the route, so a ride refused
    // for its price still shows what the route check found.
    if (found && 'rejectReason' in found) {
      return {
        matched: false,
        filterId,
        filterName,
        score: 0,
        segmentIndex,
        segment,
        veto: found.veto ?? route.veto,
        rejectReason: found.rejectReason,
        autoAccept: false,
        replyText: '',
        reasons: [found.line],
      };
    }
    // Of these checks judgeRoute alone gives an object without a rejectReason, so no later check
    // can overwrite the route.
    if (found) route = found;
  }

  const {baseScore, line, veto, originTerm = null, destTerm = null, isUnsure} = route;
  const bonuses = listBonuses(segment, filter, context).filter(([isEarned]) => isEarned);
  // The cut to 0 to 100 comes after the sum, so high scores can become equal: a base of 80 gives
  // 100 with a mention (80 + 25) and also with a preferred group on top (80 + 35).
  const score = bonuses.reduce((sum, [, points]) => sum + points, baseScore + (finite(filter.priorityBoost) ?? 0));
  const label = (id: string | null) => id && formatLocationLabel(id, context.dict);
  return {
    matched: true,
    filterId,
    filterName,
    score: clamp(0, 100)(score),
    segmentIndex,
    segment,
    veto,
    rejectReason: 'NONE',
    autoAccept: filter.autoAccept === true && !isUnsure,
    isUnsure,
    replyText: renderReplyTemplate(filter.replyTemplate, {
      priceVnd: segment.priceVnd,
      originName: originTerm ?? label(segment.originId),
      destName: destTerm ?? label(segment.destId),
      departureMinute: segment.departureMinute,
      seatCount: segment.seatCount,
    }),
    reasons: [line, ...bonuses.flatMap(([, , reason]) => reason || [])],
    matchedFreeTextOrigin: originTerm,
    matchedFreeTextDest: destTerm,
  };
}

/** With a filter that asks for nothing, all checks but that of the route tell of the driver and his car alone. */
export const suitsDriver = (offer: TripSegment, openFilter: SoundFilter, context: MessageContext): boolean =>
  CHECKS.every(check => check === judgeRoute || !check(offer, openFilter, context));

/** Gives nothing when all is well; the route also tells how it fits. */
type Check = (
  offer: TripSegment,
  filter: SoundFilter,
  context: MessageContext,
) => Refusal | RouteMatch | false | undefined;

/** In this order: the driver reads the first refusal only. */
const CHECKS: readonly Check[] = [
  ({isNoiseOrTaken, noiseReason}) => isNoiseOrTaken && refuse.noise(noiseReason),
  (_, filter, {blockedBy, message}) => blockedBy.has(filter) && refuse.sender(message.senderName),
  (_, filter, {leftOutBy, message}) => leftOutBy.has(filter) && refuse.group(message.groupName),
  checkKeywords,
  judgeRoute,
  ({hasWaypointStop}, {allowWaypoints}) => allowWaypoints === false && hasWaypointStop && refuse.stops(),
  checkTripKind,
  ({isFreeCommission}, {freeCommissionOnly}) => freeCommissionOnly && !isFreeCommission && refuse.commission(),
  checkParcel,
  ({isTruckOrPickup}, ...cars) => isTruckOrPickup && cars.some(isCarKnown) && refuse.truck(),
  checkCar,
  checkSeats,
  ({priceVnd}, {allowUnpriced}) => allowUnpriced === false && priceVnd === null && refuse.noPrice(),
  ({priceVnd: price}, {minPriceVnd: floor}) =>
    price !== null && floor != null && price < floor && refuse.belowFloor(price, floor),
  ({priceVnd: price}, {maxPriceVnd: ceiling}) =>
    price !== null && ceiling != null && price > ceiling && refuse.aboveCeiling(price, ceiling),
  checkPricePerKm,
  checkHours,
  checkBookings,
];

function checkKeywords({normalizedText, rawSegment}: TripSegment, filter: SoundFilter, context: MessageContext) {
  const find = ({findRejectKeyword}: Pick<SoundFilter, 'findRejectKeyword'>) =>
    findRejectKeyword(normalizedText, rawSegment);
  const keyword = find(context) ?? find(filter);
  return keyword !== undefined && refuse.keyword(keyword);
}

function checkTripKind(offer: TripSegment, {tripKindFilter}: SoundFilter) {
  // A kind that has no row in the table, or no kind at all, finds nothing and lets the offer pass.
  const wanted = TRIP_KINDS.find(([kind]) => kind === tripKindFilter);
  return wanted && !wanted[2](offer) && refuse.tripKind(wanted[1]);
}

/**
 * A parcel falls under neither charter nor shared, even when it rides in a shared car. The round
 * trip row looks at nothing else, so a shared round trip passes it.
 */
const TRIP_KINDS: readonly [TripKindFilter, name: string, includes: (offer: TripSegment) => boolean][] = [
  ['charter_only', 'cuốc bao xe', ({isSharedSeat, isParcelOrDelivery}) => !isSharedSeat && !isParcelOrDelivery],
  ['shared_only', 'cuốc ghép', ({isSharedSeat, isParcelOrDelivery}) => isSharedSeat && !isParcelOrDelivery],
  ['parcel_only', 'cuốc gửi đồ', ({isParcelOrDelivery}) => isParcelOrDelivery],
  ['round_trip_only', 'cuốc khứ hồi', ({isRoundTrip}) => isRoundTrip],
];

/** A filter for parcels gets them even when the driver takes none otherwise. */
function checkParcel({isParcelOrDelivery}: TripSegment, filter: SoundFilter, context: MessageContext) {
  // The exception for parcel filters covers the shared setting only; the filter's own
  // excludeParcels refuses parcels whatever kind it asks for.
  const isExcluded = filter.excludeParcels || (context.excludeParcels && filter.tripKindFilter !== 'parcel_only');
  return isParcelOrDelivery && isExcluded && refuse.parcel();
}

/** Filters and the driver's settings tell the size of his car alike. */
type CarSize = Pick<MessageContext, 'allowedVehicleSeats' | 'maxVehicleSeats'>;

/**
 * The truck check relies on this: an offer for a truck is refused only once the filter or the
 * driver's settings tell the size of a car.
 */
const isCarKnown = ({allowedVehicleSeats, maxVehicleSeats}: CarSize) =>
  allowedVehicleSeats.length > 0 || maxVehicleSeats > 0;

function checkCar(offer: TripSegment, filter: SoundFilter, context: MessageContext) {
  const {excludedVehicles = [], requiredFuelType, excludedFuelType} = offer;
  const {driverCarModel, driverFuelType} = context;
  // Seven seats are a matter of size, which the filter and the settings tell; the other kinds are
  // compared with the driver's model, and an unset model equals none of them.
  const isDriven = (car: ExcludedVehicle) =>
    car === '7seat' ? hasSevenSeats(filter, context) : car === driverCarModel;
  const excluded = CARS.find(([car]) => excludedVehicles.includes(car) && isDriven(car));
  if (excluded) return refuse.car(excluded[1]);
  // Without the driver's fuel neither rule below can be decided, so the offer passes here and
  // mayRefuseCar reports the doubt.
  if (!driverFuelType) return undefined;
  if (requiredFuelType && requiredFuelType !== driverFuelType) return refuse.otherCar(FUELS[requiredFuelType]);
  return excludedFuelType === driverFuelType && refuse.car(FUELS[driverFuelType]);
}

/** Whether an offer refuses a kind of car, and the driver has not told whether his is one. */
export function mayRefuseCar(offer: TripSegment, {driverCarModel, driverFuelType}: FilterEvaluationContext): boolean {
  const {excludedVehicles = [], requiredFuelType, excludedFuelType} = offer;
  const isModelAsked = excludedVehicles.some(car => car !== '7seat');
  const isFuelAsked = (requiredFuelType ?? excludedFuelType) !== null;
  return (isModelAsked && !driverCarModel) || (isFuelAsked && !driverFuelType);
}

const CARS: readonly [ExcludedVehicle, name: string][] = [
  ['7seat', 'xe 7 chỗ'],
  ['vf5', 'xe VF 5'],
  ['vfe34', 'xe VF e34'],
  ['i10', 'xe i10'],
];

const FUELS: Record<FuelType, string> = {ev: 'xe điện', gas: 'xe xăng'};

function hasSevenSeats(...cars: [filter: CarSize, driver: CarSize]): boolean {
  // The first list that is not empty counts alone, the filter's before the driver's: [5] in the
  // filter hides [7] in the settings.
  const allowed = cars.find(({allowedVehicleSeats}) => allowedVehicleSeats.length > 0)?.allowedVehicleSeats;
  // A maximum of 7 on either side is enough. Otherwise the whole list must be 7: [7] counts, [5,
  // 7] does not, and no list gives false.
  return cars.some(({maxVehicleSeats}) => maxVehicleSeats === 7) || (allowed?.every(seats => seats === 7) ?? false);
}

/**
 * One size that suits is enough. For accepted sizes 5 and 7 a list of [7] passes and [4] is
 * refused; a maximum of 5 passes, as 5 > 5 is false, and a maximum of 4 is refused.
 */
function checkSeats({acceptedSeatCounts = [], seatCount}: TripSegment, filter: SoundFilter, context: MessageContext) {
  const sizes = acceptedSeatCounts.length === 0 && seatCount !== null ? [seatCount] : acceptedSeatCounts;
  // Must come before the minimum below, which is Infinity for no sizes and would exceed whatever
  // limit is set.
  if (sizes.length === 0) return undefined;
  const lacksAll = ({allowedVehicleSeats: allowed}: CarSize) =>
    allowed.length > 0 && !sizes.some(size => allowed.includes(size));
  const isTooSmall = ({maxVehicleSeats: most}: CarSize) => most > 0 && Math.min(...sizes) > most;
  const asked = sizes.join('/');
  if (lacksAll(filter)) return refuse.seatsOfFilter(asked, filter.allowedVehicleSeats.join('/'));
  if (lacksAll(context)) return refuse.seatsOfCar(asked, context.allowedVehicleSeats.join('/'));
  if (isTooSmall(filter)) return refuse.sizeOfFilter(asked, filter.maxVehicleSeats);
  return isTooSmall(context) && refuse.sizeOfCar(asked, context.maxVehicleSeats);
}

function checkPricePerKm(offer: TripSegment, filter: SoundFilter, {dict, locationClusters}: MessageContext) {
  const {pricePerKmVnd, distanceKm, distanceEstimated} = offer;
  const {minPricePerKmVnd: least, minPriceVnd: floor, mode} = filter;
  // A price right at the least per km passes, and so does an offer without a price per km.
  const isLow = pricePerKmVnd !== null && least != null && pricePerKmVnd < least;
  if (!isLow) return undefined;
  const {origin, dest} = readFilterEndpoints(filter, dict, locationClusters);
  // With an open end the filter covers rides of many lengths, so its floor says nothing of this
  // distance.
  const isRoute = mode === 'visual' && [origin, dest].every(({ids, terms}) => ids.length > 0 || terms.length > 0);
  // The driver knows his route: when his floor is far too low for a guessed distance, the guess is wrong.
  const isWrongGuess =
    distanceEstimated && isRoute && floor && floor > 0 && floor < (distanceKm ?? Infinity) * least * 0.75;
  // With 10,000 a km and a guessed 100 km the bound is 10,000 × 100 × 0.75 = 750,000: a floor of
  // 600,000 overrules the guess and the offer passes, while with a floor of 800,000 it is refused.
  // A distance that is not estimated is never overruled.
  return !isWrongGuess && refuse.lowPerKm(pricePerKmVnd, least);
}

function checkHours(offer: TripSegment, {timeWindows}: SoundFilter, {nowMs}: MessageContext) {
  const pickup = describePickup(offer);
  const isFree = timeWindows.length === 0 || timeWindows.some(window => leavesWithin(window, offer, nowMs));
  return pickup && !isFree ? refuse.hours(pickup) : undefined;
}

function leavesWithin(window: TimeWindow, {departureMinute, departureEndMinute}: TripSegment, nowMs: number): boolean {
  if (departureMinute === null) {
    // For a ride that leaves at once. At 8:50 a window that opens at 9:00 still takes it, because
    // 9:20 lies inside.
    return [nowMs, nowMs + HALF_HOUR_MS].some(ms => isMinuteInWindow(minuteOfDay(ms), window));
  }
  // Testing both ends of the pickup span would miss a window that lies wholly within it: for 8:00
  // to 12:00 and a window from 9:00 to 10:00 neither end is inside, but the window's start, minute
  // 540, lies between 480 and 720. Without an end the span is a single minute.
  const endMinute = departureEndMinute ?? departureMinute;
  return (
    [departureMinute, endMinute].some(minute => isMinuteInWindow(minute, window)) ||
    isMinuteInWindow(window.startMinute, {startMinute: departureMinute, endMinute})
  );
}

const HALF_HOUR_MS = 30 * 60_000;

function checkBookings(offer: TripSegment, _: SoundFilter, {bookedSlots, nowMs}: MessageContext) {
  const pickup = describePickup(offer);
  return pickup && isHourBooked(offer, bookedSlots, nowMs) ? refuse.booked(pickup) : undefined;
}

/** A ride that leaves at once needs the hour that it is. */
export function isHourBooked(
  offer: TripSegment,
  bookedSlots: readonly BookedSlot[] | undefined,
  nowMs: number,
): boolean {
  const {departureMinute, departureEndMinute, isImmediate, departureDayMs} = offer;
  // An hour in the offer wins. The present minute stands in only for a ride that leaves at once
  // and names no day; otherwise this stays null.
  const minute = departureMinute ?? (isImmediate && departureDayMs === undefined ? minuteOfDay(nowMs) : null);
  const pickupMs = pickupAtMs(offer, nowMs) ?? nowMs;
  // A booking for one day that expires on Tuesday at noon counts for pickups after Monday noon, up
  // to and including Tuesday noon. Without that mark or an expiry it counts on whatever day.
  const isOfDay = ({isOfOneDay, expiresAtMs}: BookedSlot) =>
    !isOfOneDay || !expiresAtMs || (pickupMs <= expiresAtMs && pickupMs > expiresAtMs - DAY_MS);
  const isDriven = ({end}: BookedSlot) => end !== undefined && reachesMs(end, offer, Infinity) <= pickupMs;
  // A booking has three ways out: it is for another day, it ends early enough to reach this
  // pickup, or its ride can share the car with the offer.
  const isInTheWay = (slot: BookedSlot) =>
    isOfDay(slot) && !isDriven(slot) && !(slot.ride && fitsBeside(slot.ride, offer));
  return hasScheduleConflict(minute, bookedSlots?.filter(isInTheWay), nowMs, departureEndMinute);
}

/** Nothing when the offer does not tell. */
function describePickup({departureMinute, departureEndMinute, isImmediate}: TripSegment): string | undefined {
  if (departureMinute === null) return isImmediate ? 'Cuốc đi ngay' : undefined;
  const minutes = departureEndMinute === undefined ? [departureMinute] : [departureMinute, departureEndMinute];
  return `Giờ đón (${minutes.map(formatMinuteHHMM).join('–')})`;
}

/** What makes an offer better than its route alone, in the order in which the driver reads it. */
function listBonuses(
  offer: TripSegment,
  {minPriceVnd: floor, timeWindows}: SoundFilter,
  {message, isPreferredGroup}: MessageContext,
): [isEarned: boolean, points: number, line?: string | false][] {
  // A price of at least 1.2 times the floor earns 15 instead of 10: with a floor of 500,000, a
  // price of 600,000 earns 15 and 590,000 earns 10. This bonus has no line, so it raises the score
  // without showing among the reasons.
  const {priceVnd: price, isFreeCommission} = offer;
  // The line about free hours needs no test of its own, because checkHours would have refused the
  // offer otherwise.
  const pickup = describePickup(offer);
  return [
    [price !== null, floor && (price ?? 0) >= 1.2 * floor ? 15 : 10],
    [pickup !== undefined, 10, timeWindows.length > 0 && `${pickup} nằm trong khung giờ rảnh`],
    [message.isMention === true, 25, 'Tin nhắc đến bạn'],
    [isPreferredGroup, 10, 'Tin từ nhóm ưu tiên'],
    [isFreeCommission, 8, 'Cuốc miễn phế'],
  ];
}
