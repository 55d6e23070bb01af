import type {Session} from './chats';
import type {AnsweredOperation, AnswerFault} from './faults';
import type {Host} from './hosts';

/** One thing that the messenger's web service can be asked for. */
export interface Route {
  operation: AnsweredOperation;
  method: 'GET' | 'POST';
  hosts: Host[];
  path: string;
  /** Opens what the request carries and seals the answer; without one, both are plain. */
  key(call: Pick<Call, 'session' | 'query'>): string | undefined;
  /** May throw a refusal. */
  answer(call: Call): object;
}

export interface Call {
  session: Session;
  query: URLSearchParams;
  /** What the request carries. */
  fields: Fields;
  /** An uploaded file. */
  file: {type: string; bytes: Buffer};
  fault: AnswerFault;
}
export type Fields = Record<string, unknown>;

/** As nearly all are: posted, and sealed with the key of the session. */
export const sealed = (operation: AnsweredOperation, host: Host, path: string, answer: Route['answer']): Route => ({
  operation,
  method: 'POST',
  hosts: [host, 'wpa'],
  path,
  answer,
  key: ({session}) => session.key,
});

export const plain = (...[operation, host, path, answer]: Parameters<typeof sealed>): Route => ({
  ...sealed(operation, host, path, answer),
  key: () => undefined,
});

export const get = (route: Route): Route => ({...route, method: 'GET'});
