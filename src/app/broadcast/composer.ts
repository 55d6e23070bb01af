import type {TextChange} from '../../model/broadcast/composing';
import {normalizeDoubleHyphenToEnDash} from '../../ui/dictation-text';
import type {BroadcastTools} from './broadcast-tools';

/** The message that a ride stood in. */
export interface RideReference {
  id: string;
  ts: number;
}

/** What the driver is about to pass on. */
export function createComposer({nav, state}: BroadcastTools) {
  const {getState, setState} = state;
  /** Belongs to the text in the composer, until a group has it. */
  let reference: RideReference | undefined;
  /** A broadcast has the hand-off text: it tells of that ride's customer. */
  let isHandoffSpent = false;
  /** Counts the rides that have left the composer. */
  let left = 0;

  const change = (before: string, next: TextChange) =>
    normalizeDoubleHyphenToEnDash(typeof next === 'function' ? next(before) : next);

  function changeDraftText(next: TextChange) {
    const draftText = change(getState().draftText, next);
    setState({draftText});
    if (!draftText.trim()) leaveRide();
  }

  function changeHandoffContent(next: TextChange) {
    isHandoffSpent = false;
    setState({handoffContent: change(getState().handoffContent, next)});
  }

  function dropSpentHandoff() {
    if (isHandoffSpent) changeHandoffContent('');
  }

  /** What belongs to a ride goes with its text. */
  function leaveRide() {
    left++;
    reference = undefined;
    dropSpentHandoff();
  }

  /** Another ride, or none. */
  function replaceRide(text: string) {
    leaveRide();
    changeDraftText(text);
  }

  return {
    changeDraftText,
    changeHandoffContent,
    replaceRide,
    changeAutoAssign: (autoAssign: boolean) => setState({autoAssign}),
    changeSelectedGroupIds: (change: (groupIds: readonly string[]) => readonly string[]) =>
      setState(({selectedGroupIds}) => ({selectedGroupIds: change(selectedGroupIds)})),

    /** With the ride of a card or of a message. */
    openBroadcastComposer(text: string, source?: RideReference) {
      if (text.trim()) {
        replaceRide(text);
        changeHandoffContent('');
        reference = source;
      }
      nav.openTab('pass');
    },

    dropSpentHandoff,
    /** As it is sent. `markSent`: a group has it. */
    takeRide() {
      const [source, leftBefore] = [reference, left];
      const {draftText: text, handoffContent, autoAssign} = getState();
      function markSent() {
        if (reference === source) reference = undefined;
        if (getState().handoffContent !== handoffContent) return;
        isHandoffSpent = true;
        if (left !== leftBefore) dropSpentHandoff(); // The next ride stands there already.
      }
      return {text, handoffContent, autoAssign, source, markSent};
    },
  };
}
