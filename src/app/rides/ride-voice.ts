import {msPassed} from '../../base/ms-passed';
import type {RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import type {RideTools} from './ride-tools';

const LOOK_AGAIN_MS = 500;
/** Older ones are cards by then. */
const MAX_WAITING = 3;
/** Whoever hears of a ride much later hears of one that is gone. */
const MAX_WAIT_MS = 30_000;
/** A slow voice. The phone tells when it has read a text, but may fail to. */
const MS_PER_LETTER = 90;

interface Waiting {
  isUrgent: boolean;
  sinceMs: number;
  speak: () => unknown;
}

/**
 * Reads rides aloud, one at a time. An urgent one cuts off any other, but no urgent one. What has to wait is read by
 * urgency, the latest first. While the driver speaks himself all wait: his microphone would hear them.
 */
export function createRideVoice({outside: {ttsAdapter}, saved, life, clock}: RideTools): RidePipelineHooks['tts'] {
  /** The next one first. */
  let waiting: Waiting[] = [];
  let stopLooking = () => {};
  /** What the voice was last given. */
  let last = {isUrgent: false, atMs: 0, lengthMs: 0};

  const msSpoken = () => msPassed(last.atMs, Date.now());
  const mustWait = (isUrgent: boolean) =>
    ttsAdapter.isRecordingVoice() || (msSpoken() < last.lengthMs && (last.isUrgent || !isUrgent));

  function speakOn() {
    stopLooking();
    if (clock.mustKeepQuiet() || !saved.getState().audioSettings.ttsEnabled) waiting = [];
    waiting = waiting.filter(({sinceMs}) => msPassed(sinceMs, Date.now()) < MAX_WAIT_MS);
    if (waiting[0] && !mustWait(waiting[0].isUrgent)) waiting.shift()?.speak();
    if (waiting.length > 0) stopLooking = life.after(LOOK_AGAIN_MS, speakOn);
  }

  function hearEnd() {
    // So soon it is the end of what this ride has cut off.
    if (msSpoken() > last.lengthMs / 4) last.lengthMs = 0;
    speakOn();
  }
  life.add(ttsAdapter.addTtsSpeakFinishedListener(hearEnd));

  return {
    speak(text, rate, gainDb, queueMode) {
      const isUrgent = queueMode === 0;
      const speak = (mode: 0 | 1) => {
        last = {isUrgent, atMs: Date.now(), lengthMs: (text.length * MS_PER_LETTER) / Math.max(rate, 0.5)};
        return ttsAdapter.speak(text, rate, gainDb, mode);
      };
      if (!mustWait(isUrgent)) return speak(queueMode);
      waiting = [{isUrgent, sinceMs: Date.now(), speak: () => speak(1)}, ...waiting]
        .sort((a, b) => Number(b.isUrgent) - Number(a.isUrgent))
        .slice(0, MAX_WAITING);
      speakOn();
      return true;
    },
  };
}
