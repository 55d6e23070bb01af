import type {ZaloSessionCredentials} from '../src/zalo/client/client-records';
import type {ZaloHttpRequest, ZaloHttpResponse} from '../src/zalo/client/transport';
import {isOnline, onNetworkChange} from './network';

/** Given at the start; empty where the page runs without the local peers. */
export const given: {session?: ZaloSessionCredentials; signingKey?: string} = {};

export const arePeersThere = () => given.session !== undefined;

/** Before the app starts, which asks for these and gets its answers in the same step. */
export async function meetPeers(clock: {now: number; pace: number}) {
  try {
    Object.assign(given, await post('/peer/start', clock));
  } catch {
    // Nobody is there.
  }
}

/** Asks for the messenger's own hosts, which a page cannot reach, and with a Cookie, which it cannot send. */
export const askMessenger = async (request: ZaloHttpRequest) =>
  (await post('/peer/zalo/http', request)) as ZaloHttpResponse;

/** Like `askMessenger`, for what must have its answer in the same step. */
export function askMessengerNow(request: ZaloHttpRequest): ZaloHttpResponse | undefined {
  const call = new XMLHttpRequest();
  call.open('POST', '/peer/zalo/http', false);
  call.send(JSON.stringify(request));
  return call.status === 200 ? JSON.parse(call.responseText) : undefined;
}

/** Rejects without an answer. */
export async function post(path: string, message: object): Promise<unknown> {
  const answer = await fetch(path, {method: 'POST', body: JSON.stringify(message)});
  if (!answer.ok) throw new Error(await answer.text());
  return answer.json();
}

/** A line that is open whenever there is a network. */
export function keepLine(path: string, hear: (text: string) => void) {
  let socket: WebSocket | undefined;
  const open = () => {
    socket = new WebSocket(path);
    socket.onmessage = ({data}) => hear(data);
  };
  if (arePeersThere()) {
    if (isOnline()) open();
    onNetworkChange(online => online && open());
  }
  return {
    send(message: object): boolean {
      if (socket?.readyState !== WebSocket.OPEN) return false;
      socket.send(JSON.stringify(message));
      return true;
    },
  };
}
