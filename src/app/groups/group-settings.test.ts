/*
 * Checks the settings that a driver applies to several groups at once, and the list of groups he
 * watches. The helper starts the app with three discovered groups, one muted and one VIP, and the
 * tests call the group actions and read back rules, watched entries, toasts and questions. The
 * last test sends messages through the messenger to see that muting one group leaves another
 * heard.
 */
import {expect, test} from 'vitest';
import {readGroupSettings} from '../../model/chat/group-settings';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

/**
 * The ids are 1000, 1001 and 1002, in the order of the names.
 */
const [A, B, C] = ['A', 'B', 'C'].map((groupName, index) => ({groupId: `100${index}`, groupName}));

/** B is muted, C a VIP group. */
function start(watched = ['1000', 'b', '1002', 'không còn']) {
  // The default list mixes ids with a name in small letters and an entry that matches none of the
  // three groups.
  const t = startTestApp({watched});
  const {groups, saved} = t.app;
  const all = [A, B, C].filter(group => group !== undefined);
  groups.addDiscovered(all);
  groups.handleUpdateZaloGroupRule('B', {mode: 'MUTED'}, '1001');
  groups.handleUpdateZaloGroupRule('C', {mode: 'VIP'}, '1002');
  return {
    ...t,
    groups,
    all,
    // Computed from the saved rules on each call, so a test can ask again after every change.
    settings: () => readGroupSettings(all, saved.getState().groupRules),
    modes: () => all.map(group => groups.findRule(group)?.mode ?? 'NORMAL'),
    watched: () => saved.getState().selectedZaloGroupIds,
  };
}

test('the switches of several groups show what holds for all, and change only what they must', () => {
  const {groups, all, settings, modes, phone} = start();
  // A switch is on only if it holds for all three: muted B makes isHeard false, and C alone is not
  // enough for isVip.
  expect(settings()).toEqual({
    isHeard: false,
    isVip: false,
    isPinned: false,
    replyMethod: 'instant',
    replyTemplateId: null,
  });
  groups.setNotifications(all, true);
  // Only B had to change, so the toast speaks of 1 group, and C stays VIP instead of falling back
  // to NORMAL.
  expect(modes()).toEqual(['NORMAL', 'NORMAL', 'VIP']);
  groups.setVip(all, true);
  groups.setPinned(all, true);
  groups.setReplyMethod(all, 'delayed');
  expect(settings()).toMatchObject({isHeard: true, isVip: true, isPinned: true, replyMethod: 'delayed'});
  groups.setNotifications(all.slice(0, 1), false);
  groups.setVip(all, false);
  // All three end as NORMAL, A included, although its notifications were turned off just before.
  expect(modes()).toEqual(['NORMAL', 'NORMAL', 'NORMAL']);
  expect(phone.toasts).toEqual([
    {text: '✓ Đã bật thông báo cho 1 nhóm (giữ nguyên nhóm VIP).', tone: 'success'},
    {text: '✓ Đã đặt 3 nhóm làm nhóm VIP.', tone: 'success'},
    {text: '✓ Đã đặt phương thức trả lời: Sau 1 phút (60 giây).', tone: 'success'},
    {text: 'Đã tắt thông báo cho nhóm “A”.', tone: 'warning'},
    {text: 'Đã tắt ưu tiên VIP cho 3 nhóm.', tone: 'warning'},
  ]);
});

test('an automatic answer waits a minute, and remembers it', () => {
  const {groups, all, app} = start();
  const one = all.slice(0, 1);
  groups.setReplyMethod(one, 'delayed');
  groups.setReplyMethod(one, 'after_all');
  // The 60 seconds are still in the rule after the change from 'delayed' to 'after_all'.
  expect(app.saved.getState().groupRules[0]).toMatchObject({replyMethod: 'after_all', replyDelaySec: 60});
});

test('groups are unwatched only after a yes, and their rules stay', async () => {
  const {groups, all, watched, phone, modes} = start();
  // Answer 0 declines and answer 1 agrees.
  phone.answerQuestion = () => 0;
  void groups.unwatchAll();
  expect(await groups.unwatchGroups(all)).toBe(false);
  // Declining leaves all four entries in place and shows no toast.
  expect([watched().length, phone.toasts]).toEqual([4, []]);

  phone.answerQuestion = () => 1;
  // Not awaited, so that the list can change while the question is open.
  void groups.unwatchGroups(all.slice(1, 2));
  groups.toggleWatchedGroup('1003'); // While the driver is asked.
  await pass();
  // The answer is applied to the list as it is by then: 1003, added meanwhile, survives. B goes
  // although it was watched by name.
  expect(watched()).toEqual(['1000', '1002', 'không còn', '1003']);
  await groups.unwatchAll(all);
  // Given groups, unwatchAll removes just those and keeps the entries that belong to none of them.
  expect(watched()).toEqual(['không còn', '1003']);
  groups.watchGroups(all);
  await groups.unwatchAll();
  // Without an argument the whole list is emptied, while B stays muted and C VIP.
  expect([watched(), modes()]).toEqual([[], ['NORMAL', 'MUTED', 'VIP']]);
  expect(phone.toastTexts()).toEqual([
    'Đã bỏ chọn nhóm “B”.',
    'Đã bỏ chọn 3 nhóm.',
    '✓ Đã chọn 3 nhóm để theo dõi.',
    'Đã bỏ chọn 2 nhóm.', // The account no longer has A, and no rule tells of it.
  ]);
  // The two declined questions are listed as well, since a question is recorded whatever the
  // answer.
  expect(phone.questions.map(({title}) => title)).toEqual([
    'Bỏ chọn tất cả nhóm?',
    'Bỏ chọn nhóm?',
    'Bỏ chọn nhóm?',
    'Bỏ chọn tất cả nhóm?',
    'Bỏ chọn tất cả nhóm?',
  ]);
});

test('a muted group silences no other whose name holds its own', async () => {
  const {app, zalo} = startTestApp({filters: [noiBaiToCauGiay], watched: ['2001', '2002']});
  const group = {name: 'Xe ghép', totalMember: 9, avatarUrl: '', lastMsgTs: 0};
  // Both groups get the same name, so only the id can tell the muted one from the other.
  zalo.groups = ['2001', '2002'].map(groupId => ({...group, groupId}));
  await pass();
  app.groups.handleUpdateZaloGroupRule('Xe ghép', {mode: 'MUTED'}, '2001');
  const text = 'Nội Bài về Cầu Giấy 350k đón 8h30 0912345678';
  zalo.receives({msgId: '1', threadId: '2001', groupName: 'Xe ghép', text});
  await pass();
  expect(app.rides.state.getState().cards).toHaveLength(0);
  // This name contains the muted group's name; the ride must still appear, because the message
  // comes from thread 2002.
  zalo.receives({msgId: '2', threadId: '2002', groupName: 'Xe ghép Hà Nội', text});
  await pass();
  expect(app.rides.state.getState().cards).toHaveLength(1);
  // Two groups are watched and one of them is muted, which leaves 1.
  expect(app.groups.activeGroupCount()).toBe(1);
});
