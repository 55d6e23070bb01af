import {createStore} from 'zustand/vanilla';
import {shallow} from 'zustand/vanilla/shallow';
import {msPassed} from '../../base/ms-passed';
import type {VoiceStatus} from '../../device/speech-module';
import {type AudioSettings, normalizeAudioOutputRoute} from '../../store/display-settings';
import type {Base} from '../base';
import {follow, type Readable} from '../base/watch';
import type {Clock} from '../clock';
import {createTranscription} from './transcription';
import {createVoice} from './voice';

export type {VoiceTranscription} from './transcription';

export type Speech = ReturnType<typeof createSpeech>;

const LOOK_AGAIN_MS = 500;
/** Later the driver has read it, or it holds no more. */
const MAX_UNTOLD_MS = 5 * 60_000;

interface SpeechState {
  /** What the phone says of the voice that speaks. */
  ttsVoiceStatus: VoiceStatus;
}

/** Everything that the app says, records and puts into words. */
export function createSpeech(base: Base & {clock: Clock}) {
  const {outside, saved, life, clock} = base;
  const {ttsAdapter, toast} = outside;
  const voice = createVoice(base);
  const {transcribeVoiceNoteOfflineFirst, handleStopAndTranscribeVoice} = createTranscription(base);
  const state = createStore<SpeechState>(() => ({ttsVoiceStatus: ttsAdapter.getVoiceStatus()}));
  const audio = () => saved.getState().audioSettings;

  function refreshVoiceStatus(): VoiceStatus {
    const ttsVoiceStatus = ttsAdapter.getVoiceStatus();
    if (!shallow(ttsVoiceStatus, state.getState().ttsVoiceStatus)) state.setState({ttsVoiceStatus});
    return ttsVoiceStatus;
  }

  /** Android starts its voices in its own time, and tells nobody. */
  function awaitVoice(readsLeft = 20) {
    const {ready, languageStatus} = refreshVoiceStatus();
    if (!ready && languageStatus === 'UNKNOWN' && readsLeft > 0) life.after(250, () => awaitVoice(readsLeft - 1));
  }

  /** Behind what is being said, unless it interrupts. False: nothing will be heard. */
  function say(text: string, {interrupt = false} = {}): boolean {
    const {ttsRate, ttsGainDb} = audio();
    return voice.speak(text, ttsRate, ttsGainDb, interrupt ? 0 : 1);
  }

  let untold: {text: string; sinceMs: number}[] = [];

  /** What the driver has to know while he drives. It waits while he speaks himself: his microphone would hear it. */
  function tell(text: string) {
    untold.push({text, sinceMs: Date.now()});
    if (untold.length === 1) tellAll();
  }

  function tellAll() {
    if (ttsAdapter.isRecordingVoice()) {
      life.after(LOOK_AGAIN_MS, tellAll);
      return;
    }
    const fresh = untold.filter(({sinceMs}) => msPassed(sinceMs, Date.now()) < MAX_UNTOLD_MS);
    untold = [];
    if (audio().ttsEnabled && !clock.isResting()) for (const {text} of fresh) say(text);
  }

  function updateAudioSettings(patch: Partial<AudioSettings>) {
    saved.change(before => ({...before, audioSettings: {...before.audioSettings, ...patch}}));
    refreshVoiceStatus();
  }

  return {
    state: state as Readable<SpeechState>,
    start() {
      life.add(follow([saved], () => audio().kokoroVoiceId, ttsAdapter.setVoiceId));
      life.add(follow([saved], () => saved.getState().uiSettings.audioOutputRoute, ttsAdapter.setAudioOutputRoute));
      awaitVoice();
    },
    refreshVoiceStatus,
    voice,
    say,
    tell,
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

    handleTestSpeak: () =>
      say('Có cuốc mới. Từ sân bay Nội Bài về Cầu Giấy, giá 280 nghìn, lúc 8 giờ 30.', {interrupt: true}),
    previewChime: (isVip: boolean) => void ttsAdapter.playAlertChime(isVip),
    subscribeTtsFinished: (act: () => void) => ttsAdapter.addTtsSpeakFinishedListener(() => act()),
  };
}

const ROUTE_NAMES = {
  alarm_speaker: 'Loa ngoài điện thoại',
  media: 'Âm thanh phương tiện',
  navigation: 'Kênh dẫn đường (Bluetooth / loa xe)',
};
