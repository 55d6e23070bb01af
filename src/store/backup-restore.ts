import {nameKey} from '../base/name-key';
import type {AppState} from './app-state';
import {type BackedUp, chooseRides} from './backup-document';
import type {importConfigJson} from './backup-import';
import {readBlockedSenders} from './blocked-senders';
import {normalizeUiAutoAcceptDelayMs} from './display-settings';
import {normalizeDriverProfile, normalizeTrafficSettings} from './driver-settings';
import {findOwnRule} from './group-rules';
import {joinRideHistories} from './ride-history';
import {listClusterIds} from './route-filters';

export type Backup = ReturnType<typeof importConfigJson>;

/**
 * The phone as the backup knows it. What the backup does not tell stays, and so do the rides that only the phone knows
 * and the people whom the driver has blocked since.
 */
export function restoreBackup(state: AppState, backup: Backup): AppState {
  const {filters, uiSettings, audioSettings, trafficSettings, autoHudOnNavigate, locationClusters = []} = backup;
  const autoAcceptDelayMs = normalizeUiAutoAcceptDelayMs(
    uiSettings?.autoAcceptDelayMs ?? backup.autoAcceptDelayMs ?? state.uiSettings.autoAcceptDelayMs,
  );
  const rideHistory = backup.rideHistory ? joinRideHistories(state.rideHistory, backup.rideHistory) : state.rideHistory;
  const driverProfile = normalizeDriverProfile(backup.driverProfile ?? state.driverProfile);
  const restored: BackedUp = {
    filters,
    disabledFilterIds: backup.disabledFilterIds,
    blockedGroupNames: backup.blockedGroupNames,
    blockedSenderIds: backup.blockedSenderIds,
    groupRules: backup.groupRules ?? state.groupRules,
    blockedSenders: readBlockedSenders([...(backup.blockedSenders ?? []), ...state.blockedSenders]),
    bookedSlots: joinBookedSlots(state, {...backup, rideHistory}),
    driverProfile: filters.length > 0 ? {...driverProfile, onboardingCompleted: true} : driverProfile,
    uiSettings: {
      ...state.uiSettings,
      ...uiSettings,
      quietHours: backup.quietHours ?? state.uiSettings.quietHours,
      preferredLandscapeCarMode: backup.preferredLandscapeCarMode ?? false,
      powerSaverMode: backup.powerSaverMode ?? state.uiSettings.powerSaverMode,
      autoAcceptDelayMs,
    },
    autoAcceptDelayMs,
    audioSettings: {...state.audioSettings, ...audioSettings},
    trafficSettings: {
      ...state.trafficSettings,
      ...(trafficSettings && normalizeTrafficSettings(trafficSettings)),
      ...(autoHudOnNavigate !== undefined && {autoHudOnNavigate}),
    },
    zaloDirectEnabled: backup.zaloDirectEnabled ?? state.zaloDirectEnabled,
    trafficVoiceEnabled: backup.trafficVoiceEnabled ?? state.trafficVoiceEnabled,
    globalRejectKeywords: backup.globalRejectKeywords ?? state.globalRejectKeywords,
    replyTemplates: backup.replyTemplates ?? state.replyTemplates,
    broadcastPresets: backup.broadcastPresets ?? state.broadcastPresets,
    locationClusters: locationClusters.length > 0 ? locationClusters : state.locationClusters,
    rideHistory,
    // A phone keeps its own server.
    dispatchSettings: {...state.dispatchSettings, enabled: backup.dispatchEnabled ?? state.dispatchSettings.enabled},
  };
  return {...state, ...restored};
}

/** The hours of a ride come from where its line in the history does. */
function joinBookedSlots(
  {bookedSlots, rideHistory: own}: AppState,
  backup: Pick<Backup, 'bookedSlots'> & Pick<AppState, 'rideHistory'>,
) {
  if (!backup.bookedSlots) return bookedSlots;
  const before = new Set(own);
  const kept = new Set(backup.rideHistory.filter(ride => before.has(ride)).map(({id}) => id));
  const isOfKept = ({cardId}: {cardId?: string}) => cardId !== undefined && kept.has(cardId);
  return [...bookedSlots.filter(isOfKept), ...backup.bookedSlots.filter(slot => !isOfKept(slot))];
}

/**
 * After a login, which asks nothing: what only this phone has stays beside the backup. Such a filter no longer accepts
 * by itself, since the driver may have deleted it on his other phone.
 */
export function keepOwn(before: AppState, backedUp: AppState): AppState {
  const restored = keepOff(before, backedUp);
  const known = new Set(restored.filters.map(({id}) => id));
  const filters = before.filters.filter(({id}) => !known.has(id)).map(filter => ({...filter, autoAccept: false}));
  const used = new Set(filters.flatMap(listClusterIds));
  const clusters = new Set(restored.locationClusters.map(({id}) => id));

  const groupRules = before.groupRules.filter(rule => !findOwnRule(restored.groupRules, rule));
  const muted = groupRules.filter(({mode}) => mode === 'MUTED').map(({groupName}) => groupName);
  return {
    ...restored,
    filters: [...restored.filters, ...filters],
    locationClusters: [
      ...before.locationClusters.filter(({id}) => used.has(id) && !clusters.has(id)),
      ...restored.locationClusters,
    ],
    groupRules: [...restored.groupRules, ...groupRules],
    blockedGroupNames: [...new Set([...restored.blockedGroupNames, ...muted])],
  };
}

/** Whatever would connect, speak or answer again is off where the driver has switched it off on this phone. */
function keepOff(before: AppState, restored: AppState): AppState {
  const {pauseUntilMs, quickAutoAcceptSnapshot} = before.uiSettings;
  const own = new Map(before.filters.map(({id, autoAccept}) => [id, autoAccept === true]));
  /** The filters and groups that this phone did not know: not where one press has switched all of its own off. */
  const mayOthersAccept = quickAutoAcceptSnapshot === null || [...own.values()].includes(true);
  return {
    ...restored,
    filters: restored.filters.map(filter =>
      (own.get(filter.id) ?? mayOthersAccept) ? filter : {...filter, autoAccept: false},
    ),
    disabledFilterIds: [...new Set([...restored.disabledFilterIds, ...before.disabledFilterIds])],
    groupRules: restored.groupRules.map(rule => {
      if (!rule.autoAccept) return rule;
      const known = findOwnRule(before.groupRules, rule);
      if (known ? known.autoAccept : mayOthersAccept) return rule;
      const {autoAccept: _, ...others} = rule;
      // Changed now: else the account's own list of groups would switch it on again.
      return {...others, ...(known?.autoAccept === false && {autoAccept: false}), updatedAtMs: Date.now()};
    }),
    uiSettings: {
      ...restored.uiSettings,
      pauseUntilMs: pauseUntilMs ?? restored.uiSettings.pauseUntilMs,
      quickAutoAcceptSnapshot: quickAutoAcceptSnapshot ?? restored.uiSettings.quickAutoAcceptSnapshot,
    },
    zaloDirectEnabled: before.zaloDirectEnabled && restored.zaloDirectEnabled,
  };
}

/** Whether the next backup would hold anything that this one lacks. */
export function holdsMore(state: AppState, backup: Backup): boolean {
  return (
    hasOther(state.filters, backup.filters, ({id}) => id) ||
    hasOther(state.groupRules, backup.groupRules, ({groupName}) => nameKey(groupName)) ||
    hasOther(state.blockedSenders, backup.blockedSenders, ({blockedZaloId}) => nameKey(blockedZaloId)) ||
    hasOther(chooseRides(state.rideHistory), backup.rideHistory, ({id, status, acceptUndone, cancelled}) =>
      [id, status, acceptUndone, cancelled].join(),
    )
  );
}

function hasOther<T>(own: readonly T[], backedUp: readonly T[] = [], keyOf: (entry: T) => string) {
  const known = new Set(backedUp.map(keyOf));
  return own.some(entry => !known.has(keyOf(entry)));
}
