import {msSince} from '../../base/monotonic-time';
import {isExplicitAuthExpiryCode} from '../line/connection-guard';
import {buildQueryUrl} from '../messages/outgoing-payloads';
import {bytesToBase64} from '../wire/bytes';
import {ZALO_DESKTOP_CHROME_UA, ZALO_WEB_ENDPOINTS} from '../wire/endpoints';
import {getZaloErrorMessageVi, messageOf, ZaloDirectError, type ZaloErrorCode} from '../wire/errors';
import {parseJsonPreservingLargeIds} from '../wire/large-id-json';
import {decryptZaloJson, encryptZaloData} from '../wire/protocol-codec';
import {asRecord, asString, getHeaderCaseInsensitive} from '../wire/raw-values';
import {OPERATION} from '../wire/wire-names';
import type {ClientContext} from './client-context';
import type {ZaloHttpRequest, ZaloHttpResponse} from './transport';

interface ApiCall {
  /** Names the call in error texts, and says whether it may log the driver out. */
  label: string;
  /** The service's address with the operation's path. */
  url: string;
  query?: QueryFields;
  /** Leaves sealed with the session key, as "params". */
  payload?: object;
  /** Called when the request leaves: of a call that failed before, the messenger has seen nothing. */
  onSending?: () => void;
}
type QueryFields = Record<string, string | number | undefined>;

/** What became of an operation that never throws. */
export type ZaloActionResult<Fields = object> = ({ok: true; latencyMs: number} & Fields) | ZaloActionFailure;

interface ZaloActionFailure {
  ok: false;
  errorCode: ZaloErrorCode;
  /** The messenger's own number of the error. */
  apiErrorCode?: number | undefined;
  error: string;
  userMessageVi: string;
  latencyMs: number;
}

/** Requests that the messenger answers in the session's name. All give the result that the answer holds, or throw. */
export class ApiCalls {
  private readonly context: ClientContext;

  constructor(context: ClientContext) {
    this.context = context;
  }

  get(call: ApiCall): Promise<unknown> {
    return this.run(call, params => ({method: 'GET', url: this.buildUrl(call.url, {...call.query, params})}));
  }

  postForm(call: ApiCall): Promise<unknown> {
    return this.run(call, (params = '') => ({
      method: 'POST',
      url: this.buildUrl(call.url, call.query),
      headers: {'Content-Type': 'application/x-www-form-urlencoded'},
      bodyText: `params=${encodeURIComponent(params)}`,
    }));
  }

  /** The body is the file; the payload that tells about it goes into the address. */
  postMultipart(call: ApiCall, boundary: string, body: Uint8Array): Promise<unknown> {
    return this.run(call, params => ({
      method: 'POST',
      url: this.buildUrl(call.url, {...call.query, params}),
      headers: {'Content-Type': `multipart/form-data; boundary=${boundary}`},
      bodyBase64: bytesToBase64(body),
    }));
  }

  private async run(call: ApiCall, makeRequest: (params?: string) => ZaloHttpRequest): Promise<unknown> {
    const {zpwEnk} = this.context.requireLoginInfo();
    const request = makeRequest(call.payload && encryptZaloData(zpwEnk, JSON.stringify(call.payload)));
    call.onSending?.();
    return this.unwrapEncryptedApiResponse(await this.performHttpRequest(request), zpwEnk, call.label);
  }

  buildUrl(url: string, query: QueryFields = {}): string {
    return buildQueryUrl(url, query, {ver: this.context.apiVersion, type: this.context.apiType});
  }

  /** The login names the addresses; a service that it does not know is the web service itself. */
  getServiceBaseUrl(service: string, fallbackService = service): string {
    const {serviceMap} = this.context.requireLoginInfo();
    return serviceMap.get(service)?.[0] ?? serviceMap.get(fallbackService)?.[0] ?? ZALO_WEB_ENDPOINTS.wpaBase;
  }

  /** Every answer, whatever it says, also tells the time. */
  async performHttpRequest(request: ZaloHttpRequest): Promise<ZaloHttpResponse> {
    const headers = {
      Accept: 'application/json, text/plain, */*',
      Referer: `${ZALO_WEB_ENDPOINTS.chatOrigin}/`,
      ...this.sessionHeaders(),
      ...request.headers,
    };
    const response = await this.context.transport.httpRequest({...request, headers});
    const date = getHeaderCaseInsensitive(response.headers, 'date');
    this.context.clockOffset.recordHttpDateHeader(date, response.latencyMs);
    return response;
  }

  /** The messenger knows the session from a browser. */
  sessionHeaders(): Record<string, string> {
    const {cookies, userAgent} = this.context.credentials;
    return {
      'Accept-Language': 'vi-VN,vi;q=0.9,en;q=0.8',
      Cookie: cookies,
      Origin: ZALO_WEB_ENDPOINTS.chatOrigin,
      'User-Agent': userAgent || ZALO_DESKTOP_CHROME_UA,
    };
  }

  /** An answer has two layers, the inner one sealed, and each may report an error. */
  private unwrapEncryptedApiResponse(response: ZaloHttpResponse, sessionKey: string, label: string): unknown {
    const envelope = this.parseOuterEnvelope(response, label);
    const {data} = envelope;
    if (typeof data !== 'string' || data === '') return data ?? envelope;
    const inner = this.readRecord(() => decryptZaloJson(sessionKey, data), {
      unreadable: `${label} failed to decrypt JSON payload`,
      noRecord: `${label} returned non-object decrypted payload`,
    });
    this.checkErrorCode(inner, label, response.status, 'inner ');
    return inner.data ?? inner;
  }

  parseOuterEnvelope({status, bodyText}: ZaloHttpResponse, label: string): Record<string, unknown> {
    // A login changes nothing in a chat. Of the rest nobody knows whether the messenger did it.
    const userMessageVi = label === OPERATION.login ? undefined : getZaloErrorMessageVi('UNKNOWN');
    if (this.context.disposed) {
      throw new ZaloDirectError('DISPOSED', `${label} aborted: client disposed`, {userMessageVi});
    }
    if (status < 200 || status > 299) {
      const message = `${label} HTTP ${status}`;
      if (isExplicitAuthExpiryCode(status)) throw this.expireSession(message, {httpStatus: status});
      // After a network error the app tries another way, and sends even more.
      throw new ZaloDirectError(status === 429 ? 'RATE_LIMITED' : 'NETWORK', message, {
        httpStatus: status,
        ...(!isRefusal(status) && {userMessageVi}),
      });
    }
    const envelope = this.readRecord(() => parseJsonPreservingLargeIds(bodyText), {
      unreadable: `${label} returned invalid JSON`,
      noRecord: `${label} returned non-object JSON`,
    });
    this.checkErrorCode(envelope, label, status);
    return envelope;
  }

  private readRecord(read: () => unknown, messages: {unreadable: string; noRecord: string}) {
    let value: unknown;
    try {
      value = read();
    } catch {
      throw new ZaloDirectError('INVALID_RESPONSE', messages.unreadable);
    }
    const record = asRecord(value);
    if (!record) throw new ZaloDirectError('INVALID_RESPONSE', messages.noRecord);
    return record;
  }

  /** Only a number is an error code. */
  private checkErrorCode(answer: Record<string, unknown>, label: string, status: number, layer: '' | 'inner ' = '') {
    const errorCode = answer.error_code;
    if (typeof errorCode !== 'number' || errorCode === 0) return;
    const message = asString(answer.error_message) || `${label} ${layer}error_code=${errorCode}`;
    const details = {errorCode, httpStatus: layer ? undefined : status};
    const isExpired = this.context.connectionGuard.classifyHttpError(status, errorCode, message) === 'QR_EXPIRED';
    if (isExpired && this.shouldTransitionToQrExpired(label, status, errorCode)) {
      throw this.expireSession(message, details);
    }
    throw new ZaloDirectError('API_ERROR', message, details);
  }

  /** While messages still arrive, the mere wording of a side call's error does not log the driver out. */
  private shouldTransitionToQrExpired(label: string, status: number, errorCode: number): boolean {
    if (isExplicitAuthExpiryCode(status, errorCode)) return true;
    return !NON_AUTH_HELPER_OPERATIONS.has(label) || !this.context.socket.isWsConnected();
  }

  /** The driver must log in again: ends the connection too, and gives the error to throw. */
  expireSession(message: string, details?: {errorCode?: number; httpStatus?: number | undefined}): ZaloDirectError {
    this.context.socket.transitionToQrExpired(message);
    return new ZaloDirectError('QR_EXPIRED', message, details);
  }
}

/** Nothing was done. Any other error may be a gateway's, which lost the answer and not the request. */
export const isRefusal = (httpStatus: number): boolean => httpStatus >= 400 && httpStatus <= 499;

const NON_AUTH_HELPER_OPERATIONS = new Set<string>([
  OPERATION.stickerDetail,
  OPERATION.photoUpload,
  OPERATION.photoSend,
  OPERATION.voiceUpload,
  OPERATION.voiceSend,
  OPERATION.reaction,
  OPERATION.delete,
  OPERATION.recall,
  OPERATION.profiles,
]);

/** Errors whose own text tells the driver more than that the operation failed. */
export const TELLING_CODES: ReadonlySet<ZaloErrorCode> = new Set([
  'QR_EXPIRED',
  'NETWORK',
  'RATE_LIMITED',
  'INVALID_INPUT',
  'DISPOSED',
  'DUPLICATE_CONNECTION',
]);

/** The start is of `monotonicNowMs`. */
export function formatActionFailure(error: unknown, defaultTextVi: string, startMs: number): ZaloActionFailure {
  const known = error instanceof ZaloDirectError ? error : undefined;
  return {
    ok: false,
    errorCode: known?.code ?? 'UNKNOWN',
    apiErrorCode: known?.errorCode,
    error: messageOf(error),
    userMessageVi: known && TELLING_CODES.has(known.code) ? known.userMessageVi : defaultTextVi,
    latencyMs: msSince(startMs),
  };
}
