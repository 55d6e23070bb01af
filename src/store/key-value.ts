/** Texts by key, read and written in one step, so that the first screen already has them. */
export interface KeyValueBackend {
  get(key: string): string | null;
  set(key: string, value: string): boolean;
  remove(key: string): boolean;
}

export function createMemoryKeyValueBackend(): KeyValueBackend {
  const texts = new Map<string, string>();
  return {
    get: key => texts.get(key) ?? null,
    set(key, value) {
      texts.set(key, value);
      return true;
    },
    remove: key => texts.delete(key),
  };
}

export const storageKeys = {
  chatHistory: 'quillbern.chat_history.v1',
  /** What has come or changed in the chats since. */
  chatNews: 'quillbern.chat_news.v1',
  /** What the driver has deleted: the messenger brings it again. */
  deletedMessages: 'quillbern.deleted_messages.v1',
  /** The filter that the driver has begun to write. */
  filterDraft: 'quillbern.filter_draft.v1',
  /** Earlier versions kept the ride there that he was about to pass on, with its customer's number. */
  rideDraft: 'quillbern.ride_draft.v1',
  roadgraphCache: 'quillbern.roadgraph_cache.v1',
  corridorRouteCache: 'quillbern.corridor_route_cache.v1',
  /** The last state text that could not be read. */
  corruptAppState: 'quillbern.app_state.v1:corrupt_backup',
  appState: 'quillbern.app_state.v1',
};

/** Undefined for a text that is missing or is not JSON. */
export function readJson(text: string | null): unknown {
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
