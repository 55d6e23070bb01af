// @vitest-environment happy-dom
import {cleanup, createEvent, fireEvent, render, screen} from '@testing-library/react';
import {afterAll, afterEach, beforeAll, beforeEach, expect, test, vi} from 'vitest';
import {Pressable} from './pressable';

beforeAll(() => {
  // `Pressable` compares times from `Date.now()`, which the fake timers move as well.
  vi.useFakeTimers();
});
beforeEach(() => {
  // The last tap is kept in the module and outlives a test; a second later it no longer blocks the
  // first tap of the next one.
  vi.advanceTimersByTime(1000);
});
afterEach(cleanup);
afterAll(() => {
  vi.useRealTimers();
});

const THERE = {pageX: 200, pageY: 700};

/**
 * Presses whichever button comes first. The place is put on the event by hand, as the rule reads
 * `pageX` and `pageY` from it.
 */
function tap(place: object = THERE) {
  const [control] = screen.getAllByRole('button');
  if (control) fireEvent(control, Object.assign(createEvent.click(control), place));
}

/** Deletes the first ride, so that the next one comes under the thumb. */
function openRides() {
  const pressed: string[] = [];
  const rides = ['A', 'B'];
  const list = () =>
    rides.map(ride => <Pressable key={ride} role="button" aria-label="Xoá" onPress={() => pressed.push(ride)} />);
  const {rerender} = render(list());
  tap();
  rides.shift();
  // B keeps its own key and so its own id: the same label at the same spot is still another
  // control.
  rerender(list());
  return pressed;
}

// The distance decides below 24: 10 across and 12 down is about 15.6, which is near, while 44 down
// is another spot.
test.each([
  ['the second tap of a double tap does nothing', 100, THERE, ['A']],
  ['neither does one a little beside the first', 100, {pageX: 190, pageY: 712}, ['A']],
  ['a later tap counts', 500, THERE, ['A', 'B']],
  ['a tap at another spot counts at once', 100, {pageX: 200, pageY: 744}, ['A', 'B']],
  ['a screen reader, which presses without a place, counts at once', 100, {}, ['A', 'B']],
])('where another control has come under the thumb, %s', (_, waitedMs, place, expected) => {
  const pressed = openRides();
  vi.advanceTimersByTime(waitedMs);
  tap(place);
  expect(pressed).toEqual(expected);
});

test('quick taps on one control all count, unless it does something else by then', () => {
  const onPress = vi.fn();
  const draw = (label: string, isExpanded = false) => (
    <Pressable role="button" aria-label={label} aria-expanded={isExpanded} onPress={onPress} />
  );
  const {rerender} = render(draw('Phóng to bản đồ'));
  for (let taps = 0; taps < 3; taps++) tap();
  expect(onPress).toHaveBeenCalledTimes(3);

  rerender(draw('Thu nhỏ bản đồ'));
  // The new label makes it another control, so this tap is dropped and the count stays at 3.
  tap();
  expect(onPress).toHaveBeenCalledTimes(3);
  vi.advanceTimersByTime(500);
  tap();
  rerender(draw('Thu nhỏ bản đồ', true));
  // Dropped too: the label is the same, but `aria-expanded` has changed.
  tap();
  expect(onPress).toHaveBeenCalledTimes(4);
});
