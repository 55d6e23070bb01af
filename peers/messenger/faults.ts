import type {OPERATION} from '../../src/zalo/wire/wire-names';

/** What goes wrong with an answer. */
export interface AnswerFault {
  /** Refused, and nothing was done: by a status, or by an error code in the answer or in what is sealed in it. */
  status?: number;
  code?: number;
  sealedCode?: number;
  message?: string;

  /** Done, but the answer comes late, never, or otherwise than it should. */
  delayMs?: number;
  lost?: boolean;
  /** A gateway's, in place of the answer. */
  gateway?: number;
  body?: string;
  headers?: Record<string, string>;
  /** These fields of the result. */
  result?: Record<string, unknown>;

  /** Of a voice note: how often the messenger tells that the file is ready. */
  notices?: number;
  /** The upload of a photo posts it, too. */
  posts?: boolean;
}

/** What goes wrong with a socket. */
export type SocketFault =
  /** Happens to the next socket only. */
  | 'never opens'
  | 'no key'
  | {keyAfterMs: number}
  /** At once, where one is open; 1006 comes without a close frame. */
  | {close: number; reason?: string}
  | 'silent'
  | 'only pongs'
  | 'second key'
  | 'opened elsewhere'
  | 'broken frames';

export const happensWhileOpen = (fault: SocketFault): boolean =>
  fault !== 'never opens' && fault !== 'no key' && !(typeof fault === 'object' && 'keyAfterMs' in fault);

export type AnsweredOperation = (typeof OPERATION)[keyof typeof OPERATION] | 'qrGenerate' | 'qrPoll' | 'webReply';
export type Fault =
  | [where: 'socket', fault: SocketFault, times?: number]
  | [where: AnsweredOperation, fault: AnswerFault, times?: number];
