/*
 * Shows the broadcasts' screen over sample groups, rides and takers, in the state that the address
 * asks for. The ride and those who answered it are made once, at the first render. After that the
 * handlers change one state object, a few fields at a time, and the screen draws from it. No
 * broadcast leaves the page: sending only plays its progress.
 */
import {useMemo, useState} from 'react';
import type {BroadcastResult} from '../../src/model/broadcast/broadcast-request';
import {
  type BroadcastSession,
  createBroadcastSession,
  stopBroadcastSession,
  type Taker,
} from '../../src/model/broadcast/broadcast-session';
import type {TextChange} from '../../src/model/broadcast/draft-text';
import {PassBroadcasterScreen} from '../../src/screens/broadcast/broadcast-screen';
import type {BroadcastHandlers, BroadcastProps} from '../../src/screens/broadcast/props';
import {useOverlayToast} from '../../src/ui/toast';
import {shows} from '../scene';
import {SampleScreen} from './sample-page';

/**
 * Name and number of members. The place in the list makes the id, so a new group belongs at the
 * end: presets, the session and the claimers point to `g1` or to GROUPS[3].
 */
const GROUPS = [
  ['Sân bay Nội Bài 24/7', 486],
  ['An Phú', 212],
  ['Xe ghép Bắc Ninh - Hà Nội', 934],
  ['Hội lái xe Hải Dương – Hà Nội – Nội Bài uy tín', 1204],
  ['Tài xế Cầu Giấy', 158],
  ['Xe tiện chuyến Nam Định', 77],
  ['Xe ghép miền Bắc', 2310],
  ['Hội xe Long Biên', 0],
] as const;
const groups = GROUPS.map(([groupName, memberCount], index) => ({
  groupId: `g${index}`,
  groupName,
  memberCount,
  isVip: index < 2,
}));

const rounds = {repeatIntervalSec: 60, maxRounds: 3};
/**
 * The second preset names `g9`, while the groups end at `g7`, so the screen also gets a preset
 * with a group that is not there.
 */
const PRESETS = [
  {id: 'bp_1', name: 'Nội Bài sáng', groupIds: ['g0', 'g1', 'g4'], maskPhoneDefault: true, ...rounds},
  {id: 'bp_2', name: 'Bắc Ninh', groupIds: ['g2', 'g9'], maskPhoneDefault: true, ...rounds},
];
/**
 * The title is the first 48 characters of the text; the second draft is longer and loses its end
 * there.
 */
const DRAFTS = ['Nội Bài về Cầu Giấy 300k xe 4 chỗ', 'Bắc Ninh – Hà Nội 7h sáng 250k, 2 khách, đón tận nhà'].map(
  (text, index) => ({id: `bd_${index}`, title: text.slice(0, 48), text, maskPhone: true, createdAtMs: index}),
);

const RIDE = '14h30 4 chỗ Cầu Giấy – Nội Bài 280k, khách 0912345678 đón 68 Duy Tân';
const CLAIMER = {senderId: '71', senderName: 'Tuấn 79', groupId: 'g1', groupName: 'An Phú', text: 'Ok!'};

/** Of one of the rides before. */
const LATE_TAKER = {
  ride: createBroadcastSession({
    id: 'late',
    text: '5h sáng mai Long Biên – Nội Bài 250k, khách 0987654321 có 3 vali to',
    targetGroupIds: ['g3'],
  }),
  claimer: {...CLAIMER, senderId: '72', senderName: 'Hùng Long Biên', groupName: GROUPS[3][0], timestampMs: Date.now()},
};

/** Of the ride that is on its way. */
const CALLER = {...CLAIMER, senderId: '73', senderName: 'Kiên', text: 'thêm 50 thì em đi', timestampMs: Date.now()};

/**
 * The first state that matches wins, so `running` goes before `claimed`, and `finished` before
 * `stopped`. With none of them there is no ride, and null leaves the screen free for a new one.
 */
function readSession(): BroadcastSession | null {
  const nowMs = Date.now();
  const session = createBroadcastSession({
    ...rounds,
    text: RIDE,
    targetGroupIds: ['g0', 'g1', 'g2', 'g4'],
    handoffContent: shows('finished') ? '' : 'Anh Nam 0912345678, đón 68 Duy Tân',
  });
  // What the states below start from: two of the three rounds are sent. `finished` raises that to
  // three.
  const sent = {
    ...session,
    roundsSent: 2,
    lastSentAtMs: nowMs,
    byHand: shows('byhand') ? ('spoken' as const) : undefined,
  };
  // Leaves 38 of the interval's 60 seconds to count down.
  if (shows('running')) return {...sent, nextSendAtMs: nowMs + 38_000};
  // Both have the same session; only the takers tell a ride that was claimed from one that was
  // given away.
  if (shows('claimed') || shows('given'))
    return {...sent, status: 'claimed', claimers: [{...CLAIMER, timestampMs: nowMs}]};
  if (shows('finished')) return {...sent, status: 'completed', roundsSent: 3};
  return shows('stopped') ? stopBroadcastSession(sent) : null;
}

/**
 * Runs only when there is a ride. So `called` needs a word beside it that makes readSession return
 * one, and `off` shows only together with `given`.
 */
function readTakers(ride: BroadcastSession): Taker[] {
  const taker = {ride, claimer: {...CLAIMER, timestampMs: Date.now()}};
  return [
    ...(shows('called') ? [{ride, claimer: CALLER}] : []),
    ...(shows('claimed') ? [taker] : []),
    ...(shows('given') ? [{...give(taker), isOff: shows('off')}] : []),
  ];
}
/**
 * Copies the taker and leaves the one it got unchanged. It may be declared below readTakers
 * because that runs only when the page renders.
 */
const give = (taker: Taker): Taker => ({...taker, given: {atMs: Date.now(), offers: [], cardId: '', others: []}});

/**
 * The broadcasts' tab. In the address, `show` says in which state: `number` in the ride's text, `sending`, `running`,
 * `called`, `byhand`, `claimed`, `given`, `off`, `finished`, `stopped`, `late`, `nogroups`, `unlinked`, `reconnecting`,
 * `dictating`.
 */
export function BroadcastPage() {
  const {showToast} = useOverlayToast();
  // Kept in a state of its own so that the takers below hold the very session that is shown;
  // reading it twice would make two. Later changes go to the big state, not to this one.
  const [activeSession] = useState(readSession);
  const [state, setState] = useState<Omit<BroadcastProps, 'handlers'>>(() => ({
    zaloConnected: !shows('unlinked'),
    zaloReconnecting: shows('reconnecting'),
    isDeviceOnline: true,
    draftText: shows('number') ? RIDE : '',
    handoffContent: '',
    autoAssign: true,
    dictation: shows('dictating') ? {target: 'ride', phase: 'listening', startedAtMs: Date.now()} : null,
    groups: shows('nogroups') ? [] : groups,
    watchedGroups: groups,
    selectedGroupIds: ['g0', 'g1', 'g2', 'g4'],
    lastBroadcastGroupIds: ['g0', 'g1', 'g2', 'g4'],
    presets: PRESETS,
    drafts: DRAFTS,
    sending: shows('sending') ? {sent: 2, total: 4} : null,
    activeSession,
    takers: [...(shows('late') ? [LATE_TAKER] : []), ...(activeSession ? readTakers(activeSession) : [])],
  }));

  const handlers = useMemo((): BroadcastHandlers => {
    // Merges into the newest state, so two changes in a row do not undo each other.
    const put = (change: Partial<BroadcastProps>) => setState(before => ({...before, ...change}));
    // The screen may give the new text or a function of the old one. The function gets the text as
    // it is at that moment, not as it was when the handlers were made.
    const write = (field: 'draftText' | 'handoffContent') => (next: TextChange) =>
      setState(before => ({...before, [field]: typeof next === 'function' ? next(before[field]) : next}));
    // Shows one of four as sent for 800 ms, then answers that it failed. No session comes of it,
    // whether the screen sent once or wanted to repeat.
    async function send(): Promise<BroadcastResult> {
      put({sending: {sent: 1, total: 4}});
      await new Promise(resolve => setTimeout(resolve, 800));
      put({sending: null});
      return {ok: false};
    }
    return {
      changeDraftText: write('draftText'),
      changeHandoffContent: write('handoffContent'),
      replaceRide: write('draftText'),
      changeAutoAssign: autoAssign => put({autoAssign}),
      changeSelectedGroupIds: change =>
        setState(before => ({...before, selectedGroupIds: change(before.selectedGroupIds)})),
      // The clipboard itself is not read, so pasting gives the same ride each time.
      readClipboard: () => RIDE,
      toggleDictation: target => put({dictation: {target, phase: 'listening', startedAtMs: Date.now()}}),
      cancelDictation: () => put({dictation: null}),
      onSavePresets: presets => put({presets}),
      onSaveDrafts: drafts => put({drafts}),
      onSendToGroups: send,
      onStartRepeatSession: send,
      onStopRepeatSession: () => put({activeSession: null}),
      onDismissSession: () => put({activeSession: null}),
      // The list becomes this one taker; the others leave the screen with the handing over.
      handoffToClaimer: taker => put({takers: [give(taker)]}),
      onOpenZaloTab: () => showToast('Mở tab Zalo'),
      onOpenZaloGroups: () => showToast('Mở nhóm Zalo'),
    };
  }, [showToast]);

  return (
    <SampleScreen>
      <PassBroadcasterScreen {...state} handlers={handlers} />
    </SampleScreen>
  );
}
