import {abortAfter} from '../../base/abort-after';

/** The platform's HTTP client, or another in its place. */
export type WebFetch = (
  url: string,
  /**
   * A redirect would take the cookies along to another host. React Native's own `fetch` knows no `redirect` and follows
   * all the same: on a phone the source needs a client that does not.
   */
  request: WebRequest & {redirect: 'error'; signal: AbortSignal},
) => Promise<WebResponse>;

interface WebRequest {
  method: string;
  headers?: Record<string, string>;
  body?: string;
}

interface WebResponse {
  ok: boolean;
  status: number;
  json(): Promise<unknown>;
}

/** Fails when the answer has not come, and been read, in time. The body is null where it is not JSON. */
export const fetchJsonWithTimeout = (fetchImpl: WebFetch, url: string, request: WebRequest, timeoutMs = 15_000) =>
  abortAfter(timeoutMs, async signal => {
    const response = await fetchImpl(url, {...request, redirect: 'error', signal});
    const {ok, status} = response;
    return {ok, status, body: ok ? await readJson(response, signal) : null};
  });

async function readJson(response: WebResponse, signal: AbortSignal): Promise<unknown> {
  try {
    return await response.json();
  } catch (error) {
    if (signal.aborted) throw error;
    return null;
  }
}
