import type {BroadcastResult} from '../../model/broadcast/broadcast-request';
import {
  createBroadcastSession,
  findOwner,
  isSameOrCorrected,
  isSameRide,
  isUnderWay,
} from '../../model/broadcast/broadcast-session';
import {isHandoffOf, isToldForNext} from '../../model/broadcast/customers';
import {extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import {findFate, HIS} from '../../model/broadcast/ride-fate';
import {findWrongDeparture, readSent} from '../../model/broadcast/told-departure';
import type {Question} from '../../ui/dialog';
import type {BroadcastTools} from './broadcast-tools';
import type {RideDraft} from './ride-draft';

export type DraftTools = BroadcastTools & Pick<RideDraft, 'takeRide' | 'dropSpentHandoff'>;
export type Ride = ReturnType<DraftTools['takeRide']>;

/** Asks the driver where a customer may go to the wrong taker. Then the ride is sent, unless the driver calls that off. */
export function createSendUnlessCalledOff(tools: DraftTools) {
  const {outside, saved, rides, state, passed, takeRide, dropSpentHandoff} = tools;
  const {getState} = state;

  const asSession = (ride: Ride, nowMs = Date.now()) => createBroadcastSession({...ride, targetGroupIds: [], nowMs});

  const isAgain = (ride: Ride, nowMs?: number, {activeSession: last} = getState()): boolean =>
    last !== null && isSameRide(last, asSession(ride, nowMs));

  /** The last broadcast, if this is its ride, also by a "mai" that was written yesterday. */
  function findSent(ride: Ride) {
    const {activeSession: last} = getState();
    const isLeft = last && isUnderWay(last, Date.now()) && isAgain(ride, last.startedAtMs);
    return isLeft || isAgain(ride) ? last : null;
  }

  /** Where the next ride was written over the last one, its taker must not get the last one's customer. */
  function questionCustomer(ride: Ride): Question | undefined {
    const {text, handoffContent, toldFor} = ride;
    const {activeSession: last} = getState();
    const isSpent = last !== null && isHandoffOf(last, handoffContent);
    const isOld = isSpent || (toldFor !== text && passed.listRides().some(one => one.originalText === toldFor));
    if (!handoffContent || !isOld || isAgain(ride)) return undefined;
    const phones = extractVietnamesePhones(text);
    const isOther = phones.length > 0 && !phones.some(phone => last?.extractedPhones.includes(phone));
    if (isSpent && isOther && !isToldForNext(last, handoffContent, toldFor)) return void dropSpentHandoff();
    return {
      title: 'Vẫn là khách của cuốc trước?',
      message: `Người nhận sẽ đọc: “${handoffContent}”`,
      buttons: [{label: 'Để sửa'}, {label: 'Đúng khách này', look: 'danger'}],
    };
  }

  function questionLoss(ride: Ride): Question | undefined {
    const loss = findFate(saved.getState().rideHistory, ride);
    if (!loss || loss === HIS) return undefined;
    return {title: `${loss}. Vẫn bắn?`, buttons: [{label: 'Không'}, {label: 'Vẫn bắn', look: 'danger'}]};
  }

  /** The ride goes out again, and has its taker: the next one to answer would get the customer, too. */
  function questionRepeat(ride: Ride): Question | undefined {
    const {given, claimer} = findOwner(getState()) ?? {};
    const isOther = given?.offers.some(offer => !ride.text.includes(offer)); // The ride that the taker got has left the list.
    if (!claimer || isOther || !findSent(ride)) return undefined;
    const news = given ? `Cuốc này đã giao cho ${claimer.senderName}.` : `${claimer.senderName} đã nhận cuốc này.`;
    return {title: `${news} Vẫn bắn lại?`, buttons: [{label: 'Không'}, {label: 'Vẫn bắn lại', look: 'danger'}]};
  }

  /** "Mai 9h" was written yesterday, or the customer goes at another hour by now. */
  function questionDeparture(ride: Ride): Question | undefined {
    const last = findSent(ride);
    const card = rides.listWithDismissed().find(({id}) => id === ride.cardId);
    const wrong = findWrongDeparture(ride.text, card ?? (last ? readSent(last) : undefined));
    if (!wrong) return undefined;
    const message = `Khách đi: ${wrong.leaves}\nTin ghi: ${wrong.told}`;
    return {title: 'Tin ghi sai giờ đón?', message, buttons: [{label: 'Để sửa'}, {label: 'Vẫn bắn', look: 'danger'}]};
  }

  /** At once where there is nothing to ask: the driver sees that it is being sent. */
  return async (send: (ride: Ride) => Promise<BroadcastResult>): Promise<BroadcastResult> => {
    const oldCustomer = questionCustomer(takeRide());
    if (oldCustomer && (await outside.ask(oldCustomer)) !== 1) return {ok: false, isCalledOff: true};
    const ride = takeRide();
    const sent = passed.listRides().find(({cardId}) => cardId === ride.cardId);
    if (sent && !isSameOrCorrected(sent, asSession(ride))) ride.cardId = ''; // Written over that card's text.
    ride.cardId ||= rides.findOffered(ride.text, ride.handoffContent) ?? '';
    for (const find of [questionLoss, questionRepeat, questionDeparture]) {
      const question = find(ride);
      if (question && (await outside.ask(question)) !== 1) return {ok: false, isCalledOff: true};
    }
    return send(ride);
  };
}
