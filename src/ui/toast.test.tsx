// @vitest-environment happy-dom
import {act, cleanup, fireEvent, render} from '@testing-library/react';
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {createToasts, inferToastTone, OverlayToastBanner, OverlayToastProvider, useOverlayToast} from './toast';

// Both the toast's timeout and the `Date.now()` that spots repeated words run on this clock.
beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

// The fourth message holds phrases of both lists, and the error comes first. The last two differ
// only in the spelling of one word: "huỷ" is in the list, "hủy" is not and falls through to
// success.
test.each([
  ['✓ Đã xác nhận cảnh báo vẫn còn', 'success'],
  ['Đã lưu danh sách mẫu trả lời nhanh.', 'success'],
  ['Không mở được ứng dụng Gọi điện.', 'error'],
  ['Không có kết nối mạng, vui lòng kiểm tra sóng 4G hoặc Wi-Fi rồi thử lại.', 'error'],
  ['Chưa có tín hiệu GPS hợp lệ để mở Google Maps.', 'warning'],
  ['ĐÃ HUỶ canh cuốc', 'warning'],
  ['Đã hủy canh cuốc', 'success'],
])('"%s" is a %s', (text, tone) => {
  expect(inferToastTone(text)).toBe(tone);
});

test('a toast stays for its time; the same words again are heard only after a moment', () => {
  // Ids, the words accepted last and the timer live inside the service, so each test begins with a
  // new one.
  const toasts = createToasts();
  toasts.showToast('  ');
  expect(toasts.toast).toBeNull();

  toasts.showToast(' Đã lưu. ', 'success', -1);
  expect(toasts.toast).toEqual({id: 1, message: 'Đã lưu.', tone: 'success'});
  vi.advanceTimersByTime(1500);
  // 1500 ms is inside the window of 1600, and the inferred tone is "success" again, so this call
  // is dropped.
  toasts.showToast('Đã lưu.');
  expect(toasts.toast?.id).toBe(1);
  // Another tone makes the same words news, even within the window.
  toasts.showToast('Đã lưu.', 'warning', 3000);
  expect(toasts.toast).toMatchObject({id: 2, tone: 'warning'});

  // The clock comes to 4499 ms, while the first toast would have ended at 3800. Its timer must
  // have been cleared, or it would close the second one.
  vi.advanceTimersByTime(2999); // The first toast's own time is over by now.
  expect(toasts.toast?.id).toBe(2);
  vi.advanceTimersByTime(1);
  expect(toasts.toast).toBeNull();

  toasts.showToast('Đã lưu.', 'warning');
  expect(toasts.toast?.id).toBe(3);
  // Closing a toast does not forget what was accepted last, so the same words right after it are
  // still dropped.
  toasts.dismissToast();
  toasts.showToast('Đã lưu.', 'warning');
  expect(toasts.toast).toBeNull();
});

/**
 * Notes each draw of `Screen`, so that a redraw caused by a toast would show as a second call.
 */
const drawn = vi.fn();
function Screen() {
  drawn(useOverlayToast().showToast);
  return null;
}

test('a toast lies on an open sheet also when the pane below it comes later', () => {
  const toasts = createToasts();
  const draw = (hasPane: boolean) => (
    <OverlayToastProvider toasts={toasts}>
      {hasPane && <OverlayToastBanner insidePane />}
      <div data-testid="sheet">
        <OverlayToastBanner insideModal />
      </div>
    </OverlayToastProvider>
  );
  const {getByRole, getByTestId, rerender} = render(draw(false));
  // The pane's layer opens after that of the sheet, but `openLayer` puts a pane at the front of
  // the list, and the last one shows the toast.
  rerender(draw(true));
  act(() => toasts.showToast('Đã lưu.'));
  expect(getByTestId('sheet').contains(getByRole('alert'))).toBe(true);
});

test('a toast redraws the banner alone, and lies on the topmost modal', () => {
  const toasts = createToasts();
  const draw = (modals: string[]) => (
    <OverlayToastProvider toasts={toasts}>
      <Screen />
      <OverlayToastBanner />
      {modals.map(name => (
        <div key={name} data-testid={name}>
          <OverlayToastBanner insideModal />
        </div>
      ))}
    </OverlayToastProvider>
  );
  const {getByRole, getByTestId, queryAllByRole, rerender} = render(draw(['sheet', 'question']));
  act(() => toasts.showToast('Đã lưu.'));
  // The context holds the service, which stays the same object when a toast comes; only the
  // banners subscribe to its state.
  expect(drawn.mock.calls).toEqual([[toasts.showToast]]);
  // The message brings its own full stop and the label adds another, hence the two in a row.
  expect(getByTestId('question').contains(getByRole('alert', {name: 'Đã lưu.. Chạm để đóng thông báo'}))).toBe(true);

  rerender(draw(['sheet']));
  expect(getByTestId('sheet').contains(getByRole('alert'))).toBe(true);
  // With no layer left, the banner that opens none is on top and shows the toast, which is still
  // the same one.
  rerender(draw([]));
  fireEvent.click(getByRole('alert'));
  expect(queryAllByRole('alert')).toEqual([]);
});

test('a press on the news does what it leads to, once, and closes it', () => {
  const toasts = createToasts();
  const open = vi.fn();
  const {getByRole, queryByRole} = render(
    <OverlayToastProvider toasts={toasts}>
      <OverlayToastBanner />
    </OverlayToastProvider>,
  );
  act(() => toasts.showToast('Tuấn nhận cuốc', 'warning', 10_000, open));
  // The press closes the toast first and then calls `open`.
  fireEvent.click(getByRole('alert'));
  expect([open.mock.calls.length, queryByRole('alert')]).toEqual([1, null]);
});
