import {formatMinutesSeconds} from '../base/figures';
import {useNow} from './use-now';

/** How long somebody has been speaking. */
export const useRecordingClock = (startedAtMs: number): string => formatRecordingClock(useNow(250) - startedAtMs);

/** "1:05". */
export const formatRecordingClock = (elapsedMs: number): string =>
  formatMinutesSeconds(Math.max(0, Math.floor(elapsedMs / 1000)));
