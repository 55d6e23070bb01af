/*
 * Drives an open conversation the way a driver does, by writing, sending, recording, reading back
 * and leaving, and checks what the messenger was asked, what the phone told him and what stands in
 * the composer afterwards. A case opens a room, replaces the messenger's answers where it needs a
 * refusal or a delay, and acts through the composer, the room or the voice notes. Many cases turn
 * on order: what is pressed, left or received while an answer is still out decides what is kept.
 * The doubles record requests and toasts in sequence, so their counts run on through a case.
 */
import {expect, test} from 'vitest';
import type {OpenThread} from '../../model/chat/conversation';
import {pass, startTestApp} from '../testing/start-test-app';

/**
 * Messages that a case receives without a threadId land in 1234, the group that most rooms here
 * are opened on. The other two serve as a second group and as a single person, for whom numbers
 * are kept apart.
 */
const GROUP: OpenThread = {threadId: '1234', threadName: 'Hội Xe Nội Bài', threadType: 'GROUP'};
const OTHER: OpenThread = {threadId: '5678', threadName: 'Sân Bay 24h', threadType: 'GROUP'};
const LAN: OpenThread = {threadId: '999', threadName: 'Lan', threadType: 'USER'};

/**
 * Connects, goes to the messenger's tab and opens the thread, so a case starts inside a room. The
 * functions list and written read the stores at the moment of the call; a value taken from them
 * earlier does not follow later changes.
 */
async function openRoom(thread = GROUP, options?: Parameters<typeof startTestApp>[0]) {
  const t = startTestApp(options);
  await pass();
  const {chat, nav} = t.app;
  nav.openZaloTab();
  chat.openThread(thread);
  const {composer, voiceMessage, room} = chat;
  const list = () => chat.state.getState().chatMessages;
  const receive = (...messages: Parameters<typeof t.zalo.receives>[0][]) => {
    for (const message of messages) t.zalo.receives(message);
  };
  return {...t, chat, nav, composer, voiceMessage, room, list, receive, written: composer.state.getState};
}

/** An answer that comes when the test wants it. */
function hold<T>() {
  // The function in front only satisfies the type. A Promise runs its executor at once, so the
  // real resolver is in place before both are returned. Every ask() gets the same promise, and one
  // answer settles them together.
  let answer = (_: T) => {};
  const promise = new Promise<T>(resolve => {
    answer = resolve;
  });
  return {ask: () => promise, answer};
}

/**
 * A refusal is an answer with ok false, not a rejected promise, so it takes the path on which the
 * composer shows the messenger's own words.
 */
const refused = (userMessageVi: string) =>
  ({ok: false, errorCode: 'UNKNOWN', error: 'HTTP 500', userMessageVi, latencyMs: 40}) as const;
const UNCONFIRMED = 'Zalo chưa xác nhận thao tác này. Vui lòng xem lại trước khi thử lần nữa.';
const LINE_DOWN = 'Đang mất kết nối Zalo — tin chưa gửi, hãy thử lại khi có mạng.';

test('the line above the unread messages stays where it was, until the driver answers', async () => {
  const {chat, room, receive, composer} = await openRoom(OTHER);
  receive(...[1, 2, 3, 4, 5, 6].map(id => ({msgId: String(id), text: `Tin ${id}`, timestampMs: Date.now() + id})));
  // Clears whatever the six arrivals have counted, so that exactly the three of the next step are
  // unread.
  chat.handleMarkThreadRead('ALL');
  for (let unread = 0; unread < 3; unread++) chat.countUnread({threadId: '1234', threadType: 'GROUP', groupName: ''});
  chat.openThread(GROUP);
  // Rows run from newest to oldest, so the row before the line is the oldest unread message. Of
  // six messages with three unread that is number 4. Without a line findIndex gives -1, the index
  // becomes -2 and the answer is undefined, which the last check uses.
  const above = () => {
    const {rows} = room.shownRows();
    const row = rows[rows.findIndex(({kind}) => kind === 'unread') - 1];
    return row?.kind === 'message' ? row.msg.msgId : undefined;
  };
  expect(above()).toBe('4');
  expect(chat.state.getState().unreadByThread.size).toBe(0);
  // The line is tied to its message and not to a number of rows: one more arrival must not move it
  // to 5. Only a message that went out takes it away, through dropUnreadLine.
  receive({msgId: '7', text: 'Tin 7', timestampMs: Date.now() + 7});
  expect(above()).toBe('4');
  composer.handleChatInputChange('ok');
  await composer.send();
  expect(above()).toBeUndefined();
});

test('an answer quotes the offer and names its poster, and stands in the room once', async () => {
  const {zalo, list, receive, composer, written, phone} = await openRoom();
  receive({msgId: '1001', text: 'Nội Bài về Cầu Giấy 350k'});
  composer.setQuoteTarget(list()[0] ?? null);
  composer.toggleTagQuotedSender();
  composer.handleChatInputChange('ok em nhận');
  expect(await composer.send()).toBe(true);
  const name = '@Anh Tuấn';
  // The name is put before the text, so the mention starts at 0 and its length takes in the at
  // sign. Any other numbers would mark the wrong letters in the group.
  expect(zalo.sent).toEqual([
    expect.objectContaining({
      threadId: '1234',
      message: `${name} ok em nhận`,
      mentions: [{uid: '777', pos: 0, len: name.length, type: 0}],
      quote: expect.objectContaining({msgId: '1001', uidFrom: '777'}),
    }),
  ]);
  expect(phone.toastTexts()).toEqual(['✓ Đã trả lời tin nhắn gốc']);
  expect(written()).toMatchObject({composerText: '', quoteTarget: null});
  // The messenger's echo bears the ids of the message just sent but no quote. It must merge with
  // the message that stands there, giving two in all with the offer, and must not wipe the quote.
  receive({msgId: '901', cliMsgId: '911', senderId: 'driver', isSelf: true, text: 'ok'});
  expect(list()).toHaveLength(2);
  expect(list()[0]).toMatchObject({quoteMsgId: '1001'});
});

test.each([
  ['the echo comes', (receive: () => void, send: () => Promise<unknown>) => send().then(receive)],
  [
    'the answer comes',
    async (receive: () => void, send: () => Promise<unknown>) => {
      receive();
      await send();
    },
  ],
])('a message whose answer names no id stands there once, whichever is first: %s last', async (_, play) => {
  const {zalo, list, receive, composer} = await openRoom();
  // The answer has only a cliMsgId, so that is all there is to join it with its echo.
  zalo.answerSend = async () => ({ok: true, cliMsgId: '911', latencyMs: 40, appliedJitterMs: 0});
  composer.handleChatInputChange('ok');
  const echo = {msgId: '901', cliMsgId: '911', senderId: 'driver', isSelf: true, text: 'ok'};
  // The third message borrows that cliMsgId under another sender and has to stay apart. Joining by
  // cliMsgId alone would leave one message instead of two.
  await play(
    () => receive(echo, {...echo, msgId: '902', senderId: '666', isSelf: false, text: 'borrowed'}),
    composer.send,
  );
  expect(list().map(({msgId}) => msgId)).toEqual(expect.arrayContaining(['901', '902']));
  expect(list()).toHaveLength(2);
});

test('what fails stands ready, with its reason; a second press sends it once', async () => {
  const {zalo, phone, list, receive, composer, written} = await openRoom();
  receive({msgId: '1001', text: 'Nội Bài về Cầu Giấy 350k'});
  const [offer = null] = list();
  composer.setQuoteTarget(offer);
  composer.pickMention({uid: '777', displayName: 'Anh Tuấn'});
  const {composerText, pickedMentions} = written();
  const answer = zalo.answerSend;
  // The last item of a row is left out where the driver is told the messenger's own reason. Only
  // the third round differs: the same unconfirmed answer, but with the phone offline, is told as a
  // lost line.
  for (const [reason, isOnline, told = reason] of [
    ['Bạn gửi hơi nhanh.', true],
    [UNCONFIRMED, true],
    [UNCONFIRMED, false, LINE_DOWN],
  ] as const) {
    phone.network(isOnline);
    zalo.answerSend = async () => ({...refused(reason), errorKind: 'UNKNOWN', errorCode: 500});
    expect(await composer.send()).toBe(false);
    expect(phone.toastTexts().at(-1)).toBe(told);
    // The driver is still in the same visit when the refusal comes, so deliver leaves text, names
    // and quote as they stand and has nothing to hand back later.
    expect(written()).toMatchObject({composerText, pickedMentions, quoteTarget: offer});
  }
  zalo.answerSend = answer;
  zalo.sent.length = 0;
  // Both presses happen before either answer. The first makes the composer busy with the text, and
  // the second finds it so and gives false at once. The phone still counts as offline from the
  // last round, which does not keep a message from being tried.
  const pressed = [composer.send(), composer.send()];
  expect(await Promise.all(pressed)).toEqual([true, false]);
  expect(zalo.sent).toHaveLength(1);
  expect(written().composerText).toBe('');
});

test.each([
  ['ok', 'ok anh ơi', 'anh ơi'],
  ['ok ', 'ok anh', 'anh'],
  ['ok', 'oke anh', 'oke anh'],
  ['ok', 'ok', ''],
  ['ok', 'khoan', 'khoan'],
])('of "%s" that has become "%s" meanwhile "%s" stays', async (sent, typed, left) => {
  // What was sent is cut from the front only where a space or the end follows it. "ok" leaves "anh
  // ơi" of "ok anh ơi", while in "oke anh" the next letter is an e, so the whole text stays.
  // Blanks at the end of the sent text do not count: "ok " still matches "ok anh".
  const {zalo, composer, written} = await openRoom();
  const {ask, answer} = hold<Awaited<ReturnType<typeof zalo.answerSend>>>();
  zalo.answerSend = ask;
  composer.handleChatInputChange(sent);
  const pressed = composer.send();
  // The press has already taken its copy of the text, as send reads it before its first wait. This
  // change is therefore what the driver wrote afterwards.
  composer.handleChatInputChange(typed);
  answer({ok: true, msgId: '901', cliMsgId: '911', latencyMs: 40, appliedJitterMs: 0});
  await pressed;
  expect(written().composerText).toBe(left);
});

test('a number that is written for one person waits with him, any other text goes along', async () => {
  const {chat, composer, written} = await openRoom();
  const handoff = 'SĐT khách: 0912345678';
  chat.openDirectChat('71', 'Tuấn', handoff);
  // The text holds a phone number and was meant for a single person, so it is put by under thread
  // 71 and the group gets an empty field.
  chat.openThread(GROUP);
  expect(written().composerText).toBe('');
  chat.openDirectChat('71', 'Tuấn');
  expect(written().composerText).toBe(handoff);
  chat.openThread(GROUP);
  composer.handleChatInputChange('ok');
  // A text without a number has nothing to hold it back, and no text waits in the other group, so
  // it goes along.
  chat.openThread(OTHER);
  expect(written().composerText).toBe('ok');
  // Here a text is waiting, and the two change places: the number comes back, and "ok" is put by
  // for the group in which it was typed, 1234, not for the one just left.
  chat.openDirectChat('71', 'Tuấn');
  expect(written().composerText).toBe(handoff);
  // The driver leaves before the answer, so the number is put by once more while it is on its way.
  // Its success must remove it there, or it would stand ready for a second sending. As nothing
  // waits for the person any more, "ok" comes along from the group.
  void composer.send();
  chat.openThread(GROUP);
  await pass(1000);
  chat.openDirectChat('71', 'Tuấn');
  expect(written().composerText).toBe('ok');
});

test('a photo that is on its way when the driver leaves stands ready in its conversation if it fails', async () => {
  const {zalo, phone, chat, nav, composer, written} = await openRoom();
  const {ask, answer} = hold<ReturnType<typeof refused>>();
  zalo.answers.sendPhotoMessage = ask as never;
  await composer.handlePickPhoto();
  composer.handleChatInputChange('Xe đây');
  const pressed = composer.send();
  // The photo belongs to its conversation and disappears from the composer, while the text goes
  // along. Until the answer comes the photo is kept with the sending that is underway.
  chat.openThread(OTHER);
  expect(written().pendingPhoto).toBeNull();
  nav.openTab('canh-me');
  answer(refused(UNCONFIRMED));
  expect(await pressed).toBe(false);
  expect(phone.toasts.at(-1)).toEqual({text: UNCONFIRMED, tone: 'error'});
  nav.openZaloTab();
  chat.openThread(OTHER);
  expect(written()).toMatchObject({pendingPhoto: null, composerText: 'Xe đây'});
  // The failed sending gives its photo back when its own conversation is opened, and is then
  // forgotten. After one more change to the other group and back the photo is gone, like any photo
  // that was left behind.
  chat.openThread(GROUP);
  expect(written().pendingPhoto).toMatchObject({width: 800});
  chat.openThread(OTHER);
  chat.openThread(GROUP);
  expect(written().pendingPhoto).toBeNull();
});

test('a quote that could not be sent is there again when the driver opens its conversation, and in no other', async () => {
  const {zalo, chat, list, receive, composer, written} = await openRoom();
  receive({msgId: '1001', text: 'Nội Bài về Cầu Giấy 350k'});
  const {ask, answer} = hold<Awaited<ReturnType<typeof zalo.answerSend>>>();
  zalo.answerSend = ask;
  composer.setQuoteTarget(list()[0] ?? null);
  composer.handleChatInputChange('ok');
  const pressed = composer.send();
  // Leaving counts as the end of a visit. The refusal that follows belongs to an earlier visit, so
  // the quote is kept for the thread; otherwise opening the other group would clear it from the
  // composer for good.
  chat.leaveRoom();
  answer({...refused(UNCONFIRMED), errorKind: 'UNKNOWN', errorCode: 500});
  await pressed;
  chat.openThread(OTHER);
  expect(written().quoteTarget).toBeNull();
  chat.openThread(GROUP);
  expect(written()).toMatchObject({composerText: 'ok', quoteTarget: {msgId: '1001'}});
});

test.each<[string, leave: (t: Awaited<ReturnType<typeof openRoom>>) => unknown]>([
  ['there: to the list', ({chat}) => chat.leaveRoom()],
  ['there: to his rides', ({nav}) => nav.openTab('canh-me')],
  ['there: to the list, and taps the conversation twice', ({chat}) => [chat.leaveRoom(), chat.openThread(GROUP)]],
  ['gone: by the back key', ({chat}) => [chat.closeNewest(), chat.leaveRoom()]],
  ['gone: with an empty field', ({composer, chat}) => [composer.handleChatInputChange(' '), chat.leaveRoom()]],
  ['gone: to another conversation', ({chat}) => chat.openThread(OTHER)],
  ['gone: once he has sent it', async ({composer, chat}) => [await composer.send(), chat.leaveRoom()]],
  ['gone: while he is sending it', async ({composer, chat}) => [composer.send(), chat.leaveRoom(), await pass()]],
  ['gone: to a ride that brings other words', ({chat}) => chat.openGroupThread('1234', '', 'Em nhận cuốc 2')],
])('when a driver comes back to his answer, its quote is %s', async (told, leave) => {
  const t = await openRoom();
  t.receive({msgId: '1001', text: 'Nội Bài về Cầu Giấy 350k'});
  t.composer.setQuoteTarget(t.list()[0] ?? null);
  t.composer.toggleTagQuotedSender();
  t.composer.handleChatInputChange('em nhận');
  // Some cases return an array, and awaiting an array does not wait for promises inside it. Those
  // that send therefore wait within themselves, one for the sending and one through pass().
  await leave(t);
  t.receive({msgId: '1002', text: 'Hà Đông đi Nội Bài 250k'});
  t.nav.openZaloTab();
  t.chat.openThread(GROUP);
  const {quoteTarget, tagQuotedSender} = t.written();
  // The first word of the title decides what is expected. The quote stays only if the same
  // conversation is opened again with some text in the field and no new draft: a blank field,
  // other words or another thread each drop it, together with the wish to name its sender. The
  // back key takes the quote away before the room is left.
  expect([quoteTarget?.msgId, tagQuotedSender]).toEqual(told.startsWith('there') ? ['1001', true] : [undefined, false]);
});

test('what is written to a person goes to him alone, until another conversation is opened', async () => {
  const {app, chat, zalo, composer, room, receive} = await openRoom(LAN);
  receive({msgId: '5', threadId: '1234', text: 'Cuốc mới'});
  // A group has just had a message, yet choosing a first thread must not replace the person who is
  // already open, or the next texts would go to the group.
  chat.chooseFirstThread();
  for (const text of ['Em đang tới', 'Chị đợi em 5 phút']) {
    composer.handleChatInputChange(text);
    await composer.send();
  }
  await composer.handlePickPhoto();
  await composer.send();
  expect(zalo.sent.map(({threadId, threadType}) => [threadId, threadType])).toEqual([
    ['999', 'USER'],
    ['999', 'USER'],
  ]);
  expect(zalo.asked).toEqual([
    {way: 'sendPhotoMessage', request: expect.objectContaining({threadId: '999', isGroup: false})},
  ]);
  // Two texts and the photo make three; the group's message is in the list but not in this room.
  expect(room.shownRows().rows.filter(({kind}) => kind === 'message')).toHaveLength(3);
  expect(app.chat.view.getState().thread).toMatchObject(LAN);
});

test('beside the list a text stands ready for the one it was begun for, until it is sent', async () => {
  const {chat, nav, composer, receive} = await openRoom(LAN);
  // Comes back without naming a conversation, so the choice is left to the app. Text in the field
  // makes it the thread that the text is for.
  const comeBack = () => {
    nav.openTab('canh-me');
    nav.openZaloTab();
    chat.chooseFirstThread();
    return chat.view.getState().thread?.threadId;
  };
  receive({msgId: '5', text: 'Cuốc mới'});
  composer.handleChatInputChange('Chị đợi em');
  expect([comeBack(), comeBack()]).toEqual(['999', '999']);
  await composer.send();
  // With the field empty there is no addressee any more, and the choice falls on the group.
  expect(comeBack()).toBe('1234');
  for (const threadId of ['999', '998']) {
    // Both rounds bring the same words. The second therefore changes no text, and the new
    // addressee has to be set by opening the thread itself.
    chat.openThread({...LAN, threadId}, 'Em nhận khách rồi ạ');
    expect(comeBack()).toBe(threadId);
  }
});

test('what the driver writes while he searches stands not among what he sees: he is told that it has gone out', async () => {
  const {chat, room, composer, phone} = await openRoom();
  room.showRoom(GROUP.threadId);
  // The result is the number of toasts so far, not those of this one message: the last 1 means
  // that nothing was added.
  const send = async (text: string) => {
    composer.handleChatInputChange(text);
    await composer.send();
    return phone.toastTexts().length;
  };
  room.setChatSearchOpen(true);
  expect(await send('ok')).toBe(0);
  // An open search without words still shows the whole room, so "ok" needed no notice. Words hide
  // what does not match them, and then a toast has to tell that the message went out.
  room.setChatSearchQuery('nội bài');
  expect(await send('em nhận')).toBe(1);
  expect(phone.toastTexts()).toEqual(['✓ Đã gửi vào Hội Xe Nội Bài']);
  chat.closeNewest();
  expect(await send('em tới rồi')).toBe(1);
});

test('a group is written to through the web page while there is no line, without a quote', async () => {
  const {app, zalo, phone, list, receive, composer} = await openRoom();
  receive({msgId: '1001', text: 'Nội Bài về Cầu Giấy 350k'});
  composer.setQuoteTarget(list()[0] ?? null);
  composer.handleChatInputChange('ok');
  // The quote is set while the line still stands. The web page takes only a group name and a text,
  // so the quote is left out of the message on screen too, and the toast speaks of the group
  // instead of an answer.
  app.zalo.disconnect();
  expect(await composer.send()).toBe(true);
  expect(phone.pageReplies).toEqual([{groupName: 'Hội Xe Nội Bài', text: 'ok'}]);
  expect(phone.toastTexts()).toEqual(['✓ Đã gửi vào Hội Xe Nội Bài']);
  expect(list()[0]).not.toHaveProperty('quotePreview');
  await pass(1000);
  composer.handleChatInputChange('ok');
  await composer.send();
  expect(list()).toHaveLength(3);

  app.zalo.probeZaloConnection();
  await pass();
  const own = {senderId: 'driver', isSelf: true, text: 'ok'};
  // Two equal texts were sent through the page, and their echoes differ only in their ids. Each
  // echo must take the place of one of them: joining both with the same message, or with none,
  // would give another count than three.
  zalo.replays({...own, msgId: '901', cliMsgId: '911'}, {...own, msgId: '902', cliMsgId: '912'});
  expect(
    list()
      .map(({msgId}) => msgId)
      .sort(),
  ).toEqual(['1001', '901', '902']);
});

test('a group of which only the name is known is written to under its name, and by its id once one is known', async () => {
  const {app, zalo, phone, chat, list, composer, room} = await openRoom();
  const send = (text: string) => {
    composer.handleChatInputChange(text);
    return composer.send();
  };
  app.groups.addDiscovered([{groupId: '1234', groupName: 'Hội Xe Nội Bài', preview: '', unread: false}]);
  // The thread is opened with the name in place of an id. The discovered group links the two, so
  // the message goes to 1234 and still shows in a room that is known by name.
  chat.openThread({...GROUP, threadId: GROUP.threadName});
  expect(await send('ok')).toBe(true);
  expect(zalo.sent).toMatchObject([{threadId: '1234', message: 'ok'}]);
  expect(room.shownRows().rows.filter(({kind}) => kind === 'message')).toHaveLength(1);
  app.zalo.disconnect();
  expect(await send('tới rồi')).toBe(true);
  // This thread has an id but only the general name, which the page cannot find a group by.
  // Without a line no way is left, so the text is refused and adds nothing to the list.
  chat.openThread({...GROUP, threadId: '4321', threadName: 'Nhóm Zalo'});
  expect(await send('ai đó')).toBe(false);
  expect(phone.toastTexts().at(-1)).toBe(LINE_DOWN);
  expect(phone.pageReplies).toEqual([{groupName: 'Hội Xe Nội Bài', text: 'tới rồi'}]);
  expect(list()).toHaveLength(2);
});

test('what the web page tells of the conversation on screen is read, though it names no id', async () => {
  const {app, zalo, phone, chat, room} = await openRoom(GROUP, {watched: ['1234', 'Sân Bay 24h']});
  app.groups.addDiscovered([{groupId: '1234', groupName: 'Hội Xe Nội Bài', preview: '', unread: false}]);
  zalo.connection().scheduleReconnect(() => {}, 'WS closed (1006)');
  const unread = () => [...chat.state.getState().unreadByThread.keys()];
  const posted = {groupId: '', senderName: 'Tuấn', text: 'Cuốc', hasVoiceNote: false, isMention: false, timestampMs: 0};
  const tell = (groupName: string) => phone.pageTells('onZaloMessage', {...posted, groupName});
  // Says that the room is on screen and gives back the function that ends this. Until then a
  // message told by name alone counts as read here, even in other capitals. Afterwards the same
  // group is counted as unread, under its name because the page gave no id.
  const leave = room.showRoom('1234');
  tell('HỘI XE Nội Bài'); // The page writes names in its own way.
  tell('Sân Bay 24h');
  await pass();
  expect(unread()).toEqual(['Sân Bay 24h']);
  leave();
  tell('Hội Xe Nội Bài');
  await pass();
  expect(unread()).toEqual(['Sân Bay 24h', 'Hội Xe Nội Bài']);
});

test('a voice note that could not be sent waits in its conversation; one that is being sent arrives without the screen', async () => {
  const {zalo, phone, chat, nav, list, voiceMessage, written} = await openRoom(GROUP, {
    prepare: ({granted}) => granted.add('android.permission.RECORD_AUDIO'),
  });
  const record = async () => {
    await voiceMessage.handleStartVoiceMessage();
    expect([phone.isRecording, written().voice.mode]).toEqual([true, 'voice_message']);
    await pass(4000);
  };
  const {sendVoiceMessage} = zalo.answers;
  await record();
  zalo.answers.sendVoiceMessage = async () => refused(UNCONFIRMED);
  expect(await voiceMessage.handleStopAndSendVoice()).toBe(false);
  // The refused note is kept under its thread with its sound and its length, the four seconds that
  // record lets pass.
  expect(written().unsentVoice.get('1234')).toMatchObject([{base64: 'Vk9JQ0U=', durationMs: 4000}]);

  zalo.answers.sendVoiceMessage = sendVoiceMessage;
  nav.openTab('canh-me');
  nav.openZaloTab();
  chat.openThread(GROUP);
  // Nothing is being recorded now, so the same button sends the note that waits. The driver leaves
  // before the answer comes; the note must still arrive and stop waiting.
  const pressed = voiceMessage.handleStopAndSendVoice();
  nav.openTab('canh-me');
  expect(await pressed).toBe(true);
  expect(written().unsentVoice.size).toBe(0);
  const audio = zalo.asked.map(({request}) => (request as {audioBase64?: string}).audioBase64);
  expect(audio).toEqual(['Vk9JQ0U=', 'Vk9JQ0U=']);

  const [sent] = list();
  // The messenger cannot deliver the sound here, so hearing it proves that the driver's own
  // recording is used for the note he sent.
  zalo.answers.fetchVoiceNoteBase64 = async () => ({ok: false});
  await chat.handlePlayVoiceNote(sent?.msgId ?? '', sent?.voiceUrl ?? '');
  expect(phone.played).toEqual(['Vk9JQ0U=']);

  nav.openZaloTab();
  chat.openThread(GROUP);
  await record();
  // A recording that is still running ends with the tab: the microphone must not stay open behind
  // another screen.
  nav.openTab('canh-me');
  expect([phone.isRecording, written().voice.mode]).toEqual([false, 'idle']);
});

test('a voice note that waits for a second try outlives another one that goes to the same conversation', async () => {
  const {zalo, phone, chat, voiceMessage, written} = await openRoom(GROUP, {
    prepare: ({granted}) => granted.add('android.permission.RECORD_AUDIO'),
  });
  const {sendVoiceMessage} = zalo.answers;
  zalo.answers.sendVoiceMessage = async () => refused(UNCONFIRMED);
  await voiceMessage.handleStartVoiceMessage();
  await voiceMessage.handleStopAndSendVoice();
  zalo.answers.sendVoiceMessage = sendVoiceMessage;
  chat.openThread(OTHER);
  // The new note is begun in another group and sent after the return to the first, where the
  // refused one waits. Its success may clear only itself, not what waits under the same thread.
  await voiceMessage.handleStartVoiceMessage();
  chat.openThread(GROUP);
  phone.recording = {...phone.recording, base64: 'TkVX'};
  expect(await voiceMessage.handleStopAndSendVoice()).toBe(true);
  expect(written().unsentVoice.get('1234')).toMatchObject([{base64: 'Vk9JQ0U='}]);
});

test('dictated words go on with the text, also after the driver has left; a failure of the server is told as such', async () => {
  const {phone, chat, nav, composer, voiceMessage, written} = await openRoom();
  const dictate = async () => {
    chat.openThread(GROUP);
    await voiceMessage.handleToggleDictation();
    expect(written().voice.mode).toBe('stt');
    // The second press ends the listening, and the driver leaves before the words are there. They
    // are added to the text that stands in the composer at that moment, in small letters after
    // what he had typed.
    const heard = voiceMessage.handleToggleDictation();
    nav.openTab('canh-me');
    await heard;
    nav.openZaloTab();
  };
  composer.handleChatInputChange('Đón khách');
  phone.understands = 'Ở SÂN BAY';
  await dictate();
  expect(phone.questions).toMatchObject([{title: 'Cần quyền Micro', dismissable: false}]);
  expect(written().composerText).toBe('Đón khách ở sân bay');
  // An empty result means that nothing was understood and asks him to speak again; null is a
  // failure on the way and is told as an error. Mixing them up would send him back to the
  // microphone when the network is down.
  phone.understands = '';
  await dictate();
  phone.understands = null;
  await dictate();
  expect(phone.toasts).toEqual([
    {text: 'Chưa nghe rõ giọng nói — bạn hãy thử nói lại nhé.', tone: 'warning'},
    {text: 'Không có kết nối mạng, vui lòng kiểm tra sóng 4G hoặc Wi-Fi rồi thử lại.', tone: 'error'},
  ]);
});

test('his place goes out once he has allowed it', async () => {
  const {phone, zalo, composer} = await openRoom();
  phone.hud = {...phone.hud, lastLat: 21.02, lastLng: 105.8};
  phone.answerRequest = 'denied';
  // Without permission nothing may go out. The single request at the end shows that the refused
  // attempt asked the messenger for nothing.
  expect(await composer.handleSendCurrentLocation()).toBe(false);
  expect(phone.toasts).toEqual([{text: 'Hãy cấp quyền Vị trí để gửi ghim hiện tại.', tone: 'warning'}]);
  phone.answerRequest = 'granted';
  expect(await composer.handleSendCurrentLocation()).toBe(true);
  expect(zalo.asked).toEqual([
    {way: 'sendLocationMessage', request: expect.objectContaining({lat: 21.02, lng: 105.8, isGroup: true})},
  ]);
});

test('a refused reaction goes, and that of a colleague stays', async () => {
  const {zalo, chat, list, receive} = await openRoom();
  receive({msgId: '1001', text: 'Nội Bài về Cầu Giấy 350k'});
  const react = (emoji: string) => {
    const [message] = list();
    return message && chat.handleReactToMessage(message, emoji);
  };
  const shown = () => [list()[0]?.reactions, list()[0]?.selfReaction];
  await react('👍');
  const {ask, answer} = hold<ReturnType<typeof refused>>();
  zalo.answers.sendReaction = ask as never;
  const pressed = react('😂');
  // The new reaction shows before the messenger has answered and takes the place of the earlier
  // one, as a person has one reaction to a message.
  expect(shown()).toEqual([{'😂': 1}, '😂']);
  const colleague = {cmd: 612, threadType: 'GROUP' as const, raw: {}, receivedAtMs: 0, isRemoved: false, senderId: '5'};
  zalo.tells('reaction', {...colleague, targetMsgId: '1001', emoji: '😂'});
  // A colleague has chosen the same sign meanwhile, which makes two. The refusal takes back the
  // driver's alone, 2 - 1 = 1, and returns his earlier one. Restoring the state from before the
  // press would lose the colleague's.
  answer(refused('Không được.'));
  await pressed;
  expect(shown()).toEqual([{'😂': 1, '👍': 1}, '👍']);
});

test('a deleted message does not come back with the history, nor after a restart; a recalled one is gone for all', async () => {
  const {zalo, chat, list, receive, stop, memory} = await openRoom();
  const [deleted, own] = [
    {msgId: '1', text: 'Rao vặt'},
    {msgId: '2', text: 'nhầm', senderId: 'driver', isSelf: true},
  ];
  receive(deleted, own);
  const find = (id: string) => list().find(({msgId}) => msgId === id);
  // Both are looked up before either is handled, since the first is gone from the list afterwards.
  const [first, second] = [find('1'), find('2')];
  if (first) await chat.handleDeleteMessage(first);
  if (second) await chat.handleUndoZaloMessage(second);
  // The history brings both messages as they once were. The deleted one must be kept out, and the
  // recalled one must not turn back into a readable message.
  zalo.replays(deleted, own);
  expect(list().map(({msgId, recalled}) => [msgId, recalled])).toEqual([['2', true]]);
  expect(zalo.asked).toEqual([
    {way: 'deleteMessage', request: expect.objectContaining({msgId: '1', ownerId: '777', onlyMe: true})},
  ]);
  expect(zalo.undone).toMatchObject([{msgId: '2'}]);

  stop();
  const again = await openRoom(GROUP, {memory});
  // The same replay after a restart: a deletion that was remembered only while the app ran would
  // let message 1 in again.
  again.zalo.replays(deleted, own);
  expect(again.list().map(({msgId}) => msgId)).toEqual(['2']);
});

test('older messages stay as long as a conversation is open', async () => {
  const {zalo, chat, nav, list, room} = await openRoom();
  const page = (from: number) =>
    Array.from({length: 200}, (_, at) => ({msgId: String(from + at), text: 'Tin', timestampMs: from + at}));
  // Pages come newest first, as they do when reading back. Together they make 600, twice what is
  // kept of a conversation that is not open.
  zalo.replays(...page(3000));
  zalo.replays(...page(2000));
  zalo.replays(...page(1000));
  expect(list()).toHaveLength(600);
  // 80 of the 600 are shown at first. Loading older ones brings 60 more out of memory, 520 - 60 =
  // 460, so the messenger need not be asked. Once the driver has left, the list is cut to 300.
  expect(room.shownRows()).toMatchObject({hiddenCount: 520});
  await room.handleLoadOlderMessages();
  expect(zalo.asked).toEqual([]);
  expect(room.shownRows().hiddenCount).toBe(460);
  chat.leaveRoom();
  nav.openTab('canh-me');
  expect(list()).toHaveLength(300);
});

test('reading back leads past what was written in other groups, and over what came while the line was down', async () => {
  const {zalo, room, list, receive} = await openRoom();
  const now = Date.now();
  // Ids rise with time: 700 minutes ago gives 4300. The place of a message in the history is 900
  // minus its minutes, as there is one for each minute.
  const write = (minutesAgo: number, threadId: string) => ({
    msgId: `${5000 - minutesAgo}`,
    threadId,
    text: `Trước ${minutesAgo} phút`,
    timestampMs: now - minutesAgo * 60_000,
  });
  const others = (from: number, to: number) => Array.from({length: from - to}, (_, at) => write(from - at, '5678'));
  const own = (minutesAgo: number) => write(minutesAgo, '1234');
  const history = [own(900), ...others(899, 700), own(700), ...others(699, 600), own(600), ...others(599, 0)];
  zalo.answers.requestOlderHistory = async (_scope?: unknown, cursor?: unknown) => {
    // Looks for the message that the cursor names and replays up to 100 before it. Math.max
    // matters at the far end: from place 50 the start would be -50, which slice counts from the
    // end, and the page would come out empty.
    const before = history.findIndex(({msgId}) => JSON.stringify(cursor).includes(msgId));
    zalo.replays(...history.slice(Math.max(0, before - 100), before));
    return {ok: true};
  };
  receive(own(700));
  zalo.connection().scheduleReconnect(() => {}, 'WS closed (1006)');
  zalo.connection().markConnected('');
  // Only the last 50 minutes come back after the break, so there is a gap between them and the
  // message from 700 minutes ago. Starting at the oldest message known would miss the one from
  // 600. Counted back from minute 50, pages of 100 reach it with the sixth.
  zalo.replays(...history.slice(-50));
  receive(...others(0, -400));
  const shown = () => list().flatMap(({threadId, text}) => (threadId === '1234' ? [text] : []));
  await room.handleLoadOlderMessages();
  await pass(60_000);
  expect(shown()).toEqual(['Trước 600 phút', 'Trước 700 phút']);
  // With the gap closed, reading goes on behind the message that was there from the start. Three
  // more pages lead to the one from 900 minutes ago, though they hold nearly nothing but another
  // group's messages.
  await room.handleLoadOlderMessages();
  await pass(60_000);
  expect(shown()).toEqual(['Trước 600 phút', 'Trước 700 phút', 'Trước 900 phút']);
});

test('what comes while the driver reads back takes no older message from his screen', async () => {
  const {room, receive} = await openRoom();
  const post = (from: number, count: number) =>
    receive(...Array.from({length: count}, (_, at) => ({msgId: `${from + at}`, text: 'Tin', timestampMs: from + at})));
  const oldest = () => room.shownRows().rows.findLast(row => row.kind === 'message')?.msg.msgId;
  post(1000, 90);
  // Of 90 messages the newest 80 are shown, 1010 to 1089.
  expect(oldest()).toBe('1010');
  // While he reads back, the window grows with what arrives, here to 110, instead of sliding.
  const goOn = room.readBack();
  post(2000, 30);
  expect(oldest()).toBe('1010');
  goOn();
  // The window keeps its 110 rows and slides again, so one arrival costs one old message. Falling
  // back to 80 at once would have moved the end to 1041.
  post(3000, 1);
  expect(oldest()).toBe('1011');
});

test('the second voice note can be stopped, whatever is told of the first', async () => {
  const {phone, chat, zalo} = await openRoom();
  const playing = () => chat.state.getState().playingVoiceId;
  await chat.handlePlayVoiceNote('1', 'https://voice.example/1');
  await chat.handlePlayVoiceNote('2', 'https://voice.example/2');
  expect(playing()).toBe('2');
  // The first note was cut off by the second, and word of its end must not clear the second's
  // mark. That goes when the second is through.
  await pass(4400);
  expect(playing()).toBeNull();
  await chat.handlePlayVoiceNote('1', 'http://voice.example/1');
  chat.handleStopVoiceNote();
  expect(playing()).toBeNull();
  // Three were played and two loaded: the sound of the first is still at hand for its second
  // hearing.
  expect([phone.played.length, zalo.asked.length]).toEqual([3, 2]);
});

test('whoever is being named is looked up once in a while, and never by the name of a group', async () => {
  const {zalo, chat, composer} = await openRoom();
  const suggested = () => composer.mentionSuggestions().map(({displayName}) => displayName);
  // Three letters make one request: the first starts it, and the next ones come within the pause
  // of fifteen seconds.
  for (const text of ['@', '@t', '@tu']) composer.handleChatInputChange(text);
  await pass();
  expect(suggested()).toEqual(['Anh Tuấn']);
  composer.pickMention({uid: '777', displayName: 'Anh Tuấn'});
  expect([suggested(), composer.state.getState().composerText]).toEqual([[], '@Anh Tuấn ']);
  // The at sign has a shorter pause of five seconds. This press comes too early and asks for
  // nothing; the one after the wait asks again, which makes two. A thread that has a name for an
  // id is not asked about, as members are looked up by number.
  composer.handleInsertAtSign();
  await pass(5000);
  composer.handleInsertAtSign();
  chat.openThread({...GROUP, threadId: GROUP.threadName});
  composer.handleChatInputChange('@');
  expect(zalo.asked).toEqual([1, 2].map(() => ({way: 'getGroupMembers', request: '1234'})));
});

test('the picture of a sticker is looked up where it is shown', async () => {
  const {zalo, list, receive} = await openRoom();
  const sticker = {id: 7, catId: 1};
  // Two messages share sticker 7, so one request serves both. Sticker 8 stands in a group that is
  // not open and stays without a picture.
  receive({msgId: '1', sticker}, {msgId: '2', sticker}, {msgId: '3', threadId: '5678', sticker: {...sticker, id: 8}});
  await pass();
  expect(zalo.asked).toEqual([{way: 'getStickerDetail', request: 7}]);
  expect(list().map(message => message.sticker?.url)).toEqual([
    undefined,
    'https://sticker.example/7',
    'https://sticker.example/7',
  ]);
});

test('a voice note is put into words when the driver asks, and loaded once for that and for hearing it', async () => {
  const {zalo, phone, chat, list} = await openRoom();
  const voiceUrl = 'https://voice.example/9';
  zalo.replays({msgId: '9', hasVoiceNote: true, voiceUrl});
  phone.understands = 'nội bài ba trăm';
  const heard = chat.handleTranscribeVoiceNote('9', voiceUrl);
  // Checked before any waiting: the mark has to be there at once, as it is what the driver sees of
  // his press.
  expect(list()[0]?.sttStatus).toBe('pending');
  // A second press and the playing join while the first is still loading. One request must do for
  // the three, and one toast for the two presses.
  await Promise.all([heard, chat.handleTranscribeVoiceNote('9', voiceUrl), chat.handlePlayVoiceNote('9', voiceUrl)]);
  expect(list()[0]).toMatchObject({sttStatus: 'done', voiceTranscript: expect.stringMatching(/nội bài/i)});
  expect(zalo.asked).toEqual([{way: 'fetchVoiceNoteBase64', request: voiceUrl}]);
  expect(phone.toastTexts()).toEqual(['✓ Đã dịch tin nhắn thoại ngay trên máy!']);
});
