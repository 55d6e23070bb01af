import {
  type BroadcastClaimer,
  type BroadcastSession,
  type Caller,
  claimerKey,
  hasSeveralCustomers,
  isSameRide,
  stopBroadcastSession,
} from '../../model/broadcast/broadcast-session';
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
export function createRideDraft({nav, rides, state, passed, keepSession}: BroadcastTools) {
  const {getState, setState} = state;
  /** Belongs to the text in the composer, until a group has it. */
  let reference: RideReference | undefined;
  /** Counts the rides that have left the composer. */
  let left = 0;

  /** The ride as the groups have it, but with its number. The driver may write the next one over it. */
  let sentText = '';
  /** A broadcast has the hand-off text: it tells of that ride's customer. */
  let isHandoffSpent = false;
  /** The card that the ride came from. */
  let cardId = '';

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
    cardId = '';
    sentText = '';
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
    /** Whether the ride stands there as the groups have it. */
    isSent: () => sentText !== '' && asSent(getState().draftText) === sentText,
    /**
     * Clears away a ride that somebody has: one more tap must not give its customer to another. What is new stays, and a
     * list, whose other rides may still be free.
     */
    noteGiven(ride: BroadcastSession, taker: BroadcastClaimer) {
      const {
        draftText,
        handoffContent,
        activeSession: latest,
        handedOffClaimerKeys: keys,
        callers,
        served,
      } = getState();
      const isList = hasSeveralCustomers(ride);
      const isGiven = (one: BroadcastSession) => one.id === ride.id || (!isList && isSameRide(one, ride));
      const isThrough = ({rides: wanted, claimer}: Caller) =>
        claimer.senderId === taker.senderId ? wanted.some(isGiven) : !isList && wanted.every(isGiven);
      setState({
        served: [...served, {ride, taker, atMs: Date.now()}],
        callers: callers.filter(one => !isThrough(one)),
      });
      if (!isList && asSent(draftText) === ride.originalText) replaceRide('');
      if (!isList && asSent(handoffContent) === ride.handoffContent) changeHandoffContent('');
      if (!isList) passed.close(ride);
      rides.passOn(ride.cardId ?? '', taker.senderName);
      if (!latest || !isGiven(latest)) return;
      setState({handedOffClaimerKeys: [...new Set([...keys, claimerKey(taker)])]});
      const others = isList ? latest.claimers.filter(one => claimerKey(one) !== claimerKey(taker)) : [];
      const given = {...latest, claimers: [...others, taker]};
      keepSession(isList || latest.autoAssign ? given : stopBroadcastSession(given));
    },
    /** The ride in the words in which it is sent. `markSent`: a group has it. */
    takeRide() {
      const [source, leftBefore] = [reference, left];
      const {draftText, handoffContent, autoAssign} = getState();
      function markSent() {
        if (reference === source) reference = undefined;
        if (getState().handoffContent === handoffContent) isHandoffSpent = true;
        if (left === leftBefore) sentText = text;
        else dropSpentHandoff(); // The next ride stands there already.
      }
      const [text, handoff] = [draftText, handoffContent].map(asSent) as [string, string];
      return {text, handoffContent: handoff, isHandoffSpent, sentText, autoAssign, source, cardId, markSent};
    },
  };
}
