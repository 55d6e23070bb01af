import {ALLOWED_ZALO_DOMAINS, ZALO_WEB_ENDPOINTS} from '../../src/zalo/wire/endpoints';

export type Host = keyof typeof HOSTS;

export const addressOf = (host: Host, scheme = 'https'): string => `${scheme}://${HOSTS[host]}`;

/** All others are unknown, so that nothing leaves the machine. */
export function resolveHost(url: URL, scheme: 'https' | 'wss'): Host {
  for (const host of Object.keys(HOSTS) as Host[]) if (url.origin === addressOf(host, scheme)) return host;
  throw new Error(`Unable to resolve host "${url.hostname}"`);
}

const [domain] = ALLOWED_ZALO_DOMAINS;
const {idBase, wpaBase, stickerBase, wsBase} = ZALO_WEB_ENDPOINTS;
const HOSTS = {
  // These the client knows by itself,
  id: new URL(idBase).hostname,
  wpa: new URL(wpaBase).hostname,
  sticker: new URL(stickerBase).hostname,
  ws1: new URL(wsBase).hostname,
  // and these the login tells it.
  ws2: `ws2.${domain}`,
  group: `group.${domain}`,
  user: `user.${domain}`,
  file: `file.${domain}`,
  profile: `profile.${domain}`,
  reaction: `reaction.${domain}`,
  media: `media.${domain}`,
};
