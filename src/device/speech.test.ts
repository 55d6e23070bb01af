import {expect, test, vi} from 'vitest';
import {createTtsBoostAdapter, isVietnameseTtsAvailable} from './speech';
import type {TtsBoostModule, VoiceStatus} from './speech-module';

const throwing = (message: string) => () => {
  throw new Error(message);
};

test.each([
  ['no module', null],
  ['a module without any operation', {}],
])('with %s every operation has an answer', async (_, native) => {
  const {addVoiceReplayStoppedListener, addTtsSpeakFinishedListener, ...adapter} = createTtsBoostAdapter(native);
  const answers = Object.entries(adapter).map(async ([name, operation]) => [
    name,
    await (operation as (first: unknown) => unknown)(1),
  ]);
  const noTranscript = {ok: false, error: 'stt_native_unavailable'};
  expect(Object.fromEntries(await Promise.all(answers))).toEqual({
    speak: false,
    getLastSpeakResult: false,
    stop: false,
    isReady: false,
    getVoiceStatus: {
      ready: false,
      languageStatus: 'UNKNOWN',
      chosenVoice: null,
      engine: null,
      activeBackend: 'NONE',
      voiceId: 0,
      kokoroError: null,
    },
    setVoiceId: 1,
    setAudioOutputRoute: false,
    openTtsSettings: false,
    playAlertChime: false,
    playAudioBase64: {ok: false, error: 'Trình phát âm thanh chưa sẵn sàng trên thiết bị này.'},
    stopAudio: false,
    startVoiceRecording: {ok: false, error: 'RECORDING_UNAVAILABLE'},
    stopVoiceRecording: {ok: false, error: 'RECORDING_UNAVAILABLE'},
    cancelVoiceRecording: false,
    isRecordingVoice: false,
    getSttStatus: {available: false, ready: false, modelId: 'unavailable'},
    warmUpStt: false,
    downloadSttModel: {ok: false, error: 'stt_download_unavailable'},
    stopAndTranscribeRecording: noTranscript,
    transcribeAudioBase64: noTranscript,
  });
  expect(addVoiceReplayStoppedListener(() => {})).not.toThrow();
  expect(addTtsSpeakFinishedListener(() => {})).not.toThrow();
});

/** A phone whose own voice is in use, and whose dictionary has one word. */
function playVoices(module: Partial<TtsBoostModule> = {}, status: Partial<VoiceStatus> = {}) {
  const spoken = {
    own: vi.fn<TtsBoostModule['speakKokoroTokens']>(() => true),
    system: vi.fn<TtsBoostModule['speak']>(() => true),
  };
  const adapter = createTtsBoostAdapter({
    getStatus: () => ({
      ready: true,
      languageStatus: 'KOKORO_VI_BUNDLED',
      chosenVoice: null,
      engine: null,
      activeBackend: 'KOKORO_BUNDLED',
      voiceId: 1,
      kokoroError: null,
      ...status,
    }),
    lookupSeaWord: word => (word === 'xe' ? 'sɛ1' : null),
    speakKokoroTokens: spoken.own,
    speak: spoken.system,
    ...module,
  });
  return {adapter, ...spoken};
}

test("the app's own voice speaks where it can", () => {
  const {adapter, own, system} = playVoices();
  expect(adapter.speak('xe', 1.05, 6, 1)).toBe(true);
  expect(own).toHaveBeenCalledExactlyOnceWith([[0, 61, 86, 171, 0]], 1.05, 1, 6, 1);
  expect(system).not.toHaveBeenCalled();
});

test.each<[string, Partial<TtsBoostModule>, Partial<VoiceStatus>?]>([
  ['is not in use', {}, {activeBackend: 'NONE'}],
  ['has an error', {}, {kokoroError: 'model missing'}],
  ['refuses', {speakKokoroTokens: () => false}],
  ['breaks', {speakKokoroTokens: throwing('out of memory')}],
  ['takes no such number of arguments', {speakKokoroTokens: throwing('wrong number of arguments')}],
  ['has a damaged dictionary', {lookupSeaWord: throwing('Invalid dictionary string.')}],
  ['knows no such symbol', {lookupSeaWord: () => 'q̃ŧ'}],
  ['cannot tell its status', {getStatus: throwing('not started')}],
])('the system speaks, in the same queue, when the own voice %s', (_, module, status) => {
  const {adapter, system} = playVoices(module, status);
  expect(adapter.speak('xe', 1.05, 6, 1)).toBe(true);
  expect(system).toHaveBeenCalledExactlyOnceWith('xe', 1.05, 6, 1);
  expect(adapter.getLastSpeakResult()).toBe(true);
});

test.each([
  'Wrong  number of arguments',
  'speak() called with 4 arguments (expected argument count: 3)',
  'Received 4 arguments, but 3 was expected',
  'expected 3 args',
])('a module that says "%s" speaks without the queue mode', message => {
  const speak = vi.fn((...speech: unknown[]) => speech.length === 3 || throwing(message)());
  const {adapter} = playVoices({speakKokoroTokens: () => false, speak});
  expect(adapter.speak('xe', 1, 0)).toBe(true);
  expect(speak.mock.calls).toEqual([
    ['xe', 1, 0, 0],
    ['xe', 1, 0],
  ]);
});

test('a text that nobody speaks is told', () => {
  const speak = vi.fn(throwing('engine gone'));
  const {adapter} = playVoices({speakKokoroTokens: () => false, speak});
  expect([adapter.speak('xe', 1, 0, 2), adapter.getLastSpeakResult()]).toEqual([false, false]);
  expect(speak).toHaveBeenCalledExactlyOnceWith('xe', 1, 0, 0);
});

test.each([
  [3, [2]],
  [0.1, [0.5]],
  [0, []],
  [NaN, []],
  [undefined, []],
])('a voice note at speed %s is played with %j', async (speed, sent) => {
  const playAudioBase64 = vi.fn(async () => ({ok: true, durationMs: 900}));
  const adapter = createTtsBoostAdapter({playAudioBase64});
  expect(await adapter.playAudioBase64('AAAA', undefined, speed)).toEqual({ok: true, durationMs: 900});
  expect(playAudioBase64).toHaveBeenCalledExactlyOnceWith('AAAA', 'audio/mp4', ...sent);
});

test('a module that knows no speed plays at that of the recording', async () => {
  const playAudioBase64 = async (...audio: unknown[]) =>
    audio.length === 2 ? {ok: true} : throwing('Too many arguments')();
  const adapter = createTtsBoostAdapter({playAudioBase64});
  expect(await adapter.playAudioBase64('AAAA', 'audio/mp4', 1.5)).toEqual({ok: true});
});

test('the driver reads no codes when a voice note fails', async () => {
  const refusing = createTtsBoostAdapter({playAudioBase64: async () => ({ok: false, error: 'DECODER_INIT_FAILED'})});
  const breaking = createTtsBoostAdapter({playAudioBase64: throwing('java.lang.IllegalStateException')});
  const result = {ok: false, error: 'Không phát được tin nhắn thoại.'};
  expect(await refusing.playAudioBase64('AAAA')).toEqual(result);
  expect(await breaking.playAudioBase64('AAAA')).toEqual(result);
});

test('a recorder that breaks says why, or what broke', async () => {
  const breaking = (message: string) =>
    createTtsBoostAdapter({
      startVoiceRecording: throwing(message),
      stopVoiceRecording: throwing(message),
      transcribeAudioBase64: throwing(message),
    });
  expect(breaking('MIC_BUSY').startVoiceRecording()).toEqual({ok: false, error: 'MIC_BUSY'});
  expect(breaking('').startVoiceRecording()).toEqual({ok: false, error: 'RECORD_START_FAILED'});
  expect(await breaking('').stopVoiceRecording()).toEqual({ok: false, error: 'RECORD_STOP_FAILED'});
  expect(await breaking('').transcribeAudioBase64('AAAA')).toEqual({ok: false, error: 'stt_native_error'});
});

test('a module without events still gives removers', () => {
  const adapter = createTtsBoostAdapter({addListener: throwing('no events')});
  expect(adapter.addTtsSpeakFinishedListener(() => {})).not.toThrow();
});

test.each([
  ['UNKNOWN', 'NONE', null, true],
  ['MISSING_DATA', 'NONE', null, false],
  ['MISSING_DATA', 'KOKORO_BUNDLED', null, true],
  ['KOKORO_VI_BUNDLED', 'KOKORO_BUNDLED', 'no memory', false],
  ['VI_VOICE', 'KOKORO_BUNDLED', 'no memory', true],
])('with %s, %s and error %j Vietnamese is spoken: %s', (languageStatus, activeBackend, kokoroError, spoken) => {
  expect(isVietnameseTtsAvailable({languageStatus, activeBackend, kokoroError})).toBe(spoken);
});
