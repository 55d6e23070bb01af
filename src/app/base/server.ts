import {lastOnly, remember} from '../../base/remember';
import {normalizeServerHttpUrl} from '../../base/server-address';
import {CloudClient} from '../../server/cloud-client';
import type {Saved} from './saved';

/** The app's own server, wherever the driver's settings say that it is. */
export function createServer(saved: Saved) {
  const clientFor = remember(lastOnly<string, CloudClient>(), address => new CloudClient(address));
  const baseUrl = () => normalizeServerHttpUrl(saved.getState().dispatchSettings.serverUrl);
  return {
    baseUrl,
    /** The same one until the address changes. */
    cloudClient: () => clientFor(baseUrl()),
    /** Of the driver's account; undefined while he is signed out. */
    token: () => saved.getState().cloudSession?.token,
  };
}
