/*
 * Edits the time windows of a filter draft, where an empty list stands for the whole day. Nothing
 * is kept here: the windows are drawn from the props, and every edit runs through `change`, which
 * gives `changeDraft` a function from the old form to the new one. Which of the two chips is
 * chosen follows from the length of the list, so removing the last window goes back to the whole
 * day by itself.
 */
import {memo} from 'react';
import {StyleSheet, View} from 'react-native';
import {formatMinuteHHMM} from '../../base/figures';
import {wrapMinute} from '../../base/minute-of-day';
import {buildDefaultCustomTimeWindow} from '../../core/filters/route-builder';
import type {TimeWindow} from '../../core/filters/route-filter';
import type {FilterForm} from '../../model/filters/filter-draft';
import {formatTimeWindowsSummary} from '../../model/filters/filter-names';
import {Button, IconButton} from '../../ui/button';
import {Chip} from '../../ui/chip';
import {withHaptic} from '../../ui/haptics';
import {CloseIcon} from '../../ui/icons';
import {SPACE} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {FiltersHandlers} from './props';

interface TimeWindowsProps {
  windows: FilterForm['timeWindows'];
  changeDraft: FiltersHandlers['changeDraft'];
}

/** When the driver takes the rides of a filter. */
export const TimeWindows = memo(function TimeWindows({windows, changeDraft}: TimeWindowsProps) {
  // Works on the form that `changeDraft` hands over, not on the `windows` last drawn, so that an
  // edit does not rest on an outdated list.
  const change = (act: (windows: readonly TimeWindow[]) => readonly TimeWindow[]) =>
    changeDraft(form => ({...form, timeWindows: act(form.timeWindows)}));
  // With the list full, the same array comes back and no window is added. The custom chip calls
  // this too, but only while there are no windows, so tapping it again adds no second one.
  const add = () => change(before => (before.length < MAX_WINDOWS ? [...before, makeWindow(Date.now())] : before));
  // Replaces one side of one window and leaves the others as they are. The two sides do not limit
  // each other: an end can be stepped to a minute before its start.
  const step = (index: number, side: keyof TimeWindow, minutes: number) =>
    change(before =>
      before.map((window, at) => (at === index ? {...window, [side]: stepMinute(window[side], minutes)} : window)),
    );
  return (
    <View style={styles.part}>
      <Txt kind="tag" tone="soft">
        Khung giờ nhận ({formatTimeWindowsSummary(windows)})
      </Txt>
      <View role="radiogroup" aria-label="Khung giờ nhận" style={styles.chips}>
        <Chip label="Cả ngày" chosen={windows.length === 0} onPress={withHaptic(() => change(() => []))} />
        <Chip label="Tùy chỉnh" chosen={windows.length > 0} onPress={withHaptic(() => windows.length === 0 && add())} />
      </View>
      {windows.map((window, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a window is known by its place alone.
        <View key={index} style={styles.window}>
          <View style={styles.lines}>
            {SIDES.map(({side, label, name}) => (
              <View key={side} style={styles.line}>
                <Txt kind="note" tone="soft" style={styles.label}>
                  {label}
                </Txt>
                <Button
                  small
                  label="−30p"
                  aria-label={`Giảm giờ ${name} 30 phút`}
                  onPress={() => step(index, side, -30)}
                  style={styles.step}
                />
                <Txt kind="price" style={styles.time}>
                  {formatMinuteHHMM(window[side])}
                </Txt>
                <Button
                  small
                  label="+30p"
                  aria-label={`Tăng giờ ${name} 30 phút`}
                  onPress={() => step(index, side, 30)}
                  style={styles.step}
                />
              </View>
            ))}
          </View>
          <IconButton
            bare
            icon={CloseIcon}
            label="Xoá khung giờ"
            tone="soft"
            onPress={withHaptic(() => change(before => before.filter((_, at) => at !== index)))}
          />
        </View>
      ))}
      <Button small label="+ Thêm khung giờ" onPress={add} style={styles.add} />
    </View>
  );
});

/**
 * Holds for adding alone: a draft that comes with more windows is still drawn in full, and they
 * can be stepped and removed.
 */
const MAX_WINDOWS = 6;

/**
 * `as const` keeps each `side` a literal key, which `window[side]` and `step` need; `name` is
 * heard in the labels of the buttons.
 */
const SIDES = [
  {side: 'startMinute', label: 'Từ:', name: 'bắt đầu'},
  {side: 'endMinute', label: 'Đến:', name: 'kết thúc'},
] as const;

/** From the nearest half hour on, as it is set in steps of half an hour. */
export const makeWindow = (nowMs: number): TimeWindow =>
  buildDefaultCustomTimeWindow(new Date(Math.round(nowMs / HALF_HOUR_MS) * HALF_HOUR_MS));
/**
 * Counted from the epoch, half hours match those on the clock where the local offset is a multiple
 * of 30 minutes, as at +07:00. There 10:14 becomes 10:00 and 10:15 becomes 10:30.
 */
const HALF_HOUR_MS = 30 * 60_000;

/** The last minute of the day counts as midnight, so that each step stays on the half hour. */
export function stepMinute(minute: number, by: number): number {
  // Rounded before it is compared, so that 1438.6 is known as the last minute too.
  const ofDay = wrapMinute(Math.round(minute));
  // From 1439, +30 gives 30 (00:30). Without the swap to 0 it would count on from 23:59, and each
  // later step would stay one minute off the half hour. The sum is wrapped again because a step
  // back from 0 is negative and one forward can pass the end of the day.
  return wrapMinute((ofDay === 1439 ? 0 : ofDay) + by);
}

/**
 * The fixed widths of label and time keep the buttons of both lines in the same columns while the
 * digits change.
 */
const styles = StyleSheet.create({
  part: {gap: SPACE.sm},
  chips: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  window: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  lines: {flex: 1, gap: SPACE.xs},
  line: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  label: {width: 40},
  step: {minWidth: 64},
  time: {width: 68, textAlign: 'center'},
  add: {alignSelf: 'flex-start', paddingHorizontal: SPACE.lg},
});
