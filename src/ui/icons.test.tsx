// @vitest-environment happy-dom
import {cleanup, render} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import {AlertTriangleIcon, BatteryIcon, CheckCircleIcon} from './icons';
import {DARK_COLORS} from './theme';

afterEach(cleanup);

// 0.05 is raised to 0.15, which gives 1.86 and then the least width of 2; 2 is capped at 1; NaN
// falls back to 0.72.
test.each([
  [0.05, '2'],
  [0.5, '6.2'],
  [2, '12.4'],
  [Number.NaN, '8.93'],
])('a battery charged to %d has a bar of %s', (fillRatio, width) => {
  const {container} = render(<BatteryIcon fillRatio={fillRatio} />);
  expect(container.querySelector('rect')?.getAttribute('width')).toBe(width);
});

test.each([
  [CheckCircleIcon, {filled: true}, DARK_COLORS.primaryCtaText],
  [CheckCircleIcon, {filled: true, innerColor: '#123456'}, '#123456'],
  [CheckCircleIcon, {color: '#654321'}, '#654321'],
  [AlertTriangleIcon, {filled: true}, '#0A0A0C'],
])('the mark on %o with %o is drawn in %s', (Icon, props, color) => {
  const {container} = render(<Icon {...props} />);
  // The shape is the first path and the mark the second, as neither icon has lines that would come
  // between them.
  expect(container.querySelectorAll('path')[1]?.getAttribute('stroke')).toBe(color);
});

test('a phone without the drawing library goes without icons', async () => {
  // The icons look for the library once, while their module loads, so it has to load again after
  // the lookup is replaced.
  vi.resetModules();
  vi.doMock('../base/native-module', () => ({findNativeModule: () => null}));
  const {PelmorBrandIcon} = await import('./icons');
  expect(render(<PelmorBrandIcon />).container.innerHTML).toBe('');
});
