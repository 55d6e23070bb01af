import {
  boolean,
  finite,
  type Guard,
  given,
  isRecord,
  listOf,
  map,
  oneOf,
  only,
  or,
  positive,
  rawText,
  record,
  settings,
  text,
} from '../base/guards';
import {nameKey} from '../base/name-key';
import {DEFAULT_DISPATCH_BASE_URL, normalizeServerHttpUrl} from '../base/server-address';
import type {CustomCorridorPlace} from '../core/geo/corridor-geometry';
import {addBlockedIds, type BlockedSender, readBlockedSenders} from './blocked-senders';
import {sanitizePersistedBookedSlots} from './booked-slots';
import {normalizeBroadcastDrafts, normalizeBroadcastPresets, readLeftWriting} from './broadcast-records';
import {readLastAccount, sanitizePersistedCloudSession} from './cloud-session';
import {generatePersistentDeviceId} from './device-id';
import {normalizeAutoAcceptDelayMs, readAudioSettings, readUiSettings} from './display-settings';
import {normalizeCustomCorridorPlaces, normalizeLocationClusters, withoutBuiltInCopies} from './driver-places';
import {DEFAULT_TRAFFIC_SETTINGS, normalizeDriverProfile, normalizeTrafficSettings} from './driver-settings';
import {type GroupRule, readGroupRule} from './group-rules';
import {readLiveCorridor} from './live-corridor';
import {normalizeCustomReplyTemplates, normalizeReplyTemplates} from './reply-templates';
import {isRecentRide, MAX_RIDE_HISTORY, sanitizePersistedRideHistory} from './ride-history';
import {isNamedFilter, normalizeAutoAcceptAcceptedCounts, normalizePersistedRouteFilter} from './route-filters';
import {normalizeGlobalRejectKeywords, normalizePinnedCardIds, normalizeSelectedZaloGroupIds} from './text-lists';

/** Everything that the app remembers from one start to the next, but for the chats and what it can fetch again. */
export interface AppState extends ReturnType<typeof readAppState> {}

/** A whole state out of any stored record: what is missing or damaged gets its default. */
export function readAppState(stored: Record<string, unknown>, now = Date.now()) {
  const state = fieldsAt(now)(stored);
  const {filters, rideHistory, cloudSession, uiSettings, driverProfile, locationClusters} = state;
  const groupRules = withMutedGroups(state.groupRules, state.blockedGroupNames);
  const usedBefore =
    rideHistory.length > 0 ||
    filters.length > 1 ||
    groupRules.length > 0 ||
    cloudSession !== null ||
    Boolean(stored.zaloDirectEnabled);
  return {
    ...state,
    groupRules,
    blockedSenders: withBlockedIds(state.blockedSenders, state.blockedSenderIds, now),
    driverProfile: has(stored.driverProfile, 'onboardingCompleted')
      ? driverProfile
      : {...driverProfile, onboardingCompleted: usedBefore},
    accountRead: state.accountRead ?? (state.lastCloudBackupAtMs === null ? 'nothing' : 'all'),
    autoAcceptDelayMs: has(stored, 'autoAcceptDelayMs') ? state.autoAcceptDelayMs : uiSettings.autoAcceptDelayMs,
    locationClusters: withoutBuiltInCopies(locationClusters, filters),
  };
}

export function createDefaultAppState(): AppState {
  const {customCorridorPlaces, ...state} = readAppState({});
  return state;
}

/** The screens change these lists as they like; they are written as they would load. */
export const tidyAppState = (state: AppState): AppState => ({
  ...state,
  ...tidyFields(state),
  rideHistory: state.rideHistory.slice(0, MAX_RIDE_HISTORY),
});

/** A new state has none. */
const customCorridorPlaces: Guard<CustomCorridorPlace[] | undefined> = normalizeCustomCorridorPlaces;

const tidied = {
  filters: listOf(stored => (isNamedFilter(stored) ? normalizePersistedRouteFilter(stored) : undefined)),
  /** The groups that the driver watches. */
  selectedZaloGroupIds: normalizeSelectedZaloGroupIds,
  customReplyTemplates: normalizeCustomReplyTemplates,
  broadcastPresets: normalizeBroadcastPresets,
  broadcastDrafts: normalizeBroadcastDrafts,
  lastBroadcastGroupIds: normalizeSelectedZaloGroupIds,
  locationClusters: normalizeLocationClusters,
  customCorridorPlaces,
  pinnedCardIds: normalizePinnedCardIds,
  autoAcceptAcceptedCounts: normalizeAutoAcceptAcceptedCounts,
};
const tidyFields = settings(tidied);

const fieldsAt = (now: number) =>
  settings({
    schemaVersion: (): 1 => 1,
    deviceId: (id: unknown) => goodDeviceId(id) ?? generatePersistentDeviceId(),
    ...tidied,
    /** What the watched groups are called: the phone's notifications tell no ids, and go on when the messenger is signed out. */
    watchedGroupNames: listOf(record({groupId: text(), groupName: text()}, 'groupId', 'groupName')),
    disabledFilterIds: listOf(rawText()),
    /** The names of the muted groups and the ids of the blocked posters: `groupRules` and `blockedSenders` have them, too. */
    blockedGroupNames: listOf(rawText()),
    blockedSenderIds: listOf(text()),
    blockedSenders: (senders: unknown) => readBlockedSenders(senders, now),
    groupRules: listOf(readGroupRule),
    bookedSlots: sanitizePersistedBookedSlots,
    driverProfile: normalizeDriverProfile,
    uiSettings: readUiSettings,
    audioSettings: readAudioSettings,
    /** The app's own server, and whether rides come from there too. */
    dispatchSettings: settings({
      enabled: given(false),
      serverUrl: or(map(text(), normalizeServerHttpUrl), DEFAULT_DISPATCH_BASE_URL),
    }),
    cloudSession: sanitizePersistedCloudSession,
    /** Whose filters and rides the phone holds. Null: they are of the driver who is signed in, or never were of any account. */
    lastAccount: readLastAccount,
    /** Rides that the phone's other drivers have written to pass on: theirs again when they come back. */
    leftWriting: readLeftWriting,
    /** When the backup was made that the account holds, as far as this phone knows: that is how it knows it again. */
    lastCloudBackupAtMs: or(positive, null),
    /** The account has all rides that the driver had taken here by then. */
    ridesSavedAtMs: or(finite, 0),
    /**
     * How much of what the account holds has come to this phone since the login: its backup, then the groups and
     * senders too. "unreadable": the driver asked for a backup that the app cannot read.
     */
    accountRead: oneOf('nothing', 'backup', 'unreadable', 'all'),
    /** Something of it has changed since the last one. */
    isBackupDue: or(boolean, false),
    zaloDirectEnabled: or(boolean, true),
    /** The messenger account that the app may take rides for by itself. Empty: the next one to connect. */
    acceptsAs: or(text(), ''),
    trafficVoiceEnabled: given(true),
    /** Kept equal to the one of uiSettings, which goes first. */
    autoAcceptDelayMs: normalizeAutoAcceptDelayMs,
    globalRejectKeywords: normalizeGlobalRejectKeywords,
    replyTemplates: normalizeReplyTemplates,
    trafficSettings: (traffic: unknown) => ({...DEFAULT_TRAFFIC_SETTINGS, ...normalizeTrafficSettings(traffic)}),
    liveCorridor: (corridor: unknown) => readLiveCorridor(corridor, now),
    /** What the server last told about itself; its client knows the fields. */
    remoteAppConfig: (config: unknown) => (typeof config === 'object' ? config : null),
    dismissedAnnouncementUpdatedAtMs: or(finite, 0),
    /** Newest first. */
    rideHistory: sanitizePersistedRideHistory,
    /** What posters have written to the driver of rides that he has to drive, and he has not seen yet. */
    unseenNotices: listOf(
      record(
        {msgId: rawText(), threadId: text(), senderName: rawText(), text: text(), timestampMs: finite},
        ...(['msgId', 'threadId', 'senderName', 'text', 'timestampMs'] as const),
      ),
    ),
    /** As they stood in the driver's book until he deleted them: the next post of such a ride is not answered. */
    struckOutRides: (rides: unknown) => sanitizePersistedRideHistory(rides).filter(ride => isRecentRide(ride, now)),
  });

const goodDeviceId = only(rawText(), id => id.trim().length >= 8);

const has = (stored: unknown, field: string) => isRecord(stored) && field in stored;

/** A muted group may be stored by its name alone. */
function withMutedGroups(rules: GroupRule[], names: string[]): GroupRule[] {
  const all = [...rules];
  const known = new Set(rules.map(rule => rule.groupName.toLowerCase()));
  for (const groupName of names) {
    const key = groupName.toLowerCase();
    if (!known.has(key)) all.push({groupName, mode: 'MUTED'});
    known.add(key);
  }
  return all;
}

/** What stands for an id may be the name of a sender who is there already. */
function withBlockedIds(senders: BlockedSender[], ids: string[], now: number): BlockedSender[] {
  const names = new Set(senders.map(sender => nameKey(sender.displayName)));
  const unnamed = ids.filter(id => !names.has(nameKey(id)));
  return addBlockedIds(senders, unnamed, now);
}
