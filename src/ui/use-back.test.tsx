// @vitest-environment happy-dom
import {cleanup, renderHook} from '@testing-library/react';
import {afterEach, expect, test} from 'vitest';
import {useBack} from './use-back';

afterEach(cleanup);

test('a press goes to what was drawn last, and on to the one before when that has nothing open', () => {
  const heard: string[] = [];
  const press = () => {
    heard.length = 0;
    dispatchEvent(new KeyboardEvent('keydown', {key: 'Escape'}));
    return heard.join();
  };
  const draw = (name: string) =>
    renderHook(({open}) => useBack(() => heard.push(`${name} ${open}`) > 0 && open), {initialProps: {open: true}});
  const tab = draw('tab');
  const room = draw('room');
  expect(press()).toBe('room true');
  room.rerender({open: false});
  expect(press()).toBe('room false,tab true');
  room.unmount();
  expect(press()).toBe('tab true');
  tab.unmount();
});
