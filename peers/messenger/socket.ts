/*
 * Plays the far end of the messenger's realtime connection: it takes frames from a client and
 * answers through the callbacks the client gave. `open` starts the connection and sends a fresh
 * key, sealed with the key of the session. From then on `tell` turns news into frames sealed with
 * that fresh key, and `sendBinary` answers pings and requests for history. Whatever reaches the
 * callbacks goes through `later`, which drops it once `isClosed` is set. A fault can hold back the
 * key, narrow what is sent or end the connection.
 */
import type {ZaloSocketCallbacks, ZaloSocketHandle} from '../../src/zalo/client/transport';
import {readFrame, writeFrame} from '../../src/zalo/wire/protocol-codec';
import {asString, parseRecord} from '../../src/zalo/wire/raw-values';
import {FIELD, MESSAGE_TYPE, type ThreadType} from '../../src/zalo/wire/wire-names';
import type {Clock} from '../clock';
import {makeBrokenFrames} from './broken-frames';
import {type Chats, type News, newKey, type Session, toJson} from './chats';
import {rawMessage} from './contents';
import type {SocketFault} from './faults';

const CONNECT_LIMIT_MS = 10_000;
const PAGE_LENGTH = 50;

const PING = 2;
const CONTROL = 601;
const OPENED_ELSEWHERE = 3000;
/**
 * `live` and `reaction` go out unasked, while `history` is the number of both the request and its
 * answer.
 */
const COMMANDS = {
  GROUP: {live: 521, history: 511, reaction: 612, messages: FIELD.groupMessages, reactions: FIELD.groupReactions},
  USER: {live: 501, history: 510, reaction: 611, messages: FIELD.directMessages, reactions: FIELD.directReactions},
};

/** The messenger's end of a connection. What it sends arrives a moment later, unless the other end has hung up. */
export class Socket implements ZaloSocketHandle {
  protected readonly chats: Chats;
  private readonly clock: Clock;
  protected readonly session: Session;
  protected readonly callbacks: ZaloSocketCallbacks;
  /** Seals what is sent. */
  private key: string | undefined;
  /**
   * With 'pongs' or 'nothing' the socket stays open and no callback tells of it, so the client can
   * notice only by what fails to arrive.
   */
  private sends: 'everything' | 'pongs' | 'nothing' = 'everything';
  isClosed = false;

  constructor(chats: Chats, clock: Clock, session: Session, callbacks: ZaloSocketCallbacks) {
    this.chats = chats;
    this.clock = clock;
    this.session = session;
    this.callbacks = callbacks;
  }

  open(fault?: SocketFault): void {
    if (fault === 'never opens') {
      // `onOpen` is not called in this case: the client hears an error and a close when the limit
      // is over.
      this.later(() => this.end(1006), CONNECT_LIMIT_MS);
      return;
    }
    this.later(() => this.callbacks.onOpen());
    if (fault) this.suffer(fault);
    // With `keyAfterMs` at 8000 the connection opens at once, but news of the first eight seconds
    // is dropped, as `tell` needs the key.
    const keyAfterMs = typeof fault === 'object' && 'keyAfterMs' in fault ? fault.keyAfterMs : 0;
    if (fault !== 'no key') this.later(() => this.sendKey(), keyAfterMs);
  }

  /**
   * Faults that concern only the opening, such as 'no key', match no branch and change nothing
   * here.
   */
  suffer(fault: SocketFault): void {
    if (fault === 'silent') this.sends = 'nothing';
    else if (fault === 'only pongs') this.sends = 'pongs';
    else if (fault === 'second key') this.sendKey();
    else if (fault === 'opened elsewhere') this.send(OPENED_ELSEWHERE, 0, {});
    else if (fault === 'broken frames') this.sendBroken();
    else if (typeof fault === 'object' && 'close' in fault) this.end(fault.close, fault.reason);
  }

  private sendBroken(): void {
    if (this.sends !== 'everything') return;
    for (const bytes of makeBrokenFrames(this.key)) this.sendBytes(bytes);
  }

  /** Whatever the account may know of. */
  tell(news: News): void {
    const {uid} = this.session;
    // News that comes before the key is lost, not kept for later; the client can still ask for the
    // history.
    if (news.kind === 'anew' || !this.key) return;
    if (news.kind === 'uploaded') {
      const content = {[FIELD.actionType]: MESSAGE_TYPE.uploadCompleted, [FIELD.fileId]: news.fileId};
      const control = {[FIELD.content]: {...content, [FIELD.innerData]: {url: news.link}}};
      if (news.by === uid) this.send(CONTROL, 0, {[FIELD.controls]: [control]});
      return;
    }
    const {message} = news;
    if (!this.chats.canRead(message, uid)) return;
    const {live, reaction, messages, reactions} = COMMANDS[message.thread];
    if (news.kind === 'message') this.send(live, 0, {[messages]: [rawMessage(message, uid, this.chats)]});
    else this.send(reaction, 0, {[reactions]: [rawReaction(news, uid)]});
  }

  sendBinary(bytes: Uint8Array): void {
    if (this.isClosed) throw new Error('The socket is closed');
    const frame = readFrame(bytes);
    // A request whose data is no record counts as empty, and a command that is not listed below
    // gets no answer.
    const request = parseRecord(frame?.decodedData) ?? {};
    if (frame?.cmd === PING) this.send(PING, 1, request);
    else if (frame?.cmd === COMMANDS.GROUP.history) this.sendHistory('GROUP', asString(request.lastId));
    else if (frame?.cmd === COMMANDS.USER.history) this.sendHistory('USER', asString(request.lastId));
  }

  /** The client has nothing to say in words. */
  sendText(): void {}

  /**
   * Unlike `end` this calls no callback, and it also drops what was already on its way.
   */
  close(): void {
    this.isClosed = true;
  }

  end(code: number, reason = ''): void {
    this.later(() => {
      // Set before the callbacks run, so that a client that sends from within them gets the error
      // of `sendBinary`.
      this.isClosed = true;
      if (code === 1006) this.callbacks.onError('The connection was lost');
      this.callbacks.onClose({code, reason});
    });
  }

  /** The newest first. */
  private sendHistory(thread: ThreadType, lastId: string): void {
    const {chats, session} = this;
    const {history, messages} = COMMANDS[thread];
    // `lastId` itself is left out, so that pages do not overlap. Ids are compared as strings,
    // which gives the order of time only while they are of equal length.
    const older = chats.messages.filter(
      message =>
        message.thread === thread &&
        !message.isRecalled &&
        (!lastId || message.id < lastId) &&
        chats.canRead(message, session.uid),
    );
    // Relies on the messages standing oldest first: of 120 that match, numbers 71 to 120 are taken
    // and sent from 120 down.
    const page = older.slice(-PAGE_LENGTH).reverse();
    this.send(history, 1, {[messages]: page.map(message => rawMessage(message, session.uid, chats))});
  }

  protected sendKey(): void {
    // The key changes even where the fault keeps it from being sent. Frames written earlier keep
    // the seal of the old one.
    this.key = newKey();
    const json = JSON.stringify({[FIELD.cipherKey]: this.key});
    if (this.sends === 'everything') this.sendBytes(writeFrame(frame(1, 1), json, {session: this.session.key}));
  }

  private send(cmd: number, subCmd: number, payload: object): void {
    if (this.sends === 'nothing' || (this.sends === 'pongs' && cmd !== PING)) return;
    this.sendBytes(writeFrame(frame(cmd, subCmd), toJson({[FIELD.innerData]: payload}), {socket: this.key}));
  }

  private sendBytes(bytes: Uint8Array): void {
    this.later(() => this.callbacks.onBinaryFrame(bytes));
  }

  protected later(run: () => void, ms = 0): void {
    this.clock.after(ms, () => {
      // Checked when the time has come, not when the call is planned, since the socket may close
      // in between.
      if (!this.isClosed) run();
    });
  }
}

const frame = (cmd: number, subCmd: number) => ({version: 1, cmd, subCmd});

/**
 * The reader's own reaction bears '0' as its sender. The content is JSON within JSON, so it has to
 * be parsed a second time.
 */
const rawReaction = ({message, by, reaction}: News & {kind: 'reaction'}, reader: string) => ({
  [FIELD.sender]: by === reader ? '0' : by,
  [FIELD.recipient]: message.to,
  [FIELD.content]: JSON.stringify({
    [FIELD.reactionIcon]: reaction.icon,
    [FIELD.reactionType]: reaction.type,
    [FIELD.targetList]: [{[FIELD.globalMessageId]: message.id, [FIELD.clientMessageId]: message.clientId}],
  }),
});
