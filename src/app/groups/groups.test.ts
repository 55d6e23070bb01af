/*
 * Runs the groups part of a started test app through its public functions and checks the saved
 * state, the derived lists and counts, and the toasts in their order. Each test starts an app of
 * its own, so rules and watched groups do not leak from one to the next. Many cases turn on how a
 * group is recognised: by its id, by its name in another spelling, or by both.
 */
import {expect, test, vi} from 'vitest';
import {startTestApp} from '../testing/start-test-app';

test('a group is muted, and heard again', () => {
  const t = startTestApp();
  const {groups, saved} = t.app;
  // The trailing space must not make a second group: the next call finds the same rule, and one
  // rule remains. The toasts keep each name as it was passed.
  groups.handleAddBlockedGroup('Hội Xe ');
  groups.handleAddBlockedGroup('Hội Xe');
  expect(saved.getState()).toMatchObject({
    blockedGroupNames: ['Hội Xe'],
    groupRules: [{groupName: 'Hội Xe', mode: 'MUTED'}],
  });

  // The lower-case name still finds the rule. A patch of the mode alone adds no toast here, so the
  // list below holds just the two from muting.
  groups.handleUpdateZaloGroupRule('hội xe', {mode: 'NORMAL'});
  expect(saved.getState()).toMatchObject({blockedGroupNames: [], groupRules: [{mode: 'NORMAL'}]});
  expect(t.phone.toastTexts()).toEqual(['Đã cập nhật nhóm “Hội Xe ”.', 'Đã cập nhật nhóm “Hội Xe”.']);
});

test('two groups with one name are treated each in its own way; a rule without an id goes for both', () => {
  const {groups} = startTestApp().app;
  // Same name, different ids: only the id can tell these two apart.
  const both = ['1234', '5678'].map(groupId => ({groupId, groupName: 'Hội Xe'}));
  groups.addDiscovered(both);
  const modes = () => both.map(group => groups.findRule(group)?.mode);
  groups.handleAddBlockedGroup('Hội Xe');
  expect(modes()).toEqual(['MUTED', 'MUTED']);

  groups.setVip(both, true);
  // With an id that is known, the mute lands on the second group alone and the VIP mode of the
  // first survives.
  groups.handleAddBlockedGroup('Hội Xe', '5678');
  expect(modes()).toEqual(['VIP', 'MUTED']);
  expect(groups.broadcastGroups().map(({groupId}) => groupId)).toEqual(['1234']);
  // Turning notifications on touches the muted group only; otherwise the first would fall from VIP
  // to NORMAL.
  groups.setNotifications(both, true);
  expect(modes()).toEqual(['VIP', 'NORMAL']);
});

test('a group that is muted on a card out of a notification or the web page is muted on the line too', () => {
  const {groups} = startTestApp().app;
  const group = {groupId: '1234', groupName: 'Hội Xe  Nội Bài 🚗'};
  groups.addDiscovered([group]);
  // 'nls_1' is no numeric id, so it is dropped and the group is looked up by name. The rule then
  // takes the id and full name of the discovered group.
  groups.handleAddBlockedGroup('Hội Xe Nội Bài', 'nls_1');
  expect(groups.findRule(group)).toMatchObject({...group, mode: 'MUTED'});
  expect(groups.findRule({groupId: 'nls_1', groupName: 'Hội Xe Nội Bài'})?.mode).toBe('MUTED');
});

test('three groups are pinned at most, one by one', () => {
  const t = startTestApp();
  const {groups, saved} = t.app;
  const pinned = () => saved.getState().groupRules.flatMap(({groupName, pinned}) => (pinned ? [groupName] : []));
  // D would be the fourth pin and is refused. The second B leaves the count at 3, so it passes and
  // is told again.
  for (const name of ['A', 'B', 'C', 'D', 'B']) groups.handleUpdateZaloGroupRule(name, {pinned: true});
  expect(pinned()).toEqual(['C', 'B', 'A']);
  expect(t.phone.toastTexts()).toEqual([
    '★ Đã ghim nhóm “A” lên đầu.',
    '★ Đã ghim nhóm “B” lên đầu.',
    '★ Đã ghim nhóm “C” lên đầu.',
    'Tối đa ghim 3 nhóm ưu tiên.',
    '★ Đã ghim nhóm “B” lên đầu.',
  ]);

  // The bulk path does not check the limit: three pins plus D and E make five.
  groups.handleBulkApplyGroupRules([{groupName: 'D'}, {groupName: 'E'}], {pinned: true});
  expect(pinned()).toHaveLength(5);
});

test('a group has a lowest price of its own, and keeps its id', () => {
  const t = startTestApp();
  t.app.groups.handleUpdateZaloGroupRule('Hội Xe', {minPriceVnd: 250_000}, '1234');
  expect(t.app.saved.getState().groupRules).toMatchObject([{groupId: '1234', minPriceVnd: 250_000}]);
  // No id is passed, yet the rule is found by its name. `null` takes the field away instead of
  // being stored.
  t.app.groups.handleUpdateZaloGroupRule('Hội Xe', {minPriceVnd: null});
  expect(t.app.saved.getState().groupRules[0]).not.toHaveProperty('minPriceVnd');
  expect(t.phone.toastTexts()).toEqual([
    '✓ Đã đặt giá sàn 250k cho nhóm “Hội Xe”.',
    'Đã gỡ giá sàn riêng của nhóm “Hội Xe”.',
  ]);
});

test('unwatching a group forgets its id and its name', () => {
  const {groups, saved} = startTestApp({watched: ['12A', 'hội xe', '9']}).app;
  const watched = () => saved.getState().selectedZaloGroupIds;
  // Id and name each match an entry despite the other case, so both leave the list with one tap.
  groups.toggleWatchedGroup('12a', 'Hội Xe');
  expect(watched()).toEqual(['9']);
  // Without an id the name itself becomes the entry.
  groups.toggleWatchedGroup('', 'Hội Xe');
  expect(watched()).toEqual(['9', 'Hội Xe']);

  const named = ['1234', '5678'].map(groupId => ({groupId, groupName: 'Hội  Xe 🚗'}));
  groups.addDiscovered(named);
  expect(groups.watchedGroups()).toEqual(groups.knownGroups());
  // The entry 'Hội Xe' stood for both groups. Removing it for 5678 would lose 1234 as well, so
  // 1234 is put back under its own id.
  groups.toggleWatchedGroup('5678', 'Hội  Xe 🚗');
  expect(watched()).toEqual(['9', '1234']);
});

test('a muted group that the driver chooses anew brings rides again', () => {
  const {groups} = startTestApp({watched: ['1234']}).app;
  groups.addDiscovered([{groupId: '1234', groupName: 'Hội Xe', preview: '', unread: false}]);
  groups.handleAddBlockedGroup('Hội Xe', '1234');
  expect(groups.activeGroupCount()).toBe(0);
  // The first tap takes the group off the list; the second puts it back and lifts the mute.
  for (let tap = 0; tap < 2; tap++) groups.toggleWatchedGroup('1234', 'Hội Xe');
  expect(groups.activeGroupCount()).toBe(1);
});

test('until the messenger has named his groups, the driver follows as many as he has chosen', () => {
  const {groups} = startTestApp({watched: ['1', '2', '3']}).app;
  const counts = () => [groups.watchedGroupCount(), groups.activeGroupCount()];
  // Nothing is discovered yet, so the three chosen ids are counted, less the one with a muted
  // rule.
  groups.handleUpdateZaloGroupRule('Hội Xe', {mode: 'MUTED'}, '2');
  expect(counts()).toEqual([3, 2]);
  // Now ids 1 and 2 are both chosen and known, and 2 is muted: two watched, one active.
  groups.addDiscovered(['1', '2', '4'].map(id => ({groupId: id, groupName: `Xe ${id}`, preview: '', unread: false})));
  expect(counts()).toEqual([2, 1]);
});

test('a blocked poster is blocked on the account too, and nothing of him is left after unblocking', () => {
  const user = {id: 'u', phone: '0912345678', displayName: 'Nam', activeDeviceId: 'd', sessionVersion: 1};
  const cloudSession = {token: 'token', user, kickedPreviousDevice: false};
  const t = startTestApp({saved: {blockedSenderIds: ['anh tuấn', 'khác'], cloudSession}});
  const {groups, saved} = t.app;
  const request = vi.fn(async (_url: string, _: RequestInit) => Response.json({ok: true}));
  vi.stubGlobal('fetch', request);
  groups.handleAddBlockedZaloSender(' 777 ', 'Anh Tuấn');
  expect(saved.getState().blockedSenders).toMatchObject([{blockedZaloId: '777', displayName: 'Anh Tuấn'}, {}, {}]);
  // Unblocking by id also has to remove 'anh tuấn', the sender's name among the older entries,
  // while 'khác' stays.
  groups.handleRemoveBlockedZaloSender('777');
  expect(saved.getState().blockedSenderIds).toEqual(['khác']);
  expect(t.phone.toastTexts()).toEqual(['Đã chặn Anh Tuấn.', 'Đã bỏ chặn người gửi này.']);
  expect(request.mock.calls.map(([url, {method}]) => `${method} ${new URL(url).pathname}`)).toEqual([
    'POST /api/blocks',
    'DELETE /api/blocks/777',
  ]);
});

test('the messenger and the web page know one group by different ids', () => {
  const {groups} = startTestApp().app;
  groups.addDiscovered([{groupId: '1234', groupName: 'Hội Xe Nội Bài'}]);
  // The name without accents and in capitals leads to the same group, so its aliases hold the
  // rule's id and then the discovered one.
  groups.handleUpdateZaloGroupRule('HOI XE NOI BAI', {mode: 'VIP'}, 'nls_1');
  expect(groups.resolveGroupAliases({groupName: 'Hội xe  Nội Bài'})).toEqual(['nls_1', '1234']);
  expect(groups.resolveGroupAliases({groupName: ''})).toEqual([]);
});
