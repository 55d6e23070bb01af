import {createStore} from 'zustand/vanilla';
import type {Readable} from '../base/watch';
import {createActions} from './actions';
import {type ChatDeps, type ChatState, INITIAL_CHAT_STATE} from './chat-tools';
import {createComposer} from './composer';
import {createComposing} from './composing';
import {createHistory} from './history';
import {createMessages} from './messages';
import {createOpening} from './open';
import {createRoom} from './room';
import {createSending} from './sending';
import {createThreadList} from './thread-list';
import {createView} from './view';
import {createVoiceMessage} from './voice-message';
import {createVoiceNotes} from './voice-notes';

export {QUICK_REACTION_PRESETS} from './actions';
export type {ChatCopy} from './messages';

export type Chat = ReturnType<typeof createChat>;

/** The conversations, and everything that the driver does in them. */
export function createChat(deps: ChatDeps) {
  const state = createStore<ChatState>(() => INITIAL_CHAT_STATE);
  const messages = createMessages({...deps, state});
  const {startView, ...view} = createView(deps);
  const tools = {...deps, state, messages, view: view.view, composing: createComposing()};
  const actions = createActions(tools);
  const voiceNotes = createVoiceNotes(tools);
  const sending = createSending({...tools, voiceNotes});
  const history = createHistory(tools);
  const room = createRoom({...tools, ...view, actions, history});
  const composer = createComposer({...tools, actions, sending, room});
  const voiceMessage = createVoiceMessage({...tools, sending, composer});
  return {
    ...messages,
    ...view,
    ...createOpening(deps),
    ...actions,
    ...voiceNotes,
    ...sending,
    ...createThreadList({...tools, ...view, composer}),
    wasMissed: history.wasMissed,
    state: state as Readable<ChatState>,
    start() {
      messages.start();
      startView();
      for (const part of [history, actions, voiceNotes, room, composer, voiceMessage]) part.start();
    },
    /** What of the open conversation is shown. */
    room,
    /** What the driver is about to say. */
    composer,
    voiceMessage,

    /** The newest thing that is open in the conversation. False: none is. */
    closeNewest(): boolean {
      const {voice, pendingPhoto, attachMenuOpen, quoteTarget} = composer.state.getState();
      const steps: [boolean, () => void][] = [
        [voice.mode !== 'idle', voiceMessage.cancelRecording],
        [pendingPhoto !== null, composer.dropPhoto],
        [room.state.getState().chatSearchOpen, () => room.setChatSearchOpen(false)],
        [attachMenuOpen, () => composer.setAttachMenuOpen(false)],
        [quoteTarget !== null, () => composer.setQuoteTarget(null)],
      ];
      const [, close] = steps.find(([isOpen]) => isOpen) ?? [];
      close?.();
      return close !== undefined;
    },
  };
}
