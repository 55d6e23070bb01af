import {
  boolean,
  finite,
  type Guard,
  ifGiven,
  ifList,
  isRecord,
  listOf,
  map,
  oneOf,
  or,
  rawText,
  record,
  settings,
  text,
  when,
} from '../base/guards';
import type {RouteFilter} from '../core/filters/route-filter';
import type {AppState} from './app-state';
import {readBlockedSenders} from './blocked-senders';
import {sanitizePersistedBookedSlots} from './booked-slots';
import {normalizeBroadcastPresets} from './broadcast-records';
import {
  clampTextScale,
  normalizeAudioOutputRoute,
  normalizeAutoAcceptDelayMs,
  normalizeCardExpireMinutes,
  normalizeChimeMode,
  normalizePauseUntilMs,
  normalizeThemeMode,
  normalizeTtsSpeechStyle,
  normalizeUiAutoAcceptDelayMs,
  normalizeUrgentPriceVnd,
  readAudioSettings,
  type UiSettings,
} from './display-settings';
import {normalizeCustomCorridorPlaces, normalizeLocationClusters} from './driver-places';
import {
  normalizeDriverProfile,
  normalizeQuickAutoAcceptSnapshot,
  normalizeQuietHours,
  normalizeTrafficSettings,
} from './driver-settings';
import {readGroupRule} from './group-rules';
import {normalizeCustomReplyTemplates, normalizeReplyTemplates} from './reply-templates';
import {listTaken, sanitizePersistedRideHistory} from './ride-history';
import type {RideRecord} from './ride-record';
import {normalizePersistedRouteFilter} from './route-filters';
import {normalizeGlobalRejectKeywords} from './text-lists';

export const MAX_BACKUP_RIDE_HISTORY = 250;

/** The fields of the stored state that no backup holds. Any other must be in it and come back with it, or nothing compiles. */
export type StaysOnPhone = keyof Pick<
  AppState,
  | 'schemaVersion'
  | 'deviceId'
  | 'cloudSession'
  | 'lastAccount'
  | 'leftWriting'
  | 'acceptsAs'
  | 'lastCloudBackupAtMs'
  | 'ridesSavedAtMs'
  | 'accountRead'
  | 'isBackupDue'
  | 'remoteAppConfig'
  | 'dismissedAnnouncementUpdatedAtMs'
  | 'selectedZaloGroupIds'
  | 'watchedGroupNames'
  | 'liveCorridor'
  | 'customCorridorPlaces'
  | 'customReplyTemplates'
  | 'broadcastDrafts'
  | 'lastBroadcastGroupIds'
  | 'pinnedCardIds'
  | 'autoAcceptAcceptedCounts'
  | 'struckOutRides'
  | 'unseenNotices'
>;
export type BackedUp = {[Field in Exclude<keyof AppState, StaysOnPhone>]: AppState[Field]};

/** The driver's whole configuration. What a backup does not tell is left out, so that the phone keeps its own. */
export type BackupDocument = ReturnType<typeof readBackupDocument>;

export function readBackupDocument(source: {filters: RouteFilter[]} & Record<string, unknown>) {
  const fields = readFields(source);
  const audioSettings = {...DEFAULT_AUDIO, ...readAudio(source.audioSettings), ...readAudio(source)};
  return {
    filters: source.filters.map(normalizePersistedRouteFilter),
    ...fields,
    audioSettings,
    // A backup has these a second time, at its top.
    ...audioSettings,
    preferredLandscapeCarMode: false,
    ...readCopies(fields.trafficSettings),
    ...readCopies(fields.uiSettings),
    ...readCopies(source),
  };
}

const isPresent = (value: unknown) => value !== undefined && value !== null;

const {chimeMode, ...DEFAULT_AUDIO} = readAudioSettings({});
const readAudio = record({
  ttsEnabled: boolean,
  ttsRate: finite,
  ttsGainDb: finite,
  kokoroVoiceId: when(isPresent, or(oneOf(1), 0)),
  vibrateEnabled: boolean,
  keepAwakeEnabled: boolean,
  chimeMode: when(isPresent, normalizeChimeMode),
});

const readCopies = record({
  quietHours: when(isRecord, normalizeQuietHours),
  autoHudOnNavigate: boolean,
  powerSaverMode: boolean,
  preferredLandscapeCarMode: boolean,
});

/** Of the settings only what is given, so that the others stay as they are on this phone. */
const sanitizeUiSettings = record({
  textScale: clampTextScale,
  driverMentionAliases: listOf(rawText()),
  themeMode: ifGiven(normalizeThemeMode),
  cardExpireMinutes: ifGiven(normalizeCardExpireMinutes),
  autoAcceptDelayMs: ifGiven(normalizeUiAutoAcceptDelayMs),
  pauseUntilMs: ifGiven(normalizePauseUntilMs),
  quietHours: when(isPresent, normalizeQuietHours),
  preferredLandscapeCarMode: boolean,
  powerSaverMode: boolean,
  replyWithMention: boolean,
  swapCardActionButtons: boolean,
  swipeRightToAccept: boolean,
  autoLockBookedSlot: boolean,
  ttsSpeechStyle: ifGiven(normalizeTtsSpeechStyle),
  urgentPriceVnd: ifGiven(normalizeUrgentPriceVnd),
  audioOutputRoute: ifGiven(normalizeAudioOutputRoute),
  autoPlayVoiceOnSttFail: boolean,
  quickAutoAcceptSnapshot: ifGiven(normalizeQuickAutoAcceptSnapshot),
  defaultReplyText: text(120),
  defaultReplyTemplateId: text(120),
} satisfies Record<keyof UiSettings, Guard<unknown>>);

/** Unlike a stored rule it has a name that is not blank, and a template id of null stays: the choice made for all groups. */
const readBackupRule = (stored: unknown) => {
  if (!isRecord(stored)) return undefined;
  const rule = readGroupRule({...stored, groupName: text()(stored.groupName)});
  return rule && stored.replyTemplateId === null ? {...rule, replyTemplateId: null} : rule;
};

const sanitizeRideHistory: Guard<RideRecord[]> = stored => {
  const rides = sanitizePersistedRideHistory(stored, Infinity);
  return rides.length > MAX_BACKUP_RIDE_HISTORY ? chooseRides(rides) : rides;
};

/** Where not all fit, the rides of the driver go before offers that he let pass: he settles by them. Newest first. */
export function chooseRides(rides: readonly RideRecord[], max = MAX_BACKUP_RIDE_HISTORY): RideRecord[] {
  const byAge = newestFirst(rides);
  return newestFirst([...new Set([...listTaken(byAge), ...byAge])].slice(0, max));
}

const newestFirst = (rides: readonly RideRecord[]) => [...rides].sort((a, b) => b.receivedAtMs - a.receivedAtMs);

const readFields = settings({
  disabledFilterIds: listOf(rawText()),
  blockedGroupNames: listOf(rawText()),
  blockedSenderIds: listOf(rawText()),
  blockedSenders: ifList(readBlockedSenders),
  groupRules: ifList(listOf(readBackupRule)),
  bookedSlots: ifList(sanitizePersistedBookedSlots),
  driverProfile: when(isRecord, normalizeDriverProfile),
  uiSettings: sanitizeUiSettings,
  zaloDirectEnabled: boolean,
  trafficVoiceEnabled: boolean,
  autoAcceptDelayMs: map(finite, normalizeAutoAcceptDelayMs),
  globalRejectKeywords: ifList(normalizeGlobalRejectKeywords),
  replyTemplates: ifList(normalizeReplyTemplates),
  customReplyTemplates: ifList(normalizeCustomReplyTemplates),
  trafficSettings: when(isRecord, normalizeTrafficSettings),
  broadcastPresets: ifList(normalizeBroadcastPresets),
  locationClusters: ifList(normalizeLocationClusters),
  customCorridorPlaces: ifList(normalizeCustomCorridorPlaces),
  rideHistory: ifList(sanitizeRideHistory),
  dispatchEnabled: boolean,
  /** Not applied: a phone keeps its own server. */
  dispatchServerUrl: rawText(),
});
