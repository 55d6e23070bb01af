/*
 * Runs watch and follow on real zustand stores, to pin when a callback is called, with which
 * values, and that one failure stays alone.
 */
import {expect, test, vi} from 'vitest';
import {createStore} from 'zustand/vanilla';
import {follow, watch} from './watch';

test('whoever watches hears of his value alone, and fails alone', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const store = createStore(() => ({speed: 0, heading: 0}));
  const speeds: number[][] = [];
  watch(
    store,
    ({heading}) => heading,
    () => {
      // Thrown inside setState: unguarded, it would reach the writer.
      throw new Error('lost');
    },
  );
  watch(
    store,
    ({speed}) => speed,
    (...speed) => speeds.push(speed),
  );

  store.setState({heading: 90});
  store.setState({speed: 50});
  expect(speeds).toEqual([[50, 0]]);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

test('a value out of two stores is applied from the start, and again only when it is another one', () => {
  const [price, count] = [createStore(() => ({value: 2})), createStore(() => ({value: 3}))];
  const totals: number[] = [];
  const stop = follow(
    [price, count],
    () => price.getState().value * count.getState().value,
    total => totals.push(total),
  );
  price.setState({value: 3});
  // 3 × 3 is 9 already, so this change applies nothing.
  count.setState({value: 3});
  count.setState({value: 1});
  stop();
  price.setState({value: 9});
  // 2 × 3 at the start, then 9, then 3 × 1; the 9 after stop adds nothing.
  expect(totals).toEqual([6, 9, 3]);
});
