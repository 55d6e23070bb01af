import {expect, test, vi} from 'vitest';
import {startTestApp} from '../../src/app/testing/start-test-app';
import {ZaloDirectClient} from '../../src/zalo/client/direct-client';
import {OPERATION, PATH} from '../../src/zalo/wire/wire-names';
import {createClock} from '../clock';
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
