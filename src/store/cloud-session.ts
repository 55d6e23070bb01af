import {boolean, finite, or, rawText, record, text} from '../base/guards';

const user = record(
  {id: text(), phone: rawText(), displayName: rawText(), activeDeviceId: rawText(), sessionVersion: finite},
  'id',
  'phone',
  'displayName',
  'activeDeviceId',
  'sessionVersion',
);

/** The driver's account on the app's own server; without all of it he is signed out. */
export const sanitizePersistedCloudSession = or(
  record({token: text(), user, kickedPreviousDevice: boolean}, 'token', 'user'),
  null,
);

/** The driver who signed out here last. */
export const readLastAccount = or(
  record(
    {
      id: text(),
      displayName: rawText(),
      /** The last driver's account knows his rides until then. */
      backedUpAtMs: finite,
      /** What is on the phone since then is of the driver after him. */
      untilMs: finite,
      /** The last driver's messenger account; empty: he had linked none. */
      messengerId: or(rawText(), ''),
    },
    'id',
    'displayName',
    'backedUpAtMs',
    'untilMs',
  ),
  null,
);
