/*
 * Binds the ride screen to the app. One half reads the stores and shapes them into props, the
 * other turns the screen's gestures into calls on the features. A gesture changes a store, useApp
 * then runs pickRides again and compares the result with the last one field by field, and the
 * screen is drawn anew only if a field differs. Handlers and notices are made once per mounting,
 * so they never look like changed props.
 */
import {useState} from 'react';
import {isVietnameseTtsAvailable} from '../../device/speech';
import type {LiveCorridorProgress} from '../../model/corridor/progress';
import type {LiveCorridorView, RidesHandlers, RidesProps} from '../../screens/rides/props';
import {CanhMeScreen} from '../../screens/rides/rides-screen';
import type {PersistedLiveCorridor} from '../../store/live-corridor';
import {remembered} from '../base/remembered';
import type {App} from '../compose';
import {isSessionEnd} from '../zalo';
import {ServerNotices} from './server-notices';
import {useApp} from './use-app';

/**
 * The handlers, the notices and the view inside useApp all hold on to the app of the first
 * drawing. Another app object takes effect only with a new mounting.
 */
export function RidesTab({app}: {app: App}) {
  const [handlers] = useState(() => createHandlers(app));
  // React skips an element that is the very same object as last time, so a redraw of the screen
  // does not draw the notices again. They follow the app through their own useApp.
  const [serverNotices] = useState(() => <ServerNotices app={app} />);
  return <CanhMeScreen {...useApp(app, pickRides)} serverNotices={serverNotices} handlers={handlers} />;
}

/**
 * Runs at every change of a store, so it only reads and counts. Each field has to keep its
 * identity while nothing about it changes: a list or object built here at each call would differ
 * every time, and useSyncExternalStore would then go on redrawing without end.
 */
function pickRides(app: App): Omit<RidesProps, 'handlers'> {
  // A road that is being driven counts as one more route: two active filters and a liveCorridor
  // make activeRouteCount 3, and with liveCorridor null it is 2.
  const {pinnedCardIds, uiSettings, audioSettings, liveCorridor} = app.saved.getState();
  const {pauseUntilMs, textScale, cardExpireMinutes, swipeRightToAccept, swapCardActionButtons} = uiSettings;
  const {zaloDirectConnected, zaloDirectReconnecting} = app.zalo.status.getState();
  // The error is shown as the end of the login only while isSessionEnd holds for connectionState.
  // In other states zaloLoginEnd is undefined, even if lastError is set.
  const {connectionState, lastError} = app.zalo.state.getState().telemetry;
  const {monitoringSnapshot, postNotificationsGranted} = app.monitoring.state.getState();
  const {locationPermissionGranted, locationServiceEnabled, gpsRunning} = app.traffic.state.getState().status;
  // Asked once, so that both lookups, by id and by name, come from the same answer.
  const avatars = app.groups.groupAvatars();
  return {
    cards: app.rides.state.getState().cards,
    cardStatuses: app.rides.cardStatuses(),
    pinnedCardIds,
    activeAcceptedRides: app.rides.ridesToPickUp(),
    dailyStats: app.rides.dailyStats(),
    nowTickMs: app.clock.state.getState().nowTickMs,
    playingVoiceId: app.chat.state.getState().playingVoiceId,
    groupAvatarsById: avatars.byId,
    groupAvatarsByName: avatars.byName,

    isMonitoring: monitoringSnapshot.isMonitoring,
    isDeviceOnline: app.online.isDeviceOnline(),
    zaloDirectConnected,
    zaloDirectReconnecting,
    zaloLoginEnd: isSessionEnd(connectionState) ? lastError : undefined,
    postNotificationsGranted,
    ttsVietnameseAvailable: isVietnameseTtsAvailable(app.speech.state.getState().ttsVoiceStatus),
    ttsEnabled: audioSettings.ttsEnabled,
    activeRouteCount: app.filters.activeFilters().length + (liveCorridor ? 1 : 0),
    activeGroupCount: app.groups.activeGroupCount(),
    activeAutoAcceptCount: app.filters.activeAutoAcceptCount(),
    canRestoreAutoAccept: app.filters.canRestoreAutoAccept(),
    pauseUntilMs,
    quietHoursActive: app.clock.quietHoursActive(),
    recentDmAlert: app.rides.state.getState().recentDmAlert,
    returnTripSuggestion: app.filters.state.getState().returnTripSuggestion,

    textScale,
    cardExpireMinutes,
    swipeRightToAccept,
    swapCardActionButtons,
    focusFullscreen: app.nav.state.getState().focusFullscreen,

    liveCorridor: viewRoad(liveCorridor, app.corridor.state.getState().liveCorridorProgress),
    drivenRoad: app.corridor.state.getState().drivenRoad?.corridor ?? null,
    locationPermissionGranted,
    locationServiceEnabled,
    gpsRunning,
  };
}

/**
 * The spread builds a new object, which the comparison in useApp would take for a change at each
 * run; that is why the merging goes through remembered. Without a live road the result is null,
 * whatever the progress. While progress is null the field is left out altogether instead of being
 * set to null.
 */
const viewRoad = remembered(
  (live: PersistedLiveCorridor | null, progress: LiveCorridorProgress | null): LiveCorridorView | null =>
    live && {...live, ...(progress && {progress})},
);

/**
 * Called once per mounting, so the functions must not depend on values read here: what they need
 * of the current state, the features look up when they are called. Methods handed over bare are
 * called without their feature as "this" and get whatever arguments the screen passes; the wrapped
 * ones get only those written out.
 */
function createHandlers({
  rides,
  groups,
  device,
  speech,
  traffic,
  monitoring,
  clock,
  filters,
  corridor,
  nav,
  zalo,
  chat,
  broadcast,
}: App): RidesHandlers {
  return {
    // Here and below, void drops the promise: the screen gets nothing to wait for, and the outcome
    // reaches it only through the stores.
    onAcceptCard: card => void rides.handleAcceptCard(card),
    onUndoAcceptCard: card => void rides.handleUndoAcceptCard(card),
    onCompleteRide: rides.handleCompleteRide,
    onRequestCancelCard: card => void rides.handleRequestCancelCard(card),
    onDismissCard: rides.handleDismissCard,
    onRestoreCard: rides.restoreDismissedCard,
    onBlockSender: groups.handleAddBlockedZaloSender,
    onBlockGroup: groups.handleAddBlockedGroup,
    onReplayTts: rides.replayCardSpeech,
    onPlayVoiceNote: (cardId, voiceUrl) => void chat.handlePlayVoiceNote(cardId, voiceUrl),
    onStopVoiceNote: chat.handleStopVoiceNote,
    onOpenDmWithPoster: card => void rides.handleOpenDmWithPoster(card),
    onOpenGroupThread: (groupId, groupName) => chat.openGroupThread(groupId, groupName),
    onForwardCard: broadcast.handleOpenCanhMeForward,
    dialPhoneNumber: phone => void rides.handleCallPhone(phone),
    onCopyPhone: device.handleCopyPhone,
    onOpenFullRouteMaps: rides.handleOpenFullRouteMaps,
    // Only the query is passed on, so further arguments from the screen would not reach openMaps.
    onOpenMaps: query => traffic.openMaps(query),

    onToggleTts: speech.onToggleTts,
    // Takes no argument, so a press event handed over by a button does not end up as a parameter
    // of the feature.
    onToggleMonitoring: () => void monitoring.onToggleMonitoring(),
    onSetPauseMinutes: clock.handleSetPauseMinutes,
    onDisableQuietHours: clock.handleDisableQuietHours,
    onRequestPostNotifications: () => void monitoring.handleRequestPostNotifications(),
    onOpenTtsSettings: speech.onOpenTtsSettings,
    onTestSimulateRide: () => void rides.handleTestSimulateRide(),
    onOpenDmAlert: broadcast.answerCall,
    onDismissDmAlert: rides.handleDismissDmAlert,
    onAcceptReturnTrip: filters.handleAcceptReturnTrip,
    onDismissReturnTrip: filters.dismissReturnTrip,
    onToggleQuickAutoAccept: filters.toggleQuickAutoAccept,
    onToggleFocusFullscreen: nav.onToggleFocusFullscreen,
    onOpenHistory: nav.openHistory,
    onOpenZaloConnect: zalo.onOpenZaloConnect,
    onOpenZaloGroups: nav.onOpenZaloGroups,
    onOpenFilters: nav.openFiltersTab,
    onCreateFirstFilter: () => void filters.openFirstFilter(),
    onStopCorridor: corridor.handleDeactivateLiveCorridor,
    onResumeCorridor: () => void corridor.handleResumeLiveCorridor(),
    onEditCorridor: nav.openCorridorSheet,
    onEnsureSmartCorridorGps: () => void traffic.ensureSmartCorridorGps(),
    onOpenLocationSettings: traffic.openLocationSettings,
  };
}
