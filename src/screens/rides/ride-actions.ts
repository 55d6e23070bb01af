import type {RideCard} from '../../pipeline/ride-card';
import type {Ask} from '../../ui/dialog';
import {hapticLight, hapticMedium, hapticSuccess} from '../../ui/haptics';
import type {AcceptGuard} from './accept-guard';
import type {RidesHandlers} from './props';
import {nameOfGroup, resolveMatchHeadline} from './ride-facts';

export type RideActions = ReturnType<typeof createRideActions>;

interface RideActionsDeps {
  handlers: RidesHandlers;
  ask: Ask;
  guard: AcceptGuard;
  offerUndo(dismissed: RideCard): void;
}

/** What the driver can do with a ride, from wherever on the screen he does it. What he is asked about answers whether he wants it. */
export function createRideActions({handlers, ask, guard, offerUndo}: RideActionsDeps) {
  async function confirm(title: string, message: string, [no, yes]: [string, string], act: () => void, isGood = false) {
    const buttons = [{label: no}, {label: yes, look: isGood ? ('primary' as const) : ('danger' as const)}];
    const isWanted = (await ask({title, message, buttons})) === 1;
    if (isWanted) act();
    return isWanted;
  }

  function accept(card: RideCard) {
    hapticMedium();
    handlers.onAcceptCard(card);
  }

  return {
    handlers,
    accept,
    /** Answers whether the press counted. */
    pressAccept(card: RideCard): boolean {
      const counts = guard.hasSettled(card.id);
      if (counts) accept(card);
      return counts;
    },
    dismissCardWithUndo(card: RideCard) {
      hapticLight();
      offerUndo(card);
      handlers.onDismissCard(card.id);
    },
    openMaps(card: RideCard) {
      if (handlers.onOpenMaps) handlers.onOpenMaps(resolveMatchHeadline(card.match).mapsQuery);
      else handlers.onOpenFullRouteMaps(card);
    },

    confirmCompleteRide: (card: RideCard) =>
      confirm(
        'Hoàn thành cuốc này?',
        `Đánh dấu cuốc “${resolveMatchHeadline(card.match).title}” đã hoàn thành và lưu vào Lịch sử?`,
        ['Chưa xong', 'Hoàn thành'],
        () => {
          hapticSuccess();
          handlers.onCompleteRide(card);
        },
        true,
      ),
    confirmUndoAccept: (card: RideCard) =>
      confirm(
        'Thu hồi tin nhận cuốc?',
        'Thu hồi lời nhắn nhận cuốc trên Zalo và bỏ trạng thái đã nhận?',
        ['Không', 'Thu hồi'],
        () => handlers.onUndoAcceptCard(card),
      ),
    confirmRequestCancel: (card: RideCard) =>
      confirm(
        'Gửi tin xin huỷ cuốc?',
        `Pelmor sẽ gửi lời nhắn xin huỷ vào nhóm “${nameOfGroup(card)}”. Bạn chắc chắn chứ?`,
        ['Không', 'Gửi xin huỷ'],
        () => handlers.onRequestCancelCard(card),
      ),
    confirmBlockSender: ({message: {senderId, senderName}}: RideCard) =>
      confirm(
        'Chặn người gửi?',
        `Chặn mọi tin nhắn từ “${senderName.trim() || 'người gửi này'}”? Bạn có thể bỏ chặn lại trong Cài đặt.`,
        ['Huỷ', 'Chặn người gửi'],
        () => handlers.onBlockSender(senderId, senderName),
      ),
    confirmBlockGroup: ({message: {groupName}}: RideCard) =>
      confirm(
        'Tắt nhóm này?',
        `Tắt canh cuốc từ nhóm “${groupName.trim() || 'nhóm này'}”? Bạn có thể bật lại trong mục Nhóm Zalo.`,
        ['Huỷ', 'Tắt nhóm này'],
        () => handlers.onBlockGroup(groupName),
      ),
  };
}
