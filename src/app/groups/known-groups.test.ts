import {expect, test} from 'vitest';
import type {GroupRule} from '../../store/group-rules';
import {findRuleOf, listKnownGroups} from './known-groups';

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
  const rules = [rule('Tên cũ', '1003'), rule('xe ghép '), rule('Đã rời', '1004'), rule('đã rời')];
  expect(listKnownGroups(found, rules).map(({groupName}) => groupName)).toEqual([
    'Xe ghép',
    'Xe ghép',
    'Tên mới',
    'Đã rời',
  ]);
});

test.each([
  ['an id of the messenger, and a rule whose name it holds', '1001', 'Xe ghép Hà Nội', undefined],
  ['only a name, which holds that of a rule', 'nls_1', 'Xe ghép Hà Nội', 'Xe ghép'],
  ['the name of a rule', '1001', 'XE GHÉP', 'Xe ghép'],
  ['the id of a rule', ' 1003 ', 'Xe ghép', 'Tên cũ'],
])('of a group with %s', (_, groupId, groupName, found) => {
  const rules = [rule('Xe ghép'), rule('Tên cũ', '1003')];
  expect(findRuleOf(rules, {groupId, groupName})?.groupName).toBe(found);
});
