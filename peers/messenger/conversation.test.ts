/*
 * Runs the app's conversation against the messenger in memory: sending under faults, quoting,
 * taking back and deleting. startDriver joins the two through a real client, so a test can compare
 * what the messenger holds with what the app shows. Time is faked and moves by pass and finish, so
 * an action that waits for a timer needs one of them. A fault is set with messenger.fail before
 * the step it should hit.
 */
import {expect, test, vi} from 'vitest';
import {startTestApp} from '../../src/app/testing/start-test-app';
import {ZaloDirectClient} from '../../src/zalo/client/direct-client';
import {FIELD, OPERATION} from '../../src/zalo/wire/wire-names';
import {createClock} from '../clock';
import {DRIVER} from './chats';
import type {AnswerFault} from './faults';
import {groups, people} from './group-messages.json';
import {createMessenger} from './messenger';

/**
 * The cast takes for granted that the data holds at least two groups; with fewer, the second would
 * be undefined at run time.
 */
const [airport, other] = groups.map(({id}) => id) as [string, string];
const [lan, tuan] = people.map(({id}) => id) as [string, string];
/**
 * The async variant lets promises settle between timers, which a chain of request and answer
 * needs.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const JPEG = '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAAEBAQEBAQEB/9k=';

/** A driver who has the conversation of the airport open, on the local messenger. */
async function startDriver() {
  const messenger = createMessenger(createClock());
  // Comes before the app starts, because the client is built from this session.
  const session = messenger.chats.signIn();
  const t = startTestApp({
    watched: [airport, other],
    prepare({outside, granted}) {
      granted.add('android.permission.RECORD_AUDIO').add('android.permission.ACCESS_FINE_LOCATION');
      outside.zaloClient = () => new ZaloDirectClient(session, messenger.transport(), {selfListen: true});
    },
  });
  t.phone.photo = {ok: true, base64: JPEG, width: 8, height: 8};
  // A position for the place case, which has no step of its own to begin with.
  t.phone.hud = {...t.phone.hud, lastLat: 21.02, lastLng: 105.8};
  await pass(500);
  const {chat, nav} = t.app;
  nav.openZaloTab();
  const open = (threadId: string) => chat.openThread({threadId, threadName: 'Sân bay', threadType: 'GROUP'});
  open(airport);
  const {messages} = messenger.chats;
  // An index into the live array: sent slices from here at each call and so sees later posts. It
  // holds as long as the array does not reach its limit and drop the oldest.
  const begun = messages.length;
  return {
    ...t,
    messenger,
    chat,
    composer: chat.composer,
    open,
    /** What the driver has written since, by whom it was read. */
    sent: () => messages.slice(begun).filter(({from, recalls}) => from === DRIVER.id && !recalls),
    // Rows that are no messages are left out. The tests rely on the newest standing first.
    shown: () => chat.room.shownRows().rows.flatMap(row => (row.kind === 'message' ? [row.msg] : [])),
    /** Waits as long as the answer needs. */
    async finish<T>(action: Promise<T>): Promise<T> {
      // The action is already running when it is handed in. Time has to pass before it is awaited,
      // or it would wait for timers that stand still.
      await pass(60_000);
      return action;
    },
  };
}

type Driver = Awaited<ReturnType<typeof startDriver>>;

/** Each way of sending: how the driver begins and presses, and what asks the messenger. */
const WAYS: Record<
  string,
  {
    /**
     * The request that the fault is put on.
     */
    operation: (typeof OPERATION)[keyof typeof OPERATION];
    /**
     * Left out where nothing has to be prepared.
     */
    begin?(t: Driver): Promise<unknown>;
    /**
     * True only if the app takes the message as sent.
     */
    press(t: Driver): Promise<boolean>;
    /**
     * Whether the draft is still there for another press.
     */
    isReady(t: Driver): boolean;
  }
> = {
  text: {
    operation: OPERATION.sendToGroup,
    begin: async ({composer}) => composer.handleChatInputChange('ok em nhận'),
    press: ({composer}) => composer.send(),
    isReady: ({composer}) => composer.state.getState().composerText === 'ok em nhận',
  },
  photo: {
    operation: OPERATION.photoSend,
    begin: ({composer}) => composer.handlePickPhoto(),
    press: ({composer}) => composer.send(),
    isReady: ({composer}) => composer.state.getState().pendingPhoto !== null,
  },
  'voice note': {
    operation: OPERATION.voiceSend,
    begin: ({chat}) => chat.voiceMessage.handleStartVoiceMessage(),
    press: ({chat}) => chat.voiceMessage.handleStopAndSendVoice(),
    // Unsent recordings are kept by thread, hence the id of the open group.
    isReady: ({composer}) => composer.state.getState().unsentVoice.has(airport),
  },
  place: {
    operation: OPERATION.sendToGroup,
    press: ({composer}) => composer.handleSendCurrentLocation(),
    // A place leaves no draft behind that could be lost.
    isReady: () => true,
  },
};

/**
 * The field arrives tells whether the messenger holds the message although the app saw a failure.
 * Where it does, a second press would send it twice.
 */
const FAULTS: Record<string, {fault: AnswerFault; arrives: boolean; reason: RegExp}> = {
  refused: {fault: {sealedCode: 114}, arrives: false, reason: /./},
  'asked to wait': {fault: {status: 429}, arrives: false, reason: /nhanh/},
  'answered by an error of the server': {fault: {status: 500}, arrives: false, reason: /chưa xác nhận|chưa được gửi/},
  'done, and the answer lost': {fault: {lost: true}, arrives: true, reason: /chưa xác nhận|chưa được gửi/},
};

/**
 * Four ways with four faults give 16 cases.
 */
const CASES = Object.keys(WAYS).flatMap(way => Object.keys(FAULTS).map(fault => [way, fault] as const));

test.each(CASES)('a %s that is %s stands ready, and nothing is sent by itself', async (wayName, faultName) => {
  const t = await startDriver();
  const [way, {fault, arrives, reason}] = [WAYS[wayName], FAULTS[faultName]] as [
    (typeof WAYS)[string],
    (typeof FAULTS)[string],
  ];
  // Has to be used up by the first press, since the second one is expected to succeed.
  t.messenger.fail(way.operation, fault);
  await way.begin?.(t);
  await pass(2000);
  expect(await t.finish(way.press(t))).toBe(false);
  expect(t.phone.toasts).toEqual([{text: expect.stringMatching(reason), tone: expect.not.stringMatching('success')}]);
  // The flag becomes a count: one message where only the answer was lost, none elsewhere. The
  // draft must stand in both cases.
  expect([t.sent().length, way.isReady(t)]).toEqual([Number(arrives), true]);
  if (arrives) return; // The driver looks into the conversation, and does not press again.
  // Pressed without beginning anew, so it is the kept draft that goes out.
  expect(await t.finish(way.press(t))).toBe(true);
  expect(t.sent().map(({to}) => to)).toEqual([airport]);
  // The failed attempt must not leave a second row beside the one that was sent.
  expect(t.shown().filter(({isSelfSent}) => isSelfSent)).toHaveLength(1);
});

test('the group reads the answer with its quote, and the jump goes to the quoted offer', async () => {
  const {messenger, chat, composer, sent, shown, finish} = await startDriver();
  const offer = {from: lan, to: airport, text: 'Nội Bài về Cầu Giấy 350k'};
  // Same sender and same words, so only the id tells them apart. The driver quotes the first and
  // the other person the second, which a search by text would mix up.
  const [quoted, copy] = [messenger.post(offer), messenger.post(offer)];
  await pass(100);
  const find = (id: string) => shown().find(({msgId}) => msgId === id) ?? null;
  composer.setQuoteTarget(find(quoted.id));
  composer.toggleTagQuotedSender();
  composer.handleChatInputChange('ok em nhận');
  expect(await finish(composer.send())).toBe(true);
  expect(sent()).toMatchObject([{quote: {[FIELD.globalMessageId]: quoted.id}, mentions: [{uid: lan}]}]);
  const own = shown()[0];
  expect(own && chat.room.revealQuoted(own)).toBe(true);
  expect(own?.quoteMsgId).toBe(quoted.id);

  messenger.post({from: tuan, to: airport, text: 'ok', quote: copy.id});
  await pass(100);
  expect(shown()[0]).toMatchObject({quoteMsgId: copy.id, text: 'ok'});
});

test('a message is taken back for all, and a deleted one does not come back after the line was lost', async () => {
  const {messenger, chat, composer, sent, shown, finish} = await startDriver();
  const advert = messenger.post({from: lan, to: airport, text: 'Rao vặt'});
  await pass(100);
  composer.handleChatInputChange('nhầm');
  await finish(composer.send());
  // Newest first: own is the driver's message, other is the advert.
  const [own, other] = shown();
  if (own) await finish(chat.handleUndoZaloMessage(own));
  // The post that carries the recall is filtered out by sent, so what remains is the original with
  // its mark.
  expect(sent()).toMatchObject([{isRecalled: true}]);
  // The messenger keeps the message because the deletion fails there, so reading back after the
  // broken line could bring it in again.
  messenger.fail(OPERATION.delete, {status: 500});
  if (other) await finish(chat.handleDeleteMessage(other));
  messenger.fail('socket', {close: 1006});
  await pass(60_000);
  // Passes if the advert is absent or marked as recalled; a plain row with its id would fail.
  expect(shown().map(({msgId, recalled}) => [msgId, recalled])).not.toContainEqual([advert.id, undefined]);
  expect(shown()[0]?.recalled).toBe(true);
});
