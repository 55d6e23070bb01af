/*
 * Runs the app against a test phone and messenger and checks when rides are accepted without
 * asking the driver. The helper seeds three route filters; the tests then press the toggle, sign
 * accounts in and out or change the saved state. Results are read from that state, the toasts, the
 * spoken notices and the messages sent.
 */
import {expect, test} from 'vitest';
import {buildRouteCorridor} from '../../core/geo/build-route-corridor';
import type {AppState} from '../../store/app-state';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

const auto = {...noiBaiToCauGiay, autoAccept: true, autoAcceptMaxCount: 2};
const rule = {mode: 'NORMAL' as const, updatedAtMs: 5};
const corridor = buildRouteCorridor({
  originName: 'Hà Nội',
  destName: 'Hải Phòng',
  origin: {lat: 21.029, lng: 105.854},
  dest: {lat: 20.845, lng: 106.688},
});
const liveCorridor = {corridor, autoAccept: true} as AppState['liveCorridor'];

function start(saved: Partial<AppState> = {}) {
  // The second filter, despite its id, is active unless a test lists it in disabledFilterIds, so a
  // plain start has 2 accepting filters.
  const t = startTestApp({filters: [auto, {...auto, id: 'off'}, {...auto, id: 'by hand', autoAccept: false}], saved});
  const state = t.app.saved.getState;
  const choices = () => ({
    filters: state().filters.map(({autoAccept}) => autoAccept),
    groups: state().groupRules.map(({autoAccept}) => autoAccept),
    road: state().liveCorridor?.autoAccept,
  });
  // The toggle is handed out without its object, which works because it relies on closures and not
  // on this.
  return {...t, state, choices, press: t.app.filters.toggleQuickAutoAccept};
}

test('one press ends all automatic acceptance, the next brings the same back, and no other', () => {
  const t = start({
    disabledFilterIds: ['off'],
    autoAcceptAcceptedCounts: {airport: 1, off: 1},
    liveCorridor,
    groupRules: [
      {...rule, groupName: 'Hội Xe', groupId: '1', autoAccept: true},
      {...rule, groupName: 'Bị tắt', mode: 'MUTED', autoAccept: true},
      {...rule, groupName: 'Bị cấm', autoAccept: false},
      {...rule, groupName: 'Xe Ghép'},
    ],
  });
  const before = t.choices();
  // The filter 'airport', the group with id 1 and the road make 3; the disabled filter and the
  // muted, forbidden and undecided groups add nothing.
  expect(t.app.filters.activeAutoAcceptCount()).toBe(3);

  t.press();
  // Only what was accepting changes. The group goes to undefined, because false would be a ban
  // that the next press must not lift.
  expect(t.choices()).toEqual({
    filters: [false, true, false],
    groups: [undefined, true, false, undefined],
    road: false,
  });
  expect(t.state()).toMatchObject({
    autoAcceptAcceptedCounts: {off: 1},
    uiSettings: {quickAutoAcceptSnapshot: {filterIds: ['airport', 'live_corridor'], groupIds: ['1']}},
  });
  expect([t.app.filters.activeAutoAcceptCount(), t.app.filters.canRestoreAutoAccept()]).toEqual([0, true]);

  t.press();
  expect(t.choices()).toEqual(before);
  // The filter and the road make 2. The group is back as well, but the toast names groups only
  // when no filter or road returns.
  expect(t.phone.toastTexts()).toEqual([
    'Đã tắt tự nhận nhanh — chuyển sang nhận tay',
    'Đã bật lại tự nhận nhanh (2 bộ lọc)',
  ]);
});

test('what the driver has decided meanwhile stands', () => {
  const t = start({liveCorridor, groupRules: [{...rule, groupName: 'Hội Xe', autoAccept: true}]});
  t.press();
  t.app.filters.handleDeleteFilter('airport');
  t.app.filters.handleToggleFilterEnabled('off');
  t.app.corridor.handleDeactivateLiveCorridor();
  // The group alone keeps this true: one filter is deleted, the other disabled, and the road is
  // gone.
  expect(t.app.filters.canRestoreAutoAccept()).toBe(true);
  t.app.saved.change(before => ({
    ...before,
    liveCorridor,
    groupRules: [{...rule, groupName: 'Hội Xe', autoAccept: false}],
  }));
  // With the road still accepting, the count would be 1 and the press would switch off instead of
  // trying to restore. The road is not restorable either, since the snapshot must have dropped it
  // when it was deactivated.
  t.app.saved.change(before => ({...before, liveCorridor: liveCorridor && {...liveCorridor, autoAccept: false}}));
  expect(t.app.filters.canRestoreAutoAccept()).toBe(false);

  t.press();
  expect(t.choices()).toEqual({filters: [false, false], groups: [false], road: false});
  expect(t.app.nav.state.getState().activeTab).toBe('routes');
  expect(t.phone.toasts.at(-1)).toEqual({
    text: 'Chưa có tuyến nào từng bật Tự nhận — hãy chọn tuyến muốn tự nhận trong mục Bộ lọc.',
    tone: 'warning',
  });
});

test('groups alone are counted as groups', () => {
  const t = startTestApp({saved: {groupRules: [{...rule, groupName: 'Hội Xe', autoAccept: true}]}});
  t.app.filters.toggleQuickAutoAccept();
  t.app.filters.toggleQuickAutoAccept();
  expect(t.phone.toastTexts().at(-1)).toBe('Đã bật lại tự nhận nhanh (1 nhóm)');
});

test('the phone takes rides for nobody but the driver who has chosen so', async () => {
  const t = start();
  const signIn = async (uid: string) => {
    t.phone.pageTells('onZaloSessionReady', {cookies: `session of ${uid}`, imei: 'phone-1', uid});
    await pass();
  };
  await pass();
  // No earlier account is stored in acceptsAs, so this sign-in is recorded and switches nothing
  // off.
  await signIn('driver');
  expect(t.app.filters.activeAutoAcceptCount()).toBe(2);

  t.app.zalo.logoutZaloSession();
  t.stop();
  // The second app takes over the saved state, where acceptsAs is still 'driver', so the
  // colleague's sign-in counts as a change of account.
  const next = startTestApp({memory: t.memory});
  next.phone.pageTells('onZaloSessionReady', {cookies: 'session=2', imei: 'phone-1', uid: 'colleague'});
  await pass();
  next.zalo.receives({text: 'Nội Bài về Cầu Giấy 350k 8h30'});
  await pass(5000);
  expect(next.zalo.sent).toEqual([]);
  expect(next.phone.toastTexts()).toContain('Vừa đổi tài khoản Zalo: đã tắt tự nhận cuốc.');
  // The count is 0, so this press restores the snapshot: the colleague has now chosen for himself.
  next.app.filters.toggleQuickAutoAccept();
  next.zalo.receives({msgId: '1002', text: 'Nội Bài về Cầu Giấy 360k 11h30'});
  await pass(5000);
  expect(next.zalo.sent).toHaveLength(1);
});

test('on a phone whose driver has signed out everywhere nobody answers until he is back, or another one has chosen so', async () => {
  const lastAccount = {id: 'a1', displayName: 'An', backedUpAtMs: 0, untilMs: 1, messengerId: 'driver'};
  const t = start({lastAccount, acceptsAs: 'driver'});
  const signIn = async (uid: string) => {
    t.phone.pageTells('onZaloSessionReady', {cookies: `session of ${uid}`, imei: 'phone-1', uid});
    await pass();
    return t.app.filters.activeAutoAcceptCount();
  };
  await pass();
  expect(t.app.filters.activeAutoAcceptCount()).toBe(2);
  t.app.zalo.logoutZaloSession();
  expect(t.app.filters.activeAutoAcceptCount()).toBe(0);
  // Acceptance stops at once, but the notice waits 4000 ms.
  await pass(4000);
  expect(t.phone.spoken).toEqual(['Máy này đã đăng xuất: đã tắt tự nhận cuốc.']); // The driver may be at the wheel.
  expect(await signIn('driver')).toBe(2);
  t.app.zalo.logoutZaloSession();
  // A new account turns the snapshot's until from 'messenger' into 'backup' and becomes acceptsAs.
  expect(await signIn('colleague')).toBe(0);
  // Now the uid equals acceptsAs, yet a messenger sign-in does not satisfy 'backup', so nothing is
  // restored.
  expect(await signIn('colleague')).toBe(0);
  t.press();
  expect(t.app.filters.activeAutoAcceptCount()).toBe(2);
});
