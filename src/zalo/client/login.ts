import {finite} from '../../base/guards';
import {withoutUndefined} from '../../base/without-undefined';
import {DEFAULT_ROTATE_ERROR_CODES} from '../line/connection-guard';
import {buildQueryUrl} from '../messages/outgoing-payloads';
import {ZALO_WEB_ENDPOINTS} from '../wire/endpoints';
import {messageOf, ZaloDirectError} from '../wire/errors';
import {parseJsonPreservingLargeIds} from '../wire/large-id-json';
import {isAllowedZaloHttpsUrl, isAllowedZaloWssUrl} from '../wire/link-safety';
import {createLoginEncryptedParams, decryptLoginResponse, getSignKey} from '../wire/protocol-codec';
import {asList, asNumber, asRecord, asString, firstNumber} from '../wire/raw-values';
import {FIELD, OPERATION, PATH} from '../wire/wire-names';
import type {ClientContext} from './client-context';

export interface ZaloLoginInfo {
  uid: string;
  /** Seals every request and answer of the session. */
  zpwEnk: string;
  /** Addresses for the socket, at least one. */
  zpwWs: readonly string[];
  /** The addresses of each service that has any. */
  serviceMap: ReadonlyMap<string, readonly string[]>;
  phonebookVersion: number;
  pingIntervalMs: number;
  /** Close codes after which the next address is tried. */
  rotateErrorCodes: readonly number[];
}

export class Login {
  private readonly context: ClientContext;

  constructor(context: ClientContext) {
    this.context = context;
  }

  async authenticate(): Promise<ZaloLoginInfo> {
    const {connectionGuard, credentials} = this.context;
    this.throwIfDisposed();
    if (!credentials.cookies || !credentials.imei) {
      throw new ZaloDirectError('INVALID_INPUT', 'The saved session lacks cookies or a device id');
    }
    connectionGuard.markAuthenticating();
    try {
      return await this.logIn();
    } catch (error) {
      // An expired session has already said so.
      if (connectionGuard.getState() === 'AUTHENTICATING') connectionGuard.markError(messageOf(error));
      throw error;
    }
  }

  private async logIn(): Promise<ZaloLoginInfo> {
    const {context} = this;
    const record = await this.requestLoginRecord();
    const zpwEnk = asString(record[FIELD.sessionKey]);
    const uid = asString(record.uid) || context.credentials.uid || '';
    if (!zpwEnk || !uid) throw context.api.expireSession('The login gave no session key or no account id');

    const zpwWs = listOfLinks(record[FIELD.websocketList], isAllowedZaloWssUrl);
    // It counts from here on: whoever answers a ride meanwhile needs no more than this.
    const loginInfo = this.keep({
      uid,
      zpwEnk,
      zpwWs: zpwWs.length > 0 ? zpwWs : [ZALO_WEB_ENDPOINTS.wsBase],
      serviceMap: readServiceMap(record[FIELD.serviceMap]),
      phonebookVersion: 0,
      pingIntervalMs: 25_000,
      rotateErrorCodes: DEFAULT_ROTATE_ERROR_CODES,
    });
    const serverInfo = this.fetchServerInfoSafe().then(found => {
      if (context.loginInfo === loginInfo) this.keep({...loginInfo, ...found});
    });
    await Promise.race([serverInfo, new Promise<void>(resolve => void setTimeout(resolve, SERVER_INFO_WAIT_MS))]);
    this.throwIfDisposed();
    return context.loginInfo ?? loginInfo;
  }

  private keep(loginInfo: ZaloLoginInfo): ZaloLoginInfo {
    const {connectionGuard, livenessMonitor} = this.context;
    this.context.loginInfo = loginInfo;
    connectionGuard.updateRotateErrorCodes(loginInfo.rotateErrorCodes);
    livenessMonitor.updateIntervals(loginInfo.pingIntervalMs);
    return loginInfo;
  }

  private async requestLoginRecord(): Promise<Record<string, unknown>> {
    const {api, apiType, apiVersion, clockOffset, connectionGuard, credentials, language, randomFn} = this.context;
    const {imei} = credentials;
    const ts = clockOffset.serverNowMs();
    const {params, enk} = createLoginEncryptedParams({
      type: apiType,
      imei,
      firstLaunchTime: ts,
      data: {computer_name: COMPUTER_NAME, imei, language, ts},
      randomFn,
    });
    const fields = {...params, type: apiType, client_version: apiVersion};
    const signkey = getSignKey(OPERATION.login, fields);
    const url = api.buildUrl(ZALO_WEB_ENDPOINTS.wpaBase + PATH.loginInfo, {...fields, signkey, nretry: 0});
    const response = await api.performHttpRequest({method: 'GET', url});

    const {status} = response;
    const {data} = api.parseOuterEnvelope(response, OPERATION.login);
    if (typeof data !== 'string' || !data) throw api.expireSession('The login answer is empty', {httpStatus: status});
    const answer = decryptLoginResponse(enk, data);
    if (!answer) throw api.expireSession('The login answer cannot be opened');
    const errorCode = answer.error_code;
    if (typeof errorCode === 'number' && errorCode !== 0) {
      const message = asString(answer.error_message) || `getLoginInfo error ${errorCode}`;
      const isExpired = connectionGuard.classifyHttpError(status, errorCode, message) === 'QR_EXPIRED';
      throw isExpired
        ? api.expireSession(message, {errorCode})
        : new ZaloDirectError('AUTH_FAILED', message, {errorCode});
    }
    return asRecord(answer.data) ?? answer;
  }

  /** The messenger's settings and its clock; the login does without what it cannot get. */
  async fetchServerInfoSafe(): Promise<Partial<ZaloLoginInfo>> {
    const {api, apiType, apiVersion, clockOffset, credentials} = this.context;
    const {imei} = credentials;
    const fields = {imei, type: apiType, client_version: apiVersion, computer_name: COMPUTER_NAME};
    try {
      const signkey = getSignKey(OPERATION.serverInfo, fields);
      const url = buildQueryUrl(ZALO_WEB_ENDPOINTS.wpaBase + PATH.serverInfo, {...fields, signkey});
      const {status, bodyText, latencyMs} = await api.performHttpRequest({method: 'GET', url});
      const data = asRecord(asRecord(parseJsonPreservingLargeIds(bodyText))?.data);
      if (!data || status < 200 || status > 299) return {};

      const serverTime = firstNumber(data[FIELD.firstServerTime], data.ts, data[FIELD.secondServerTime]);
      clockOffset.recordSample(toMilliseconds(serverTime), latencyMs);

      const outer = asRecord(data[FIELD.firstSettings]) ?? asRecord(data[FIELD.secondSettings]);
      const settings = asRecord(asRecord(outer?.[FIELD.nestedSettings])?.[FIELD.innermostSettings]);
      const pingIntervalMs = asNumber(settings?.[FIELD.pingInterval]);
      const codes = settings?.[FIELD.rotateCodeList];
      return withoutUndefined({
        pingIntervalMs: pingIntervalMs >= 5000 ? pingIntervalMs : undefined,
        rotateErrorCodes: Array.isArray(codes) ? codes.filter(code => finite(code) !== undefined) : undefined,
        phonebookVersion: asNumber(asRecord(data[FIELD.phonebook])?.[FIELD.phonebookVersion]),
      });
    } catch {
      return {};
    }
  }

  private throwIfDisposed(): void {
    if (this.context.disposed) throw new ZaloDirectError('DISPOSED', 'Zalo client was disconnected');
  }
}

const COMPUTER_NAME = 'Web';
/** What comes later is still taken. */
const SERVER_INFO_WAIT_MS = 3000;

const listOfLinks = (value: unknown, isAllowed: (link: unknown) => link is string): string[] =>
  asList(value).filter(isAllowed);

function readServiceMap(value: unknown): Map<string, string[]> {
  const services = Object.entries(asRecord(value) ?? {});
  const allowed = services.map(([name, links]) => [name, listOfLinks(links, isAllowedZaloHttpsUrl)] as const);
  return new Map(allowed.filter(([, links]) => links.length > 0));
}

/** Some answers count seconds. 0: no time that can be true. */
function toMilliseconds(time = 0): number {
  if (time > 1e12) return time;
  return time > 1e9 ? time * 1000 : 0;
}
