import {expect, test} from 'vitest';
import {base64ToBytes, bytesToBase64, utf8ToBytes} from './bytes';
import {
  createLoginEncryptedParams,
  decodeWsBinaryFrame,
  decryptLoginResponse,
  decryptZaloJson,
  encodeWsBinaryFrame,
  encryptZaloData,
  getSignKey,
  readFrame,
  writeFrame,
} from './protocol-codec';

const newKey = () => bytesToBase64(crypto.getRandomValues(new Uint8Array(32)));
const [session, socket] = [newKey(), newKey()];
const head = {version: 1, cmd: 521, subCmd: 0};

test('the login can be opened by the messenger, and its answer by this login only', () => {
  const request = {type: 30, imei: 'a1', firstLaunchTime: 1_741_000_000_000, data: {language: 'vi'}};
  const login = createLoginEncryptedParams({...request, randomFn: () => 0.999});
  const other = createLoginEncryptedParams({...request, randomFn: () => 0});
  expect(decryptZaloJson(login.enk, login.params.params)).toEqual({language: 'vi'});
  const answer = encryptZaloData(login.enk, '{"error_code":0}');
  expect(decryptLoginResponse(login.enk, answer)).toEqual({error_code: 0});
  expect([decryptLoginResponse(other.enk, answer), decryptLoginResponse(login.enk, 'no base64!')]).toEqual([
    null,
    null,
  ]);
});

test('a signature covers the operation and every field, in whatever order they stand', () => {
  const signed = getSignKey('login', {type: 30, imei: 'a1'});
  expect(getSignKey('login', {imei: 'a1', type: '30'})).toBe(signed);
  for (const other of [getSignKey('info', {type: 30, imei: 'a1'}), getSignKey('login', {type: 3, imei: '0a1'})]) {
    expect(other).not.toBe(signed);
  }
});

test('a socket begins with its key, which opens the frames that follow', () => {
  const keyFrame = writeFrame({version: 1, cmd: 1, subCmd: 1}, JSON.stringify({cipherKey: socket}), {session});
  expect(decodeWsBinaryFrame(keyFrame, undefined, session)?.cipherKey).toBe(socket);

  const live = writeFrame(head, '{"id":12345678901234567890,"text":"Nội Bài 🚕"}', {socket});
  expect(decodeWsBinaryFrame(live, socket, session)).toEqual({
    ...head,
    decodedData: {id: '12345678901234567890', text: 'Nội Bài 🚕'},
  });
  expect(decodeWsBinaryFrame(live, undefined, session)).toBeUndefined();
  expect(() => decodeWsBinaryFrame(live, newKey(), session)).toThrow();
});

test('frames of the client reach the messenger; what is no frame gives nothing', () => {
  const ping = encodeWsBinaryFrame({version: 1, cmd: 3000, subCmd: 1}, {eventId: 7});
  expect(readFrame(ping)).toEqual({version: 1, cmd: 3000, subCmd: 1, decodedData: {eventId: 7}});
  const unknownKind = ping.with(4, 9);
  expect([ping.subarray(0, 4), unknownKind].map(bytes => readFrame(bytes, {session, socket}))).toEqual([
    undefined,
    undefined,
  ]);
});

test('a changed cipher text is refused', () => {
  const sealed = base64ToBytes(encryptZaloData(session, '{"message":"300k"}'));
  sealed[30] = (sealed[30] ?? 0) ^ 1;
  expect(() => decryptZaloJson(session, bytesToBase64(sealed))).toThrow();
  expect(() => decryptZaloJson(session, bytesToBase64(utf8ToBytes('{}')))).toThrow();
});
