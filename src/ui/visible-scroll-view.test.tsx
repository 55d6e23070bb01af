// @vitest-environment happy-dom
import {fireEvent, render} from '@testing-library/react';
import {Profiler} from 'react';
import {expect, test, vi} from 'vitest';
import {VisibleScrollView} from './visible-scroll-view';

test('scrolling is told to the caller and draws nothing anew', () => {
  const [drawn, onScroll] = [vi.fn(), vi.fn()];
  const {getByTestId} = render(
    <Profiler id="scroller" onRender={drawn}>
      <VisibleScrollView testID="scroller" onScroll={onScroll} />
    </Profiler>,
  );
  drawn.mockClear();
  const scroller = getByTestId('scroller');
  scroller.scrollTop = 120;
  fireEvent.scroll(scroller);
  expect(onScroll.mock.calls[0]?.[0].nativeEvent.contentOffset.y).toBe(120);
  expect(drawn).not.toHaveBeenCalled();
});
