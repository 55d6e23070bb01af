import {memo, useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useStore} from 'zustand';
import {useShallow} from 'zustand/react/shallow';
import type {ChatMessageItem} from '../../model/chat/conversation';
import {ChatRoom} from '../../screens/chat/chat-room';
import {Composer} from '../../screens/chat/composer';
import {ConversationList, type ThreadSearch} from '../../screens/chat/conversation-list';
import type {ConversationHandlers} from '../../screens/chat/conversation-props';
import {MessageSheet} from '../../screens/chat/message-sheet';
import {RoomSheet} from '../../screens/chat/room-sheet';
import {useIsLandscapeWide} from '../../ui/layout';
import {useOneModal} from '../../ui/one-modal';
import {PhotoViewer} from '../../ui/photo-viewer';
import {Pressable} from '../../ui/pressable';
import {themed} from '../../ui/theme';
import {QUICK_REACTION_PRESETS} from '../chat';
import type {App} from '../compose';
import {createConversationHandlers} from './conversation-handlers';
import {useApp} from './use-app';

/** The list, the open conversation, or in the car's holder both side by side. Each part draws itself anew, and no other. */
export const Conversations = memo(function Conversations({app}: {app: App}) {
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const [handlers] = useState(() => createConversationHandlers(app));
  const [search, setSearch] = useState<ThreadSearch>({threadSearchQuery: '', threadFilter: 'ALL'});
  const isRoomOpen = useStore(app.chat.view, view => view.isRoomOpen);
  const parts = {app, handlers};
  const list = <List {...parts} search={search} onSearch={change => setSearch(before => ({...before, ...change}))} />;
  return (
    <>
      {isWide ? (
        <View style={styles.columns}>
          <View style={styles.list}>{list}</View>
          <Room {...parts} />
        </View>
      ) : isRoomOpen ? (
        <Room {...parts} />
      ) : (
        list
      )}
      <Sheets {...parts} />
    </>
  );
});

interface PartProps {
  app: App;
  handlers: ConversationHandlers;
}

interface ListProps extends PartProps {
  search: ThreadSearch;
  onSearch: (change: Partial<ThreadSearch>) => void;
}

function List({app, handlers, search, onSearch}: ListProps) {
  return <ConversationList {...useApp(app, pickList)} {...search} onSearch={onSearch} handlers={handlers} />;
}

const pickList = ({chat, groups, zalo}: App) => ({
  threads: chat.threads(),
  activeThreadId: chat.view.getState().thread?.threadId ?? null,
  knownGroupCount: groups.knownGroups().length,
  watchedGroupCount: groups.watchedGroupCount(),
  isSyncingMessages: zalo.state.getState().isSyncingMessages,
});

function Room({app, handlers}: PartProps) {
  const isWide = useIsLandscapeWide();
  const room = useApp(app, pickRoom);
  const mustChoose = isWide && !room.thread && room.hasThreads;
  useEffect(() => {
    if (mustChoose) handlers.chooseFirstThread();
  }, [mustChoose, handlers]);
  return (
    <ChatRoom
      {...room}
      composer={<Writing app={app} handlers={handlers} />}
      cover={<Cover app={app} handlers={handlers} />}
      handlers={handlers}
    />
  );
}

function pickRoom({chat, zalo}: App) {
  const {playingVoiceId, loadingOlderHistory} = chat.state.getState();
  const {chatSearchOpen, chatSearchQuery} = chat.room.state.getState();
  return {
    chatSearchOpen,
    chatSearchQuery,
    ...chat.room.shownRows(),
    thread: chat.view.getState().thread,
    listed: chat.listedThread(),
    isNew: chat.pendingThread() !== null,
    hasThreads: chat.threads().length > 0,
    isLoadingOlder: loadingOlderHistory,
    isSyncingMessages: zalo.state.getState().isSyncingMessages,
    playingVoiceId,
  };
}

const Writing = memo(function Writing({app, handlers}: PartProps) {
  return <Composer {...useApp(app, pickComposer)} handlers={handlers} />;
});

const pickComposer = ({chat}: App) => ({
  ...chat.composer.state.getState(),
  thread: chat.view.getState().thread,
  mentionSuggestions: chat.composer.mentionSuggestions(),
});

/** While the strip is open, a tap on the messages only closes it. */
const Cover = memo(function Cover({app, handlers}: PartProps) {
  const isOpen = useStore(app.chat.composer.state, ({attachMenuOpen}) => attachMenuOpen);
  return (
    isOpen && (
      <Pressable
        role="button"
        aria-label="Đóng menu tùy chọn"
        onPress={() => handlers.setAttachMenuOpen(false)}
        style={StyleSheet.absoluteFill}
      />
    )
  );
});

function Sheets({app, handlers}: PartProps) {
  const {sheet, thread} = useStore(
    app.chat.view,
    useShallow(view => ({sheet: view.sheet, thread: view.thread})),
  );
  const layer = useOneModal(sheet?.kind ?? null);
  if (layer === null || sheet === null) return null;
  if (sheet.kind === 'message') return <Message app={app} handlers={handlers} pressed={sheet.item} />;
  if (sheet.kind === 'room' && thread) {
    const title = app.chat.listedThread()?.groupName || thread.threadName;
    return <RoomSheet thread={thread} title={title} handlers={handlers} />;
  }
  if (sheet.kind !== 'photo') return null;
  return (
    <PhotoViewer
      title="Ảnh"
      photos={sheet.photos}
      album={{index: sheet.index, onTurn: index => handlers.openSheet({...sheet, index})}}
      onClose={handlers.closeSheet}
      closeLabel="Đóng trình xem ảnh"
    />
  );
}

/** Shows the message as it is by now: others react, and the messenger may still be taking it back. */
function Message({app, handlers, pressed}: PartProps & {pressed: ChatMessageItem}) {
  const [pick] = useState(() => ({chat}: App) => ({
    item: chat.room.findRow(pressed),
    undoingMsgId: chat.state.getState().undoingMsgId,
  }));
  return <MessageSheet {...useApp(app, pick)} quickReactions={QUICK_REACTION_PRESETS} handlers={handlers} />;
}

const useStyles = themed(colors => ({
  columns: {flex: 1, flexDirection: 'row'},
  list: {width: 280, borderRightWidth: 1, borderColor: colors.hairline},
}));
