import {attempt, attemptAsync, errorMessage} from '../base/attempt';
import {toDriverFriendlyErrorVi} from '../base/error-texts';
import {clamp, map, positive} from '../base/guards';
import {findNativeModule, listen} from '../base/native-module';
import {KOKORO_VI_VOCAB} from './kokoro-vocabulary';
import {phonemizeChunks} from './phonemizer';
import {
  type AudioOutputRoute,
  type AudioPlaybackResult,
  type QueueMode,
  type SpeechTranscriptResult,
  type SttStatus,
  TTS_BOOST,
  type TtsBoostEvent,
  type TtsBoostModule,
  type VoiceRecordingResult,
  type VoiceStatus,
} from './speech-module';

export type TtsBoostAdapter = ReturnType<typeof createTtsBoostAdapter>;
type Native = Partial<TtsBoostModule> | null;

/** Everything that the phone speaks, plays and records. No operation throws, with the module or without. */
export function createTtsBoostAdapter(native: Native = findNativeModule<TtsBoostModule>(TTS_BOOST)) {
  let lastSpeakResult: boolean | null = null;
  const getVoiceStatus = () => attempt(() => native?.getStatus?.(), NO_VOICE);

  return {
    /** Queue mode 1 speaks behind what is being spoken, any other at once. */
    speak(text: string, rate: number, gainDb: number, queueMode = 0): boolean {
      const speech: Speech = {text, rate, gainDb, queueMode: queueMode === 1 ? 1 : 0};
      lastSpeakResult = speakWithOwnVoice(native, getVoiceStatus(), speech) || speakWithSystemVoice(native, speech);
      return lastSpeakResult;
    },
    getLastSpeakResult: () => lastSpeakResult,
    stop: () => attempt(() => native?.stop?.(), false),
    isReady: () => attempt(() => native?.isReady?.(), false),
    getVoiceStatus,
    setVoiceId: (voiceId: number) => attempt(() => native?.setVoiceId?.(voiceId), voiceId),
    setAudioOutputRoute: (route: AudioOutputRoute) =>
      attempt(() => Boolean(native?.setAudioOutputRoute?.(route)), false),
    openTtsSettings: () => attemptAsync(async () => native?.openTtsSettings?.(), false),
    playAlertChime: (isVip = false) => attempt(() => native?.playAlertChime?.(isVip), false),

    playAudioBase64: (base64: string, mimeType = 'audio/mp4', speed?: number) =>
      playAudio(native, base64, mimeType, readSpeed(speed)),
    stopAudio: () => attempt(() => native?.stopAudio?.(), false),

    startVoiceRecording(): VoiceRecordingResult {
      try {
        return native?.startVoiceRecording?.() ?? failed('RECORDING_UNAVAILABLE');
      } catch (error) {
        return failed(errorMessage(error) || 'RECORD_START_FAILED');
      }
    },
    stopVoiceRecording: (): Promise<VoiceRecordingResult> =>
      resultOf(async () => native?.stopVoiceRecording?.(), 'RECORDING_UNAVAILABLE', 'RECORD_STOP_FAILED'),
    cancelVoiceRecording: () => attempt(() => native?.cancelVoiceRecording?.(), false),
    isRecordingVoice: () => attempt(() => native?.isRecordingVoice?.(), false),

    getSttStatus: () => attempt(() => native?.getSttStatus?.(), NO_STT),
    warmUpStt: () => attempt(() => native?.warmUpStt?.(), false),
    downloadSttModel: (url: string): Promise<{ok: boolean; error?: string}> =>
      resultOf(async () => native?.downloadSttModel?.(url), 'stt_download_unavailable', 'stt_download_error'),
    stopAndTranscribeRecording: (): Promise<SpeechTranscriptResult> =>
      resultOf(async () => native?.stopAndTranscribeRecording?.(), 'stt_native_unavailable', 'stt_native_error'),
    transcribeAudioBase64: (base64: string, mimeType = 'audio/mp4'): Promise<SpeechTranscriptResult> =>
      resultOf(
        async () => native?.transcribeAudioBase64?.(base64, mimeType),
        'stt_native_unavailable',
        'stt_native_error',
      ),

    // Each of these gives the listener's remover.
    addVoiceReplayStoppedListener: (handler: Handler) => subscribe(native, 'onVoiceReplayStopped', handler),
    addTtsSpeakFinishedListener: (handler: Handler) => subscribe(native, 'onTtsSpeakFinished', handler),
  };
}

/** For those who have no adapter. */
export const addVoiceReplayStoppedListener = (handler: Handler) =>
  createTtsBoostAdapter().addVoiceReplayStoppedListener(handler);

type Handler = (payload: unknown) => void;

const subscribe = (native: Native, event: TtsBoostEvent, handler: Handler) =>
  attempt(
    () => listen(native, event, handler),
    () => {},
  );

interface Speech {
  text: string;
  rate: number;
  gainDb: number;
  queueMode: QueueMode;
}

/** False where that voice can't speak, or not this text: the system's voice reads it then. */
function speakWithOwnVoice(native: Native, status: VoiceStatus, {text, rate, gainDb, queueMode}: Speech): boolean {
  const {activeBackend, kokoroError, voiceId = 0} = status;
  if (activeBackend !== 'KOKORO_BUNDLED' || kokoroError || !native?.speakKokoroTokens || !native.lookupSeaWord) {
    return false;
  }
  return attempt(() => {
    const dictionary = {
      lookup: (word: string, secondReading: boolean) => native.lookupSeaWord?.(word, secondReading) ?? null,
    };
    const pieces = phonemizeChunks(text, dictionary, KOKORO_VI_VOCAB).chunks.map(({tokens}) => tokens);
    return withLast(queueMode, (...last) => native.speakKokoroTokens?.(pieces, rate, voiceId, gainDb, ...last));
  }, false);
}

const speakWithSystemVoice = (native: Native, {text, rate, gainDb, queueMode}: Speech): boolean =>
  attempt(() => withLast(queueMode, (...last) => native?.speak?.(text, rate, gainDb, ...last)), false);

async function playAudio(
  native: Native,
  base64: string,
  mimeType: string,
  speed: number | undefined,
): Promise<AudioPlaybackResult> {
  const play = async (...last: [number?]) => native?.playAudioBase64?.(base64, mimeType, ...last);
  try {
    const played = await (speed === undefined ? play() : play(speed).catch(withoutLast(play)));
    if (!played) return failed('Trình phát âm thanh chưa sẵn sàng trên thiết bị này.');
    return played.ok || !played.error ? played : {...played, error: toDriverFriendlyErrorVi(played.error, NOT_PLAYED)};
  } catch (error) {
    return failed(toDriverFriendlyErrorVi(error, NOT_PLAYED));
  }
}

const NOT_PLAYED = 'Không phát được tin nhắn thoại.';
const readSpeed = map(positive, clamp(0.5, 2));

/** The module may take some calls only without their last argument. */
function withLast<A, T>(last: A, call: (...last: [A?]) => T): T {
  try {
    return call(last);
  } catch (error) {
    return withoutLast(call)(error);
  }
}

const withoutLast =
  <T>(call: () => T) =>
  (error: unknown): T => {
    if (!WRONG_ARGUMENT_COUNT.test(errorMessage(error) || String(error))) throw error;
    return call();
  };

const WRONG_ARGUMENT_COUNT = new RegExp(
  [
    'InvalidArgsNumber|ArgumentsCountMismatch|wrong\\s*number\\s*of\\s*arguments|too\\s*many\\s*arguments',
    'argument\\s*count|expected\\s*\\d+\\s*arg|received\\s*\\d+\\s*arguments?(?:\\s*,)?\\s*but\\s*\\d|arity',
  ].join('|'),
  'i',
);

async function resultOf<T extends {ok: boolean; error?: string}>(
  ask: () => Promise<T | undefined>,
  missing: string,
  thrown: string,
): Promise<T | Failure> {
  try {
    return (await ask()) ?? failed(missing);
  } catch (error) {
    return failed(errorMessage(error) || thrown);
  }
}

interface Failure {
  ok: false;
  error: string;
}

const failed = (error: string): Failure => ({ok: false, error});

/** Until the speech engine says otherwise, it speaks Vietnamese. */
export function isVietnameseTtsAvailable(status: VoiceLanguage | null | undefined): boolean {
  if (!status) return true;
  const {languageStatus, activeBackend, kokoroError} = status;
  const hasOwnVoice = activeBackend === 'KOKORO_BUNDLED' || languageStatus === 'KOKORO_VI_BUNDLED';
  return (hasOwnVoice && !kokoroError) || ['UNKNOWN', 'OK', 'VI_VOICE'].includes(languageStatus);
}

/** Newer engines may have words of their own. */
type VoiceLanguage = {[Name in 'languageStatus' | 'activeBackend']: string} & Pick<VoiceStatus, 'kokoroError'>;

const NO_VOICE: VoiceStatus = Object.freeze({
  ready: false,
  languageStatus: 'UNKNOWN',
  chosenVoice: null,
  engine: null,
  activeBackend: 'NONE',
  voiceId: 0,
  kokoroError: null,
});

const NO_STT: SttStatus = Object.freeze({available: false, ready: false, modelId: 'unavailable'});
