/*
 * Runs the whole app on fake time and checks when it must keep quiet: during a pause, in quiet
 * hours, and after the phone has slept through its ticks. The time is moved either by advancing
 * the timers, which lets the minute tick run, or by setting the system time, which moves the clock
 * but fires nothing.
 */
import {expect, test, vi} from 'vitest';
import {startTestApp} from '../testing/start-test-app';

test('a pause keeps the app quiet until its end, and is over 250 ms later', async () => {
  const {app, phone} = startTestApp();
  await vi.advanceTimersByTimeAsync(20_000);
  app.clock.handleSetPauseMinutes(30);
  expect(phone.toasts).toMatchObject([{text: '⏸ Đang tạm nghỉ 30 phút • Tắt loa & nhận tự động.'}]);

  // The pause began 20 s after the start, so it ends between two minute ticks. Only the clock's
  // own wait, 250 ms past the end, can notice it here.
  await vi.advanceTimersByTimeAsync(30 * 60_000 + 249);
  expect(app.clock.mustKeepQuiet()).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  expect(app.clock.mustKeepQuiet()).toBe(false);
  expect(app.saved.getState().uiSettings.pauseUntilMs).toBeNull();
  expect(phone.toasts.slice(1)).toMatchObject([{text: 'Đã hết giờ tạm nghỉ • Tiếp tục canh cuốc tự động'}]);
});

test('a longer pause replaces the first, and the driver may end it', async () => {
  const {app, phone} = startTestApp();
  app.clock.handleSetPauseMinutes(30);
  app.clock.handleSetPauseMinutes(90);
  // Past the end of the first pause, but within the second.
  await vi.advanceTimersByTimeAsync(60 * 60_000);
  expect(app.clock.mustKeepQuiet()).toBe(true);

  app.clock.handleSetPauseMinutes(null);
  expect(app.clock.mustKeepQuiet()).toBe(false);
  // Hours are rounded, so 90 minutes are announced as 2.
  expect(phone.toastTexts().slice(1)).toEqual([
    '⏸ Đang tạm nghỉ 2 giờ • Tắt loa & nhận tự động.',
    'Đã kết thúc tạm nghỉ • Tiếp tục canh cuốc tự động.',
  ]);
});

test('a pause that ended while the app was closed is over at once', () => {
  const first = startTestApp();
  first.app.clock.handleSetPauseMinutes(5);
  first.stop();
  vi.setSystemTime(Date.now() + 3_600_000);

  const {app, phone} = startTestApp({memory: first.memory});
  expect(phone.toasts).toHaveLength(1);
  expect(app.saved.getState().uiSettings.pauseUntilMs).toBeNull();
});

test('quiet hours begin with the next minute of the clock', async () => {
  const {app, phone} = startTestApp();
  // The end lies before the start, so these hours run over midnight.
  app.clock.handleChangeQuietHours({enabled: true, startMinute: 8 * 60 + 5, endMinute: 300});
  expect(phone.toasts).toMatchObject([{text: '🌙 Đã bật giờ yên tĩnh 08:05 – 05:00.'}]);
  await vi.advanceTimersByTimeAsync(4 * 60_000);
  expect(app.clock.mustKeepQuiet()).toBe(false);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(app.clock.mustKeepQuiet()).toBe(true);

  app.clock.handleDisableQuietHours();
  expect(app.clock.mustKeepQuiet()).toBe(false);
  // Switching off keeps the times: 8 * 60 + 5 is 485.
  expect(app.saved.getState().uiSettings.quietHours.startMinute).toBe(485);
});

test('a phone that wakes up for moments only keeps quiet at night, and shows the time when it is taken up', async () => {
  const {app, phone} = startTestApp();
  app.clock.handleChangeQuietHours({enabled: true, startMinute: 22 * 60, endMinute: 6 * 60});
  const sleepUntil = async (hour: number) => {
    // The clock jumps by hours while the timers advance by 15 s in all, so no minute tick falls
    // due. The answer must come from the real time, as the last tick is too old.
    vi.setSystemTime(new Date(2026, 2, 3, hour));
    await vi.advanceTimersByTimeAsync(5000);
    return app.clock.mustKeepQuiet();
  };
  expect([await sleepUntil(1), await sleepUntil(5), await sleepUntil(7)]).toEqual([true, true, false]);
  phone.runState('active');
  expect(app.clock.state.getState().nowTickMs).toBe(Date.now());
});
