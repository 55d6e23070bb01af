import type {Account} from './accounts';

/**
 * One thing that the server can be asked for: "POST /api/auth/login". What follows a path that ends in "/" comes as
 * the call's id.
 */
export type Route = [name: string, answer: (call: Call) => Answer | Promise<Answer>];

export interface Call {
  id: string;
  query: URLSearchParams;
  body: Record<string, unknown>;
  bytes: number;
  /** Of the driver who is signed in. */
  account: Account | undefined;
  /** The phone's. */
  address: string;
}

export interface Answer {
  status: number;
  body?: object | string | undefined;
}

export const ok = (fields = {}, status = 200): Answer => ({status, body: {ok: true, ...fields}});
export const DONE: Answer = {status: 204};

/** Tells the driver a sentence, or the app a code. */
export class Refusal extends Error {
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

export const badField = (name: string) => new Refusal(400, `Không hợp lệ: ${name}`);
