/*
 * Lets an app that accepts rides by itself run against the messenger in memory, and checks that no
 * offer is missed or answered twice while the line, the login or an answer fails. Tests post
 * offers, set faults, move the faked time with pass, and then compare the app's cards with the
 * driver's messages in the messenger. A card is matched to its offer by message.quoteMsgId, an
 * answer by the id in its quote. Later tests cover long outages, offers taken or recalled
 * meanwhile, and spoken offers.
 */
import {expect, test, vi} from 'vitest';
import {noiBaiToCauGiay, startTestApp} from '../../src/app/testing/start-test-app';
import type {RideRecord} from '../../src/store/ride-record';
import {ZaloDirectClient} from '../../src/zalo/client/direct-client';
import {base64ToBytes} from '../../src/zalo/wire/bytes';
import {FIELD, OPERATION} from '../../src/zalo/wire/wire-names';
import {createClock} from '../clock';
import {readVoiceNote} from '../voice-note';
import {DRIVER} from './chats';
import type {Fault} from './faults';
import {groups, people} from './group-messages.json';
import {createMessenger} from './messenger';

const airport = groups[0]?.id ?? '';
const [lan = '', tuan = ''] = people.map(({id}) => id);
/** How long the phone needs to put a voice note into words. */
const LISTENING_MS = 5000;
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** The app of a driver who takes every ride home from the airport, on the local messenger. */
async function startDriver() {
  const messenger = createMessenger(createClock());
  // Not a constant, because signInAgain replaces it. The factory below reads it at each call, so a
  // client made after a new login gets the new session.
  let session = messenger.chats.signIn();
  const t = startTestApp({
    filters: [{...noiBaiToCauGiay, autoAccept: true}],
    watched: [airport],
    delayMs: 1000,
    prepare({outside}) {
      // The jitter is set to nothing, so that the waits between requests are the same in each run.
      outside.zaloClient = () =>
        new ZaloDirectClient(session, messenger.transport(), {selfListen: true, rateLimit: {jitterRangeMs: [0, 0]}});
      // Built once, so that repeated calls give the same object and show no change.
      const sttStatus = {...outside.ttsAdapter.getSttStatus(), available: true};
      outside.ttsAdapter = {
        ...outside.ttsAdapter,
        getSttStatus: () => sttStatus,
        async transcribeAudioBase64(audio) {
          // Runs on the faked time, so a spoken offer stays pending until the test lets five
          // seconds pass.
          await new Promise(resolve => setTimeout(resolve, LISTENING_MS));
          // A recording that cannot be read gives empty text, not an error.
          return {ok: true, text: readVoiceNote(base64ToBytes(audio)) ?? ''};
        },
      };
    },
  });
  t.app.saved.changeUi({autoLockBookedSlot: false});
  await pass(100);
  return {
    ...t,
    messenger,
    // Reads the state at each call, so a test sees the cards of that moment.
    cards: () => t.app.rides.state.getState().cards,
    /** As often as the login has ended. */
    signInAgain() {
      // A session in memory means that the login still holds, so the call may follow any wait
      // without harm.
      if (t.memory.session) return;
      session = messenger.chats.signIn();
      // Set before the page reports it, so that whatever the app starts on that message finds the
      // new session.
      t.memory.session = session;
      t.phone.pageTells('onZaloSessionReady', session);
    },
  };
}

/**
 * Hour and phone number both follow from the argument, which keeps the offers apart: 8 gives 8h
 * and 0912345678, 9 gives 9h and 0912345679. The same hour twice gives the same ride.
 */
const offerAt = (hour: number) => ({
  from: lan,
  to: airport,
  text: `Nội Bài về Cầu Giấy 350k đón ${hour}h 09${12345670 + hour}`,
});

const BROKEN: Fault = ['socket', {close: 1006}];
/**
 * Each fault holds the arguments of one messenger.fail call, the last being how often it strikes.
 * The line that breaks four times is one break and then three more.
 */
const FAULTS: Record<string, Fault[]> = {
  'no fault': [],
  'a broken line': [BROKEN],
  'a line that breaks four times': [BROKEN, ['socket', {close: 1006}, 3]],
  'a line that breaks, and no login for a while': [
    BROKEN,
    ['socket', {close: 1006}, 3],
    [OPERATION.login, {status: 502}, 4],
  ],
  'a line that nobody answers': [BROKEN, ['socket', 'never opens', 2]],
  'a line without a key': [BROKEN, ['socket', 'no key']],
  'a late key': [BROKEN, ['socket', {keyAfterMs: 8000}]],
  'a second key': [['socket', 'second key']],
  'a line that falls silent': [['socket', 'silent']],
  'a line that brings only pongs': [['socket', 'only pongs']],
  'frames that nobody can read': [['socket', 'broken frames']],
  'a login that ends': [['socket', {close: 4401}]],
  'an account that is opened elsewhere, and a login that is slow': [
    ['socket', 'opened elsewhere'],
    [OPERATION.login, {delayMs: 9000}],
  ],
  'a login that is refused for a while': [BROKEN, ['socket', {close: 4002}, 3], [OPERATION.login, {code: 221}, 4]],
  'names that nobody gives': [
    [OPERATION.groupInformation, {lost: true}, 9],
    [OPERATION.profiles, {sealedCode: 114}, 9],
  ],
  'a slow answer to the answer': [[OPERATION.sendQuote, {delayMs: 20_000}]],
  'an answer that is refused': [[OPERATION.sendQuote, {status: 500}]],
  'an answer that may have arrived': [[OPERATION.sendQuote, {lost: true}]],
  'an unreadable answer to the answer': [[OPERATION.sendQuote, {body: '<html>'}]],
  'an answer that the messenger gives no id': [[OPERATION.sendQuote, {result: {msgId: ''}}]],
  'an answer that it does not want': [[OPERATION.sendQuote, {sealedCode: 114}]],
};

test.each(Object.entries(FAULTS))('%s costs no offer, and none is answered twice', async (_, faults) => {
  const {messenger, phone, cards, signInAgain} = await startDriver();
  const offers: string[] = [];
  // Seven offers, for the hours 8 to 14. The second and third are posted with no time between
  // them, directly after the faults are set, and the long waits leave room for several attempts to
  // connect.
  for (const waitMs of [500, 0, 2000, 20_000, 60_000, 100_000, 60_000]) {
    // The length is read before the push, so the first offer is for 8h.
    offers.push(messenger.post(offerAt(8 + offers.length)).id);
    await pass(waitMs);
    // Set once, when the first offer has had half a second to arrive.
    if (offers.length === 1) for (const fault of faults) messenger.fail(...fault);
    if (waitMs > 0) signInAgain();
  }

  const shown = cards().map(({message}) => message.quoteMsgId);
  // Compares lists and not counts, so a failure names the offers that were missed.
  expect(offers.filter(id => !shown.includes(id))).toEqual([]);
  const answered = messenger.chats.messages.flatMap(({from, quote}) =>
    from === DRIVER.id && quote ? [quote[FIELD.globalMessageId]] : [],
  );
  // Without this, a run in which nothing was answered would pass the next check.
  expect(answered.length).toBeGreaterThan(0);
  // A set drops duplicates: answers to a, b and b would give 2 against 3.
  expect(new Set(answered).size).toBe(answered.length);
  expect(phone.pageReplies.length).toBeLessThan(2); // It tries once more where the line has failed.
});

test('an answer that is on its way when the login ends is not given once more', async () => {
  const {messenger, phone} = await startDriver();
  messenger.fail(OPERATION.sendQuote, {delayMs: 3000});
  messenger.post(offerAt(8));
  // The answer leaves after about a second and is held for three more, so it is still under way
  // when the login ends.
  await pass(2000);
  messenger.fail('socket', 'opened elsewhere');
  await pass(5000);
  // The messenger holds the answer once, and the page was not asked to send it again.
  expect(messenger.chats.messages.filter(({from}) => from === DRIVER.id)).toHaveLength(1);
  expect(phone.pageReplies).toEqual([]);
});

test('an answer that the messenger has lost does not keep the next post of its ride from being answered', async () => {
  const {messenger} = await startDriver();
  messenger.fail(OPERATION.sendQuote, {status: 500});
  messenger.post(offerAt(9));
  await pass(60_000);
  // Same hour and same phone number as before, with one word more: a new message about the same
  // ride.
  const {id} = messenger.post({...offerAt(9), text: `${offerAt(9).text} gấp`});
  await pass(5000);
  const answers = messenger.chats.messages.filter(({from}) => from === DRIVER.id);
  // Only the second post is quoted, so the failed answer left nothing behind and did not block the
  // ride.
  expect(answers.map(({quote}) => quote?.[FIELD.globalMessageId])).toEqual([id]);
});

test('what became of the offers while the line was down is seen when it is back', async () => {
  const {messenger, app, phone, cards} = await startDriver();
  app.clock.handleSetPauseMinutes(30); // The driver answers none of them.
  const [taken = '', recalled = ''] = [8, 9, 10].map(hour => messenger.post(offerAt(hour)).id);
  await pass(1000);
  messenger.fail('socket', {close: 1006});
  // Both this and the recall happen while the line is down, so the app can learn of them only by
  // reading back.
  messenger.post({from: tuan, to: airport, text: 'ok', quote: taken});
  messenger.recall(recalled);
  await pass(5000);
  // The newest card stands first: 10h is untouched, 9h is recalled, 8h is taken.
  expect(cards().map(card => [card.takenByOther, card.recalled])).toEqual([
    [undefined, undefined],
    [undefined, true],
    [true, undefined],
  ]);
  expect(phone.spoken).toEqual([]);
});

test('of an outage of four minutes on a busy evening no offer is lost', async () => {
  const {messenger, app, cards} = await startDriver();
  // Switches the connection off; the same call further down switches it on again.
  app.zalo.onToggleEnabled();
  const offers: string[] = [];
  // Eight rounds of 30 seconds make the four minutes. Each brings one offer and 20 other messages,
  // so 168 have to be read back.
  for (let hour = 8; hour < 16; hour++) {
    offers.push(messenger.post(offerAt(hour)).id);
    for (let i = 0; i < 20; i++) messenger.post({from: tuan, to: airport, text: `Đường đang đông ${hour} ${i}`});
    await pass(30_000);
  }
  const [taken = '', own = ''] = offers;
  messenger.post({from: tuan, to: airport, text: 'ok', quote: taken});
  messenger.post({to: airport, text: 'ok', quote: own}); // By the driver, on another phone.
  app.zalo.onToggleEnabled();
  await pass(15_000);
  const cardOf = (id: string) => cards().find(({message}) => message.quoteMsgId === id);
  expect(offers.filter(id => !cardOf(id))).toEqual([]);
  // Just the first offer may count as taken by somebody else; the driver's own ok on the second
  // must not.
  expect(offers.filter(id => cardOf(id)?.takenByOther)).toEqual([taken]);
  // The ride that was accepted on the other phone has to appear in this phone's history, once,
  // under the id of its card.
  const isAccepted = ({id, status}: RideRecord) => status === 'ACCEPTED' && id === cardOf(own)?.id;
  expect(app.saved.getState().rideHistory.filter(isAccepted)).toHaveLength(1);
});

test('after half an hour without a line the driver hears that his customer is off, however busy the groups were', async () => {
  const {messenger, app} = await startDriver();
  messenger.post(offerAt(12));
  await pass(5000);
  expect(app.rides.activeAcceptedRides()).toHaveLength(1);
  app.zalo.onToggleEnabled();
  // The customer quotes the driver's answer and not his own offer, so the app has to find the ride
  // by way of that answer.
  const {id} = messenger.chats.messages.find(({from}) => from === DRIVER.id) ?? {id: ''};
  messenger.post({from: lan, to: airport, text: 'khách huỷ rồi em nhé', quote: id});
  // 300 rounds of six seconds are the half hour, and they put 300 messages between the
  // cancellation and the moment the line is back.
  for (let i = 0; i < 300; i++) {
    messenger.post({from: tuan, to: airport, text: `Đường đang đông ${i}`});
    await pass(6000);
  }
  app.zalo.onToggleEnabled();
  await pass(8500);
  messenger.fail('socket', {close: 1006}); // While the app still reads back.
  await pass(60_000);
  expect(app.rides.activeAcceptedRides()).toEqual([]);
});

test.each([
  ['the line has stood still', 30_000, {}],
  ['the phone has slept', 20 * 60_000, {silent: true}],
])('nothing is answered over its taker because %s', async (_, lateMs, marks) => {
  const {messenger, app, cards} = await startDriver();
  // Without a delay, nothing but the lateness itself can hold the answer back.
  app.saved.changeUi({autoAcceptDelayMs: 0});
  const {id} = messenger.post(offerAt(10));
  messenger.post({from: tuan, to: airport, text: 'ok', quote: id});
  // Moves the clock without running any timer, as if the app had stood still. Offer and taker are
  // both posted before the jump, so they reach it late.
  vi.setSystemTime(Date.now() + lateMs);
  await pass(3000);
  expect(cards()).toMatchObject([{takenByOther: true, ...marks}]);
  expect(messenger.chats.messages.filter(({from}) => from === DRIVER.id)).toEqual([]);
});

test('a spoken offer is read like a written one, also when the line breaks meanwhile', async () => {
  const {messenger, app, cards} = await startDriver();
  // The words of the offer become the recording, and the message carries no text that the app
  // could read instead.
  const {text: voice, ...post} = offerAt(8);
  messenger.post({...post, voice});
  await pass(1000);
  expect(app.chat.state.getState().chatMessages).toMatchObject([{sttStatus: 'pending', text: ''}]);
  // Off and on again one second into the five of listening, so the line changes while the words
  // are still awaited.
  app.zalo.onToggleEnabled();
  app.zalo.onToggleEnabled();
  await pass(LISTENING_MS + 2000);
  // The price comes from the spoken 350k, which shows that the words were read like a written
  // offer.
  expect(cards()).toMatchObject([{isVoiceNote: true, match: {segment: {priceVnd: 350_000}}}]);
  expect(app.chat.state.getState().chatMessages).toMatchObject([{sttStatus: 'done'}]);
});

test('a spoken offer that is taken while the phone still listens is no open ride', async () => {
  const {messenger, cards} = await startDriver();
  const {text: voice, ...post} = offerAt(8);
  const {id} = messenger.post({...post, voice});
  await pass(1000);
  // Arrives while the offer has no words yet, so the app has to remember who took it until the
  // card exists.
  messenger.post({from: tuan, to: airport, text: 'ok', quote: id});
  await pass(LISTENING_MS + 2000);
  expect(cards()).toMatchObject([{isVoiceNote: true, takenByOther: true}]);
  expect(messenger.chats.messages.filter(({from}) => from === DRIVER.id)).toEqual([]);
});
