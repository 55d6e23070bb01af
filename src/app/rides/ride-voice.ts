import type {RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import type {RideTools} from './ride-tools';

const LOOK_AGAIN_MS = 500;
/** Older ones are cards by then. */
const MAX_WAITING = 3;

/** Reads rides aloud. While the driver speaks himself they wait: his microphone would hear them. */
export function createRideVoice({outside: {ttsAdapter}, life}: RideTools): RidePipelineHooks['tts'] {
  let waiting: (() => void)[] = [];

  function speakOn() {
    if (ttsAdapter.isRecordingVoice()) {
      life.after(LOOK_AGAIN_MS, speakOn);
      return;
    }
    for (const speak of waiting) speak();
    waiting = [];
  }

  return {
    speak(text, rate, gainDb, queueMode) {
      if (!ttsAdapter.isRecordingVoice()) return ttsAdapter.speak(text, rate, gainDb, queueMode);
      if (waiting.length === 0) life.after(LOOK_AGAIN_MS, speakOn);
      waiting = [...waiting, () => void ttsAdapter.speak(text, rate, gainDb, 1)].slice(-MAX_WAITING);
      return true;
    },
  };
}
