/*
 * Joins the filters screen to the app. Its props are picked from the saved settings, the filter
 * editor's state, the corridor and the GPS status, and its handlers pass each action back to the
 * part that owns it. The screen also gets a function that judges a sample message, and this
 * function is replaced when something it judges by changes, so its identity is a signal to the
 * screen.
 */
import {useState} from 'react';
import type {SampleGroup} from '../../ride/sample-report';
import {VisualRouteBuilderScreen} from '../../screens/filters/filters-screen';
import type {FiltersHandlers, FiltersProps} from '../../screens/filters/props';
import {remembered} from '../base/remembered';
import type {App} from '../compose';
import {useApp} from './use-app';

export function FiltersTab({app}: {app: App}) {
  // The initialiser runs on the first render alone, so the handlers keep their identity through
  // later draws. They stay tied to that first app, so the same app has to be passed for as long as
  // the tab is mounted.
  const [handlers] = useState(() => createHandlers(app));
  return <VisualRouteBuilderScreen {...useApp(app, pickFilters)} handlers={handlers} />;
}

function pickFilters(app: App): Omit<FiltersProps, 'handlers'> {
  const state = app.saved.getState();
  const {draft, editorError, isAutoAcceptRefused} = app.filters.state.getState();
  const {currentGpsPosition, liveCorridorProgress} = app.corridor.state.getState();
  const {locationPermissionGranted, locationServiceEnabled} = app.traffic.state.getState().status;
  const {filters, disabledFilterIds, locationClusters, driverProfile, globalRejectKeywords, bookedSlots} = state;
  // The values after app in the makeTester call are never read by the tester; they serve only as
  // keys. When a sender is blocked, for example, blockedSenders changes and a new tester is made.
  // A further setting that sways the verdict has to join that list, or the screen would go on
  // showing the old one.
  return {
    filters,
    disabledFilterIds,
    draft,
    editorError,
    isAutoAcceptRefused,
    locationClusters,
    groups: app.groups.groupOptions(),
    currentGpsPosition,

    driverProfile,
    globalRejectKeywords,
    bookedSlots,
    testSampleMessage: makeTester(
      app,
      app.filters.activeFilters(),
      locationClusters,
      driverProfile,
      globalRejectKeywords,
      bookedSlots,
      state.groupRules,
      state.blockedGroupNames,
      state.selectedZaloGroupIds,
      state.blockedSenders,
      state.blockedSenderIds,
    ),

    liveCorridor: state.liveCorridor,
    liveCorridorProgress,
    locationPermissionGranted,
    locationServiceEnabled,
  };
}

/** A new one for whatever else it judges by, so that the verdict is drawn anew. */
const makeTester = remembered(
  ({rides}: App, ..._judgedBy: unknown[]) =>
    (text: string, group: SampleGroup | null) =>
      rides.testSampleMessage(text, group),
);

/**
 * Methods are handed over detached from their objects, so they have to work without relying on
 * "this".
 */
const createHandlers = ({filters, settings, corridor, traffic}: App): FiltersHandlers => ({
  onToggleFilterEnabled: filters.handleToggleFilterEnabled,
  handleFilterQuickAction: filters.handleFilterQuickAction,

  openNewFilterEditor: () => void filters.openNewFilterEditor(),
  // Passes on the filter alone and, through void, gives nothing back to the screen.
  openEditor: filter => void filters.openEditor(filter),
  changeDraft: filters.changeDraft,
  setAutoAccept: filters.setAutoAccept,
  requestCloseEditor: () => void filters.requestCloseEditor(),
  handleSaveEditor: filters.handleSaveEditor,
  handleDeleteEdited: () => void filters.handleDeleteEdited(),

  handleSaveCluster: filters.handleSaveCluster,
  handleDeleteLocationCluster: filters.handleDeleteLocationCluster,

  onUpdateDriverProfile: settings.handleUpdateDriverProfile,
  onUpdateGlobalRejectKeywords: filters.handleUpdateGlobalRejectKeywords,
  onAddBookedSlot: filters.handleAddBookedSlot,
  onRemoveBookedSlot: filters.handleRemoveBookedSlot,

  openSmartCorridorSheet: () => void corridor.openSheetOnceLocated(),
  onDeactivateLiveCorridor: corridor.handleDeactivateLiveCorridor,
  onEnsureSmartCorridorGps: () => void traffic.ensureSmartCorridorGps(),
  onOpenLocationSettings: traffic.openLocationSettings,
});
