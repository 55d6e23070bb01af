import {createStore} from 'zustand/vanilla';
import type {ComposerState, ComposerTask} from '../../model/chat/composer-state';

export type Composing = ReturnType<typeof createComposing>;

/** What the driver is about to say. Apart from all other state: it changes with every letter. */
export function createComposing() {
  const state = createStore<ComposerState>(() => ({
    composerText: '',
    pickedMentions: [],
    mentionsThreadId: '',
    quoteTarget: null,
    tagQuotedSender: false,
    attachMenuOpen: false,
    pendingPhoto: null,
    voice: SILENT,
    unsentVoice: new Map(),
    busy: new Set(),
  }));
  const {getState, setState} = state;

  function setBusy(task: ComposerTask, isBusy: boolean) {
    const busy = new Set(getState().busy);
    if (isBusy) busy.add(task);
    else busy.delete(task);
    setState({busy});
  }

  return {
    state,
    isBusy: (task: ComposerTask) => getState().busy.has(task),
    setBusy,
    /** A second press does nothing until the first is through. */
    async once(task: ComposerTask, act: () => Promise<boolean>): Promise<boolean> {
      if (getState().busy.has(task)) return false;
      setBusy(task, true);
      try {
        return await act();
      } finally {
        setBusy(task, false);
      }
    },
  };
}

export const SILENT: ComposerState['voice'] = {mode: 'idle', startedAtMs: 0};
