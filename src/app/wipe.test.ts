/*
 * Empties a simulated phone that talks to a simulated server, then checks what is left in storage,
 * in the session and on the server, and what the driver is told. Several tests begin something
 * slow first, such as a login, a registration or the search for a road, and let it end after the
 * wipe: a late answer must not bring anything back. Time is moved by hand, so delays of seconds
 * cost nothing.
 */
import {expect, test, vi} from 'vitest';
import {createClock} from '../../peers/clock';
import {createServer} from '../../peers/server/server';
import {storageKeys} from '../store/key-value';
import {noiBaiToCauGiay, startTestApp} from './testing/start-test-app';
import {createTestMemory} from './testing/test-phone';
import {wipe} from './wipe';

/**
 * A phone in use: a filter is set, an account registered, and a second has passed. The stubbed
 * fetch leads the app's requests to this server, and stored lists the keys that hold something at
 * the moment it is called.
 */
async function openSoldPhone() {
  const server = createServer(createClock());
  const prepare = () => void vi.stubGlobal('fetch', server.fetch);
  const {app, phone, memory, stop} = startTestApp({filters: [noiBaiToCauGiay], prepare});
  await app.account.onRegister('0912345678', 'mật khẩu', 'Nguyễn Văn An');
  await vi.advanceTimersByTimeAsync(1000);
  const stored = () => Object.values(storageKeys).filter(key => memory.storage.get(key));
  return {server, app, phone, memory, stop, stored};
}

test('a phone that is given away keeps nothing, and the server forgets the driver', async () => {
  const {server, app, phone, memory, stop, stored} = await openSoldPhone();
  expect(phone.status.foregroundServiceRunning).toBe(true);
  // Leaves a write waiting at the moment of the wipe, which has to come before the storage is
  // cleared and not after it.
  app.filters.handleDeleteFilter(noiBaiToCauGiay.id); // Not written yet.
  await wipe(app);
  expect(phone.hasRestarted).toBe(true);
  stop();
  // A minute is left for any timer that still wants to write, so the checks below also cover what
  // comes late.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(stored()).toEqual([]);
  expect(memory.session).toBeNull();
  expect(phone.status.foregroundServiceRunning).toBe(false);
  expect(server.accounts.size).toBe(0);
  expect(phone.toastTexts().at(-1)).toBe('Đã xoá toàn bộ dữ liệu trên máy và đăng xuất sạch.');
});

test('what the phone refuses to write while it is emptied is not written afterwards', async () => {
  const memory = createTestMemory();
  const {set} = memory.storage;
  let isBusy = false;
  // While busy the storage answers false and keeps the old value; otherwise the entry goes to the
  // real set.
  memory.storage.set = (...entry) => !isBusy && set(...entry);
  const {app, stop} = startTestApp({memory});
  await app.filters.openNewFilterEditor({originId: 'noi_bai'});
  isBusy = true;
  await wipe(app);
  // From here on writes would succeed again, so one that was put off and tried once more would
  // show up in the storage.
  isBusy = false;
  stop();
  expect(Object.values(storageKeys).filter(key => memory.storage.get(key))).toEqual([]);
});

test('without a network the phone is emptied at once, and the driver hears that his account is still there', async () => {
  const {server, app, phone, stored} = await openSoldPhone();
  // The request to delete the account gets lost after 9 seconds, while the storage is checked
  // after 1 ms: the emptying does not wait for the server. Only the toast does, hence the 10
  // seconds further down.
  server.fail('/api/auth/account', {isLost: true, delayMs: 9000});
  const done = wipe(app);
  await vi.advanceTimersByTimeAsync(1);
  expect(stored()).toEqual([]);
  await vi.advanceTimersByTimeAsync(10_000);
  await done;
  expect(server.accounts.size).toBe(1);
  expect(phone.toasts.at(-1)).toMatchObject({
    tone: 'warning',
    text: expect.stringContaining('chưa xoá được tài khoản'),
  });
});

test('the old phone is emptied without a word of the account, which the new one goes on with', async () => {
  const {server, app, phone} = await openSoldPhone();
  const second = startTestApp();
  // The same account is now in use on a second phone, which is what ends the login on the first.
  await second.app.account.onLogin('0912345678', 'mật khẩu');
  await wipe(app);
  // The account is still there and the toast reports success all the same: giveUpAccount counts a
  // revoked session as nothing left to do.
  expect(server.accounts.size).toBe(1);
  expect(phone.toastTexts().at(-1)).toBe('Đã xoá toàn bộ dữ liệu trên máy và đăng xuất sạch.');
});

test('a login that is answered after the phone was emptied does not sign it in', async () => {
  const {app, phone} = await openSoldPhone();
  app.account.onLogout();
  // Not awaited, so the answer is still on its way when the wipe begins. It is awaited only
  // afterwards, and must then leave the session null.
  const login = app.account.onLogin('0912345678', 'mật khẩu');
  await wipe(app);
  await login;
  expect(app.saved.getState().cloudSession).toBeNull();
  expect(phone.toastTexts().at(-1)).not.toMatch('đăng nhập tài khoản');
});

test('an account that was being made while the phone was emptied is given up again', async () => {
  const {server, app} = await openSoldPhone();
  app.account.onLogout();
  // Two taps at once, so that neither of two overlapping registrations may leave an account
  // behind.
  const taps = [1, 2].map(() => app.account.onRegister('0987654321', 'mật khẩu', 'Nguyễn Văn An'));
  await wipe(app);
  await Promise.all(taps);
  // The first account stays, as the driver had logged out of it before the wipe; the one just
  // being made must be gone.
  expect([...server.accounts.keys()]).toEqual(['0912345678']);
});

test('a road that was being looked for while the phone was emptied is not remembered', async () => {
  const {server, app, phone, stored} = await openSoldPhone();
  phone.granted.add('android.permission.ACCESS_FINE_LOCATION');
  // The road takes 3 seconds and the wipe begins after 1, so the answer is still due at that
  // moment. The 10 seconds after the wipe are more than enough for it to arrive.
  server.fail('/api/routing/corridor', {delayMs: 3000});
  const [origin, dest] = [
    {lat: 21.029, lng: 105.854},
    {lat: 20.845, lng: 106.688},
  ];
  const isOn = app.corridor.handleActivateLiveCorridor({
    originName: 'Hà Nội',
    destName: 'Hải Phòng',
    origin,
    dest,
    maxCorridorWidthKm: 5,
    maxBacktrackKm: 0.5,
    skipPassedModes: [],
    maxDetourKm: 10,
    detourCheckMode: 'off',
    autoAccept: false,
  });
  await vi.advanceTimersByTimeAsync(1000);
  await wipe(app);
  await vi.advanceTimersByTimeAsync(10_000);
  // The activation itself reports false, and the late road has written nothing into the emptied
  // storage.
  expect([await isOn, stored()]).toEqual([false, []]);
});
