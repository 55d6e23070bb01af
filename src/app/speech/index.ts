/*
 * Joins the voice, the news about rides and the transcription into one object, and keeps the audio
 * settings and the phone's voice status beside them. Text is spoken through `say`, which the news
 * uses as well; the voice in turn reports to the news which texts were cut. `start` ties the saved
 * voice and output route to the phone's adapter and begins to wait for the voice, so it has to be
 * called once the object is made.
 */
import {createStore} from 'zustand/vanilla';
import {shallow} from 'zustand/vanilla/shallow';
import type {VoiceStatus} from '../../device/speech-module';
import {type AudioSettings, normalizeAudioOutputRoute} from '../../store/display-settings';
import type {Base} from '../base';
import {follow, type Readable} from '../base/watch';
import type {Clock} from '../clock';
import {createNews} from './news';
import {createTranscription} from './transcription';
import {createVoice} from './voice';

export type {VoiceTranscription} from './transcription';

export type Speech = ReturnType<typeof createSpeech>;

interface SpeechState {
  /** What the phone says of the voice that speaks. */
  ttsVoiceStatus: VoiceStatus;
}

/** Everything that the app says, records and puts into words. */
export function createSpeech(base: Base & {clock: Clock}) {
  const {outside, saved, life} = base;
  const {ttsAdapter, toast} = outside;
  // `news` is declared only on the next line. The arrow function puts off reading it until a text
  // is cut, so `createVoice` must not call it while it is still running.
  const voice = createVoice(base, (texts, by) => news.hearCut(texts, by));
  const news = createNews({...base, voice, say});
  const {transcribeVoiceNoteOfflineFirst, handleStopAndTranscribeVoice} = createTranscription(base);
  const state = createStore<SpeechState>(() => ({ttsVoiceStatus: ttsAdapter.getVoiceStatus()}));
  const audio = () => saved.getState().audioSettings;

  function refreshVoiceStatus(): VoiceStatus {
    const ttsVoiceStatus = ttsAdapter.getVoiceStatus();
    // Compared field by field, as the adapter may hand over a new object with the same contents;
    // subscribers then aren't woken for nothing.
    if (!shallow(ttsVoiceStatus, state.getState().ttsVoiceStatus)) state.setState({ttsVoiceStatus});
    return ttsVoiceStatus;
  }

  /** Android starts its voices in its own time, and tells nobody. */
  function awaitVoice(readsLeft = 20) {
    const {ready, languageStatus} = refreshVoiceStatus();
    // Up to 20 more reads, 250 ms apart, so it gives up after about five seconds. It ends sooner
    // when the voice is ready or the language status is anything but `UNKNOWN`.
    if (!ready && languageStatus === 'UNKNOWN' && readsLeft > 0) life.after(250, () => awaitVoice(readsLeft - 1));
  }

  /** Behind what is being said, unless it interrupts. With the id of a ride it is news. False: nothing will be heard. */
  function say(text: string, {interrupt = false, rideId = ''} = {}): boolean {
    const {ttsRate, ttsGainDb} = audio();
    // The order matters to the news: it hears of the new text before that is queued, and notes it
    // as said only afterwards, even when `speak` returns false. Text without a ride passes an
    // empty id here and leaves no note.
    news.overtake(rideId);
    const isHeard = voice.speak(text, ttsRate, ttsGainDb, interrupt ? 0 : 1);
    if (rideId) news.noteSaid(text, rideId);
    return isHeard;
  }

  function updateAudioSettings(patch: Partial<AudioSettings>) {
    saved.change(before => ({...before, audioSettings: {...before.audioSettings, ...patch}}));
    // Read after the save, because the patch may change `kokoroVoiceId`, which the adapter
    // follows.
    refreshVoiceStatus();
  }

  return {
    state: state as Readable<SpeechState>,
    start() {
      // The adapter learns of a new voice or route by following the saved state. That is why
      // handlers such as `changeAudioOutputRoute` only save and never call it themselves.
      life.add(follow([saved], () => audio().kokoroVoiceId, ttsAdapter.setVoiceId));
      life.add(follow([saved], () => saved.getState().uiSettings.audioOutputRoute, ttsAdapter.setAudioOutputRoute));
      awaitVoice();
    },
    refreshVoiceStatus,
    voice,
    say,
    tell: news.tell,
    transcribeVoiceNoteOfflineFirst,
    handleStopAndTranscribeVoice,

    handleStartVoiceRecording() {
      voice.stop(); // The microphone would hear it.
      return ttsAdapter.startVoiceRecording();
    },
    handleStopVoiceRecording: ttsAdapter.stopVoiceRecording,
    handleCancelVoiceRecording: ttsAdapter.cancelVoiceRecording,

    updateAudioSettings,
    handleChangeChimeMode: (chimeMode: AudioSettings['chimeMode']) => updateAudioSettings({chimeMode}),
    onToggleTts() {
      // Flips what is stored, so two quick calls cancel each other out.
      const ttsEnabled = !audio().ttsEnabled;
      updateAudioSettings({ttsEnabled});
      toast(ttsEnabled ? 'Đã bật loa đọc cuốc.' : 'Đã tạm tắt loa đọc cuốc.');
    },
    changeAudioOutputRoute(route: string) {
      const audioOutputRoute = normalizeAudioOutputRoute(route);
      saved.changeUi({audioOutputRoute});
      toast(`✓ Đã chuyển kênh phát: ${ROUTE_NAMES[audioOutputRoute]}.`);
    },
    onOpenTtsSettings: () => void ttsAdapter.openTtsSettings(),

    // Interrupts, so the sample isn't kept waiting behind queued offers, and carries no ride id,
    // so it doesn't count as news.
    handleTestSpeak: () =>
      say('Có cuốc mới. Từ sân bay Nội Bài về Cầu Giấy, giá 280 nghìn, lúc 8 giờ 30.', {interrupt: true}),
    previewChime: (isVip: boolean) => void ttsAdapter.playAlertChime(isVip),
    // The wrapper keeps whatever the adapter passes to its listeners away from `act`.
    subscribeTtsFinished: (act: () => void) => ttsAdapter.addTtsSpeakFinishedListener(() => act()),
  };
}

/**
 * Needs a name for every route that `normalizeAudioOutputRoute` can return, or the toast would
 * read "undefined".
 */
const ROUTE_NAMES = {
  alarm_speaker: 'Loa ngoài điện thoại',
  media: 'Âm thanh phương tiện',
  navigation: 'Kênh dẫn đường (Bluetooth / loa xe)',
};
