import {expect, test, vi} from 'vitest';
import {createClock} from '../../../peers/clock';
import {createServer} from '../../../peers/server/server';
import type {AppState} from '../../store/app-state';
import {sanitizePersistedRideHistory} from '../../store/ride-history';
import {noiBaiToCauGiay, startTestApp} from '../testing/start-test-app';
import type {TestMemory} from '../testing/test-phone';

const PHONE = '0912345678';
const PASSWORD = 'mật khẩu';
const anhBa = {blockedZaloId: '5530', displayName: 'Anh Ba', createdAtMs: 5};
/** An hour before the phones are opened. */
const receivedAtMs = new Date(2026, 2, 2, 7).getTime();
const ride = (id: string, fields = {}) =>
  sanitizePersistedRideHistory([{id, receivedAtMs, status: 'ACCEPTED', sentAcceptAtMs: receivedAtMs, ...fields}]);

/** One server, and as many phones as the test opens. */
function openServer() {
  const server = createServer(createClock());
  const openPhone = (saved: Partial<AppState> = {}, memory?: TestMemory) => {
    const prepare = () => void vi.stubGlobal('fetch', server.fetch);
    const {app, phone, ...rest} = startTestApp({saved: {selectedZaloGroupIds: [], ...saved}, memory, prepare});
    return {...app, phone, ...rest, ids: () => idsOf(app.saved.getState())};
  };
  const backups = () => server.accounts.get(PHONE)?.backups.map(({settings}) => settings as unknown as AppState) ?? [];
  return {server, openPhone, backups};
}

const idsOf = ({filters, blockedSenders, rideHistory}: AppState) => ({
  filters: filters.map(({id}) => id),
  blocked: blockedSenders.map(({blockedZaloId}) => blockedZaloId),
  rides: rideHistory.map(({id, status, priceVnd}) => [id, status, priceVnd]),
});
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

/** The driver's first phone has been used, and its backup is on the account. */
async function register() {
  const peers = openServer();
  const first = peers.openPhone({filters: [noiBaiToCauGiay], blockedSenders: [anhBa], rideHistory: ride('taken')});
  await first.account.onRegister(PHONE, PASSWORD, 'Nguyễn Văn An');
  await pass(1);
  expect(peers.backups()).toHaveLength(1);
  return {...peers, first};
}

test('a new phone gets everything, the old one learns that its login has ended, and a ride comes back finished', async () => {
  const {openPhone, backups, first} = await register();
  const second = openPhone();
  await second.account.onLogin(`+84${PHONE.slice(1)}`, PASSWORD);
  await pass(1);
  expect(second.ids()).toEqual(first.ids());
  expect(second.phone.toastTexts()).toEqual([
    '✓ Đã đăng nhập tài khoản — đang kiểm tra bản sao lưu...',
    '✓ Đã khôi phục bản sao lưu từ tài khoản về máy.',
  ]);
  expect(second.rides.activeAcceptedRides()).toMatchObject([{id: 'taken'}]);
  await pass(60);
  await expect(first.account.handleUploadCloudSettings()).rejects.toThrow('hết hạn');
  expect(backups()).toHaveLength(1);

  first.saved.change(state => ({...state, rideHistory: [...ride('only here'), ...state.rideHistory]}));
  await pass(16);
  expect(first.phone.toastTexts().at(-1)).toMatch('đăng nhập trên thiết bị khác');
  second.rides.updateHistoryItem('taken', {status: 'COMPLETED', priceVnd: 300_000});
  await pass(16);
  await first.account.onLogin(PHONE, PASSWORD);
  await pass(16);
  const rides = [
    ['only here', 'ACCEPTED', null],
    ['taken', 'COMPLETED', 300_000],
  ];
  expect(first.ids().rides.sort()).toEqual(rides);
  expect(backups().map(backup => idsOf(backup).rides.length)).toEqual([1, 1, 2]);
});

test.each(['/api/auth/me', '/api/groups/settings', '/api/blocks', '/api/sync/settings'] as const)(
  'a login whose request to %s is lost takes nothing from the account, and is made good later',
  async path => {
    const {server, openPhone, backups, first} = await register();
    const second = openPhone({rideHistory: ride('second')});
    server.fail(path, {isLost: true}, 2);
    await second.account.onLogin(PHONE, PASSWORD);
    await pass(1);
    const {text, tone} = second.phone.toasts.at(-1) ?? {};
    expect(tone).toBe('error');
    await expect(second.account.handleUploadCloudSettings()).rejects.toThrow(text);
    second.stop();

    const restarted = openPhone({}, second.memory);
    await pass(20);
    expect(restarted.ids()).toMatchObject({filters: first.ids().filters, blocked: first.ids().blocked});
    expect(restarted.ids().rides).toHaveLength(2);
    expect(backups().map(idsOf)).toEqual([first.ids(), restarted.ids()]);
  },
);

test('when the network returns, the phone asks the account again by itself', async () => {
  const {server, openPhone, first} = await register();
  const second = openPhone();
  server.fail('/api/sync/settings', {isLost: true});
  await second.account.onLogin(PHONE, PASSWORD);
  await pass(1);
  second.phone.network(false);
  second.phone.network(true);
  await pass(1);
  expect(second.ids()).toEqual(first.ids());
});

test('a sender who was given another chance stays free, though the server did not hear of it', async () => {
  const {server, openPhone, first} = await register();
  const {account} = first;
  first.groups.handleAddBlockedZaloSender('777', 'Anh Tư');
  await pass(16);
  server.fail('/api/blocks/', {isLost: true});
  first.groups.handleRemoveBlockedZaloSender('777');
  await account.handleUploadCloudSettings();
  first.stop();
  openPhone({}, first.memory);
  await pass(1);
  const second = openPhone();
  await second.account.onLogin(PHONE, PASSWORD);
  await pass(1);
  expect(second.ids().blocked).toEqual(['5530']);
});

test('a backup is restored by hand: the filter is back, the rides taken since are still taken', async () => {
  const {first, backups} = await register();
  first.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  first.saved.change(state => ({...state, rideHistory: [...ride('since'), ...state.rideHistory]}));
  expect(await first.account.handleDownloadCloudSettings()).toBe('✓ Đã khôi phục 1 tuyến và cài đặt thành công!');
  expect(first.ids().filters).toEqual([noiBaiToCauGiay.id]);
  expect(first.ids().rides.map(([id]) => id)).toEqual(['taken', 'since']);
  await pass(16);
  expect(backups().map(backup => idsOf(backup).rides.length)).toEqual([1, 2]);
});

test('whom the driver has blocked since his last backup stays blocked when he restores it, on the account too', async () => {
  const {server, openPhone, first} = await register();
  first.groups.handleAddBlockedZaloSender('777', 'Anh Tư');
  await first.account.handleDownloadCloudSettings();
  expect(first.ids().blocked.sort()).toEqual(['5530', '777']);
  first.stop();
  openPhone({}, first.memory);
  await pass(16);
  expect(server.accounts.get(PHONE)?.blocks).toMatchObject([{blockedZaloId: '777'}]);
});

test('what the driver has fetched himself after a failed login is not laid over his next changes', async () => {
  const {server, openPhone, backups} = await register();
  const second = openPhone();
  server.fail('/api/sync/settings', {isLost: true});
  await second.account.onLogin(PHONE, PASSWORD);
  await pass(1);
  expect(await second.account.handleDownloadCloudSettings()).toMatch('✓');
  second.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  await pass(16);
  expect([second.ids().filters, backups().at(-1)?.filters]).toEqual([[], []]);
});

test('a backup that was read once is not laid over what the driver changes before the account is read whole', async () => {
  const {server, openPhone, backups} = await register();
  const second = openPhone();
  server.fail('/api/groups/settings', {isLost: true}, 2);
  await second.account.onLogin(PHONE, PASSWORD);
  await pass(1);
  second.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  await pass(16);
  second.stop();

  const restarted = openPhone({}, second.memory);
  await pass(16);
  expect([restarted.ids().filters, backups().at(-1)?.filters]).toEqual([[], []]);
  expect(restarted.ids().blocked).toEqual(['5530']);
});

test('the first backup of a new account is not laid over later changes when nobody heard that it arrived', async () => {
  const {server, openPhone, backups} = openServer();
  const phone = openPhone({filters: [noiBaiToCauGiay]});
  await phone.account.onRegister(PHONE, PASSWORD, 'Nguyễn Văn An');
  await pass(1);
  server.fail('/api/sync/settings', {isCut: true});
  await pass(16);
  phone.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  phone.stop();

  const restarted = openPhone({}, phone.memory);
  await pass(16);
  expect(restarted.ids().filters).toEqual([]);
  expect(backups().map(({filters}) => filters.length)).toEqual([1, 0]);
});

test('a change that the app had no time to back up is on the account soon after the next start, once', async () => {
  const {openPhone, first, backups} = await register();
  first.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  first.stop();
  for (let start = 0; start < 2; start++) {
    const restarted = openPhone({}, first.memory);
    await pass(20);
    restarted.stop();
  }
  expect(backups().map(({filters}) => filters.length)).toEqual([1, 0]);
});

test('who wants his backup back on a phone whose login has ended is led to the next login', async () => {
  const {openPhone, first} = await register();
  await openPhone().account.onLogin(PHONE, PASSWORD);
  await expect(first.account.handleDownloadCloudSettings()).rejects.toThrow('hết hạn');
  await pass(1);
  expect(first.saved.getState().cloudSession).toBeNull();
});

test('an old phone hears with its next change that its login has ended', async () => {
  const {openPhone, first} = await register();
  await openPhone().account.onLogin(PHONE, PASSWORD);
  first.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  await pass(16);
  expect(first.saved.getState().cloudSession).toBeNull();
  expect(first.phone.toastTexts().at(-1)).toMatch('đăng nhập trên thiết bị khác');
});

test('a change whose upload failed is backed up when the network returns', async () => {
  const {server, first, backups} = await register();
  server.fail('/api/sync/settings', {isLost: true});
  first.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  await pass(60);
  expect(backups()).toHaveLength(1);
  first.phone.network(false);
  first.phone.network(true);
  await pass(16);
  expect(backups().map(({filters}) => filters.length)).toEqual([1, 0]);
});

test('a backup that the driver could not restore outlives the next start', async () => {
  const {server, openPhone, first, backups} = await register();
  server.fail('/api/sync/settings', {body: {ok: true, settings: {schemaVersion: 2}}});
  await expect(first.account.handleDownloadCloudSettings()).rejects.toThrow('Mã sao lưu');
  first.stop();

  const restarted = openPhone({}, first.memory);
  restarted.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  await pass(400);
  expect(backups()).toHaveLength(1);
  expect(await restarted.account.handleDownloadCloudSettings()).toMatch('✓');
  restarted.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  await pass(16);
  expect(backups().map(({filters}) => filters.length)).toEqual([1, 0]);
});

test('an account whose unreadable backup is gone gets a new one', async () => {
  const {server, first, backups} = await register();
  server.fail('/api/sync/settings', {body: {ok: true, settings: {schemaVersion: 2}}});
  await expect(first.account.handleDownloadCloudSettings()).rejects.toThrow('Mã sao lưu');
  server.fail('/api/sync/settings', {body: {ok: true, settings: null}});
  expect(await first.account.handleDownloadCloudSettings()).toMatch('Chưa có bản sao lưu');
  await pass(16);
  expect(backups()).toHaveLength(2);
});

test('an upload that overtakes a restored backup does not keep its place', async () => {
  const {server, first, backups} = await register();
  first.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  server.fail('/api/sync/settings', {delayMs: 3000});
  const told = first.account.handleDownloadCloudSettings();
  await first.account.handleUploadCloudSettings();
  await pass(20);
  expect(await told).toMatch('✓');
  expect(backups().map(({filters}) => filters.length)).toEqual([1, 0, 1]);
});

test('a backup of another version changes nothing, and only the driver may replace it', async () => {
  const {server, openPhone, backups} = await register();
  const stored = server.accounts.get(PHONE)?.backups[0];
  if (stored) stored.settings = {...stored.settings, schemaVersion: 2};
  const second = openPhone({filters: [noiBaiToCauGiay]});
  const before = second.ids();
  await second.account.onLogin(PHONE, PASSWORD);
  await pass(1);
  expect(second.phone.toasts.at(-1)).toMatchObject({tone: 'error', text: expect.stringContaining('Mã sao lưu')});
  await expect(second.account.handleDownloadCloudSettings()).rejects.toThrow('Mã sao lưu');
  second.filters.handleToggleFilterEnabled(noiBaiToCauGiay.id);
  await pass(400);
  expect(second.ids()).toEqual({...before, blocked: []});
  expect(backups()).toHaveLength(1);

  second.phone.answerQuestion = () => 0;
  await expect(second.account.handleUploadCloudSettings()).rejects.toThrow('không đọc được');
  second.phone.answerQuestion = () => 1;
  expect(await second.account.handleUploadCloudSettings()).toMatch('✓');
  expect(backups().at(-1)).toMatchObject({schemaVersion: 1, filters: [{id: noiBaiToCauGiay.id}]});
});

test('an upload for one account says nothing of the next one, whose backup was not read yet', async () => {
  const {server, openPhone, backups} = await register();
  const second = openPhone();
  await second.account.onRegister('0987654321', PASSWORD, 'Trần Văn Ba');
  await pass(16);
  server.fail('/api/sync/settings', {body: {ok: true, settings: {schemaVersion: 2}}});
  await expect(second.account.handleDownloadCloudSettings()).rejects.toThrow('Mã sao lưu');
  server.fail('/api/sync/settings', {delayMs: 5000});
  const told = second.account.handleUploadCloudSettings();
  await pass(1);
  second.account.onLogout();
  server.fail('/api/sync/settings', {isLost: true});
  await second.account.onLogin(PHONE, PASSWORD);
  await pass(5);
  expect(await told).toMatch('✓');
  second.groups.handleAddBlockedGroup('Ồn ào');
  await pass(16);
  expect(backups().map(({filters}) => filters.length)).toEqual([1, 1]);
});

test('a login that ends while a backup is on its way drops the backup', async () => {
  const {server, first} = await register();
  first.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  server.fail('/api/sync/settings', {delayMs: 5000});
  const told = first.account.handleDownloadCloudSettings();
  await pass(1);
  first.account.onLogout();
  await pass(5);
  expect(await told).toBe('Đã huỷ khôi phục vì phiên đăng nhập vừa thay đổi.');
  expect(first.ids().filters).toEqual([]);
});

test('who signs out takes his last changes along, or hears that he does not', async () => {
  const {server, openPhone, first, backups} = await register();
  first.filters.handleDeleteFilter(noiBaiToCauGiay.id);
  first.account.onLogout();
  await pass(1);
  expect(backups().at(-1)?.filters).toEqual([]);
  await first.account.onLogin(PHONE, PASSWORD);
  await pass(16);
  first.account.onLogout();
  await pass(1);
  expect(backups()).toHaveLength(2);

  for (const isRead of [true, false]) {
    const second = openPhone();
    if (!isRead) server.fail('/api/sync/settings', {isLost: true});
    await second.account.onLogin(PHONE, PASSWORD);
    await pass(1);
    second.groups.handleAddBlockedGroup('Ồn ào');
    if (isRead) server.fail('/api/sync/settings', {isLost: true});
    second.account.onLogout();
    await pass(1);
    expect(second.phone.toasts.at(-1)).toMatchObject({
      tone: 'warning',
      text: expect.stringContaining('chưa được sao lưu'),
    });
  }
  expect(backups()).toHaveLength(2);
});

const dearer = {...noiBaiToCauGiay, minPriceVnd: 300_000};

test.each<[string, between: (t: Awaited<ReturnType<typeof register>>) => unknown, fareVnd: number | undefined]>([
  ['his own phone', () => {}, 300_000],
  [
    'his own phone, where another one has only read his backup',
    ({openPhone}) => openPhone().account.onLogin(PHONE, PASSWORD),
    300_000,
  ],
  [
    'a phone that is older than what his other one has sent',
    async ({openPhone}) => {
      const second = openPhone();
      await second.account.onLogin(PHONE, PASSWORD);
      await pass(1);
      second.groups.handleAddBlockedGroup('Ồn ào');
      await pass(16);
    },
    undefined,
  ],
  [
    'a phone on which a colleague has linked his messenger meanwhile',
    async ({first}) => {
      for (const uid of ['colleague', 'driver']) {
        first.phone.pageTells('onZaloSessionReady', {cookies: `session of ${uid}`, imei: 'phone-1', uid});
        await pass(1);
      }
    },
    undefined,
  ],
])('who signs in again on %s finds the fare that counts', async (_, between, fareVnd) => {
  const t = await register();
  const {first, backups, openPhone, server} = t;
  first.groups.handleAddBlockedZaloSender('777', 'Anh Tư');
  await pass(20);
  first.account.onLogout();
  await pass(1);
  first.saved.change(state => ({...state, filters: [dearer]}));
  first.groups.handleRemoveBlockedZaloSender('777');
  await between(t);
  first.stop();

  const restarted = openPhone({}, first.memory);
  await restarted.account.onLogin(PHONE, PASSWORD);
  await pass(20);
  const isKept = fareVnd !== undefined;
  const faresOf = ({filters}: AppState) => filters.map(({minPriceVnd}) => minPriceVnd);
  expect([restarted.saved.getState(), backups().at(-1) as AppState].map(faresOf)).toEqual([[fareVnd], [fareVnd]]);
  expect(restarted.ids().blocked.includes('777')).toBe(!isKept);
  expect(server.accounts.get(PHONE)?.blocks).toHaveLength(isKept ? 0 : 1);
  expect(restarted.phone.toastTexts().some(text => text.includes('Đã khôi phục'))).toBe(!isKept);
});

/** The first driver has signed out of the shared phone. The second has an account, and a backup if he had anything. */
async function changeShifts(state: Partial<AppState> = {}) {
  const peers = await register();
  const {phone, account} = peers.first;
  const home = peers.openPhone({blockedSenders: [{...anhBa, blockedZaloId: '777'}], ...state});
  await home.account.onRegister('0987654321', PASSWORD, 'Trần Văn Ba');
  await pass(20);
  const signInNext = async () => {
    account.onLogout();
    await pass(1);
    await account.onLogin('0987654321', PASSWORD);
    await pass(20);
  };
  const backupOf = (number: string) =>
    idsOf(peers.server.accounts.get(number)?.backups.at(-1)?.settings as unknown as AppState);
  return {...peers, phone, account, home, signInNext, backupOf};
}

test('drivers who share a phone each find their own rides, filters and blocked people, and leave the other none', async () => {
  const {first, phone, home, account, signInNext, backupOf} = await changeShifts({rideHistory: ride('second')});
  const own = first.ids();
  await signInNext();
  expect(first.ids()).toEqual(home.ids());
  expect(first.rides.activeAcceptedRides()).toMatchObject([{id: 'second'}]);
  first.saved.change(state => ({...state, rideHistory: [...ride('his next'), ...state.rideHistory]}));

  account.onLogout();
  await pass(1);
  await account.onLogin(PHONE, PASSWORD);
  await pass(20);
  expect(first.ids()).toEqual(own);
  expect(phone.questions).toEqual([]);
  expect(backupOf(PHONE)).toEqual(own);
  expect(backupOf('0987654321').rides.map(([id]) => id)).toEqual(['his next', 'second']);
});

/** Taken at this moment on a phone that runs. */
const take = ({saved}: {saved: {change(of: (state: AppState) => AppState): void}}, id: string) =>
  saved.change(state => ({
    ...state,
    rideHistory: [...ride(id, {receivedAtMs: Date.now(), sentAcceptAtMs: Date.now()}), ...state.rideHistory],
  }));

test('a backup that the next driver has to fetch himself also takes the place of all that the last one left', async () => {
  const {server, first, phone, home, account, signInNext} = await changeShifts({rideHistory: ride('second')});
  account.onLogout();
  await pass(60);
  take(first, 'unsaved');
  await pass(1);
  server.fail('/api/sync/settings', {isLost: true});
  await signInNext();
  expect(first.ids().rides.map(([id]) => id)).toEqual(['unsaved', 'taken']);
  phone.answerQuestion = () => 1;
  expect(await account.handleDownloadCloudSettings()).toMatch('✓');
  expect(phone.questions).toHaveLength(1);
  expect(first.ids()).toEqual(home.ids());
});

test('a newer backup on the account says nothing of rides that only this phone has: the next driver is asked', async () => {
  const {server, openPhone} = await changeShifts({rideHistory: ride('second')});
  const shared = openPhone({rideHistory: ride('only here')});
  server.fail('/api/groups/settings', {isLost: true});
  await shared.account.onLogin(PHONE, PASSWORD);
  await pass(1);
  shared.account.onLogout();
  await shared.account.onLogin('0987654321', PASSWORD);
  await pass(20);
  expect(shared.phone.questions).toHaveLength(1);
});

test('the next driver keeps what he takes before his backup has come, also through a restart', async () => {
  const {server, openPhone, first, signInNext, backupOf} = await changeShifts({rideHistory: ride('second')});
  server.fail('/api/sync/settings', {isLost: true}, 2);
  await signInNext();
  take(first, 'his next');
  await pass(20);
  first.stop();
  const restarted = openPhone({}, first.memory);
  await pass(20);
  expect(restarted.phone.questions).toEqual([]);
  expect(restarted.ids().rides.map(([id]) => id)).toEqual(['his next', 'second']);
  expect(backupOf('0987654321')).toEqual(restarted.ids());
});

test('who signs in without getting his backup, and out again, leaves nobody blocked for the driver before him', async () => {
  const {server, first, home, account, signInNext, backupOf} = await changeShifts();
  const own = first.ids();
  home.groups.handleAddBlockedZaloSender('888', 'Anh Tư');
  await pass(20);
  server.fail('/api/sync/settings', {isLost: true});
  await signInNext();
  account.onLogout();
  await pass(1);
  await account.onLogin(PHONE, PASSWORD);
  await pass(20);
  expect([first.ids(), backupOf(PHONE)]).toEqual([own, own]);
});

test('a driver’s drafts wait for him on a shared phone, not the ride in his composer, and the next one hears that the messenger is the same', async () => {
  const {first, phone, account, signInNext} = await changeShifts();
  const {broadcast, saved} = first;
  const draft = {id: 'bd_1', title: 'Về', text: 'Về HN, chị Hoa 0912345678', maskPhone: true, createdAtMs: Date.now()};
  broadcast.saveBroadcastDrafts([draft]);
  broadcast.changeDraftText('Times City đi Phủ Lý 550k');
  broadcast.changeHandoffContent('Chị Hoa 0912345678');
  const written = () => {
    const {draftText, handoffContent} = broadcast.state.getState();
    return [draftText, handoffContent, ...saved.getState().broadcastDrafts.map(({id}) => id)];
  };
  await signInNext();
  expect(written()).toEqual(['', '']);
  expect(phone.toastTexts().at(-1)).toMatch('Zalo vẫn là của người trước?');
  broadcast.changeDraftText('Hà Đông đi NB 250k');

  account.onLogout();
  await pass(1);
  await account.onLogin(PHONE, PASSWORD);
  await pass(20);
  expect(written()).toEqual(['', '', 'bd_1']);
});

test('the next driver replaces a backup that cannot be read by his own things only', async () => {
  const {server, signInNext, account, backupOf} = await changeShifts({rideHistory: ride('second')});
  const stored = server.accounts.get('0987654321')?.backups[0];
  if (stored) stored.settings = {...stored.settings, schemaVersion: 2};
  await signInNext();
  expect(await account.handleUploadCloudSettings()).toMatch('✓');
  expect(backupOf('0987654321')).toEqual({filters: [], blocked: [], rides: []});
});

test('the next driver is not told that rides would be lost which are still on their way to the account', async () => {
  const {server, first, phone, home, account, backupOf} = await changeShifts({rideHistory: ride('second')});
  take(first, 'last');
  server.fail('/api/sync/settings', {delayMs: 5000});
  account.onLogout();
  const signedIn = account.onLogin('0987654321', PASSWORD);
  await pass(5);
  await signedIn;
  await pass(20);
  expect(phone.questions).toEqual([]);
  expect(first.ids()).toEqual(home.ids());
  expect(backupOf(PHONE).rides.map(([id]) => id)).toEqual(['last', 'taken']);
});

test('nor is he told so for anything but rides that the last one, who has gone on elsewhere, could not save', async () => {
  const {openPhone, first, phone, home, account} = await changeShifts({rideHistory: ride('second')});
  await openPhone().account.onLogin(PHONE, PASSWORD);
  first.groups.handleAddBlockedGroup('Ồn ào');
  await pass(20);
  await account.onLogin('0987654321', PASSWORD);
  await pass(20);
  expect(phone.questions).toEqual([]);
  expect(first.ids()).toEqual(home.ids());
});

test.each([
  ['signs out again', 0, ['since', 'taken']],
  ['goes on', 1, ['second']],
])('rides that no backup has go only when the next driver says so: he %s', async (_, button, rides) => {
  const {first, phone, account, signInNext, backupOf} = await changeShifts({rideHistory: ride('second')});
  account.onLogout();
  await pass(60);
  take(first, 'since');
  await pass(1);
  phone.answerQuestion = () => button;
  await signInNext();
  expect(phone.questions).toMatchObject([{title: 'Máy còn dữ liệu của Nguyễn Văn An'}]);
  expect(first.ids().rides.map(([id]) => id)).toEqual(rides);
  expect(first.saved.getState().cloudSession === null).toBe(button === 0);
  expect(backupOf('0987654321').rides.map(([id]) => id)).toEqual(['second']);

  phone.questions.length = 0;
  if (button === 1) return;
  await account.onLogin(PHONE, PASSWORD);
  await pass(20);
  expect(backupOf(PHONE).rides.map(([id]) => id)).toEqual(rides);
  expect(phone.questions).toEqual([]);
});

test.each([
  ['signs out again', 0, ['taken'], undefined],
  ['is the same driver with a new number', 1, ['taken'], ['taken']],
  ['starts anew', 2, [], []],
])(
  'who makes an account on a phone with the things of another one is asked: he %s',
  async (_, button, rides, saved) => {
    const {first, phone, account, server} = await changeShifts();
    account.onLogout();
    await pass(1);
    phone.answerQuestion = () => button;
    await account.onRegister('0977777777', PASSWORD, 'Lê Văn Tư');
    await pass(20);
    expect(phone.questions).toHaveLength(1);
    expect(first.ids().rides.map(([id]) => id)).toEqual(rides);
    expect(first.nav.state.getState().onboardingVisible).toBe(button === 2); // The next driver has another car.
    const backup = server.accounts.get('0977777777')?.backups.at(-1)?.settings as AppState | undefined;
    expect(backup && idsOf(backup).rides.map(([id]) => id)).toEqual(saved);

    first.groups.handleAddBlockedGroup('Ồn ào');
    await pass(400);
    expect(phone.questions).toHaveLength(1);
  },
);

const accepting = {...noiBaiToCauGiay, autoAccept: true};

test.each([
  ['its messenger is signed out', 1, 0],
  ['it has only notifications, within five minutes', 0, 300],
])('a phone whose driver goes on with another one takes no rides until he is back: %s', async (_, linked, seconds) => {
  const {openPhone, first} = await register();
  first.saved.change(state => ({...state, filters: [accepting]}));
  if (!linked) first.zalo.connection().markQrExpired('over');
  await pass(20);
  const second = openPhone();
  await second.account.onLogin(PHONE, PASSWORD);
  await pass(1);
  if (linked) first.zalo.connection().markDuplicateConnection('elsewhere');
  await pass(seconds + 1);
  const counts = () => [first, second].map(({filters}) => filters.activeAutoAcceptCount());
  expect(counts()).toEqual([0, 1]);
  await first.account.onLogin(PHONE, PASSWORD);
  await pass(1);
  expect(counts()).toEqual([1, 1]);
});

test('who keeps his things with a new account, and has only notifications, has his rides taken again', async () => {
  const {first} = await register();
  first.saved.change(state => ({...state, filters: [accepting]}));
  first.zalo.connection().markQrExpired('over');
  await pass(20);
  first.account.onLogout();
  expect(first.filters.activeAutoAcceptCount()).toBe(0);
  first.phone.answerQuestion = () => 1;
  await first.account.onRegister('0977777777', PASSWORD, 'Nguyễn Văn An');
  await pass(1);
  expect(first.filters.activeAutoAcceptCount()).toBe(1);
});

test('who links his own messenger on a phone that was handed on puts nothing into its last driver’s account', async () => {
  const {openPhone, first} = await register();
  first.saved.change(state => ({...state, filters: [accepting]}));
  await pass(20);
  first.phone.pageTells('onZaloSessionReady', {cookies: 'session=2', imei: 'phone-1', uid: 'colleague'});
  await pass(1);
  expect(first.phone.questions).toMatchObject([{title: 'Bạn có phải là Nguyễn Văn An?'}]);
  first.filters.handleDeleteFilter(accepting.id);
  take(first, 'of his colleague');
  await pass(20);

  const second = openPhone();
  await second.account.onLogin(PHONE, PASSWORD);
  await pass(1);
  expect(second.ids()).toMatchObject({filters: [accepting.id], rides: [['taken', 'ACCEPTED', null]]});
  expect(second.filters.activeAutoAcceptCount()).toBe(1);
  await first.account.onLogin(PHONE, PASSWORD);
  await pass(1);
  expect(first.ids().filters).toEqual([accepting.id]);
});

test('the next driver’s filters take no rides in the name of the last one, whose messenger is still there', async () => {
  const {first, phone, signInNext} = await changeShifts({filters: [accepting]});
  await signInNext();
  expect([first.ids().filters, first.filters.activeAutoAcceptCount()]).toEqual([[accepting.id], 0]);
  expect(phone.toastTexts().at(-1)).toMatch('Đã tắt tự nhận');
});

test('on an evening in which a ride comes every ten seconds, the backup is never older than five minutes', async () => {
  const {first, backups} = await register();
  for (let n = 0; n < 61; n++) {
    first.saved.change(state => ({...state, rideHistory: [...ride(`r${n}`), ...state.rideHistory]}));
    await pass(10);
  }
  expect(backups().map(backup => backup.rideHistory.length)).toEqual([1, 31, 61]);
});

test('the backup holds neither the login nor what the phone keeps for itself', async () => {
  const {first} = await register();
  const document = first.account.buildBackupJsonString();
  expect(document).not.toContain(first.saved.getState().cloudSession?.token);
  expect(
    Object.keys(JSON.parse(document)).filter(name => /session|device|custom|chat|pinned|remote|draft/i.test(name)),
  ).toEqual([]);
});
