// @vitest-environment happy-dom
import {act, cleanup, fireEvent, screen} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import {draw, pass} from '../testing/draw';
import {startTestApp} from '../testing/start-test-app';
import {AppShell} from './app-shell';

/** Whose picture was drawn: each row has one. */
const drawn = vi.hoisted((): string[] => []);
vi.mock('../../ui/avatar', () => ({
  Avatar({name}: {name: string}) {
    drawn.push(name);
    return null;
  },
}));
vi.mock('../../ui/layout', () => ({useIsLandscapeWide: () => true}));
afterEach(cleanup);

/** In the holder: the list, and the first conversation beside it. */
async function openChats() {
  const t = startTestApp({watched: ['1', '2']});
  await pass();
  const post = async (threadId: string, senderName: string) => {
    t.zalo.receives({
      msgId: senderName,
      threadId,
      groupName: `Nhóm ${threadId}`,
      senderName,
      text: `${senderName} chào cả nhà`,
    });
    await pass();
  };
  for (const name of ['An', 'Bình', 'Chi']) await post('1', name);
  await post('2', 'Dũng');
  t.app.nav.openZaloTab();
  t.app.chat.openThread({threadId: '1', threadName: 'Nhóm 1', threadType: 'GROUP'});
  draw(<AppShell app={t.app} />);
  await pass(1000);
  drawn.length = 0;
  return {...t, post};
}

test('a message draws its own row and that of its conversation, a letter neither, and another tab none', async () => {
  const {app, post} = await openChats();
  await post('1', 'Em');
  expect(drawn.sort()).toEqual(['Em', 'Nhóm 1']);
  drawn.length = 0;
  await post('2', 'Giang');
  expect(drawn).toEqual(['Nhóm 2']);

  drawn.length = 0;
  fireEvent.change(screen.getByRole('textbox', {name: 'Tin nhắn'}), {target: {value: 'Em nhận'}});
  await pass();
  screen.getByRole('button', {name: 'Gửi tin nhắn'});
  expect(drawn).toEqual([]);

  act(() => app.nav.openTab('map'));
  drawn.length = 0;
  await post('1', 'Hà');
  expect(drawn).toEqual([]);
});

test('the wheel turns as soon as the messages are loaded again, and no longer', async () => {
  const {app} = await openChats();
  const wheel = () => screen.queryByRole('progressbar', {hidden: true});
  act(() => void app.zalo.syncMessagesNow());
  expect(wheel()).not.toBeNull();
  await pass(60_000);
  expect(wheel()).toBeNull();
});
