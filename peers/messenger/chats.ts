import {randomBytes, randomUUID} from 'node:crypto';
import type {ZaloSessionCredentials} from '../../src/zalo/client/client-records';
import type {WireMention} from '../../src/zalo/messages/incoming-message';
import {FIELD, MESSAGE_TYPE, type ThreadType} from '../../src/zalo/wire/wire-names';
import type {Clock} from '../clock';
import {messages as evening, groups, people} from './group-messages.json';
import {addressOf} from './hosts';

export interface Message {
  /** Rises from post to post; too large for an exact number. */
  id: string;
  /** Given by the sender's phone or computer. */
  clientId: string;
  from: string;
  /** A group, or the person written to. */
  to: string;
  thread: ThreadType;
  sentAtMs: number;
  type: string;
  content: unknown;
  mentions?: WireMention[] | undefined;
  quote?: Record<string, unknown> | undefined;
  ttl: number;
  /** The message that this one takes back. */
  recalls?: Message;
  isRecalled: boolean;
  /** Who deleted it for himself. */
  hiddenFrom: Set<string>;
  /** By person. */
  reactions: Map<string, Reaction>;
}
export type Draft = Pick<Message, 'from' | 'to' | 'content'> & Partial<Message>;

export interface Reaction {
  icon: string;
  /** -1: taken back. */
  type: number;
}

/** A web session, as the phone saves it after a login. */
export interface Session extends ZaloSessionCredentials {
  uid: string;
  /** Given by each login; seals what is asked and answered. */
  key: string;
}

export const SIGNED_OUT: Session = {cookies: '', imei: '', uid: '', key: ''};

export type News =
  | {kind: 'message'; message: Message}
  | {kind: 'reaction'; message: Message; by: string; reaction: Reaction}
  | {kind: 'uploaded'; by: string; fileId: string; link: string}
  /** Another evening has begun. */
  | {kind: 'anew'};

/** The messenger says no. */
export class Refusal extends Error {
  readonly code: number;
  constructor(code: number, message: string) {
    super(message);
    this.code = code;
  }
}

export const DRIVER = {id: '5120037640091200064', name: 'Minh Tài Xế', phone: '0900000100'};
/** In memory; the oldest go. */
const KEPT_MESSAGES = 3000;

export type Chats = ReturnType<typeof createChats>;

/** Accounts, groups, messages and files. The driver belongs to every group. */
export function createChats(clock: Clock) {
  const accounts = new Map([DRIVER, ...people].map(person => [person.id, person]));
  const rooms = new Map(groups.map(({id, name, members}) => [id, {id, name, size: members, members: writersIn(id)}]));
  const messages: Message[] = [];
  const files = new Map<string, {type: string; bytes: Uint8Array}>();
  const sessions = new Map<string, Session>();
  const listeners = new Set<(news: News) => void>();
  let posted = 0;

  const tell = (news: News) => {
    for (const listener of listeners) listener(news);
  };

  const canRead = ({from, to, hiddenFrom}: Message, uid: string) =>
    (rooms.get(to)?.members.has(uid) ?? [from, to].includes(uid)) && !hiddenFrom.has(uid);

  /** One with a date of its own stands in the history, and nobody is told. */
  const post = (draft: Draft): Message => {
    const {from, to, sentAtMs = clock.now()} = draft;
    const room = rooms.get(to);
    if (room ? !room.members.has(from) : !accounts.has(to)) throw new Refusal(166, 'Not a member of this chat');
    posted++;
    const message: Message = {
      id: String(BigInt(sentAtMs) * 10_000_000n + BigInt(posted)),
      clientId: String(sentAtMs * 1000 + (posted % 1000)),
      thread: room ? 'GROUP' : 'USER',
      type: MESSAGE_TYPE.plainText,
      ttl: 0,
      isRecalled: false,
      hiddenFrom: new Set(),
      reactions: new Map(),
      ...draft,
      sentAtMs,
    };
    messages.push(message);
    if (messages.length > KEPT_MESSAGES) messages.shift();
    if (draft.sentAtMs === undefined) tell({kind: 'message', message});
    return message;
  };

  return {
    accounts,
    rooms,
    messages,
    files,
    sessions,
    post,
    tell,
    canRead,

    listen(listener: (news: News) => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },

    groupsOf: (uid: string) => [...rooms.values()].filter(({members}) => members.has(uid)),

    /** Looks as whoever asks sees it: in a direct chat the thread is the other person. */
    find(uid: string, thread: string, id: string, clientId?: string): Message {
      const message = messages.find(one => one.id === id && !one.isRecalled && canRead(one, uid));
      const isThere = message && (message.to === thread || (message.to === uid && message.from === thread));
      if (!isThere || (clientId ?? message.clientId) !== message.clientId) throw new Refusal(114, 'No such message');
      return message;
    },

    /** Takes a message back from everybody. */
    recall(message: Message, by: string) {
      if (message.from !== by) throw new Refusal(117, 'Somebody else wrote this message');
      message.isRecalled = true;
      const undone = {[FIELD.globalMessageId]: message.id, [FIELD.clientMessageId]: message.clientId};
      const content = {[FIELD.undoneMessage]: undone};
      post({from: by, to: message.to, type: MESSAGE_TYPE.undo, content, recalls: message});
    },

    react(message: Message, by: string, reaction: Reaction) {
      if (reaction.type < 0) message.reactions.delete(by);
      else message.reactions.set(by, reaction);
      tell({kind: 'reaction', message, by, reaction});
    },

    /** Gives the file's link. */
    keepFile(name: string, type: string, bytes: Uint8Array): string {
      const link = `${addressOf('media')}/${type.split('/', 1)}/${encodeURIComponent(name)}`;
      files.set(link, {type, bytes});
      return link;
    },

    /** Everybody may write in them. Gives their ids. */
    addGroups(names: readonly string[]): string[] {
      const ids = names.map(name => {
        const id = String(7301840029175540000n + BigInt(rooms.size));
        rooms.set(id, {id, name, size: accounts.size, members: new Set(accounts.keys())});
        return id;
      });
      tell({kind: 'anew'});
      return ids;
    },

    forgetAddedGroups() {
      for (const id of [...rooms.keys()].slice(groups.length)) rooms.delete(id);
    },

    forget() {
      messages.length = 0;
      files.clear();
    },

    signIn(uid = DRIVER.id): Session {
      const session = {cookies: `zsession=${randomUUID()}`, imei: randomUUID(), uid, key: newKey()};
      sessions.set(session.cookies, session);
      return session;
    },
  };
}

/** A group counts hundreds; known by name are those who write in it. */
const writersIn = (group: string) =>
  new Set([...evening.filter(message => message.group === group).map(({from}) => from), DRIVER.id]);

export const newKey = () => randomBytes(32).toString('base64');

/** Message ids go out as bare numbers: whoever reads them as such gets them wrong. */
export const toJson = (value: unknown): string => JSON.stringify(value).replace(MESSAGE_IDS, '"$1":$2');

const MESSAGE_IDS = new RegExp(`"(${FIELD.messageId}|${FIELD.globalMessageId})":"(\\d{17,})"`, 'g');
