// @vitest-environment happy-dom
import {cleanup, render} from '@testing-library/react';
import {afterEach, expect, test} from 'vitest';
import {FeedEmpty} from './feed-empty';
import type {RidesHandlers} from './props';

// Takes the rendered tree out of the document, so that no case finds text left by the one before.
afterEach(cleanup);

/**
 * A watch with nothing amiss; each case changes only the fields that it is about.
 */
const watching: Parameters<typeof FeedEmpty>[0] = {
  feedTab: 'PENDING',
  hasCards: true,
  isMonitoring: true,
  isDeviceOnline: true,
  zaloDirectConnected: true,
  zaloDirectReconnecting: false,
  activeGroupCount: 5,
  activeRouteCount: 3,
  focusFullscreen: false,
  expiredHiddenCount: 0,
  acceptedCount: 0,
  // No case presses a button, so neither this nor the empty handlers get called.
  onChooseTab() {},
  handlers: {} as RidesHandlers,
};
/**
 * textContent joins the title and the line without a space.
 */
const NEW = 'Không có cuốc đang chờCuốc mới khớp tuyến sẽ xuất hiện ngay tại đây.';

// The case with neither routes nor groups shows that the route is asked for first.
test.each<[Partial<typeof watching>, string]>([
  [{}, NEW],
  [{activeRouteCount: 0, activeGroupCount: 0}, 'Tạo tuyến canh đầu tiên'],
  [{activeGroupCount: 0}, 'Chọn nhóm Zalo'],
  [{isMonitoring: false}, 'Bật ngay'],
  [{isMonitoring: false, focusFullscreen: true}, 'Bật ngay'],
  [{isDeviceOnline: false}, 'Mất mạng'],
  [{zaloDirectConnected: false, zaloDirectReconnecting: true}, 'Mất nối Zalo'],
  [{zaloDirectConnected: false}, 'Kết nối Zalo ngay'],
])('a driver whose rides are all old, with %o, reads "%s"', (more, text) => {
  expect(render(<FeedEmpty {...watching} {...more} />).container.textContent).toContain(text);
});
