import {mergeChatMessages} from '../src/store/chat-merge';
import {message} from './full-state';
import type {Comparison} from './harness';

const list = mergeChatMessages(
  [],
  [
    ...Array.from({length: 300}, (_, i) => message(i, 'GROUP')),
    ...Array.from({length: 150}, (_, i) => message(i * 2, 'USER')),
  ],
);
const next = message(1000, 'GROUP');

export default [
  {
    what: 'merge one message into a full chat list (300 and 150)',
    run: () => mergeChatMessages(list, [next]),
    against: 'JSON.stringify of the list',
    other: () => JSON.stringify(list),
    atMost: 0.5,
  },
] satisfies Comparison[];
