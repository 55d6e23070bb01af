import {memo, type ReactElement, type ReactNode, useEffect} from 'react';
import {useWindowDimensions, View} from 'react-native';
import type {ChatListItem, OpenThread} from '../../model/chat/conversation';
import {Avatar} from '../../ui/avatar';
import {Button, IconButton} from '../../ui/button';
import {Card} from '../../ui/card';
import {EmptyState} from '../../ui/empty-state';
import {withHaptic} from '../../ui/haptics';
import {ArrowLeftIcon, HistoryIcon, MoreVerticalIcon, SearchIcon, SettingsGearIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {LongList} from '../../ui/long-list';
import {Pressable} from '../../ui/pressable';
import {ShimmerBox} from '../../ui/shimmer-box';
import {TextField} from '../../ui/text-field';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {OverlayToastBanner} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import {useBack} from '../../ui/use-back';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import type {ChatRoomProps, ConversationHandlers} from './conversation-props';
import {MessageRow} from './message-row';
import {NEAR_PX, useRoomScroll} from './use-room-scroll';

interface RoomProps extends ChatRoomProps {
  /** Both pick their own state: a letter draws no message anew. */
  composer: ReactElement;
  /** Lies over the messages while it is open. */
  cover: ReactElement;
}

/** One conversation, its newest message above the field in which the driver answers. */
export function ChatRoom(props: RoomProps) {
  const {thread, composer, cover, handlers} = props;
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  useBack(() => {
    if (handlers.closeNewest()) return true;
    if (!isWide) handlers.leaveRoom();
    return !isWide;
  });
  if (!thread) return <NoThread onOpenGroups={handlers.openGroups} />;
  return (
    <View style={styles.room}>
      <View style={styles.conversation}>
        <RoomBar
          title={props.listed?.groupName || thread.threadName || 'Tin nhắn Zalo'}
          avatarUrl={props.listed?.avatarUrl}
          isGroup={thread.threadType === 'GROUP'}
          isVip={props.listed?.isVip === true}
          isSearching={props.chatSearchOpen}
          isWide={isWide}
          handlers={handlers}
        />
        {props.chatSearchOpen && (
          <View style={styles.search}>
            <TextField
              autoFocus
              label="Tìm nội dung, người gửi..."
              icon={SearchIcon}
              value={props.chatSearchQuery}
              onChangeText={handlers.setChatSearchQuery}
              onClear={() => handlers.setChatSearchQuery('')}
              clearLabel="Xoá tìm kiếm tin nhắn"
            />
          </View>
        )}
        <OverlayToastBanner insidePane />
        <Messages key={thread.threadId} {...props} thread={thread} />
        {cover}
      </View>
      {composer}
    </View>
  );
}

const NoThread = ({onOpenGroups}: {onOpenGroups: () => void}) => (
  <EmptyState
    title="Chọn nhóm Zalo để bắt đầu xem tin nhắn"
    line="Hãy tích chọn các nhóm Zalo chạy xe bạn muốn theo dõi để xem tin nhắn và trả lời nhanh ngay tại đây."
    actions={[{label: 'Chọn nhóm theo dõi', look: 'primary', onPress: onOpenGroups}]}
  />
);

interface OpenRoomProps extends ChatRoomProps {
  thread: OpenThread;
}

interface RoomBarProps {
  title: string;
  avatarUrl: string | undefined;
  isGroup: boolean;
  isVip: boolean;
  isSearching: boolean;
  isWide: boolean;
  handlers: ConversationHandlers;
}

/** A new message changes nothing in it. */
const RoomBar = memo(function RoomBar(props: RoomBarProps) {
  const {title, isGroup, isSearching, isWide, handlers} = props;
  const {colors} = useTheme();
  const styles = useStyles();
  return (
    <View style={[styles.bar, isWide && styles.lowBar]}>
      {!isWide && (
        <IconButton
          bare
          icon={ArrowLeftIcon}
          label="Quay lại danh sách nhóm"
          onPress={withHaptic(handlers.leaveRoom)}
        />
      )}
      <Pressable
        role="button"
        aria-label={isGroup ? `Cài đặt nhóm ${title}` : title}
        disabled={!isGroup}
        onPress={withHaptic(handlers.openGroupSettings)}
        style={styles.who}
      >
        <Avatar name={title} url={props.avatarUrl} size={isWide ? 32 : 36} />
        <View style={styles.texts}>
          <View style={styles.name}>
            <Txt kind="label" lines={1} style={styles.shrinks}>
              {title}
            </Txt>
            {isGroup && <SettingsGearIcon size={16} color={colors.textSecondary} />}
          </View>
          {isGroup && (
            <Txt kind="note" tone="soft" lines={1}>
              {props.isVip ? 'Nhóm ưu tiên VIP · Chạm để cài đặt' : 'Chạm để cài đặt nhóm ›'}
            </Txt>
          )}
        </View>
      </Pressable>
      <IconButton
        bare
        icon={SearchIcon}
        tone={isSearching ? 'accent' : 'plain'}
        label={isSearching ? 'Đóng tìm kiếm trong đoạn chat' : 'Tìm trong đoạn chat'}
        aria-expanded={isSearching}
        onPress={withHaptic(() => handlers.setChatSearchOpen(!isSearching))}
      />
      <IconButton
        bare
        icon={MoreVerticalIcon}
        label="Tuỳ chọn nhóm chat"
        onPress={withHaptic(() => handlers.openSheet({kind: 'room'}))}
      />
    </View>
  );
});

/** Made anew for each conversation: it begins at the newest message. */
function Messages(props: OpenRoomProps) {
  const {thread, rows, playingVoiceId, handlers} = props;
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const isBroad = useWindowDimensions().width >= 600 && !isWide;
  const scroll = useRoomScroll(props);
  const {showRoom} = handlers;
  useEffect(() => showRoom(thread.threadId), [showRoom, thread.threadId]);

  const older = <LoadOlder {...props} />;
  if (rows.length === 0) {
    return (
      <VisibleScrollView contentContainerStyle={styles.empty}>
        {older}
        {props.isLoadingOlder || props.isSyncingMessages ? <Placeholders /> : <NoMessages {...props} />}
      </VisibleScrollView>
    );
  }
  return (
    <View style={styles.list}>
      <LongList
        ref={scroll.list}
        inverted
        data={rows}
        keyExtractor={getId}
        renderItem={({item}) =>
          item.kind === 'message' ? (
            <MessageRow
              {...item}
              isPlaying={item.msg.msgId !== '' && item.msg.msgId === playingVoiceId}
              isHighlighted={scroll.isHighlighted(item)}
              handlers={handlers}
              jumpToQuotedMessage={scroll.jumpToQuotedMessage}
            />
          ) : (
            <Divider isAccent={item.kind === 'unread'}>{item.kind === 'unread' ? 'Tin chưa đọc' : item.label}</Divider>
          )
        }
        ListFooterComponent={older}
        removeClippedSubviews
        maintainVisibleContentPosition={KEEP_PLACE}
        onScroll={scroll.onScroll}
        onScrollBeginDrag={() => handlers.setAttachMenuOpen(false)}
        onScrollToIndexFailed={scroll.onScrollToIndexFailed}
        contentContainerStyle={[styles.rows, isBroad && styles.broad]}
      />
      {scroll.isAway && <Button label="↓ Tin mới nhất" onPress={() => scroll.scrollToNewest()} style={styles.jump} />}
    </View>
  );
}

/** Whatever comes, the message under the driver's eye stands still. */
const KEEP_PLACE = {minIndexForVisible: 0, autoscrollToTopThreshold: NEAR_PX};

const getId = ({id}: ChatListItem) => id;

function Divider({isAccent, children}: {isAccent: boolean; children: ReactNode}) {
  const styles = useStyles();
  const line = <View style={[styles.line, isAccent && styles.accentLine]} />;
  return (
    <View style={styles.divider}>
      {line}
      <Txt kind="tag" tone={isAccent ? 'accent' : 'soft'}>
        {children}
      </Txt>
      {line}
    </View>
  );
}

/** Above the oldest message that is shown. */
function LoadOlder({isLoadingOlder, hiddenCount, handlers}: ChatRoomProps) {
  const styles = useStyles();
  return (
    <View style={styles.older}>
      {isLoadingOlder && <ShimmerBox style={styles.olderBar} />}
      <Button
        small
        icon={HistoryIcon}
        busy={isLoadingOlder}
        label={
          isLoadingOlder
            ? 'Đang tải tin cũ...'
            : hiddenCount > 0
              ? `Tải thêm tin cũ (+${hiddenCount})`
              : 'Tải thêm tin cũ'
        }
        onPress={handlers.handleLoadOlderMessages}
      />
    </View>
  );
}

function NoMessages({thread, isNew, chatSearchOpen, chatSearchQuery}: OpenRoomProps) {
  const {threadName, threadType} = thread;
  if (chatSearchOpen && chatSearchQuery.trim()) {
    return <EmptyState title="Không tìm thấy tin nhắn khớp" line="Thử từ khoá khác hoặc xoá bộ lọc tìm kiếm." />;
  }
  if (!isNew) return <EmptyState title="Chưa có tin nhắn" line="Kéo xuống để tải tin nhắn mới nhất từ Zalo." />;
  return threadType === 'GROUP' ? (
    <EmptyState
      title={`Nhóm ${threadName}`}
      line="Chưa tải tin cũ của nhóm này — nhập nội dung bên dưới để gửi trực tiếp vào nhóm."
    />
  ) : (
    <EmptyState
      title={`Nhắn riêng với ${threadName}`}
      line="Nhập nội dung bên dưới để gửi tin nhắn đầu tiên cho người đăng cuốc."
    />
  );
}

function Placeholders() {
  const styles = useStyles();
  return ['1', '2', '3'].map(key => (
    <Card key={key} style={styles.fake}>
      <View style={styles.fakeHead}>
        <ShimmerBox style={styles.fakeCircle} />
        <View style={styles.fakeTexts}>
          <ShimmerBox style={styles.fakeName} />
          <ShimmerBox style={styles.fakeShort} />
        </View>
      </View>
      <ShimmerBox style={styles.fakeLong} />
      <ShimmerBox style={styles.fakeShort} />
    </Card>
  ));
}

const useStyles = themed(colors => ({
  room: {flex: 1},
  conversation: {flex: 1},
  bar: {
    minHeight: 58,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: SPACE.xs,
    borderBottomWidth: 1,
    borderColor: colors.hairline,
  },
  lowBar: {minHeight: 48, paddingLeft: SPACE.md},
  who: {flex: 1, minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  texts: {flex: 1},
  name: {flexDirection: 'row', alignItems: 'center', gap: 6},
  shrinks: {flexShrink: 1},
  search: {padding: SPACE.sm, paddingHorizontal: SPACE.md},

  // In the holder little may be left of it: its button is not to lie over those above.
  list: {flex: 1, overflow: 'hidden'},
  rows: {paddingVertical: SPACE.sm, paddingHorizontal: SPACE.md},
  broad: {width: '100%', maxWidth: 720, alignSelf: 'center'},
  jump: {
    position: 'absolute',
    right: SPACE.lg,
    bottom: SPACE.md,
    borderRadius: RADIUS.pill,
    paddingHorizontal: SPACE.lg,
  },
  divider: {flexDirection: 'row', alignItems: 'center', gap: SPACE.md, paddingVertical: SPACE.sm},
  line: {flex: 1, height: 1, backgroundColor: colors.borderStrong},
  accentLine: {backgroundColor: colors.goldBorder},

  older: {alignItems: 'center', gap: SPACE.sm, paddingVertical: SPACE.sm},
  olderBar: {width: 160, height: 12},
  empty: {flexGrow: 1, gap: SPACE.md, padding: SPACE.md},
  fake: {gap: SPACE.sm, padding: SPACE.md},
  fakeHead: {flexDirection: 'row', gap: SPACE.md},
  fakeCircle: {width: 36, height: 36, borderRadius: RADIUS.pill},
  fakeTexts: {flex: 1, gap: 6},
  fakeName: {width: '40%', height: 14},
  fakeShort: {width: '25%', height: 12},
  fakeLong: {width: '80%', height: 14},
}));
