import type {BroadcastSession} from '../../model/broadcast/broadcast-session';
import {isHandoffOf, isToldForNext} from '../../model/broadcast/customers';
import {asSent, type TextChange} from '../../model/broadcast/draft-text';
import {normalizeDoubleHyphenToEnDash} from '../../model/dictation-text';
import type {BroadcastTools} from './broadcast-tools';

/** The message that a ride stood in. */
export interface RideReference {
  id: string;
  ts: number;
}

export type RideDraft = ReturnType<typeof createRideDraft>;

/** What the driver is about to pass on. In memory only: it tells of his customer. */
export function createRideDraft({nav, state}: Pick<BroadcastTools, 'nav' | 'state'>) {
  const {getState, setState} = state;
  /** Where the text in the composer stood. */
  let reference: RideReference | undefined;
  /** The card that the ride came from. */
  let cardId = '';
  /** The ride that stood there when the driver last wrote to its taker. */
  let toldFor = '';

  const change = (before: string, next: TextChange) =>
    normalizeDoubleHyphenToEnDash(typeof next === 'function' ? next(before) : next);

  function changeDraftText(next: TextChange) {
    const draftText = change(getState().draftText, next);
    setState({draftText});
    if (!draftText.trim()) leaveRide();
  }

  function changeHandoffContent(next: TextChange) {
    toldFor = asSent(getState().draftText);
    setState(({handoffContent}) => ({handoffContent: change(handoffContent, next)}));
  }

  const hasHandoffOf = (ride: BroadcastSession) => isHandoffOf(ride, asSent(getState().handoffContent));

  /** Drops the text for the taker where a broadcast has it: it tells of that ride's customer. */
  function dropSpentHandoff() {
    const {activeSession, sending} = getState();
    if (sending || (activeSession && hasHandoffOf(activeSession))) changeHandoffContent('');
  }

  /** What belongs to a ride goes with its text. */
  function leaveRide() {
    reference = undefined;
    cardId = '';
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

    /** Opens the composer with the ride of a card or of a message. */
    openBroadcastComposer(text: string, source?: RideReference, sourceCardId = '') {
      if (text.trim()) {
        replaceRide(text);
        changeHandoffContent('');
        reference = source;
        cardId = sourceCardId;
      }
      nav.openTab('pass');
    },

    dropSpentHandoff,
    /** Whether the composer still has the ride that was sent last. */
    isSent: () => asSent(getState().draftText) === getState().activeSession?.originalText,
    /** Somebody has the ride: one more tap must not give its customer to another. Of a list the other offers stay. */
    clearRide(ride: BroadcastSession, offers: readonly string[]) {
      const written = asSent(getState().draftText);
      const rest = offers.reduce((text, offer) => text.replace(offer, ''), written);
      if (offers.length > 0) return changeDraftText(rest.replace(/\n\s*(?=\n|$)/g, '').trim());
      if (written === ride.originalText) replaceRide('');
      const isForNext = isToldForNext(ride, asSent(getState().handoffContent), toldFor);
      if (hasHandoffOf(ride) && !isForNext) changeHandoffContent('');
    },
    /** The ride in the words in which it is sent. */
    takeRide() {
      const {draftText, handoffContent, autoAssign} = getState();
      return {text: asSent(draftText), handoffContent: asSent(handoffContent), toldFor, autoAssign, reference, cardId};
    },
  };
}
