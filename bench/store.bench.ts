/*
 * Measures loading, saving and restoring the app state, and changing the rules of many groups. The
 * states are turned into text once and laid into memory backends, from which the stores read. Most
 * cases are set against plain JSON work on the same data, the others against a smaller or simpler
 * job of the same kind.
 */
import {AppStateStore} from '../src/store/app-state-store';
import {exportConfigJson} from '../src/store/backup-export';
import {importConfigJson} from '../src/store/backup-import';
import {keepOwn, restoreBackup} from '../src/store/backup-restore';
import {bulkApplyGroupRules} from '../src/store/group-rules';
import {createMemoryKeyValueBackend, storageKeys} from '../src/store/key-value';
import {fullChat, fullState} from './full-state';
import type {Comparison} from './harness';

const state = JSON.stringify(fullState);
const chat = JSON.stringify(fullChat);
/**
 * A state with this one list and no other field, so that the muted names make up its whole cost.
 */
const mutedGroups = JSON.stringify({blockedGroupNames: Array.from({length: 30_000}, (_, i) => `Xe ghép ${i}`)});

/**
 * Both texts are in the backend before the store is made. Without a chat it holds an empty list.
 */
const storeOf = (stateText: string, chatText = '[]') => {
  const backend = createMemoryKeyValueBackend();
  backend.set(storageKeys.appState, stateText);
  backend.set(storageKeys.chatHistory, chatText);
  return new AppStateStore(backend);
};
const [full, muted] = [storeOf(state, chat), storeOf(mutedGroups)];

const nameGroups = (count: number) => Array.from({length: count}, (_, i) => `Xe ghép ${i}`);
const [manyNames, fewNames] = [nameGroups(500), nameGroups(50)];
/**
 * Starting rules, made from no rules and an empty change; the measured calls then pin the same
 * groups.
 */
const [manyRules, fewRules] = [manyNames, fewNames].map(names => bulkApplyGroupRules([], names, {}));

const backupJson = exportConfigJson(fullState);
const backup = importConfigJson(backupJson);
/**
 * The prefix gives these rides other ids than those in the backup, so restoring has to merge two
 * separate sets.
 */
const otherPhone = {...fullState, rideHistory: fullState.rideHistory.map(ride => ({...ride, id: `own ${ride.id}`}))};

/**
 * Shared by the cases for time and for heap. Both sides return what they loaded.
 */
const loadFull = {
  run: () => [full.load(), full.loadChatHistory()],
  against: 'JSON.parse of both texts',
  other: () => [JSON.parse(state), JSON.parse(chat)],
};

export default [
  {...loadFull, what: 'load a full state and chat (500 rides, 450 messages)', atMost: 4},
  {...loadFull, what: 'heap that they take', atMost: 3, heap: true},
  {
    what: 'save that state',
    run: () => full.save(fullState),
    against: 'JSON.stringify of it',
    other: () => JSON.stringify(fullState),
    atMost: 1.5,
  },
  {
    what: 'load a state with 30 000 muted group names',
    run: () => muted.load(),
    against: 'JSON.parse of its text',
    other: () => JSON.parse(mutedGroups),
    atMost: 50,
  },
  {
    what: 'one change to 500 groups',
    // Ten times the groups: linear work would take about 10 times as long, quadratic work about
    // 100 times, far beyond the 15.
    run: () => bulkApplyGroupRules(manyRules ?? [], manyNames, {pinned: true}),
    against: 'to 50',
    other: () => bulkApplyGroupRules(fewRules ?? [], fewNames, {pinned: true}),
    atMost: 15,
  },
  {
    what: 'restore 250 rides onto a phone with 500 others',
    run: () => keepOwn(otherPhone, restoreBackup(otherPhone, backup)),
    against: 'reading that backup',
    other: () => importConfigJson(backupJson),
    atMost: 8,
  },
] satisfies Comparison[];
