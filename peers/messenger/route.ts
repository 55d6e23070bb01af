import type {Session} from './chats';
import type {AnsweredOperation, AnswerFault} from './faults';

/** One thing that the messenger's web service can be asked for. */
export interface Route {
  operation: AnsweredOperation;
  method: 'GET' | 'POST';
  hosts: string[];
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
export const sealed = (operation: AnsweredOperation, host: string, path: string, answer: Route['answer']): Route => ({
  operation,
  method: 'POST',
  hosts: [host, 'wpa'],
  path,
  answer,
  key: ({session}) => session.key,
});

export function plain(
  operation: AnsweredOperation,
  address: `${Route['method']} ${string}`,
  path: string,
  answer: Route['answer'],
): Route {
  const [method, host = ''] = address.split(' ');
  return {operation, method: method === 'GET' ? method : 'POST', hosts: [host], path, answer, key: () => undefined};
}
