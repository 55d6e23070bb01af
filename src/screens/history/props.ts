import type {RideHistoryPatch} from '../../store/ride-history';
import type {RideRecord} from '../../store/ride-record';

export interface RideHistoryProps {
  visible: boolean;
  /** In any order. */
  history: readonly RideRecord[];
  /** For so long an offer can be taken; 0: always. */
  cardExpireMinutes: number;
  /** The same object from one drawing to the next. */
  handlers: RideHistoryHandlers;
}

/** What the ride book asks of the app. */
export interface RideHistoryHandlers {
  onClose(): void;
  onUpdateItem(id: string, patch: RideHistoryPatch): void;
  onDeleteItem(id: string): void;
  onCallPhone(phone: string): void;
  onCopyPhone(phone: string): void;
  onDmSender(senderId: string, senderName: string): void;
  onOpenGroupThread(groupId: string, groupName: string): void;
}
