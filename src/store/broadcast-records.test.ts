/*
 * Checks what the readers of stored presets and drafts mend, limit or drop. Each preset case gives
 * only the fields that differ from the defaults.
 */
import {expect, test, vi} from 'vitest';
import {normalizeBroadcastDrafts, normalizeBroadcastPresets} from './broadcast-records';

// Fixes the time that a draft without createdAtMs gets.
vi.useFakeTimers({now: 1000});

test.each([
  [{}, {}],
  [
    {groupIds: ['g1', ' g1', 'G1', ''], maskPhoneDefault: 1},
    {groupIds: ['g1', 'G1'], maskPhoneDefault: true},
  ],
  [
    {repeatIntervalSec: 30, maxRounds: 0},
    {repeatIntervalSec: 45, maxRounds: 1},
  ],
  [
    {repeatIntervalSec: 600, maxRounds: 9},
    {repeatIntervalSec: 600, maxRounds: 5},
  ],
  [{repeatIntervalSec: '90', maxRounds: null}, {}],
])('a preset stored with %j loads with %j', (stored, read) => {
  // The id counts places in the stored list from one, dropped entries included, so the third entry
  // becomes bp_3.
  const preset = {id: 'bp_3', name: 'Sáng', groupIds: [], maskPhoneDefault: false, repeatIntervalSec: 60, maxRounds: 3};
  expect(normalizeBroadcastPresets([null, {id: 'bp_3'}, {name: ' Sáng ', ...stored}])).toEqual([{...preset, ...read}]);
});

test('a draft is named after its first line, and hides phone numbers unless told otherwise', () => {
  // The line is longer than 48 characters, so the title shows the cut. Of two drafts with one id
  // the first stays, and a blank one is dropped.
  const line = 'Nội Bài về Cầu Giấy 280k, xe 4 chỗ, đón lúc 5 giờ sáng';
  const stored = [
    {id: 'a', text: ` ${line}\n0912345678`, maskPhone: null},
    {id: 'b', text: 'x', title: 'Tối', maskPhone: false, createdAtMs: 5},
    {id: 'b', text: 'y'},
    {id: 'c', text: ' '},
  ];
  expect(normalizeBroadcastDrafts(stored)).toEqual([
    {id: 'a', title: line.slice(0, 48), text: `${line}\n0912345678`, maskPhone: true, createdAtMs: 1000},
    {id: 'b', title: 'Tối', text: 'x', maskPhone: false, createdAtMs: 5},
  ]);
});
