import type {Readable} from '../base/watch';
import type {Connection} from './connection';
import type {ZaloStatus} from './status';
import {ON_ITS_WAY, type ZaloDeps} from './zalo-state';

/** After so long a driver would rather write into the group himself. */
const PATIENCE_MS = 8000;

/**
 * A driver opens the app and taps the ride that he came for, while the login is still on its way. Ends once the groups'
 * history is there, which tells whether the ride is free, or when there is no use in waiting.
 */
export const createLineWait = (
  {life, online, state, on}: ZaloDeps,
  {signedInClient, whenCaughtUp}: Connection,
  status: Readable<ZaloStatus>,
) =>
  function awaitLine(): Promise<void> {
    const connectionState = () => state.getState().telemetry.connectionState;
    // Some networks let the messenger's page through and never the line: then the page answers at once.
    const mayCome = ON_ITS_WAY.has(connectionState()) && !status.getState().zaloDisconnectConfirmed;
    if (signedInClient() || !mayCome || !online.isDeviceOnline()) return Promise.resolve();
    return new Promise(resolve => {
      const end = () => {
        for (const stop of stops) stop();
        resolve();
      };
      const stops = [
        life.after(PATIENCE_MS, end),
        life.add(on('history', ([message]) => message?.threadType === 'GROUP' && whenCaughtUp(end))),
        life.add(
          state.subscribe(() => ON_ITS_WAY.has(connectionState()) || connectionState() === 'CONNECTED' || end()),
        ),
        life.add(online.state.subscribe(() => online.isDeviceOnline() || end())),
      ];
    });
  };
