/*
 * Plays what the messenger, its web page and the driver do against a whole app on test doubles,
 * and reads the outcome from the chat store. A case connects first, then lets messages, recalls,
 * names or reactions come in through the doubles and looks at the list, the unread counts or the
 * view. The cases about restarts hand the memory of a stopped app to a second one, so what they
 * find there has been through storage. The store keeps messages newest first, which the expected
 * orders rely on.
 */
import {expect, test} from 'vitest';
import {pass, startTestApp} from '../testing/start-test-app';

/**
 * The pass() lets the connection come about before a case goes on. The list is a function because
 * the store replaces its array: an array taken once would go on showing the old state.
 */
async function startConnected(options?: Parameters<typeof startTestApp>[0]) {
  const t = startTestApp(options);
  await pass();
  return {...t, chat: t.app.chat, list: () => t.app.chat.state.getState().chatMessages};
}

test('a message is taken back by its author or an admin, whichever comes first, and by nobody who borrows its id', async () => {
  const {zalo, chat, list} = await startConnected();
  const offer = {msgId: '1', cliMsgId: 'c1', senderId: '777', text: 'Nội Bài về Cầu Giấy 350k'};
  const borrowed = {msgId: '2', cliMsgId: 'c1', senderId: '666', text: 'ok'};
  // This recall comes before either message is there. It shares the cliMsgId c1 with the offer but
  // has another sender, 666 instead of 777, so the offer that arrives next must not be taken for
  // recalled.
  zalo.recalls(borrowed);
  zalo.receives(offer);
  zalo.receives(borrowed);
  zalo.recalls(borrowed);
  expect(chat.isMessageRecalled(offer)).toBe(false);
  expect(list().map(({msgId, recalled}) => [msgId, recalled])).toEqual([
    ['2', true],
    ['1', undefined],
  ]);

  // The sender is neither the author nor the borrower here: an admin's recall counts for the
  // message that its msgId names.
  zalo.recalls({...offer, senderId: 'admin'});
  expect(chat.isMessageRecalled(offer)).toBe(true);
  expect(list()[1]?.recalled).toBe(true);
  // Without a msgId the cliMsgId counts, but only together with its sender. With neither, as in
  // the last check, nothing matches, or messages without ids would pass for recalled.
  zalo.recalls({...offer, msgId: ''});
  expect(chat.isMessageRecalled({cliMsgId: 'c1', senderId: '777'})).toBe(true);
  expect(chat.isMessageRecalled({})).toBe(false);
});

test('the conversations are kept through a restart, what was taken back too', async () => {
  const {zalo, phone, memory, stop} = await startConnected();
  zalo.receives({msgId: '1', text: 'Một'});
  phone.runState('background');
  await pass(1);
  zalo.receives({msgId: '2', text: 'Hai'});
  // The recall and the second message come after the app went to the background, and stop()
  // follows with no time in between. Both must still be in memory, though the save at the
  // background came before them.
  zalo.recalls({msgId: '1'});
  stop();
  const {list, chat} = await startConnected({memory});
  expect(list().map(({text, recalled}) => [text, recalled])).toEqual([
    ['Hai', undefined],
    ['Một', true],
  ]);
  expect(chat.isMessageRecalled({msgId: '1'})).toBe(true);
});

test('what the driver has deleted stays so after a restart, however long it had been there', async () => {
  const {zalo, chat, list, stop, memory} = await startConnected();
  for (let n = 1; n <= 150; n++) zalo.receives({msgId: `${n}`, text: `Tin ${n}`, timestampMs: Date.now() + n});
  await pass(5000);
  const [newest] = list();
  // The 150 messages have had five seconds to be stored when the newest goes, and the app stops at
  // once. A deletion that waited for a later save would bring back number 150 instead of showing
  // 149.
  if (newest) chat.remove(newest);
  stop();
  const {list: kept} = await startConnected({memory});
  expect(kept()[0]?.text).toBe('Tin 149');
});

test('what is written in a quiet group waits there until it is read, however busy the others are', async () => {
  const {zalo, chat, stop, memory, list} = await startConnected({watched: ['1234', '5678']});
  let atMs = Date.now();
  const write = (threadId: string, count: number) => {
    // One counter serves as id and time for all groups, so no two ids are equal and each message
    // is newer than the one before.
    for (let i = 0; i < count; i++)
      zalo.receives({msgId: `${++atMs}`, threadId, groupName: `Nhóm ${threadId}`, text: 'Tin', timestampMs: atMs});
  };
  const inThread = (messages: readonly {threadId: string}[], id: string) =>
    messages.filter(({threadId}) => threadId === id);
  write('1234', 35);
  for (const busy of ['5678', '99']) write(busy, 310);
  expect(chat.state.getState().unreadByThread.get('1234')).toBe(35);
  expect(inThread(list(), '1234')).toHaveLength(35);
  // The limit holds by conversation: of 310 messages 300 stay, and the 620 newer ones in two other
  // groups push none of the 35 out. A restart keeps fewer, 20 of those 35.
  expect(inThread(list(), '5678')).toHaveLength(300);

  stop();
  const {list: kept} = await startConnected({memory});
  expect(inThread(kept(), '1234')).toHaveLength(20);
});

test('nothing is unread in a group that the driver does not follow, however it is told', async () => {
  const {app, zalo, phone, chat} = await startConnected({watched: ['1234', '5678']});
  const {toggleWatchedGroup, addDiscovered} = app.groups;
  addDiscovered([{groupId: '5678', groupName: 'Sân Bay 24h', preview: '', unread: false}]);
  const onPage = {senderName: 'Ba', text: 'Cuốc', hasVoiceNote: false, isMention: false, timestampMs: 0};
  zalo.receives({msgId: '1', text: 'Cuốc'});
  zalo.receives({msgId: '2', text: 'Cuốc', threadId: '5678', groupName: 'Sân Bay 24h'});
  zalo.connection().scheduleReconnect(() => {}, 'WS closed (1006)');
  phone.pageTells('onZaloMessage', {...onPage, groupId: '99', groupName: 'Gia đình'});
  phone.pageTells('onZaloMessage', {...onPage, groupId: '', groupName: 'Sân Bay 24h'});
  // One for 1234, one for 5678 and one that the page tells by name alone make three; group 99 is
  // not followed and adds nothing. The nameless id leaves its count under the group's name, apart
  // from 5678.
  expect(chat.unreadTotal()).toBe(3);
  toggleWatchedGroup('1234', 'Hội Xe Nội Bài');
  expect([...chat.state.getState().unreadByThread.keys()]).toEqual(['5678', 'Sân Bay 24h']);
});

test('names come to messages that have none, and replace no real one', async () => {
  const {zalo, list} = await startConnected();
  zalo.receives({msgId: '1', senderId: '5', senderName: '5', groupName: '1234', text: 'a'});
  await pass(1);
  zalo.receives({msgId: '2', senderId: '5', senderName: 'Anh Ba', text: 'b'});
  const profile = {uid: '5', displayName: 'Trần Văn Ba', zaloName: '', avatarUrl: ''};
  zalo.tells('userResolved', profile);
  const group = {groupId: '1234', name: 'Hội Xe', totalMember: 9, avatarUrl: '', lastMsgTs: 0};
  // A name of digits alone is no real name and must not stand in the way of the one that follows.
  zalo.tells('groupMetaResolved', {...group, name: '99999'});
  zalo.tells('groupMetaResolved', group);
  expect(list().map(({senderName, groupName}) => [senderName, groupName])).toEqual([
    ['Anh Ba', 'Hội Xe Nội Bài'],
    ['Trần Văn Ba', 'Hội Xe'],
  ]);
});

test('a reaction counts, and the driver’s own is told apart', async () => {
  const {zalo, list} = await startConnected();
  zalo.receives({msgId: '1', text: 'a'});
  const reaction = {
    cmd: 612,
    threadType: 'GROUP' as const,
    raw: {},
    receivedAtMs: 0,
    targetMsgId: '1',
    isRemoved: false,
  };
  zalo.tells('reaction', {...reaction, senderId: '5', emoji: '👍'});
  zalo.tells('reaction', {...reaction, senderId: 'driver', emoji: '👍'});
  expect(list()[0]).toMatchObject({reactions: {'👍': 2}, selfReaction: '👍'});
});

test('a thread opens read, with a name and the text to send', async () => {
  const {app, chat, phone} = await startConnected({watched: ['1', '2']});
  const count = (threadId: string) => chat.countUnread({threadId, threadType: 'GROUP', groupName: ''});
  const unread = () => [...chat.state.getState().unreadByThread];
  for (const id of ['1', '1', '2', '3']) count(id);
  expect(unread()).toEqual([
    ['1', 2],
    ['2', 1],
  ]);
  // The name given here is only digits, so the thread gets the general name for a group instead.
  chat.openGroupThread('1', '123456', 'Em nhận ạ');
  expect(chat.view.getState()).toMatchObject({
    thread: {threadId: '1', threadName: 'Nhóm Zalo', threadType: 'GROUP'},
    isRoomOpen: true,
    draftText: 'Em nhận ạ',
  });
  expect(app.nav.state.getState().activeTab).toBe('zalo');
  chat.onActiveChatViewChange('CHAT', '1');
  // Opening has dropped the count of thread 1, and as it is on screen a further message adds
  // nothing. Thread 2 goes from one to two.
  for (const id of ['1', '2']) count(id);
  expect(unread()).toEqual([['2', 2]]);
  chat.handleMarkThreadRead('ALL');
  expect(unread()).toEqual([]);

  app.nav.openTab('canh-me');
  // Ids of these forms belong to no account, so each attempt ends in a warning and leaves the
  // driver on the tab where he was.
  for (const madeUp of ['', 'zw_Anh Ba', 'out_17', 'fwd_1', 'nls_x', 'persisted_x', 'sim_1'])
    chat.openDirectChat(madeUp);
  expect(phone.toasts).toHaveLength(7);
  expect(phone.toasts[0]).toEqual({text: 'Chưa có tài khoản Zalo của người này để nhắn riêng.', tone: 'warning'});
  expect(app.nav.state.getState().activeTab).toBe('canh-me');
});
