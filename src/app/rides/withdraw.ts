import {attemptAsync} from '../../base/attempt';
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import {nameSameHour, readOffers, readWords} from '../../core/text/read-offers';
import {isRepost, mayBeSameRide} from '../../ride/card-reconciliation';
import type {RideCard} from '../../ride/ride-card';
import {sayPlace} from '../../ride/ride-ends';
import {isAccepted, isClosed, isPassedOn, lacksCustomer, lastSeenAtMs} from '../../ride/ride-state';
import type {LiveChatMessage} from '../../store/chat-message';
import {isRecentRide} from '../../store/ride-history';
import type {RideRecord} from '../../store/ride-record';
import {remembered} from '../base/remembered';
import {awaitEcho} from '../zalo';
import {REPLY_LABEL} from './accept';
import {quoteOffer} from './answer';
import {hydrateCardFromRecord, pickShared, postIdsOf} from './card';
import type {Close} from './close';
import {createOncePerCard} from './once-per-card';
import {DRIVER_NAME} from './own-rides';
import type {RideTools} from './ride-tools';

const CANCEL_REQUEST_TEXT = 'Em xin phép huỷ cuốc này ạ, nhờ anh/chị pass giúp em nhé';

/** The driver lets go of a ride: takes his answer back, asks for leave, dismisses it or has driven it. */
export function createWithdraw(tools: RideTools & Pick<Close, 'letGo'>) {
  const {outside, saved, device, zalo, chat, list, waiting, letGo} = tools;
  const {toast, zaloBridge} = outside;
  const undoOnce = createOncePerCard();
  const requestOnce = createOncePerCard();
  /** The driver may turn out to have one of them. */
  const listDismissed = remembered((rides: readonly RideRecord[]) =>
    rides.filter(ride => ride.status === 'DISMISSED' && isRecentRide(ride)).map(hydrateCardFromRecord),
  );

  const handleUndoAcceptCard = (card: RideCard): Promise<void> =>
    undoOnce(card, async () => {
      const client = zalo.signedInClient();
      const {sentAcceptThreadId: threadId, sentAcceptMsgId: msgId, sentAcceptCliMsgId: cliMsgId} = card;
      if (!client) {
        toast('Hãy kết nối Zalo trước để thu hồi tin nhận cuốc.', 'warning');
        return;
      }
      if (!threadId || !msgId || !cliMsgId) {
        toast('Không tìm thấy tin nhắn nhận cuốc gốc trên Zalo để thu hồi.', 'error');
        return;
      }
      const request = {threadId, msgId, cliMsgId, isGroup: card.sentAcceptThreadType !== 'USER'};
      const undone = await attemptAsync(() => client.undoMessage(request), null);
      if (!undone?.ok && !list.findCard(card.id)?.acceptUndone) {
        toast(toDriverFriendlyErrorVi(undone, 'Không thể thu hồi tin nhận cuốc lúc này.'), 'error');
        return;
      }
      giveBack(card);
      chat.markRecalled({msgId, cliMsgId});
      toast('Đã thu hồi tin nhận cuốc');
    });

  /** Another driver may have it; a repost of it is a new ride. */
  function giveBack(card: RideCard) {
    list.markRide(card.id, {acceptUndone: true, lifecycleStatus: 'recalled_by_me'});
    letGo(card);
  }

  const handleRequestCancelCard = (card: RideCard): Promise<void> =>
    requestOnce(card, async () => {
      waiting.callOff(card.id, ...postIdsOf(card.zaloQuoteRef));
      if (await askInGroup(card)) {
        markCancelled(card.id);
        toast('✓ Đã gửi tin xin huỷ cuốc vào nhóm Zalo.');
      } else if (device.copyText(REPLY_LABEL, CANCEL_REQUEST_TEXT)) {
        await openGroup(card);
        markCancelled(card.id);
        toast('Đã sao chép lời xin huỷ — dán và gửi vào nhóm Zalo nhé.', 'warning');
      }
    });

  async function askInGroup(card: RideCard): Promise<boolean> {
    const client = zalo.signedInClient();
    const {zaloQuoteRef: ref, message} = card;
    const thread = findThread(card);
    if (!client || !thread) return false;
    const request = {...thread, message: CANCEL_REQUEST_TEXT, ...(ref && {quote: quoteOffer(card, ref)})};
    const askedAtMs = Date.now();
    const sent = await attemptAsync(() => client.sendMessage(request), null);
    if (sent?.ok === false && sent.mayHaveArrived) await awaitEcho();
    if (!sent?.ok) {
      const isRequest = ({threadId, outgoing, text}: LiveChatMessage) =>
        threadId === thread.threadId && outgoing && text === CANCEL_REQUEST_TEXT;
      const {timestampMs = 0} = chat.state.getState().chatMessages.find(isRequest) ?? {};
      return zalo.phoneTimeOf(timestampMs) > askedAtMs - 5000; // The group has it, though nobody has told the app so.
    }
    const {groupName, text} = (ref && chat.findMessage(ref)) ?? message;
    chat.addOwn({...thread, groupName, text: CANCEL_REQUEST_TEXT, sent, quotePreview: text, idPrefix: 'out_cancel_'});
    return true;
  }

  /** With the request as a draft, where the app knows the chat. */
  async function openGroup(card: RideCard) {
    const {groupId, groupName} = card.message;
    const {threadId, threadType} = findThread(card) ?? {threadId: groupId.trim(), threadType: 'GROUP'};
    if (zalo.status.getState().zaloDirectConnected && threadId && !NO_CHAT.test(threadId)) {
      const open = threadType === 'GROUP' ? chat.openGroupThread : chat.openDirectChat;
      open(threadId, groupName, CANCEL_REQUEST_TEXT);
    } else if (!groupName || !zaloBridge.openGroup(groupName)) {
      await device.openZaloApp();
    }
  }

  function markCancelled(id: string) {
    list.markRide(id, {cancelled: true, cancelledByName: DRIVER_NAME, lifecycleStatus: 'cancelled'});
    list.unpin(id);
  }

  function dismiss(cardId: string) {
    if (!list.findCard(cardId)) return; // A second tap.
    waiting.callOff(cardId);
    list.dropRide(cardId, {status: 'DISMISSED'});
  }

  /** What became of it since it left the screen stands with its line alone. */
  const bringUpToDate = (card: RideCard): RideCard => ({...card, ...pickShared(list.findRecord(card.id) ?? {})});

  function restore(card: RideCard, status: RideRecord['status']) {
    if (!list.findCard(card.id)) list.putBack(bringUpToDate(card));
    list.changeRide(card.id, {record: ride => (ride.status === 'DISMISSED' ? {...ride, status} : ride)});
  }

  return {
    handleUndoAcceptCard,
    handleRequestCancelCard,
    giveBack,
    /** The driver's own ride that the text offers to others, with what its taker is to read. */
    findOffered(text: string, handoff = ''): string | undefined {
      const [segment, ...others] = readOffers(text, Date.now());
      if (!segment || others.length > 0) return undefined;
      const message = {groupId: '', groupName: '', senderId: '', senderName: '', text, receivedAtMs: Date.now()};
      const offer = {id: '', message, match: {segment: {...segment, phoneNumbers: []}}}; // The poster's, or the customer's.
      const told = readWords(`${text}\n${handoff}`).phoneNumbers;
      const isMeant = (card: RideCard) =>
        list.isToDrive(card) &&
        (tellsCustomer(card, told) ?? card.match.segment.priceVnd === segment.priceVnd) &&
        nameSameHour(card.match.segment, segment) &&
        mayBeSameRide(offer, card);
      const rides = list.cards().filter(isMeant);
      return rides.length === 1 ? rides[0]?.id : undefined;
    },
    /** The driver has given the ride to somebody, and is free at its hour if it was his. */
    passOn(cardId: string, takenByName: string) {
      const record = list.findRecord(cardId);
      if (record?.status !== 'ACCEPTED' && record?.status !== 'PENDING') return;
      list.markRide(cardId, {takenByOther: true, lifecycleStatus: 'taken_by_other', takenByName});
      letGo(list.findCard(cardId) ?? hydrateCardFromRecord(record));
      if (record.status === 'ACCEPTED') toast(`✓ Cuốc của bạn${sayPlace(record)} đã giao cho ${takenByName}.`);
    },
    /** Whoever had it from the driver has given it back. */
    takeBack(cardId = '', takenByName = '') {
      const record = list.findRecord(cardId);
      if (record?.lifecycleStatus !== 'taken_by_other' || record.takenByName !== takenByName) return;
      if (isPassedOn(record)) list.changeRide(cardId, {record: ride => ({...ride, status: 'ACCEPTED'})});
      else if (record.recalled) return; // Its post went because the ride was taken, not because it was called off.
      list.markRide(cardId, {takenByOther: undefined, takenByName: undefined, lifecycleStatus: undefined});
    },

    handleDismissCard: dismiss,
    /** Those of the last half hour at least: an answer may have been on its way, and their posters go on. */
    listWithDismissed: () => [...list.cards(), ...listDismissed(saved.getState().rideHistory)],
    restoreDismissedCard(card: RideCard) {
      const status = isAccepted(bringUpToDate(card)) ? 'ACCEPTED' : 'PENDING';
      const isAgain = (other: RideCard) => other.message.receivedAtMs > lastSeenAtMs(card) && isRepost(other, card);
      const again = list.cards().find(other => isAgain(other) && !isClosed(other));
      if (again && status === 'ACCEPTED') dismiss(again.id); // The driver has the ride.
      if (!again || status === 'ACCEPTED') restore(card, status); // Else its new post stands for it.
      toast('✓ Đã khôi phục lại cuốc vừa bỏ qua.');
    },
    handleCompleteRide({id}: RideCard) {
      list.dropRide(id, {status: 'COMPLETED', completedAtMs: Date.now()});
      toast('✓ Đã hoàn thành cuốc xe.');
    },
  };
}

/**
 * Whether somebody is to call this ride's customer, or its poster, whose own number stands in copies of her post. False: he
 * calls another customer, who may leave at the same hour. Undefined: the numbers don't tell.
 */
function tellsCustomer(card: RideCard, told: readonly string[]): boolean | undefined {
  const posted = readWords(card.message.text).phoneNumbers;
  const customers = card.customerPhone ? [card.customerPhone] : posted;
  if (told.some(phone => customers.includes(phone))) return true;
  if (!lacksCustomer(card) && told.some(phone => !posted.includes(phone))) return false;
  return told.some(phone => posted.includes(phone)) || undefined;
}

/** Where the driver took the ride. */
function findThread({zaloQuoteRef: ref, sentAcceptThreadId, sentAcceptThreadType = 'GROUP'}: RideCard) {
  if (ref) return {threadId: ref.threadId, threadType: ref.threadType};
  return sentAcceptThreadId ? {threadId: sentAcceptThreadId, threadType: sentAcceptThreadType} : undefined;
}

/** Groups whose id the app has made up. */
const NO_CHAT = /^(?:zw_|out_|fwd_|nls_|persisted_|sim-group)/i;
