/*
 * Checks how group lists from different sources are joined, offered for choice, counted as
 * silenced and turned into targets for passing a ride on. The cases turn on identity: a group may
 * be known by id, by name or by both, and spelling may differ between sources.
 */
import {expect, test} from 'vitest';
import type {GroupRule} from '../../store/group-rules';
import {
  buildBroadcastGroupList,
  countSilenced,
  type DiscoveredGroup,
  listGroupOptions,
  mergeDiscoveredGroups,
} from './discovered-groups';
import {listKnownGroups} from './known-groups';

const noiBai: DiscoveredGroup = {groupName: 'Hội Xe Nội Bài', unread: true};
const sanBay: DiscoveredGroup = {
  groupId: '2',
  groupName: 'Sân bay',
  memberCount: 90,
  avatarUrl: 'https://zalo.example/2.jpg',
};
const known = [noiBai, sanBay];

// Each row gives a title, one found group and the whole list expected after merging it into known.
// Order matters: a group that gains its id moves to the end, because its entry gets a new key,
// while one already stored by id keeps its place.
test.each<[string, DiscoveredGroup, DiscoveredGroup[]]>([
  [
    'a group that was known by its name gets its id, once',
    {groupId: '1', groupName: 'HỘI XE NỘI BÀI '},
    [sanBay, {groupId: '1', groupName: 'HỘI XE NỘI BÀI ', unread: true}],
  ],
  [
    'the web page writes names in its own way',
    {groupId: '1', groupName: 'Hội Xe  Nội Bài 🚗'},
    [sanBay, {groupId: '1', groupName: 'Hội Xe  Nội Bài 🚗', unread: true}],
  ],
  [
    'a name alone adds to the group that bears it',
    {groupName: 'sân bay', preview: 'Cần xe gấp'},
    [noiBai, {...sanBay, groupName: 'sân bay', preview: 'Cần xe gấp'}],
  ],
  [
    'an empty name keeps the old one',
    {groupId: '2', groupName: '', memberCount: 91},
    [noiBai, {...sanBay, memberCount: 91}],
  ],
  [
    'a group without any name is called by its id',
    {groupId: '3', groupName: ''},
    [...known, {groupId: '3', groupName: '3'}],
  ],
])('%s', (_, found, merged) => {
  const groups = mergeDiscoveredGroups(known, [found]);
  // A partial match, because merging also fills in fields such as an empty preview that the rows
  // leave out.
  expect(groups).toMatchObject(merged);
  expect(groups).toHaveLength(merged.length);
});

test('a group is offered once, also where a rule knows only its name; muted and blocked ones bring no rides', () => {
  const rules: GroupRule[] = [
    {groupName: 'Ồn ào', mode: 'MUTED'},
    {groupId: '4', groupName: 'Xe ghép', mode: 'NORMAL'},
  ];
  const found = [
    ...known,
    {groupId: '3', groupName: 'Ồn ào'},
    {groupId: '5', groupName: 'Đã chặn'},
    {groupId: '6', groupName: 'Khác'},
  ];
  const groups = listKnownGroups(found, rules);
  // Six names from five found groups and two rules: the muted rule has no id and joins group 3,
  // while 'Xe ghép' comes from its rule alone.
  expect(listGroupOptions(groups).map(({name}) => name)).toEqual([
    'Đã chặn',
    'Hội Xe Nội Bài',
    'Khác',
    'Ồn ào',
    'Sân bay',
    'Xe ghép',
  ]);
  // One is muted by a rule that has only its name, the other blocked by a name in different case.
  expect(countSilenced(groups, rules, ['đã chặn'])).toBe(2);
});

test('a ride is passed on to VIP groups first, and never to muted ones', () => {
  const rules: GroupRule[] = [
    {groupName: 'sân bay', mode: 'MUTED'},
    {groupId: '3', groupName: 'Xe ghép', mode: 'MUTED'},
    {groupId: '3', groupName: 'Xe ghép', mode: 'VIP'},
  ];
  const found = [{groupId: '1', groupName: 'An'}, ...known];
  // 'Hội Xe Nội Bài' drops out for want of an id, and 'Sân bay' through a muted rule without one.
  // 'Xe ghép' is known from rules only, and its later VIP rule beats the muted one.
  expect(buildBroadcastGroupList(found, rules)).toEqual([
    {groupId: '3', groupName: 'Xe ghép', isVip: true},
    {groupId: '1', groupName: 'An', isVip: false},
  ]);
});
