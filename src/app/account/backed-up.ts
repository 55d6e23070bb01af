import type {AppState} from '../../store/app-state';
import type {BackedUp} from '../../store/backup-document';
import {exportConfigJson} from '../../store/backup-export';
import {importConfigJson} from '../../store/backup-import';
import type {Backup} from '../../store/backup-restore';

/** What the driver's account keeps of his phone. Whatever is not named here stays on the phone, his login above all. */
export function pickBackup(state: AppState) {
  const {uiSettings, audioSettings, trafficSettings, dispatchSettings} = state;
  const backedUp: Omit<BackedUp, 'dispatchSettings'> = {
    filters: state.filters,
    disabledFilterIds: state.disabledFilterIds,
    blockedGroupNames: state.blockedGroupNames,
    blockedSenderIds: state.blockedSenderIds,
    groupRules: state.groupRules,
    blockedSenders: state.blockedSenders,
    bookedSlots: state.bookedSlots,
    driverProfile: state.driverProfile,
    audioSettings,
    uiSettings,
    zaloDirectEnabled: state.zaloDirectEnabled,
    trafficVoiceEnabled: state.trafficVoiceEnabled,
    autoAcceptDelayMs: uiSettings.autoAcceptDelayMs,
    globalRejectKeywords: state.globalRejectKeywords,
    replyTemplates: state.replyTemplates,
    trafficSettings,
    broadcastPresets: state.broadcastPresets,
    locationClusters: state.locationClusters,
    rideHistory: state.rideHistory,
  };
  return {
    ...backedUp,
    dispatchEnabled: dispatchSettings.enabled,
    dispatchServerUrl: dispatchSettings.serverUrl,
    // The document has these a second time, at its top.
    ...audioSettings,
    quietHours: uiSettings.quietHours,
    autoHudOnNavigate: trafficSettings.autoHudOnNavigate,
    powerSaverMode: uiSettings.powerSaverMode,
    preferredLandscapeCarMode: uiSettings.preferredLandscapeCarMode,
  };
}

/** What is backed up, side by side, without what alone is not worth an upload. */
export function pickWatched(state: AppState) {
  const {uiSettings, blockedSenderIds, ...backup} = pickBackup(state);
  const {
    pauseUntilMs,
    swipeRightToAccept,
    quickAutoAcceptSnapshot,
    defaultReplyText,
    defaultReplyTemplateId,
    ...watchedSettings
  } = uiSettings;
  return {...backup, ...watchedSettings};
}

export const madeAtMs = ({exportedAtIso}: Pick<Backup, 'exportedAtIso'>) => Date.parse(exportedAtIso);

/** Whether the next backup would tell anything else than this one. */
export function isOutdated(backup: Backup, state: AppState): boolean {
  const next = importConfigJson(exportConfigJson(pickBackup(state)));
  return JSON.stringify({...next, exportedAtIso: backup.exportedAtIso}) !== JSON.stringify(backup);
}
