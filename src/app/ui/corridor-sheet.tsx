/*
 * Joins the corridor sheet to the app. One function gathers the sheet's props out of the saved
 * settings and the nav, traffic and corridor parts, and useApp is handed it to supply them;
 * another ties what the driver does to methods of those same parts. Data thus goes down as props,
 * and changes come back only through the handlers, which are built once for each mounted sheet.
 */
import {useState} from 'react';
import {LiveCorridorSheet} from '../../screens/corridor/live-corridor-sheet';
import type {LiveCorridorSheetHandlers, LiveCorridorSheetProps} from '../../screens/corridor/props';
import type {App} from '../compose';
import {useApp} from './use-app';

/** The sheet of the road being driven, over whatever tab is open. */
export function CorridorSheet({app}: {app: App}) {
  const [handlers] = useState(() => createHandlers(app));
  return <LiveCorridorSheet {...useApp(app, pickRoad)} handlers={handlers} />;
}

/**
 * One shared array, so that the prop keeps its identity from pick to pick when no places are
 * saved; a literal in the default would be a new array each time.
 */
const NONE: LiveCorridorSheetProps['customCorridorPlaces'] = [];

function pickRoad({saved, nav, traffic, corridor}: App): Omit<LiveCorridorSheetProps, 'handlers'> {
  const {liveCorridor, customCorridorPlaces = NONE} = saved.getState();
  return {
    visible: nav.state.getState().corridorSheetVisible,
    liveCorridor,
    drivenRoad: corridor.state.getState().drivenRoad,
    isLocated: traffic.followedCar() !== null,
    customCorridorPlaces,
    busy: corridor.state.getState().liveCorridorBusy,
  };
}

const createHandlers = ({nav, traffic, corridor}: App): LiveCorridorSheetHandlers => ({
  onClose: nav.closeCorridorSheet,
  carPosition: traffic.followedCar,
  onFetchRouteAlternatives: corridor.fetchCorridorAlternatives,
  onActivate: corridor.handleActivateLiveCorridor,
  // Ending the corridor also closes the sheet, which onActivate does not do here.
  onDeactivate() {
    corridor.handleDeactivateLiveCorridor();
    nav.closeCorridorSheet();
  },
  onAddCustomCorridorPlace: corridor.handleAddCustomCorridorPlace,
  onDeleteCustomCorridorPlace: corridor.handleDeleteCustomCorridorPlace,
});
