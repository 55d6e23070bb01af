import {msPassed} from '../../base/ms-passed';
import type {RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import type {RideTools} from './ride-tools';

const LOOK_AGAIN_MS = 500;
/** Older ones are cards by then. */
const MAX_WAITING = 3;
/** Whoever hears of a ride much later hears of one that is gone. */
const MAX_AHEAD_MS = 10_000;
/** At the voice's own pace, about. */
const MS_PER_LETTER = 65;

/**
 * Reads rides aloud. While the driver speaks himself they wait: his microphone would hear them. So they do where more
 * come than can be said, and he hears of the latest.
 */
export function createRideVoice({outside: {ttsAdapter}, saved, life, clock}: RideTools): RidePipelineHooks['tts'] {
  let waiting: (() => void)[] = [];
  /** How long the voice had to speak when it was last given a ride, and when that was. */
  let [speechMs, givenAtMs] = [0, 0];

  const msAhead = () => Math.max(0, speechMs - msPassed(givenAtMs, Date.now()));
  const isBusy = () => ttsAdapter.isRecordingVoice() || msAhead() > MAX_AHEAD_MS;

  function speak(text: string, rate: number, gainDb: number, queueMode: 0 | 1) {
    const ownMs = (text.length * MS_PER_LETTER) / Math.max(rate, 0.5);
    [speechMs, givenAtMs] = [ownMs + (queueMode === 1 ? msAhead() : 0), Date.now()];
    return ttsAdapter.speak(text, rate, gainDb, queueMode);
  }

  function speakOn() {
    if (clock.mustKeepQuiet() || !saved.getState().audioSettings.ttsEnabled) waiting = [];
    while (waiting.length > 0 && !isBusy()) waiting.shift()?.();
    if (waiting.length > 0) life.after(LOOK_AGAIN_MS, speakOn);
  }

  return {
    speak(text, rate, gainDb, queueMode) {
      const mustWait = queueMode === 1 ? waiting.length > 0 || isBusy() : ttsAdapter.isRecordingVoice();
      if (!mustWait) return speak(text, rate, gainDb, queueMode);
      if (waiting.length === 0) life.after(LOOK_AGAIN_MS, speakOn);
      waiting = [...waiting, () => void speak(text, rate, gainDb, 1)].slice(-MAX_WAITING);
      return true;
    },
  };
}
