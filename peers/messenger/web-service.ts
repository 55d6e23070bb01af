/*
 * Answers the client's HTTP requests in place of the messenger's servers. A request is matched to
 * a session by its cookie and to a route by method, host and path; without a route its address is
 * looked up among the stored files. `respond` opens the request, lets the route act and seals the
 * result, and a queued fault can change the outcome at several points.
 */
import type {ZaloDirectTransport, ZaloHttpRequest} from '../../src/zalo/client/transport';
import {decryptZaloJson, encryptZaloData} from '../../src/zalo/wire/protocol-codec';
import {getHeaderCaseInsensitive, parseRecord} from '../../src/zalo/wire/raw-values';
import type {Clock} from '../clock';
import type {FaultQueue} from '../fault-queue';
import {type Chats, Refusal, type Session, SIGNED_OUT, toJson} from './chats';
import type {AnsweredOperation, AnswerFault} from './faults';
import {resolveHost} from './hosts';
import type {Fields, Route} from './route';

const REQUEST_LIMIT_MS = 30_000;
const UPLOAD_LIMIT_MS = 120_000;

interface Answer {
  status: number;
  type?: string;
  body: string | Uint8Array;
}

/** Takes a request as the phone sends it, and gives the answer as it would reach the phone. */
export const createWebService =
  (
    chats: Chats,
    clock: Clock,
    faults: FaultQueue<AnsweredOperation, AnswerFault>,
    routes: Route[],
  ): ZaloDirectTransport['httpRequest'] =>
  async request => {
    const startedAtMs = clock.now();
    const url = new URL(request.url);
    const host = resolveHost(url, 'https');
    // An unknown cookie leaves no session, which `respond` turns into a 401; only the host 'id'
    // also serves those who are signed out.
    const session = chats.sessions.get(headerOf(request, 'cookie')) ?? (host === 'id' ? SIGNED_OUT : undefined);
    const route = routes.find(
      ({method, hosts, path}) => method === request.method && hosts.includes(host) && path === url.pathname,
    );
    // A fault is used up only by a request that has a route, so fetching a file costs none.
    const fault = (route && faults.take(route.operation)) ?? {};
    const answer = route
      ? respond(route, request, url.searchParams, session, fault)
      : giveFile(chats.files.get(url.href), session);

    const {delayMs = 0} = fault;
    const limitMs = headerOf(request, 'content-type').startsWith('multipart/') ? UPLOAD_LIMIT_MS : REQUEST_LIMIT_MS;
    if (delayMs > 0) await new Promise<void>(resolve => void clock.after(Math.min(delayMs, limitMs), resolve));
    // The route has acted by now, so a lost answer still leaves its effect: the message is posted
    // though the client sees a failure. A delay of 20 seconds merely comes late, one of 30 fails
    // unless it is an upload, which has 120.
    if (fault.lost || delayMs >= limitMs) throw new Error('The connection was lost');

    const body = Buffer.from(fault.body ?? answer.body);
    return {
      status: fault.gateway ?? answer.status,
      headers: {
        'Content-Type': answer.type ?? 'application/json',
        Date: new Date(clock.now()).toUTCString(),
        ...fault.headers,
      },
      bodyText: body.toString(),
      ...(request.includeBase64 && {bodyBase64: body.toString('base64')}),
      latencyMs: clock.now() - startedAtMs,
    };
  };

function respond(
  route: Route,
  request: ZaloHttpRequest,
  query: URLSearchParams,
  session: Session | undefined,
  fault: AnswerFault,
): Answer {
  // Here the route does not act at all, whereas `gateway` replaces the status only after it has.
  if (fault.status || !session) return {status: fault.status ?? 401, body: ''};
  const key = route.key({session, query});
  const answer = () => {
    const {code, sealedCode, message = ''} = fault;
    // Thrown as a refusal, so the code stands unsealed in the answer; `sealedCode` is found only
    // after opening the seal.
    if (code !== undefined) throw new Refusal(code, message);
    if (key && sealedCode !== undefined) return seal(key, {error_code: sealedCode, error_message: message});
    // Fields of `fault.result` come last and win over those of the route.
    const result = {...route.answer({session, query, ...readRequest(request, query, key), fault}), ...fault.result};
    return key ? seal(key, {error_code: 0, data: result}) : result;
  };
  try {
    return {status: 200, body: toJson(answer())};
  } catch (error) {
    // Refusals travel with status 200 and a code in the body. Any other error is a mistake in the
    // program and must surface.
    if (!(error instanceof Refusal)) throw error;
    return {status: 200, body: toJson({error_code: error.code, error_message: error.message})};
  }
}

/**
 * There are two envelopes: the outer code is 0 even when the inner one tells of an error.
 */
const seal = (key: string, answer: object) => ({error_code: 0, data: encryptZaloData(key, toJson(answer))});

/** Sealed fields stand in the address or in a form; an upload brings its file in the body. */
function readRequest(request: ZaloHttpRequest, query: URLSearchParams, key: string | undefined) {
  const body = Buffer.from(request.bodyBase64 ?? request.bodyText ?? '', request.bodyBase64 ? 'base64' : 'utf8');
  // The address goes first; the body is read as a form only when the address has no `params`.
  const sealed = query.get('params') ?? new URLSearchParams(body.toString()).get('params');
  return {fields: key ? openFields(key, sealed) : (parseRecord(body.toString()) ?? {}), file: readFilePart(body)};
}

function openFields(key: string, sealed: string | null): Fields {
  try {
    // Missing `params` count as no fields, while a seal that does not open is refused.
    return parseRecord(sealed ? decryptZaloJson(key, sealed) : {}) ?? {};
  } catch {
    throw new Refusal(111, 'The request cannot be opened');
  }
}

/** Of a body with one part: its first line is repeated at the end. */
function readFilePart(body: Buffer) {
  const headEnd = body.indexOf('\r\n\r\n');
  // Without a blank line `headEnd` is -1; the limit of 0 then gives an empty head and so an empty
  // type.
  const head = body.toString('utf8', 0, Math.max(0, headEnd));
  const [boundary = ''] = head.split('\r\n', 1);
  const type = /^Content-Type: (.+)$/im.exec(head)?.[1] ?? '';
  // After a first line `--abc` the file ends before the last `\r\n--abc--`. Searching from the end
  // keeps line breaks within the file intact.
  return {type, bytes: body.subarray(headEnd + 4, body.lastIndexOf(`\r\n${boundary}--`))};
}

/** Recordings are for those who are signed in. */
function giveFile(file: {type: string; bytes: Uint8Array} | undefined, session: Session | undefined): Answer {
  if (!file) return {status: 404, body: ''};
  if (file.type.startsWith('audio/') && !session) return {status: 401, body: ''};
  return {status: 200, type: file.type, body: file.bytes};
}

const headerOf = ({headers = {}}: ZaloHttpRequest, name: string) => getHeaderCaseInsensitive(headers, name) ?? '';
