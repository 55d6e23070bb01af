/*
 * Times the drawing of a conversation to markup with 300 messages against 30. Ten times the
 * messages may cost only half as much again, which fails if the work of drawing grows in step with
 * the rows.
 */
import {renderToStaticMarkup} from 'react-dom/server';
import {View} from 'react-native';
import {buildChatListItems} from '../src/model/chat/chat-rows';
import {ChatRoom} from '../src/screens/chat/chat-room';
import type {ConversationHandlers} from '../src/screens/chat/conversation-props';
import {message} from './full-state';
import type {Comparison} from './harness';

const thread = {threadId: '1', threadName: 'Xe ghép Hà Nội - Nội Bài', threadType: 'GROUP'} as const;

function draw(messageCount: number) {
  const messages = Array.from({length: messageCount}, (_, i) => message(i, 'GROUP'));
  const rows = buildChatListItems(messages, {unreadCount: 5, threadId: '1'}).reverse();
  // The messages and rows above are made once, when the module loads; the function returned here
  // is what gets timed, so it covers the drawing alone.
  return () =>
    renderToStaticMarkup(
      <ChatRoom
        thread={thread}
        listed={undefined}
        isNew={false}
        rows={rows}
        hiddenCount={0}
        chatSearchOpen={false}
        chatSearchQuery=""
        isLoadingOlder={false}
        isSyncingMessages={false}
        playingVoiceId={null}
        composer={<View />}
        cover={<View />}
        handlers={{} as ConversationHandlers}
      />,
    );
}

export default [
  {
    what: 'draw a conversation of 300 messages',
    run: draw(300),
    against: 'of 30',
    other: draw(30),
    atMost: 1.5,
  },
] satisfies Comparison[];
