import {createStore} from 'zustand/vanilla';
import {formatMinuteHHMM} from '../../core/filters/labels';
import {isPauseActive, isQuietHoursActive} from '../../pipeline/pipeline-rules';
import {normalizeQuietHours, type QuietHours} from '../../store/driver-settings';
import type {Base} from '../base';
import {type Readable, watch} from '../base/watch';

export type Clock = ReturnType<typeof createClock>;

/** May the app speak and act by itself now? Everything that depends on the time is drawn anew with the clock. */
export function createClock({outside: {toast}, saved, life}: Base) {
  const state = createStore(() => ({nowTickMs: Date.now()}));
  const tick = () => state.setState({nowTickMs: Date.now()});
  const now = () => state.getState().nowTickMs;

  const pauseUntilMs = () => saved.getState().uiSettings.pauseUntilMs;
  const pauseActive = () => isPauseActive(pauseUntilMs(), now());
  const quietHoursActive = () => isQuietHoursActive(saved.getState().uiSettings.quietHours, new Date(now()));

  let cancelPauseEnd = () => {};
  function awaitPauseEnd() {
    cancelPauseEnd();
    const until = pauseUntilMs();
    if (until === null) return;
    const leftMs = until - Date.now();
    if (leftMs > 0) cancelPauseEnd = life.after(leftMs + 250, tick);
    else tick();
    endPause();
  }

  function endPause() {
    if (pauseUntilMs() === null || pauseActive()) return;
    saved.changeUi({pauseUntilMs: null});
    toast('Đã hết giờ tạm nghỉ • Tiếp tục canh cuốc tự động');
  }

  const changeQuietHours = (quietHours: QuietHours) => saved.changeUi({quietHours: normalizeQuietHours(quietHours)});

  return {
    state: state as Readable<{nowTickMs: number}>,
    start() {
      life.every(60_000, tick);
      life.add(watch(state, ({nowTickMs}) => nowTickMs, endPause));
      life.add(watch(saved, ({uiSettings}) => uiSettings.pauseUntilMs, awaitPauseEnd));
      awaitPauseEnd();
    },

    pauseActive,
    quietHoursActive,
    /** Then no ride is spoken or accepted by the app. */
    mustKeepQuiet: () => pauseActive() || quietHoursActive(),

    /** Null ends the pause. */
    handleSetPauseMinutes(minutes: number | null) {
      tick();
      const rounded = Math.round(minutes ?? 0);
      if (!(rounded > 0)) {
        saved.changeUi({pauseUntilMs: null});
        toast('Đã kết thúc tạm nghỉ • Tiếp tục canh cuốc tự động.');
        return;
      }
      const duration = rounded >= 60 ? `${Math.round(rounded / 60)} giờ` : `${rounded} phút`;
      saved.changeUi({pauseUntilMs: now() + rounded * 60_000});
      toast(`⏸ Đang tạm nghỉ ${duration} • Tắt loa & nhận tự động.`);
    },
    handleDisableQuietHours() {
      changeQuietHours({...saved.getState().uiSettings.quietHours, enabled: false});
      toast('Đã tắt giờ nghỉ đêm • Tiếp tục đọc loa & tự nhận cuốc');
    },
    handleChangeQuietHours(quietHours: QuietHours) {
      changeQuietHours(quietHours);
      const {enabled, startMinute, endMinute} = saved.getState().uiSettings.quietHours;
      toast(
        enabled
          ? `🌙 Đã bật giờ yên tĩnh ${formatMinuteHHMM(startMinute)} – ${formatMinuteHHMM(endMinute)}.`
          : 'Đã tắt khung giờ yên tĩnh ban đêm.',
      );
    },
  };
}
