import {type AppState, createDefaultAppState} from './app-state';
import type {BackedUp} from './backup-document';
import {actedAtMs, isTaken} from './ride-history';

/** The phone keeps what the driver had on it, and notes whose it is. */
export function signOut(state: AppState): AppState {
  const {cloudSession, lastAccount, lastCloudBackupAtMs, isBackupDue} = state;
  if (!cloudSession) return state;
  const {id, displayName} = cloudSession.user;
  const backedUpAtMs = isBackupDue ? 0 : (lastCloudBackupAtMs ?? 0);
  // Who signed in for a moment has left nothing: all is still of the one before him.
  return {...state, cloudSession: null, lastAccount: lastAccount ?? {id, displayName, backedUpAtMs}};
}

/** The driver who has left his things on the phone, where another one is signed in now. */
export const findOtherDriver = ({cloudSession, lastAccount}: AppState) =>
  cloudSession && lastAccount && lastAccount.id !== cloudSession.user.id ? lastAccount : null;

/** Customers and income that would be gone with the phone. */
export const hasUnsavedRides = ({rideHistory, lastAccount}: AppState): boolean =>
  rideHistory.some(ride => isTaken(ride) && actedAtMs(ride) > (lastAccount?.backedUpAtMs ?? 0));

export const hasOwnThings = ({filters, blockedSenders, bookedSlots, rideHistory}: AppState): boolean =>
  filters.length > 0 || blockedSenders.length > 0 || bookedSlots.length > 0 || rideHistory.some(isTaken);

/** Without what a driver has chosen for himself, as on a new phone. How the phone looks and sounds stays. */
export function withoutDriver(state: AppState): AppState {
  const fresh = createDefaultAppState();
  const {driverMentionAliases, quickAutoAcceptSnapshot, defaultReplyText, defaultReplyTemplateId} = fresh.uiSettings;
  const answers = {driverMentionAliases, quickAutoAcceptSnapshot, defaultReplyText, defaultReplyTemplateId};
  return {
    ...state,
    ...Object.fromEntries(OF_DRIVER.map(field => [field, fresh[field]])),
    uiSettings: {...state.uiSettings, ...answers},
  };
}

const OF_DRIVER = [
  'filters',
  'disabledFilterIds',
  'locationClusters',
  'globalRejectKeywords',
  'groupRules',
  'blockedGroupNames',
  'blockedSenders',
  'blockedSenderIds',
  'bookedSlots',
  'rideHistory',
  'replyTemplates',
  'broadcastPresets',
] as const satisfies (keyof BackedUp)[];
