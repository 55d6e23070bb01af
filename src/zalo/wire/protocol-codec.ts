import {xchacha20poly1305} from '@noble/ciphers/chacha.js';
import {managedNonce} from '@noble/ciphers/utils.js';
import {sha256} from '@noble/hashes/sha2.js';
import {bytesToHex} from '@noble/hashes/utils.js';
import {attempt} from '../../base/attempt';
import {base64ToBytes, bytesToBase64, bytesToUtf8, utf8ToBytes} from './bytes';
import {parseJsonPreservingLargeIds} from './large-id-json';
import {asRecord} from './raw-values';
import {FIELD} from './wire-names';

export {getClientMessageType} from '../../base/client-message-type';

// The messenger's own rules replace this file. All of it answers at once: a frame is read and handed on in one step.

interface ZaloFrameHead {
  version: number;
  cmd: number;
  subCmd: number;
}

export interface ZaloWsFrame extends ZaloFrameHead {
  /** In the first frame of a socket only: opens those that follow. */
  cipherKey?: string;
  decodedData: unknown;
}

/** Whoever holds the key given for a frame reads it: that of the login, or that of the socket. */
interface FrameKeys {
  session?: string | undefined;
  socket?: string | undefined;
}

type QueryFields = Record<string, string | number>;

interface LoginRequest {
  type: number;
  imei: string;
  firstLaunchTime: number;
  data: unknown;
  randomFn: () => number;
}

/** Anyone who sees the request can compute its key: this is the form that the login takes, TLS keeps it secret. */
export function createLoginEncryptedParams({type, imei, firstLaunchTime, data, randomFn}: LoginRequest) {
  const zcid = bytesToBase64(utf8ToBytes(JSON.stringify([type, imei, firstLaunchTime])));
  const zcid_ext = Array.from({length: 32}, () => Math.floor(randomFn() * 16).toString(16)).join('');
  const enk = bytesToBase64(sha256(utf8ToBytes(zcid + zcid_ext)));
  return {params: {zcid, zcid_ext, enc_ver: '1', params: encryptZaloData(enk, JSON.stringify(data))}, enk};
}

/** Null: not sealed with the key of this login. */
export const decryptLoginResponse = (enk: string, data: string) =>
  attempt(() => asRecord(decryptZaloJson(enk, data)), null);

export function getSignKey(operation: string, fields: QueryFields): string {
  const names = Object.keys(fields).sort();
  return bytesToHex(sha256(utf8ToBytes(JSON.stringify([operation, names.map(name => [name, String(fields[name])])]))));
}

export const encryptZaloData = (key: string, json: string): string => bytesToBase64(seal(key, json));

export const decryptZaloJson = (key: string, cipherText: string): unknown =>
  parseJsonPreservingLargeIds(open(key, base64ToBytes(cipherText)));

const cipher = managedNonce(xchacha20poly1305);

/** The key is 32 bytes as base64. */
const seal = (key: string, text: string): Uint8Array => cipher(base64ToBytes(key)).encrypt(utf8ToBytes(text));

/** Throws when the key is another one or a byte was changed. */
const open = (key: string, sealed: Uint8Array): string => bytesToUtf8(cipher(base64ToBytes(key)).decrypt(sealed));

export const encodeWsBinaryFrame = (head: ZaloFrameHead, payload: unknown): Uint8Array =>
  writeFrame(head, JSON.stringify(payload));

/** Undefined: a frame that nobody can use. Throws when its seal or its JSON is broken. */
export function decodeWsBinaryFrame(
  bytes: Uint8Array,
  socketKey: string | undefined,
  sessionKey: string,
): ZaloWsFrame | undefined {
  const frame = readFrame(bytes, {session: sessionKey, socket: socketKey});
  if (frame?.version !== 1 || frame.cmd !== 1 || frame.subCmd !== 1) return frame;
  const cipherKey = asRecord(frame.decodedData)?.[FIELD.cipherKey];
  return typeof cipherKey === 'string' ? {...frame, cipherKey} : frame;
}

// A frame: version (1 byte), cmd (2, the lower first), subCmd (1), kind of body (1), body.
const HEAD_BYTES = 5;
const [PLAIN, FOR_SESSION, FOR_SOCKET] = [0, 1, 2];

/** Plain without a key. */
export function writeFrame({version, cmd, subCmd}: ZaloFrameHead, json: string, {session, socket}: FrameKeys = {}) {
  const key = socket ?? session;
  const body = key ? seal(key, json) : utf8ToBytes(json);
  const frame = new Uint8Array(HEAD_BYTES + body.length);
  frame.set([version, cmd, cmd >> 8, subCmd, socket ? FOR_SOCKET : session ? FOR_SESSION : PLAIN]);
  frame.set(body, HEAD_BYTES);
  return frame;
}

export function readFrame(bytes: Uint8Array, {session, socket}: FrameKeys = {}): ZaloWsFrame | undefined {
  const [version = 0, cmd = 0, cmdHigh = 0, subCmd = 0, kind] = bytes;
  const key = kind === FOR_SESSION ? session : kind === FOR_SOCKET ? socket : undefined;
  if (!key && kind !== PLAIN) return undefined;
  const body = bytes.subarray(HEAD_BYTES);
  const json = key ? open(key, body) : bytesToUtf8(body);
  return {version, cmd: cmd | (cmdHigh << 8), subCmd, decodedData: parseJsonPreservingLargeIds(json)};
}
