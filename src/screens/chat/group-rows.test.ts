/*
 * Checks the order and filtering of the group list, the steadiness of its rows between calls, and
 * which status text wins. The first two tests share one set of six groups and one set of facts,
 * with four groups watched.
 */
import {expect, test} from 'vitest';
import type {GroupRule} from '../../store/group-rules';
import {createSteadyRows, describeGroupStatus, type GroupFilter, listGroupRows} from './group-rows';

const rule = (groupName: string, fields: Partial<GroupRule> = {}): GroupRule => ({
  groupName,
  mode: 'NORMAL',
  ...fields,
});
/**
 * Ids are the places in this list, so 'Mới' is '4' and 'Cũ' is '5'.
 */
const groups = ['Xe ghép Đà Nẵng', 'Sân bay Nội Bài', 'Ghim', 'VIP', 'Mới', 'Cũ'].map((groupName, index) => ({
  groupId: String(index),
  groupName,
}));
const rules = new Map([
  ['Ghim', rule('Ghim', {pinned: true})],
  ['VIP', rule('VIP', {mode: 'VIP'})],
]);
const watched = new Set(['Ghim', 'VIP', 'Mới', 'Cũ']);
/**
 * 'Mới' has its time under its id and 'Cũ' under its name in small letters, the two kinds of key a
 * lookup tries.
 */
const facts = {
  isWatched: ({groupName}: {groupName: string}) => watched.has(groupName),
  findRule: ({groupName}: {groupName: string}) => rules.get(groupName) ?? null,
  lastMessageTimes: new Map([
    ['4', 200],
    ['cũ', 100],
  ]),
};
const names = (rows: readonly {groupName: string}[]) => rows.map(({groupName}) => groupName);

test.each<[groupSearch: string, groupFilter: GroupFilter, rows: string[]]>([
  ['', 'ALL', ['Ghim', 'VIP', 'Mới', 'Cũ', 'Xe ghép Đà Nẵng', 'Sân bay Nội Bài']],
  [' da nang', 'ALL', ['Xe ghép Đà Nẵng']],
  ['ĐÀ', 'WATCHED', []],
  ['', 'UNWATCHED', ['Xe ghép Đà Nẵng', 'Sân bay Nội Bài']],
  ['', 'VIP', ['VIP']],
])('a search for %j under %s', (groupSearch, groupFilter, rows) => {
  expect(names(listGroupRows(groups, {groupSearch, groupFilter}, facts))).toEqual(rows);
});

test('no row moves until the driver searches, or a group comes', () => {
  const listRows = createSteadyRows();
  const all = {groupSearch: '', groupFilter: 'ALL'} as const;
  const before = listRows(groups, all, () => facts);
  // These facts would reorder the list if they were read: everything is watched, no rule ranks,
  // and group '1' wrote last.
  const ticked = {...facts, isWatched: () => true, findRule: () => null, lastMessageTimes: new Map([['1', 999]])};
  const renamed = groups.map(group => (group.groupName === 'Cũ' ? {...group, groupName: 'Tên mới'} : group));
  expect(listRows(groups, all, () => ticked)).toBe(before);
  expect(names(listRows(renamed, all, () => ticked))).toEqual([
    'Ghim',
    'VIP',
    'Mới',
    'Tên mới',
    'Xe ghép Đà Nẵng',
    'Sân bay Nội Bài',
  ]);
  // One more group forces a fresh listing, so the time 999 now puts group '1' first.
  expect(names(listRows([...groups, {groupId: '9', groupName: 'Thêm'}], all, () => ticked))[0]).toBe('Sân bay Nội Bài');
});

// Where several things hold, one text wins: muted over a template, a template over VIP, pinned
// over VIP.
test.each<[isOn: boolean, fields: Partial<GroupRule>, text: string]>([
  [false, {mode: 'VIP'}, 'Chưa chọn hiển thị'],
  [true, {mode: 'MUTED', replyTemplateId: 'sys_none'}, 'Đã chọn · Tắt thông báo'],
  [true, {mode: 'VIP', replyTemplateId: 'sys_none'}, 'Đang theo dõi · Chỉ gửi “ok”'],
  [true, {mode: 'VIP', pinned: true}, 'Đã ghim · Đang theo dõi'],
  [true, {mode: 'VIP'}, 'Ưu tiên VIP · Đang theo dõi'],
  [true, {}, 'Đang hiển thị & theo dõi'],
])('under a group that is watched: %j, with %j, stands %j', (isOn, fields, text) => {
  const templates = {customReplyTemplates: [], defaultReplyText: 'ok', defaultReplyTemplateId: 'sys_none'};
  expect(describeGroupStatus(isOn, rule('A', fields), templates)).toBe(text);
});
