import {abortAfter} from '../base/abort-after';
import {buildSignedInit, type ServerRequest} from './request-signature';

interface SendOptions<T> {
  timeoutMs: number;
  /** For the app's own server. */
  signed: boolean;
  /** Has to be done in time too. */
  read: (response: Response) => T | Promise<T>;
}

/** Every request of this client. Fails when no answer came; a refusal is an answer. */
export const sendRequest = <T>(address: string, request: ServerRequest, {timeoutMs, signed, read}: SendOptions<T>) =>
  abortAfter(timeoutMs, async signal => {
    try {
      return await read(await fetch(address, {...(signed ? buildSignedInit(address, request) : request), signal}));
    } catch (error) {
      throw signal.aborted ? new Error('timeout') : error; // Of an abort each platform tells something else.
    }
  });

/** The data is undefined where the body is not JSON. */
export async function readJson(response: Response): Promise<{ok: boolean; status: number; data?: unknown}> {
  const {ok, status} = response;
  const body = await response.text();
  try {
    return {ok, status, data: JSON.parse(body)};
  } catch {
    return {ok, status};
  }
}

interface RequestParts {
  /** Sent as JSON, without the fields that are undefined. */
  body?: object;
  /** Of the driver's account. */
  token?: string | undefined;
  deviceId?: string | undefined;
}

export function makeRequest(method: string, {body, token, deviceId}: RequestParts = {}): ServerRequest {
  const [bearer, device] = [token?.trim(), deviceId?.trim()];
  const headers = {
    ...(body && {'Content-Type': 'application/json'}),
    ...(bearer && {Authorization: `Bearer ${bearer}`}),
    ...(device && {'X-Device-Id': device}),
  };
  return {method, headers, ...(body && {body: JSON.stringify(body)})};
}

/** Half an emoji would throw, and an apostrophe would be encoded only after the address was signed. */
export const encodeUrlPart = (text: string) =>
  encodeURIComponent(text.replace(/[\uD800-\uDFFF]/gu, '\uFFFD')).replaceAll("'", '%27');
