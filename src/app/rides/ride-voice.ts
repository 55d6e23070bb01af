import {msPassed} from '../../base/ms-passed';
import type {RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import {isClosed} from '../../ride/ride-state';
import type {RideRecord} from '../../store/ride-record';
import type {RideTools} from './ride-tools';

const LOOK_AGAIN_MS = 250;
/** Older ones are cards by then. */
const MAX_WAITING = 3;
/** Whoever hears of a ride much later hears of one that is gone. */
const MAX_WAIT_MS = 30_000;

interface Waiting {
  text: string;
  isUrgent: boolean;
  sinceMs: number;
  speak: () => unknown;
}

/**
 * Reads rides aloud, one at a time. An urgent one cuts off whatever else is being read, but no urgent one. What has to
 * wait is read by urgency, the latest first. While the driver speaks himself all wait: his microphone would hear them.
 */
export function createRideVoice(tools: RideTools): RidePipelineHooks['tts'] {
  const {outside, speech, saved, life, clock} = tools;
  /** The next one first. */
  let waiting: Waiting[] = [];
  let lastUrgent = '';

  const mustWait = (isUrgent: boolean) =>
    outside.ttsAdapter.isRecordingVoice() || speech.voice.isReading(isUrgent ? lastUrgent : undefined);

  /** What the app has taken for him he is to hear. */
  const isDecided = (ride: RideRecord) =>
    isClosed(ride) || (ride.status !== 'PENDING' && !(ride.status === 'ACCEPTED' && ride.isAutoAnswer));

  function isStillWorthIt({text, sinceMs}: Waiting): boolean {
    const rides = saved.getState().rideHistory.filter(({spokenText}) => spokenText === text);
    const isOver = rides.length > 0 && rides.every(isDecided);
    const isHeard = speech.voice.isReading(text); // The driver has asked for it.
    return !isOver && !isHeard && msPassed(sinceMs, Date.now()) < MAX_WAIT_MS;
  }

  function speakOn() {
    const isSilent = clock.mustKeepQuiet() || !saved.getState().audioSettings.ttsEnabled;
    waiting = isSilent ? [] : waiting.filter(isStillWorthIt);
    if (waiting[0] && !mustWait(waiting[0].isUrgent)) waiting.shift()?.speak();
    if (waiting.length > 0) life.after(LOOK_AGAIN_MS, speakOn);
  }

  return {
    speak(text, rate, gainDb, queueMode) {
      const isUrgent = queueMode === 0;
      const speak = (mode: 0 | 1) => {
        if (isUrgent) lastUrgent = text;
        return speech.voice.speak(text, rate, gainDb, mode);
      };
      if (!mustWait(isUrgent) && (isUrgent || waiting.length === 0)) return speak(queueMode);
      if (waiting.length === 0) life.after(LOOK_AGAIN_MS, speakOn);
      waiting = [{text, isUrgent, sinceMs: Date.now(), speak: () => speak(1)}, ...waiting]
        .sort((a, b) => Number(b.isUrgent) - Number(a.isUrgent))
        .slice(0, MAX_WAITING);
      return true;
    },
  };
}
