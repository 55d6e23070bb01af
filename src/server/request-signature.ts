import {findNativeModule} from '../base/native-module';

export interface ServerRequest {
  /** GET by default. */
  method?: string;
  headers?: Record<string, string>;
  body?: string;
}

/** The phone's module that proves to the server that a request comes from this app. */
export interface PelmorGuard {
  signApiRequest(method: string, pathAndQuery: string, body: string): ApiRequestSignature;
}

interface ApiRequestSignature {
  ts: string;
  nonce: string;
  sig: string;
  cert?: string;
}

let guard: Partial<PelmorGuard> | null = null;

/** In place of the phone's own, which is found at the first request. */
export function installPelmorGuardNative(module: Partial<PelmorGuard> | null): void {
  guard = module;
}

/** The request itself when it cannot be signed: the server decides what it does for those. */
export function buildSignedInit(address: string, request: ServerRequest): ServerRequest {
  const signature = signVpsApiRequestHeaders(request.method ?? 'GET', address, request.body);
  return 'X-Kz-Sig' in signature ? {...request, headers: {...request.headers, ...signature}} : request;
}

/** No headers without a whole signature. */
export function signVpsApiRequestHeaders(method: string, url: string, body = ''): Record<string, string> {
  try {
    guard ??= findNativeModule<PelmorGuard>('PelmorGuard');
    const signature = guard?.signApiRequest?.(method.toUpperCase(), extractPathAndQuery(url), body);
    if (!signature?.sig || !signature.ts || !signature.nonce) return {};
    const {ts, nonce, sig, cert} = signature;
    return {'X-Kz-Ts': ts, 'X-Kz-Nonce': nonce, 'X-Kz-Sig': sig, ...(cert && {'X-Kz-Cert': cert})};
  } catch {
    return {};
  }
}

/** As written: the server signs what it gets, letter by letter. */
export function extractPathAndQuery(url: string): string {
  const address = url.trim();
  if (address.startsWith('/')) return address;
  if (!address.includes('://')) return `/${address}`;
  return /:\/\/[^/]*(\/[^#]*)/.exec(address)?.[1] ?? '/';
}
