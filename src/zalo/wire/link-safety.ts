import {ALLOWED_ZALO_DOMAINS} from './endpoints';

/** Links that the driver's session may be sent to. */
export const isAllowedZaloHttpsUrl = (value: unknown): value is string => isAllowed(value, 'https:');
export const isAllowedZaloWssUrl = (value: unknown): value is string => isAllowed(value, 'wss:');

function isAllowed(value: unknown, protocol: string): boolean {
  const url = parseUrl(value, protocol);
  return (
    url !== undefined &&
    !hasUnsafeUrlAuthority(String(value)) &&
    !url.username &&
    !url.password &&
    isAllowedZaloHostname(url.hostname)
  );
}

export function isAllowedZaloHostname(hostname: string): boolean {
  const host = hostname.trim().toLowerCase().replace(/\.$/, '');
  return ALLOWED_ZALO_DOMAINS.some(domain => host === domain || (host.endsWith(`.${domain}`) && host[0] !== '.'));
}

/** "@" and "\" can make two parsers read two hosts out of one link. */
export function hasUnsafeUrlAuthority(url: string): boolean {
  const start = url.indexOf('://');
  const [authority = ''] = url.slice(start + 3).split(/[/?#]/, 1);
  return start < 0 || /[\\@]/.test(authority);
}

/** The link as written, by https; null: not the messenger's. */
export function normalizeAllowedZaloHttpsUrl(value: unknown): string | null {
  if (typeof value !== 'string') return null;
  const url = value.trim().replace(/^http:/i, 'https:');
  return isAllowedZaloHttpsUrl(url) ? url : null;
}

/** Enough for a link that is only stored and shown. */
export const isSafeHttpUrl = (value: unknown): value is string =>
  Boolean((parseUrl(value, 'https:') ?? parseUrl(value, 'http:'))?.hostname.trim());

export const firstSafeHttpUrl = (...values: unknown[]): string | undefined => values.find(isSafeHttpUrl)?.trim();

function parseUrl(value: unknown, protocol: string): URL | undefined {
  if (typeof value !== 'string') return undefined;
  const text = value.trim();
  if (!text.toLowerCase().startsWith(`${protocol}//`)) return undefined;
  try {
    const url = new URL(text);
    return url.protocol === protocol ? url : undefined;
  } catch {
    return undefined;
  }
}
