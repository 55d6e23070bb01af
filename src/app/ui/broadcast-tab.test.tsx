// @vitest-environment happy-dom
import {cleanup, fireEvent, screen} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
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

test('writing draws no group anew, a tick one, and the seconds until the next round nothing but themselves', async () => {
  const {app, zalo} = startTestApp({
    prepare(_, messenger) {
      messenger.groups = ['1', '2', '3'].map(makeGroup);
    },
  });
  await pass();
  app.nav.openTab('pass');
  draw(<BroadcastTab app={app} />);
  await pass();
  drawn.rows = 0;
  const field = screen.getByLabelText('Nội dung cuốc cần bắn');
  fireEvent.change(field, {target: {value: 'Nội Bài 280k 0912345678'}});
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
