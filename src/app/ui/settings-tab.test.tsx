// @vitest-environment happy-dom
import {act, cleanup, fireEvent, screen} from '@testing-library/react';
import type {ReactElement} from 'react';
import {afterEach, expect, test, vi} from 'vitest';
import {draw, pass} from '../testing/draw';
import {startTestApp} from '../testing/start-test-app';
import {SettingsTab} from './settings-tab';
import {Setup} from './setup';

afterEach(cleanup);

/**
 * getByRole throws unless exactly one button has the name, so each press also checks that the
 * button is there.
 */
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', {name}));

/**
 * Starts an app that may use the location, draws the chosen part and lets a second pass for the
 * start to settle. Drawings up to then are cleared away, so a test counts only what it causes
 * itself.
 */
async function show(choose: (app: ReturnType<typeof startTestApp>['app']) => ReactElement) {
  const t = startTestApp({prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION')});
  const {drawn, unmount} = draw(choose(t.app));
  await pass(1000);
  drawn.mockClear();
  return {...t, drawn, unmount};
}

test('neither the clock nor the car on its way redraws the settings', async () => {
  const {app, phone, drawn} = await show(one => <SettingsTab app={one} />);
  act(() => app.traffic.startGps());
  // Starting the GPS may redraw the settings once; only the driving and the passing time are to be
  // counted.
  drawn.mockClear();
  phone.drives({lat: 21, lng: 105.8, speedKmh: 60});
  await pass(120_000);
  phone.drives({lat: 21.1, speedKmh: 70});
  await pass(5000);
  expect(drawn).not.toHaveBeenCalled();

  // The counterpart: a change that the settings do show is noticed, so the silence before was not
  // that of a spy that hears nothing.
  act(() => app.settings.handleChangeThemeMode('dark'));
  expect(drawn).toHaveBeenCalled();
});

test('the voice is tried until it has spoken, or for as long as the sample takes', async () => {
  const {app, phone, unmount} = await show(one => <SettingsTab app={one} />);
  // Holds the listeners that are registered at the moment, so its size tells whether the screen
  // has taken its own off again.
  const listeners = new Set<() => void>();
  vi.spyOn(app.outside.ttsAdapter, 'addTtsSpeakFinishedListener').mockImplementation(act => {
    listeners.add(act as () => void);
    return () => void listeners.delete(act as () => void);
  });
  press('Mở cài đặt thông báo và loa đọc');
  await pass();
  press('Nghe thử loa');
  // While the sample runs the button bears another label, and pressing it neither speaks again nor
  // adds a listener: both counts stay at 1.
  press('Đang nghe thử...');
  expect([phone.spoken.length, listeners.size]).toEqual([1, 1]);
  // Tells the screen that the voice has finished. The first label has to be back at once, or the
  // next press would find no button.
  act(() => {
    for (const tell of listeners) tell();
  });
  press('Nghe thử loa');
  // This time nobody reports the end. After 8.5 seconds the button must be ready again all the
  // same, which makes the third sample possible.
  await pass(8500);
  press('Nghe thử loa');
  expect(phone.spoken).toHaveLength(3);
  // The third sample is still running here, so it is the unmounting that has to remove its
  // listener.
  unmount();
  expect(listeners.size).toBe(0);
});

test('the first steps can be seen once more, after the sheet has gone', async () => {
  const {app} = await show(one => <SettingsTab app={one} />);
  press('Mở cài đặt nâng cao');
  await pass();
  press('Xem lại hướng dẫn ban đầu');
  // At 50 ms the sheet has gone and the first steps are still hidden; 100 ms later they are there.
  // The two are never seen together at these moments.
  await pass(50);
  expect([screen.queryByRole('dialog'), app.nav.state.getState().onboardingVisible]).toEqual([null, false]);
  await pass(100);
  expect(app.nav.state.getState().onboardingVisible).toBe(true);
});

test('back leads through the steps, and out of the app only when it is pressed twice', async () => {
  const {phone} = await show(one => <Setup app={one} />);
  // Escape plays the part of the phone's back button.
  const back = () => act(() => void fireEvent.keyDown(document, {key: 'Escape'}));
  press('Tiếp tục');
  screen.getByText('Bước 2 / 3');
  back();
  screen.getByText('Bước 1 / 3');
  // On the first step there is nothing to go back to, so this press only brings the hint, and the
  // next one leaves the app.
  back();
  expect([phone.toastTexts().at(-1), phone.hasExited]).toEqual(['Bấm quay lại lần nữa để thoát Pelmor', false]);
  back();
  expect(phone.hasExited).toBe(true);
});

test('of the first steps each asks for what is missing before it leads on', async () => {
  const {phone} = await show(one => <Setup app={one} />);
  const groundOf = (button: HTMLElement) => getComputedStyle(button).backgroundColor;
  // The background of a button known to be the main one serves as the measure, so the test needs
  // no colour value of its own.
  const solid = groundOf(screen.getByRole('button', {name: 'Tiếp tục'}));
  const listSolid = () =>
    screen.getAllByRole('button').flatMap(button => (groundOf(button) === solid ? [button.textContent] : []));
  // Gives or takes both permissions together, although each step asks for just one of them.
  const permit = async (isGiven: boolean) => {
    phone.status = {...phone.status, batteryOptimizationIgnored: isGiven};
    if (isGiven) phone.granted.add('android.permission.POST_NOTIFICATIONS');
    else phone.granted.delete('android.permission.POST_NOTIFICATIONS');
    phone.runState('active'); // He comes back from the phone's settings.
    await pass(100);
  };
  await permit(false);
  expect(listSolid()).toEqual(['Tiếp tục']);
  for (const [ask, next] of [
    ['Mở cài đặt pin (Không hạn chế)', 'Tiếp tục'],
    ['Cho phép bật thông báo', 'Hoàn tất'],
  ] as const) {
    // The first round goes from step 1 to the battery, the second from there to the notifications.
    // As permit(false) takes both away again, the second step starts with its permission missing
    // too.
    press('Tiếp tục');
    await permit(false);
    expect(listSolid()).toEqual([ask]);
    await permit(true);
    expect(listSolid()).toEqual([next]);
  }
});
