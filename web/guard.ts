import {signApiRequest} from '../peers/server/signature';
import type {PelmorGuard} from '../src/server/request-signature';
import {given} from './peer';

/** Signs with the key that the local server made. */
export const guard: PelmorGuard = {
  signApiRequest(...request) {
    if (!given.signingKey) throw new Error('No signing key');
    return signApiRequest(given.signingKey, Date.now(), ...request);
  },
};
