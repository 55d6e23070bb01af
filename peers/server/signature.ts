import {hmac} from '@noble/hashes/hmac.js';
import {sha256} from '@noble/hashes/sha2.js';
import {bytesToHex, randomBytes, utf8ToBytes} from '@noble/hashes/utils.js';

export const createSigningKey = (): string => bytesToHex(randomBytes(32));

/** What the phone's guard module answers. The path is signed as it is sent, with its query. */
export function signApiRequest(key: string, nowMs: number, ...request: SignedRequest) {
  const [ts, nonce] = [String(nowMs), bytesToHex(randomBytes(16))];
  return {ts, nonce, sig: computeSignature(key, ts, nonce, ...request)};
}

export const computeSignature = (key: string, ts: string, nonce: string, ...request: SignedRequest): string =>
  bytesToHex(hmac(sha256, utf8ToBytes(key), utf8ToBytes([ts, nonce, ...request].join('\n'))));

type SignedRequest = [method: string, pathAndQuery: string, body: string];
