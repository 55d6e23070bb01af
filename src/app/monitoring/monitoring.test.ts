import {expect, test, vi} from 'vitest';
import {noiBaiToCauGiay, startTestApp} from '../testing/start-test-app';

const isMonitoring = ({app}: ReturnType<typeof startTestApp>) =>
  app.monitoring.state.getState().monitoringSnapshot.isMonitoring;

test('an app whose service outlived it hears the groups again', async () => {
  const t = startTestApp({
    saved: {zaloDirectEnabled: false},
    prepare(phone) {
      phone.status = {...phone.status, foregroundServiceRunning: true};
    },
  });
  const heard = vi.spyOn(t.app.rides.pipeline, 'handleMessage');
  await vi.advanceTimersByTimeAsync(0);
  t.phone.notifies({
    packageName: 'example.zalo',
    groupId: 'nls_1',
    groupName: 'Hội Xe',
    senderName: 'Anh Tuấn',
    text: 'Nội Bài về Cầu Giấy 300k',
    receivedAtMs: Date.now(),
    postTimeMs: Date.now(),
    canDirectReply: true,
    dedupeKey: 'n1',
  });
  expect(heard).toHaveBeenCalledOnce();
});

test('starting the app starts no watching; the driver does, and sees what it costs and brings', async () => {
  const t = startTestApp({filters: [noiBaiToCauGiay], saved: {zaloDirectEnabled: false}});
  await vi.advanceTimersByTimeAsync(1000);
  expect(isMonitoring(t)).toBe(false);
  expect(t.phone.isAwake).toBe(false);

  await t.app.monitoring.onToggleMonitoring();
  expect(isMonitoring(t)).toBe(true);
  expect(t.phone.isAwake).toBe(true);
  expect(t.phone.figures.at(-1)).toEqual([1, 0, expect.any(Boolean)]);
  t.app.filters.handleToggleFilterEnabled('airport');
  expect(t.phone.figures.at(-1)?.[0]).toBe(0);

  t.app.settings.changePowerSaverMode(true);
  expect(t.phone.isAwake).toBe(false);
  t.stop();
  expect(t.phone.status.foregroundServiceRunning).toBe(false);
});

test('a connected messenger starts the watching, until the driver stops it', async () => {
  const t = startTestApp();
  await vi.advanceTimersByTimeAsync(0);
  expect(isMonitoring(t)).toBe(true);
  await t.app.monitoring.onToggleMonitoring();
  const reconnect = async () => {
    t.zalo.connection().markConnecting('wss://line.example');
    t.zalo.connection().markConnected('wss://line.example');
    await vi.advanceTimersByTimeAsync(0);
  };
  await reconnect();
  expect(isMonitoring(t)).toBe(false);

  t.phone.pageTells('onZaloSessionReady', {cookies: 'session=2', imei: 'phone-1'});
  await vi.advanceTimersByTimeAsync(0);
  expect(isMonitoring(t)).toBe(true);
});

test('a driver who has switched the watch off hears of no offer, and none is answered, until it runs again', async () => {
  const t = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}], delayMs: 500});
  t.app.saved.changeUi({autoLockBookedSlot: false}); // The driver takes one after the other.
  await vi.advanceTimersByTimeAsync(0);
  const receive = async (msgId: string, price: number) => {
    t.zalo.receives({msgId, senderId: msgId, text: `Nội Bài về Cầu Giấy ${price}k 09123456${price % 100}`});
    await vi.advanceTimersByTimeAsync(6000); // The voice reads one after the other.
    return [t.phone.spoken.length, t.phone.vibrations, t.zalo.sent.length];
  };
  await t.app.monitoring.onToggleMonitoring();
  expect(await receive('7', 310)).toEqual([0, 0, 0]);
  expect(t.app.rides.state.getState().cards).toHaveLength(1);

  t.app.monitoring.onRequestRebindListener(); // Starts the watch without the driver's switch.
  await vi.advanceTimersByTimeAsync(0);
  expect(await receive('8', 320)).toEqual([1, 1, 1]);

  t.phone.status = {...t.phone.status, foregroundServiceRunning: false}; // Android has ended it, not he.
  t.phone.runState('active');
  expect(await receive('9', 330)).toEqual([2, 2, 2]);
});

test('the exchange brings rides only while the groups are watched, from wherever the driver says', async () => {
  const sockets: (WebSocket & {url: string})[] = [];
  vi.stubGlobal(
    'WebSocket',
    class {
      close = vi.fn();
      constructor(readonly url: string) {
        sockets.push(this as never);
      }
    },
  );
  const {app} = startTestApp({
    saved: {zaloDirectEnabled: false, dispatchSettings: {enabled: true, serverUrl: 'https://one.example'}},
  });
  const heard = vi.spyOn(app.rides.pipeline, 'handleMessage');
  const said = () => app.monitoring.state.getState().dispatchState;
  expect([sockets.length, said()]).toEqual([0, 'Đang tắt']);

  await app.monitoring.onToggleMonitoring();
  sockets[0]?.onopen?.(new Event('open'));
  const trip = {id: 't1', groupId: 'x', groupName: 'Sàn', senderName: 'Nam', text: 'Nội Bài về Cầu Giấy 300k'};
  sockets[0]?.onmessage?.(new MessageEvent('message', {data: JSON.stringify({event: 'trip.created', trip})}));
  await vi.advanceTimersByTimeAsync(1500);
  expect(heard).toHaveBeenCalledOnce();
  expect(said()).toBe('Đã nối');

  app.saved.change(state => ({...state, dispatchSettings: {enabled: true, serverUrl: 'https://two.example'}}));
  expect(sockets.map(({url}) => url)).toEqual(['wss://one.example/ws/trips', 'wss://two.example/ws/trips']);
  expect(sockets[0]?.close).toHaveBeenCalled();
  await app.monitoring.onToggleMonitoring();
  expect(said()).toBe('Đang tắt');
});

test('the driver is told when the phone keeps the app from watching', async () => {
  const t = startTestApp({saved: {zaloDirectEnabled: false}});
  vi.spyOn(t.app.rides.pipeline, 'start').mockRejectedValue(new Error('refused'));
  await t.app.monitoring.onToggleMonitoring();
  expect(t.phone.toasts).toEqual([
    {text: 'Không bật được chế độ chạy nền — hãy kiểm tra quyền Thông báo và Pin.', tone: 'error'},
  ]);
});

test.each([
  ['grants', 'granted', 1, true, [expect.stringContaining('✓ Đã bật quyền')]],
  ['does not want to be asked', 'granted', null, false, []],
  ['refuses', 'denied', 1, false, [expect.stringContaining('Chưa cấp quyền thông báo')]],
] as const)('asks for notifications: the driver %s', async (_, answer, button, isGranted, toasts) => {
  const {app, phone} = startTestApp({
    prepare(phone) {
      phone.granted.clear();
      phone.answerRequest = answer;
      phone.answerQuestion = () => button;
    },
  });
  await vi.advanceTimersByTimeAsync(0);
  expect(app.monitoring.state.getState().postNotificationsGranted).toBe(false);
  expect(await app.monitoring.handleRequestPostNotifications()).toBe(isGranted);
  expect(app.monitoring.state.getState().postNotificationsGranted).toBe(isGranted);
  expect(phone.toastTexts()).toEqual(toasts);
});

test('a driver whom the phone asks no more is shown the way to the settings', async () => {
  const {app, phone} = startTestApp({
    prepare(phone) {
      phone.granted.clear();
      phone.answerRequest = 'never';
    },
  });
  expect(await app.monitoring.handleRequestPostNotifications()).toBe(false);
  await vi.advanceTimersByTimeAsync(0);
  expect(phone.questions.map(({title}) => title)).toEqual(['Bật thông báo canh cuốc', 'Quyền Thông báo đang bị tắt']);
  expect(phone.opened).toEqual(['app settings']);
});
