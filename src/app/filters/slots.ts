import type {BookedSlot} from '../../core/filters/route-filter';
import {addBookedSlot} from '../../store/booked-slots';
import type {Base} from '../base';

/** The hours for which the driver takes no ride, beside those of the rides that he has. */
export function createSlots({saved, outside: {toast}}: Base) {
  const change = (next: (slots: readonly BookedSlot[]) => BookedSlot[]) =>
    saved.change(before => ({...before, bookedSlots: next(before.bookedSlots)}));

  return {
    handleAddBookedSlot(slot: BookedSlot) {
      change(slots => addBookedSlot(slots, slot));
      toast('Đã khoá khung giờ bận chống trùng cuốc.');
    },
    handleRemoveBookedSlot: (index: number) => change(slots => slots.filter((_, at) => at !== index)),
  };
}
