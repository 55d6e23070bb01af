// @vitest-environment happy-dom
import {act, cleanup, screen} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import {draw, pass} from '../testing/draw';
import {noiBaiToCauGiay, startTestApp} from '../testing/start-test-app';
import {RideBook} from './ride-book';

afterEach(cleanup);

async function start() {
  const t = startTestApp({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  const {drawn} = draw(<RideBook app={t.app} />);
  let msgId = 0;
  const receive = async (text: string) => {
    t.zalo.receives({msgId: String(++msgId), text});
    await pass(100);
  };
  await pass(0);
  return {...t, drawn, receive};
}

test('a book that is closed draws nothing when a ride comes', async () => {
  const {app, drawn, receive} = await start();
  // Forgets the draws of the start, so that only the new ride counts.
  drawn.mockClear();
  await receive('Nội Bài về Cầu Giấy 350k 0912345678');
  // The ride was accepted, so the book had something to ignore.
  expect(app.rides.todayStats().acceptedCount).toBe(1);
  expect(drawn).not.toHaveBeenCalled();
});

test('a book that is open at midnight stays with the day on which it was opened', async () => {
  const {app, receive} = await start();
  vi.setSystemTime(new Date(2026, 2, 2, 23, 59));
  await receive('Nội Bài về Cầu Giấy 350k 0912345678');
  act(app.nav.openHistory);
  // Two minutes from 23:59 lead to 00:01 on 3 March, as month 2 is March.
  await pass(2 * 60_000);
  await receive('Nội Bài về Cầu Giấy 250k đón 6h 0987654321');
  // Today's figures hold only the ride after midnight, 250k, while the open book still counts from
  // 2 March: 350k + 250k = 600k.
  expect(app.rides.todayStats().grossVnd).toBe(250_000);
  expect(screen.getByLabelText(/^Thực nhận/).getAttribute('aria-label')).toBe('Thực nhận 600k');
});
