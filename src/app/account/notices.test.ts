/*
 * Checks which announcement and maintenance notice a driver sees, by starting the whole app
 * against a stubbed fetch and reading the account state. Each test passes a server answer and
 * saved state to openApp, which hands back a server object whose config can be swapped and whose
 * requests are counted.
 */
import {expect, test, vi} from 'vitest';
import {startTestApp} from '../testing/start-test-app';

/** The server answers with the newest configuration; null: not at all. */
async function openApp(config: object | null, saved = {}) {
  const server = {config, asked: 0};
  const prepare = () =>
    void vi.stubGlobal('fetch', async () => {
      // Config is read at each request, so a test can change the answer while the app runs.
      server.asked++;
      if (!server.config) throw new TypeError('Network request failed');
      return new Response(JSON.stringify({ok: true, ...server.config}));
    });
  const {app, phone} = startTestApp({saved, prepare});
  // Lets the answer to the first request arrive before a test reads the state.
  await vi.advanceTimersByTimeAsync(1);
  return {server, app, phone, shown: () => app.account.state.getState().announcement?.message};
}

const news = {enabled: true, title: 'Tin', message: ' Giá mới ', updatedAtMs: 5000};

// Closing at 5000 hides news stamped 5000, while a mark of 4999 is older and lets it show.
test.each<[string | undefined, object, object?]>([
  ['Giá mới', news],
  [undefined, {...news, enabled: false}],
  [undefined, {enabled: true, title: ' ', message: ''}],
  [undefined, news, {dismissedAnnouncementUpdatedAtMs: 5000}],
  ['Giá mới', news, {dismissedAnnouncementUpdatedAtMs: 4999}],
  ['Giá mới', {...news, dismissible: false}, {dismissedAnnouncementUpdatedAtMs: 5000}],
  [undefined, ['Giá mới']],
])('shows %s of the announcement %j to a driver with %j', async (message, announcement, saved) => {
  expect((await openApp({announcement}, saved)).shown()).toBe(message);
});

test('what the driver has closed stays closed until there is something newer', async () => {
  const {server, app, phone, shown} = await openApp({announcement: {...news, updatedAtMs: 0}});
  const comeBack = async (minutes: number) => {
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
    phone.runState('active');
    await vi.advanceTimersByTimeAsync(1);
  };
  app.account.closeAnnouncement();
  await comeBack(61);
  expect(shown()).toBeUndefined();
  server.config = {announcement: news, maintenanceMode: true};
  await comeBack(59);
  // Two requests: at the start and after 61 minutes; coming back 59 minutes later asks nothing.
  expect([shown(), server.asked]).toEqual([undefined, 2]);
  // Now 61 minutes have passed since the last request.
  await comeBack(2);
  expect(shown()).toBe('Giá mới');
  expect(app.account.state.getState().maintenanceNotice).toMatch('bảo trì');
  app.account.closeAnnouncement();
  expect(shown()).toBeUndefined();
});

test('without an answer, what the server said at an earlier start still stands', async () => {
  expect((await openApp(null, {remoteAppConfig: {announcement: news}})).shown()).toBe('Giá mới');
});
