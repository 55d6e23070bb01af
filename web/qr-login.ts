/*
 * Runs a login by QR code: it fetches a code, then polls until the login succeeds, expires or
 * fails. Changes of stage go to `tell` and a session goes to `signIn`, while `start` and `cancel`
 * return at once.
 */
import type {QrState} from '../src/zalo/phone/native-bridge';
import {QrLoginController, type QrLoginSnapshot, type ZaloWebSession} from '../src/zalo/phone/qr-login';
import type {WebFetch} from '../src/zalo/phone/web-request';
import {askMessenger} from './peer';

/** A login with a code of the local messenger, which the panel scans. */
export function createQrLogin(tell: (state: QrState) => void, signIn: (session: ZaloWebSession) => void) {
  /** Numbers the logins: only the code of the last one counts. */
  let run = 0;

  async function logIn() {
    // A later `start` or `cancel` raises `run`, so this loop ends at its next check. An answer
    // that was still on its way is then neither told nor used to sign in.
    const own = ++run;
    const login = new QrLoginController(ask);
    let stage: QrLoginSnapshot['stage'] = 'IDLE';
    let code = await login.generateQr();
    while (own === run) {
      // A poll that finds the same stage again is not told.
      if (code.stage !== stage) tell(describe(code));
      stage = code.stage;
      if (code.session) signIn(code.session);
      if (ENDS.includes(stage)) return;
      await new Promise(resolve => setTimeout(resolve, POLL_MS));
      code = await login.pollStatus();
    }
  }

  return {
    start() {
      void logIn();
      return true;
    },
    cancel() {
      run++;
      return true;
    },
  };
}

const POLL_MS = 500;
const ENDS: QrLoginSnapshot['stage'][] = ['LOGGED_IN', 'EXPIRED', 'ERROR'];

const ask: WebFetch = async (url, {method, headers = {}, body}) => {
  const {status, bodyText} = await askMessenger({url, method, headers, bodyText: body});
  // The body is parsed only on demand, so one that is not JSON fails only when it is read.
  return {ok: status === 200, status, json: async () => JSON.parse(bodyText)};
};

const describe = ({stage, qrCodeUrl = ''}: QrLoginSnapshot): QrState => ({
  dataUrl: qrCodeUrl,
  expired: stage === 'EXPIRED',
  scanned: stage === 'SCANNED',
  confirmed: stage === 'LOGGED_IN',
  updatedAtMs: Date.now(),
  fastHttp: true,
  fallbackWebView: stage === 'ERROR',
});
