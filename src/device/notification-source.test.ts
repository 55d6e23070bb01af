/*
 * These tests drive the source through the adapter over a fake native module, so what they check
 * is what a caller of the source would see. An EventEmitter stands for the phone: the source's
 * listener hangs on it once started, and each notification is emitted synchronously. A shared,
 * mutable status object plays the state of the Android service. Single functions of the module can
 * be replaced per test, to make a reply succeed, fall back or throw.
 */
import {EventEmitter} from 'node:events';
import {expect, test, vi} from 'vitest';
import type {RideSourceMessage} from '../core/ride-source';
import {CleanAndroidZaloSource, MAX_DISCOVERED_GROUPS, ZALO_PACKAGE} from './notification-source';
import {createRideListenerAdapter} from './ride-listener';
import type {RideListenerModule, RideListenerStatus, RideNotificationEvent} from './ride-listener-module';

/** A phone that shows notifications, and the source over it. */
function playPhone(module: Partial<RideListenerModule> = {}) {
  const events = new EventEmitter();
  // The tests change this object in place to play what Android does. The module hands out a fresh
  // copy at each call, so a change shows at the next question and not in a status already given.
  const status: RideListenerStatus = {
    permissionGranted: true,
    listenerConnected: true,
    foregroundServiceRunning: false,
    batteryOptimizationIgnored: true,
    oemFamily: 'generic',
    droppedEvents: 0,
  };
  const startForegroundService = vi.fn(() => {
    status.foregroundServiceRunning = true;
    return true;
  });
  const source = new CleanAndroidZaloSource(
    createRideListenerAdapter({
      getStatus: () => ({...status}),
      startForegroundService,
      stopForegroundService: () => {
        status.foregroundServiceRunning = false;
        return true;
      },
      addListener: (event, callback) => {
        const listener = callback as (payload: unknown) => void;
        events.on(event, listener);
        return {remove: () => events.off(event, listener)};
      },
      ...module,
    }),
  );
  const messages: RideSourceMessage[] = [];
  source.onMessage(message => messages.push(message));
  // Each event starts from the sample below, so a test names only the fields that matter to it.
  const notify = (event: Partial<RideNotificationEvent>) =>
    events.emit('onRideNotification', {...NOTIFICATION, ...event});
  return {source, status, startForegroundService, messages, notify};
}

const NOTIFICATION: RideNotificationEvent = {
  packageName: ZALO_PACKAGE,
  groupId: 'nls_1',
  groupName: 'Xe ghép Hà Nội',
  senderName: 'Anh Đức',
  text: 'Nội Bài về Cầu Giấy 280k',
  receivedAtMs: 2000,
  postTimeMs: 1000,
  canDirectReply: true,
  dedupeKey: 'key-1',
};

/**
 * Only the dedupeKey and the replyText reach the module. The key equals that of the sample
 * notification, which is how an answer finds its way back to it.
 */
const command = {messageId: 'key-1', dedupeKey: 'key-1', groupId: 'nls_1', replyText: 'ok'};

test('an offer comes in as a notification and is answered through it', async () => {
  const sendReply = vi.fn(() => 'DIRECT_REPLY_SENT');
  const {source, messages, notify} = playPhone({sendReply});
  notify({}); // Nobody listens yet.
  await source.start();
  notify({});
  // A notification from the shell is dropped, because the source accepts no debug packages. That
  // leaves exactly one message of the three notifications.
  notify({packageName: 'com.android.shell'});

  expect(messages).toEqual([
    {
      id: 'key-1',
      dedupeKey: 'key-1',
      sourceKind: 'clean-android-nls',
      groupId: 'nls_1',
      groupName: 'Xe ghép Hà Nội',
      senderId: 'zalo_sender_anh đức',
      senderName: 'Anh Đức',
      text: 'Nội Bài về Cầu Giấy 280k',
      receivedAtMs: 2000,
      sentAtMs: 1000,
      canDirectReply: true,
      hasVoiceAudio: false,
    },
  ]);
  expect(source.getStatus()).toEqual({
    kind: 'clean-android-nls',
    state: 'CONNECTED',
    enabled: true,
    lastEventAtMs: 2000,
    reconnectCount: 0,
  });
  expect(await source.sendReply(command)).toMatchObject({outcome: 'DIRECT_REPLY_SENT', detail: 'DIRECT_REPLY_SENT'});
  expect(sendReply).toHaveBeenCalledExactlyOnceWith('key-1', 'ok');

  // Stopping takes the listener off the emitter, so the next event finds nobody and the count
  // stays at one.
  await source.stop();
  notify({dedupeKey: 'key-2'});
  expect(messages).toHaveLength(1);
});

test('a service that Android has ended is started again, and each message still comes once', async () => {
  const {source, status, startForegroundService, messages, notify} = playPhone();
  await source.start();
  // The second start returns early, since the source is subscribed and the service runs. Hence one
  // call to the module, not two.
  await source.start();
  expect(startForegroundService).toHaveBeenCalledTimes(1);

  // The service ends behind the source's back. The subscription is still there, so the state is
  // CONNECTING and not IDLE.
  status.foregroundServiceRunning = false;
  expect(source.getStatus().state).toBe('CONNECTING');
  await source.start();
  expect(source.getStatus().state).toBe('CONNECTED');
  // The restart must keep the old listener. A second one on the emitter would deliver this
  // notification twice.
  notify({});
  expect(messages).toHaveLength(1);
});

// With no native module the service can't start, so no listener is added and the state stays IDLE.
test('without notification access or a service nothing starts, and the driver is told', async () => {
  const source = new CleanAndroidZaloSource(createRideListenerAdapter(null));
  await source.start();
  expect(source.getStatus()).toMatchObject({state: 'IDLE', errorMessage: 'Chưa cấp quyền đọc thông báo'});
});

// The detail passes through unchanged, while an outcome outside the two known ones becomes FAILED.
test.each([
  ['FALLBACK_OPENED_CHAT_AND_COPIED', 'FALLBACK_OPENED_CHAT_AND_COPIED'],
  ['FAILED:unknown_notification', 'FAILED'],
  ['QUOTE_REPLY_SENT', 'FAILED'], // No notification can do that.
])('the phone answers a reply with %s: %s', async (detail, outcome) => {
  const {source} = playPhone({sendReply: () => detail});
  expect(await source.sendReply(command)).toEqual({outcome, detail, latencyMs: expect.any(Number)});
});

test('a reply that breaks the module is a failed reply', async () => {
  const sendReply = () => {
    throw new Error('gone');
  };
  expect(await playPhone({sendReply}).source.sendReply(command)).toMatchObject({
    outcome: 'FAILED',
    detail: 'FAILED:gone',
  });
});

test('of too many groups the one heard of longest ago is forgotten', async () => {
  const {source, notify} = playPhone();
  await source.start();
  // The ids 1 to 300 fill the map to its limit. Hearing from nls_1 again moves it to the end, and
  // its empty name leaves the known one in place. Then nls_new is one too many and pushes out
  // nls_2, now the oldest, so the list begins with nls_3 and ends with nls_1 and nls_new.
  for (let id = 1; id <= MAX_DISCOVERED_GROUPS; id++) notify({groupId: `nls_${id}`, groupName: `Nhóm ${id}`});
  notify({groupId: 'nls_1', groupName: ''});
  notify({groupId: 'nls_new'});

  const groups = await source.listGroups();
  expect(groups).toHaveLength(MAX_DISCOVERED_GROUPS);
  expect(groups[0]?.groupId).toBe('nls_3');
  expect(groups.at(-2)).toMatchObject({groupId: 'nls_1', groupName: 'Nhóm 1'});
});
