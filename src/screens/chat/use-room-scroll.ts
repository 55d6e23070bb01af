import {type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState} from 'react';
import {type FlatList, Keyboard, type NativeScrollEvent, type NativeSyntheticEvent} from 'react-native';
import {findQuotedRowIndex} from '../../model/chat/chat-rows';
import type {ChatListItem, ChatMessageItem, OpenThread} from '../../model/chat/conversation';
import type {LiveChatMessage} from '../../store/chat-message';
import {hapticLight} from '../../ui/haptics';
import type {ConversationHandlers} from './conversation-props';

/** So near to the newest message the list follows new ones. */
export const NEAR_PX = 90;
const HIGHLIGHT_MS = 1800;
/** Rows that were never drawn have no place yet: by then they have been. */
const RETRY_MS = 240;

interface RoomRows {
  thread: OpenThread;
  /** Newest first. */
  rows: readonly ChatListItem[];
  handlers: ConversationHandlers;
}

interface RoomScroll {
  list: RefObject<FlatList<ChatListItem> | null>;
  /** The driver reads older messages: nothing but himself moves the list. */
  isAway: boolean;
  onScroll: (event: NativeSyntheticEvent<NativeScrollEvent>) => void;
  scrollToNewest: (animated?: boolean) => void;
  isHighlighted: (item: ChatMessageItem) => boolean;
  jumpToQuotedMessage: (quoting: LiveChatMessage) => void;
  onScrollToIndexFailed: (info: {index: number; averageItemLength: number}) => void;
}

/** Where the list of a conversation stands: at its newest end, or where the driver has scrolled or was led to. */
export function useRoomScroll({thread, rows, handlers}: RoomRows): RoomScroll {
  const {readBack, revealQuoted} = handlers;
  const list = useRef<FlatList<ChatListItem>>(null);
  const [isAway, setAway] = useState(false);
  const [quoting, setQuoting] = useState<LiveChatMessage | null>(null);
  /** Another object each time: who taps the same quote again is led there again. */
  const [shown, setShown] = useState<{id: string} | null>(null);
  const [misses, setMisses] = useState(0);

  const scrollToNewest = useCallback((animated = true) => list.current?.scrollToOffset({offset: 0, animated}), []);

  // The driver has opened it anew, beside the list.
  const openedThread = useRef(thread);
  useEffect(() => {
    if (openedThread.current !== thread) scrollToNewest(false);
    openedThread.current = thread;
  }, [thread, scrollToNewest]);

  useEffect(() => (isAway ? readBack() : undefined), [isAway, readBack]);

  const newest = rows.find(row => row.kind === 'message');
  const newestKey = newest && `${newest.msg.cliMsgId || newest.msg.msgId}|${newest.albumPhotos.length}`;
  const follow = useEffectEvent(() => {
    if (!isAway || newest?.msg.isSelfSent || newest?.msg.outgoing) scrollToNewest(!isAway);
  });
  useEffect(() => {
    if (newestKey) follow();
  }, [newestKey]);
  useEffect(() => {
    const keyboard = Keyboard.addListener('keyboardDidShow', () => !isAway && scrollToNewest());
    return () => keyboard.remove();
  }, [isAway, scrollToNewest]);

  // The quoted message may have to come among the rows first.
  useEffect(() => {
    const row = quoting && rows[findQuotedRowIndex(quoting, rows)];
    if (row?.kind !== 'message') return;
    setQuoting(null);
    setMisses(0);
    setShown({id: lastIdOf(row)});
  }, [quoting, rows]);
  const scrollToShown = useEffectEvent(() => {
    const index = rows.findIndex(row => row.kind === 'message' && lastIdOf(row) === shown?.id);
    if (index >= 0) list.current?.scrollToIndex({index, viewPosition: 0.45, animated: true});
  });
  useEffect(() => {
    if (shown === null) return;
    const timer = setTimeout(scrollToShown, misses > 0 ? RETRY_MS : 0);
    return () => clearTimeout(timer);
  }, [shown, misses]);
  useEffect(() => {
    if (shown === null) return;
    const timer = setTimeout(() => setShown(null), HIGHLIGHT_MS);
    return () => clearTimeout(timer);
  }, [shown]);

  return {
    list,
    isAway,
    onScroll: ({nativeEvent}) => setAway(nativeEvent.contentOffset.y > NEAR_PX),
    scrollToNewest,
    isHighlighted: item => lastIdOf(item) === shown?.id,
    jumpToQuotedMessage: useCallback(
      message => {
        hapticLight();
        if (revealQuoted(message)) setQuoting(message);
      },
      [revealQuoted],
    ),
    onScrollToIndexFailed({index, averageItemLength}) {
      list.current?.scrollToOffset({offset: averageItemLength * index, animated: true});
      setMisses(misses + 1);
    },
  };
}

/** An album's first photo is another one once older messages have come. */
const lastIdOf = ({msg, albumPhotos}: ChatMessageItem) => albumPhotos.at(-1)?.msgId ?? msg.msgId;
