/*
 * Sets the decoding of websocket frames against a plain JSON.parse of the same text, and the heap
 * of a client after 50 000 messages against that after 10 000. The frames to decode are written
 * once, before anything runs. For the heap, batches of 50 posts go through a logged-in client
 * whose requests for names are answered here with made-up ones.
 */
import {logIn, type ServiceCall} from '../src/zalo/client/test-service';
import {bytesToBase64} from '../src/zalo/wire/bytes';
import {decodeWsBinaryFrame, writeFrame} from '../src/zalo/wire/protocol-codec';
import {FIELD, PATH} from '../src/zalo/wire/wire-names';
import type {Comparison} from './harness';

const key = bytesToBase64(crypto.getRandomValues(new Uint8Array(32)));
const LIVE = {version: 1, cmd: 521, subCmd: 0};

/**
 * The ids have 18 or 19 digits, more than a double can hold exactly: i = 0 gives the message id
 * 730184002917553000. Senders repeat after 30 messages.
 */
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
/**
 * Turns "730184002917553000" into a bare number. The client message ids have only 13 digits and
 * keep their quotes.
 */
const withBareIds = (json: string) => json.replace(/"(\d{17,})"/g, '$1');

function decoding(what: string, json: string, atMost: number): Comparison {
  const frame = writeFrame(LIVE, json, {socket: key});
  return {
    what: `decode ${what} (${(json.length / 1000).toFixed(1)} kB)`,
    run: () => decodeWsBinaryFrame(frame, key, key),
    against: 'JSON.parse of it',
    other: () => JSON.parse(json),
    atMost,
  };
}

/**
 * A client that has heard so many messages of 20 000 people in 2 000 groups, and had to ask for all their names.
 * It may remember more of them than usual, so that this stands out from what the engine itself takes.
 */
async function hear(messages: number) {
  // Reads calls, which is set only once logIn has returned, so no request may come before that.
  // Emptying it keeps the log of requests out of the measured heap.
  const answer = ({path, fields}: ServiceCall) => {
    calls.length = 0; // They are kept for tests.
    if (path === PATH.profiles) {
      return {[FIELD.profileMap]: describeAll(fields.friend_pversion_map, FIELD.displayName)};
    }
    const groupIds = Object.keys(JSON.parse(String(fields.gridVerMap)));
    return {[FIELD.groupInformationMap]: describeAll(groupIds, FIELD.name)};
  };
  const {context, calls} = logIn(answer, {userCacheMaxEntries: 5000, groupCacheMaxEntries: 1500});
  for (let heard = 0; heard < messages; heard += 50) {
    // After 10 000 messages each group has been heard five times and each sender once at most;
    // after 50 000 the senders have come round two and a half times.
    const posts = Array.from({length: 50}, (_, i) => ({
      ...message(heard + i),
      [FIELD.sender]: `u${(heard + i) % 20_000}`,
      [FIELD.recipient]: `g${(heard + i) % 2000}`,
      [FIELD.senderDisplayName]: '',
    }));
    context.frames.handleBinaryFrame(writeFrame(LIVE, JSON.stringify({[FIELD.groupMessages]: posts})));
    // Gives way to pending promise callbacks before the next batch.
    await new Promise(setImmediate); // The names come.
  }
  return context;
}

/**
 * Anything but an array of ids gives an empty object.
 */
const describeAll = (ids: unknown, field: string) =>
  Object.fromEntries((Array.isArray(ids) ? ids : []).map(id => [id, {[field]: `Tên của ${id}`}]));

await hear(10_000); // Compiles the client, which would count for the first run otherwise.

export default [
  decoding('a history page of 50 messages', page(50), 5),
  decoding('a page whose ids are bare numbers', withBareIds(page(50)), 10),
  decoding('a live message', page(1), 8),
  decoding('a live message whose ids are bare numbers', withBareIds(page(1)), 10),
  {
    what: 'heap of a client after 50 000 messages',
    run: () => hear(50_000),
    against: 'after 10 000',
    other: () => hear(10_000),
    atMost: 1.2,
    heap: true,
  },
] satisfies Comparison[];
