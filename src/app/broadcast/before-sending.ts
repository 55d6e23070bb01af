import {readRides} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import type {BroadcastResult} from '../../model/broadcast/broadcast-request';
import {
  type BroadcastSession,
  claimerKey,
  createBroadcastSession,
  findTaker,
  hasSeveralCustomers,
  isSameRide,
} from '../../model/broadcast/broadcast-session';
import {extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import type {Question} from '../../ui/dialog';
import type {BroadcastTools} from './broadcast-tools';
import type {RideDraft} from './ride-draft';
import {describeLoss} from './ride-gone';

export type DraftTools = BroadcastTools & Pick<RideDraft, 'takeRide' | 'dropSpentHandoff'>;
export type Ride = ReturnType<DraftTools['takeRide']>;

/** Asks the driver about what may go wrong with his ride. Then it is sent, unless he calls that off. */
export function createSendUnlessCalledOff({
  outside: {ask},
  saved,
  rides,
  state,
  takeRide,
  dropSpentHandoff,
}: DraftTools) {
  const {getState} = state;

  /** Where the next ride was written over the last one, its taker must not get the last one's customer. */
  function questionCustomer(): Question | undefined {
    const ride = takeRide();
    const {handoffContent, isHandoffSpent} = ride;
    if (!isHandoffSpent || !handoffContent) return undefined;
    const isSame = hasSameCustomer(ride);
    if (isSame === false) dropSpentHandoff();
    if (isSame !== undefined) return undefined;
    return {
      title: 'Vẫn là khách của cuốc trước?',
      message: `Người nhận sẽ đọc: “${handoffContent}”`,
      buttons: [{label: 'Để sửa'}, {label: 'Đúng khách này', look: 'danger'}],
    };
  }

  function questionLoss({cardId}: Ride): Question | undefined {
    const card = saved.getState().rideHistory.find(({id}) => id === cardId);
    const loss = card && describeLoss(card);
    if (!loss) return undefined;
    return {title: `${loss}. Vẫn bắn?`, buttons: [{label: 'Không'}, {label: 'Vẫn bắn', look: 'danger'}]};
  }

  /** The ride goes out again, and has its taker: the next one to answer would get the customer, too. */
  function questionRepeat(ride: BroadcastSession): Question | undefined {
    const {handedOffClaimerKeys: given} = getState();
    const taker = findTaker(getState());
    if (!taker) return undefined;
    const {senderName} = taker;
    const news = given.includes(claimerKey(taker))
      ? `Cuốc này đã giao cho ${senderName}.`
      : `${senderName} đã nhận cuốc này.`;
    const isByApp = getState().autoAssign && !hasSeveralCustomers(ride);
    const message = isByApp ? 'App sẽ lại giao cho người đầu tiên nhắn “ok”.' : undefined;
    const buttons = [{label: 'Không'}, {label: 'Vẫn bắn lại', look: 'danger' as const}];
    return {title: `${news} Vẫn bắn lại?`, ...(message && {message}), buttons};
  }

  /** Another ride takes the place of one whose rounds still go out. Who takes that one later is told to the driver. */
  function questionChange({status}: BroadcastSession): Question | undefined {
    if (status !== 'running') return undefined;
    return {
      title: 'Cuốc trước chưa có ai nhận.',
      message: 'Bắn cuốc này thì thôi bắn lặp cuốc trước.',
      buttons: [{label: 'Để sau'}, {label: 'Bắn cuốc này'}],
    };
  }

  /** At once where there is nothing to ask: the driver sees that it is being sent. */
  return async (send: (ride: Ride) => Promise<BroadcastResult>): Promise<BroadcastResult> => {
    const oldCustomer = questionCustomer();
    if (oldCustomer && (await ask(oldCustomer)) !== 1) return {ok: false, isCalledOff: true};
    const ride = takeRide();
    const {activeSession: last} = getState();
    const isAgain = last !== null && isSameRide(last, createBroadcastSession({...ride, targetGroupIds: []}));
    if (last && !isAgain && ride.cardId === last.cardId) ride.cardId = ''; // Written over the text of that card.
    ride.cardId ||= rides.findOffered(ride.text) ?? '';
    const question = questionLoss(ride) ?? (last && (isAgain ? questionRepeat(last) : questionChange(last)));
    if (question && (await ask(question)) !== 1) return {ok: false, isCalledOff: true};
    return send(ride);
  };
}

/**
 * Whether the customer of the ride that was sent is also that of the text that was written over it. Undefined: only the
 * driver can tell. Another hour or house on the same way is another customer as a rule.
 */
function hasSameCustomer({text, sentText, handoffContent}: Ride): boolean | undefined {
  const phones = extractVietnamesePhones(text);
  const known = extractVietnamesePhones(`${sentText}\n${handoffContent}`);
  if (phones.length > 0 && !phones.some(phone => known.includes(phone))) return false;
  return `${withoutFare(text)} `.startsWith(`${withoutFare(sentText)} `) || undefined;
}

const withoutFare = (text: string) =>
  readRides(text).reduce((rest, {priceVnd}) => rest.replace(`${(priceVnd ?? Number.NaN) / 1000}`, ''), foldWords(text));
