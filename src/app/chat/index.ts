import type {Base} from '../base';
import type {Nav} from '../nav';
import type {Zalo} from '../zalo';
import {createMessages} from './messages';
import {createOpening} from './open';

export type {ChatCopy, ChatState, MessageIds, OwnMessage} from './messages';

export type Chat = ReturnType<typeof createChat>;

/** The conversations, and everything that the driver does in them. */
export function createChat(deps: Base & {nav: Nav; zalo: Zalo}) {
  const {outside, life, zalo} = deps;
  const messages = createMessages(deps);
  const stopVoiceNote = () => void outside.ttsAdapter.stopAudio();
  return {
    ...messages,
    start() {
      messages.start();
      life.add(zalo.on('dropped', kind => kind === 'logged-out' && stopVoiceNote()));
    },
    stopVoiceNote,
    ...createOpening(deps, messages.handleMarkThreadRead),
  };
}
