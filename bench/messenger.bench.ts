import {bytesToBase64} from '../src/zalo/bytes';
import {decodeWsBinaryFrame, writeFrame} from '../src/zalo/protocol-codec';
import {FIELD} from '../src/zalo/wire-names';
import type {Comparison} from './harness';

const key = bytesToBase64(crypto.getRandomValues(new Uint8Array(32)));

const message = (i: number) => ({
  [FIELD.messageId]: `73018400291755${3000 + i}`,
  [FIELD.clientMessageId]: `17410000${30_000 + i}`,
  [FIELD.sender]: `51200376400912${1000 + (i % 30)}`,
  [FIELD.recipient]: '7301840029175530861',
  [FIELD.messageType]: 'webchat',
  [FIELD.senderDisplayName]: `Anh Ba ${i}`,
  [FIELD.propertyExtension]: {color: 0, size: 0, type: 0, subType: 0, ext: ''},
  ts: 1_741_000_000_000 + i * 1000,
  ttl: 0,
  [FIELD.content]: `${i % 12}h đón Cầu Giấy đi Nội Bài, xe 7 chỗ ${250 + i}k, alo 09000001${10 + i}. Ai đi ib em nhé`,
});

const page = (messages: number) =>
  JSON.stringify({[FIELD.innerData]: {[FIELD.groupMessages]: Array.from({length: messages}, (_, i) => message(i))}});
const withBareIds = (json: string) => json.replace(/"(\d{17,})"/g, '$1');

function decoding(what: string, json: string, atMost: number): Comparison {
  const frame = writeFrame({version: 1, cmd: 521, subCmd: 0}, json, {socket: key});
  return {
    what: `decode ${what} (${(json.length / 1000).toFixed(1)} kB)`,
    run: () => decodeWsBinaryFrame(frame, key, key),
    against: 'JSON.parse of it',
    other: () => JSON.parse(json),
    atMost,
  };
}

export default [
  decoding('a history page of 50 messages', page(50), 5),
  decoding('a page whose ids are bare numbers', withBareIds(page(50)), 10),
  decoding('a live message', page(1), 8),
  decoding('a live message whose ids are bare numbers', withBareIds(page(1)), 10),
] satisfies Comparison[];
