// @vitest-environment happy-dom
import {act, cleanup, fireEvent, screen} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import {draw, pass} from '../testing/draw';
import {startTestApp} from '../testing/start-test-app';
import {makeGroup} from '../testing/test-messenger';
import {MessengerTab} from './messenger-tab';

/** Each row draws one avatar. */
const drawnRows = vi.hoisted(() => ({count: 0}));
// Draws nothing and counts its calls, so the counter tells how many rows were drawn since it was
// last set to zero.
vi.mock('../../ui/avatar', () => ({
  Avatar() {
    drawnRows.count++;
    return null;
  },
}));
afterEach(cleanup);

async function openGroups() {
  const t = startTestApp({watched: ['1234']});
  t.zalo.groups = ['1234', '1235', '1236'].map(makeGroup);
  await pass();
  t.app.nav.onOpenZaloGroups();
  draw(<MessengerTab app={t.app} />);
  await pass();
  // Set to zero once the list has settled, so that a test counts only the rows that its own steps
  // draw.
  drawnRows.count = 0;
  return t;
}

/**
 * The label of a row ends in its four-digit group id, so the last four characters name the row.
 */
const rowNames = () => screen.getAllByRole('checkbox').map(row => row.getAttribute('aria-label')?.slice(-4));

test('a message changes the count of its group, and a tick its own row; none moves', async () => {
  const {zalo, app} = await openGroups();
  zalo.receives({threadId: '1234', text: 'Chào cả nhà'});
  await pass();
  screen.getByText('1', {exact: true});
  // The badge with the new count has appeared, yet no row was drawn for it.
  expect(drawnRows.count).toBe(0);

  fireEvent.click(screen.getByRole('checkbox', {name: /1236$/}));
  await pass();
  expect(app.saved.getState().selectedZaloGroupIds).toEqual(['1234', '1236']);
  // Only the ticked row is drawn, and 1236 stays last although it is now watched.
  expect([drawnRows.count, rowNames()]).toEqual([1, ['1234', '1235', '1236']]);
});

test('a search outlives a look at the inbox; the back button closes the filters first, then empties it', async () => {
  await openGroups();
  const back = () => act(() => void fireEvent.keyDown(window, {key: 'Escape'}));
  const search = screen.getByRole('textbox');
  fireEvent.change(search, {target: {value: '1235'}});
  fireEvent.click(screen.getByRole('button', {name: 'Lọc danh sách nhóm'}));
  expect(rowNames()).toEqual(['1235']);
  fireEvent.click(screen.getByRole('button', {name: 'Quay lại Tin nhắn'}));
  fireEvent.click(screen.getByRole('button', {name: 'Chọn nhóm theo dõi'}));
  expect(rowNames()).toEqual(['1235']);
  // The first press closes the filters and leaves the search alone, the second empties the search
  // so that all three groups return, and the third leaves the list for the inbox.
  back();
  expect(screen.queryByRole('tab', {name: 'Chưa chọn'})).toBeNull();
  back();
  expect(rowNames()).toHaveLength(3);
  back();
  screen.getByText('Đang theo dõi 1 nhóm');
});
