/*
 * Starts the composed app on a test phone, ends it in different ways and starts another on what
 * was stored. Going to the background and stopping both write at once, whereas a killed app has
 * only what it saved while running. The last test checks that a stopped app holds no timers.
 */
import {expect, onTestFinished, test, vi} from 'vitest';
import {readAppState} from '../store/app-state';
import {storageKeys} from '../store/key-value';
import {noiBaiToCauGiay, pass, startTestApp} from './testing/start-test-app';
import {createTestMemory, type TestMemory} from './testing/test-phone';

test('what the driver changed is there after the app was sent to the background and ended', async () => {
  const first = startTestApp();
  first.app.settings.handleChangeThemeMode('dark');
  first.phone.runState('background');
  // Android ends it here, without a word.
  const second = startTestApp({memory: first.memory});
  expect(second.app.saved.getState().uiSettings.themeMode).toBe('dark');

  second.app.settings.handleChangeThemeMode('light');
  // This time no background event comes first: stopping must itself write the change.
  second.stop();
  expect(startTestApp({memory: first.memory}).app.saved.getState().uiSettings.themeMode).toBe('light');
});

test('an app that is killed knows all that the driver did until half a second before', async () => {
  const {app, zalo, memory} = startTestApp({filters: [noiBaiToCauGiay]});
  await pass(0);
  const texts = ['300k 8h 0912345678', '400k 9h 0987654321', '500k 10h 0356789012', '600k 11h 0356789013'];
  for (const [n, text] of texts.entries()) zalo.receives({msgId: `${n}`, text: `Nội Bài về Cầu Giấy ${text}`});
  const [taken, driven, dismissed, restored] = app.rides.state.getState().cards;
  if (!taken || !driven || !dismissed || !restored) throw new Error('A ride is missing');

  const deeds = [
    () => app.rides.handleAcceptCard(taken),
    () => app.rides.handleAcceptCard(driven),
    () => app.rides.handleCompleteRide(driven),
    () => app.rides.handleDismissCard(dismissed.id),
    () => app.rides.handleDismissCard(restored.id),
    () => app.rides.restoreDismissedCard(restored),
    () => app.rides.updateHistoryItem(taken.id, {priceVnd: 450_000, note: 'Khách quen'}),
    () => app.groups.handleAddBlockedZaloSender('777', 'Anh Tuấn'),
    () => app.groups.toggleWatchedGroup('88'),
    () => app.clock.handleSetPauseMinutes(30),
  ];
  // After each deed a second app starts from the storage as it is 500 ms later, with no flush in
  // between. It must know the same state and ride statuses as the first.
  for (const deed of deeds) {
    void deed();
    await pass(500);
    // It gets a copy, so that its own writes and its stop cannot reach the storage of the app
    // under test.
    const {app: next, stop} = startTestApp({memory: copyStored(memory)});
    expect(next.saved.getState()).toEqual(readAppState(app.saved.getState()));
    expect(next.rides.cardStatuses()).toEqual(app.rides.cardStatuses());
    stop();
  }
});

// The three delays put the kill at different points between the message's arrival and the saving
// of what it changed.
test.each([200, 1000, 5000])(
  'a ride moves by an hour once, though the app is killed %i ms later, on an evening when the chats never rest',
  async killedAfterMs => {
    const {app, zalo, memory} = startTestApp({filters: [noiBaiToCauGiay]});
    // A message every 400 ms: a save that waited for the chats to fall silent would not come.
    const chatter = setInterval(() => zalo.receives({msgId: `${Date.now()}`, text: 'Đường tắc quá'}), 400);
    onTestFinished(() => clearInterval(chatter));
    await pass();
    zalo.receives({msgId: '1', text: 'Nội Bài về Cầu Giấy 350k đón 15h'});
    const [card] = app.rides.state.getState().cards;
    if (card) await app.rides.handleAcceptCard(card);
    await pass(13_000);
    const inPrivate = {threadId: '777', threadType: 'USER', timestampMs: Date.now()} as const;
    const delay = {...inPrivate, msgId: '2', text: 'Khách delay 1 tiếng nhé em'};
    zalo.receives(delay);
    await pass(killedAfterMs);

    const next = startTestApp({memory: copyStored(memory)});
    await pass();
    // The same message arrives again after the restart. Pickup at 15h plus one hour must give 16 *
    // 60: still 15h would mean the message was lost, 17h that it was counted twice.
    next.zalo.replays(delay);
    await pass(10_000);
    expect(next.app.saved.getState().rideHistory).toMatchObject([{status: 'ACCEPTED', departureMinute: 16 * 60}]);
  },
);

test('an app that was stopped leaves nothing running', async () => {
  const {app, stop} = startTestApp();
  await pass(5000);
  app.clock.handleSetPauseMinutes(30);
  await app.monitoring.onToggleMonitoring();
  stop();
  // This change comes after the stop and must not leave a delayed save behind.
  app.settings.handleChangeThemeMode('dark'); // Late, from a screen that is still drawn.
  await pass(60_000);
  expect(vi.getTimerCount()).toBe(0);
});

/** What a killed app leaves behind. */
function copyStored({storage}: TestMemory): TestMemory {
  const copy = createTestMemory();
  // Only the values under the known storage keys are carried over, as they stand at this moment.
  for (const key of Object.values(storageKeys)) copy.storage.set(key, storage.get(key) ?? '');
  return copy;
}
