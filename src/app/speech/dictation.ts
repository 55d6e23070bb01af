import {createStore} from 'zustand/vanilla';
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import type {Base} from '../base';
import {ensureMicrophonePermission} from '../base/permission';
import type {Readable} from '../base/watch';
import type {Speech} from '.';

interface DictationState {
  phase: 'idle' | 'listening' | 'transcribing';
  startedAtMs: number;
}

const IDLE: DictationState = {phase: 'idle', startedAtMs: 0};

/** Speech into a text field. Nothing is sent by it. `append` gets the words, however late they come. */
export function createDictation(
  {outside, speech}: Pick<Base, 'outside'> & {speech: Speech},
  append: (words: string) => void,
) {
  const {toast} = outside;
  const state = createStore<DictationState>(() => IDLE);
  const {getState, setState} = state;
  /** While the driver is asked for the microphone. */
  let isStarting = false;

  async function start(isWanted: () => boolean) {
    isStarting = true;
    const {granted} = await ensureMicrophonePermission(outside, 'speech_to_text');
    isStarting = false;
    if (!granted || !isWanted()) return;
    const {ok, error} = speech.handleStartVoiceRecording();
    if (ok) setState({phase: 'listening', startedAtMs: Date.now()});
    else toast(toDriverFriendlyErrorVi(error, 'Không mở được micro. Vui lòng thử lại.'), 'error', 3000);
  }

  async function finish() {
    setState({phase: 'transcribing'});
    const {ok, text, error} = await speech.handleStopAndTranscribeVoice();
    setState(IDLE);
    const words = ok ? text?.trim() : '';
    if (words) {
      append(words);
    } else if (error === 'RECORDING_TOO_SHORT') {
      toast('Đoạn nói quá ngắn — hãy bấm lại và nói rõ hơn.', 'warning', 2800);
    } else {
      const reason = toDriverFriendlyErrorVi(ok ? '' : error, NOT_HEARD);
      toast(reason, reason === NOT_HEARD ? 'warning' : 'error', 2800);
    }
  }

  return {
    state: state as Readable<DictationState>,
    /** Begins, or ends with words. `isWanted` is asked once more when the driver has allowed the microphone. */
    async toggle(isWanted = () => true) {
      const {phase} = getState();
      if (phase === 'listening') await finish();
      else if (phase === 'idle' && !isStarting) await start(isWanted);
    },
    /** What was said is dropped. What is being put into words already still comes. */
    cancel() {
      if (getState().phase !== 'listening') return;
      speech.handleCancelVoiceRecording();
      setState(IDLE);
    },
  };
}

const NOT_HEARD = 'Chưa nghe rõ giọng nói — bạn hãy thử nói lại nhé.';
