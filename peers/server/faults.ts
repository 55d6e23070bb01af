/** What goes wrong with an answer. */
export interface AnswerFault {
  /** Nothing is done: the request does not arrive, */
  isLost?: boolean;
  /** or this is all that it gets. */
  status?: number;
  body?: object | string;

  /** The answer comes late, or breaks off halfway. */
  delayMs?: number;
  isCut?: boolean;
}

export type SocketFault =
  /** Happens to the next socket. */
  | 'refused'
  /** Happens to all that are open. */
  | 'dropped'
  | 'silent'
  | 'junk';

export type Fault =
  [where: 'socket', fault: SocketFault, times?: number] | [path: `/${string}`, fault: AnswerFault, times?: number];

export const JUNK_FRAMES = [
  '',
  '{"event":"trip.cre',
  'null',
  '[]',
  '{"event":"trip.created"}',
  '{"event":"trip.created","trip":null}',
  '{"event":"trip.closed","trip":{"id":"1"}}',
];
