import {act, render} from '@testing-library/react';
import {Profiler, type ReactNode} from 'react';
import {vi} from 'vitest';
import {DialogProvider} from '../../ui/dialog';
import {createToasts, OverlayToastProvider} from '../../ui/toast';

/** Draws a part of the app in what the app draws it in. `drawn` is called each time that anything of it is drawn. */
export function draw(part: ReactNode) {
  const toasts = createToasts();
  const drawn = vi.fn();
  const {unmount} = render(
    <OverlayToastProvider toasts={toasts}>
      <DialogProvider>
        <Profiler id="part" onRender={drawn}>
          {part}
        </Profiler>
      </DialogProvider>
    </OverlayToastProvider>,
  );
  return {toasts, drawn, unmount};
}

/** Time passes, and what changes in it is drawn. */
export const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
