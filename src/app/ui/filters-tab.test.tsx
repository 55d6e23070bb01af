// @vitest-environment happy-dom
import {act, cleanup, fireEvent, render, screen} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import {noiBaiToCauGiay, startTestApp} from '../testing/start-test-app';
import {FiltersTab} from './filters-tab';

/** The words of every control, in the order in which they are drawn. */
const drawn = vi.hoisted(() => [] as string[]);
/**
 * Copies a module with one component replaced by a wrapper that notes its label and then draws the
 * real one. It is hoisted, like the list it writes to, because vi.mock is lifted above the imports
 * and its factories would otherwise reach for constants that do not exist yet.
 */
const listen = vi.hoisted(() => (original: object, name: string) => {
  const Control = Reflect.get(original, name);
  return {
    ...original,
    // Has to come after the spread, so that the wrapper overrides the original under the same
    // name.
    [name](props: {label: string}) {
      drawn.push(props.label);
      return <Control {...props} />;
    },
  };
});
vi.mock('../../ui/button', async load => listen(await load(), 'Button'));
vi.mock('../../ui/chip', async load => listen(await load(), 'Chip'));
afterEach(cleanup);

test('a typed letter draws neither the clusters, nor the groups, nor the filters behind the sheet anew', async () => {
  const home = {id: 'home', name: 'Quê', terms: ['Vũ Thư']};
  const filter = {...noiBaiToCauGiay, originClusterIds: ['home'], enabledGroupIds: ['1234']};
  const groupRules = [{groupId: '1234', groupName: 'Hội Xe', mode: 'NORMAL' as const, updatedAtMs: 0}];
  const {app} = startTestApp({filters: [filter], saved: {locationClusters: [home], groupRules}});
  render(<FiltersTab app={app} />);
  fireEvent.click(screen.getByRole('tab', {name: 'Thủ công (1)'}));
  fireEvent.click(screen.getByRole('button', {name: /^Chỉnh sửa bộ lọc/}));
  await act(() => vi.advanceTimersByTimeAsync(1000));
  const still = ['⇄ Chiều về', 'Tách lẻ', 'Hội Xe'];
  // Proves that these three labels are drawn at all; without it the empty list at the end would
  // also pass if none of them ever appeared.
  expect(drawn).toEqual(expect.arrayContaining(still));

  // Emptied in place, since the wrappers keep pushing to this same array.
  drawn.length = 0;
  fireEvent.change(screen.getByRole('textbox', {name: 'Điểm đón'}), {target: {value: 'H'}});
  // The letter did cause a draw, so the silence of the other three means something.
  expect(drawn).toContain('+ Thêm');
  expect(drawn.filter(label => still.includes(label))).toEqual([]);
});

test('a filter out of a damaged backup can be opened and mended', async () => {
  const damaged = {timeWindows: null, enabledGroupIds: 'x', wildcardPattern: 5, replyTemplate: null};
  // The cast lets wrong types past the compiler, such as a string for enabledGroupIds, which is a
  // list in the test above.
  const {app} = startTestApp({saved: {filters: [{...noiBaiToCauGiay, ...damaged} as never]}});
  render(<FiltersTab app={app} />);
  fireEvent.click(screen.getByRole('tab', {name: 'Thủ công (1)'}));
  fireEvent.click(screen.getByRole('button', {name: /^Chỉnh sửa bộ lọc/}));
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(screen.getByRole('textbox', {name: 'Điểm đón'})).toBeTruthy();
});
