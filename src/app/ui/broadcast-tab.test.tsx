// @vitest-environment happy-dom
import {cleanup, fireEvent, screen} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import type {AppState} from '../../store/app-state';
import {draw, pass} from '../testing/draw';
import {startTestApp} from '../testing/start-test-app';
import {makeGroup} from '../testing/test-messenger';
import {BroadcastTab} from './broadcast-tab';

const drawn = vi.hoisted(() => ({rows: 0, texts: 0}));
vi.mock('../../ui/tick-row', () => ({
  TickRow({title, ticked, onPress}: {title: string; ticked: boolean; onPress: () => void}) {
    drawn.rows++;
    return (
      <button type="button" data-ticked={ticked} onClick={onPress}>
        {title}
      </button>
    );
  },
}));
vi.mock('../../ui/txt', async importOriginal => {
  const original = await importOriginal<typeof import('../../ui/txt')>();
  return {
    ...original,
    Txt(props: Parameters<typeof original.Txt>[0]) {
      drawn.texts++;
      return original.Txt(props);
    },
  };
});
afterEach(cleanup);

async function open(saved: Partial<AppState> = {}) {
  const t = startTestApp({
    saved,
    prepare(_, messenger) {
      messenger.groups = ['1', '2', '3'].map(makeGroup);
    },
  });
  await pass();
  t.app.nav.openTab('pass');
  const {unmount} = draw(<BroadcastTab app={t.app} />);
  await pass();
  const write = (value: string) => fireEvent.change(screen.getByLabelText('Nội dung cuốc cần bắn'), {target: {value}});
  return {...t, unmount, write};
}

test('writing draws no group anew, a tick one, and the seconds until the next round nothing but themselves', async () => {
  const {zalo, write} = await open();
  drawn.rows = 0;
  write('Nội Bài 280k 0912345678');
  expect(drawn.rows).toBe(0);
  fireEvent.click(screen.getByText('Hội xe 2'));
  expect(drawn.rows).toBe(1);

  fireEvent.click(screen.getByLabelText('Bật bắn lặp tự động'));
  fireEvent.click(screen.getByText('Bắt đầu bắn lặp (1 nhóm)'));
  await pass(100);
  expect(zalo.asked).toHaveLength(1);
  const line = () => screen.getByText(/^Lượt tiếp theo sau/).textContent;
  const before = line();
  await pass(1000);
  drawn.texts = 0;
  await pass(3000);
  expect(line()).not.toBe(before);
  expect(drawn.texts).toBe(0);
});

test.each([
  ['Nội Bài về Cầu Giấy 280k 0912345678', 'Chị Hoa, đón sảnh A', true],
  ['Nội Bài về Cầu Giấy 280k 0912345678', 'Chị Hoa 0912 345 678, đón sảnh A', false],
  ['Nội Bài về Cầu Giấy 280k 0912345678', ' ', false],
  ['8h Nội Bài về Cầu Giấy 280k 0912345678\n9h Hà Đông đi Nội Bài 250k 0987654321', 'Khách quen cả', false],
])('the driver reads that the taker of "%s" gets no number by "%s": %s', async (ride, value, isTold) => {
  const {write} = await open();
  write(ride);
  fireEvent.change(screen.getByLabelText('Nội dung giao cuốc (phải có SĐT khách)'), {target: {value}});
  expect(screen.queryByText('Chưa có SĐT khách: người nhận chỉ đọc đúng nội dung này.') !== null).toBe(isTold);
});

test('a draft that is used again takes no customer of another ride along', async () => {
  const {zalo, write} = await open({lastBroadcastGroupIds: ['1']});
  write('9h Nội Bài về Cầu Giấy 280k, khách 0912000002');
  fireEvent.click(screen.getByLabelText('Lưu vào kho nháp cuốc'));
  write('16h Hà Đông đi Nội Bài 250k');
  const handoff = screen.getByLabelText('Nội dung giao cuốc (phải có SĐT khách)');
  fireEvent.change(handoff, {target: {value: 'Chị Hoa 0912000003'}});
  fireEvent.click(screen.getByText('Đang chuyển'));
  fireEvent.click(screen.getByText('Dùng lại'));
  fireEvent.click(screen.getByText('Bắn cuốc tới 1 nhóm'));
  await pass(100);
  zalo.receives({threadId: '1', senderId: '71', text: 'ok'});
  await pass(100);
  expect(zalo.sent.at(-1)).toMatchObject({threadId: '71', message: 'SĐT khách: 0912000002'});
});

const openly = {
  id: 'bp_1',
  name: 'Sáng',
  groupIds: ['1'],
  maskPhoneDefault: false,
  repeatIntervalSec: 60,
  maxRounds: 3,
};

test.each([
  ['a saved set of groups does not begin to show them the number', false, 'Nội Bài 280k (nhắn riêng lấy SĐT)', 2],
  ['a number that the driver shows them is not said to be held back', true, 'Nội Bài 280k 0912345678', 0],
])('%s', async (_, isShown, message, heldLines) => {
  const {zalo, write} = await open({broadcastPresets: [openly]});
  write('Nội Bài 280k 0912345678');
  if (isShown) fireEvent.click(screen.getByLabelText('Tự ẩn số điện thoại khách'));
  fireEvent.click(screen.getByText('Sáng'));
  fireEvent.click(screen.getByText('Bắn cuốc tới 1 nhóm'));
  await pass(100);
  expect(zalo.asked).toMatchObject([{request: {message}}]);
  screen.getByText('Đã bắn xong 1/1 lượt');
  expect(screen.queryAllByText(/giữ riêng/)).toHaveLength(heldLines);
});

const own = {threadId: '1', isSelf: true, senderId: 'driver'};
const takesBack =
  (...groups: string[]) =>
  (zalo: Awaited<ReturnType<typeof open>>['zalo']) => {
    for (const threadId of groups) zalo.recalls({...own, threadId, msgId: `${threadId}-post`});
  };
test.each<[string, (zalo: Awaited<ReturnType<typeof open>>['zalo']) => void, string]>([
  ['taken one of its posts back', takesBack('1'), 'Bạn tự giao cuốc này: ai nhận, app sẽ báo.'],
  ['taken them all back', takesBack('1', '2'), 'Cuốc này không chờ ai nhận nữa.'],
  [
    'written to its group',
    zalo => zalo.receives({...own, text: '2 khách'}),
    'Bạn vừa nhắn với người có thể nhận cuốc, nên bạn tự giao: ai nhận, app sẽ báo.',
  ],
])('the driver reads why the app gives a ride to nobody: he has %s', async (_, act, reason) => {
  const {zalo, write} = await open({lastBroadcastGroupIds: ['1', '2']});
  write('Nội Bài 280k 0912345678');
  fireEvent.click(screen.getByText('Bắn cuốc tới 2 nhóm'));
  await pass(100);
  act(zalo);
  await pass(100);
  screen.getByText(reason);
});

test('whom the app has answered stands first, and his card says so', async () => {
  const {zalo, write} = await open({lastBroadcastGroupIds: ['1']});
  write('Nội Bài 280k 0912345678');
  fireEvent.click(screen.getByText('Bắn cuốc tới 1 nhóm'));
  await pass(100);
  const {answerSend} = zalo;
  const refused = {ok: false, errorKind: 'UNKNOWN', error: '', userMessageVi: '', latencyMs: 40} as const;
  zalo.answerSend = async request => (request.threadType === 'GROUP' ? answerSend(request) : refused);
  const quote = {globalMsgId: '1-post', ownerId: 'driver', cliMsgId: '', cliMsgType: 1, msg: '', ts: 0};
  for (const [senderId, text] of Object.entries({71: 'để em', 72: 'ok', 73: 'ok ạ'})) {
    zalo.receives({threadId: '1', msgId: senderId, senderId, senderName: 'Tuấn', text, quote});
    await pass(100);
  }
  const shown = screen.getAllByText(/^(“.*”|Đã “ok ib”)$/).map(({textContent}) => textContent);
  expect(shown).toEqual(['“ok”', 'Đã “ok ib”', '“để em”', '“ok ạ”']);
});

test('a driver who comes back sees who has his ride, or the one that he passes on next', async () => {
  const {app, zalo, write, unmount} = await open({lastBroadcastGroupIds: ['1']});
  write('Nội Bài 280k 0912345678');
  fireEvent.click(screen.getByText('Bắn cuốc tới 1 nhóm'));
  await pass(100);
  zalo.receives({threadId: '1', senderId: '71', senderName: 'Tuấn', text: 'ok'});
  await pass(100);
  unmount();
  const again = draw(<BroadcastTab app={app} />);
  screen.getByText('Đã giao');
  again.unmount();
  for (const next of ['Hà Đông đi Nội Bài 250k', 'Nội Bài 280k 0912345678']) {
    app.broadcast.openBroadcastComposer(next);
    const {unmount: leave} = draw(<BroadcastTab app={app} />);
    screen.getByDisplayValue(next);
    leave();
  }
});
