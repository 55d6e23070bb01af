/*
 * Makes frames that a client must survive: empty or cut bytes, an unknown kind, another key, JSON
 * that stops short, and readable payloads of the wrong shape.
 */
import {encodeWsBinaryFrame, writeFrame} from '../../src/zalo/wire/protocol-codec';
import {FIELD} from '../../src/zalo/wire/wire-names';
import {newKey} from './chats';

const LIVE = {version: 1, cmd: 521, subCmd: 0};
const REACTION = {version: 1, cmd: 612, subCmd: 0};
const CONTROL = {version: 1, cmd: 601, subCmd: 0};

/** What no phone can use. */
export function makeBrokenFrames(socket: string | undefined): Uint8Array[] {
  // Written with the socket's own key and an empty list, so the three frames derived from it are
  // broken by their one change alone.
  const good = writeFrame(LIVE, JSON.stringify({[FIELD.groupMessages]: []}), {socket});
  return [
    new Uint8Array(),
    good.subarray(0, 3),
    good.subarray(0, -1),
    good.with(4, 9), // an unknown kind
    writeFrame(LIVE, '{}', {socket: newKey()}),
    writeFrame(LIVE, `{"${FIELD.groupMessages}":[{`, {socket}),
    writeFrame({...LIVE, cmd: 9999}, '{}', {socket}),
    ...[null, 7, 'text', [], {[FIELD.groupMessages]: {}}, {[FIELD.groupMessages]: [null, 7, 'text', []]}].map(payload =>
      encodeWsBinaryFrame(LIVE, payload),
    ),
    encodeWsBinaryFrame(REACTION, {[FIELD.groupReactions]: [null, {[FIELD.content]: '{"'}]}),
    encodeWsBinaryFrame(CONTROL, {[FIELD.controls]: [null, 7, {[FIELD.content]: 'text'}]}),
  ];
}
