/*
 * Builds the set of things that can be done with a ride, so that every place on the screen asks,
 * warns and vibrates alike. Direct presses first ask the guard whether the card has settled under
 * the finger; weightier steps put a question and act only on a yes. The real work is done by the
 * handlers passed in. The one piece of state is the time of the last acceptance, which tells a
 * double tap from a press on a list that has just moved.
 */
import type {RideCard} from '../../ride/ride-card';
import {findRideInMaps, resolveMatchHeadline} from '../../ride/ride-ends';
import {posterIdOf} from '../../ride/ride-posts';
import type {Ask, Question} from '../../ui/dialog';
import {hapticLight, hapticMedium, hapticSuccess, hapticWarning} from '../../ui/haptics';
import type {Toasts} from '../../ui/toast';
import type {AcceptGuard} from './accept-guard';
import type {RidesHandlers} from './props';
import {nameOfGroup} from './ride-facts';

/**
 * Derived from the function below, so a new action there reaches the components without a second
 * list to keep in step.
 */
export type RideActions = ReturnType<typeof createRideActions>;

interface RideActionsDeps {
  handlers: RidesHandlers;
  ask: Ask;
  showToast: Toasts['showToast'];
  guard: AcceptGuard;
  offerUndo(dismissed: RideCard): void;
}

/** What the driver can do with a ride, from wherever on the screen he does it. What he is asked about answers whether he wants it. */
export function createRideActions({handlers, ask, showToast, guard, offerUndo}: RideActionsDeps) {
  /** The last button does it. */
  async function confirm(question: Question, act: () => void): Promise<boolean> {
    // The answer is compared with the index of the last button: with two buttons only 1 is a yes.
    // So the button that acts must stay last in every question below.
    const isWanted = (await ask(question)) === question.buttons.length - 1;
    if (isWanted) act();
    // True means that the driver agreed and the handler was called, not that the work behind it
    // has finished.
    return isWanted;
  }

  // Kept in the closure, so it lasts as long as this set of actions. A newly built set starts at 0
  // and knows nothing of an acceptance just made.
  let acceptedAtMs = 0;
  function accept(card: RideCard) {
    // Noted before the handler runs, so that a second tap is measured from the press itself.
    acceptedAtMs = Date.now();
    hapticMedium();
    handlers.onAcceptCard(card);
  }

  function dismissCardWithUndo(card: RideCard) {
    // Undo gets the whole card, since the handler below is given only the id, which would not be
    // enough to put the ride back.
    offerUndo(card);
    handlers.onDismissCard(card.id);
  }

  return {
    handlers,
    accept,
    /** Answers whether the press counted. */
    pressAccept(card: RideCard): boolean {
      // A card that has not settled may have slid under the finger in place of another, so the
      // press is refused rather than accepting the wrong ride.
      const counts = guard.hasSettled(card.id);
      if (counts) accept(card);
      else {
        hapticWarning();
        // A refused press 400 ms after an acceptance only vibrates; one after 1500 ms also gets
        // the toast that asks for another press.
        const isDoubleTap = Date.now() - acceptedAtMs < 1000; // What became of that ride is being told.
        if (!isDoubleTap) showToast('Danh sách vừa đổi, bấm lại để nhận.', 'warning');
      }
      return counts;
    },
    dismissCardWithUndo,
    /** Only one of them can be taken back. */
    pressDismiss(card: RideCard) {
      // Refused with a vibration alone, without the toast that a refused acceptance can bring.
      if (!guard.hasSettled(card.id)) return hapticWarning();
      hapticLight();
      dismissCardWithUndo(card);
    },
    /** The dialler would show a number that the driver does not know from any other. */
    pressCall(card: RideCard, phone: string) {
      if (!guard.hasSettled(card.id)) return hapticWarning();
      hapticLight();
      handlers.dialPhoneNumber(phone);
    },
    /** To the pickup, also where nobody knows the other end. */
    openMaps: (card: RideCard) => handlers.onOpenMaps(findRideInMaps(card).pickup ?? card.match.filterName),

    confirmCompleteRide: (card: RideCard) =>
      confirm(
        {
          title: 'Hoàn thành cuốc này?',
          message: `Đánh dấu cuốc “${resolveMatchHeadline(card.match).title}” đã hoàn thành và lưu vào Lịch sử?`,
          buttons: [{label: 'Chưa xong'}, {label: 'Hoàn thành'}],
        },
        () => {
          hapticSuccess();
          handlers.onCompleteRide(card);
        },
      ),
    confirmUndoAccept: (card: RideCard) =>
      confirm(
        {
          title: 'Thu hồi tin nhận cuốc?',
          message: 'Thu hồi lời nhắn nhận cuốc trên Zalo và bỏ trạng thái đã nhận?',
          buttons: [{label: 'Không'}, {label: 'Thu hồi', look: 'danger'}],
        },
        () => handlers.onUndoAcceptCard(card),
      ),
    confirmRequestCancel: (card: RideCard) =>
      confirm(
        {
          title: 'Gửi tin xin huỷ cuốc?',
          message: `Pelmor sẽ gửi lời nhắn xin huỷ vào nhóm “${nameOfGroup(card)}”. Bạn chắc chắn chứ?`,
          buttons: [{label: 'Không'}, {label: 'Gửi xin huỷ', look: 'danger'}],
        },
        () => handlers.onRequestCancelCard(card),
      ),
    confirmBlockSender(card: RideCard) {
      // The name is trimmed only for the question, where a blank one becomes a general phrase; the
      // handler gets it as it came.
      const {senderName} = card.message;
      return confirm(
        {
          title: 'Chặn người gửi?',
          message: `Chặn mọi tin nhắn từ “${senderName.trim() || 'người gửi này'}”? Bạn có thể bỏ chặn lại ở tab Tin nhắn, nút ⋮.`,
          buttons: [{label: 'Huỷ'}, {label: 'Chặn người gửi', look: 'danger'}],
        },
        () => handlers.onBlockSender(posterIdOf(card), senderName),
      );
    },
    // The handler takes the name first and the id second, the other way round from blocking a
    // sender. Both are strings, so the compiler would not notice a swap.
    confirmBlockGroup: ({message: {groupId, groupName}}: RideCard) =>
      confirm(
        {
          title: 'Tắt nhóm này?',
          message: `Tắt canh cuốc từ nhóm “${groupName.trim() || 'nhóm này'}”? Bạn có thể bật lại trong mục Nhóm Zalo.`,
          buttons: [{label: 'Huỷ'}, {label: 'Tắt nhóm này', look: 'danger'}],
        },
        () => handlers.onBlockGroup(groupName, groupId),
      ),
  };
}
