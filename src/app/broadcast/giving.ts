import type {TripSegment} from '../../core/text/trip-segment';
import {
  type BroadcastSession,
  hasSeveralCustomers,
  isSameRide,
  isUnderWay,
  stopBroadcastSession,
  type Taker,
} from '../../model/broadcast/broadcast-session';
import {addNumberOf, type Customer, listCustomers, namesCustomer, writeForTaker} from '../../model/broadcast/customers';
import {listPhones} from '../../model/broadcast/phone-mask';
import {isLost} from '../../model/broadcast/ride-fate';
import type {RideCard} from '../../ride/ride-card';
import {isPoster} from '../../ride/ride-posts';
import {lacksCustomer} from '../../ride/ride-state';
import {isMine} from '../../store/ride-record';
import {isSameTrip, matchesOf} from '../rides';
import type {BroadcastTools} from './broadcast-tools';
import type {RideDraft} from './ride-draft';

export type Giving = ReturnType<typeof createGiving>;

/** Knows who has which customer from the driver. Nobody else is to get him then, and the driver is free at that hour. */
export function createGiving(tools: BroadcastTools & Pick<RideDraft, 'clearRide'>) {
  const {outside, saved, chat, rides, state, passed, keepSession, clearRide} = tools;
  const {getState, setState} = state;

  /** By the id of a broadcast: the rides that are gone by their poster's own words. */
  const endedRides = new Map<string, readonly TripSegment[]>();
  const isGone = (ride: {cardId?: string}) => isLost(saved.getState().rideHistory, ride);

  const findCard = ({cardId}: BroadcastSession) => rides.listWithDismissed().find(({id}) => id === cardId);

  /** Of a list one ride alone may be gone. Its card tells, if it shows that one or the driver has it, else its poster's words. */
  function isOfferGone(ride: BroadcastSession, offer: TripSegment): boolean {
    const isOffer = (one: TripSegment) => isSameTrip(one, offer);
    const card = findCard(ride);
    const isShown = card && (isMine(rides.statusOf(card.id)) || matchesOf(card).some(one => isOffer(one.segment)));
    return isShown ? isGone(ride) : endedRides.get(ride.id)?.some(isOffer) === true;
  }

  /** Of a ride that is gone there is nothing to give: the driver tells its taker so himself. */
  function prepareHandoff(taker: Taker): ReturnType<typeof writeForTaker> {
    const open = passed.listOpen();
    const isOpenList = hasSeveralCustomers(taker.ride) && open.some(one => isSameRide(one, taker.ride));
    if (isGone(taker.ride) && !isOpenList) return {text: ''};
    const current = getState().takers.filter(({ride}) => isUnderWay(ride, Date.now())); // Many lists come again each day.
    const others = current.filter(({claimer}) => claimer.senderId !== taker.claimer.senderId);
    const given = others.flatMap(one => one.given?.offers ?? []);
    const isFree = ({ride, offer}: Customer) =>
      !offer || !(given.includes(offer.rawSegment) || isOfferGone(ride, offer));
    const told = writeForTaker(taker, open, isFree);
    if (!told.customer) return told;
    const customer = bringUpToDate(told.customer);
    return {text: customer.words, customer};
  }

  function bringUpToDate(customer: Customer): Customer {
    const card = findCard(customer.ride);
    const {customerPhone: phone} = card ?? {};
    if (!card || !phone) return customer;
    if (customer.phones.length > 0) return addNumberOf(card, customer); // Else the taker gets that of her post.
    /** By "khách 0912…" she may mean either. */
    const isOther = (one: RideCard) => one.id !== card.id && lacksCustomer(one) && isPoster(card.message, one);
    const others = rides.activeAcceptedRides().filter(isOther);
    const isTold = chat.state.getState().chatMessages.some(said => {
      const mayMean = (one: RideCard) => !said.outgoing && namesCustomer(said, phone, one);
      return mayMean(card) && !others.some(one => (one.sentAcceptAtMs ?? 0) < said.timestampMs && mayMean(one));
    });
    return isTold ? addNumberOf(card, customer) : customer;
  }

  /** Whether the number in the driver's text is not the one that the poster has told him: then the app gives none. */
  const hasOldNumber = (ride: BroadcastSession) =>
    listCustomers(ride).some(customer => customer.phones.length > 0 && bringUpToDate(customer) !== customer);

  function noteGiven({claimer}: Taker, {ride: taken, offer}: Customer) {
    const {senderId, senderName} = claimer;
    const isList = hasSeveralCustomers(taken);
    const {activeSession: latest, takers} = getState();
    const isLatest = latest !== null && isSameRide(latest, taken);
    const ride = isLatest && !isList ? latest : taken; // The ride may have gone out again at another price.
    const offers = isList && offer ? [offer.rawSegment] : [];
    const isOfTaker = (one: Taker) => one.claimer.senderId === senderId;
    const isHis = (one: Taker) => one.given?.offers.join() === offers.join() && isSameRide(one.ride, ride);
    if (takers.some(one => isOfTaker(one) && isHis(one))) return; // The driver has told the number again.
    /** Of a list the other customers are still free. Whoever had this one has perhaps given it back. */
    const isOver = (one: Taker) =>
      (!isList && isSameRide(one.ride, ride)) ||
      (!one.given && isOfTaker(one) && (one.isUnclear || isSameRide(one.ride, ride)));
    const cardId = (isList ? rides.findOffered(offers.join()) : taken.cardId) ?? '';
    const wishes = takers.filter(isOver).flatMap(one => one.given?.others ?? one);
    const others = wishes.filter(one => !isOfTaker(one));
    const given = {ride, claimer, given: {atMs: Date.now(), offers, cardId, others}};
    setState({takers: [...takers.filter(one => !isOver(one)), given]});
    clearRide(ride, offers);
    if (!isList) passed.setOpen(ride, false);
    rides.passOn(cardId, senderName);
    if (!isLatest) return;
    const isByApp = latest.autoAssign && latest.claimers.some(one => one.senderId === senderId);
    if (isByApp) keepSession({...latest, autoAssigned: true});
    else keepSession(stopBroadcastSession(latest, isList ? 'claimed' : 'manual'));
  }

  /** A taker gives up. If he had the ride, the driver himself gives it to the next one. In doubt the taker has it till then. */
  function noteReturned(taker: Taker, isUnclear = false) {
    const {claimer, ride, given} = taker;
    const isFree = given !== undefined && !isGone(given);
    if (isUnclear && !isFree) return;
    if (isFree && !isUnclear) rides.takeBack(given.cardId, claimer.senderName);
    if (isFree) passed.setOpen(ride, true);
    const {takers, activeSession: latest} = getState();
    /** Whoever has deleted his "ok" since wants it no more. */
    const waiting = isFree ? given.others.filter(one => !chat.isMessageRecalled(one.claimer)) : [];
    if (!isUnclear) setState({takers: takers.flatMap(one => (one === taker ? waiting : one))});
    if (!latest || !isSameRide(latest, ride)) return;
    const claimers = latest.claimers.filter(({senderId}) => senderId !== claimer.senderId);
    const status = isFree || latest.status === 'claimed' ? 'completed' : latest.status;
    keepSession({...latest, claimers, status, ...(isFree && {byHand: 'ended'})});
  }

  /** Whether the driver's words give a taker a ride: that of the phone number in them, else the one he asked for. */
  function hearGiven(takerId: string, words: string): boolean {
    const asked = getState().takers.filter(one => !one.given && one.claimer.senderId === takerId);
    const taker = asked.at(-1);
    if (!taker) return false;
    const {text, customer: meant} = prepareHandoff(taker);
    const told = listPhones(words);
    const tells = ({phones}: Customer) => phones.some(phone => told.includes(phone)) || phones.length === 0;
    const isMeant = words.trim() === text.trim() || (told.length > 0 && meant && tells(meant));
    const isAsked = ({ride}: Customer) => asked.some(one => isSameRide(one.ride, ride));
    const named = listNumbered(words, passed.listRides()).filter((one, index) => index === 0 || isAsked(one));
    const customers = named.length === 0 && isMeant && meant ? [meant] : named;
    if (customers.length === 0) return false;
    outside.toast(`✓ Đã giao cuốc cho ${taker.claimer.senderName}.`); // In place of the news that somebody else wants it.
    for (const customer of customers) noteGiven(taker, customer);
    return true;
  }

  return {endedRides, isOfferGone, hasOldNumber, prepareHandoff, noteGiven, noteReturned, hearGiven};
}

/** The customers whose numbers the driver tells. One that stands in several rides is the driver's own. */
function listNumbered(words: string, rides: readonly BroadcastSession[]): Customer[] {
  const customers = rides.flatMap(listCustomers);
  return listPhones(words).flatMap(phone => {
    const [last, ...others] = customers.filter(({phones}) => phones.includes(phone));
    const isAgain = ({ride}: Customer) => last && ride !== last.ride && isSameRide(ride, last.ride); // At its old price.
    return others.every(isAgain) && last ? [last] : [];
  });
}
