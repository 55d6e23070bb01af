import {expect, onTestFinished, test, vi} from 'vitest';
import {startTestApp} from '../../src/app/testing/start-test-app';
import {ZaloDirectClient} from '../../src/zalo/client/direct-client';
import {OPERATION, PATH} from '../../src/zalo/wire/wire-names';
import {createChance} from '../chance';
import {createClock} from '../clock';
import {DRIVER} from './chats';
import {people} from './group-messages.json';
import {createMessenger} from './messenger';

const tuan = people[1]?.id ?? '';
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** A driver whose client keeps to the messenger's limits, and so many groups to which he can pass a ride on. */
async function startDriver(groupCount: number) {
  const messenger = createMessenger(createClock());
  const session = messenger.chats.signIn();
  const transport = messenger.transport();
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
    forwards: () => httpRequest.mock.calls.filter(([{url}]) => url.includes(PATH.forward.GROUP)).length,
    read: (chat: string) => messenger.read(chat).map(({text}) => text),
  };
}

const HIDDEN = 'Nội Bài về Cầu Giấy 350k, khách (nhắn riêng lấy SĐT)';

test('forty groups leave room for the answer to whoever takes the ride', async () => {
  const {messenger, groupIds, passOn, forwards, read} = await startDriver(40);
  expect(await passOn()).toMatchObject({ok: true});
  expect(forwards()).toBe(10);
  for (const id of groupIds) expect(read(id)).toEqual([HIDDEN]);
  const last = groupIds.at(-1) ?? '';
  messenger.post({from: tuan, to: last, text: 'ok', quote: messenger.read(last)[0]?.id ?? ''});
  await pass(500);
  expect([read(last).at(-1), read(tuan)]).toEqual(['ok ib', ['SĐT khách: 0912345678']]);
});

test('a group whose answer is lost has the ride once, and counts as not reached', async () => {
  const {app, phone, messenger, groupIds, passOn, read} = await startDriver(3);
  messenger.fail(OPERATION.forward, {lost: true}, 1);
  const sending = passOn();
  await pass(120_000);
  expect(await sending).toMatchObject({ok: true});
  for (const id of groupIds) expect(read(id)).toEqual([HIDDEN]);
  expect(app.broadcast.state.getState().activeSession?.targetGroupIds).toEqual(groupIds.slice(1));
  expect(phone.toastTexts().at(-1)).toMatch(/^Zalo chưa xác nhận tin đã gửi/);
});

test.each([1, 2, 3])(
  'among people who give other rides away, only the taker gets the number (evening %i)',
  async seed => {
    const chance = createChance(seed);
    vi.spyOn(Math, 'random').mockImplementation(createChance(seed + 1).next);
    onTestFinished(() => void vi.restoreAllMocks());
    const {app, messenger, groupIds, read} = await startDriver(2);
    const wait = (from: number, to: number) =>
      new Promise(resolve => setTimeout(resolve, from * 1000 + chance.below((to - from) * 1000)));

    /** Somebody offers a ride, another takes it, either at times the driver himself, and the two agree. */
    async function giveRide(to: string) {
      const [poster, taker] = [chance.oneOf([...people, DRIVER]), chance.oneOf([...people, DRIVER])];
      if (poster === taker) return;
      const say = (from: string, ...texts: string[]) => ({from, to, text: chance.oneOf(texts)});
      const offer = messenger.post(say(poster.id, 'Nội Bài về Hà Đông 280k', 'Nội Bài về Mỹ Đình 250k'));
      await wait(3, 60);
      const newest = messenger.read(to).findLast(({text}) => text?.startsWith('Nội Bài'));
      const isQuoted = newest?.id !== offer.id || chance.below(2) === 0;
      await wait(0, 3);
      messenger.post({...say(taker.id, 'ok', 'em nhận'), ...(isQuoted && {quote: offer.id})});
      await wait(3, 60);
      messenger.post(say(poster.id, 'ok', 'Ok!', 'ok ib', 'đi nhé'));
      await wait(3, 20);
      messenger.post(say(taker.id, 'ok', 'vâng'));
    }
    async function talk(groupId: string) {
      for (;;) {
        await wait(10, 120);
        void giveRide(groupId);
      }
    }

    for (const id of groupIds) void talk(id);
    await pass(5 * 60_000);
    const rounds = {repeatIntervalSec: 200, maxRounds: 5};
    void app.broadcast.handleStartRepeatBroadcast({targetGroupIds: groupIds, maskPhone: true, ...rounds});
    await pass(20 * 60_000);
    const told = () => people.map(({id}) => id).filter(id => read(id).length > 0);
    expect(told()).toEqual([]);

    const [groupId = ''] = groupIds;
    const posts = messenger.read(groupId).filter(({text}) => text === HIDDEN);
    expect(posts).toHaveLength(5);
    messenger.post({from: tuan, to: groupId, text: 'ok', quote: posts[0]?.id ?? ''});
    await pass(1000);
    expect(told()).toEqual([tuan]);
    expect(groupIds.flatMap(read).filter(text => text?.includes('0912345678'))).toEqual([]);
  },
);
