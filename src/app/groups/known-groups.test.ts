/*
 * Checks which rules add a group to those of the account, and whose name is shown.
 */
import {expect, test} from 'vitest';
import type {GroupRule} from '../../store/group-rules';
import {listKnownGroups} from './known-groups';

const rule = (groupName: string, groupId?: string): GroupRule => ({
  groupName,
  mode: 'MUTED',
  ...(groupId && {groupId}),
});

test('groups of one name are two, and a renamed one is not', () => {
  const found = [
    {groupId: '1001', groupName: 'Xe ghép'},
    {groupId: '1002', groupName: 'Xe ghép'},
    {groupId: '1003', groupName: 'Tên mới'},
  ];
  // The first two meet account groups, by id and by name; the third is added, and its name then
  // holds back the fourth.
  const rules = [rule('Tên cũ', '1003'), rule('xe ghép '), rule('Đã rời', '1004'), rule('đã rời')];
  expect(listKnownGroups(found, rules).map(({groupName}) => groupName)).toEqual([
    'Xe ghép',
    'Xe ghép',
    'Tên mới',
    'Đã rời',
  ]);
});
