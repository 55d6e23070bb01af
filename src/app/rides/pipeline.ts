/*
 * Builds the one controller that messages run through, together with the table of callbacks by
 * which it asks the app for settings, lists and decisions. The stored settings are read at the
 * moment of each call, so a change in the store counts from the next question on, without a
 * rebuild. The handlers of the intake are spread into the same table, while the filters keep the
 * slots of automatic answers: reserved, then recorded and released. The metrics recorder goes to
 * the caller as well as into the hooks.
 */
import {CleanAndroidZaloSource} from '../../device/notification-source';
import {DevMetricsRecorder} from '../../pipeline/dev-metrics';
import type {AuditEntry, RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import {RidePipelineController} from '../../pipeline/ride-pipeline-controller';
import {type BlockedSender, isBlockedByAnyName, isMadeUpSenderId} from '../../store/blocked-senders';
import {remembered} from '../base/remembered';
import type {createIntake} from './intake';
import {preferLine} from './late-notifications';
import type {RideTools} from './ride-tools';
import {createRideVoice} from './ride-voice';

const MAX_AUDIT_ENTRIES = 50;

/** The one road of all messages, and what it asks of the app. */
export function createPipeline(tools: RideTools, intake: Intake) {
  const {outside, saved, clock, groups, zalo, filters, corridor, list} = tools;
  const metricsRecorder = new DevMetricsRecorder();
  // The function itself, not its result: a state taken here would stay as it was at the start.
  const state = saved.getState;
  // Made once per pipeline, outside the getters: made inside them, each call would begin with
  // nothing remembered.
  const blockedIds = remembered(listBlockedIds);
  const blockedNames = remembered(listBlockedNames);

  const hooks: RidePipelineHooks = {
    getFilters: filters.activeFilters,
    getLocationClusters: () => state().locationClusters,
    getBookedSlots: list.bookedSlots,
    getDriverProfile: () => state().driverProfile,
    getGlobalRejectKeywords: () => state().globalRejectKeywords,
    getDriverMentionAliases: () => state().uiSettings.driverMentionAliases,

    getBlockedSenderIds: () => blockedIds(state().blockedSenders, state().blockedSenderIds),
    getBlockedSenderNames: () => blockedNames(state().blockedSenders),
    isSenderBlocked: (senderId, senderName) => isBlockedByAnyName(state().blockedSenders, senderId, senderName),

    getWatchedGroupIds: () => state().selectedZaloGroupIds,
    getGroupRule: (groupName, groupId) => groups.findRule({groupId, groupName}),
    getBlockedGroupNames: groups.otherBlockedNames,
    resolveGroupAliases: groups.resolveGroupAliases,
    getGlobalReplyConfig() {
      const {uiSettings, customReplyTemplates: customTemplates} = state();
      return {
        baseReplyText: uiSettings.defaultReplyText,
        templateId: uiSettings.defaultReplyTemplateId,
        customTemplates,
      };
    },

    getLiveCorridor: corridor.getLiveCorridor,
    verifyCorridorDetour: corridor.verifyCorridorDetour,

    ...intake,
    onMatchedCardHandlesChime: true,
    isTtsEnabled: () => state().audioSettings.ttsEnabled,
    getTtsSpeechStyle: () => state().uiSettings.ttsSpeechStyle,
    getTtsSettings: () => ({rate: state().audioSettings.ttsRate, gainDb: state().audioSettings.ttsGainDb}),
    getUrgentPriceVnd: () => state().uiSettings.urgentPriceVnd,
    shouldSuppressAutoActions: clock.mustKeepQuiet,
    tts: createRideVoice(tools),

    getAutoAcceptDelayMs: () => state().uiSettings.autoAcceptDelayMs,
    isZaloDirectConnected: () => zalo.state.getState().telemetry.wsConnected,
    canAutoAcceptFilter: filters.canAutoAcceptFilter,
    tryReserveAutoAcceptSlot: filters.tryReserveAutoAcceptSlot,
    releaseAutoAcceptSlot: filters.releaseAutoAcceptSlot,
    // The success is recorded while its slot is still held. If the recording throws, the slot is
    // released all the same and the error still reaches the caller; otherwise it would stay taken.
    onAutoAcceptSuccess(filterId) {
      try {
        filters.recordAutoAcceptSuccess(filterId);
      } finally {
        filters.releaseAutoAcceptSlot(filterId);
      }
    },

    metrics: metricsRecorder,
    onMessageEvaluated(entry: AuditEntry) {
      const {recentAuditEntries} = list.state.getState();
      // Newest first, in a new array. With 50 entries kept, the next makes 51 and the oldest falls
      // off the end.
      list.state.setState({recentAuditEntries: [entry, ...recentAuditEntries].slice(0, MAX_AUDIT_ENTRIES)});
    },
  };
  const notifications = preferLine(new CleanAndroidZaloSource(outside.nativeAdapter), tools);
  return {hooks, metricsRecorder, pipeline: new RidePipelineController(notifications, hooks)};
}

type Intake = ReturnType<typeof createIntake>;

// What comes out of these is kept until an input changes: the pipeline looks up by list.

const listBlockedIds = (senders: readonly BlockedSender[], otherIds: readonly string[]) => [
  ...new Set([...senders.map(({blockedZaloId}) => blockedZaloId), ...otherIds]),
];

/** Whoever has an id of the messenger is blocked by it: others may bear his name. */
const listBlockedNames = (senders: readonly BlockedSender[]) =>
  senders.filter(isKnownByName).map(({displayName}) => displayName);

/**
 * Apart from made-up ids, one character that is no digit is enough: "ab12" is matched by name.
 * Spaces around the id don't count, so " 123 " is still all digits.
 */
const isKnownByName = ({blockedZaloId: id}: BlockedSender) => isMadeUpSenderId(id) || /\D/.test(id.trim());
