import type {NativeEvents} from '../base/native-module';

export const TTS_BOOST = 'QuillbernTtsBoost';

/**
 * What the phone's module does for the app: it speaks, chimes, plays, records, and puts speech into words.
 *
 * Every answer that is not a promise is there in the same step; recordings travel as base64. The app needs `speak`,
 * `stop` and `isReady`, and does without any other. It may take no optional arguments: it then fails with "wrong
 * number of arguments", and is called again without them.
 */
export interface TtsBoostModule extends NativeEvents<TtsBoostEvent> {
  /** With the system's engine. False: nothing will be heard. */
  speak(text: string, rate: number, gainDb: number, queueMode?: QueueMode): boolean;
  /**
   * With the app's own voice, piece by piece. Each piece is a list of the voice's symbols. Voice 0 is female, 1 male.
   * Whatever it refuses is spoken by the system's engine.
   */
  speakKokoroTokens(pieces: number[][], rate: number, voiceId: number, gainDb: number, queueMode?: QueueMode): boolean;
  /** From the pronunciation dictionary, null for a word that it lacks. */
  lookupSeaWord(word: string, secondReading: boolean): string | null;
  /** Ends what is being spoken. */
  stop(): boolean;
  isReady(): boolean;
  getStatus(): VoiceStatus;
  /** Answers the voice that is used from now on. */
  setVoiceId(voiceId: number): number;
  /** Of speech and chimes. */
  setAudioOutputRoute(route: AudioOutputRoute): boolean;
  openTtsSettings(): Promise<boolean>;
  playAlertChime(isVip: boolean): boolean;

  /** Answers when the sound begins. A speed of 1 is that of the recording. */
  playAudioBase64(base64: string, mimeType: string, speed?: number): Promise<AudioPlaybackResult>;
  stopAudio(): boolean;

  startVoiceRecording(): VoiceRecordingResult;
  /** Answers "RECORDING_TOO_SHORT" when nobody can have said anything. */
  stopVoiceRecording(): Promise<VoiceRecordingResult>;
  cancelVoiceRecording(): boolean;
  isRecordingVoice(): boolean;

  getSttStatus(): SttStatus;
  /** Loads the model before it is needed. */
  warmUpStt(): boolean;
  /**
   * The model runs in the app, so an address alone is not to be trusted: the module fetches by https alone, redirects
   * included, and drops a file whose SHA-256 is not among those that the app was built with.
   */
  downloadSttModel(url: string): Promise<{ok: boolean; error?: string}>;
  stopAndTranscribeRecording(): Promise<SpeechTranscriptResult>;
  transcribeAudioBase64(base64: string, mimeType: string): Promise<SpeechTranscriptResult>;
}

/** A played recording ended or was stopped; a text was spoken to its end. What they carry nobody reads. */
export type TtsBoostEvent = 'onVoiceReplayStopped' | 'onTtsSpeakFinished';

/** 0: at once, 1: behind what is being spoken. */
export type QueueMode = 0 | 1;

/** "navigation" is heard in the car, "alarm_speaker" from the phone itself, as loud as an alarm. */
export type AudioOutputRoute = 'navigation' | 'media' | 'alarm_speaker';

export interface VoiceStatus {
  ready: boolean;
  /** Whether Vietnamese can be spoken; "MISSING": the engine has no voice for it. */
  languageStatus: 'UNKNOWN' | 'OK' | 'VI_VOICE' | 'KOKORO_VI_BUNDLED' | 'MISSING';
  /** The system's voice. */
  chosenVoice: string | null;
  engine: string | null;
  /** "KOKORO_BUNDLED": the app's own voice speaks. */
  activeBackend: 'KOKORO_BUNDLED' | 'NONE';
  /** Which of the app's own voices. */
  voiceId?: number;
  /** Why the app's own voice can't speak. */
  kokoroError: string | null;
}

export interface AudioPlaybackResult {
  ok: boolean;
  error?: string;
  /** At the speed of the recording. */
  durationMs?: number;
}

export interface VoiceRecordingResult {
  ok: boolean;
  base64?: string;
  fileName?: string;
  mimeType?: string;
  durationMs?: number;
  error?: string;
}

export interface SttStatus {
  /** The phone can put speech into words. */
  available: boolean;
  /** Its model is loaded. */
  ready: boolean;
  modelId: string;
}

export interface SpeechTranscriptResult {
  ok: boolean;
  text?: string;
  latencyMs?: number;
  /** Whatever put it into words. */
  engine?: string;
  error?: string;
}
