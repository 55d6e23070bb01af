// @vitest-environment happy-dom
import {act, cleanup, fireEvent, render, renderHook} from '@testing-library/react';
import {Vibration} from 'react-native';
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {AppSwitch} from './app-switch';
import {Avatar, getInitials} from './avatar';
import {Button} from './button';
import {ChoiceRow} from './choice-row';
import {SegmentedControl} from './segmented-control';
import {useTransientMessage} from './transient-message';

const vibrate = vi.spyOn(Vibration, 'vibrate');
// One test below makes the vibration throw; the reset keeps that and the counted calls out of the
// next test.
beforeEach(() => {
  vibrate.mockReset();
});
// Queries search the whole document, so a control left over from an earlier test would be found
// twice.
afterEach(cleanup);

// Each row holds the props, the expected aria-checked, the values reported by one tap, and the
// number of vibrations.
test.each([
  ['on', {value: true}, 'true', [false], 1],
  ['off and silent', {value: false, haptic: false}, 'false', [true], 0],
  ['disabled', {value: true, disabled: true}, 'true', [], 0],
])('a switch that is %s', (_, props, checked, changes, vibrations) => {
  const onValueChange = vi.fn();
  const {getByRole} = render(<AppSwitch accessibilityLabel="Canh cuốc" onValueChange={onValueChange} {...props} />);
  const control = getByRole('switch', {name: 'Canh cuốc'});
  fireEvent.click(control);
  // Still the old value after the tap, as the switch waits for its caller to pass a new one.
  expect(control.getAttribute('aria-checked')).toBe(checked);
  expect(onValueChange.mock.calls.flat()).toEqual(changes);
  expect(vibrate).toHaveBeenCalledTimes(vibrations);
});

test('a button works on a phone that cannot vibrate, and takes no tap while it is busy', () => {
  // The button vibrates before it calls its handler, so an error let through here would swallow
  // the tap.
  vibrate.mockImplementation(() => {
    throw new Error('no vibrator');
  });
  const onPress = vi.fn();
  const {getByRole, rerender} = render(<Button label="Nhận chuyến" onPress={onPress} />);
  fireEvent.click(getByRole('button', {name: 'Nhận chuyến'}));
  rerender(<Button label="Nhận chuyến" onPress={onPress} busy />);
  fireEvent.click(getByRole('button', {name: 'Nhận chuyến'}));
  // The first tap arrives in spite of the error, the second is stopped by the busy state.
  expect(onPress).toHaveBeenCalledOnce();
});

test('segments tell their counts, and only a tap on another one changes the choice', () => {
  const onChange = vi.fn();
  const options = [
    {key: 'waiting', label: 'Đang chờ', badge: 0},
    {key: 'accepted', label: 'Đã nhận', badge: ' '},
    {key: 'all', label: 'Tất cả', badge: null, accessibilityLabel: 'Tất cả cuốc'},
  ];
  const {getAllByRole, getByRole} = render(<SegmentedControl options={options} value="waiting" onChange={onChange} />);
  // A count of 0 is shown, whereas a blank or null badge adds nothing to the text or to the spoken
  // value.
  expect(getAllByRole('tab').map(tab => tab.textContent)).toEqual(['Đang chờ0', 'Đã nhận', 'Tất cả']);
  expect(getAllByRole('tab').map(tab => tab.getAttribute('aria-valuetext'))).toEqual(['0', null, null]);
  // This segment is already selected, so its tap must not appear among the calls.
  fireEvent.click(getByRole('tab', {name: 'Đang chờ', selected: true}));
  fireEvent.click(getByRole('tab', {name: 'Tất cả cuốc', selected: false}));
  expect(onChange.mock.calls).toEqual([['all']]);
});

test('a choice also tells of a press on the chosen value, which may stand for several that differ', () => {
  const onChange = vi.fn();
  const options = [3, 5].map(key => ({key, label: `≤ ${key} km`}));
  const {getByRole} = render(<ChoiceRow label="Bán kính" options={options} value={5} onChange={onChange} />);
  expect(getByRole('radiogroup', {name: 'Bán kính'})).toBeTruthy();
  fireEvent.click(getByRole('radio', {name: '≤ 5 km', checked: true}));
  fireEvent.click(getByRole('radio', {name: '≤ 3 km', checked: false}));
  // The 5 was already chosen and is reported all the same, unlike with segments.
  expect(onChange.mock.calls).toEqual([[5], [3]]);
});

// An underscore parts words, so the second name gives T and 7. The decomposed name must be
// composed first: its loose accents would otherwise split the word and give ĐN.
test.each([
  ['Nguyễn Văn An', 'NA'],
  ['tài_xế 79', 'T7'],
  ['Minh', 'MI'],
  ['Đặng'.normalize('NFD'), 'ĐẶ'],
  ['🚕 ***', '?'],
])('the initials of %s are %s', (name, initials) => {
  expect(getInitials(name)).toBe(initials);
});

test('a picture that fails gives way to the initials, and is asked for again only after a while', async () => {
  const pictures: {onerror?: () => void; src?: string}[] = [];
  // Collects each picture that is asked for, so that the test can make it fail by hand.
  vi.spyOn(window, 'Image').mockImplementation(function picture(this: object) {
    pictures.push(this);
  });
  const avatar = <Avatar name="Minh" url=" HTTPS://example.com/minh.jpg " />;
  const {container} = render(avatar);
  expect(container.textContent).toBe('');
  await act(async () => pictures[0]?.onerror?.());
  expect(container.textContent).toBe('MI');
  // A freshly mounted avatar knows of the failure too, because the failed addresses are kept
  // outside the component.
  expect(render(avatar).container.textContent).toBe('MI');
  // Just one request was made, with the blanks around the address removed.
  expect(pictures).toMatchObject([{src: 'HTTPS://example.com/minh.jpg'}]);

  // The rest lasts while less than five minutes have passed, so at five full minutes the picture
  // is tried again and no initials show.
  vi.useFakeTimers({now: Date.now() + 5 * 60_000});
  expect(render(avatar).container.textContent).toBe('');
  vi.useRealTimers();
});

test('a notice in a screen stays for its own time, which a newer one starts anew', () => {
  vi.useFakeTimers();
  const {result, rerender} = renderHook(useTransientMessage, {initialProps: 3500});
  const {showMessage} = result.current;
  act(() => showMessage('Đã lưu.'));
  act(() => vi.advanceTimersByTime(3000));
  // The negative duration is not used; the 3500 given to the hook applies.
  act(() => showMessage('Đã gửi.', -1));
  // The first notice would have ended 500 ms after the second began. That the second is still
  // there at 3499 shows that the old timer was cancelled.
  act(() => vi.advanceTimersByTime(3499));
  expect(result.current).toMatchObject({message: 'Đã gửi.', showMessage});
  act(() => vi.advanceTimersByTime(1));
  expect(result.current.message).toBeNull();

  // With a duration of 0 no timer is set, and the notice stays until it is cleared.
  rerender(0);
  act(() => result.current.showMessage('Còn mãi.'));
  expect(vi.getTimerCount()).toBe(0);
  act(() => result.current.clearMessage());
  expect(result.current.message).toBeNull();
  vi.useRealTimers();
});
