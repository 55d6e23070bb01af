import {isRecord} from '../../base/guards';
import {bytesToBase64} from '../wire/bytes';
import {decryptZaloJson, encryptZaloData} from '../wire/protocol-codec';
import {SERVICE} from '../wire/wire-names';
import {ClientContext} from './client-context';
import type {ZaloDirectClientOptions} from './client-records';
import type {ZaloDirectTransport} from './transport';

export interface ServiceCall {
  path: string;
  query: URLSearchParams;
  fields: Record<string, unknown>;
}

/** The files have an address of their own. */
const SERVICE_MAP = new Map([[SERVICE.file, ['https://file.zalo.example']]]);

/**
 * For tests: a client that is logged in, and the calls that reach the messenger. What `answer` gives is the result of
 * the call; with a status it is the whole response, and a throw cuts the line.
 */
export function logIn(answer: (call: ServiceCall) => unknown, options: ZaloDirectClientOptions = {}) {
  const zpwEnk = bytesToBase64(new Uint8Array(32).fill(7));
  const calls: ServiceCall[] = [];
  const transport: ZaloDirectTransport = {
    async httpRequest({url, bodyText}) {
      const {pathname, searchParams} = new URL(url);
      const params = bodyText ? new URLSearchParams(bodyText).get('params') : searchParams.get('params');
      const fields = params ? decryptZaloJson(zpwEnk, params) : {};
      const call = {path: pathname, query: searchParams, fields: isRecord(fields) ? fields : {}};
      calls.push(call);
      const data = await answer(call);
      const response = {status: 200, headers: {}, latencyMs: 0};
      if (isRecord(data) && 'status' in data) return {...response, bodyText: '', ...data};
      const sealed = encryptZaloData(zpwEnk, JSON.stringify({error_code: 0, data}));
      return {...response, bodyText: JSON.stringify({error_code: 0, data: sealed})};
    },
    wsConnect: () => Promise.reject(new Error('No socket here')),
    wsSend() {},
    wsClose() {},
    downloadAudioBase64: async () => ({ok: false}),
  };
  const context = new ClientContext({cookies: 'session=1', imei: 'phone-1'}, transport, options);
  context.loginInfo = {
    uid: 'driver',
    zpwEnk,
    zpwWs: ['wss://ws1.zalo.example'],
    serviceMap: SERVICE_MAP,
    phonebookVersion: 1,
    pingIntervalMs: 25_000,
    rotateErrorCodes: [],
  };
  return {context, calls};
}
