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

/** The account of the last driver who signed out here, and until when it knows his rides. */
export const readLastAccount = or(
  record({id: text(), displayName: rawText(), backedUpAtMs: finite}, 'id', 'displayName', 'backedUpAtMs'),
  null,
);
