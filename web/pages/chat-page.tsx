/*
 * Shows the conversations' list, the room, its composer and the sheets over sample messages of
 * many kinds. The samples get their times and then their ids as the module loads, and
 * buildChatListItems turns them into rows once. The handlers change the page's own state where
 * something is to be seen, and otherwise show their name in a toast. A wide window has the list
 * beside the room, a narrow one shows one of the two.
 */
import {useMemo, useState} from 'react';
import {View} from 'react-native';
import {buildChatListItems} from '../../src/model/chat/chat-rows';
import type {ComposerState} from '../../src/model/chat/composer-state';
import type {ChatMessageItem, ChatThread} from '../../src/model/chat/conversation';
import type {ConversationSheet} from '../../src/model/chat/sheets';
import {ChatRoom} from '../../src/screens/chat/chat-room';
import {Composer} from '../../src/screens/chat/composer';
import {ConversationList, type ThreadSearch} from '../../src/screens/chat/conversation-list';
import type {ConversationHandlers} from '../../src/screens/chat/conversation-props';
import {MessageSheet} from '../../src/screens/chat/message-sheet';
import {RoomSheet} from '../../src/screens/chat/room-sheet';
import type {LiveChatMessage} from '../../src/store/chat-message';
import {useIsLandscapeWide} from '../../src/ui/layout';
import {PhotoViewer} from '../../src/ui/photo-viewer';
import {useOverlayToast} from '../../src/ui/toast';
import {drawPhoto} from '../draw-photo';
import {shows} from '../scene';
import {SampleScreen} from './sample-page';

/**
 * One moment for all the times below, so the distances between them are exact.
 */
const startMs = Date.now();
const GROUP = 'Sân bay Nội Bài ✈️ Hà Nội 24/7';
const LONG_NAME = 'Nguyễn Thị Phương Lan Điều Xe Hải Dương';

type Sample = Partial<LiveChatMessage>;

/**
 * Spread first in a sample, so that what follows can replace a part of it: LONG_NAME changes the
 * sender's name while the id stays 51.
 */
const LAN: Sample = {senderId: '51', senderName: 'Lan Điều Xe'};
const OWN: Sample = {senderId: '9', senderName: 'Bạn', outgoing: true, isSelfSent: true};
/**
 * A later `undefined` takes a part away again, as the driver's own voice note does with its
 * address.
 */
const VOICE: Sample = {isVoiceNote: true, voiceUrl: 'https://localhost/voice.m4a', voiceDurationMs: 12_400};
const link = (name: string) => `https://localhost/${name}`;
/**
 * Each photo is a message of its own; the common photoGroupId binds them. The hue moves by 50
 * degrees, so five photos go from 0 to 200 and can be told apart. The photo's fields come after
 * `more`, which therefore cannot change them.
 */
const album = (count: number, more: Sample = {}): Sample[] =>
  Array.from({length: count}, (_, i) => ({
    ...more,
    photoGroupId: 'album',
    photoUrl: drawPhoto(`hsl(${i * 50} 30% 45%)`),
  }));

/**
 * Oldest first. The map at the end sets them a minute apart, so that the last is one minute old. A
 * sample's own time wins: the first is 30 hours old, which puts a change of day between it and the
 * second.
 */
const SAMPLES: Sample[] = [
  {...LAN, text: 'Nội Bài về Cầu Giấy 350k đón 8h30 0912345678', timestampMs: startMs - 30 * 3_600_000},
  {...LAN, senderName: LONG_NAME, text: `@Minh Tài Xế chốt. ${'Cảm ơn cả nhà '.repeat(8)}`, isMention: true},
  ...album(1, {...LAN, text: 'Khách đứng cột 12 áo đỏ'}),
  {...OWN, text: '250 thì em đi', quotePreview: 'Hoàng Mai - NB 4h sáng vẫn chưa có xe', reactions: {'👍': 2}},
  ...album(5, {senderId: '52', senderName: 'Kiên 7 Chỗ', reactions: {'👌': 1, '❤️': 120}, selfReaction: '👌'}),
  {...LAN, video: {url: link('a.mp4'), thumbUrl: drawPhoto('#6a7f8c'), durationMs: 65_000, fileSize: 3_400_000}},
  {...LAN, video: {url: link('b.mp4')}},
  {...LAN, fileAttachment: {url: link('gia.docx'), fileName: 'bang-gia-di-tinh-thang-12.final.docx', fileSize: 1536}},
  {...LAN, sticker: {id: 1, catId: 1, url: drawPhoto('#d4af6a')}},
  {...LAN, sticker: {id: 2, catId: 1}},
  {...LAN, mediaKind: 'photo'},
  {...LAN, location: {lat: 21.2187, lng: 105.8042, title: 'Nhà ga T2 – sảnh E', address: 'Sân bay Nội Bài, Hà Nội'}},
  {...LAN, location: {lat: 21.2187, lng: 105.8042}},
  {...LAN, contactCard: {name: 'Chị Hoa (khách)', phone: '0900 000 103'}},
  {...LAN, contactCard: {name: LONG_NAME}},
  {...LAN, text: 'Nhầm nhóm', recalled: true},
  {...OWN, text: 'Em nhận', recalled: true},
  {...OWN, ...VOICE, voiceUrl: undefined},
  {...LAN, ...VOICE},
  {...LAN, ...VOICE, sttStatus: 'pending'},
  {...LAN, ...VOICE, sttStatus: 'failed', voiceDurationMs: undefined},
  {...LAN, ...VOICE, sttStatus: 'done', voiceTranscript: 'Cuốc sảnh E khách ra muộn, mọi người đợi giúp em mười phút'},
  {...OWN, text: 'Em gọi khách rồi, 5 phút nữa tới'},
].map((sample, i, all) => ({timestampMs: startMs - (all.length - i) * 60_000, ...sample}) as Sample);

/**
 * The defaults stand before the sample, so its own text wins over the empty one. The index counts
 * an album's photos singly, and so do the ids made from it.
 */
const MESSAGES = SAMPLES.map((sample, i) => ({
  msgId: `7200${i}`,
  cliMsgId: `17${i}`,
  threadId: '7301',
  threadType: 'GROUP',
  groupName: GROUP,
  text: '',
  ...sample,
})) as LiveChatMessage[];

/**
 * The first has the id of the sample messages and of the unsent recording; they belong together by
 * that id alone. The map fills in what an entry leaves out, so the second is as new as the page,
 * the third a day old, and the last keeps its time of 0.
 */
const THREADS: ChatThread[] = [
  {
    threadId: '7301',
    groupName: GROUP,
    isVip: true,
    unreadCount: 5,
    lastPreview: 'Lan Điều Xe: NB - Cầu Giấy 230k, 20h20',
  },
  {threadId: '7302', groupName: 'Thái Bình - Hà Nội - Nội Bài', unreadCount: 120, lastPreview: 'Cần gấp 1 xe 4 chỗ'},
  {
    threadId: '7303',
    groupName: `Hội lái xe ghép ${LONG_NAME}`,
    lastPreview: 'Bạn: Em đi được, chị gửi số khách nhé',
    lastTs: startMs - 86_400_000,
  },
  {threadId: '7304', groupName: 'Chợ xe cũ miền Bắc', lastPreview: 'Nhóm Zalo đã chọn', lastTs: 0},
].map(thread => ({threadType: 'GROUP', lastTs: startMs, isPinned: false, isVip: false, unreadCount: 0, ...thread}));

const QUICK_REACTIONS = ['👍', '❤️', '😂', '😮', '😢', '👌'].map(emoji => ({emoji, labelVi: emoji}));
const MEMBERS = ['Lan Điều Xe', 'Kiên 7 Chỗ', LONG_NAME].map((displayName, i) => ({uid: String(i), displayName}));

/**
 * Read from the address once, as the module loads. `sending` needs a text as well as the busy
 * mark, or there would be nothing on its way. `recording` goes before `dictating` if both are
 * named. The unsent recording is filed under 7301, so it is not the customer's.
 */
const COMPOSER: ComposerState = {
  composerText: shows('writing') || shows('sending') ? 'em ở cột 12, 5 phút nữa tới, chị gửi em số khách nhé' : '',
  pickedMentions: [],
  mentionsThreadId: '',
  quoteTarget: shows('writing') ? (MESSAGES[1] ?? null) : null,
  tagQuotedSender: true,
  attachMenuOpen: shows('strip'),
  pendingPhoto: shows('photo') ? {base64: 'R0lGODlhAQABAAAAACw=', mimeType: 'image/gif', byteLength: 1536} : null,
  voice: {mode: shows('recording') ? 'voice_message' : shows('dictating') ? 'stt' : 'idle', startedAtMs: startMs},
  unsentVoice: new Map(shows('unsent') ? [['7301', [{base64: 'AAAA', durationMs: 7000}]]] : []),
  busy: new Set([
    ...(shows('transcribing') ? ['dictation' as const] : []),
    ...(shows('sending') ? ['text' as const] : []),
  ]),
};

/**
 * A conversation with a message of each kind. In the address, `show` names what else there is to see: the `list`, `none`
 * or `loading` of its messages, a `customer`, the `search`; and what stands in the composer: `writing`, `names`,
 * `photo`, `strip`, `recording`, `unsent`, `dictating`, `transcribing`, `sending`.
 */
export function ChatPage() {
  const isWide = useIsLandscapeWide();
  const {showToast} = useOverlayToast();
  const [composer, setComposer] = useState(COMPOSER);
  // Null means that no sheet is open; one value for all of them lets only one be open at a time.
  const [sheet, setSheet] = useState<ConversationSheet | null>(null);
  const [search, setSearch] = useState<ThreadSearch>({threadSearchQuery: '', threadFilter: 'ALL'});
  const [room, setRoom] = useState({chatSearchOpen: shows('search'), chatSearchQuery: ''});
  // The messages go in oldest first and the rows are turned round for the room. Without
  // dependencies they are made once, and an open sheet finds its message in the same array. The 5
  // unread are those of the first thread in the list.
  const rows = useMemo(
    () =>
      shows('none') || shows('loading')
        ? []
        : buildChatListItems(MESSAGES, {unreadCount: 5, threadId: '7301'}).reverse(),
    [],
  );

  // Remade only if showToast changes, so typing in the composer does not hand new handlers to the
  // whole page.
  const handlers = useMemo(() => {
    const change = (part: Partial<ComposerState>) => setComposer(before => ({...before, ...part}));
    const own: Partial<ConversationHandlers> = {
      // These four have answers of their own: two give a function that does nothing, then come
      // false and true. Left to the Proxy below they would give whatever showToast returns, and
      // show a toast as well.
      showRoom: () => () => {},
      readBack: () => () => {},
      closeNewest: () => false,
      revealQuoted: () => true,
      // The page draws no sheet of the kind `options`; asking for it closes the one that is open.
      openSheet: next => setSheet(next.kind === 'options' ? null : next),
      closeSheet: () => setSheet(null),
      // Opening and closing both empty the query, so a new search never starts with the old words.
      // Typing, below, keeps the search open.
      setChatSearchOpen: chatSearchOpen => setRoom({chatSearchOpen, chatSearchQuery: ''}),
      setChatSearchQuery: chatSearchQuery => setRoom({chatSearchOpen: true, chatSearchQuery}),
      handleChatInputChange: composerText => change({composerText}),
      setQuoteTarget: quoteTarget => change({quoteTarget}),
      toggleTagQuotedSender: () => setComposer(before => ({...before, tagQuotedSender: !before.tagQuotedSender})),
      setAttachMenuOpen: attachMenuOpen => change({attachMenuOpen}),
      dropPhoto: () => change({pendingPhoto: null}),
      // Drops the recordings that wait to be sent too, for all threads, not only the one in view.
      handleCancelVoiceCapture: () => change({voice: {mode: 'idle', startedAtMs: 0}, unsentVoice: new Map()}),
    };
    /** All others only tell that they were called. */
    return new Proxy(own, {
      // A new function comes from each read of a missing name, so such a handler must not be
      // compared or used as a dependency. String() is there because a key may also be a symbol.
      get: (_, deed) => own[deed as keyof ConversationHandlers] ?? (() => showToast(String(deed))),
    }) as ConversationHandlers;
  }, [showToast]);

  // The customer is not among THREADS, so the room gets no listed entry for this thread and is
  // told that it is new. The rows stay those of the group.
  const thread = shows('customer')
    ? {threadId: '51', threadName: 'Chị Hoa', threadType: 'USER' as const}
    : {threadId: '7301', threadName: GROUP, threadType: 'GROUP' as const};
  const list = (
    <ConversationList
      threads={shows('none') ? [] : THREADS}
      activeThreadId={thread.threadId}
      knownGroupCount={8}
      watchedGroupCount={shows('none') ? 0 : 4}
      isSyncingMessages={false}
      {...search}
      onSearch={next => setSearch(before => ({...before, ...next}))}
      handlers={handlers}
    />
  );
  // The voice note shown as playing is the last message but one, the one with a finished
  // transcript. A sample added at the end would move that to another message.
  const conversation = (
    <ChatRoom
      {...room}
      thread={thread}
      listed={THREADS.find(({threadId}) => threadId === thread.threadId)}
      isNew={shows('customer')}
      rows={rows}
      hiddenCount={20}
      isLoadingOlder={shows('loading')}
      isSyncingMessages={false}
      playingVoiceId={MESSAGES.at(-2)?.msgId ?? null}
      composer={
        <Composer
          {...composer}
          thread={thread}
          mentionSuggestions={shows('names') ? MEMBERS : []}
          handlers={handlers}
        />
      }
      cover={<View />}
      handlers={handlers}
    />
  );
  // The narrow window shows the room unless `list` is asked for. The message sheet looks its row
  // up by id and falls back on the item it was opened with. Turning a photo puts a new sheet with
  // the next index in place of the old one, and the photos stay.
  return (
    <SampleScreen style={{flexDirection: isWide ? 'row' : 'column'}}>
      {isWide && <View style={{width: 280}}>{list}</View>}
      {!isWide && shows('list') ? list : conversation}
      {sheet?.kind === 'message' && (
        <MessageSheet
          item={rows.find((row): row is ChatMessageItem => row.id === sheet.item.id) ?? sheet.item}
          quickReactions={QUICK_REACTIONS}
          undoingMsgId={null}
          handlers={handlers}
        />
      )}
      {sheet?.kind === 'room' && <RoomSheet thread={thread} title={thread.threadName} handlers={handlers} />}
      {sheet?.kind === 'photo' && (
        <PhotoViewer
          title="Ảnh"
          photos={sheet.photos}
          album={{index: sheet.index, onTurn: index => setSheet({...sheet, index})}}
          onClose={handlers.closeSheet}
          closeLabel="Đóng trình xem ảnh"
        />
      )}
    </SampleScreen>
  );
}
