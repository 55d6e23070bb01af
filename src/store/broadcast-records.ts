import {clamp, finite, flag, listOf, map, or, record, rounded, text} from '../base/guards';
import {uniqueIds} from './text-lists';

export const MAX_BROADCAST_PRESETS = 12;
export const MAX_BROADCAST_DRAFTS = 20;

const readPreset = record(
  {
    id: text(80),
    name: text(120),
    groupIds: uniqueIds(),
    maskPhoneDefault: flag,
    repeatIntervalSec: or(map(rounded, clamp(45, Infinity)), 60),
    maxRounds: or(map(rounded, clamp(1, 5)), 3),
  },
  'name',
);

/** Groups that the driver often sends rides to, and how often he repeats them there. */
export const normalizeBroadcastPresets = listOf(
  (stored, position) => {
    const preset = readPreset(stored);
    return preset && {id: `bp_${position}`, ...preset};
  },
  {max: MAX_BROADCAST_PRESETS, key: preset => preset.id},
);
export type BroadcastPreset = ReturnType<typeof normalizeBroadcastPresets>[number];

const readDraft = record(
  {
    id: text(),
    title: text(60),
    text: text(1200),
    maskPhone: (value: unknown) => value !== false,
    createdAtMs: (value: unknown) => finite(value) ?? Date.now(),
  },
  'id',
  'text',
);

/** Rides that the driver wrote to send them later or again. */
export const normalizeBroadcastDrafts = listOf(
  map(readDraft, draft => ({title: draft.text.replace(/\n.*/s, '').slice(0, 48), ...draft})),
  {max: MAX_BROADCAST_DRAFTS, key: draft => draft.id},
);
export type BroadcastDraft = ReturnType<typeof normalizeBroadcastDrafts>[number];

/** What drivers of other accounts have written on this phone. No backup holds it. */
export const readLeftWriting = listOf(record({accountId: text(), drafts: normalizeBroadcastDrafts}, 'accountId'), {
  max: 5,
  key: ({accountId}) => accountId,
});
