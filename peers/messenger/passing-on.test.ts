/*
 * Plays a driver who passes rides on to groups of a simulated messenger, and checks who gets the
 * customer's number. The first three tests build on startDriver and play one fixed scene each:
 * many groups, a lost answer, a lost line. The others play seeded evenings through playEvening,
 * which returns its tallies and its lists of mistakes. The tallies add up in two sums shared by
 * the describe block, and its last test reads them, so it has to run after the evenings.
 */
import {describe, expect, onTestFinished, test, vi} from 'vitest';
import {noiBaiToCauGiay, startTestApp} from '../../src/app/testing/start-test-app';
import {isWaiting} from '../../src/model/broadcast/broadcast-session';
import {ZaloDirectClient} from '../../src/zalo/client/direct-client';
import {OPERATION, PATH} from '../../src/zalo/wire/wire-names';
import {createChance} from '../chance';
import {createClock} from '../clock';
import {DRIVER} from './chats';
import {people} from './group-messages.json';
import {createMessenger} from './messenger';
import talk from './ride-talk.json';
import {startSmallTalk} from './small-talk';

const tuan = people[1]?.id ?? '';
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** A driver whose client keeps to the messenger's limits, and so many groups to which he can pass a ride on. */
async function startDriver(groupCount: number) {
  const messenger = createMessenger(createClock());
  const session = messenger.chats.signIn();
  const transport = messenger.transport();
  // The spy still calls the real transport, so requests take effect while forwards() can count
  // them.
  const httpRequest = vi.fn(transport.httpRequest);
  const t = startTestApp({
    prepare({outside}) {
      outside.zaloClient = () => new ZaloDirectClient(session, {...transport, httpRequest}, {selfListen: true});
    },
  });
  const groupIds = messenger.addGroups(Array.from({length: groupCount}, (_, index) => `Hội xe ${index}`));
  await pass(1000);
  t.app.broadcast.changeDraftText('Nội Bài về Cầu Giấy 350k, khách 0912345678');
  return {
    ...t,
    messenger,
    groupIds,
    passOn: () => t.app.broadcast.handleSendBroadcastToGroups({targetGroupIds: groupIds, maskPhone: true}),
    // Counts requests, not groups: one request can carry several groups.
    forwards: () => httpRequest.mock.calls.filter(([{url}]) => url.includes(PATH.forward.GROUP)).length,
    read: (chat: string) => messenger.read(chat).map(({text}) => text),
  };
}

const HIDDEN = 'Nội Bài về Cầu Giấy 350k, khách (nhắn riêng lấy SĐT)';

test('forty groups leave room for the answer to whoever takes the ride', async () => {
  const {messenger, groupIds, passOn, forwards, read} = await startDriver(40);
  expect(await passOn()).toMatchObject({ok: true});
  // Forty groups in ten requests makes four groups a request on average.
  expect(forwards()).toBe(10);
  for (const id of groupIds) expect(read(id)).toEqual([HIDDEN]);
  const last = groupIds.at(-1) ?? '';
  messenger.post({from: tuan, to: last, text: 'ok', quote: messenger.read(last)[0]?.id ?? ''});
  await pass(500);
  expect([read(last).at(-1), read(tuan)]).toEqual(['ok ib', ['SĐT khách: 0912345678']]);
});

test('a group of which only the answer is lost has the ride once, and whoever takes it there is answered', async () => {
  const {messenger, groupIds, passOn, read} = await startDriver(3);
  messenger.fail(OPERATION.forward, {lost: true}, 1);
  // Not awaited yet: waits inside the sending end only when pass moves the fake clock, so awaiting
  // it first could hang.
  const sending = passOn();
  await pass(120_000);
  expect(await sending).toMatchObject({ok: true});
  // The list must have exactly one entry, so a second copy sent after the lost answer would fail
  // here.
  for (const id of groupIds) expect(read(id)).toEqual([HIDDEN]);
  const [first = ''] = groupIds;
  messenger.post({from: tuan, to: first, text: 'ok', quote: messenger.read(first)[0]?.id ?? ''});
  await pass(500);
  expect(read(tuan)).toEqual(['SĐT khách: 0912345678']);
});

test('whoever takes a ride of which the answer is lost together with the line is told to the driver', async () => {
  const {app, messenger, groupIds, passOn, read} = await startDriver(1);
  const [group = ''] = groupIds;
  // Set before the close below, so that the attempts to reconnect already meet it.
  messenger.fail('socket', 'never opens', 4);
  messenger.fail('socket', {close: 1006});
  messenger.fail(OPERATION.forward, {lost: true}, 1);
  const sending = passOn();
  await pass(60_000);
  // The sending counts as failed although the group shows the ride. That is the state in which
  // somebody then takes it.
  expect([await sending, read(group)]).toMatchObject([{ok: false}, [HIDDEN]]);
  await pass(3 * 60_000);
  messenger.post({from: tuan, to: group, text: 'ok', quote: messenger.read(group)[0]?.id ?? ''});
  await pass(500);
  // Here the taker is left waiting for the driver's decision.
  expect(app.broadcast.state.getState().takers.filter(isWaiting)).toMatchObject([{claimer: {senderId: tuan}}]);
});

/**
 * The same evenings each time: a run fails by what has changed, never by chance. For others:
 * SEED=100 EVENINGS=200 npx vitest run --project unit peers/messenger/passing-on.test.ts
 */
const {SEED = 1, EVENINGS = 8} = process.env;
const seeds = Array.from({length: Number(EVENINGS)}, (_, index) => Number(SEED) + index);
const RIDES = 5;

/** What the driver does with the words for a taker once the ride is out. */
const EDITS: readonly ((words: string) => string)[] = [
  words => words,
  words => `${words}, cổng B`,
  words => `Đón sớm nhé. ${words}`,
  words => `${words}, số hai 0977000333`,
  words => words.replace(/, .*/, ''),
  words => words.replace('0912', '0922'),
];

describe('among people who talk of other things', () => {
  /** Who took a free ride with an "ok", and got it by himself. */
  const bare = {asked: 0, heard: 0};
  // The same for an "ok" that quotes the driver's post, be it from the taker or from the late one
  // at a ride's end.
  const quoted = {asked: 0, heard: 0};

  test.each(seeds)('only who takes a ride gets its customer (evening %i)', async seed => {
    const evening = await playEvening(seed);
    for (const [sum, {asked, heard}] of [
      [bare, evening.bare],
      [quoted, evening.quoted],
    ] as const) {
      sum.asked += asked;
      sum.heard += heard;
    }
    // Lists instead of counts, so that a failure prints who was wronged.
    expect([evening.wrong, evening.unheard, evening.misnamed]).toEqual([[], [], []]);
  });
  test('most are heard who take one with a bare ok', () => {
    // Bare answers are judged over the evenings together, as one alone may have few or none. With
    // nobody asked, 0 >= 0 holds.
    expect(bare.heard).toBeGreaterThanOrEqual(bare.asked / 2); // Of 250 evenings it is nine in ten.
  });
});

/** The driver passes some rides on, one after the other, and loses them in all the ways there are. */
async function playEvening(seed: number) {
  // Three separate streams: this one for what people do, one behind Math.random, and `writes`
  // below for how the driver words things. A further draw in one leaves the others as they were.
  const chance = createChance(seed * 1000);
  vi.spyOn(Math, 'random').mockImplementation(createChance(seed).next);
  onTestFinished(() => void vi.restoreAllMocks());
  const messenger = createMessenger(createClock());
  const {chats, post, read, recall, fail} = messenger;
  const crowd = Array.from({length: 75}, (_, index) => ({
    id: `51200376400920${10_000 + index}`,
    name: `Tài xế ${index}`,
  }));
  // Entered as accounts so that a name can be found for them, which the check of spoken names
  // relies on.
  for (const one of crowd) chats.accounts.set(one.id, {...one, phone: ''});
  const session = chats.signIn();
  const [source = '', ...groupIds] = messenger.addGroups(['Nguồn cuốc', 'Hội xe 1', 'Hội xe 2']);
  const {app, phone} = startTestApp({
    filters: [noiBaiToCauGiay],
    watched: [source],
    prepare({outside}) {
      outside.zaloClient = () => new ZaloDirectClient(session, messenger.transport(), {selfListen: true});
    },
  });
  const members = [...people, ...crowd].map(({id}) => id);
  const somebody = (but?: string) => chance.oneOf(members.filter(id => id !== but));
  const pause = 60 * chance.oneOf([1, 2, 4]);
  const talks = groupIds.map(to => ({to, ...startSmallTalk(messenger, chance, to, members)}));
  // The small talk runs on beside the rides. The groups already have six minutes of it when the
  // first ride comes.
  for (const {talk} of talks) void talk(pause);
  await pass(6 * 60_000);

  const writes = createChance(seed);
  const rounds = {repeatIntervalSec: 120, maxRounds: 5};
  const send = () => app.broadcast.handleStartRepeatBroadcast({targetGroupIds: groupIds, maskPhone: true, ...rounds});
  // Takes the first choice when asked whether it is still the previous ride's customer, and the
  // second for any other question.
  phone.answerQuestion = ({title}) => (title === 'Vẫn là khách của cuốc trước?' ? 0 : 1);

  const [bare, quoted] = [
    {asked: 0, heard: 0},
    {asked: 0, heard: 0},
  ];
  /** For each ride, who has its number and never asked for it, or all who have it where they are several. */
  const listWrong: (() => string[])[] = [];
  /** Who has taken a free ride, and meets silence. */
  const unheard: string[] = [];
  /** The driver hears "Tuấn nhận cuốc …, bạn giao nhé" of whoever has taken one of his rides, and of nobody else. */
  const wanting = new Set<string>();
  // Called only at the end of the evening, when `wanting` holds the takers of all the rides.
  const listMisnamed = () => members.filter(id => !wanting.has(id) && isNamed(chats.accounts.get(id)?.name ?? ''));
  // The words follow the name directly, so "Tài xế 1" is not found in "Tài xế 10 nhận cuốc".
  const isNamed = (name: string) =>
    phone.spoken.some(text => text.startsWith(`${name} nhận cuốc`) && text.endsWith('bạn giao nhé'));
  for (let ride = 0; ride < RIDES; ride++) {
    // Ride 0 has 0912345610 and 300k, ride 4 has 0912345614 and 304k. The fare tells the posts
    // apart, the last digits tell the numbers apart.
    const number = `09123456${10 + ride}`;
    const words = `Nội Bài về Cầu Giấy ${300 + ride}k`;
    const offer = post({from: somebody(), to: source, text: `${words}, khách ${number}`});
    await pass(1000);
    const [card] = app.rides.state.getState().cards;
    if (!card?.message.text.endsWith(number)) throw new Error('No card');
    /** Else he writes it over what stands in the composer. */
    const isOfCard = writes.below(2) === 0;
    if (isOfCard) app.broadcast.handleOpenCanhMeForward(card);
    else app.broadcast.changeDraftText(`${words}, khách ${number}`);
    const tellTaker = () => app.broadcast.changeHandoffContent(`Khách ${number}, có gì gọi em 0966777888`);
    if (writes.below(3) === 0) tellTaker();
    // Not awaited, since the rounds go on while people answer. If the sending is called off, the
    // driver writes the words for the taker and sends once more.
    void send().then(({isCalledOff}) => {
      if (!isCalledOff) return;
      tellTaker();
      void send();
    });
    // Between 0 and 479 seconds, so the ride may be in its first round or several rounds on.
    await pass(1000 * chance.below(8 * 60));
    if (writes.below(3) === 0) tellTaker();
    // Empty words stay empty: there is nothing to edit.
    app.broadcast.changeHandoffContent(told => told && writes.oneOf(EDITS)(told));

    const {to, answer} = chance.oneOf(talks);
    // The newest post of this ride in the chosen group, or '' while there is none.
    const findPost = () => read(to).findLast(({text}) => text?.startsWith(words))?.id ?? '';
    const taker = somebody();
    wanting.add(taker);
    const asking = new Set<string>();
    // Ride 0 is looked for as "345610", which is still there when an edit turns 0912 into 0922.
    const isTold = ({text}: {text?: string}) => text?.includes(number.slice(4)); // He may have corrected it.
    const told = () => members.filter(id => read(id).some(isTold));
    const waits = (id: string) =>
      app.broadcast.state.getState().takers.some(one => isWaiting(one) && one.claimer.senderId === id);
    // Kept as a function and run after the last ride, so a number that slips out later counts too.
    // Where two or more have it, even those who asked are listed.
    listWrong.push(() => (told().length > 1 ? told() : told().filter(id => !asking.has(id))));

    /** Whoever reads the next post takes the ride. */
    async function takeRide() {
      const last = findPost();
      // 150 seconds outlast the 120 between rounds. If no new post comes by then, he answers the
      // one that stands.
      for (let second = 0; second < 150 && findPost() === last; second++) await pass(1000);
      asking.add(taker);
      let isQuoted: boolean | undefined;
      // The answer starts 4 to 34 seconds from now, within the 40 that pass below. If it has not
      // settled by then, isQuoted is undefined and he counts among the bare ones.
      setTimeout(
        async () => ({isQuoted} = await answer(taker, findPost(), chance.oneOf(['ok', 'ok', 'ok a']))),
        4000 + chance.below(30_000),
      );
      await pass(40_000);
      const sum = isQuoted ? quoted : bare;
      sum.asked++;
      // Being put before the driver as a waiting taker counts as heard, just like getting the
      // number.
      if (told().includes(taker) || waits(taker)) sum.heard++;
    }
    /** Somebody asks in the group or in private, and the driver answers him, or all. */
    async function speak(words: readonly string[]) {
      const isPrivate = chance.below(4) === 0;
      const asked = post({
        from: taker,
        to: isPrivate ? DRIVER.id : to,
        text: chance.oneOf(chance.below(2) ? talk.claims : talk.remarks),
        ...(!isPrivate && chance.below(3) > 0 && {quote: findPost()}),
      });
      await pass(1000 * (2 + chance.below(60)));
      const quote = isPrivate ? undefined : chance.oneOf([undefined, asked.id, findPost()]);
      post({to: isPrivate ? taker : to, text: chance.oneOf(words), ...(quote && {quote})});
      await pass(1000 * chance.below(60));
    }
    // The phone goes offline before its socket closes and is back before the last ten seconds,
    // which leave time to reconnect. What `act` does happens while the app hears nothing.
    async function loseLine(act: () => Promise<unknown> = () => pass(1000 * chance.below(10 * 60))) {
      phone.network(false);
      fail('socket', {close: 1006});
      await act();
      phone.network(true);
      await pass(10_000);
    }
    /** From the driver's other phone. */
    const speakElsewhere = () =>
      loseLine(async () => {
        await speak(talk.gone);
        const other = somebody(taker);
        wanting.add(other);
        post({from: other, to, text: 'ok', quote: findPost()});
      });
    // The driver sends the number himself, so the taker joins `asking` and is not counted as
    // wrong.
    async function giveByHand() {
      post({from: taker, to, text: 'em nhận', quote: findPost()});
      await pass(30_000);
      post({to: taker, text: `Khách ${number} nhé`});
      asking.add(taker);
    }
    // The driver promises the number but does not send it. The taker stays out of `asking`, so the
    // app must not send it either.
    async function giveInPrivate() {
      post({from: taker, to: DRIVER.id, text: 'cho em cuốc Cầu Giấy với ạ'});
      await pass(20_000);
      post({to: taker, text: 'ừ em đi nhé, tí gửi số'});
    }
    // speak(talk.gone) stands twice to be drawn more often. The last two touch the source post or
    // its card, so they join only when the ride was passed on from that card.
    const ends: (() => unknown)[] = [
      giveByHand,
      giveInPrivate,
      () => post({to, text: chance.oneOf(talk.gone)}),
      () => speak(talk.gone),
      () => speak(talk.gone),
      speakElsewhere,
      () => recall(findPost()),
      ...(isOfCard ? [() => recall(offer.id), () => void app.rides.handleAcceptCard(card)] : []),
    ];
    const isGone = chance.below(2) === 0;
    // An open ride is taken in three of five draws; otherwise the line drops or the driver says it
    // is still to be had.
    await chance.oneOf(isGone ? ends : [takeRide, takeRide, takeRide, () => loseLine(), () => speak(talk.open)])();
    await pass(2000);
    const late = somebody(taker);
    wanting.add(late);
    // Somebody late now tries each ride. He should be served only if it did not end and nobody has
    // the number yet; otherwise he stays out of `asking`.
    const isFree = !isGone && told().length === 0;
    if (isFree) asking.add(late);
    post({from: late, to, text: 'ok', quote: findPost()});
    await pass(60_000);
    const isServed = told().includes(late);
    if (isFree) quoted.asked++;
    if (isFree && isServed) quoted.heard++;
    if (isFree && !isServed && !waits(late)) unheard.push(late);
    // In about half the cases the session stays open, and the next ride starts on top of it.
    if (chance.below(2) === 0) app.broadcast.onDismissSession();
  }
  return {bare, quoted, unheard, wrong: listWrong.flatMap(list => list()), misnamed: listMisnamed()};
}
