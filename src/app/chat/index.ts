import type {Base} from '../base';
import type {Groups} from '../groups';
import type {Nav} from '../nav';
import type {Zalo} from '../zalo';
import {createMessages} from './messages';
import {createOpening} from './open';
import {createView} from './view';

export type {ChatCopy, ChatState, MessageIds, OwnMessage} from './messages';

export type {ChatView, ChatViewThread} from './view';

export type Chat = ReturnType<typeof createChat>;

/** The conversations, and everything that the driver does in them. */
export function createChat(deps: Base & {nav: Nav; groups: Groups; zalo: Zalo}) {
  const {outside, life, zalo} = deps;
  const messages = createMessages(deps);
  const {startView, ...view} = createView(deps);
  const stopVoiceNote = () => void outside.ttsAdapter.stopAudio();
  return {
    ...messages,
    start() {
      messages.start();
      startView();
      life.add(zalo.on('dropped', kind => kind === 'logged-out' && stopVoiceNote()));
    },
    stopVoiceNote,
    ...view,
    ...createOpening(deps, messages.handleMarkThreadRead),
  };
}
