/*
 * Answers requests handed over as plain objects. `answer` finds the route, lets a waiting fault
 * lose, replace, delay or cut the answer, and otherwise has `respond` check signature and session
 * before it runs the route. `open` builds drivers, traffic and routes over the accounts from the
 * file. What it returns sits in variables that `answer`, `respond`, `renewTraffic` and `reset`
 * share, so all of them turn to the new set together after a reset.
 */
import {attempt} from '../../src/base/attempt';
import {parseRecord} from '../../src/zalo/wire/raw-values';
import type {Clock} from '../clock';
import {FaultQueue} from '../fault-queue';
import {openAccountFile} from './account-file';
import {createAccountRoutes} from './account-routes';
import {createAccounts} from './accounts';
import type {AnswerFault, Fault} from './faults';
import {createPhoneLine} from './phone-line';
import {type Answer, Refusal, type Route} from './route';
import {ROUTING} from './routing';
import {SERVICES} from './services';
import {computeSignature, createSigningKey} from './signature';
import {createTraffic} from './traffic';
import {createExchange} from './trips';

export interface ServerRequest {
  method: string;
  /** With its query, and as written: both are signed. */
  path: string;
  /** With names in small letters. */
  headers: Record<string, string | string[] | undefined>;
  body: string;
  /** The phone's. */
  address?: string | undefined;
}

export interface Delivery {
  status: number;
  body: string;
  /** Half of it arrives, and then nothing more. */
  isCut: boolean;
}

export type OwnServer = ReturnType<typeof createServer>;

/** The app's own server on this machine. Phones reach it by `fetch` and `openSocket`, tests steer it by hand. */
export function createServer(clock: Clock, {file}: {file?: string | undefined} = {}) {
  const {accounts, save} = openAccountFile(file);
  const signingKey = createSigningKey();
  const faults = new FaultQueue<string, AnswerFault>();
  const exchange = createExchange(clock);

  // The three belong together: the account routes hold these very `drivers` and the traffic routes
  // this very `traffic`. Replacing one alone would leave routes working on old state.
  const open = () => {
    const drivers = createAccounts(accounts);
    const traffic = createTraffic(clock);
    const routes = [...createAccountRoutes(drivers, clock, save), ...traffic.routes, ...ROUTING, ...SERVICES];
    return {drivers, traffic, routes};
  };
  let {drivers, traffic, routes} = open();

  const respond = async ([name, answer]: Route, request: ServerRequest): Promise<Answer> => {
    const {method, path, headers, body, address = ''} = request;
    if (!isSignedRight(signingKey, request)) throw new Refusal(403, 'BAD_SIGNATURE');
    const account = headers.authorization ? drivers.holder(String(headers.authorization)) : undefined;
    if (headers.authorization && !account) throw new Refusal(401, 'SESSION_ENDED');
    const {pathname, searchParams} = new URL(path, 'http://localhost');
    // What follows the route's name becomes the `id`: for `POST /api/traffic/zones/` and a path
    // ending in `zones/ab/vote` it is `ab/vote`. A route matched in full leaves it empty.
    const rest = `${method} ${pathname}`.slice(name.length);
    return answer({
      id: attempt(() => decodeURIComponent(rest), rest),
      query: searchParams,
      body: parseRecord(body, JSON.parse) ?? {},
      bytes: Buffer.byteLength(body),
      account,
      address,
    });
  };

  /** Nothing when the line breaks. */
  const answer = async (request: ServerRequest): Promise<Delivery | undefined> => {
    const asked = `${request.method} ${request.path.split('?', 1)}`;
    // A name ending in a slash takes every path below it, other names only their exact path. The
    // first match wins, so the order in `open` counts.
    const route = routes.find(([name]) => name === asked || (name.endsWith('/') && asked.startsWith(name)));
    if (!route) return {status: 404, body: '', isCut: false};

    // Faults are kept by route path without the method, so `GET /api/traffic/nearby` is looked up
    // as `/api/traffic/nearby`. An unknown path has already had its 404 and uses up no fault.
    const fault = faults.take(route[0].replace(/^\w+ /, '')) ?? {};
    if (fault.isLost) return undefined;
    const isReplaced = 'status' in fault || 'body' in fault;
    // A fault with a status or body keeps the route from running, so nothing is changed on the
    // server. One that only delays or cuts lets it run: its effects stay even if the phone never
    // reads the whole answer.
    const {status = 200, body = ''} = isReplaced ? fault : await respond(route, request).catch(explain);
    const {delayMs = 0, isCut = false} = fault;
    if (delayMs > 0) await new Promise<void>(resolve => void clock.after(delayMs, resolve));
    return {status, body: typeof body === 'string' ? body : JSON.stringify(body), isCut};
  };

  return {
    accounts,
    signingKey,
    answer,
    exchange,
    ...createPhoneLine(answer, exchange),
    renewTraffic: () => traffic.renew(),

    fail(...[where, fault, times]: Fault): void {
      if (where === 'socket') exchange.suffer(fault, times);
      else faults.add(where, fault, times);
    },
    pushTrip: exchange.push,
    /** Forgets every driver, report and fault. */
    reset() {
      accounts.clear();
      save();
      faults.clear();
      // Emptied in place and not made anew, because the phone line holds this same exchange.
      exchange.reset();
      ({drivers, traffic, routes} = open());
    },
  };
}

/** Without a signature a request is taken, too. */
function isSignedRight(key: string, {method, path, headers, body}: ServerRequest): boolean {
  const {'x-kz-sig': signature, 'x-kz-ts': ts, 'x-kz-nonce': nonce} = headers;
  return !signature || signature === computeSignature(key, String(ts), String(nonce), method, path, body);
}

function explain(error: unknown): Answer {
  // Only refusals become answers. Any other error rejects the promise of `answer`, so a mistake in
  // a route surfaces instead of passing for a server reply.
  if (!(error instanceof Refusal)) throw error;
  return {status: error.status, body: {ok: false, error: error.message}};
}
