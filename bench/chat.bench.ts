import {mergeChatMessages} from '../src/store/chat-merge';
import {fullChat, message} from './full-state';
import type {Comparison} from './harness';

const next = message(1000, 'GROUP');

export default [
  {
    what: 'merge one message into a full chat list (300 and 150)',
    run: () => mergeChatMessages(fullChat, [next]),
    against: 'JSON.stringify of the list',
    other: () => JSON.stringify(fullChat),
    atMost: 0.5,
  },
] satisfies Comparison[];
