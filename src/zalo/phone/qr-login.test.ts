import {expect, test, vi} from 'vitest';
import {QrLoginController} from './qr-login';

const CODE = {qrCodeUrl: 'data:image/png;base64,AQI=', token: 'a b'};
const SESSION = {cookieHeader: 'a=1', imei: 'pc'};

/** A login whose requests are answered with these bodies, or with a bare status. */
function logIn(...answers: unknown[]) {
  const fetchImpl = vi.fn(async (_url: string) => {
    const body = answers.shift();
    if (body instanceof Error) throw body;
    return {ok: typeof body !== 'number', status: typeof body === 'number' ? body : 200, json: async () => body};
  });
  return {login: new QrLoginController(fetchImpl), fetchImpl};
}

test('a code is shown until the driver has confirmed the login', async () => {
  const {login, fetchImpl} = logIn(
    CODE,
    {status: 'waiting'},
    {status: 'scanned'},
    {status: 'confirmed'},
    {status: 'confirmed', session: SESSION},
  );
  const shown = {qrCodeUrl: CODE.qrCodeUrl};
  expect(await login.generateQr()).toEqual({stage: 'QR_READY', ...shown});
  expect(await login.pollStatus()).toEqual({stage: 'QR_READY', ...shown});
  expect(await login.pollStatus()).toEqual({stage: 'SCANNED', ...shown});
  expect(await login.pollStatus()).toEqual({stage: 'SCANNED', ...shown});
  expect(await login.pollStatus()).toEqual({stage: 'LOGGED_IN', session: SESSION});
  expect(fetchImpl.mock.lastCall?.[0]).toBe('https://id.zalo.example/account/authen/qr/poll?token=a%20b');
});

test.for([
  [503, 'QR generate HTTP 503'],
  [new Error('No route'), 'No route'],
  [{qrCodeUrl: CODE.qrCodeUrl}, 'Zalo chưa gửi mã QR. Vui lòng thử lại.'],
] as const)('without a code (%j) there is nothing to ask for', async ([answer, error]) => {
  const {login, fetchImpl} = logIn(answer);
  expect(await login.generateQr()).toEqual({stage: 'ERROR', error});
  expect(await login.pollStatus()).toEqual({stage: 'ERROR', error: 'Chưa có mã QR. Vui lòng lấy mã mới.'});
  expect(fetchImpl).toHaveBeenCalledTimes(1);
});

test('a code outlives an error, but not its own end', async () => {
  const {login, fetchImpl} = logIn(CODE, 500, {status: 'expired'});
  await login.generateQr();
  expect(await login.pollStatus()).toEqual({stage: 'ERROR', error: 'QR poll HTTP 500'});
  expect(await login.pollStatus()).toEqual({stage: 'EXPIRED'});
  expect(await login.pollStatus()).toMatchObject({stage: 'ERROR'});
  expect(fetchImpl).toHaveBeenCalledTimes(3);
});

test('the end of an old code leaves the new one alone', async () => {
  let expire = (_answer: object) => {};
  const late = new Promise<object>(resolve => {
    expire = resolve;
  });
  const {login} = logIn(CODE, late, {...CODE, token: 'new'}, {status: 'scanned'});
  await login.generateQr();
  const oldPoll = login.pollStatus();
  await login.generateQr();
  expire({status: 'expired'});
  expect(await oldPoll).toMatchObject({stage: 'QR_READY'});
  expect(await login.pollStatus()).toMatchObject({stage: 'SCANNED'});
});
