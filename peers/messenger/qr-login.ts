import {randomUUID} from 'node:crypto';
import {renderSVG} from 'uqr';
import type {Clock} from '../clock';
import type {Chats, Session} from './chats';
import {addressOf} from './hosts';

const VALID_MS = 120_000;

interface Code {
  token: string;
  qrCodeUrl: string;
  madeAtMs: number;
  status: 'waiting' | 'scanned' | 'confirmed';
  session?: Session;
}

export type QrLogin = ReturnType<typeof createQrLogin>;

/** Login with a code that the driver scans with his phone: here somebody else says that he did. */
export function createQrLogin(chats: Chats, clock: Clock) {
  /** Several pages may wait for a login at once; the newest last. */
  let codes: Code[] = [];
  const isValid = ({status, madeAtMs}: Code) => status === 'confirmed' || clock.now() - madeAtMs < VALID_MS;
  const find = (image?: string) => codes.findLast(code => image === undefined || code.qrCodeUrl === image);

  return {
    generate() {
      const token = randomUUID();
      const image = renderSVG(`${addressOf('id')}/qr/${token}`);
      const qrCodeUrl = `data:image/svg+xml;base64,${Buffer.from(image).toString('base64')}`;
      codes = [...codes.filter(isValid), {token, qrCodeUrl, madeAtMs: clock.now(), status: 'waiting'}];
      return {token, qrCodeUrl};
    },

    poll(token: string | null) {
      const code = codes.find(one => one.token === token);
      if (!code || !isValid(code)) return {status: 'expired'};
      const {status, session} = code;
      return {status, ...(session && {session: {cookieHeader: session.cookies, imei: session.imei}})};
    },

    /** Both act on the code that the image shows, else on the newest. */
    scan(image?: string) {
      const code = find(image);
      if (code?.status === 'waiting') code.status = 'scanned';
    },
    confirm(image?: string) {
      const code = find(image);
      if (code?.status === 'scanned' && isValid(code))
        Object.assign(code, {status: 'confirmed', session: chats.signIn()});
    },
  };
}
