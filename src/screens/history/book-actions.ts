/*
 * Builds what the buttons of the ride book do: requests go on to the app's handlers, along with
 * the haptics, toasts and questions that belong to them. The open editor lives in the caller's
 * state and is changed through `setEdit` alone, by functions of its latest value where that
 * matters. The one thing remembered here is when a report was last shared.
 */
import type {Dispatch, SetStateAction} from 'react';
import {Share} from 'react-native';
import {attemptAsync} from '../../base/attempt';
import type {RideRecord} from '../../store/ride-record';
import {confirmLoss} from '../../ui/confirm-loss';
import type {Ask} from '../../ui/dialog';
import {hapticLight, hapticMedium, hapticSuccess} from '../../ui/haptics';
import {hasStood} from '../../ui/has-stood';
import type {Toasts} from '../../ui/toast';
import type {RideHistoryHandlers} from './props';
import {type EditorTexts, isEdited, makePatch, openEdit, type RideEdit} from './ride-edit';
import {nameRide} from './ride-words';

export type BookActions = ReturnType<typeof createBookActions>;

interface BookActionsDeps {
  handlers: RideHistoryHandlers;
  ask: Ask;
  showToast: Toasts['showToast'];
  setEdit: Dispatch<SetStateAction<RideEdit | null>>;
}

/** What the driver can do with the rides of his book. */
export function createBookActions({handlers, ask, showToast, setEdit}: BookActionsDeps) {
  // Belongs to this one set of actions: building them anew forgets the last share.
  let sharedAtMs = 0;

  async function deleteRecord(ride: RideRecord) {
    const isSure = await confirmLoss(ask, {
      title: 'Xoá cuốc khỏi lịch sử?',
      message: `Xoá cuốc “${nameRide(ride)}” khỏi sổ đối soát? Thao tác này không thể hoàn tác.`,
      lose: 'Xoá',
    });
    if (!isSure) return;
    // The answer may come late, when another ride is being edited, so only the editor of this ride
    // is closed. That happens before the ride goes, so that no editor is left for a record that is
    // no longer there.
    setEdit(edit => (edit?.id === ride.id ? null : edit));
    handlers.onDeleteItem(ride.id);
  }

  return {
    callCustomer: handlers.onCallPhone,
    copyPhone: handlers.onCopyPhone,
    writeToPoster({senderId = '', senderName}: RideRecord) {
      handlers.onClose(); // Else the chat would open below the book.
      handlers.onDmSender(senderId, senderName);
    },
    openGroup({groupId, groupName}: RideRecord) {
      handlers.onClose();
      handlers.onOpenGroupThread(groupId, groupName);
    },
    toggleCompleted({id, status}: RideRecord) {
      hapticSuccess();
      // Any status but COMPLETED turns into COMPLETED; back again it is always ACCEPTED, whatever
      // stood there before.
      const isDone = status !== 'COMPLETED';
      handlers.onUpdateItem(id, {status: isDone ? 'COMPLETED' : 'ACCEPTED'});
      showToast(isDone ? 'Đã đánh dấu hoàn thành cuốc' : 'Đã chuyển về trạng thái Đã nhận', 'success');
    },
    confirmDeleteRecord(ride: RideRecord) {
      hapticMedium();
      void deleteRecord(ride);
    },

    // There is a single editor: the same ride again closes it, another ride takes its place with
    // texts from its own record.
    toggleRecordEditor: (ride: RideRecord) => setEdit(edit => (edit?.id === ride.id ? null : openEdit(ride))),
    // With no editor open, null stays null, so late typing opens nothing. `opened` is left alone,
    // as the changes are measured against it.
    type: (texts: Partial<EditorTexts>) => setEdit(edit => edit && {...edit, typed: {...edit.typed, ...texts}}),
    closeEditor: () => setEdit(null),
    saveRecordEdits(edit: RideEdit) {
      const patch = makePatch(edit);
      // Saving without a change sends no update, but still closes the editor and confirms.
      if (Object.keys(patch).length > 0) handlers.onUpdateItem(edit.id, patch);
      hapticSuccess();
      setEdit(null);
      showToast('Đã lưu đối soát cuốc xe', 'success');
    },
    shareReport(report: {title: string; message: string}) {
      if (!hasStood(sharedAtMs)) return; // Else a double tap asks twice with whom.
      // Noted before the share sheet is asked for, as nobody waits for its answer: a second tap
      // must already find the new time.
      sharedAtMs = Date.now();
      hapticMedium();
      void attemptAsync(() => Share.share(report), null); // The driver sees himself whether it was sent.
    },
    /** An open editor is closed alone, and not before the driver knows what he loses. */
    async requestClose(edit: RideEdit | null) {
      // The book closes only when no editor is open. Otherwise this request ends with the editor,
      // and it takes another one to leave the book. Unchanged texts are dropped without a
      // question.
      if (!edit) return handlers.onClose();
      const isWanted =
        !isEdited(edit) ||
        (await confirmLoss(ask, {
          title: 'Bỏ thay đổi đối soát?',
          message: 'Giá cước, phế hoặc ghi chú chưa lưu sẽ bị mất.',
          keep: 'Tiếp tục sửa',
          lose: 'Bỏ thay đổi',
        }));
      if (!isWanted) return;
      hapticLight();
      setEdit(null);
    },
  };
}
