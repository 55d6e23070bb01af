import {createStore} from 'zustand/vanilla';
import {formatMinuteHHMM} from '../../base/figures';
import {positive} from '../../base/guards';
import {isPauseActive, isQuietHoursActive, normalizeQuietHours, type QuietHours} from '../../store/driver-settings';
import type {Base} from '../base';
import {follow, type Readable} from '../base/watch';

export type Clock = ReturnType<typeof createClock>;

const TICK_MS = 60_000;

interface ClockState {
  /** Goes on once a minute: whatever depends on the time is judged and drawn by it. */
  nowTickMs: number;
  /** The driver has switched the watch off. */
  isOffDuty: boolean;
}

/** May the app speak and act by itself now? */
export function createClock({outside: {toast}, saved, life}: Base) {
  const state = createStore<ClockState>(() => ({nowTickMs: Date.now(), isOffDuty: false}));
  const tick = () => state.setState({nowTickMs: Date.now()});
  /** A phone that sleeps misses ticks, and may wake up for moments only. */
  function now(): number {
    const [{nowTickMs}, nowMs] = [state.getState(), Date.now()];
    return Math.abs(nowMs - nowTickMs) > TICK_MS ? nowMs : nowTickMs;
  }

  const uiSettings = () => saved.getState().uiSettings;
  const pauseUntilMs = () => uiSettings().pauseUntilMs;
  const pauseActive = () => isPauseActive(pauseUntilMs(), now());
  const quietHoursActive = () => isQuietHoursActive(uiSettings().quietHours, new Date(now()));
  const isResting = () => pauseActive() || quietHoursActive();

  let stopWaiting = () => {};
  function awaitPauseEnd(untilMs: number | null) {
    stopWaiting();
    if (untilMs !== null) stopWaiting = life.after(Math.max(0, untilMs - Date.now()) + 250, tick);
  }

  const isPauseOver = () => pauseUntilMs() !== null && !pauseActive();
  function endPause(isOver: boolean) {
    if (!isOver) return;
    saved.changeUi({pauseUntilMs: null});
    toast('Đã hết giờ tạm nghỉ • Tiếp tục canh cuốc tự động');
  }

  const changeQuietHours = (quietHours: QuietHours) => saved.changeUi({quietHours: normalizeQuietHours(quietHours)});

  return {
    state: state as Readable<ClockState>,
    start() {
      life.every(TICK_MS, tick);
      life.add(follow([saved], pauseUntilMs, awaitPauseEnd));
      life.add(follow([saved, state], isPauseOver, endPause));
    },

    /** After the app came back: what it shows may be of an hour ago. */
    refresh: tick,
    pauseActive,
    quietHoursActive,
    /** Whether the driver rests, and is to hear nothing of rides, his own ones included. */
    isResting,
    /** Whether the app must tell of no offer, and accept none by itself. */
    mustKeepQuiet: () => isResting() || state.getState().isOffDuty,
    setOffDuty: (isOffDuty: boolean) => isOffDuty !== state.getState().isOffDuty && state.setState({isOffDuty}),

    /** Null ends the pause. */
    handleSetPauseMinutes(minutes: number | null) {
      tick();
      const length = Math.round(positive(minutes) ?? 0);
      saved.changeUi({pauseUntilMs: length > 0 ? now() + length * 60_000 : null});
      const duration = length >= 60 ? `${Math.round(length / 60)} giờ` : `${length} phút`;
      toast(
        length > 0
          ? `⏸ Đang tạm nghỉ ${duration} • Tắt loa & nhận tự động.`
          : 'Đã kết thúc tạm nghỉ • Tiếp tục canh cuốc tự động.',
      );
    },
    handleDisableQuietHours() {
      changeQuietHours({...uiSettings().quietHours, enabled: false});
      toast('Đã tắt giờ nghỉ đêm • Tiếp tục đọc loa & tự nhận cuốc');
    },
    handleChangeQuietHours(quietHours: QuietHours) {
      changeQuietHours(quietHours);
      const {enabled, startMinute, endMinute} = uiSettings().quietHours;
      toast(
        enabled
          ? `🌙 Đã bật giờ yên tĩnh ${formatMinuteHHMM(startMinute)} – ${formatMinuteHHMM(endMinute)}.`
          : 'Đã tắt khung giờ yên tĩnh ban đêm.',
      );
    },
  };
}
