/*
 * Gives the app its speech module on browser means: speech synthesis reads texts aloud, timers
 * stand in where no voice is usable, an audio element plays voice notes and oscillators sound the
 * chimes. Both ways of speaking report their end through the same event, so a listener need not
 * know which one was used. `stop` ends speech of both kinds and leaves voice notes to `stopAudio`.
 * Recording is handed on to the voice recorder.
 */
import {attempt} from '../src/base/attempt';
import type {TtsBoostEvent, TtsBoostModule, VoiceStatus} from '../src/device/speech-module';
import {base64ToBytes} from '../src/zalo/wire/bytes';
import {pace} from './clock';
import {createEmitter} from './native-modules';
import {write} from './panel-state';
import {scene} from './scene';
import {cancelVoiceRecording, isRecordingVoice, startVoiceRecording, stopVoiceRecording} from './voice-recorder';

const {addListener, emit} = createEmitter<Record<TtsBoostEvent, object>>();

/** Some browsers tell their voices late, and those without any never do. */
let areVoicesKnown = speechSynthesis.getVoices().length > 0;
const learnVoices = () => {
  areVoicesKnown = true;
};
speechSynthesis.addEventListener('voiceschanged', learnVoices);
// Without this deadline the status would stay 'UNKNOWN' in a browser that sends no
// `voiceschanged`.
setTimeout(learnVoices, 1000);

const findVoice = () =>
  scene().get('voice') === 'none' ? undefined : speechSynthesis.getVoices().find(({lang}) => lang.startsWith('vi'));

function getLanguageStatus(): VoiceStatus['languageStatus'] {
  if (!areVoicesKnown) return 'UNKNOWN';
  if (findVoice()) return 'VI_VOICE';
  // 'OK' is left for a browser with no voices at all, where `speak` falls back to timers. Voices
  // without a Vietnamese one among them give 'MISSING'.
  return scene().get('voice') === 'none' || speechSynthesis.getVoices().length > 0 ? 'MISSING' : 'OK';
}

/** Nobody could follow a faster voice. */
const MAX_SPOKEN_PACE = 4;
const MS_PER_CHARACTER = 60;

/** Texts that are only written take their time as well. */
const written = new Set<ReturnType<typeof setTimeout>>();
let writtenUntilMs = 0;

const tellFinished = () => emit('onTtsSpeakFinished', {});

function speakAloud(text: string, voice: SpeechSynthesisVoice, rate: number, gainDb: number) {
  const utterance = new SpeechSynthesisUtterance(text);
  // Decibels become a linear factor: -6 dB gives about 0.5. Gains above 0 dB end at 1, the loudest
  // an utterance can be.
  Object.assign(utterance, {voice, lang: voice.lang, rate: rate * pace, volume: Math.min(1, 10 ** (gainDb / 20))});
  utterance.onend = tellFinished;
  utterance.onerror = ({error}) => {
    // A cancelled utterance was cut off on purpose and is not told as finished. Other failures
    // are, so that whoever waits for the event can go on.
    if (error !== 'canceled' && error !== 'interrupted') tellFinished();
  };
  speechSynthesis.speak(utterance);
}

function takeTime(text: string) {
  // Texts queue behind each other: 20 characters take 1200 ms, and 10 more sent at the same moment
  // end at 1800 ms. Once the queue has run out, the present time is the later of the two and
  // counting starts there.
  writtenUntilMs = Math.max(writtenUntilMs, Date.now()) + text.length * MS_PER_CHARACTER;
  const timer = setTimeout(() => {
    written.delete(timer);
    tellFinished();
  }, writtenUntilMs - Date.now());
  written.add(timer);
}

function stop() {
  speechSynthesis.cancel();
  for (const timer of written) clearTimeout(timer);
  written.clear();
  // Otherwise the next text would still wait for those just cleared.
  writtenUntilMs = 0;
  return true;
}

/** No browser plays faster. */
const MAX_PLAYBACK_RATE = 16;
let audio: HTMLAudioElement | undefined;

function stopAudio() {
  if (!audio) return false;
  audio.pause();
  endAudio();
  return true;
}

function endAudio() {
  if (audio) URL.revokeObjectURL(audio.src);
  // Forgotten before the event goes out, so that a listener calling `stopAudio` finds nothing left
  // to stop.
  audio = undefined;
  emit('onVoiceReplayStopped', {});
}

let player: AudioContext | undefined;

function chime(pitches: number[]) {
  if (!navigator.userActivation.hasBeenActive) return; // The browser is silent until somebody touches the page.
  player ??= new AudioContext();
  for (const [index, pitch] of pitches.entries()) {
    // Tones overlap: three of them start at 0, 0.16 and 0.32 s and the last ends at 0.72 s.
    const [startS, tone, loudness] = [
      player.currentTime + index * 0.16,
      player.createOscillator(),
      player.createGain(),
    ];
    tone.frequency.value = pitch;
    loudness.gain.setValueAtTime(0.2, startS);
    // An exponential ramp cannot reach zero, so the tone fades to almost nothing before it stops.
    loudness.gain.exponentialRampToValueAtTime(0.001, startS + 0.4);
    tone.connect(loudness).connect(player.destination);
    tone.start(startS);
    tone.stop(startS + 0.4);
  }
}

const ROUTES = {navigation: 'loa dẫn đường', media: 'loa nhạc', alarm_speaker: 'loa báo thức'};

/** Without a voice of its own, and without a recogniser: the system's voice and the server do their work. */
export const speech: Partial<TtsBoostModule> = {
  addListener,

  speak(text, rate, gainDb, queueMode) {
    // Mode 1 queues the text behind the current one; any other mode cuts that one off.
    if (queueMode !== 1) stop();
    write('spoken', text);
    const voice = pace <= MAX_SPOKEN_PACE && findVoice();
    if (voice) speakAloud(text, voice, rate, gainDb);
    else takeTime(text);
    return true;
  },
  stop,
  isReady: () => areVoicesKnown,
  getStatus: () => ({
    ready: areVoicesKnown,
    languageStatus: getLanguageStatus(),
    chosenVoice: findVoice()?.name ?? null,
    engine: 'speechSynthesis',
    activeBackend: 'NONE',
    kokoroError: null,
  }),
  setAudioOutputRoute(route) {
    write('deeds', `Âm thanh ra ${ROUTES[route]}`);
    return true;
  },
  playAlertChime(isVip) {
    write('deeds', isVip ? 'Chuông báo cuốc VIP' : 'Chuông báo cuốc');
    attempt(() => chime(isVip ? [880, 1109, 1319] : [880, 1175]), undefined);
    return true;
  },

  async playAudioBase64(base64, mimeType, speed = 1) {
    stopAudio();
    const own = new Audio(URL.createObjectURL(new Blob([new Uint8Array(base64ToBytes(base64))], {type: mimeType})));
    // Set before `play` is awaited, so that `stopAudio` can reach a note that is still starting.
    audio = own;
    own.playbackRate = Math.min(speed * pace, MAX_PLAYBACK_RATE);
    own.onended = () => {
      // A newer note may have taken its place, and the end of this one must not clear that.
      if (audio === own) endAudio();
    };
    try {
      await own.play();
    } catch (error) {
      if (audio === own) audio = undefined;
      return {ok: false, error: String(error)};
    }
    write('deeds', `Phát tin thoại, tốc độ ${speed}`);
    const durationMs = Math.round(own.duration * 1000);
    // The length may be unknown (NaN) or endless; it is then left out of the answer.
    return {ok: true, ...(Number.isFinite(durationMs) && {durationMs})};
  },
  stopAudio,

  startVoiceRecording,
  stopVoiceRecording,
  cancelVoiceRecording,
  isRecordingVoice,
};
