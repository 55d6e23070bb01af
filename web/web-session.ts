import type {ZaloSessionCredentials} from '../src/zalo/client/client-records';
import type {ZaloWebSession} from '../src/zalo/phone/qr-login';
import {given} from './peer';
import {scene} from './scene';

/** Where the web chat keeps its session: "null" after a logout, and nothing as long as the first one holds. */
const KEY = 'zalo.webSession';

export function startWebSession() {
  if (scene().get('session') === 'none') localStorage.setItem(KEY, 'null');
  // Each page is given a fresh session: the local messenger forgets the old ones when it starts anew.
  else if (localStorage.getItem(KEY) !== 'null') forgetWebSession();
}

/** A logout is forgotten with it. */
export const forgetWebSession = () => localStorage.removeItem(KEY);

export function readWebSession(): ZaloSessionCredentials | null {
  const stored = localStorage.getItem(KEY);
  if (stored === null) return given.session ?? null;
  const session: ZaloWebSession | null = JSON.parse(stored);
  return session && {cookies: session.cookieHeader, imei: session.imei};
}

export const writeWebSession = (session: ZaloWebSession | null) => localStorage.setItem(KEY, JSON.stringify(session));

/** When the driver signs in or out in the web chat itself. */
export const onWebSession = (act: () => void) =>
  addEventListener('storage', ({key}) => {
    if (key === KEY) act();
  });
