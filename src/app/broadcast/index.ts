import {createStore} from 'zustand/vanilla';
import type {BroadcastSession} from '../../model/broadcast/broadcast-session';
import type {RideCard} from '../../ride/ride-card';
import {
  type BroadcastDraft,
  type BroadcastPreset,
  normalizeBroadcastDrafts,
  normalizeBroadcastPresets,
} from '../../store/broadcast-records';
import type {Readable} from '../base/watch';
import {tellAgain} from '../rides';
import type {BroadcastDeps, BroadcastState} from './broadcast-tools';
import {createClaims} from './claims';
import {createDictations} from './dictations';
import {createGiving} from './giving';
import {createGroupTalk} from './group-talk';
import {followOwnHands} from './own-hands';
import {createPassedRides} from './passed-rides';
import {createPosting} from './posting';
import {createRideDraft} from './ride-draft';
import {createRideGone} from './ride-gone';
import {createSending} from './sending';

export type Broadcast = ReturnType<typeof createBroadcast>;

/** A ride that the driver cannot take goes to his other groups, and its customer to one driver. */
export function createBroadcast(deps: BroadcastDeps) {
  const {life, saved, zalo, rides} = deps;
  const state = createStore<BroadcastState>(() => ({
    activeSession: null,
    takers: [],
    sending: null,
    draftText: '',
    handoffContent: '',
    autoAssign: true,
    dictation: null,
    selectedGroupIds: saved.getState().lastBroadcastGroupIds,
  }));
  const passed = createPassedRides(deps);
  const talk = createGroupTalk({...deps, passed});
  const posting = createPosting({...deps, talk});

  /** A broadcast that has ended names the groups that have the ride, and no others. */
  function keepSession(session: BroadcastSession) {
    if (session.status === 'stopped') passed.setOpen(session, false);
    const reached = {targetGroupIds: passed.reachedGroupIds(session)};
    state.setState({activeSession: session.status === 'running' ? session : {...session, ...reached}});
  }

  const {dropSpentHandoff, clearRide, takeRide, ...rideDraft} = createRideDraft({...deps, state});
  const tools = {...deps, state, posting, passed, keepSession};
  const giving = createGiving({...tools, clearRide});
  const claims = createClaims({...tools, ...giving, talk});
  const {followRide, hearGone} = createRideGone({...tools, ...giving, ...claims});
  const {startDictations, ...dictations} = createDictations(tools, rideDraft);
  const {stopSending, start, ...sending} = createSending({...tools, takeRide, dropSpentHandoff});

  /** The customers of one driver or account are nothing to the next. */
  function endAll() {
    stopSending();
    posting.forgetRequests();
    passed.forgetRides();
    state.setState({activeSession: null, takers: []});
  }

  return {
    state: state as Readable<BroadcastState>,
    start() {
      talk.startListening();
      start();
      startDictations();
      followRide();
      followOwnHands({...tools, ...giving, ...claims});
      life.add(zalo.on('dropped', kind => kind === 'switched-off' && stopSending()));
      life.add(zalo.on('dropped', kind => kind === 'logged-out' && endAll()));
      life.add(zalo.on('newLogin', endAll)); // Perhaps of another account.
    },
    ...rideDraft,
    /** Another driver has the phone. */
    forgetDriver() {
      endAll();
      rideDraft.replaceRide('');
      rideDraft.changeHandoffContent('');
      rideDraft.changeAutoAssign(true);
    },
    ...dictations,
    ...sending,
    ...claims,
    hearGone,
    onDismissSession() {
      dropSpentHandoff();
      const {activeSession, takers} = state.getState();
      if (activeSession) passed.setOpen(activeSession, false);
      state.setState({activeSession: null, takers: takers.filter(({given}) => given)});
    },
    handleOpenCanhMeForward(card: RideCard) {
      const {id, message, zaloQuoteRef: ref} = card;
      const text = tellAgain(card, rides.statusOf(id) === 'ACCEPTED'); // Of a list the driver has one ride.
      rideDraft.openBroadcastComposer(text.trim(), ref && {id: ref.msgId, ts: ref.timestampMs ?? message.sentAtMs}, id);
    },

    saveBroadcastPresets: (presets: readonly BroadcastPreset[]) =>
      saved.change(before => ({...before, broadcastPresets: normalizeBroadcastPresets(presets)})),
    saveBroadcastDrafts: (drafts: readonly BroadcastDraft[]) =>
      saved.change(before => ({...before, broadcastDrafts: normalizeBroadcastDrafts(drafts)})),
  };
}
