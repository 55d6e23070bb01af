/*
 * Shows the conversations as a searchable list, with pull to refresh and an explanation when
 * nothing is left to show. The search text and the filter belong to the parent: changes go up
 * through onSearch and come back as props, and filterThreads then picks the rows. On a wide
 * landscape screen the list stands beside the open conversation, so rows are smaller, the open one
 * is marked and the search scrolls with the list. Opening a row, syncing and choosing groups all
 * go through `handlers`.
 */
import {memo, useMemo} from 'react';
import {RefreshControl, View} from 'react-native';
import {foldSearchText} from '../../core/text/ride-text';
import type {ChatThread} from '../../model/chat/conversation';
import {formatThreadTime} from '../../model/chat/thread-time';
import {Avatar} from '../../ui/avatar';
import {Count, capCount} from '../../ui/count';
import {EmptyState} from '../../ui/empty-state';
import {hapticLight} from '../../ui/haptics';
import {SearchIcon, StarIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {LongList} from '../../ui/long-list';
import {Pressable} from '../../ui/pressable';
import {SegmentedControl} from '../../ui/segmented-control';
import {TextField} from '../../ui/text-field';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {useBack} from '../../ui/use-back';
import type {ConversationHandlers, ConversationListProps} from './conversation-props';

/** What the list is narrowed to. It stays while a conversation fills the screen. */
export interface ThreadSearch {
  threadSearchQuery: string;
  threadFilter: 'ALL' | 'UNREAD';
}

interface SearchableListProps extends ConversationListProps, ThreadSearch {
  /**
   * Takes only the fields that change; the parent has to keep the others as they are.
   */
  onSearch: (change: Partial<ThreadSearch>) => void;
}

/** The groups that the driver follows, with their newest lines. */
export function ConversationList(props: SearchableListProps) {
  const {threads, activeThreadId, threadSearchQuery, threadFilter, isSyncingMessages, handlers, onSearch} = props;
  const {colors} = useTheme();
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  // Filtering folds the name and preview of the threads for each search, so it is done again only
  // when the threads, the text or the filter change, not on every drawing.
  const visibleThreads = useMemo(
    () => filterThreads(threads, {threadSearchQuery, threadFilter}),
    [threads, threadSearchQuery, threadFilter],
  );
  // Counts conversations, not messages, and over all threads rather than the visible ones, so the
  // badge does not change while the driver searches. Three threads with 0, 2 and 5 unread messages
  // give 2.
  const unread = threads.filter(({unreadCount}) => unreadCount > 0).length;
  // The first press of back clears the search, and the result tells whether the press was used up.
  // A query of spaces alone does not count as a search, and the unread filter stays as it is.
  useBack(() => {
    const isSearching = threadSearchQuery.trim() !== '';
    if (isSearching) onSearch({threadSearchQuery: ''});
    return isSearching;
  });

  // Kept as an element, not as a component defined in here. Such a component would be a new type
  // on each drawing, and React would mount the text field anew and lose its focus after each
  // letter.
  const search = (
    <View style={[styles.search, isWide && styles.inList]}>
      <TextField
        label="Tìm tên nhóm..."
        icon={SearchIcon}
        value={threadSearchQuery}
        onChangeText={query => onSearch({threadSearchQuery: query})}
        onClear={() => onSearch({threadSearchQuery: ''})}
        clearLabel="Xoá từ khoá tìm kiếm"
      />
      <SegmentedControl
        options={[
          {key: 'ALL', label: 'Tất cả', badge: null},
          {key: 'UNREAD', label: 'Chưa đọc', badge: unread > 0 ? capCount(unread) : null},
        ]}
        value={threadFilter}
        onChange={filter => {
          hapticLight();
          onSearch({threadFilter: filter});
        }}
      />
    </View>
  );
  // On a narrow screen the search stays fixed above the list; on a wide one it is the header and
  // scrolls away with the rows. The card style is left out when there are no rows, since it would
  // otherwise draw a rounded box around the empty state.
  return (
    <>
      {!isWide && search}
      <LongList
        data={visibleThreads}
        keyExtractor={getId}
        renderItem={({item}) => (
          <ThreadRow
            thread={item}
            isWide={isWide}
            isSelected={isWide && item.threadId === activeThreadId}
            handlers={handlers}
          />
        )}
        refreshControl={
          <RefreshControl
            refreshing={isSyncingMessages}
            onRefresh={handlers.syncMessagesNow}
            colors={[colors.gold]}
            progressBackgroundColor={colors.surface}
          />
        }
        ListHeaderComponent={isWide ? search : null}
        ListEmptyComponent={<NoThreads {...props} />}
        removeClippedSubviews
        contentContainerStyle={[visibleThreads.length > 0 && !isWide && styles.rows]}
      />
    </>
  );
}

/** In the order of the list. */
function filterThreads(threads: readonly ChatThread[], {threadSearchQuery, threadFilter}: ThreadSearch) {
  // Query and texts go through the same folding, so they are compared in the same form.
  const query = foldSearchText(threadSearchQuery);
  // With nothing to narrow, the very same array goes back, so the list gets no new data.
  if (!query && threadFilter === 'ALL') return threads;
  // A thread has to pass the filter and match in its name or its last line. An empty query is
  // contained in every text, so under 'UNREAD' without a search just the unread count decides.
  return threads.filter(
    ({groupName, lastPreview, unreadCount}) =>
      (threadFilter === 'ALL' || unreadCount > 0) &&
      [groupName, lastPreview].some(text => foldSearchText(text).includes(query)),
  );
}

const getId = ({threadId}: ChatThread) => threadId;

/**
 * memo compares these props by identity. A changed conversation must therefore arrive as a new
 * object, or its row keeps the old preview and count; an unchanged one should keep its object, and
 * `handlers` too, or the rows are drawn again for nothing.
 */
interface ThreadRowProps {
  thread: ChatThread;
  isWide: boolean;
  isSelected: boolean;
  handlers: ConversationHandlers;
}

/** A row is drawn anew only when its own conversation changes. */
const ThreadRow = memo(function ThreadRow({thread, isWide, isSelected, handlers}: ThreadRowProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const {threadId, threadType, groupName, avatarUrl, isVip, lastTs, lastPreview, unreadCount} = thread;
  // Empty when there is no time to tell; the name then has the whole line.
  const time = formatThreadTime(lastTs);
  // Later styles win, so a selected row still shows the pressed colour under the finger. An unread
  // conversation stands out twice: by the heavier preview line and by its count.
  return (
    <Pressable
      role="button"
      aria-selected={isSelected}
      onPress={() => {
        hapticLight();
        // The room gets only what it needs to open, with the group name of the list as its title.
        handlers.openThread({threadId, threadName: groupName, threadType});
      }}
      style={({pressed}) => [
        styles.row,
        isWide && styles.narrowRow,
        isSelected && styles.selected,
        pressed && styles.pressed,
      ]}
    >
      <Avatar name={groupName} url={avatarUrl} size={isWide ? 36 : 48} />
      <View style={styles.texts}>
        <View style={styles.line}>
          {isVip && <StarIcon size={16} color={colors.gold} filled />}
          <Txt kind="label" tone={isSelected ? 'accent' : 'plain'} lines={1} style={styles.grows}>
            {groupName}
          </Txt>
          {time !== '' && (
            <Txt kind="note" tone="soft">
              {time}
            </Txt>
          )}
        </View>
        <View style={styles.line}>
          <Txt
            kind={unreadCount > 0 ? 'tag' : 'note'}
            tone={unreadCount > 0 ? 'plain' : 'soft'}
            lines={1}
            style={styles.grows}
          >
            {lastPreview}
          </Txt>
          {unreadCount > 0 && <Count value={capCount(unreadCount)} />}
        </View>
      </View>
    </Pressable>
  );
});

/**
 * Explains an empty list by its likeliest cause, checked in order: the unread filter, then the
 * search, then the groups chosen so far.
 */
function NoThreads(props: SearchableListProps) {
  const {threadFilter, threadSearchQuery, knownGroupCount: known, watchedGroupCount: watched, handlers} = props;
  if (threadFilter === 'UNREAD') {
    return <EmptyState title="Không có tin nhắn chưa đọc" line="Bạn đã xem hết tất cả tin nhắn mới." />;
  }
  // Followed groups come first, then known ones. With 0 followed and 12 known, the line speaks of
  // 12 groups to choose from and the button below ends in (12). The same line also stands under
  // the title for a search without a match.
  const line =
    watched > 0
      ? 'Kéo xuống để đồng bộ tin nhắn mới nhất từ Zalo.'
      : known > 0
        ? `Có ${known} nhóm Zalo sẵn có. Hãy tích chọn các nhóm chạy xe bạn muốn hiển thị và canh cuốc — nhóm chưa chọn và tin nhắn riêng sẽ không hiển thị.`
        : 'Hãy chọn các nhóm Zalo chạy xe bạn muốn hiển thị — tin nhắn riêng và nhóm chưa chọn sẽ không hiện ở đây.';
  // Blank search text falls through to the general message.
  if (threadSearchQuery.trim()) return <EmptyState title="Không tìm thấy nhóm phù hợp" line={line} />;
  return (
    <EmptyState
      title={watched > 0 ? 'Chưa có tin nhắn nào' : 'Chưa chọn nhóm Zalo nào'}
      line={line}
      actions={[
        {
          label: known > 0 ? `Chọn nhóm theo dõi (${known})` : 'Chọn nhóm theo dõi',
          look: 'primary',
          onPress: handlers.openGroups,
        },
      ]}
    />
  );
}

/**
 * `rows` clips its content, as the square corners of the first and last row would otherwise cover
 * the rounded card. `grows` gives name and preview the space that is left, so a long text is cut
 * off before it pushes out the time or the count.
 */
const useStyles = themed(colors => ({
  search: {gap: SPACE.sm, padding: SPACE.md, paddingTop: SPACE.sm, paddingBottom: SPACE.sm},
  inList: {paddingVertical: SPACE.md},
  rows: {
    marginHorizontal: SPACE.md,
    marginBottom: SPACE.md,
    overflow: 'hidden',
    borderRadius: RADIUS.lg,
    backgroundColor: colors.surface,
  },
  row: {minHeight: 72, flexDirection: 'row', alignItems: 'center', gap: SPACE.md, paddingHorizontal: 14},
  narrowRow: {minHeight: 64, gap: 10, paddingHorizontal: SPACE.md},
  selected: {backgroundColor: colors.goldSoft},
  pressed: {backgroundColor: colors.surfacePressed},
  texts: {flex: 1, gap: 2},
  line: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  grows: {flex: 1},
}));
