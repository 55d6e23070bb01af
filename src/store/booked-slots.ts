import {clamp, finite, type Guard, listOf, map, record, rounded, text} from '../base/guards';
import type {BookedSlot} from '../core/filters/route-filter';

const minuteOfDay = map(rounded, clamp(0, 1439));

export const sanitizePersistedBookedSlots: Guard<BookedSlot[]> = listOf(
  record(
    {startMinute: minuteOfDay, endMinute: minuteOfDay, label: text(), expiresAtMs: finite, cardId: text()},
    'startMinute',
    'endMinute',
  ),
);
