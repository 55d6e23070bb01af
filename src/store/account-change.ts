import {type AppState, createDefaultAppState} from './app-state';
import type {BackedUp} from './backup-document';
import type {BroadcastDraft} from './broadcast-records';
import type {UiSettings} from './display-settings';
import {actedAtMs, isTaken} from './ride-history';
import type {RideRecord} from './ride-record';

type LastAccount = NonNullable<AppState['lastAccount']>;

/** The phone keeps what the driver had on it, and notes whose it is. */
export function signOut(state: AppState): AppState {
  const {cloudSession, lastAccount, ridesSavedAtMs: backedUpAtMs, acceptsAs: messengerId} = state;
  if (!cloudSession) return state;
  const {id, displayName} = cloudSession.user;
  // Who signed in for a moment has left nothing: all is still of the one before him.
  const left = lastAccount ?? {id, displayName, backedUpAtMs, untilMs: Date.now(), messengerId};
  return {...state, cloudSession: null, lastAccount: left};
}

/** What the account holds has yet to be read. For who is back on his own phone it may still be what this phone knows. */
export function signIn(before: AppState, cloudSession: AppState['cloudSession']): AppState {
  const {lastAccount, ...state} = signOut(before);
  const isBack = lastAccount !== null && lastAccount.id === cloudSession?.user.id && state.accountRead === 'all';
  return {
    ...state,
    cloudSession,
    lastAccount: lastAccount && {...lastAccount, untilMs: Date.now()},
    lastCloudBackupAtMs: isBack ? state.lastCloudBackupAtMs : null,
    ridesSavedAtMs: isBack ? lastAccount.backedUpAtMs : 0,
    accountRead: 'nothing',
    isBackupDue: false,
  };
}

/** The driver who has left his things on the phone, where another one is signed in now. */
export const findOtherDriver = ({cloudSession, lastAccount}: AppState) =>
  cloudSession && lastAccount && lastAccount.id !== cloudSession.user.id ? lastAccount : null;

/** Whether the ride came or was taken after the last driver, whose things are still on the phone. */
const isSince = ({receivedAtMs, sentAcceptAtMs = 0}: RideRecord, {untilMs}: LastAccount) =>
  Math.max(receivedAtMs, sentAcceptAtMs) > untilMs;

/** What another driver has left: whether anything, and whether customers and income that would be gone with the phone. */
export function lookAtLeft(state: AppState, other: LastAccount) {
  const {filters, blockedSenders, bookedSlots, broadcastDrafts, rideHistory} = state;
  const rides = rideHistory.filter(ride => isTaken(ride) && !isSince(ride, other));
  return {
    isAny: [filters, blockedSenders, bookedSlots, broadcastDrafts, rides].some(({length}) => length > 0),
    hasUnsavedRides: rides.some(ride => actedAtMs(ride) > other.backedUpAtMs),
  };
}

/**
 * Without what another driver has chosen for himself, as on a new phone. How the phone looks and sounds stays, and so does
 * the road that it follows, but nothing is answered along it.
 */
export function withoutDriver(state: AppState, other: LastAccount): AppState {
  const fresh = createDefaultAppState();
  const rideHistory = state.rideHistory.filter(ride => isSince(ride, other));
  const kept = new Set(rideHistory.map(({id}) => id));
  return {
    ...state,
    ...pick(fresh, OF_DRIVER),
    uiSettings: {...state.uiSettings, ...pick(fresh.uiSettings, SETTINGS_OF_DRIVER)},
    liveCorridor: state.liveCorridor && {...state.liveCorridor, autoAccept: false},
    acceptsAs: fresh.acceptsAs,
    rideHistory,
    bookedSlots: state.bookedSlots.filter(({cardId = ''}) => kept.has(cardId)),
  };
}

/**
 * The drafts of the last driver tell of his customers, and no backup holds them: they wait until he comes back. What this one
 * has left on the phone is there again.
 */
export function changeWriter(state: AppState, other: LastAccount): AppState {
  const own = findLeftWriting(state);
  const isOfOther = ({createdAtMs}: BroadcastDraft) => createdAtMs <= other.untilMs;
  return {
    ...state,
    broadcastDrafts: [...state.broadcastDrafts.filter(draft => !isOfOther(draft)), ...(own?.drafts ?? [])],
    leftWriting: [
      {accountId: other.id, drafts: state.broadcastDrafts.filter(isOfOther)},
      ...state.leftWriting.filter(left => left !== own),
    ],
  };
}

const findLeftWriting = ({cloudSession, leftWriting}: AppState) =>
  leftWriting.find(({accountId}) => accountId === cloudSession?.user.id);

const pick = <T>(from: T, fields: readonly (keyof T)[]) => Object.fromEntries(fields.map(name => [name, from[name]]));

const OF_DRIVER = [
  'driverProfile',
  'filters',
  'disabledFilterIds',
  'locationClusters',
  'globalRejectKeywords',
  'groupRules',
  'blockedGroupNames',
  'blockedSenders',
  'blockedSenderIds',
  'replyTemplates',
  'broadcastPresets',
] as const satisfies (keyof BackedUp)[];

const SETTINGS_OF_DRIVER = [
  'driverMentionAliases',
  'quickAutoAcceptSnapshot',
  'defaultReplyText',
  'defaultReplyTemplateId',
  'pauseUntilMs',
] as const satisfies (keyof UiSettings)[];
