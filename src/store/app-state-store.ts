import {isRecord} from '../base/guards';
import {type AppState, createDefaultAppState, readAppState, tidyAppState} from './app-state';
import {ChatHistory} from './chat-history';
import {CorridorRouteCache} from './corridor-route-cache';
import {type KeyValueBackend, readJson, storageKeys} from './key-value';
import {RoadZoneCache} from './road-zone-cache';

export class AppStateStore {
  private readonly backend: KeyValueBackend;
  private readonly chats: ChatHistory;
  private readonly roadZones: RoadZoneCache;
  private readonly corridorRoutes: CorridorRouteCache;

  constructor(backend: KeyValueBackend) {
    this.backend = backend;
    this.chats = new ChatHistory(backend);
    this.roadZones = new RoadZoneCache(backend);
    this.corridorRoutes = new CorridorRouteCache(backend);
  }

  /** The stored state, or the defaults. A text that cannot be read is kept aside, not lost with the next save. */
  load(now = Date.now()): AppState {
    this.invalidateRoadgraphCache();
    const text = this.backend.get(storageKeys.appState);
    const stored = readJson(text);
    this.backend.remove(storageKeys.rideDraft);
    if (isRecord(stored)) {
      const state = readAppState(stored, now);
      if (holdsRide(stored)) this.save(state);
      return state;
    }

    const state = createDefaultAppState();
    try {
      if (text) this.backend.set(storageKeys.corruptAppState, text);
      else this.save(state); // Before anything else can fail: the device id must not change.
    } catch {
      // A full or broken storage must not keep the app from starting.
    }
    return state;
  }

  save(state: AppState): boolean {
    return this.backend.set(storageKeys.appState, JSON.stringify(tidyAppState(state)));
  }

  /** On a full phone, for the state: what goes can be loaded again. */
  makeRoom(): void {
    this.chats.makeRoom();
    for (const key of [storageKeys.corridorRouteCache, storageKeys.roadgraphCache]) this.backend.remove(key);
  }

  /** Forgets everything, a damaged text included. Whether the state is gone. */
  clear(): boolean {
    this.invalidateRoadgraphCache();
    const {appState, ...others} = storageKeys;
    for (const key of Object.values(others)) this.backend.remove(key);
    return this.backend.remove(appState);
  }

  loadChatHistory: ChatHistory['load'] = ownRoom => this.chats.load(ownRoom);
  saveChatHistory: ChatHistory['save'] = (...chats) => this.chats.save(...chats);
  loadDeletedMessageIds = () => this.chats.loadDeletedIds();
  saveDeletedMessageIds: ChatHistory['saveDeletedIds'] = ids => this.chats.saveDeletedIds(ids);
  clearChatHistory = () => this.chats.clear();

  /** Unchecked: whoever writes a draft knows how to read it. */
  loadDraft = (name: 'filterDraft'): unknown => readJson(this.backend.get(storageKeys[name]));
  /** Null forgets it. */
  saveDraft = (name: 'filterDraft', draft: object | null): boolean =>
    draft ? this.backend.set(storageKeys[name], JSON.stringify(draft)) : this.backend.remove(storageKeys[name]);

  loadRoadgraphNear: RoadZoneCache['loadNear'] = (...point) => this.roadZones.loadNear(...point);
  saveRoadgraphCell: RoadZoneCache['save'] = (...cell) => this.roadZones.save(...cell);
  saveRoadgraphCellWithStats: RoadZoneCache['saveWithStats'] = (...cell) => this.roadZones.saveWithStats(...cell);
  expireRoadgraphZone: RoadZoneCache['expire'] = (...zone) => this.roadZones.expire(...zone);
  getRoadgraphCacheStats: RoadZoneCache['stats'] = nowMs => this.roadZones.stats(nowMs);
  invalidateRoadgraphCache = () => this.roadZones.invalidate();

  getCachedCorridorRoute: CorridorRouteCache['get'] = (...ends) => this.corridorRoutes.get(...ends);
  putCachedCorridorRoute: CorridorRouteCache['put'] = (...route) => this.corridorRoutes.put(...route);
}

/** Earlier versions also kept what the phone's other drivers had in their composers. */
const holdsRide = ({leftWriting}: Record<string, unknown>) =>
  Array.isArray(leftWriting) && leftWriting.some(left => isRecord(left) && 'ride' in left);
