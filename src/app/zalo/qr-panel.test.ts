import {expect, test} from 'vitest';
import {pass, startTestApp} from '../testing/start-test-app';

const CODE = {dataUrl: 'data:image/png;base64,AA', expired: false, scanned: false, updatedAtMs: 1, fastHttp: true};
const SESSION = {cookies: 'session=2', imei: 'phone-1', uid: 'driver'};

/** Nobody is signed in, and the driver looks for a code. */
async function openPanel(prepare?: (t: ReturnType<typeof startTestApp>) => void) {
  const t = startTestApp({
    prepare: phone => phone.outside.zaloBridge.clearSavedSession(),
  });
  await pass();
  prepare?.(t);
  const {qrPanel} = t.app.zalo;
  const close = qrPanel.open();
  return {
    ...t,
    qrPanel,
    close,
    panel: qrPanel.state.getState,
    isLinked: () => t.app.zalo.status.getState().hasLinkedSession,
    /** Since it was asked last. */
    steps: () => t.phone.loginSteps.splice(0),
    showsCode: (change = {}) => t.phone.pageTells('onZaloQrState', {...CODE, ...change}),
    confirms() {
      t.phone.pageTells('onZaloQrState', {...CODE, scanned: true, confirmed: true});
      t.phone.pageTells('onZaloState', {stage: 'LOGGED_IN'});
      t.memory.session = SESSION;
      t.phone.pageTells('onZaloSessionReady', SESSION);
    },
  };
}

test('without a code the page is tried, then the driver is told; a retry begins anew', async () => {
  const {qrPanel, panel, steps, showsCode} = await openPanel();
  expect(steps()).toEqual(['start']);
  await pass(7999);
  expect(panel().source).toBe('fast');
  await pass(1);
  expect([panel().source, steps()]).toEqual(['page', ['cancel']]);
  await pass(6999);
  expect(panel().hasTimedOut).toBe(false);
  await pass(1);
  expect([panel().hasTimedOut, steps()]).toEqual([true, []]);
  await pass(3000);
  expect(steps()).toEqual(['refresh page']);
  await pass(60_000);
  expect(steps()).toEqual([]);

  qrPanel.retry();
  qrPanel.retry();
  expect(panel()).toEqual({source: 'fast', hasTimedOut: false, isRetrying: true, isSlow: false});
  expect(steps()).toEqual(['start']);
  showsCode();
  expect(panel().isRetrying).toBe(false);
  await pass(60_000);
  expect([panel().hasTimedOut, steps()]).toEqual([false, []]);
});

test('a fast login that is refused leaves it to the page at once', async () => {
  const {panel, steps} = await openPanel(({phone}) => Object.assign(phone, {canLogInFast: false}));
  expect([panel().source, steps()]).toEqual(['page', ['start']]);
  await pass(10_000);
  expect(steps()).toEqual(['refresh page']);
});

test('after a scan that nobody confirms the driver hears that he may have refused', async () => {
  const {panel, showsCode} = await openPanel();
  showsCode();
  await pass(60_000);
  showsCode({scanned: true});
  await pass(19_000);
  expect(panel().isSlow).toBe(false);
  await pass(1000);
  expect(panel().isSlow).toBe(true);
  showsCode();
  expect(panel().isSlow).toBe(false);
});

test('from the scan until the line is up nothing counts as a login', async () => {
  const {app, zalo, confirms, panel, isLinked} = await openPanel();
  let letIn = () => {};
  zalo.login = () => new Promise(resolve => (letIn = resolve));
  confirms();
  await pass(9999);
  expect([isLinked(), panel().isSlow]).toEqual([false, false]);
  await pass(1);
  expect([isLinked(), panel().isSlow]).toEqual([false, true]);
  letIn();
  await pass();
  expect(isLinked()).toBe(true);
  expect(app.zalo.state.getState()).toMatchObject({qrState: null, isSigningIn: false});
});

test('a new code gives up the login that hangs, and nothing takes it up again', async () => {
  const {app, zalo, phone, memory, qrPanel, confirms, isLinked} = await openPanel();
  const goesWell = zalo.login;
  zalo.login = () => new Promise(() => {});
  confirms();
  await pass(10_000);
  qrPanel.retry();
  expect(app.zalo.state.getState()).toMatchObject({qrState: null, telemetry: {connectionState: 'DISCONNECTED'}});
  phone.network(false);
  phone.network(true);
  await pass(10_000);
  expect([zalo.clients.length, memory.session]).toEqual([1, null]);

  zalo.login = goesWell;
  confirms();
  await pass();
  expect(isLinked()).toBe(true);
});

test('leaving the panel cancels a code, but no login that was confirmed', async () => {
  const {qrPanel, close, steps, zalo, showsCode, confirms} = await openPanel();
  showsCode();
  close();
  expect(steps()).toEqual(['start', 'cancel']);

  const closeAgain = qrPanel.open();
  zalo.login = () => new Promise(() => {});
  confirms();
  closeAgain();
  qrPanel.open();
  expect(steps()).toEqual(['start']);
});

test('whoever is signed out while he looks at the panel gets a code, and the reason stays', async () => {
  const {app, zalo, steps, confirms} = await openPanel();
  zalo.login = () => new Promise(() => {});
  confirms();
  await pass();
  steps();
  zalo.connection().markDuplicateConnection();
  expect(steps()).toEqual(['cancel', 'start']);
  expect(app.zalo.state.getState()).toMatchObject({
    isSigningIn: true,
    telemetry: {lastError: expect.stringMatching(/mở ở nơi khác/)},
  });
});

test('switched off and on again, nobody is asked to wait for an old confirmation', async () => {
  const {app, zalo, close, confirms, isLinked} = await openPanel();
  zalo.login = () => new Promise(() => {});
  confirms();
  app.zalo.onToggleEnabled();
  close();
  expect(app.zalo.state.getState()).toMatchObject({qrState: null, isSigningIn: false});
  app.zalo.onToggleEnabled();
  expect(isLinked()).toBe(true); // By the saved login.
});

test('a phone that cannot carry the messenger itself is linked by its page', async () => {
  const {phone, isLinked} = await openPanel(({phone}) =>
    Object.assign(phone.outside.zaloBridge, {supportsDirectTransport: false}),
  );
  phone.pageTells('onZaloState', {stage: 'LOGGED_IN'});
  expect(isLinked()).toBe(true);
});

test('a refresh does what the connection needs', async () => {
  const {app, phone, close, steps, confirms} = await openPanel();
  steps();
  app.zalo.onRefreshConnection();
  expect(steps()).toEqual(['start']);
  close();
  steps();
  app.zalo.onRefreshConnection();
  expect(steps()).toEqual(['reload page']);

  confirms();
  await pass();
  app.zalo.onRefreshConnection();
  app.zalo.onRefreshConnection();
  await pass();
  expect(phone.toasts).toEqual([
    {text: 'Đang lấy mã QR mới...', tone: 'warning'},
    {text: 'Đang làm mới kết nối Zalo...', tone: 'warning'},
    {text: '✓ Đã đồng bộ tin nhắn mới nhất từ Zalo.', tone: 'success'},
  ]);
});
