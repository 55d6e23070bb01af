import {finite, type Guard, listOf, record, text} from '../base/guards';
import type {BookedSlot} from '../core/filters/route-filter';
import {readMinuteOfDay} from './driver-settings';

export const sanitizePersistedBookedSlots: Guard<BookedSlot[]> = listOf(
  record(
    {startMinute: readMinuteOfDay, endMinute: readMinuteOfDay, label: text(), expiresAtMs: finite, cardId: text()},
    'startMinute',
    'endMinute',
  ),
);
