import {randomUUID} from 'node:crypto';
import {renderSVG} from 'uqr';
import type {Clock} from '../clock';
import type {Chats, Session} from './chats';
import {addressOf} from './hosts';

const VALID_MS = 120_000;

interface Code {
  token: string;
  madeAtMs: number;
  status: 'waiting' | 'scanned' | 'confirmed';
  session?: Session;
}

export type QrLogin = ReturnType<typeof createQrLogin>;

/** Login with a code that the driver scans with his phone: here somebody else says that he did. */
export function createQrLogin(chats: Chats, clock: Clock) {
  let code: Code | undefined;
  const isValid = ({status, madeAtMs}: Code) => status === 'confirmed' || clock.now() - madeAtMs < VALID_MS;

  return {
    generate() {
      code = {token: randomUUID(), madeAtMs: clock.now(), status: 'waiting'};
      const image = renderSVG(`${addressOf('id')}/qr/${code.token}`);
      return {token: code.token, qrCodeUrl: `data:image/svg+xml;base64,${Buffer.from(image).toString('base64')}`};
    },

    poll(token: string | null) {
      if (code?.token !== token || !isValid(code)) return {status: 'expired'};
      const {status, session} = code;
      return {status, ...(session && {session: {cookieHeader: session.cookies, imei: session.imei}})};
    },

    /** Both act on the newest code. */
    scan() {
      if (code?.status === 'waiting') code.status = 'scanned';
    },
    confirm() {
      if (code?.status === 'scanned' && isValid(code))
        Object.assign(code, {status: 'confirmed', session: chats.signIn()});
    },
  };
}
