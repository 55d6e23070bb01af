/** The page is served by the app's own server; the phone's build gets its address here. */
const {location} = globalThis as {location?: {origin?: string}};
const pageOrigin = location?.origin?.startsWith('http') ? location.origin : undefined;

export const DEFAULT_DISPATCH_BASE_URL = pageOrigin ?? 'https://server.quillbern.example';

/** Where the server has been before. Phones keep its address, and no screen changes it: add the old one when it moves. */
const FORMER_HOSTS = new Set(['server.quillbern.example']);

/** Finds roads when the own server cannot. */
export const PUBLIC_ROUTE_SERVICE_URL = pageOrigin ? `${pageOrigin}/osrm` : 'https://routes.quillbern.example';

/** The driver may leave out the scheme. */
export function normalizeServerHttpUrl(address: string): string {
  const base = trimAddress(address);
  const [, host = ''] = /^https?:\/\/([^/:]+)(?::\d+)?$/i.exec(base) ?? [];
  if (!base || FORMER_HOSTS.has(host.toLowerCase())) return DEFAULT_DISPATCH_BASE_URL;
  return /^https?:\/\//.test(base) ? base : `https://${base}`;
}

/** Without the slashes at its end, so that a path can follow. */
export const trimAddress = (address: string): string => address.trim().replace(/(?<!\/)\/+$/, '');

export const deriveDispatchWsUrl = (address: string): string =>
  `${normalizeServerHttpUrl(address).replace(/^http/, 'ws')}/ws/trips`;
