import {expect, test} from 'vitest';
import {ZaloDirectError} from '../../zalo';
import {pass, startTestApp} from '../testing/start-test-app';

const texts = ({phone}: ReturnType<typeof startTestApp>) => phone.toasts.map(({text}) => text);
const stateOf = ({app}: ReturnType<typeof startTestApp>) => app.zalo.state.getState().telemetry.connectionState;

async function startConnected(options?: Parameters<typeof startTestApp>[0]) {
  const t = startTestApp(options);
  await pass();
  expect(stateOf(t)).toBe('CONNECTED');
  return t;
}

/** Its first login goes as the test says. */
function startWithLogin(login: () => Promise<void>) {
  const t = startTestApp({saved: {zaloDirectEnabled: false}});
  const goesWell = t.zalo.login;
  t.zalo.login = login;
  t.app.zalo.onToggleEnabled();
  return {...t, goesWell};
}

test('a short interruption is not shown, a long one is', async () => {
  const t = await startConnected();
  const {status} = t.app.zalo;
  const lose = () => t.zalo.connection().scheduleReconnect(() => {}, 'WS closed (1006)');

  lose();
  await pass(7900);
  expect(status.getState()).toMatchObject({zaloDirectConnected: true, zaloDirectReconnecting: false});
  t.zalo.connection().markConnected('wss://line.example');
  lose();
  await pass(7900);
  expect(status.getState().zaloDirectConnected).toBe(true);
  await pass(100);
  expect(status.getState()).toMatchObject({zaloDirectConnected: false, zaloDirectReconnecting: true});

  t.phone.network(false); // Then it is not the messenger that is missing.
  expect(status.getState()).toMatchObject({zaloDirectConnected: true, zaloDirectReconnecting: false});
});

test.each([
  ['markQrExpired', 'Phiên Zalo đã bị đăng xuất hoặc hết hạn — vui lòng quét lại mã QR.'],
  ['markDuplicateConnection', 'Tài khoản Zalo vừa mở ở nơi khác hoặc bị đăng xuất — vui lòng quét lại mã QR.'],
] as const)('a login that ended (%s) is forgotten with all that it brought', async (end, text) => {
  const t = await startConnected();
  t.zalo.receives({text: 'Chào cả nhà'});
  await pass(2000);

  t.zalo.connection()[end]();
  await pass(10_000);
  expect([texts(t), t.phone.spoken]).toEqual([[text], [text]]);
  expect(t.memory.session).toBeNull();
  expect(t.app.chat.state.getState()).toMatchObject({chatMessages: [], unreadByThread: new Map()});
  expect(t.app.saved.disk.loadChatHistory()).toEqual([]);
  expect(t.app.zalo.status.getState().hasLinkedSession).toBe(false);
  expect(t.zalo.clients).toHaveLength(1);
});

test('a driver who rests does not hear that his login has ended', async () => {
  const t = await startConnected();
  t.app.clock.handleSetPauseMinutes(60);
  t.zalo.connection().markQrExpired();
  await pass(10_000);
  expect([t.memory.session, t.phone.spoken]).toEqual([null, []]);
});

test('without a network nobody can say that the login has ended', async () => {
  const t = await startConnected();
  t.phone.network(false);
  t.zalo.connection().markQrExpired();
  await pass(10_000);
  expect(t.memory.session).not.toBeNull();
  expect(t.zalo.clients).toHaveLength(1);

  t.phone.network(true);
  await pass();
  expect(stateOf(t)).toBe('CONNECTED');
  expect(texts(t)).toEqual([]);
});

test('a login that is refused ends in the QR code, one that fails is tried again', async () => {
  const t = startWithLogin(() => Promise.reject(new ZaloDirectError('NETWORK', 'No answer')));
  await pass(4499);
  expect(t.app.zalo.state.getState().telemetry).toMatchObject({
    connectionState: 'RECONNECTING',
    lastError: 'Chưa kết nối được với Zalo. Vui lòng kiểm tra mạng rồi thử lại.',
  });
  await pass(4500);
  expect(t.zalo.clients).toHaveLength(2);

  t.zalo.login = () => Promise.reject(new ZaloDirectError('DUPLICATE_CONNECTION', 'Opened elsewhere'));
  await pass(4500);
  expect(stateOf(t)).toBe('DUPLICATE_CONNECTION');
  expect(t.memory.session).toBeNull();
  await pass(10_000);
  expect(t.zalo.clients).toHaveLength(3);
});

test('whoever connects first, the other attempt leaves the line alone', async () => {
  const t = startWithLogin(() => Promise.reject(new Error('No answer')));
  await pass(1000);
  t.zalo.login = t.goesWell;
  t.phone.runState('active');
  await pass(10_000);
  expect(t.zalo.clients).toHaveLength(2);
  expect(stateOf(t)).toBe('CONNECTED');
});

test('off and on again during a slow login connects', async () => {
  let answer = () => {};
  const t = startWithLogin(() => new Promise(resolve => (answer = resolve)));
  await pass(1000);
  t.app.zalo.onToggleEnabled();
  expect(stateOf(t)).toBe('DISCONNECTED');

  t.zalo.login = t.goesWell;
  t.app.zalo.onToggleEnabled();
  answer();
  await pass(10_000);
  expect(stateOf(t)).toBe('CONNECTED');
  expect(t.zalo.clients).toHaveLength(2);
});

test('switched off it stays off, and keeps the login', async () => {
  const t = await startConnected();
  t.app.zalo.onToggleEnabled();
  t.phone.network(false);
  t.phone.network(true);
  t.phone.runState('active');
  await pass(10_000);
  expect(t.zalo.clients).toHaveLength(1);
  expect(t.app.zalo.status.getState().hasLinkedSession).toBe(false);
  expect(t.memory.session).not.toBeNull();
});

test('a line that gave up is replaced when the app comes back, a live one is kept', async () => {
  const t = await startConnected();
  t.phone.runState('active');
  await pass();
  expect(t.zalo.clients).toHaveLength(1);

  t.zalo.connection().markError('Gave up');
  Object.assign(t.zalo.clients[0] ?? {}, {probeOrReconnect: async () => 'SKIPPED'});
  t.phone.runState('active');
  await pass();
  expect(t.zalo.clients).toHaveLength(2);
  expect(stateOf(t)).toBe('CONNECTED');
});

test('a QR code signs the driver in, whatever was connected before', async () => {
  const t = await startConnected();
  const qr = {dataUrl: 'data:image/png;base64,AA', expired: false, scanned: false, updatedAtMs: 1};
  t.phone.pageTells('onZaloQrState', {...qr, fallbackWebView: true});
  t.phone.pageTells('onZaloQrState', {...qr, scanned: true, displayName: 'Minh'});
  expect(t.app.zalo.state.getState().qrState).toMatchObject({fallbackWebView: true, displayName: 'Minh'});
  t.phone.pageTells('onZaloQrState', {...qr, fastHttp: true});
  expect(t.app.zalo.state.getState().qrState).toEqual({...qr, fastHttp: true});

  t.phone.pageTells('onZaloSessionReady', {cookies: 'session=2', imei: 'phone-1', uid: 'driver'});
  expect(t.app.zalo.state.getState().qrState).toMatchObject({scanned: true, confirmed: true});
  await pass();
  expect(t.zalo.clients).toHaveLength(2);
  expect(t.app.zalo.state.getState()).toMatchObject({stage: 'LOGGED_IN', qrState: null});
});

test('whoever signs in over another driver sees nothing of his chats', async () => {
  const t = await startConnected();
  const signIn = async (uid: string) => {
    t.phone.pageTells('onZaloSessionReady', {cookies: `session of ${uid}`, imei: 'phone-1', uid});
    await pass();
  };
  t.zalo.receives({threadType: 'USER', text: 'Mật khẩu nhà là 1234'});
  await signIn('driver');
  expect(t.app.chat.state.getState().chatMessages).toHaveLength(1);
  const close = t.app.zalo.qrPanel.open();
  await signIn('his brother');
  expect(t.app.chat.state.getState().chatMessages).toEqual([]);
  expect(t.app.zalo.state.getState()).toMatchObject({stage: 'LOGGED_IN', qrState: null});
  expect(t.phone.loginSteps.filter(step => step === 'start')).toHaveLength(1);
  close();
});

test('groups are loaded with the connection, and the driver is asked to choose some', async () => {
  const group = {groupId: '88', name: 'Sân Bay 24h', totalMember: 120, avatarUrl: '', lastMsgTs: 0};
  const t = startTestApp({watched: []});
  t.zalo.groups = [group];
  await pass();
  expect(texts(t)).toEqual(['✓ Đã tải 1 nhóm Zalo — hãy tích chọn các nhóm bạn muốn hiển thị.']);
  expect(t.app.groups.groupOptions()).toEqual([{id: '88', name: 'Sân Bay 24h'}]);
  expect(t.app.zalo.state.getState().telemetry.directGroupCount).toBe(1);

  t.zalo.tells('groupMetaResolved', {...group, groupId: '99', name: 'Xe Ghép'});
  await pass();
  expect(t.app.groups.groupOptions()).toHaveLength(2);

  t.zalo.tells('groupMetaResolved', {...group, groupId: '100', name: 'Xe Tiện Chuyến'});
  t.app.zalo.logoutZaloSession();
  await pass();
  expect(t.app.groups.groupOptions()).toEqual([]);
  expect(t.app.zalo.state.getState()).toMatchObject({stage: 'QR_READY', hasSavedZaloSession: false});
});

test('a driver is told of no group that his account does not have, or has no longer', async () => {
  const group = {name: 'Hội Xe', totalMember: 9, avatarUrl: '', lastMsgTs: 0};
  const t = startTestApp({watched: ['1001', '1002', '1003']});
  const counts = () => [t.app.groups.watchedGroupCount(), t.app.groups.activeGroupCount()];
  t.app.groups.handleUpdateZaloGroupRule('Xe Ghép', {mode: 'VIP'}, '1003'); // Of another account.
  t.zalo.groups = ['1001', '1002', '1004'].map(groupId => ({...group, groupId, name: `Hội Xe ${groupId}`}));
  expect(counts()).toEqual([3, 3]);
  await pass();
  expect(counts()).toEqual([2, 2]);

  t.zalo.groups = [];
  const isCut = t.app.zalo.onScanGroups();
  t.zalo.tells('error', new Error('A part of the groups did not come'));
  await isCut;
  expect(counts()).toEqual([2, 2]);
  await t.app.zalo.onScanGroups();
  expect(counts()).toEqual([0, 0]);
});

test('whoever asks for the groups while they are being loaded gets the same answer', async () => {
  const t = await startConnected();
  const loads: (() => void)[] = [];
  Object.assign(t.zalo.clients[0] ?? {}, {
    getAllGroups: () => new Promise(resolve => loads.push(() => resolve([]))),
  });
  const asked = [t.app.zalo.onScanGroups(), t.app.zalo.onScanGroups()];
  expect([loads.length, t.app.zalo.state.getState().isLoadingGroups]).toEqual([1, true]);
  loads[0]?.();
  await Promise.all(asked);
  expect(t.app.zalo.state.getState().isLoadingGroups).toBe(false);
});
